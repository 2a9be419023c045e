// Where the live values are that scripts hold.
#include "engine/lua/binding.h"

namespace engine {

static auto& fixedPlaces = *new std::unordered_map<const void*, Place*>;  // by address

static auto PartAt(Place& whole, size_t index) {
    return std::lower_bound(whole.parts.begin(), whole.parts.end(), index, [](auto& part, size_t i) { return part.first < i; });
}
static Place* Known(const Spot& s) {
    Place* p = nullptr;
    if (s.within) {
        if (auto i = PartAt(*s.within, s.index); i != s.within->parts.end() && i->first == s.index) p = i->second;
    } else if (auto i = fixedPlaces.find(s.at); i != fixedPlaces.end()) {
        p = i->second;
    }
    if (p && p->key && p->type->items->find(p->within->Find(), p->key.get(), false) != reinterpret_cast<void*>(s.index))
        return nullptr;  // native code has put another entry there
    return p;
}
static void Enter(Place& p) {
    if (!p.within) {
        fixedPlaces[p.at] = &p;
        return;
    }
    auto& parts = p.within->parts;
    auto i = PartAt(*p.within, p.index);
    if (i != parts.end() && i->first == p.index) i->second = &p;
    else parts.emplace(i, p.index, &p);
}
static void Leave(const Place& p) {
    if (p.within) {
        if (auto i = PartAt(*p.within, p.index); i != p.within->parts.end() && i->second == &p) p.within->parts.erase(i);
    } else if (auto i = fixedPlaces.find(p.at); i != fixedPlaces.end() && i->second == &p) {
        fixedPlaces.erase(i);
    }
}
Place::~Place() { Leave(*this); }

void* Place::Find() const {
    if (!within) return at;
    void* whole = within->Find();
    if (!type) return static_cast<char*>(whole) + index;
    void* item = key                                ? type->items->find(whole, key.get(), false)
                 : index < type->items->size(whole) ? type->items->at(whole, index)
                                                    : nullptr;
    if (!item) throw Error("this entry is no longer in its list or map");
    return item;
}

std::shared_ptr<Place> PlaceAt(const Spot& s, const void* key) {
    if (auto* known = Known(s)) return known->shared_from_this();
    auto place = std::make_shared<Place>();
    static_cast<Spot&>(*place) = s;
    if (key) place->key = CopyShared(*s.type->key, key);
    Enter(*place);
    return place;
}

void Detach(const Spot& s, const Type& t) {
    auto* p = Known(s);
    if (!p || (t.drop && !t.copy)) return;
    const auto copy = CopyShared(t, p->Find());
    Leave(*p);
    static_cast<Spot&>(*p) = {.at = copy.get(), .shared = copy, .loose = true};
}

Place* Loose(lua_State* L, int i, const Type& t) {
    auto* box = ToBox(L, i);
    if (!box || !box->place || !box->place->loose) return nullptr;
    return (box->type ? SameType(*box->type, t) : box->cls == t.cls) ? box->place.get() : nullptr;
}
void Settle(Place& loose, const Spot& s, const void* key) {
    Leave(loose);
    static_cast<Spot&>(loose) = *PlaceAt(s, key);
    Enter(loose);
}

void MoveParts(Place& list, size_t from, int by) {
    for (auto i = PartAt(list, from); i != list.parts.end(); ++i) i->first = i->second->index += by;
}

}
