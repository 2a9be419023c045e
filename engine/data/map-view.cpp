#include "engine/data/map-view.h"

DESCRIBE(engine::MapView<engine::Value>) { METHODS(Written) }
DESCRIBE(engine::ListView<engine::Value>) { METHODS(Written) }
DESCRIBE(engine::ListView<std::string>) { METHODS(Written) }

namespace engine {

// A member or an item, looked up at each use. What is written to one that has gone is dropped.
template<class Key> static JsonAccess PartOfJson(const JsonAccess& with, Key key) {
    return [with, key](const auto& use) {
        with([&](Json& whole) {
            Json gone;
            use(whole[key].isNull() ? gone : const_cast<Json&>(whole[key]));
        });
    };
}

static Json CopyOfJson(const JsonAccess& with) {
    Json copy;
    with([&](Json& kept) { copy = kept; });
    return copy;
}

Value LiveJson(const JsonAccess& with, const std::string& member) { return LiveJson(PartOfJson(with, member)); }

Value LiveJson(const JsonAccess& with) {
    if (auto map = MapView<Value>::OfJson(with)) {
        map->source.get = [with](const std::string& key) {
            bool there = false;
            with([&](Json& object) { there = object.Has(key); });
            return there ? std::optional(LiveJson(with, key)) : std::nullopt;
        };
        return map;
    }
    if (auto list = ListView<Value>::OfJson(with)) {
        list->get = [with] {
            List<Value> items;
            for (size_t i = 0, count = CopyOfJson(with).items().size(); i < count; ++i) items.Add(LiveJson(PartOfJson(with, i)));
            return items;
        };
        return list;
    }
    return FromJson<Value>(CopyOfJson(with));
}

}
