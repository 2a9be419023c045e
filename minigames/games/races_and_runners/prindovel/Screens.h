#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/prindovel/FxManager.h"

// The screens of a run. Those that nothing opens are in Lists.h.
namespace Prindovel {

struct IUIOpenParam {
    virtual ~IUIOpenParam() = default;
};
using OpenParam = std::shared_ptr<IUIOpenParam>;

class UIBase : public Component {
public:
    virtual void OnInitByCreate() {}
    virtual void OnDialogBecameVisible(OpenParam) {}
    virtual void OnBackPressed() {}
};

// Finds the screens below it, and shows one by its class.
class UIManager : public MonoSingleton<UIManager> {
public:
    List<Ref<UIBase>> uiBases;
    Ref<Camera> uiCamera;

    void Init() override;
    Ref<UIBase> Get(const Class* type) const;
    Ref<UIBase> Open(const Class* type, OpenParam param);
    Ref<UIBase> Close(const Class* type);
    Ref<Camera> GetCamera() const { return uiCamera; }
    Ref<Transform> GetRoot() const { return transform; }
};

template<class T> class UIScreen : public UIBase {
public:
    static Ref<T> Get() { return As<T>(UIManager::Instance()->Get(&classOf<T>)); }
    static Ref<T> Open(OpenParam param) { return As<T>(UIManager::Instance()->Open(&classOf<T>, param)); }
    static Ref<T> Close() { return As<T>(UIManager::Instance()->Close(&classOf<T>)); }
    static Ref<T> Show(OpenParam param = {}) { return Open(param); }
    static Ref<T> Hide() { return Close(); }
};

// The combo: a row of pictures, one for each sign.
struct FontInfo {
    std::string key;
    Ref<Sprite> sprite;
};
struct FontObj {
    std::string key;  // what it shows
    Ref<Image> obj;
};
class FontContainer : public Component {
public:
    List<FontInfo> infos;
    float fontWidth = 37;
    List<FontObj> fontObjs;  // the first one is the model of the others

    void SetText(const std::string& value);  // and flashes it
};

// What the player sees during a run.
class UIGame : public UIScreen<UIGame> {
public:
    Ref<Image> disBar;  // the share of boxes hit
    List<Ref<SceneObject>> stars;
    Ref<Text> scoreText;
    Ref<FontContainer> fontContainer;
    Ref<Image> energyBar;
    bool isClicking = false;  // so soon after "back" or "restart" neither counts again
    Ref<SceneObject> guideContainer;
    FxManager::Fx superFxInfo;

    void OnDialogBecameVisible(OpenParam param) override;
    void OnStartClick();
    void OnPauseClick();
    void OnBackClick();
    void OnRestartClick();
    void CancelClick() { isClicking = false; }

    void UpdateBar();
    void UpdateScore();
    void UpdateCombo();
    void UpdateAll();
    void OnRest();
    void OverSuper();
    Vector3 GetEnergyPos() const { return energyBar->transform->position(); }

private:
    bool TakeClick();
};

class UIPause : public UIScreen<UIPause> {
public:
    static constexpr const char *X_BTN = "xBtn", *RESTART_BTN = "ReStartBtn", *CONTINUE_BTN = "ContinueBtn", *BACK_BTN = "BackBtn";

    void OnBtnClick(Ref<SceneObject> btnObj);
    void Update() override;

private:
    void GoOn();
};

// For the screens that start a run by themselves, or leave the game.
void StartRun();  // of the level that GameData names
void LeaveGame();

}
