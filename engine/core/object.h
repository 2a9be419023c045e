#ifndef ENGINE_CORE_OBJECT_H
#define ENGINE_CORE_OBJECT_H
#include "engine/core/guest.h"
#include "engine/core/log.h"
#include <concepts>
#include <cstdint>
#include <string>
#include <utility>

namespace engine {

struct Class;

bool OnMainThread();

// Everything that references, templates and scripts can name: scene objects, components, assets.
// Only the main thread touches objects.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    virtual const std::string& name() const { return name_; }
    virtual void name(std::string v) { name_ = std::move(v); }
    int instanceId() const { return id_; }  // unique for the run, in order of creation
    bool destroyed() const { return destroyed_; }
    virtual bool dying() const { return destroyed_ || marked_; }  // will be gone at the end of the frame
    const Class& type() const { return *class_; }
    const Guest::Mark& mark() const { return mark_; }
    bool rests() const { return mark_.rests(); }  // of a guest that is held

private:
    friend struct Counter;
    friend struct Internals;  // the scene, the copier
    const Class* class_ = nullptr;
    int refs_ = 0, id_;
    const Guest::Mark mark_;
    bool destroyed_ = false, marked_ = false, going_ = false;  // marked: at the end of the frame; going: its last hooks run
    std::string name_;
};

struct Counter {
    static void Add(Object* o) {
        if (o) ++o->refs_;
    }
    static void Drop(Object* o) {
        if (o && --o->refs_ == 0) delete o;
    }
    static bool Alive(const Object* o) { return o && !o->destroyed_; }
    [[noreturn, gnu::cold]] static void Absent();  // throws Error
};

// A reference to an object, or to an interface that an object implements. Safe to hold for ever: it tests false once
// the object is destroyed, whose plain fields stay readable as long as somebody holds it. -> on none throws Error.
template<class T> class Ref {
public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* t) : object_(ToObject(t)) { Counter::Add(object_); }
    Ref(const Ref& o) : object_(o.object_) { Counter::Add(object_); }
    Ref(Ref&& o) noexcept : object_(std::exchange(o.object_, nullptr)) {}
    template<class U>
    requires std::derived_from<U, T> Ref(const Ref<U>& o) : object_(o.object()) { Counter::Add(object_); }
    Ref& operator=(Ref o) & noexcept {
        std::swap(object_, o.object_);
        return *this;
    }
    ~Ref() { Counter::Drop(object_); }

    explicit operator bool() const { return Counter::Alive(object_); }
    T* operator->() const {
        T* t = get();
        if (!t) Counter::Absent();
        return t;
    }
    T& operator*() const { return *operator->(); }
    Object* object() const { return object_; }
    T* get() const {
        if constexpr (std::derived_from<T, Object>) return static_cast<T*>(object_);
        else return dynamic_cast<T*>(object_);
    }

    // The same object, or both absent.
    bool operator==(const Ref& o) const { return object_ == o.object_ || (!*this && !o); }
    bool operator==(std::nullptr_t) const { return !*this; }
    bool operator==(const T* t) const { return *this == Ref(const_cast<T*>(t)); }
    bool operator<(const Ref& o) const { return id() < o.id(); }  // by creation, so that maps are walked the same way each run
    int id() const { return object_ ? object_->instanceId() : 0; }

private:
    static Object* ToObject(T* t) {
        if constexpr (std::derived_from<T, Object>) return t;
        else return dynamic_cast<Object*>(t);
    }
    Object* object_ = nullptr;
};

// The object as a T, none when it is something else.
template<class T, class U> Ref<T> As(const Ref<U>& r) { return Ref<T>(dynamic_cast<T*>(r.object())); }

// An asset or other object that belongs to no scene: New<Mesh>().
template<class T> Ref<T> New();

// Gone before the frame is drawn, or so many game seconds later; until then it is found and goes on.
// A scene object takes its whole subtree along. On none, or a second time, nothing happens.
void Destroy(const Ref<Object>& object, float delay = 0);
// Gone when the call returns, hooks included.
void DestroyNow(const Ref<Object>& object);

}

template<class T> struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& r) const { return size_t(r.id()); }
};

#endif
