// Where the live values are that scripts hold.
#include "engine/lua/binding.h"

namespace engine {

static auto& fixedPlaces = *new std::unordered_map<const void*, Place*>;  // by address; the others are parts of these

static Place* Known(const Spot& s) {
    if (!s.within) {
        auto i = fixedPlaces.find(s.at);
        return i == fixedPlaces.end() ? nullptr : i->second;
    }
    auto i = s.within->parts.find(s.index);
    if (i == s.within->parts.end()) return nullptr;
    const bool replaced = (*i)->key && (*i)->Look() != reinterpret_cast<void*>(s.index);  // by native code, with another entry
    return replaced ? nullptr : *i;
}
static void Leave(Place& p) {
    if (!p.within) {
        if (auto i = fixedPlaces.find(p.at); i != fixedPlaces.end() && i->second == &p) fixedPlaces.erase(i);
    } else if (auto i = p.within->parts.find(p.index); i != p.within->parts.end() && *i == &p) {
        p.within->parts.erase(i);
    }
}
void Settle(Place& p, const Spot& s) {
    Leave(p);
    static_cast<Spot&>(p) = s;
    if (p.loose) return;
    if (!p.within) {
        fixedPlaces[p.at] = &p;
        return;
    }
    auto& parts = p.within->parts;
    if (auto i = parts.find(p.index); i != parts.end()) parts.erase(i);
    parts.insert(&p);
}
Place::~Place() { Leave(*this); }

void* Place::Look() const {
    if (!within) return at;
    void* whole = within->Find();
    if (!type) return static_cast<char*>(whole) + index;
    if (key) return type->items->find(whole, key.get(), false);
    return index < type->items->size(whole) ? type->items->at(whole, index) : nullptr;
}
void* Place::Find() const {
    void* value = Look();
    if (!value) throw Error("this entry is no longer in its list or map");
    return value;
}

std::shared_ptr<Place> PlaceAt(const Spot& s) {
    if (auto* known = Known(s)) return known->shared_from_this();
    auto place = std::make_shared<Place>();
    Settle(*place, s);
    return place;
}

void Detach(const Spot& s, const Type& t) {
    auto* p = Known(s);
    void* value = p ? p->Look() : nullptr;
    if (!value) return;
    const auto copy = CopyShared(t, value);
    Settle(*p, {.at = copy.get(), .shared = copy, .loose = true});
}

Place* Loose(lua_State* L, int i, const Type& t) {
    auto* box = ToBox(L, i);
    if (!box || !box->place || !box->place->loose) return nullptr;
    return (box->type ? SameType(*box->type, t) : t.kind == Kind::Record && t.cls == box->cls) ? box->place.get() : nullptr;
}

void MoveParts(Place& list, size_t from, int by) {
    for (auto i = list.parts.lower_bound(from); i != list.parts.end(); ++i) (*i)->index += by;
}

}
