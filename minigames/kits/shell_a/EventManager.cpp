#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/host/base/ObjectPool.h"

DESCRIBE(shella::EventManager, engine::Component) {}

namespace shella {

static std::string NotOfType(std::type_index type) { return "callBack type is error: type must" + tq::MiniGameBase::TypeName(type); }

void EventManager::Add(int key, std::type_index type, const AnyCallback& handler) {
    auto& entry = eventDic[key];
    if (!entry.handlers.empty() && entry.type != type) return LogError(NotOfType(entry.type));
    entry.type = type;
    entry.handlers.Add(handler);
}

void EventManager::Remove(int key, const char* name, std::type_index type, const AnyCallback& handler) {
    if (!eventDic.contains(key)) return LogError(Format("not find this type:{}", name));
    auto& [stored, handlers] = eventDic[key];
    if (handlers.empty()) return LogError(Format("this event list is null:{}", name));
    if (stored != type) return LogError(NotOfType(stored));
    const auto last = std::find_if(handlers.rbegin(), handlers.rend(), [&](auto& other) { return other.Equals(handler); });
    if (last != handlers.rend()) handlers.erase(std::next(last).base());
}

List<AnyCallback> EventManager::Handlers(int key, const char* name, std::type_index type) const {
    const auto found = eventDic.find(key);
    if (found == eventDic.end()) return {};
    auto& [stored, handlers] = found->second;
    if (!handlers.empty() && stored == type) return handlers;
    LogError(Format("this event list is null:{}", name));
    return {};
}

}
