#pragma once
#include "minigames/host/components/ScrollRectItem.h"

// Developers' aids. Templates name components by their game, so a game derives its own:
//
//     class LevelEnter : public starter::LevelEnter {};
//     DESCRIBE(Ambrosk::LevelEnter, starter::LevelEnter) {}
namespace starter {
using namespace engine;

// A screen with the level's number and a column of buttons.
class LevelEnter : public Component {
public:
    using Actions = List<std::pair<std::string, Callback<void()>>>;  // label and what a click does, in order
    Ref<UI::UGUIExtendMini::ScrollRectItem> itemList;                // "Btns", "Item" and "levelName"

    void Init(int levelId, const Actions& btnNames);  // further buttons stay as they are
};

// Two values that a designer left on a level.
class LvBehaviour : public Component {
public:
    Vector3 camVector3;
    float size = 0;
};

}
