#pragma once
#include "engine/ui/package/packages.h"
#include "engine/ui/package/stage.h"

// The fork's screens: windows made of packages, and a few views on canvases.
namespace Kulvane::ZrCore {
using namespace engine;

struct ExPackageDataItem {
    std::string pkgId, pkgName, publishName;  // publishName: its folder and the stem of its files
    List<std::string> relations;              // ids of those that it needs
    int refCount = 0;
};
struct ExPackageData {
    List<ExPackageDataItem> itemList;
};

// Loads packages by name, with all that they need, and drops those that nobody has asked for in the last seconds.
class ExUIPackage {
public:
    static void LoadPackage(const std::string& name);
    static void UnloadPackage(const std::string& name);
    static void ClearAllData();
    static std::string CreateExtensionUrl(const std::string& package, const std::string& item) { return "ui://" + package + "/" + item; }
    static void OnCheckUnusedEvent();
    static void LogLoadedPackage();

private:
    static void LazyInitData();
    static void InitUiPackage();
    static List<std::string> SearchAllRelations(const std::string& name);  // ids, its own first
    static void AddPackage(const std::string& id);
};

// A window whose content is an item of a package. It finds the parts whose names begin with "m_".
class WindowBase : public package::Window {
public:
    bool mIsMoveOutScreen = false, mIsFullScreen = true, mIsLiuHaiDeviceMatch = false;  // only the second is read

    WindowBase(const std::string& package = "", const std::string& item = "") : mPkgName(package), mItemName(item) {}
    void ShowWnd();
    Ref<package::Element> FindObject(const std::string& name) const { return Find(mParams, name); }
    Ref<package::Controller> FindController(const std::string& name) const { return Find(mController, name); }
    Ref<package::Transition> FindTransition(const std::string& name) const { return Find(mTransition, name); }
    static bool GetDeviceScreenInfo(int& notchWidth);

    void OnInit() override;
    virtual void DoInit() {}  // the window stands: take its parts

protected:
    void OnInitMember();
    void SetFrameScreenState();

private:
    template<class T> static Ref<T> Find(const std::map<std::string, Ref<T>>& all, const std::string& name) {
        auto found = all.find(name);
        return found == all.end() ? Ref<T>() : found->second;
    }
    std::string mPkgName, mItemName;
    std::map<std::string, Ref<package::Element>> mParams;
    std::map<std::string, Ref<package::Controller>> mController;
    std::map<std::string, Ref<package::Transition>> mTransition;
};

// Textures made of sprites, shared by the loaders that show them.
class UiPkgTextureManager {
public:
    static UiPkgTextureManager& Instance();
    Ref<package::UiTexture> GetNTexture(const std::string& path);
    void RemoveUnusedTexture();

private:
    struct Pooled {
        Ref<package::UiTexture> texture;
        Ref<Sprite> sprite;
    };
    std::map<std::string, Pooled> pool_;
};

// Also shows "tex://…".
class ExLoader : public package::Loader {
public:
    void LoadExternal() override;
    void FreeExternal(const Ref<package::UiTexture>& texture) override { --texture->refCount; }
};

// Shows a model or an effect on a screen. A finger may turn it.
class Ex3DHolder : public package::Panel {
public:
    Ref<SceneObject> Model;
    bool CanRotation = false;

    void SetModel(const std::string& path, Vector3 scale, Vector3 eulerAngles, bool isListModel = false);
    void SetModel_Perfabs(const Ref<SceneObject>& model, Vector3 scale, Vector3 eulerAngles, bool isListModel = false);
    void SetParticle(const std::string& path, Vector3 scale, Vector3 eulerAngles);
    void SetXYZ(float x, float y, float z) { ModelPosition({x, y, z}); }
    void SetZ(float z);
    void SetAutoRotation(bool on, float speed);  // degrees a frame

    Vector3 ModelPosition() const { return Model->transform->localPosition(); }
    void ModelPosition(Vector3 v) { Model->transform->localPosition(v); }
    Vector3 ModelScale() const { return Model->transform->localScale(); }
    void ModelScale(Vector3 v) { Model->transform->localScale(v); }
    Vector3 ModelEulerAngles() const { return Model->transform->localEulerAngles(); }
    void ModelEulerAngles(Vector3 v) { Model->transform->localEulerAngles(v); }
    void ParticleScale(Vector3 v);  // of all particle systems in it

    void ConstructFromXML() override;
    void OnUpdateAutoRotation();
    void OnSwipeMove(Vector2 movement);
    void OnDestroy() override;

private:
    void Place(const Ref<SceneObject>& model, Vector3 scale, Vector3 eulerAngles);
    bool turns_ = false;
    float speed_ = 1;
    Ref<package::SceneObjectWrapper> wrapper_;
};

// A screen on a canvas of its own.
class ViewBase : public Component {
public:
    Ref<Canvas> canvas() const { return mCanvas; }
    void Awake() override;
    virtual void ShowToTop();
    void Remove();

protected:
    Ref<Canvas> mCanvas;
    Ref<RectTransform> mRectTransform;
};

class ViewStack {
public:
    static constexpr int DefaultSoringOrder = 0;

    static ViewStack& Instance();
    void PushView(const Ref<ViewBase>& view);  // before all others
    void RemoveView(const Ref<ViewBase>& view) { views_.Remove(view); }
    Ref<ViewBase> LoadView(const std::string& path);  // none when it wasn't loaded
    void Clean() { views_.clear(); }

private:
    List<Ref<ViewBase>> views_;
};

}
