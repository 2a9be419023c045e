#include "framework/main/utility/EmbbedUI.h"

using namespace engine;

DESCRIBE(EmbbedUI) {
    FIELDS(key)
    METHODS(Mark, MakeEmbbedUI, EscapePath)
}

static std::map<std::pair<const Class*, std::string>, EmbbedUI> marks;

void EmbbedUI::Mark(const Class* c, const std::string& member, const EmbbedUI& marker) {
    auto* field = c ? c->FindField(member) : nullptr;
    if (!field || field->get || field->type->kind != Kind::Object) throw Error(member + " can't be marked: it is no reference");
    marks[{c, member}] = marker;
}

std::string EmbbedUI::EscapePath(const std::string& name) {
    REPLACEABLE_STATIC(EscapePath, name);
    std::string path = name.substr(0, name.rfind('_'));
    std::replace(path.begin(), path.end(), '_', '/');
    return path;
}

// The first hit in the order of the tree.
static Ref<Transform> FindBelow(const Ref<Transform>& at, const std::string& path) {
    if (auto found = at->Find(path)) return found;
    for (auto& child : at->children())
        if (auto found = FindBelow(child, path)) return found;
    return {};
}

void EmbbedUI::MakeEmbbedUI(const Ref<Object>& c, const Ref<Transform>& parent) {
    REPLACEABLE_STATIC(MakeEmbbedUI, c, parent);
    if (!c || !parent) return;
    for (auto* k = const_cast<Class*>(&c->type()); k; k = k->base)
        for (auto& field : k->Ready().fields) {
            auto mark = marks.find({k, field.name});
            if (mark == marks.end()) continue;
            const Class& wanted = *field.type->cls;
            const auto path = mark->second.key.empty() ? EscapePath(field.name) : mark->second.key;
            auto& member = *static_cast<Ref<Object>*>(field.Address(c.get()));
            if (auto found = FindBelow(parent, path); !found)
                LogWarning(
                    Format("object not found,from:{} typeName:{}, goName:{},fielinfo:{}", parent->name(), wanted.name, path, field.name));
            else if (&wanted == &classOf<SceneObject>) member = found->object;
            else member = found->object->GetComponent(wanted);
        }
}
