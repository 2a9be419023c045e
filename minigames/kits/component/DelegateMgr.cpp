#include "minigames/kits/component/DelegateMgr.h"
#include "engine/data/text.h"

DESCRIBE(trelm::DelegateMgr, trelm::TrelmMonoSingleton) { METHODS(SubAcion, UnSubAction, FireAction, UnSubAll) }
DESCRIBE(trelm::AllDelegate::GameEntry) { FIELDS(currentLevel) }

namespace trelm {

DelegateMgr::Key DelegateMgr::PlainKey(Text key, const Ref<Object>& target) const {
    return {nullptr, std::string(Trim(key)), target.object() ? target.id() : hub().id()};
}

static std::string NameOfType(const Type& type) {
    if (type.cls && type.cls->name) return ShortName(*type.cls);
    switch (type.kind) {
    case Kind::Bool: return "Boolean";
    case Kind::Int32: return "Int32";
    case Kind::Float: return "Single";
    case Kind::Text: return "String";
    default: return "Object";
    }
}

DelegateMgr::Key DelegateMgr::TypedKey(const Type& type, Text extraKey, const Ref<Object>& target) const {
    Key key = PlainKey(extraKey, target);
    key.type = &type;
    key.text = Format(key.text.empty() ? "{}{}" : "{}_{}", NameOfType(type), key.text);
    return key;
}

DelegateMgr::Subscription& DelegateMgr::Join(const Ref<Object>& subscriber, const Key& key) {
    const int id = subscriber->instanceId();
    if (auto mono = As<TrelmMono>(subscriber)) mono->isEventSuber = true;
    auto& all = events_[key];
    if (keysDict[id].insert(key).second) return all.emplace_back(Subscription{id});
    return *std::ranges::find(all, id, &Subscription::subscriber);
}

void DelegateMgr::SubAcion(Ref<Object> subscriber, const Callback<void()>& f, Text key, Ref<Object> target) {
    auto& handlers = Join(subscriber, PlainKey(key, target)).handlers;
    if (f && (handlers.empty() || !copy().old)) handlers.push_back(f);
}

void DelegateMgr::_SubCore(const Ref<Object>& subscriber, const AnyCallback& f, bool startsRoutine, const Key& key) {
    auto& subscription = Join(subscriber, key);
    if (f.target && subscription.handlers.empty()) {
        subscription.handlers = {f};
        subscription.startsRoutine = startsRoutine;
    }
}

void DelegateMgr::UnSubAction(Ref<Object> subscriber, const Callback<void()>& f, Text key, Ref<Object> target) {
    Leave(subscriber, PlainKey(key, target), copy().old ? nullptr : &f);
}

// With `only`, the subscriber keeps its place among the others, even if nothing is left to call.
void DelegateMgr::Leave(const Ref<Object>& subscriber, const Key& key, const AnyCallback* only) {
    auto event = events_.find(key);
    if (event == events_.end()) return LogInfo("不存在delegate： " + key.text);
    auto& all = event->second;
    auto own = std::ranges::find(all, subscriber.id(), &Subscription::subscriber);
    if (own == all.end()) return;
    if (only) {
        auto& handlers = own->handlers;
        auto last = std::find_if(handlers.rbegin(), handlers.rend(), [&](auto& f) { return f.Equals(*only); });
        if (last != handlers.rend()) handlers.erase(std::prev(last.base()));
        return;
    }
    all.erase(own);
    if (all.empty()) events_.erase(event);
    auto& keys = keysDict[subscriber.id()];
    keys.erase(key);
    if (keys.empty()) keysDict.erase(subscriber.id());
}

void DelegateMgr::UnSubAll(Ref<Object> subscriber) {
    auto keys = keysDict.find(subscriber.id());
    if (keys == keysDict.end()) return;
    for (auto& key : std::set(keys->second)) Leave(subscriber, key, nullptr);
}

void DelegateMgr::FireAction(Text key, Ref<Object> target) { Deliver(PlainKey(key, target), nullptr); }

std::optional<List<RoutineHandle>> DelegateMgr::Deliver(const Key& key, void* value) {
    if (!Ready()) {
        LogError("尚未初始化完成");
        return std::nullopt;
    }
    auto event = events_.find(key);
    if (event == events_.end()) return std::nullopt;
    List<RoutineHandle> started;
    void* arguments[] = {value, nullptr};
    for (auto& subscription : std::vector(event->second))
        for (auto& f : subscription.handlers) f.Call(arguments, subscription.startsRoutine ? &started.emplace_back() : nullptr);
    return started;
}

Routine DelegateMgr::WhenAll(List<RoutineHandle> routines) {
    for (auto& routine : routines) co_await routine;
}

void DelegateMgr::OnDestroy() {
    events_.clear();
    keysDict.clear();
    TrelmMonoSingleton::OnDestroy();
}

}
