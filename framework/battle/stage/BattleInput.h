#pragma once
#include "engine/core/scene.h"

namespace Dravo::Battle {
using namespace engine;

class BattleComponentHub;

// Offers the end of a single touch to its handlers, the newest first, until one takes it.
class BattleInput : public Component {
public:
    using ClickHandler = Callback<bool(Vector2 screen)>;

    Ref<BattleComponentHub> hub;
    static bool s_EnableInput;
    List<ClickHandler> clickHandlers;

    void Update() override;
    void UpdateTouch();
    void RegisterOnClickHandler(const ClickHandler& handler);
    void DeregisterOnClickHandler(const ClickHandler& handler);
    void ExcuteOnClick(Vector2 position);
};

}
