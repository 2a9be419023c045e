#pragma once
#include "engine/device/sound.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/midrevanto/App.h"
#include "minigames/kits/small/TextOutline.h"

namespace MiDrevanto {

// A page of the screen.
class BaseView : public Component {
public:
    virtual void OnShow() {}
    virtual void OnShow(const Value& /*param*/) {}
    virtual void OnHide() {}
};

// Shows and hides its children, the pages, by their names.
class ViewMgr : public Component {
public:
    std::map<std::string, int> uiList{{"start", 0}, {"info", 1}, {"result", 2}, {"level", 3}};

    void Show(const std::string& view) { Open(view)->OnShow(); }
    void Show(const std::string& view, const Value& param) { Open(view)->OnShow(param); }
    void Hide(const std::string& view);
    bool IsShow(const std::string& view) const { return transform->Find(view)->object->active(); }

private:
    Ref<BaseView> Open(const std::string& view);
};

// All that is seen in play: the level's number, the tips, the boss's bars, and a word of praise now and then.
class InfoPage : public BaseView {
public:
    using BaseView::OnShow;
    Ref<Text> text;
    Ref<SceneObject> bossLife, bossTime, startTip, attackTip, finger, evaluations;
    Ref<Image> lifeBar, timeBar;
    std::map<std::string, Ref<Image>> dictionary;  // the words
    float _battleCountdown = 0;
    bool useFinger = false;  // it goes to and fro between start and end
    int fingerDir = 1;
    Vector3 fingerPos;
    float fingerStartX = 0, fingerStartY = 0, fingerEndX = 0, fingerEndY = 0, fingerSpd = 0;
    bool poping = false, floating = false;  // how a word comes and goes
    std::string currentEvaluation;

    float battleCountdown() const { return _battleCountdown; }
    void battleCountdown(float v);

    void Awake() override;
    void Update() override;
    void OnShow() override;
    void ShowStartTip();
    void HideStartTip();
    void ShowAttackTip();
    void HideAttackTip();
    void Battle();
    void ShowEvaluation(const std::string& evaluationName);
    void BreakEvaluation();

private:
    void ShowTip(const Ref<SceneObject>& tip, float speed, Vector2 at, Vector2 from, Vector2 to);
    bool HideTip(const Ref<SceneObject>& tip);
    void MoveEvaluation(float dt);
    float LifeShare() const;
};
inline Ref<InfoPage> Info() { return App::ui->transform->Find("info")->GetComponent<InfoPage>(); }

// The host shows lists of levels and results itself: the game never opens these three.
class StartPage : public BaseView {
public:
    using BaseView::OnShow;
    Ref<Button> StartBtn;
    Ref<Transform> levelScale;
};

class LevelPage : public BaseView {
public:
    using BaseView::OnShow;
    Ref<SceneObject> item;
    Ref<Transform> layout, sword;  // the sword marks the current level
    Ref<Button> backBtn;
    Ref<ScrollRect> scrollView;
    bool generated = false;

    void Awake() override;
    void OnShow() override;
    void OnHide() override { generated = true; }
    void Refresh();
};

class ResultPage : public BaseView {
public:
    using BaseView::OnShow;
    Ref<SceneObject> winTitle, defeatTitle;
    Ref<Button> restartBtn, backBtn, nextBtn;
    bool isWin = false;

    void Awake() override;
    void OnShow() override;
};

// Plays sounds by the names of its children.
class AudioManager : public Component {
public:
    std::map<std::string, Ref<AudioSource>> dic;

    void Awake() override;
    void Play(const std::string& name);
    void ClearAll();
};

inline void PlaySound(const std::string& name) { App::audioManager->Play(name); }

class TextOutline : public kits::TextOutline {
public:
    TextOutline() { reach = {0.5f, 0.5f, 0.4f}; }
};

}
