#include "engine/core/content.h"
#include "engine/core/internals.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/math/color.h"

#include <random>

// Templates as text: docs/content.md has the format. A used file is copied from its loaded template, or, where it is given
// parameters, built anew in its place.
namespace engine {

static std::vector<void (*)(const Ref<Template>&)>& TemplateChecks() {
    static std::vector<void (*)(const Ref<Template>&)> all;
    return all;
}
TemplateCheck::TemplateCheck(void (*check)(const Ref<Template>&)) { TemplateChecks().push_back(check); }

namespace {

using Names = std::vector<std::string>;

const Names objectKeys = {"name", "at",  "turn", "scale",  "layer", "tag",    "active", "paint",  "anchor",
                          "rect", "use", "new",  "change", "if",    "params", "each",   "repeat", "children"};
const Names repeatKeys = {"count", "at", "turn", "around", "jitter", "rows", "down", "key"};
constexpr int64_t mostCopies = 100000;

bool Among(const Names& names, const std::string& name) { return std::ranges::find(names, name) != names.end(); }
bool IsComponentKey(const std::string& key) { return !std::islower(uint8_t(key[0])) || key.find('.') != key.npos; }
bool IsShapeKey(const std::string& key) {
    static std::map<std::string, bool> known;
    auto [found, fresh] = known.try_emplace(key);
    if (fresh) found->second = IsBuiltIn("shape:" + key);
    return found->second;
}
bool IsPlace(const std::string& text) { return text.starts_with('/') || text.starts_with('@'); }
// What is computed is a number.
bool IsOn(const Json& value) { return value.boolean(value.number(1) != 0); }
std::string NameIn(const Json& value) { return value.isNumber() ? value.Write() : value.text(); }

Json Like(const Json& where, Json value) {
    value.line = where.line;
    return value;
}

// `over` laid over an object: components are joined, children added, and what names one of its parameters sets that.
Json Overlaid(Json json, const Json& over) {
    for (auto& [key, value] : over.members()) {
        Json joined = json[key];
        if (json["params"].Has(key)) json.Set("params", Json(json["params"]).Set(key, value));
        else if (key == "children" && joined.isList()) json.Set(key, joined.Add(value));
        else json.Set(key, value.isObject() && joined.isObject() ? Overlaid(joined, value) : value);
    }
    return json;
}

// A value that is about to leave the file that it was written in: it names files by their full paths, and remembers its own.
Json Leaving(int file, const Json& json, bool isUse = false) {
    Json made = json.isList() ? Json::list() : json.isObject() ? Json::object() : json;
    if (json.isText()) {
        const std::string name = isUse ? UsedFile(json.text()) : json.text();
        const std::string path = std::filesystem::path(name).has_extension() ? FindPath(name) : "";
        if (!path.empty()) made = path;
        if (!made.file) made.file = file;
    }
    for (auto& item : json.items()) made.Add(Leaving(file, item));
    for (auto& [name, value] : json.members()) made.Append(name, Leaving(file, value, name == "use"));
    return made;
}

// As text in which each value keeps its line.
void WriteOnLines(const Json& json, std::string& text, int& line) {
    for (; line < json.line; ++line) text += '\n';
    if (!json.size()) return void(text += json.Write());
    text += json.isList() ? '[' : '{';
    for (auto& item : json.items()) {
        WriteOnLines(item, text, line);
        text += ',';
    }
    for (auto& [name, value] : json.members()) {
        text += Json(name).Write() + ':';
        WriteOnLines(value, text, line);
        text += ',';
    }
    text.back() = json.isList() ? ']' : '}';
}

// The object and all below it, the nearest first.
List<Ref<SceneObject>> TreeOf(const Ref<SceneObject>& top) {
    List<Ref<SceneObject>> all{top};
    for (size_t i = 0; i < all.size(); ++i)
        for (auto& child : all[i]->transform->children()) all.Add(child->object);
    return all;
}
Ref<SceneObject> Below(const Ref<SceneObject>& top, std::string_view path) {
    if (path.empty()) return top;
    auto found = top->transform->Find(path);
    return found ? found->object : Ref<SceneObject>();
}
// What `path` leads to from the nearest object in the tree that bears its first name.
Ref<SceneObject> Nearest(const Ref<SceneObject>& top, std::string_view path) {
    const auto first = path.substr(0, path.find('/'));
    for (auto& o : TreeOf(top))
        if (auto found = o->name() == first ? Below(o, path.substr(first.size() + (first != path))) : Ref<SceneObject>()) return found;
    return {};
}
std::string KnownBelow(const Ref<SceneObject>& top, std::string_view wrong) {
    Names names;
    for (auto& o : TreeOf(top))
        if (!Among(names, o->name())) names.push_back(o->name());
    return Known(wrong.substr(wrong.rfind('/') + 1), names);
}

// "Lable" for "Label", but not "Gun2" for "Gun1", "LegR" for "LegL", "Coins" for "Coin" or "Wall" for "Ball".
bool IsSlip(const std::string& name, const std::string& meant) {
    const int distance = EditDistance(name, meant);
    return distance == 0 ||
           (distance == 1 && name.size() > 3 && name[0] == meant[0] && !name.starts_with(meant) && !meant.starts_with(name) &&
            std::islower(uint8_t(name.back())) && name.find_first_of("0123456789") == name.npos);
}

class TemplateBuilder {
public:
    Ref<Template> Read(const std::string& text, const std::string& place) {
        try {
            BuildFile(Json::Parse(text, place), InFile::path(), place, {}, {});
            for (auto& fill : toFill) Fill(fill);
            for (auto* check : TemplateChecks()) check(root);
        } catch (const std::exception& e) {
            DestroyNow(root);
            throw Error(e.what() + (file ? file->usedAt : ""));
        }
        Internals::KeepTemplate(root);
        return root;
    }

private:
    struct File {
        int number;  // its values bear it in other files
        std::string path, place;
        File* user;  // the file that uses this one with parameters
        std::string usedAt;
        Ref<SceneObject> root = {};
        std::string rootName = {};  // before a user renames it
    };
    struct Arguments {
        Json values = Json::object();
        Names known = {};  // what the files on the way have declared
    };
    // Fields are filled when all objects stand, since they may name each other.
    struct Fields {
        Ref<Component> component;
        Json values;
        File* file;
    };

    Ref<SceneObject> root, filled;  // `filled`: whose fields are being read
    std::deque<File> files;
    File* file = nullptr;  // the one being read
    std::vector<Fields> toFill;
    std::map<std::string, std::pair<Json, std::string>> parsed;  // used files and their places
    std::map<std::pair<std::string, const Class*>, Ref<Object>> writtenOut;
    JsonReading reading{.strict = true,
                        .object = [this](const Json& j, const Class& c) { return Reference(j, c); },
                        .call = [this](const Json& j, const Signature& s) { return Call(j, s); }};

    void Enter(File* f) {
        file = f;
        reading.file = f ? f->place : "";
    }
    Json Value(const Json& json, const Parameters& parameters) const { return Substitute(json, parameters, file->place); }
    Vector3 Point(const Json& j, Vector3 otherwise = {}) const {
        if (!j.isNull()) reading.Value(&otherwise, typeOf<Vector3>, j);
        return otherwise;
    }
    Vector3 Turn(const Json& j) const { return j.isNumber() ? Vector3(0, 0, float(j.number())) : Point(j); }

    // ---- objects -------------------------------------------------------------------------------------------------------------

    Ref<SceneObject> BuildFile(const Json& json, const std::string& path, const std::string& place, const Ref<SceneObject>& parent,
                               Arguments arguments) {
        File& own = files.emplace_back(File{int(files.size()) + 1, path, place, file, file ? InFile::usedAt() : ""});
        Enter(&own);
        for (auto key : {"repeat", "each", "if"})
            if (json.Has(key)) reading.Fail(json[key], Format("\"{}\" stands on a child, not on a file's root", key));
        own.root = Build(json, parent, {}, {}, std::move(arguments));
        own.rootName = own.root->name();
        Enter(own.user);
        return own.root;
    }

    // Takes what the object declares out of the arguments.
    void Declare(const Json& declared, Parameters& parameters, Arguments& arguments) {
        for (auto& [name, value] : declared.members()) {
            if (IsComponentKey(name) || Among(objectKeys, name) || IsShapeKey(name))
                reading.Fail(value, Format("a parameter can't be called {}: that would be a key of the object", name));
            parameters[name] = arguments.values.Has(name) ? arguments.values[name] : Value(value, parameters);
            arguments.known.push_back(name);
        }
        Json rest = Json::object();
        for (auto& [name, value] : arguments.values.members())
            if (!declared.Has(name)) rest.Append(name, value);
        arguments.values = std::move(rest);
    }

    Ref<SceneObject> Attach(const Ref<SceneObject>& o, const Ref<SceneObject>& parent) {
        if (!parent) return root = o;
        Internals::AddChild(*parent->transform, o->transform);
        Internals::Placed(*o->transform);  // a used rectangle may hang on its parent's
        return o;
    }

    Ref<SceneObject> Use(const Json& use, const Ref<SceneObject>& parent, Arguments arguments) {
        const std::string path = FindPath(UsedFile(use.text()));
        if (path.empty()) reading.Fail(use, "missing: " + Lower(UsedFile(use.text())));
        if (!arguments.values.size()) {
            auto used = Load<Template>(path);
            if (!used) reading.Fail(use, path + " has a mistake");
            auto copy = CopyTemplate(used);
            copy->name(used->name());
            return Attach(copy, parent);
        }
        const InFile inFile(path, Format(" (used at {}:{})", file->place, use.line) + file->usedAt);
        auto& [json, place] = parsed[path];
        if (json.isNull()) {
            const std::string text = ReadFile(path, place).value_or("");
            json = Json::Parse(text, place);
        }
        auto o = BuildFile(json, path, place, parent, std::move(arguments));
        if (o->name().empty()) o->name(std::filesystem::path(path).stem().string());
        return o;
    }

    // Makes an object below `parent`, or changes the present one.
    Ref<SceneObject> Build(const Json& json, const Ref<SceneObject>& parent, Ref<SceneObject> o, Parameters parameters,
                           Arguments arguments) {
        if (!json.isObject()) reading.Fail(json, "an object is expected here");
        Declare(json["params"], parameters, arguments);
        const Json use = Value(json["use"], parameters);
        if (o && !use.isNull()) reading.Fail(use, "what stands already can't use a template: add a child");
        if (use.isNull() && arguments.values.size()) {
            auto& name = arguments.values.members()[0].name;
            reading.Fail(json, Format("no parameter is called {}{}", name, Known(name, arguments.known)));
        }

        Json own = Json::object();  // but for what has parameters of its own below it
        for (auto& [key, raw] : json.members()) {
            if (&json[key] != &raw && !IsComponentKey(key)) {
                reading.Warn(raw, Format("the object's second \"{}\" holds, not this", key));
                continue;
            }
            if (key == "children" || key == "change" || key == "params" || key == "repeat" || key == "each") continue;
            Json value = Value(raw, parameters);
            if (value.isNull() && !raw.isNull()) continue;
            if (IsComponentKey(key) || Among(objectKeys, key) || IsShapeKey(key)) own.Append(key, std::move(value));
            else if (use.isNull()) reading.Fail(raw, Format("an object has no \"{}\"{}", key, Known(key, objectKeys)));
            else if (!arguments.values.Has(key)) arguments.values.Append(key, Leaving(file->number, value));
        }

        const bool present = bool(o), isNew = !present && use.isNull();
        if (isNew) {
            o = New<SceneObject>();
            Internals::Attach(*o, New<Transform>());
            Attach(o, parent);
        } else if (!present) o = Use(use, parent, std::move(arguments));

        const size_t before = toFill.size();
        for (auto& [key, value] : own.members()) {
            if (IsComponentKey(key)) AddOrChange(o, key, value, isNew);
            else if (key != "paint" && (key != "name" || !present)) SetKey(o, key, value, parameters);
        }
        // Now what draws here is known.
        if (own.Has("paint")) SetKey(o, "paint", own["paint"], parameters);
        for (size_t i = before; i < toFill.size(); ++i)  // children and further copies are placed from a rectangle
            if (As<Transform>(toFill[i].component)) {
                reading.Members(o->transform.get(), o->transform->type(), std::exchange(toFill[i].values, {}));
            }

        for (auto& [path, changes] : json["change"].members()) {
            auto target = Below(o, path);
            if (!target && !(target = Nearest(o, path))) reading.Fail(changes, Format("nothing stands at {}{}", path, KnownBelow(o, path)));
            Build(changes, {}, target, parameters, {});
            if (changes.Has("name")) target->name(NameIn(Value(changes["name"], parameters)));
        }
        if (!json["children"].isNull() && !json["children"].isList() && !json["children"].isText())
            reading.Fail(json["children"], "a list is expected here");
        Children(json["children"], o, parameters, isNew ? 0 : o->transform->children().count());
        return o;
    }

    void SetKey(const Ref<SceneObject>& o, const std::string& key, const Json& value, const Parameters& parameters) {
        auto t = o->transform;
        auto set = [&](const char* component, const char* member, Json to) {
            AddOrChange(o, component, Like(value, Json().Set(member, Like(value, std::move(to)))), false);
        };
        auto pair = [&](int i) { return Json().Add(value[i]).Add(value[i + 1]); };
        if (key == "name") {
            std::string name = NameIn(value);
            auto number = parameters.find("i");
            if (size_t at = name.find("{}"); at != name.npos)
                name.replace(at, 2, number == parameters.end() ? "0" : number->second.Write());
            o->name(name);
        } else if (key == "at") t->localPosition(Point(value, t->localPosition()));
        else if (key == "turn") t->localEulerAngles(Turn(value));
        else if (key == "scale") t->localScale(value.isNumber() ? Vector3::one * float(value.number()) : Point(value, Vector3::one));
        else if (key == "layer") {
            o->layer = value.isNumber() ? int(value.integer()) : LayerByName(value.text());
            if (o->layer < 0 || o->layer > 31) reading.Fail(value, Format("no layer is called {}", value.text()));
        } else if (key == "tag") o->tag = value.text();
        else if (key == "active") Internals::ActiveSelf(*o, IsOn(value));
        else if (key == "anchor" || key == "rect") {
            const bool four = value.size() == 4;
            if (!value.isList() || (!four && value.size() != 2)) reading.Fail(value, "two or four numbers are expected here");
            if (key == "anchor") {
                set("RectTransform", "anchorMin", pair(0));
                set("RectTransform", "anchorMax", pair(four ? 2 : 0));
                if (four) reading.Member(o->transform.get(), o->transform->type(), "sizeDelta", Json().Add(0).Add(0));
            } else {
                set("RectTransform", "anchoredPosition", pair(0));
                if (four) set("RectTransform", "sizeDelta", pair(2));
            }
        } else if (key == "paint" || IsShapeKey(key)) {
            if (key != "paint") set("MeshFilter", "sharedMesh", "shape:" + key);
            Color color;
            const bool plain = ParseColor(value.text(), color);
            const Json lit = plain ? Like(value, (color.a < 1 ? "glass:" : "color:") + value.text()) : value;
            set("MeshRenderer", "sharedMaterials", Json().Add(lit));
            if (key != "paint" || o->GetComponent(*FindClass("MeshFilter"))) return;
            std::string name = value.text();  // solid materials would fill what is clear in a picture
            for (auto kind : {"color:", "unlit:", "glass:"})
                if (name.starts_with(kind)) name.erase(0, 6);
            const Json flat = ParseColor(name, color) ? Like(value, Json().Set("shaderName", "Sprite").Set("color", name)) : value;
            for (auto& c : o->components())  // lines, sprites and particles draw by themselves
                if (auto& type = c->type(); type.FindField("sharedMaterials") && &type != FindClass("MeshRenderer"))
                    set(type.name, "sharedMaterials", Json().Add(type.FindField("sharedMesh") ? lit : flat));
        }
    }

    void AddOrChange(const Ref<SceneObject>& o, const std::string& key, const Json& value, bool isNew) {
        auto* c = FindClass(key);
        if (!c || !c->isComponent) {
            Names known;
            for (auto* other : AllClasses())
                if (std::string_view name = other->isComponent ? other->name : ""; !name.empty())
                    known.emplace_back(name.substr(name.starts_with("engine.") ? 7 : 0));
            reading.Fail(value, Format("no component is called {}{}", key, Known(key, known)));
        }
        if (!value.isObject()) reading.Fail(value, Format("an object is expected here; for another {} write it once more", key));
        const bool single = c->Is(classOf<Transform>) || key == "MeshFilter" || key == "MeshRenderer";
        Ref<Component> there;
        if (single) there = o->GetComponent(*c);
        else if (!isNew)  // a Shadow is no Outline, though that is derived from it
            for (auto& part : o->components())
                if (&part->type() == c && !there) there = part;
        toFill.push_back({there ? there : o->AddComponent(*c), value, file});
        if (auto& on = value["enabled"]; !on.isNull()) Internals::Enabled(*toFill.back().component, IsOn(on));
    }

    // ---- children and their copies -------------------------------------------------------------------------------------------

    // The first `inherited` children of the parent came with it.
    void Children(const Json& json, const Ref<SceneObject>& parent, const Parameters& parameters, int inherited) {
        if (json.isNull()) return;
        if (json.isList())
            for (auto& child : json.items()) Children(child, parent, parameters, inherited);
        else if (json.text().starts_with('$')) Children(Value(json, parameters), parent, parameters, inherited);
        else if (json.Has("each") || json.Has("repeat")) Copies(json, parent, parameters);
        else if (Wanted(json, parameters)) {
            const bool mayChange = inherited && !json.Has("use") && !json["new"].boolean();
            Build(json, parent, mayChange ? Inherited(Value(json["name"], parameters), parent, inherited) : Ref<SceneObject>(), parameters,
                  {});
        }
    }

    bool Wanted(const Json& json, const Parameters& parameters) const {
        if (!json.Has("if")) return true;
        const Json value = Value(json["if"], parameters);
        if (value.isText() && json["if"].text().find_first_of("!=<>") != std::string::npos)
            reading.Warn(json["if"], "\"if\" doesn't compare: this text always holds");
        return !(value.isNull() || value == Json(false) || value == Json(0) || value == Json(""));
    }

    Ref<SceneObject> Inherited(const Json& json, const Ref<SceneObject>& parent, int inherited) {
        const std::string name = NameIn(json);
        if (name.empty()) return {};
        if (auto found = Below(parent, name)) return found;
        if (name.find('/') != name.npos) reading.Fail(json, Format("nothing stands at {}{}", name, KnownBelow(parent, name)));
        for (int i = 0; i < inherited; ++i)
            if (auto other = parent->transform->child(i)->name(); IsSlip(name, other))
                reading.Fail(json, Format("{} has no child {}, but {}; \"new\": true adds one", parent->name(), name, other));
        return {};
    }

    struct Copy {
        Vector3 shift = {}, turn = {}, swing = {};
        Json at = {}, keys = {};  // of its entry
    };
    static Copy Entry(const Json& entry) {
        if (!entry.isObject()) return {.at = entry};
        Copy copy{.at = entry["at"]};
        for (auto& [key, value] : entry.members())
            if (key != "at") copy.keys.Append(key, value);
        return copy;
    }

    std::vector<Copy> Repeated(const Json& raw, const Parameters& parameters) const {
        const Json& repeat = raw.isText() ? Value(raw, parameters) : raw;
        auto get = [&](const char* key) { return Value(repeat[key], parameters); };
        for (auto& [key, value] : repeat.members())
            if (!Among(repeatKeys, key)) reading.Fail(value, Format("a repeat has no \"{}\"{}", key, Known(key, repeatKeys)));
        if (repeat.Has("count") == repeat.Has("rows")) reading.Fail(repeat, "a repeat has either \"count\" or \"rows\"");

        std::vector<Copy> copies;
        const Json rows = get("rows"), count = get("count");
        const Vector3 step = Point(get("at")), down = Point(get("down")), turn = Turn(get("turn")), swing = Turn(get("around"));
        for (size_t y = 0; y < rows.size(); ++y)
            for (size_t x = 0; x < rows[y].text().size(); ++x) {
                const std::string sign(1, rows[y].text()[x]);
                if (!repeat["key"].Has(sign)) {
                    if (sign == "." || sign == " ") continue;
                    reading.Fail(rows[y], Format("\"key\" doesn't say what {} is", sign));
                }
                copies.push_back(Entry(repeat["key"][sign]));
                copies.back().shift = step * float(x) + down * float(y);
            }
        if (!count.isNull()) {
            if (!count.isNumber() && !count.isList()) reading.Fail(count, "a number or a list is expected here");
            const Vector3 grid = count.isList() ? Point(count, Vector3::one) : Vector3(float(count.number()), 1, 1);
            if (!(grid.x * grid.y * grid.z <= mostCopies) || std::min({grid.x, grid.y, grid.z}) < 0)
                reading.Fail(count, "no sensible count");
            const int across = int(grid.x), up = int(grid.y);
            for (int i = 0; i < across * up * int(grid.z); ++i) {
                const Vector3 cell =
                    count.isList() ? Vector3(float(i % across), float(i / across % up), float(i / across / up)) : Vector3::one * float(i);
                copies.push_back({{step.x * cell.x, step.y * cell.y, step.z * cell.z}, turn * float(i), swing * float(i)});
            }
        }
        const Vector3 jitter = Point(get("jitter"));
        std::mt19937 chance(uint32_t(copies.size()));  // not the games' own: loading must not change their luck
        for (auto& copy : copies)
            for (int axis = 0; axis < 3; ++axis) copy.shift[axis] += jitter[axis] * (float(chance() % 2001) / 1000 - 1);
        return copies;
    }

    void Copies(const Json& json, const Ref<SceneObject>& parent, Parameters parameters) {
        const Json& each = json["each"].isText() ? Value(json["each"], parameters) : json["each"];
        if (json.Has("each") && json.Has("repeat")) reading.Fail(each, "either \"each\" or \"repeat\": put one on a child of the other");
        if (!each.isNull() && !each.isList()) reading.Fail(each, "a list is expected here");
        auto copies = json.Has("repeat") ? Repeated(json["repeat"], parameters) : std::vector<Copy>();
        for (auto& entry : each.items()) copies.push_back(Entry(entry));

        for (size_t i = 0; i < copies.size(); ++i) {
            auto& [shift, turn, swing, at, keys] = copies[i];
            parameters["i"] = i;
            parameters["n"] = i + 1;
            const Json own = Overlaid(json, keys);
            if (!Wanted(own, parameters)) continue;
            auto t = Build(own, parent, {}, parameters, {})->transform;
            t->localPosition(t->localPosition() + shift + Point(Value(at, parameters)));
            if (turn != Vector3::zero) t->localEulerAngles(t->localEulerAngles() + turn);
            if (swing == Vector3::zero) continue;
            t->localPosition(Quaternion::Euler(swing) * t->localPosition());
            t->localRotation(Quaternion::Euler(swing) * t->localRotation());
        }
    }

    // ---- fields --------------------------------------------------------------------------------------------------------------

    void Fill(const Fields& fields) {
        Enter(fields.file);
        std::optional<InFile> inFile;
        if (file->user) inFile.emplace(file->path, file->usedAt);
        filled = fields.component->object;
        for (auto& [name, value] : fields.values.members())
            if (name != "enabled") reading.Member(fields.component.get(), fields.component->type(), name, value);
        reading.Finish(fields.component.get(), fields.component->type());
        Enter(nullptr);
    }

    Ref<SceneObject> Place(const Json& at, const std::string_view place) {
        auto above = [](const Ref<SceneObject>& o) { return o->transform->parent() ? o->transform->parent()->object : Ref<SceneObject>(); };
        const File& writer = at.file ? files[at.file - 1] : *file;
        std::string_view path = place.substr(1);
        auto fromRoot = [&](const File& f) {  // by the root's name in its file, whatever a user calls it
            const auto first = path.substr(0, path.find('/'));
            return first == f.rootName ? Below(f.root, path.substr(first.size() + (first != path))) : Ref<SceneObject>();
        };
        if (place[0] == '@') {
            auto from = filled;
            for (; from && path.starts_with(".."); from = above(from)) path.remove_prefix(std::min<size_t>(3, path.size()));
            for (; from; from = above(from)) {
                if (auto found = from == writer.root ? fromRoot(writer) : Ref<SceneObject>()) return found;
                if (auto found = path.empty() ? from : Nearest(from, path)) return found;
            }
        } else {
            if (path.empty()) return writer.root;
            for (auto* f = &writer; f; f = f->user)  // a part may know its user's places
                if (auto found = fromRoot(*f)) return found;
        }
        reading.Fail(at, Format("nothing stands at {}{}", place, KnownBelow(root, path)));
    }

    Ref<Object> Reference(const Json& json, const Class& as) {
        const std::string& text = json.text();
        if (json.isObject()) {
            std::string written;
            int line = 1;
            WriteOnLines(json, written, line);
            auto& made = writtenOut[{file->path + written, &as}];
            if (made || (made = MakeAsset(written, as, file->place))) return made;
        }
        if (!json.isText()) reading.Fail(json, "a place or an asset's path is expected here");
        if (text.empty()) return {};
        if (!IsPlace(text)) return LoadAsset(text, as);
        size_t colon = text.find(':');
        auto o = Place(json, std::string_view(text).substr(0, colon));
        const Class* c = &as;
        if (colon != text.npos && !(c = FindClass(text.substr(colon + 1))))
            reading.Fail(json, Format("no class is called {}", text.substr(colon + 1)));
        if (!c->isObject && o->components().size() > 1)
            return o->components()[1];  // an interface: name the class where others stand before it
        const bool whole = c == &classOf<SceneObject> || c == &classOf<Object>;
        const Ref<Object> found = whole ? Ref<Object>(o) : o->GetComponent(*c);
        if (!found) reading.Fail(json, Format("{} has no {}", text, c->name ? c->name : "such component"));
        if (as.isObject && !found->type().Is(as)) reading.Fail(json, Format("no {} can stand here", found->type().name));
        return found;
    }

    std::shared_ptr<CallTarget> Call(const Json& json, const Signature& signature) {
        const Json& what = json.isObject() ? json["call"] : json;
        const std::string& text = what.text();
        size_t colon = text.rfind(':');
        if (!IsPlace(text) || colon == text.npos) reading.Fail(json, "\"@Place:Method\" is expected here");
        engine::Value with;
        reading.WarnOfOthers(json, {"call", "with"});
        if (json.isObject()) {
            if (auto& w = json["with"]; IsPlace(w.text())) with = Reference(w, classOf<Object>);
            else reading.Value(&with, typeOf<engine::Value>, w);
        }
        auto o = Place(what, std::string_view(text).substr(0, colon));
        std::string method = text.substr(colon + 1);
        if (method == "SetActive") return WiredCall(o, *classOf<SceneObject>.FindMethod(method), signature, with);
        Names known;
        auto components = o->components();
        std::ranges::rotate(components, components.begin() + 1);  // the transform comes last
        for (const int values : {with ? 1 : 0, 1})                // without one, what needs none comes first
            for (auto& c : components) {
                auto* m = c->type().FindMethod(method);
                if (m && m->signature->count > 1) m = c->type().FindMethod(method, values);  // the rest has defaults
                if (m) return WiredCall(c, *m, signature, with);
                if (!As<Transform>(c))
                    for (auto* other : c->type().methods)
                        if (other->signature->count < 2 && !Among(known, other->name)) known.push_back(other->name);
            }
        reading.Fail(json, Format("no component at {} has a method {} for at most one value{}", text.substr(0, colon), method,
                                  Known(method, known)));
    }
};

}

Ref<Template> ParseTemplate(const std::string& text, const std::string& place) { return TemplateBuilder().Read(text, place); }

static const Importer templateImporter({"", ".prefab", ".scene"}, classOf<SceneObject>,
                                       [](const std::string& bytes, const std::string& place) -> Ref<Object> {
                                           auto t = ParseTemplate(bytes, place);
                                           if (t->name().empty()) t->name(std::filesystem::path(place).stem().string());
                                           return t;
                                       });

}
