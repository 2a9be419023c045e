#pragma once
#include "engine/core/scene.h"

// In a description: routines that scripts start themselves. They get each as a value and hand it to a component to run.
#define ROUTINES(...) ENGINE_EACH(ROUTINES_ONE, __VA_ARGS__)
#define ROUTINES_ONE(f) METHOD(f, Dravo::Script::RoutineValue<&Self::f>(&Self::f))

namespace Dravo::Script {

// Another component may run it, and for longer than anybody else holds its owner.
inline engine::Routine KeepingOwner([[maybe_unused]] engine::Ref<engine::Object> owner, engine::Routine routine) {
    co_await std::move(routine);
}

template<auto f, class T, class... A> auto RoutineValue(engine::Routine (T::*)(A...)) {
    return +[](engine::Ref<T> self, A... a) {
        return std::make_shared<engine::Routine>(KeepingOwner(self, ((*self).*f)(std::move(a)...)));
    };
}

}
