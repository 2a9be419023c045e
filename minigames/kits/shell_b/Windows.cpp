/*
 * Builds a game's screens from templates, shows and hides them with animations, and keeps track of
 * which are open. WindowMgr makes a window when its name is first asked for, puts it hidden into
 * its layer, and hands opening and closing on to DoOpen and DoClose. Those run the window's hooks
 * in order and pass the last one to Animate, which calls it when the tween ends, or at once if
 * there is none. The Shell's laterWindows picks between two orders of hooks and two styles of
 * animation.
 */
#include "minigames/kits/shell_b/Windows.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/shell_b/Launch.h"

DESCRIBE(tessaly::WindowType) { VALUES(Normal, Modal, Tips, System) }
DESCRIBE(tessaly::OpenAnimType) { VALUES(None, Position, Scale, Alpha, ScaleAndAlpha, Custom) }
DESCRIBE(tessaly::WindowInfo, engine::Component) {
    FIELDS(windowType, animType, closeAnimType, animTime, closeOnEmpty, mask, defaultPos, openPos, group)
    ALIAS(openAnimType, animType)
}
DESCRIBE(tessaly::BaseWindow, engine::Component) {
    STATE(emptyClose, mask, hasOpen)
    METHODS(CloseWindow)
}
DESCRIBE(tessaly::UIRootTwoD, engine::Component) { FIELDS(normalCanvas, modalCanvas, tipCanvas, systemCanvas) }
DESCRIBE(tessaly::LoadingWindow, tessaly::BaseWindow) { FIELDS(bar) }
DESCRIBE(tessaly::FlickerProxy, engine::Component) {}

namespace tessaly {

// ---- one window ----------------------------------------------------------------------------------------------------------------

Shell& BaseWindow::copy() const { return Shell::Of(*this); }

Ref<WindowInfo> BaseWindow::windowInfo() {
    if (!m_windowInfo) m_windowInfo = object->NeedComponent<WindowInfo>();
    return m_windowInfo;
}

void BaseWindow::Awake() {
    if (windowInfo()->closeOnEmpty && (emptyClose = AddBehind("WindowClose", "EmptyClose", transform))) {
        auto& onClick = emptyClose->GetComponent<Button>()->onClick;
        onClick.Clear();
        onClick.Add({this, &BaseWindow::CloseWindow});
    }
    // AddBehind takes the first place among the children, so the mask, made second, ends up below
    // EmptyClose. Made first, it would lie above it and could catch its taps.
    if (windowInfo()->mask && !copy().laterWindows) mask = AddBehind("WindowMask", "Mask", transform);
    InitCtrl();
}

Ref<SceneObject> BaseWindow::AddBehind(const std::string& name, const std::string& newName, Ref<Transform> parent) {
    const auto original = copy().assets.Load_UIPrefab(name);
    if (!original) return {};
    auto made = Instantiate(original, parent);
    made->layer = object->layer;
    made->name(newName);
    made->transform->SetFirst();
    return made;
}

// A later window's mask lies right below it in its layer, whatever was opened in between.
void BaseWindow::ShowMask() {
    if (!windowInfo()->mask) return;
    if (!mask) mask = AddBehind("WindowMask", "Mask", transform->parent());
    if (!mask) return;
    mask->transform->SetLast();
    transform->SetLast();
    mask->SetActive(true);
}

// Goes through the manager, so that openList loses the name too. The key is the short class name:
// "Game.BagWindow" is closed as "BagWindow", and has to be opened under that same name.
void BaseWindow::CloseWindow() { copy().windows.CloseWindow(ShortName(type())); }

void BaseWindow::DoOpen() {
    if (std::exchange(hasOpen, true)) return;
    const bool later = copy().laterWindows;
    // An earlier closing may have left the window at scale 0, alpha 0 or defaultPos; what the next
    // animation doesn't touch must be back in place.
    if (later) {
        transform->localPosition(windowInfo()->openPos);
        transform->localScale(Vector3::one);
        object->NeedComponent<CanvasGroup>()->alpha = 1;
    }
    OnPreOpen();
    InitMsg();
    object->SetActive(true);
    if (!later) OnOpen();
    Animate(windowInfo()->animType, true, later ? &BaseWindow::OnOpen : &BaseWindow::InitBtn);
    if (later) ShowMask();
}

void BaseWindow::DoClose(bool needPlay) {
    // Cleared before the animation starts, so the window counts as closed while it is still
    // visible and can be opened again meanwhile.
    if (!std::exchange(hasOpen, false)) return;
    copy().UnregisterAll(this);
    ClearMsg();
    OnPreClose();
    const auto& info = *windowInfo();
    if (needPlay) Animate(copy().laterWindows ? info.closeAnimType : info.animType, false, &BaseWindow::OnClose);
    else OnClose();
}

void BaseWindow::OnClose() {
    object->SetActive(false);
    if (mask && copy().laterWindows) mask->SetActive(false);
}

void BaseWindow::Animate(OpenAnimType type, bool opening, void (BaseWindow::*ended)()) {
    using enum OpenAnimType;
    const bool later = copy().laterWindows;
    const auto& info = *windowInfo();
    // The bool turns into the tween's target: full is 1 for opening and 0 for closing.
    const float seconds = later ? info.animTime : ANIMATION_TIME, full = opening;
    const bool scales = type == Scale || type == ScaleAndAlpha, fades = type == Alpha || type == ScaleAndAlpha;
    for (auto* before : {&tweener, &fader}) before->Kill();  // of the opening that this closing interrupts, or the other way round
    if (fades) {
        const auto group = object->NeedComponent<CanvasGroup>();
        if (later && opening) group->alpha = 0;
        // With ScaleAndAlpha the scale's tween takes this one's place in tweener, while fader
        // keeps hold of it for Kill and EndAnimation. It is set to real time here, because the end
        // of this method only reaches tweener.
        tweener = fader = Tweens::FadeTo(group, full, seconds).SetUnscaled();
    }
    if (scales) {
        if (later && opening) transform->localScale({});
        tweener = Tweens::ScaleTo(transform, full, seconds);
    }
    if (type == Position) {
        transform->localPosition(opening ? info.defaultPos : info.openPos);
        if (later) tweener = Tweens::LocalMoveTo(transform, opening ? info.openPos : info.defaultPos, seconds);
    }
    if (type == Custom) LogError("未实现");
    // None, Custom and the plain jump of an earlier window's Position start no tween, so their
    // last hook runs at once. The call through the member pointer still reaches a derived class's
    // override.
    if (tweener.active()) tweener.SetUnscaled().OnComplete({this, ended});
    else (this->*ended)();
}
void BaseWindow::EndAnimation() {
    // The alpha goes first, so that it is at its end when the scale's completion runs the last
    // hook.
    fader.Complete();
    tweener.Complete();
}

// ---- all of a game -------------------------------------------------------------------------------------------------------------

Ref<BaseWindow> WindowMgr::OpenWindow(const std::string& winName) {
    auto window = GetWindow(winName);
    if (!window) {
        LogError("open window fail window is null " + winName);
        return window;
    }
    if (window->hasOpen) return window;
    if (const int group = window->windowInfo()->group) CloseGroupWindow(group);
    openList.Add(winName);
    window->transform->SetLast();
    window->DoOpen();
    return window;
}

void WindowMgr::CloseWindow(const std::string& winName) {
    const auto window = GetWindow(winName);
    if (!window) return LogError("open window fail window is null " + winName);
    if (!window->hasOpen) return;
    openList.Remove(winName);
    window->DoClose(true);
}

void WindowMgr::CloseGroupWindow(int group) {
    // Each closing takes a name out of openList, hence the loop over a copy.
    for (auto& name : List<std::string>(openList))
        if (const auto window = GetWindow(name); window && window->windowInfo()->group == group) window->CloseWindow();
}

void WindowMgr::EndAnimations() {
    for (auto& [name, window] : std::map(allList))
        if (window) window->EndAnimation();
}

Ref<BaseWindow> WindowMgr::GetWindow(const std::string& name) {
    const auto known = allList.find(name);
    // A window that could not be made is stored as null, so later calls find the entry and don't
    // try again.
    return known != allList.end() ? known->second : allList[name] = InstantiateWin(name);
}

Ref<BaseWindow> WindowMgr::InstantiateWin(const std::string& winName) {
    const auto original = shell_.assets.Load_UI(winName);
    if (!original) {
        LogError("无法获得窗口" + winName + "资源！");
        return nullptr;
    }
    const auto info = original->GetComponent<WindowInfo>();
    const auto layer =
        shell_.uiRoot ? shell_.uiRoot->Layer(info ? info->windowType : WindowType::Normal) : shell_.entry->gameObj->transform;
    const auto made = Instantiate(original, layer);
    made->name("Win_" + winName);
    made->SetActive(false);
    const auto window = made->GetComponent<BaseWindow>();
    if (!window) LogError("预制上没有挂对应的脚本:" + winName);
    return window;
}

void WindowMgr::Clear() {
    // The member is emptied first: a window that a closing hook asks for goes into the new map,
    // not into the one being walked.
    for (auto& [name, window] : std::exchange(allList, {}))
        if (window) Guarded("closing a window", [&] { window->DoClose(false); });
    openList.clear();
}

void UIRootTwoD::Awake() {
    auto& root = Shell::Of(*this).uiRoot;
    if (root) {
        LogInfo(" UIRoot2D Already Awaked !!! ");
        return Destroy(object);
    }
    root = Ref(this);
}
Ref<Transform> UIRootTwoD::Layer(WindowType type) const {
    // The canvases stand in the order of WindowType, so the two must change together; Tips is 2
    // and gives tipCanvas.
    return std::array{normalCanvas, modalCanvas, tipCanvas, systemCanvas}[size_t(type)]->transform;
}

void LoadingWindow::InitMsg() { copy().RegisterMsg(ShellMessage::LoadingProgress, this, &LoadingWindow::OnLoadingProgress); }
void LoadingWindow::OnLoadingProgress(float progress) {
    if (bar) bar->fillAmount(progress);
}

void FlickerProxy::Update() {
    // The sine's absolute value goes from 0 to 1 and back in pi / 1.5, about 2.1 seconds: after
    // 1.05 seconds timer is about 1.57 and the alpha nearly 1.
    timer += Time::frameTime() * SHAKE_RATE;
    for (auto& graphic : GetComponents<Graphic>()) graphic->alpha(std::abs(std::sin(timer)));
}

}
