#include "minigames/kits/starter/Events.h"
#include "minigames/host/base/ObjectPool.h"

namespace starter {
using tq::MiniGameBase::TypeName;

AnyEvent& TypedEvents::OnListenerAdding(int id, std::type_index type) {
    auto& chain = _eventDic[id];
    if (!chain.handlers.empty() && chain.type != type)
        throw Error(Format("尝试为事件{}添加不同类型的委托，当前事件所对应的委托是{}，要添加的委托类型为{}", NameOf(id),
                           TypeName(chain.type), TypeName(type)));
    chain.type = type;
    return chain;
}

AnyEvent* TypedEvents::OnListenerRemoving(int id, std::type_index type) {
    if (!_eventDic.contains(id)) return checking_ ? throw Error(Format("移除监听错误：没有事件码{}", NameOf(id))) : nullptr;
    auto& chain = _eventDic[id];
    if (chain.handlers.empty()) return checking_ ? throw Error(Format("移除监听错误：事件{}没有对应的委托", NameOf(id))) : nullptr;
    if (chain.type != type)
        throw Error(Format("移除监听错误：尝试为事件{}移除不同类型的委托，当前委托类型为{}，要移除的委托类型为{}", NameOf(id),
                           TypeName(chain.type), TypeName(type)));
    return &chain;
}

void TypedEvents::OnListenerRemoved(int id) {
    if (_eventDic.contains(id) && _eventDic[id].handlers.empty()) _eventDic.erase(id);
}

AnyEvent* TypedEvents::OnBroadcasting(int id, std::type_index type) {
    if (!_eventDic.contains(id)) return nullptr;
    auto& chain = _eventDic[id];
    if (!chain.handlers.empty() && chain.type == type) return &chain;
    if (checking_) throw Error(Format("广播事件错误：事件{}对应委托具有不同的类型", NameOf(id)));
    return nullptr;
}

}
