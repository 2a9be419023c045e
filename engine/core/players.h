#pragma once
#include "engine/core/engine.h"

namespace engine {

// Components that each get a turn, mostly in a stage of the frame, while they are on: in the order in which they were switched on.
// Those of a guest that is held rest. Each may switch any other on or off meanwhile, and an error ends its turn alone.
template<class T> class Players {
public:
    void Add(T* player) { all_.emplace_back(player); }
    void Remove(T* player) {
        for (auto& one : all_)
            if (one.object() == player) one = nullptr;
        Tidy();
    }
    template<class F> void Each(F f) {
        ++passes_;
        for (size_t i = 0, n = all_.size(); i < n; ++i) {
            const Ref<T> player = all_[i];
            if (!player || player->rests()) continue;
            try {
                f(*player);
            } catch (const std::exception& e) {
                LogError(Format("{} of \"{}\"", player->type().name, player->name()), e);
            }
        }
        --passes_;
        Tidy();
    }
    Ref<T> Latest() const {
        auto latest = std::find_if(all_.rbegin(), all_.rend(), [](auto& player) { return bool(player); });
        return latest == all_.rend() ? nullptr : *latest;
    }

private:
    void Tidy() {
        if (!passes_) std::erase_if(all_, [](auto& player) { return !player; });
    }
    std::vector<Ref<T>> all_;
    int passes_ = 0;  // under way, one within the other
};

}
