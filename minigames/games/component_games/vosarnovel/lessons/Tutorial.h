#pragma once
#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"
#include "minigames/kits/component/shell/Tutorial.h"

// Lessons in steps. A sheet in front of the whole screen takes the player's gestures; each step points at its target, waits for one
// gesture there, and does on the game what it was meant to do. Points and sizes are parts of the screen.
namespace DezoroRevo::VoSarnovel::Tutorial {

using trelm::TutorialActonTpe;
enum class ETutorialModule { None, Highlight, Arrow, Popup = 4, Finger = 8, All = 15 };

struct TutorialStep {
    ETutorialModule module = ETutorialModule(7);
    std::string textInfo;
    int textLangId = 0;
    bool useCursorPoint = false, useGridPoint = false;  // judged is the drawing's cursor, or the end of the piece, not the finger
    TutorialActonTpe actionType = TutorialActonTpe::Click;
    Ref<Transform> target;  // where set, it gives the position
    Vector3 worldPos;
    float size = 0.05f, power1 = 0.7f, power2 = 0.25f;  // the tolerance; the highlight's shape
    Callback<void()> onActionDone, onActionFail;
    Callback<void(float)> onActionPressing;

    bool Has(ETutorialModule m) const { return int(module) & int(m); }
    bool hasHighlight() const { return Has(ETutorialModule::Highlight); }
    bool hasArrow() const { return Has(ETutorialModule::Arrow); }
    bool hasPopup() const { return Has(ETutorialModule::Popup); }
    Vector3 GetPosition();
    void Complete();  // the next one follows
    void Fail();      // a failed release goes one back
};
using Step = SharedRef<TutorialStep>;

class TutorialSo : public DataAsset {
public:
    std::string skipMapJson;
    int total = 1;
    List<Step> tutorialSteps;
    Step At(int index) const { return index >= 0 && index < tutorialSteps.count() ? tutorialSteps[index] : nullptr; }
};

// A level's lesson, on the level's root. Its steps' hooks come with Init.
class Tutorial : public TrelmMono {
public:
    Ref<TutorialSo> tutorialSo;
    int currentStepIndex = 0;

    virtual void Init() { currentStepIndex = -1; }
    virtual void OnBack() {}  // each time that drawing begins
    bool Next();              // false: it was at the last
    bool Pre();               // false: it was at the first
    List<Step> tutorialSteps() const { return tutorialSo ? tutorialSo->tutorialSteps : List<Step>(); }
    Step At(int index) const { return tutorialSo ? tutorialSo->At(index) : nullptr; }
    Step curStep() const { return At(currentStepIndex); }
    std::shared_ptr<PointerEvent> evt() const;
};

class TutorialModule_Arrow : public trelm::TutorialModule_Arrow {
public:
    void SetTarget(Vector2 uvPos, float size);
};

class TutorialModule_Finger : public TutorialModule {
public:
    Ref<Animator> animation;
    Tween moveTween;

    void SetTarget(Vector3 uvPos);
    Tween SetTargetTo(Vector3 uvPos1, Vector3 uvPos2, float duration);  // there, again and again
    Vector3 GetPos(Vector3 uvPos) const;
};

class TutorialMgr : public TrelmMonoSingleton {
public:
    Ref<TutorialModule_Arrow> arrowModule;
    Ref<TutorialModule_Highlighter> highlighterModule;
    Ref<TutorialModule_Popup> popupModule;
    Ref<TutorialModule_Finger> fingerModule;
    Ref<SarnUIBtn> skipBtn;
    Ref<Tutorial> curTutorial;
    Vector3 targetUvPos;  // z: the display's distance
    float targetUvPosZ = 0;
    Callback<void()> onTutorialFinished, onTutorialSkiped;
    bool isFinished = false;
    Ref<Camera> mainCam;
    std::shared_ptr<PointerEvent> eventData;  // of the last press

    Step curStep() const { return curTutorial ? curTutorial->curStep() : nullptr; }
    std::string curState() const { return fsm ? fsm->State() : ""; }
    float size() const { return StepOrDefault().size; }
    float power1() const { return StepOrDefault().power1; }
    float power2() const { return StepOrDefault().power2; }
    void Init();
    bool Next();
    bool Pre();
    void Loaded();  // shows the step
    void Finished(bool skip);
    void CompareCore(TutorialActonTpe gesture);
    static bool CampareWucha(Vector2 screenPos, Vector2 targetUvPos, float wucha);

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override {
        if (Follows(event)) Fire("tClickUp");
    }
    void OnBeginDrag(PointerEvent& event) override {
        if (Follows(event)) Fire("tDragBegin");
    }
    void OnDrag(PointerEvent&) override {}

private:
    const TutorialStep& StepOrDefault() const {
        static const TutorialStep none;
        const Step step = curStep();
        return step ? *step : none;
    }
    bool Follows(const PointerEvent& event) const { return eventData && eventData->pointerId == event.pointerId; }
    bool Obeys() const;  // the finger that is down does what the step asks for
    void Fire(const std::string& trigger) { fsm->TryFire(trigger); }
    void OnTran(const TextFsm::Transition& t);
    void Place();
    Routine Begin();
    Vector2 JudgedPoint() const;
    void Tell(const std::string& text) const;

    std::shared_ptr<TextFsm> fsm;
    float lastUpdateTime = 0;
    int clickCount = 0;                  // 1: another press within
    float clickTimer = 0;                // is a double one
    float timer = 0, pressingTimer = 0;  // held; held long
};

// Shows a point's place on the screen beside it, for finding faults.
class CameraTest : public TrelmMono {
public:
    Ref<Camera> cam;
    Ref<Transform> tar, tar2;
    Vector3 worldPos, targetScreenPos, uv, worldPos2;
    void LateUpdate() override;
};

}
