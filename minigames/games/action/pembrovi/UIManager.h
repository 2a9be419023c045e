#pragma once
#include "minigames/games/action/pembrovi/EventManager.h"

namespace DezoroRevo::Pembrovi {

namespace Interface {

// What a view's component offers the manager.
class IBaseView {
public:
    virtual ~IBaseView() = default;
    virtual void Init() = 0;
    virtual bool IsShow() = 0;
    virtual void Load() = 0;
    virtual void Hide() = 0;
    virtual void Show() = 0;
    virtual void SubscribeEvents() = 0;
    virtual void UnSubscribeEvents() = 0;
};

}

namespace Manager {

struct UIManagerModel {
    bool IsLoading = true;
    std::string Path;  // the view's name
    Ref<SceneObject> UI;
    UIRootLayer Layer{};
};

// Views by name, shown and closed by events; a new one is loaded first. Hidden ones go on, at no size. The game's own screen
// belongs to its level, and nothing sends these events.
class UIManager : public Common::MonoSingleton<UIManager> {
public:
    std::map<std::string, SharedRef<UIManagerModel>> uiLists;

    void Awake() override;
    void Init() {}
    void OnShowView(Common::EventBase eventBase);
    void OnCloseView(Common::EventBase obj);
    Routine ShowView(UIRootLayer canvasIdx, std::string moduleName, std::string goName, std::string parentName);
    void ShowUI(Ref<SceneObject> ui);
    void HideUI(Ref<SceneObject> ui);
};

}

}
