#pragma once
#include "engine/core/engine.h"

namespace kits {
using namespace engine;

// A label in the screen or in the scene that shows one of its game's own texts.
class FixedText : public Component {
public:
    void Awake() override;
    virtual std::string GetText() const { return ""; }
};

}
