#ifndef ENGINE_CORE_BEGINS_ANEW_H
#define ENGINE_CORE_BEGINS_ANEW_H
#include "engine/core/engine.h"
#include <atomic>

namespace engine {

// Static values that each start of the engine finds as the first one did. Below their definitions, in the same file:
//     static const BeginsAnew settings(Utility::NationZipCodes, Utility::listProfilerString);
class BeginsAnew {
public:
    template<class... T> explicit BeginsAnew(T&... values) {
        (All().push_back([&values, first = Plain(values)] { values = first; }), ...);
    }
    static void PutBack() {
        for (auto& putBack : All()) putBack();
    }

private:
    template<class T> static T Plain(const T& value) { return value; }
    template<class T> static T Plain(const std::atomic<T>& value) { return value; }
    static std::vector<std::function<void()>>& All() {
        static std::vector<std::function<void()>> all;
        return all;
    }
};

}

#endif
