#pragma once
#include "engine/core/engine.h"

namespace engine {

// The components that take part in a stage of the frame while they are on, in the order in which they were switched on. Each may
// switch any other on or off while it has its turn, and an error ends that turn alone. The dead drop out by themselves.
template<class T> class Players {
public:
    void Add(T* player) { all_.emplace_back(player); }
    void Remove(T* player) {
        for (auto& one : all_)
            if (one.object() == player) one = nullptr;
    }
    template<class F> void Each(F f) {
        for (size_t i = 0, n = all_.size(); i < n; ++i) {
            const Ref<T> player = all_[i];
            if (!player || player->rests()) continue;
            try {
                f(*player);
            } catch (const std::exception& e) {
                LogError(Format("{} of \"{}\"", player->type().name, player->name()), e);
            }
        }
        Tidy();
    }
    Ref<T> Latest() {  // not inside Each
        Tidy();
        return all_.empty() ? nullptr : all_.back();
    }

private:
    void Tidy() {
        std::erase_if(all_, [](auto& player) { return !player; });
    }
    std::vector<Ref<T>> all_;
};

}
