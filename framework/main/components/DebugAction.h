#pragma once
#include "framework/main/components/ScrollRectTable.h"

namespace Dravo::Script {
using namespace engine;

// A developer's list of actions; a tap on a row runs what a script has registered under its name. Hidden, it lies far off screen.
class DebugAction : public Component {
public:
    std::map<std::string, LuaFunction> m_callback;
    Ref<::UI::UGUIExtend::ScrollRectTable> m_list;
    Ref<Button> m_closeBtn;
    Vector3 orginPos{10000, 10000, 10000};
    bool showState = false;

    void Register(const std::string& name, const LuaFunction& func);
    void Unregister(const std::string& name);
    void UpdateList(const LuaTable& data);  // rows with a `name`; only while it is shown
    void Show();
    void Close();

    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

private:
    void FindList();
    void Render(const Ref<::UI::UGUIExtend::ScrollRectItem>& row, const LuaTable& data);
};

}
