#ifndef ENGINE_CORE_CALLBACK_H
#define ENGINE_CORE_CALLBACK_H
#include "engine/core/list.h"
#include "engine/core/object.h"
#include <memory>

namespace engine {

// What a callback calls: native code, an object's method, a script's function. Arguments travel as pointers to values.
struct CallTarget {
    virtual ~CallTarget() = default;
    virtual void Invoke(void** arguments, void* result) = 0;
    virtual bool Equals(const CallTarget&) const { return false; }
    virtual bool MainThreadOnly() const { return false; }  // scripts, and methods of objects
    virtual bool wired() const { return false; }           // by content: only such calls go along with copies of their owner
    bool bearsItsEnd = false;                              // Invoke touches nothing of it once the call has begun
};
struct AnyCallback {
    std::shared_ptr<CallTarget> target;
    bool Equals(const AnyCallback& other) const;
    void Call(void** arguments, void* result) const;  // throws Error when it is empty
protected:
    void Own(CallTarget* made);  // one kind of shared pointer for all targets compiles faster
};

template<class F> class Callback;

// One comparable function value. Equal are two that name the same function, native or a script's, or the same method of the same object.
template<class R, class... A> class Callback<R(A...)> : public AnyCallback {
    template<class F> struct Native final : CallTarget {
        F f;
        explicit Native(F f) : f(std::move(f)) {}
        void Invoke(void** a, void* result) override { Apply(f, a, result, std::index_sequence_for<A...>()); }
        bool Equals([[maybe_unused]] const CallTarget& o) const override {
            if constexpr (!std::is_pointer_v<F>) return false;
            else {
                auto* n = dynamic_cast<const Native*>(&o);
                return n && n->f == f;
            }
        }
    };
    template<class T> struct Bound final : CallTarget {
        Ref<T> object;
        R (T::*method)(A...);
        Bound(Ref<T> o, R (T::*m)(A...)) : object(std::move(o)), method(m) {}
        R operator()(A... a) const { return (object.operator->()->*method)(std::forward<A>(a)...); }
        void Invoke(void** a, void* result) override { Apply(*this, a, result, std::index_sequence_for<A...>()); }
        bool MainThreadOnly() const override { return true; }
        bool Equals(const CallTarget& o) const override {
            auto* b = dynamic_cast<const Bound*>(&o);
            return b && b->object.object() == object.object() && b->method == method;
        }
    };
    template<class F, size_t... I>
    static void Apply(F& f, [[maybe_unused]] void** a, [[maybe_unused]] void* result, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<R>) f(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
        else *static_cast<std::decay_t<R>*>(result) = f(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
    }

public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template<class F>
    requires(!std::derived_from<F, AnyCallback>) && std::is_invocable_v<F&, A...> Callback(F f) { Own(new Native<F>(std::move(f))); }
    template<class T> Callback(T* object, R (T::*method)(A...)) { Own(new Bound<T>(Ref<T>(object), method)); }
    template<class T> Callback(Ref<T> object, R (T::*method)(A...)) { Own(new Bound<T>(std::move(object), method)); }

    explicit operator bool() const { return bool(target); }
    bool operator==(const Callback& o) const { return Equals(o); }

    R operator()(std::type_identity_t<A>... a) const {
        void* arguments[] = {const_cast<void*>(static_cast<const void*>(std::addressof(a)))..., nullptr};
        if constexpr (std::is_void_v<R>) Call(arguments, nullptr);
        else {
            std::decay_t<R> r{};
            Call(arguments, &r);
            return r;
        }
    }
    void Try(std::type_identity_t<A>... a) const requires std::is_void_v<R> {
        if (target) (*this)(std::forward<A>(a)...);
    }
};

// Handlers in the order of adding; a call goes over those that were there when it began. An error passes to the caller.
struct AnyEvent {
    List<AnyCallback> handlers;
    void Clear();
    bool Remove(const AnyCallback& handler);  // the last equal one
    explicit operator bool() const { return !handlers.empty(); }

protected:
    void Add(const AnyCallback& handler);
    void Call(void** arguments) const;
};
template<class... A> class Event : public AnyEvent {
public:
    using Handler = Callback<void(A...)>;
    void Add(const Handler& h) { AnyEvent::Add(h); }  // an empty one is left out
    bool Remove(const Handler& h) { return AnyEvent::Remove(h); }
    void operator()(std::type_identity_t<A>... a) const {
        void* arguments[] = {const_cast<void*>(static_cast<const void*>(std::addressof(a)))..., nullptr};
        if (!handlers.empty()) Call(arguments);
    }
};

}

#endif
