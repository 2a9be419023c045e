#pragma once
#include "engine/animation/tween.h"
#include "engine/core/scene.h"
#include "minigames/kits/small/Carried.h"

namespace engine {
class Canvas;
class Image;
}

// A game's screens. A window's template is the object "UI/Win_NAME" below Pool, with the component NAME, a class that derives from
// BaseWindow, and a WindowInfo. It is copied when first asked for and kept until the level ends.
namespace tessaly {
using namespace engine;
using kits::ShortName;

class Shell;

enum class WindowType { Normal, Modal, Tips, System };  // its layer, from the back
enum class OpenAnimType { None, Position, Scale, Alpha, ScaleAndAlpha, Custom };

class WindowInfo : public Component {
public:
    WindowType windowType = WindowType::Normal;
    OpenAnimType animType = OpenAnimType::None;       // also called openAnimType
    OpenAnimType closeAnimType = OpenAnimType::None;  // of later windows; others close as they open
    float animTime = 0.3f;                            // seconds, of later windows
    bool closeOnEmpty = false;                        // a tap beside it closes it
    bool mask = false;                                // what lies behind it is dimmed
    Vector3 defaultPos, openPos;                      // for Position: see BaseWindow
    int group = 0;                                    // opening a window closes the others of its group, unless that is 0
};

// Earlier windows (RonfeldoEnter, VombrilEnter) take half a second and grow from where they are. OnOpen comes first, InitBtn last; for
// Position they jump to defaultPos, and on closing to openPos. Later ones grow from nothing or move from defaultPos to openPos; OnOpen
// comes last, and InitBtn never. All animations run in real time.
class BaseWindow : public Component {
public:
    static constexpr float ANIMATION_TIME = 0.5f;
    Ref<SceneObject> emptyClose, mask;
    bool hasOpen = false;

    // Opening calls OnPreOpen, InitMsg, OnOpen and InitBtn; closing ClearMsg, OnPreClose, OnClose.
    virtual void InitCtrl() {}  // once, when it is made
    virtual void OnPreOpen() {}
    virtual void OnOpen() {}
    virtual void OnPreClose() {}
    virtual void OnClose();    // hides it
    virtual void InitMsg() {}  // registers handlers on the bus; they go at the closing
    virtual void ClearMsg() {}
    virtual void InitBtn() {}
    virtual void CloseWindow();

    void DoOpen();
    void DoClose(bool needPlay);
    void EndAnimation();  // jumps to its end
    Ref<WindowInfo> windowInfo();
    void Awake() override;

protected:
    Shell& copy() const;

private:
    Ref<SceneObject> AddBehind(const std::string& name, const std::string& newName, Ref<Transform> parent);
    void ShowMask();
    void Animate(OpenAnimType type, bool opening, void (BaseWindow::*ended)());

    Ref<WindowInfo> m_windowInfo;
    Tween tweener, fader;  // the animation; the first tells its end
};

// class MainWindow : public BaseWindowWrapper<MainWindow> {}: Instance() is the game's one, made if need be, and left hidden.
template<class T> class BaseWindowWrapper : public BaseWindow {
public:
    static Ref<T> Instance();
};

class WindowMgr {
public:
    explicit WindowMgr(Shell& shell) : shell_(shell) {}
    template<class T> Ref<T> OpenWindow();
    template<class T> void CloseWindow();
    Ref<BaseWindow> OpenWindow(const std::string& winName);
    void CloseWindow(const std::string& winName);
    void CloseGroupWindow(int group);
    void EndAnimations();
    Ref<BaseWindow> GetWindow(const std::string& name);  // none: it can't be made, which is logged once
    void Clear();

private:
    Ref<BaseWindow> InstantiateWin(const std::string& winName);
    Shell& shell_;
    std::map<std::string, Ref<BaseWindow>> allList;  // by the names of their classes
    List<std::string> openList;                      // in the order of opening
};

// On the game's root: the canvases of the four layers.
class UIRootTwoD : public Component {
public:
    Ref<Canvas> normalCanvas, modalCanvas, tipCanvas, systemCanvas;

    void Awake() override;
    Ref<Transform> Layer(WindowType type) const;
};

// Shown while the tables load.
class LoadingWindow : public BaseWindow {
public:
    Ref<Image> bar;  // may be absent

    void InitMsg() override;
    void OnLoadingProgress(float progress);
};

// Lets its object's text and image come and go. The later two games have it.
class FlickerProxy : public Component {
public:
    static constexpr float SHAKE_RATE = 1.5f;

    void OnEnable() override { timer = 0; }
    void Update() override;

private:
    float timer = 0;
};

// A part of a screen, by its path below it.
template<class T> Ref<T> GetChildControl(const Component& of, const std::string& path) {
    return of.transform->Find(path)->GetComponent<T>();
}

}
