#pragma once
#include "engine/core/engine.h"

namespace engine {

// The components that take part in a stage of the frame, in the order in which they were switched on. Each may switch any
// other on or off while it has its turn.
template<class T> class Players {
public:
    void Add(T* player) { all_.push_back(player); }
    void Remove(T* player) { std::replace(all_.begin(), all_.end(), player, static_cast<T*>(nullptr)); }
    template<class F> void Each(F f) {
        for (size_t i = 0, n = all_.size(); i < n; ++i)
            if (Ref<T> player = all_[i]) f(*player);
        std::erase(all_, nullptr);
    }

private:
    std::vector<T*> all_;
};

}
