#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/canvas.h"
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

// A full-screen layer, of which one at a time is current.
class BaseLayer : public Component {
public:
    int id = 0;  // the game's LayerId; 0: that which bears the class's name

    virtual void OnShow(Value obj);
    virtual void OnHide(Callback<void()> callback);

protected:
    Value _param;  // of the last show
};

// A dialog, of which any number lie above the layer.
class BaseDlg : public Component {
public:
    int id = 0;  // the game's DlgId; 0: that which bears the class's name

    virtual void OnShow(Value obj);
    virtual void OnHide();
    bool leaves() const { return Running(leaving_); }

protected:
    Value _param;

    // For a closing button: plays the clip, and does the rest once it has ended. A second press meanwhile does nothing.
    void Leave(Ref<Animation> anim, const std::string& clip, Callback<void()> then);

private:
    RoutineHandle leaving_;
};

// A picture that depends on a number.
class BaseImage : public Component {
public:
    int id = 0;
    virtual void UpdateId() {
        ++id;
        Refresh();
    }
    virtual void Refresh() {}
};

// Shows the game's screens by their classes. Those that stand below the two roots are taken from there when it starts; others are
// made from the template of their name when first asked for.
class UIManager : public Component {
public:
    std::string timeStamp = "-1";  // of the last statistics request
    float top = 0;                 // how far the notch reaches into the screen, in canvas units
    Ref<Transform> layerRoot, dlgRoot;
    float width = 0, height = 0;
    bool firstBool = true;  // until the first run after the level has opened
    Ref<Camera> uiCamera;
    Ref<SceneObject> moveTips;  // the hint that shows how to move

    template<class T> void ShowLayer(Value obj = {}) { ShowLayer(classOf<T>, std::move(obj)); }
    template<class T> void HideLayer(bool isDestroy = false) { HideLayer(classOf<T>, isDestroy); }
    template<class T> Ref<T> GetLayer() { return As<T>(Known(layers, classOf<T>)); }
    template<class T> void ShowDlg(Value obj = {}) { ShowDlg(classOf<T>, std::move(obj)); }
    template<class T> void HideDlg(bool destroy = false) { HideDlg(classOf<T>, destroy); }
    template<class T> Ref<T> GetDlg() { return As<T>(Known(dlgs, classOf<T>)); }
    template<class T> Ref<T> GetDlg(int id, bool isShow) { return isShow ? As<T>(Listed(id)) : GetDlg<T>(); }
    void HideDlg(bool destroy = false);  // the topmost that is visible
    bool IsShowDlg() const;

    static Routine AnimListener(Ref<Animation> anim, std::string animName, Callback<void()> act);  // act, once it plays no more
    static std::string SetNumGUI(double num);                                                      // "1.2K"

    void Awake() override;
    void Start() override;

protected:
    virtual void ShowFirst() = 0;                         // all screens have been found
    virtual float CanvasWidth() const;                    // for the notch: this object's own
    void HideMoveTips();                                  // and counts anew
    bool CountMoveTips(bool playerRuns, int shownAfter);  // once a frame; true when it shows the hint

    bool moveTipsBool = false;  // counting
    int moveTipsTime = 0;

private:
    Copy& copy() const { return Copy::Of(*this); }
    template<class Screen> Ref<Screen> Known(const std::map<const Class*, Ref<Screen>>& screens, Class& kit) const {
        const auto found = screens.find(&copy().Own(kit));
        return found == screens.end() ? nullptr : found->second;
    }
    Routine FindScreens();
    Ref<SceneObject> Make(const Class& c, Ref<Transform> root, const char* complaint);
    void ShowLayer(Class& kit, Value obj);
    void HideLayer(Class& kit, bool isDestroy);
    void ShowDlg(Class& kit, Value obj);
    void HideDlg(Class& kit, bool destroy);
    void Close(int listed, bool destroy);
    Ref<BaseDlg> Listed(int id) const;

    std::map<const Class*, Ref<BaseLayer>> layers;
    std::map<const Class*, Ref<BaseDlg>> dlgs;
    Ref<BaseLayer> showLayer;
    List<Ref<BaseDlg>> showDlgs;  // in the order of showing; one may stand in it twice, or have hidden itself
};

void ShowOnly(const List<Ref<SceneObject>>& objects, int index);  // -1: none of them

}
