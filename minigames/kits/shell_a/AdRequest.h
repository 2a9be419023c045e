#pragma once
#include "engine/core/engine.h"
#include "engine/data/text.h"

namespace shella {
using namespace engine;

// What waits for an advert. A game's SDKControl asks its service, and hands on the answer, which is "true" in any case of letters.
class AdRequest {
public:
    void Wait(Callback<void(bool)> adCallBack) { waiting_ = adCallBack; }  // instead of the one before
    void Answer(const std::string& isSuccess) {                            // once; a further request may come from inside it
        std::exchange(waiting_, nullptr).Try(Upper(isSuccess) == "TRUE");
    }

private:
    Callback<void(bool)> waiting_;
};

}
