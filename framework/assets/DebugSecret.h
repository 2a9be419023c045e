#pragma once

#include "engine/core/list.h"

namespace Dravo::Base {
using engine::List;

// Recognises taps on the left (1), middle (2) and right (3) third of the screen, each less than a second after the one
// before. A wrong third does no harm, a pause starts anew. An empty code is never entered.
class DebugSecret {
public:
    DebugSecret() = default;
    explicit DebugSecret(List<int> code) : keys(std::move(code)) {}

    bool Check();                              // once a frame; true in the frame after the last tap, until Reset
    void Reset() { matched = false, rate = 0; }
    bool IsChecked() const { return matched; }

private:
    double lastTime = 0;                       // of the last tap that matched
    List<int> keys;
    int rate = 0;                              // how many have matched
    bool matched = false;
};

}
