#include "minigames/kits/shell_b/Send.h"

namespace tessaly {

void Send::Add(int type, Listener listener) {
    auto& listeners = broadcastTable[type];
    std::erase_if(listeners, [](auto& known) { return !known.owner; });
    if (std::ranges::none_of(listeners, [&](auto& known) { return known.handler.Equals(listener.handler); }))
        listeners.push_back(std::move(listener));
}
void Send::Remove(int type, const AnyCallback& handler) {
    std::erase_if(broadcastTable[type], [&](auto& known) { return known.handler.Equals(handler); });
}
void Send::UnregisterAll(const Object* owner) {
    for (auto& [type, listeners] : broadcastTable) std::erase_if(listeners, [&](auto& known) { return known.owner.object() == owner; });
}

void Send::Deliver(int type, const List<Value>& values) {
    const auto found = broadcastTable.find(type);
    if (found == broadcastTable.end()) return;
    for (auto& [owner, handler, takes] : std::vector(found->second)) {
        if (!owner) continue;  // it went without a word
        if (values.count() < takes->count) throw Error(Format("message {} has too few values for a handler", type));
        std::vector<void*> arguments(size_t(takes->count) + 1);
        std::vector<std::shared_ptr<void>> converted;
        for (int i = 0; i < takes->count; ++i) {
            const Type& wanted = *takes->parameters[i];
            void*& argument = arguments[size_t(i)] = const_cast<void*>(values[i].data());
            if (values[i].type() == &wanted) continue;
            argument = converted.emplace_back(MakeShared(wanted)).get();
            if (!Assign(argument, wanted, values[i])) throw Error(Format("value {} of message {} is of another kind", i, type));
        }
        handler.Call(arguments.data(), nullptr);
    }
}

}
