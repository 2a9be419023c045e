/*
 * Holds a share of each kept callback, so that the last one is let go on the main thread.
 */
#include "framework/platform/KeptCallback.h"

#include "engine/core/engine.h"

namespace Zenqa {
using namespace engine;

static std::vector<std::shared_ptr<AnyCallback>> keptCallbacks;

// A count of 1 means that only this list is left, so no other thread can copy the callback any
// more.
static const AtStage sweeping(Stage::EndOfFrame, [] { std::erase_if(keptCallbacks, [](auto& kept) { return kept.use_count() == 1; }); });
static const AtStage emptying(Stage::Stopped, [] {
    // Others may still hold the object, so its target is emptied too.
    for (auto& kept : std::exchange(keptCallbacks, {})) kept->target = nullptr;
});

void KeepOnMainThread(std::shared_ptr<AnyCallback> callback) { keptCallbacks.push_back(std::move(callback)); }

}
