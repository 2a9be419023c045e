#pragma once
#include "engine/core/callback.h"
#include "engine/data/jobs.h"

namespace Zenqa {

// A callback that other threads may hold, copy and let go. Only the main thread looks inside, and it is the one that ends it:
// when nobody else holds it any more, or when the engine stops. From then on it is empty.
template<class F> using Kept = std::shared_ptr<engine::Callback<F>>;

void KeepOnMainThread(std::shared_ptr<engine::AnyCallback> callback);

template<class F> Kept<F> Keep(engine::Callback<F> callback) {
    auto kept = std::make_shared<engine::Callback<F>>(std::move(callback));
    KeepOnMainThread(kept);
    return kept;
}

// A function for any thread, whose calls reach `callback` on the main one.
template<class... A> std::function<void(A...)> ToMainThread(std::type_identity_t<engine::Callback<void(A...)>> callback) {
    return [kept = Keep(std::move(callback))](A... a) { engine::MainThread::Post([kept, a...] { kept->Try(a...); }); };
}

}
