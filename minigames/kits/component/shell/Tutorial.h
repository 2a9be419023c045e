#pragma once
#include "minigames/kits/component/Fsm.h"
#include "minigames/kits/component/TrelmGame.h"

namespace engine {
class Animator;
class Image;
class Material;
class RectTransform;
class Text;
}

// A tutorial in steps: each shows a point on the screen and waits for a gesture there. Points and sizes are parts of the screen.
namespace trelm {

enum class TutorialActonTpe { Click, DragBegin, DragEnd, DoubleClick, PressBegin, PressEnd, Next };
enum class ETutorialModule { None, Highlight, Arrow, Popup = 4, All = 7 };

struct TutorialStep {
    ETutorialModule module = ETutorialModule::All;
    std::string textInfo;
    bool useCursorPoint = false;
    TutorialActonTpe actionType = TutorialActonTpe::Click;
    Ref<Transform> target;                              // where set, it gives the position
    Vector2 position;                                   // in the world
    float size = 0.05f, power1 = 0.7f, power2 = 0.25f;  // the tolerance; the highlight's shape
    Callback<void()> onActionDone, onActionFail;
    Callback<void(float heldFor)> onActionIng;

    Copy* game = nullptr;  // whose manager shows it

    bool hasHighlight() const { return int(module) & int(ETutorialModule::Highlight); }
    bool hasArrow() const { return int(module) & int(ETutorialModule::Arrow); }
    bool hasPopup() const { return int(module) & int(ETutorialModule::Popup); }
    Vector2 GetPosition();
    void Complete();  // the next one follows
    void Fail();      // a failed release goes one back
};

class TutorialSo : public DataAsset {
public:
    int total = 1;
    List<SharedRef<TutorialStep>> tutorialSteps;
};

// The place in a list of steps. A game's own overrides Init to give the steps their callbacks.
class Tutorial : public TrelmMono {
public:
    Ref<TutorialSo> tutorialSo;
    int currentStepIndex = 0;

    virtual void Init() { currentStepIndex = -1; }
    bool Next();  // false: it was at the last
    bool Pre();   // false: it was at the first
    List<SharedRef<TutorialStep>> tutorialSteps() const;
    SharedRef<TutorialStep> Step(int index) const;  // none outside the list
    SharedRef<TutorialStep> curStep() const { return Step(currentStepIndex); }
    std::shared_ptr<PointerEvent> evt() const;
};

class TutorialModule : public TrelmMono {
public:
    virtual void Hide() { object->SetActive(false); }
    virtual void Show() { object->SetActive(true); }

protected:
    Vector2 PlaceBeside(Vector2 uvPos, float distance);  // gives the way from the point to here
    void PlaceAt(Transform& what, Vector2 uvPos) const;
};

class TutorialModule_Arrow : public TutorialModule {
public:
    Ref<Animator> animation;
    void SetTarget(Vector2 uvPos, float size);
};

class TutorialModule_Popup : public TutorialModule {
public:
    Ref<Text> uguiText;
    void ShowText(Vector2 uvPos, float size, const std::string& text);
};

// An image whose material's values glide to the step's point and shape.
class TutorialModule_Highlighter : public TutorialModule {
public:
    float smoother = 6;
    Ref<Image> img;
    Ref<Material> mat;
    Ref<RectTransform> spot;  // where no shader shows the values: it goes with them

    void SetTarget(Vector2 uvPos, float size, float pow1, float pow2) { target_ = {uvPos.x, uvPos.y, size, pow1, pow2}; }
    void Awake() override;
    void LateUpdate() override;

private:
    std::array<float, 5> target_{}, current_{};
};

// Shows the modules that the manager's step asks for, beside its target, and hides the others.
template<class Manager> void ShowModules(const Manager& m) {
    const auto step = m.curStep();
    auto shown = [](const Ref<TutorialModule>& module, bool shows) {
        if (module) shows ? module->Show() : module->Hide();
        return module && shows;
    };
    if (shown(m.arrowModule, step->hasArrow())) m.arrowModule->SetTarget(m.targetUvPos, step->size);
    if (shown(m.highlighterModule, step->hasHighlight()))
        m.highlighterModule->SetTarget(m.targetUvPos, step->size, step->power1, step->power2);
    if (shown(m.popupModule, step->hasPopup()))
        m.popupModule->ShowText(m.targetUvPos, step->size, Format("{}.{}", m.curTutorial->currentStepIndex + 1, step->textInfo));
}

// On a sheet over the screen: tells gestures apart, judges them against the step, and shows the next one.
class TutorialMgr : public TrelmMonoSingleton {
public:
    Ref<TutorialModule_Arrow> arrowModule;
    Ref<TutorialModule_Highlighter> highlighterModule;
    Ref<TutorialModule_Popup> popupModule;
    Ref<Tutorial> curTutorial;
    Vector2 targetUvPos;
    Callback<void()> onTutorialFinished;
    Ref<Camera> mainCam;
    std::shared_ptr<PointerEvent> eventData;  // of the last press; follows the finger

    void BeginTutorial();
    bool Next();
    bool Pre();
    void Loaded();  // shows the step
    SharedRef<TutorialStep> curStep() const { return curTutorial ? curTutorial->curStep() : nullptr; }
    float size() const { return StepOrDefault().size; }
    float power1() const { return StepOrDefault().power1; }
    float power2() const { return StepOrDefault().power2; }
    std::string curState() const { return fsm ? fsm->State() : ""; }

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override;
    void OnDrag(PointerEvent&) override {}  // so that nothing below takes the drag

private:
    void OnTran(const TextFsm::Transition& t);
    TutorialStep StepOrDefault() const { return curStep() ? *curStep() : TutorialStep(); }
    void CompareCore(TutorialActonTpe gesture);
    bool CampareWucha() const;  // the finger is within the step's tolerance

    std::shared_ptr<TextFsm> fsm;
    int clickCount = 0;            // 1: a second click would be a double one,
    float clickTimer = 0;          // for so long
    float timer = 0;               // in "down"
    float totalTimer = 0;          // of this press
    float moveFromStartTimer = 0;  // held on the point
};

}
