#include "engine/core/internals.h"
#include "engine/data/record.h"

// Templates as text. Lower-case keys belong to the object, all others are components, in order:
//
//     {"name": "Ball", "at": [0, 2, 0], "turn": [0, 90, 0], "scale": 0.5, "layer": "L13", "tag": "ball", "active": false,
//      "RigidBody": {"mass": 1},
//      "Fandrisk.BallBehaviour": {"mPhysics": "/Ball/Physics"},
//      "children": [{"use": "props/knife.prefab", "name": "Knife {}", "repeat": {"count": 5, "turn": [0, 0, 72]}}]}
//
// A text that begins with "/" is a place in this template, from the root's name on; "/Ball/Physics:Ns.Class" picks one of
// several components there. Any other text is an asset's path; an animation may also be written out. An event takes "/Ball:OnHit", {"call":
// "/Ball:OnHit", "with": 3} or a list of them. `use` copies another template, whose components and children of the same name are then
// changed by what stands beside it.
namespace engine {

namespace {

struct Builder {
    JsonReading reading;
    std::string name;  // the root's
    Ref<SceneObject> root;
    // Fields are filled when all objects stand, since they may name each other.
    std::vector<std::pair<Ref<Component>, const Json*>> toFill;

    Vector3 Point(const Json& j, Vector3 otherwise) {
        if (!j.isNull()) reading.Value(&otherwise, typeOf<Vector3>, j);
        return otherwise;
    }

    Ref<SceneObject> Build(const Json& json, const Ref<Transform>& parent, const Ref<SceneObject>& present, int number = 0) {
        if (!json.isObject()) reading.Fail(json, "an object is expected here");
        Ref<SceneObject> o = present;
        if (auto& use = json["use"]; use.isText()) {
            auto used = Load<Template>(use.text());
            if (!used) reading.Fail(use, "missing: " + use.text());
            o = CopyTemplate(used);
            o->name(used->name());
        } else if (!o) {
            o = New<SceneObject>();
            Internals::Attach(*o, New<Transform>());
        }
        if (!root) root = o;
        if (parent && !present) {
            Internals::AddChild(*parent, o->transform);
            Internals::Placed(*o->transform);  // a used rectangle may hang on its parent's
        }
        bool isNew = !present && json["use"].isNull();

        for (auto& [key, value] : json.members()) {
            if (!std::islower((unsigned char)key[0]) || key.find('.') != key.npos) {
                AddOrChange(o, key, value, isNew);
                continue;
            }
            if (key == "name") {
                std::string n = value.text();
                if (size_t at = n.find("{}"); at != n.npos) n.replace(at, 2, std::to_string(number));
                o->name(n);
            } else if (key == "at") o->transform->localPosition(Point(value, o->transform->localPosition()));
            else if (key == "turn")
                o->transform->localEulerAngles(value.isNumber() ? Vector3(0, 0, float(value.number())) : Point(value, {}));
            else if (key == "scale")
                o->transform->localScale(value.isNumber() ? Vector3::one * float(value.number()) : Point(value, Vector3::one));
            else if (key == "layer") {
                o->layer = value.isNumber() ? int(value.integer()) : LayerByName(value.text());
                if (o->layer < 0 || o->layer > 31) reading.Fail(value, Format("no layer is called {}", value.text()));
            } else if (key == "tag") o->tag = value.text();
            else if (key == "active") Internals::ActiveSelf(*o, value.boolean(true));
            else if (key == "children") {
                if (!value.isList()) reading.Fail(value, "a list is expected here");
            } else if (key != "use" && key != "repeat") reading.Fail(value, Format("an object has no \"{}\"", key));
        }
        for (auto& child : json["children"].items()) Child(child, o->transform, !isNew);
        return o;
    }

    void Child(const Json& json, const Ref<Transform>& parent, bool changing) {
        auto& repeat = json["repeat"];
        if (repeat.isNull()) {
            Ref<Transform> present = changing ? parent->Find(json["name"].text()) : Ref<Transform>();
            Build(json, parent, present ? present->object : Ref<SceneObject>());
            return;
        }
        Vector3 step = Point(repeat["at"], {}), turn = Point(repeat["turn"], {});
        for (int i = 0, n = int(repeat["count"].integer()); i < n; ++i) {
            auto t = Build(json, parent, {}, i)->transform;
            t->localPosition(t->localPosition() + step * float(i));
            t->localEulerAngles(t->localEulerAngles() + turn * float(i));
        }
    }

    void AddOrChange(const Ref<SceneObject>& o, const std::string& key, const Json& value, bool isNew) {
        auto* c = FindClass(key);
        if (!c || !c->isComponent) reading.Fail(value, Format("no component is called {}", key));
        auto there = isNew ? Ref<Component>() : o->GetComponent(*c);
        toFill.push_back({there ? there : o->AddComponent(*c), &value});
        if (auto& on = value["enabled"]; !on.isNull()) Internals::Enabled(*toFill.back().first, on.boolean(true));
    }

    Ref<SceneObject> Place(const Json& at, std::string_view path) {
        path.remove_prefix(1);
        if (path.empty()) return root;
        auto first = path.substr(0, path.find('/'));
        if (first == root->name()) {
            if (first.size() == path.size()) return root;
            if (auto t = root->transform->Find(path.substr(first.size() + 1))) return t->object;
        }
        reading.Fail(at, Format("nothing stands at /{}", path));
    }
    Ref<Object> Reference(const Json& json, const Class& as) {
        const std::string& text = json.text();
        if (json.isObject())  // written out here; its mistakes keep their line
            if (auto made = MakeAsset(std::string(size_t(std::max(json.line - 1, 0)), '\n') + json.Write(), as, reading.file)) return made;
        if (!json.isText()) reading.Fail(json, "a place or an asset's path is expected here");
        if (text.empty()) return {};
        if (text[0] != '/') {
            auto asset = LoadAsset(text, as);
            if (!asset) LogWarning(Format("{}:{}: nothing is loaded from {}", reading.file, json.line, text));
            return asset;
        }
        size_t colon = text.find(':');
        auto o = Place(json, std::string_view(text).substr(0, colon));
        const Class* c = &as;
        if (colon != text.npos && !(c = FindClass(text.substr(colon + 1))))
            reading.Fail(json, Format("no class is called {}", text.substr(colon + 1)));
        if (c == &classOf<SceneObject> || c == &classOf<Object>) return o;
        if (c->isObject) {
            if (auto found = o->GetComponent(*c)) return found;
        } else if (o->components().size() > 1) return o->components()[1];  // an interface: name the class where others stand before it
        reading.Fail(json, Format("{} has no {}", text, c->name ? c->name : "such component"));
    }
    std::shared_ptr<CallTarget> Call(const Json& json, const Signature& signature) {
        const Json& what = json.isObject() ? json["call"] : json;
        const std::string& text = what.text();
        size_t colon = text.rfind(':');
        if (!text.starts_with('/') || colon == text.npos) reading.Fail(json, "\"/Place:Method\" is expected here");
        Value with;
        if (json.isObject()) {
            if (auto& w = json["with"]; w.text().starts_with('/')) with = Reference(w, classOf<Object>);
            else reading.Value(&with, typeOf<Value>, w);
        }
        auto o = Place(json, std::string_view(text).substr(0, colon));
        std::string method = text.substr(colon + 1);
        if (method == "SetActive") return WiredCall(o, *classOf<SceneObject>.FindMethod(method), signature, with);
        for (auto& c : o->components())
            if (auto* m = c->type().FindMethod(method); m && m->signature->count < 2) return WiredCall(c, *m, signature, with);
        reading.Fail(json, Format("no component at {} has a method {}", text.substr(0, colon), method));
    }
};

}

Ref<Template> ParseTemplate(const std::string& text, const std::string& place) {
    Json json = Json::Parse(text, place);
    Builder b{.reading = {.file = place, .strict = true, .object = {}, .call = {}}, .name = {}, .root = {}, .toFill = {}};
    b.reading.object = [&](const Json& j, const Class& c) { return b.Reference(j, c); };
    b.reading.call = [&](const Json& j, const Signature& s) { return b.Call(j, s); };
    try {
        b.Build(json, {}, {});
        for (auto& [component, fields] : b.toFill)
            for (auto& [name, value] : fields->members())
                if (name != "enabled") b.reading.Member(component.get(), component->type(), name, value);
    } catch (...) {
        DestroyNow(b.root);
        throw;
    }
    Internals::KeepTemplate(b.root);
    return b.root;
}

static const Importer templateImporter({"", ".prefab", ".scene"}, classOf<SceneObject>,
                                       [](const std::string& bytes, const std::string& place) -> Ref<Object> {
                                           auto t = ParseTemplate(bytes, place);
                                           if (t->name().empty()) t->name(std::filesystem::path(place).stem().string());
                                           return t;
                                       });

}
