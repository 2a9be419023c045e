#include "engine/core/internals.h"
#include <thread>

namespace engine {

static const auto mainThread = std::this_thread::get_id();
bool OnMainThread() { return std::this_thread::get_id() == mainThread; }

static int lastId = 0;

Object::Object() : id_(++lastId) {}
Object::~Object() {
    if (class_) --const_cast<Class*>(class_)->live;
}
void Counter::Absent() { throw Error("an absent object was used"); }
void WrongIndex(size_t i, size_t size) { throw Error(Format("index {} in a list of {}", (long long)i, size)); }

Object* Make(Class& c) {
    c.Ready();
    if (!c.make || !c.isObject) throw Error(Format("{} can't be made", c.name ? c.name : "a class that nobody described"));
    auto* o = static_cast<Object*>(c.make());
    Internals::SetClass(*o, c);
    ++c.live;
    return o;
}

std::map<std::string, int> LiveObjects() {
    std::map<std::string, int> all;
    for (auto* c : AllClasses())
        if (c->live) all[c->name] = c->live;
    return all;
}

}
