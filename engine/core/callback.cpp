#include "engine/core/callback.h"

namespace engine {

void AnyCallback::Own(CallTarget* made) { target.reset(made); }
bool AnyCallback::Equals(const AnyCallback& o) const { return target == o.target || (target && o.target && target->Equals(*o.target)); }
void AnyCallback::Call(void** arguments, void* result) const {
    if (!target) throw Error("an empty callback was called");
    if (target->bearsItsEnd) return target->Invoke(arguments, result);
    auto keep = target;  // it may empty the field that holds it
    keep->Invoke(arguments, result);
}

void AnyEvent::Clear() { handlers.clear(); }
void AnyEvent::Add(const AnyCallback& handler) {
    if (handler.target) handlers.push_back(handler);
}
bool AnyEvent::Remove(const AnyCallback& handler) {
    for (int i = handlers.count(); i--;)
        if (handlers[i].Equals(handler)) {
            handlers.RemoveAt(i);
            return true;
        }
    return false;
}
void AnyEvent::Call(void** arguments) const {
    for (auto& h : List<AnyCallback>(handlers)) h.Call(arguments, nullptr);
}

}
