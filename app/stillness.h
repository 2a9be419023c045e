#pragma once
#include "engine/core/guest.h"
#include "engine/core/scene.h"
#include "engine/ui/graphic.h"

using namespace engine;

// Logs an error when something of a level moves while the app holds it, or when a text changes, as a countdown's would.
class Stillness {
public:
    void Look() {
        if (!Guest::held()) return first_.clear();
        std::vector<Thing> now;
        for (auto& t : FindAllComponents<Transform>())
            if (t->mark().rests()) now.push_back({t, t->position(), t->rotation(), TextOf(t)});
        if (first_.empty()) {
            first_ = now;
            told_ = false;
        }
        auto [was, is] = std::ranges::mismatch(first_, now);
        if (was != first_.end() && !std::exchange(told_, true))
            LogError((was->place ? was->place->name() : "something") + " moves while the app holds the level");
    }

private:
    struct Thing {
        Ref<Transform> place;
        Vector3 position;
        Quaternion rotation;
        std::string text;
        bool operator==(const Thing&) const = default;
    };
    static std::string TextOf(const Ref<Transform>& t) {
        auto text = t->object->GetComponent<Text>();
        return text ? text->text() : "";
    }

    std::vector<Thing> first_;
    bool told_ = false;
};
