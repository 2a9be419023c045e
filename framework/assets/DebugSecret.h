#pragma once

#include "engine/core/describe.h"

namespace Dravo::Base {
using namespace engine;

// Recognises taps on the left (1), middle (2) and right (3) third of the screen, each less than a second after the one
// before. A wrong third does no harm, a pause starts anew. An empty code is never entered.
class DebugSecret : public std::enable_shared_from_this<DebugSecret> {
public:
    explicit DebugSecret(List<int> code) : keys(std::move(code)) {}

    bool Check();  // once a frame; true in the frame after the last tap, until Reset
    void Reset();
    bool IsChecked() const;

private:
    double lastTime = 0;  // of the last tap that matched
    List<int> keys;
    int rate = 0;  // how many have matched
    bool matched = false;
};

}
