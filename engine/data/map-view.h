#pragma once
#include "engine/data/record.h"

namespace engine {

// A live map for scripts, of something that native code keeps in another form or behind a lock. Each entry is fetched when it is asked
// for and handed back when it has been written. Without a source it is a plain map, as a script's table becomes one.
//     DESCRIBE(Names) { METHODS(Written) }
template<class V> struct MapView {
    using key_type = std::string;
    using mapped_type = V;
    struct Source {
        std::function<List<std::string>()> keys;
        std::function<std::optional<V>(const std::string&)> get;
        std::function<void(const std::string&, const V*)> set;  // none: removes
    } source;
    std::map<std::string, V> fetched;

    // Of a JSON object. `with` calls what it is given on that object, under its lock if it has one.
    static SharedRef<MapView> OfJson(std::function<void(const std::function<void(Json&)>&)> with) {
        bool there = false;
        with([&](Json& object) { there = object.isObject(); });
        if (!there) return nullptr;
        auto keys = [with] {
            List<std::string> all;
            with([&](Json& object) {
                for (auto& member : object.members()) all.Add(member.name);
            });
            return all;
        };
        auto get = [with](const std::string& key) {
            std::optional<V> value;
            with([&](Json& object) {
                if (object.Has(key)) value = FromJson<V>(object[key]);
            });
            return value;
        };
        auto set = [with](const std::string& key, const V* value) {
            const Json json = value ? ToJson(*value) : Json();
            with([&](Json& object) { value ? object.Set(key, json) : object.Remove(key); });
        };
        return std::make_shared<MapView>(Source{keys, get, set});
    }

    List<std::string> Keys() const {
        if (source.keys) return source.keys();
        List<std::string> all;
        for (auto& [key, value] : fetched) all.Add(key);
        return all;
    }
    V* Find(const std::string& key, bool make = false) {
        if (auto value = source.get ? source.get(key) : std::nullopt) return &(fetched[key] = std::move(*value));
        if (source.get) fetched.erase(key);
        return make || fetched.contains(key) ? &fetched[key] : nullptr;
    }
    bool Remove(const std::string& key) {
        const bool there = Find(key);
        if (there && source.set) source.set(key, nullptr);
        return fetched.erase(key), there;
    }
    void Written(const std::string& key) {  // the binding calls a map's method of this name
        if (source.set && fetched.contains(key)) source.set(key, &fetched[key]);
    }
};

template<class V> inline constexpr bool isMap<MapView<V>> = true;
template<class V> struct ItemFunctions<MapView<V>> {
    static MapView<V>& Of(const void* map) { return *static_cast<MapView<V>*>(const_cast<void*>(map)); }
    static const std::string& Key(const void* key) { return *static_cast<const std::string*>(key); }
    static constexpr Items value = {.size = [](const void* map) { return Of(map).Keys().size(); },
                                    .clear =
                                        [](void* map) {
                                            for (auto& key : Of(map).Keys()) Of(map).Remove(key);
                                        },
                                    .find = [](void* map, const void* key, bool make) -> void* { return Of(map).Find(Key(key), make); },
                                    .remove = [](void* map, const void* key) { return Of(map).Remove(Key(key)); },
                                    .each =
                                        [](void* map, void* context, void (*visit)(void*, const void*, void*)) {
                                            for (auto& key : Of(map).Keys())
                                                if (V* item = Of(map).Find(key)) visit(context, &key, item);
                                        }};
};

}
