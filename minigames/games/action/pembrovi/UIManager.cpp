/*
 * Opens and closes views in answer to two events, keeping one entry per view name in uiLists. A
 * name not yet known is loaded by the ShowView routine and put below the manager; a known one is
 * simply shown again. Closing hides a view and, if asked, also destroys it and forgets its entry,
 * so the next request loads it afresh.
 */
#include "minigames/games/action/pembrovi/UIManager.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::Interface::IBaseView) { METHODS(Init, IsShow, Load, Hide, Show, SubscribeEvents, UnSubscribeEvents) }
DESCRIBE(DezoroRevo::Pembrovi::Manager::UIManagerModel) { FIELDS(IsLoading, Path, UI, Layer) }
DESCRIBE(DezoroRevo::Pembrovi::Manager::UIManager, Component) {
    VIEWS(Instance)
    STATE(uiLists)
    METHODS(Init, OnShowView, OnCloseView, ShowUI, HideUI)
    METHOD(ShowView, [](Ref<Self> self, DezoroRevo::Pembrovi::UIRootLayer canvasIdx, std::string moduleName, std::string goName,
                        std::string parentName) { self->StartRoutine(self->ShowView(canvasIdx, moduleName, goName, parentName)); })
}

namespace DezoroRevo::Pembrovi::Manager {

using Interface::IBaseView;

void UIManager::Awake() {
    EventManager::Instance()->AddListener(GameEventNameConst::Main_ShowView, {this, &UIManager::OnShowView});
    EventManager::Instance()->AddListener(GameEventNameConst::Main_CloseView, {this, &UIManager::OnCloseView});
}

void UIManager::OnShowView(Common::EventBase eventBase) {
    auto asked = eventBase.Arguments<EventArgs::ShowViewEventArgs>();
    if (!asked) throw Error("no view is named");
    auto known = uiLists.find(asked->UIName);
    // While the view is loading its UI isn't there yet, so a repeated request is dropped; the
    // routine shows the view itself once it is ready.
    if (known == uiLists.end()) StartRoutine(ShowView(asked->Layer, asked->ModuleName, asked->UIName, ""));
    else if (!known->second->IsLoading) ShowUI(known->second->UI);
}

Routine UIManager::ShowView(UIRootLayer canvasIdx, std::string moduleName, std::string goName, std::string) {
    auto view = std::make_shared<UIManagerModel>();
    view->Path = goName;
    view->Layer = canvasIdx;
    // Entered before the first wait, so that a request in the meantime finds the name and doesn't
    // start a second load.
    uiLists[goName] = view;
    co_await NextFrame();
    auto prefab = engine::Load<Template>(Utilities::AssetUtility::GetUIPath(moduleName, goName) + ".prefab");
    if (!prefab) {
        uiLists.erase(goName);  // the next request tries again
        co_return;
    }
    view->UI = Instantiate(prefab, transform);
    view->IsLoading = false;
    ShowUI(view->UI);
}

void UIManager::OnCloseView(Common::EventBase obj) {
    auto asked = obj.Arguments<EventArgs::CloseViewEventArgs>();
    auto known = asked ? uiLists.find(asked->UIName) : uiLists.end();
    // Unknown names are passed over, and so are views still loading, which have no UI yet.
    if (known == uiLists.end() || !known->second->UI) return;
    auto ui = known->second->UI;
    HideUI(ui);
    if (!asked->IsDispose) return;
    Destroy(ui);
    // The entry must go along with the object, or the next request would try to show a destroyed
    // one.
    uiLists.erase(asked->UIName);
}

void UIManager::ShowUI(Ref<SceneObject> ui) {
    ui->transform->localScale(Vector3::one);
    auto view = ui->GetComponent<IBaseView>();
    if (!view) return;
    // The four calls run in this order on every showing, not just the first, so a view's Load and
    // Init must bear repetition. Objects without an IBaseView are only scaled.
    view->Load();
    view->Init();
    view->SubscribeEvents();
    view->Show();
}
void UIManager::HideUI(Ref<SceneObject> ui) {
    ui->transform->localScale({});
    auto view = ui->GetComponent<IBaseView>();
    if (!view) return;
    view->UnSubscribeEvents();
    view->Hide();
}

}
