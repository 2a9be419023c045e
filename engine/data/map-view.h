#pragma once
#include "engine/data/record.h"

namespace engine {

// Calls what it is given on a JSON value that lives elsewhere, under its lock if it has one.
using JsonAccess = std::function<void(const std::function<void(Json&)>&)>;

// That value for scripts: objects and lists as live ones, however deep.
Value LiveJson(const JsonAccess& with);
Value LiveJson(const JsonAccess& with, const std::string& member);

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

    static SharedRef<MapView> OfJson(const JsonAccess& with) {  // none for what is no object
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
        fetched.erase(key);
        return there;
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

// The same for a list, which is fetched and handed back whole.
template<class V> struct ListView {
    std::function<List<V>()> get;
    JsonAccess with;
    List<V> fetched;

    static SharedRef<ListView> OfJson(const JsonAccess& with) {  // none for what is no list
        auto copy = [with] {
            Json list;
            with([&](Json& kept) { list = kept; });
            return list;
        };
        if (!copy().isList()) return nullptr;
        return std::make_shared<ListView>([copy] { return FromJson<List<V>>(copy()); }, with);
    }

    void Written() {
        const Json json = ToJson(fetched);
        if (with) with([&](Json& list) { list = json; });
    }
};

template<class V> struct ItemFunctions<ListView<V>> {
    using Plain = ItemFunctions<std::vector<V>>;
    static ListView<V>& Of(const void* list) { return *static_cast<ListView<V>*>(const_cast<void*>(list)); }
    static size_t Size(const void* list) {  // whoever wants an item asks for this first
        if (Of(list).get) Of(list).fetched = Of(list).get();
        return Of(list).fetched.size();
    }
    static void Clear(void* list) { Of(list).fetched.clear(); }
    static void* At(void* list, size_t i) { return &Of(list).fetched[i]; }
    static void* Insert(void* list, size_t i) { return Plain::Insert(&Of(list).fetched, i); }
    static void Erase(void* list, size_t i) { Plain::Erase(&Of(list).fetched, i); }
    static constexpr Items value = {.size = Size, .clear = Clear, .at = At, .insert = Insert, .erase = Erase};
};
template<class V> inline constexpr Type typeOf<ListView<V>> = {.kind = Kind::List,
                                                               .size = sizeof(ListView<V>),
                                                               .item = &typeOf<V>,
                                                               .items = &ItemFunctions<ListView<V>>::value,
                                                               .make = &Life<ListView<V>>::Make,
                                                               .drop = &Life<ListView<V>>::Drop,
                                                               .copy = &Life<ListView<V>>::Copy};

}
