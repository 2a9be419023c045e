#include "engine/animation/animator.h"
#include "engine/data/record.h"
#include "engine/data/text.h"

namespace engine {

// Reads a controller's text, and names the line of what is wrong.
struct ControllerReader {
    const std::string& file;
    AnimatorController& made;
    std::map<std::string, Ref<AnimationClip>> named{};

    [[noreturn]] void Wrong(const Json& at, const std::string& what) { throw Error(Format("{}:{}: {}", file, at.line, what)); }

    Ref<AnimationClip> Clip(const Json& json, const std::string& name) {
        if (json.isNull()) return nullptr;
        Ref<AnimationClip> clip;
        if (!json.isText()) clip = AnimationClip::From(json, file);
        else if (auto i = named.find(json.text()); i != named.end()) clip = i->second;
        else if (clip = engine::Load<AnimationClip>(json.text()); !clip) JsonReading{.file = file}.Warn(json, "no clip " + json.text());
        if (clip && clip->name().empty()) clip->name(name);
        if (clip && !made.clips.Contains(clip)) made.clips.Add(clip);
        return clip;
    }

    // "Shoot", "!IsDead", "Speed > 0.5", several joined by "&"
    AnimatorController::Transition Conditions(const Json& at, std::string_view text) {
        AnimatorController::Transition t;
        while (!text.empty()) {
            size_t end = std::min(text.find('&'), text.size());
            std::string_view one = Trim(text.substr(0, end));
            text.remove_prefix(std::min(end + 1, text.size()));
            AnimatorController::Condition c;
            if (one.starts_with('!')) {
                c.test = '!';
                c.parameter = Trim(one.substr(1));
            } else if (size_t i = one.find_first_of("<>="); i != one.npos) {
                c.test = one[i];
                c.parameter = Trim(one.substr(0, i));
                const auto value = Trim(one.substr(i + 1));
                const auto number = ToNumber(value);
                if (!number) Wrong(at, Format("\"{}\" is no number", value));
                c.value = float(*number);
            } else c.parameter = one;
            if (c.parameter.empty() || c.parameter.find_first_of("!<>=") != std::string::npos)
                Wrong(at, "a condition reads Go, !Go, Go < 1, Go > 1 or Go = 1");
            t.conditions.Add(c);
        }
        return t;
    }

    void Transitions(const Json& from, const AnimatorController::Layer& layer, List<AnimatorController::Transition>& to) {
        for (auto& [when, target] : from.members()) {
            auto t = Conditions(target, when);
            t.to = State(layer, target.isObject() ? target["to"] : target);
            t.exit = float(target["exit"].number(-1));
            t.blend = float(target["blend"].number());
            JsonReading{.file = file}.WarnOfOthers(target, {"to", "exit", "blend"});
            to.Add(t);
        }
    }
    int State(const AnimatorController::Layer& layer, const Json& name) {
        for (int i = 0; i < layer.states.count(); ++i)
            if (layer.states[i].name == name.text()) return i;
        Wrong(name, Format("no state is called \"{}\"", name.text()));
    }

    Ref<StateBehaviour> Behaviour(const std::string& name, const Json& fields) {
        auto* c = FindClass(name);
        if (!c || !c->Is(classOf<StateBehaviour>)) Wrong(fields, Format("{} is no behaviour of a state", name));
        Ref behaviour(static_cast<StateBehaviour*>(Make(*c)));
        JsonReading reading{.file = file, .strict = true, .object = [](const Json& j, const Class& as) { return LoadAsset(j.text(), as); }};
        reading.Members(behaviour.get(), *c, fields);
        return behaviour;
    }
    void Behaviours(const Json& json, List<Ref<StateBehaviour>>& to) {
        if (json.isText()) to.Add(Behaviour(json.text(), json));
        for (auto& one : json.items()) Behaviours(one, to);
        for (auto& [name, fields] : json.members()) to.Add(Behaviour(name, fields));
    }

    void Layer(const Json& json, const std::string& name) {
        AnimatorController::Layer layer{.name = json["name"].text(name), .ikPass = json["ikPass"].boolean()};
        for (auto& [state, s] : json["states"].members()) {
            AnimatorController::State made{.name = state,
                                           .clip = Clip(s["clip"], state),
                                           .speed = float(s["speed"].number(1)),
                                           .speedParameter = s["speedParameter"].text(),
                                           .transitions = {},
                                           .behaviours = {}};
            Behaviours(s["behaviours"], made.behaviours);
            for (auto& [key, value] : s.members())
                if (!std::set<std::string>{"clip", "speed", "speedParameter", "behaviours", "next", "blend", "when"}.contains(key))
                    Wrong(value, Format("a state has no \"{}\"", key));
            layer.states.Add(std::move(made));
        }
        int i = 0;
        for (auto& [state, s] : json["states"].members()) {
            auto& transitions = layer.states[i++].transitions;
            Transitions(s["when"], layer, transitions);
            if (s.Has("next"))
                transitions.Add({.conditions = {}, .to = State(layer, s["next"]), .exit = 1, .blend = float(s["blend"].number())});
        }
        Transitions(json["any"], layer, layer.any);
        this->made.layers.Add(std::move(layer));
    }
};

Ref<AnimatorController> AnimatorController::From(const Json& json, const std::string& file) {
    auto made = New<AnimatorController>();
    made->path = file;
    ControllerReader r{file, *made};
    for (auto& [name, clip] : json["clips"].members()) r.named[name] = r.Clip(clip, name);
    for (auto& [name, value] : json["parameters"].members()) made->parameters[name] = float(value.number(value.boolean()));
    r.Layer(json, "Base Layer");
    for (auto& layer : json["layers"].items()) {
        r.Layer(layer, Format("Layer {}", made->layers.count()));
        JsonReading{.file = file}.WarnOfOthers(layer, {"name", "ikPass", "states", "any"});
    }
    JsonReading{.file = file}.WarnOfOthers(json, {"name", "ikPass", "states", "any", "clips", "parameters", "layers"});
    return made;
}

static const Importer controllers({".controller"}, classOf<AnimatorController>,
                                  [](const std::string& bytes, const std::string& path) -> Ref<Object> {
                                      return AnimatorController::From(Json::Parse(bytes, path), path);
                                  });

}
