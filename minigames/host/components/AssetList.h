#pragma once
#include "engine/core/describe.h"

// How the switchers and the audio player look into their lists. What isn't there is logged, and none.
namespace tq::MiniGameBase {
using namespace engine;

template<class T> using AssetsByName = std::map<std::string, Ref<T>>;

template<class T> Ref<T> AssetAt(const List<Ref<T>>& list, int index) {
    if (index >= 0 && index < list.count()) return list[index];
    LogError(Format("索引值不正确: {}", index));
    return {};
}

// The names are taken from the list on first use; of two alike the first wins.
template<class T> Ref<T> AssetNamed(const List<Ref<T>>& list, AssetsByName<T>& names, const std::string& name, const char* kind) {
    if (names.empty())
        for (auto& asset : list)
            if (asset) names.emplace(asset->name(), asset);
    if (names.contains(name)) return names[name];
    LogError(Format("找不到对应名字的{}: {}", kind, name));
    return {};
}

}
