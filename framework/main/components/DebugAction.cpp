#include "framework/main/components/DebugAction.h"

DESCRIBE(Dravo::Script::DebugAction, engine::Component) {
    FIELDS(m_list, m_closeBtn, orginPos)
    STATE(m_callback, showState)
    METHODS(Register, Unregister, UpdateList, Show, Close)
}

namespace Dravo::Script {
using ::UI::UGUIExtend::ScrollRectItem;

void DebugAction::FindList() {
    if (auto list = transform->Find("Bg/root/List/Viewport/Content")) m_list = list->GetComponent<::UI::UGUIExtend::ScrollRectTable>();
    if (m_list)
        m_list->onItemRenderCS = [self = Ref(this)](Ref<ScrollRectItem> row, int, LuaTable data) {
            if (self) self->Render(row, data);
        };
}
void DebugAction::Start() {
    REPLACEABLE(Start);
    if (auto close = transform->Find("closeBtn")) {
        m_closeBtn = close->GetComponent<Button>();
        if (m_closeBtn) m_closeBtn->onClick.Add({this, &DebugAction::Close});
    }
    FindList();
}

void DebugAction::OnEnable() {
    REPLACEABLE(OnEnable);
    if (m_list) m_list->Refresh(0, -1);
}

void DebugAction::Render(const Ref<ScrollRectItem>& row, const LuaTable& data) {
    REPLACEABLE(Render, row, data);
    if (auto desc = As<Text>(row->Get("desc"))) desc->text(data.Get<std::string>("name"));
    row->InvokeFunc = [self = Ref(this)](std::string event, Ref<ScrollRectItem> row) {
        auto desc = event == "onBtnEvent" && self ? As<Text>(row->Get("desc")) : nullptr;
        if (!desc) return;
        auto action = self->m_callback.find(desc->text());
        if (action != self->m_callback.end() && action->second) action->second.Call();
    };
}

void DebugAction::Register(const std::string& name, const LuaFunction& func) {
    REPLACEABLE(Register, name, func);
    m_callback[name] = func;
}
void DebugAction::Unregister(const std::string& name) {
    REPLACEABLE(Unregister, name);
    m_callback.erase(name);
}
void DebugAction::UpdateList(const LuaTable& data) {
    REPLACEABLE(UpdateList, data);
    if (!showState) return;
    if (!m_list) FindList();  // in the frame that has made the panel
    if (!m_list) return;
    m_list->data(data);
    m_list->Refresh(-1, -1);
}
void DebugAction::Show() {
    REPLACEABLE(Show);
    if (std::exchange(showState, true)) return;
    transform->localPosition({0, 0, 0});
}
void DebugAction::Close() {
    REPLACEABLE(Close);
    if (!std::exchange(showState, false)) return;
    transform->localPosition(orginPos);
}
void DebugAction::OnDestroy() {
    REPLACEABLE(OnDestroy);
    m_callback.clear();
}

}
