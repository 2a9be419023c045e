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
    virtual bool MainThreadOnly() const { return false; }                     // scripts, and methods of objects
    virtual std::shared_ptr<CallTarget> Copied() const { return nullptr; }    // for copies of the owner: only calls wired in templates go along
};
struct AnyCallback { std::shared_ptr<CallTarget> target; };

template<class F> class Callback;

// One comparable function value. Equal are two that name the same method of the same object, or the same script function.
template<class R, class... A> class Callback<R(A...)> : public AnyCallback {
    template<class F> struct Native final : CallTarget {
        F f;
        explicit Native(F f) : f(std::move(f)) {}
        void Invoke(void** a, void* result) override { Apply<R, A...>(f, a, result); }
    };
    template<class T> struct Bound final : CallTarget {
        Ref<T> object;
        R (T::*method)(A...);
        Bound(Ref<T> o, R (T::*m)(A...)) : object(std::move(o)), method(m) {}
        void Invoke(void** a, void* result) override { Apply<R, A...>([&](A... v) -> R { return (object.operator->()->*method)(std::forward<A>(v)...); }, a, result); }
        bool MainThreadOnly() const override { return true; }
        bool Equals(const CallTarget& o) const override {
            auto* b = dynamic_cast<const Bound*>(&o);
            return b && b->object.object() == object.object() && b->method == method;
        }
    };
    template<class Q, class... P> static void Apply(auto&& f, void** a, void* result) {
        [&]<size_t... I>(std::index_sequence<I...>) {
            (void)a;
            if constexpr (std::is_void_v<Q>) f(static_cast<P>(*static_cast<std::decay_t<P>*>(a[I]))...);
            else *static_cast<std::decay_t<Q>*>(result) = f(static_cast<P>(*static_cast<std::decay_t<P>*>(a[I]))...);
        }(std::index_sequence_for<P...>());
    }

public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template<class F> requires (!std::derived_from<F, AnyCallback>) && std::is_invocable_v<F&, A...>
    Callback(F f) { target = std::make_shared<Native<F>>(std::move(f)); }
    template<class T> Callback(T* object, R (T::*method)(A...)) { target = std::make_shared<Bound<T>>(Ref<T>(object), method); }
    template<class T> Callback(Ref<T> object, R (T::*method)(A...)) { target = std::make_shared<Bound<T>>(std::move(object), method); }

    explicit operator bool() const { return bool(target); }
    bool operator==(const Callback& o) const { return target == o.target || (target && o.target && target->Equals(*o.target)); }

    R operator()(std::type_identity_t<A>... a) const {
        if (!target) throw Error("an empty callback was called");
        void* arguments[] = {const_cast<void*>(static_cast<const void*>(std::addressof(a)))..., nullptr};
        auto keep = target;                                    // it may empty the field that holds it
        if constexpr (std::is_void_v<R>) keep->Invoke(arguments, nullptr);
        else { std::decay_t<R> r{}; keep->Invoke(arguments, &r); return r; }
    }
    void Try(std::type_identity_t<A>... a) const requires std::is_void_v<R> { if (target) (*this)(std::forward<A>(a)...); }
};

// Handlers in the order of adding; a call goes over those that were there when it began. An error passes to the caller.
struct AnyEvent { List<AnyCallback> handlers; };
template<class... A> class Event : public AnyEvent {
public:
    using Handler = Callback<void(A...)>;
    void Add(Handler h) { if (h) handlers.push_back(std::move(h)); }
    bool Remove(const Handler& h) {                            // the last equal one
        for (size_t i = handlers.size(); i--;)
            if (static_cast<const Handler&>(handlers[i]) == h) return handlers.erase(handlers.begin() + i), true;
        return false;
    }
    void Clear() { handlers.clear(); }
    explicit operator bool() const { return !handlers.empty(); }
    void operator()(std::type_identity_t<A>... a) const {
        if (handlers.empty()) return;
        for (auto& h : List<AnyCallback>(handlers)) static_cast<const Handler&>(h)(a...);
    }
};

}

#endif
