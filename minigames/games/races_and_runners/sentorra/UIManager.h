#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

namespace SentorraMiniGame {

// A named piece of the screen. What it lacks is told in the log, and asking it for that does nothing.
class UIComponent : public Component {
public:
    Ref<engine::Text> Text() const { return Part<engine::Text>(); }
    Ref<engine::Image> Image() const { return Part<engine::Image>(); }
    Ref<engine::Button> Button() const { return Part<engine::Button>(); }
    Ref<engine::Scrollbar> Scrollbar() const { return Part<engine::Scrollbar>(); }
    Ref<engine::Animator> Animator() const { return Part<engine::Animator>(); }

    void SetTextText(const std::string& content);
    void SetTextColor(Color color);
    void SetImageSprite(Ref<Sprite> sprite);
    void SetImageColor(Color color);
    void SetImageColorAlpha(float a);
    void AddButtonListener(Callback<void()> call);
    void SetButtonTextText(const std::string& content);
    void SetScrollBarSize(float size);
    void SetTrigger(const std::string& triggerName);

private:
    template<class T> Ref<T> Part() const;
};

// Finds the pieces of the screen by their names.
class UIManager : public OnlyOne<UIManager> {
public:
    std::map<std::string, Ref<UIComponent>> allUIDict;
    Ref<Template> levelButtonPrefab;

    Ref<UIComponent> GetUICompent(const std::string& uiName) const;
    void SetLevelPanelActive(bool val) { GetUICompent("LevelPanel")->object->SetActive(val); }
    bool Paused() const;
    void ShowAndSetResultText(const std::string& content);
    void SetResultTextActive(bool val);
    void SetTipPanelActive(bool val, Callback<void()> action = {}, Ref<SceneObject> target = {});
    void Update() override;

protected:
    void Begin() override;
};

// The guide of the first levels, until the first touch.
class TipUI : public Component {
public:
    Ref<Text> courseContentText;
    Ref<Transform> arrows;

    void Awake() override { arrows = transform->Find("Arrows"); }
    void Init(int level) { SetTipUIActive(level < 4); }
    void SetTipUIActive(bool val) { object->SetActive(val); }
    void SetTextContent(const std::string& content) { courseContentText->text(content); }
    Vector3 WorldToUgui(Vector3 position, Ref<Camera> uiCameras, Ref<Camera> gameCamera) const;  // from the screen's middle
};

// A number with its sign that rises from the runner and fades.
class SetTextMesh : public Component {
public:
    float showTime = 1, showTimer = 1, speed = 1;
    Ref<SceneObject> textMesh;  // what rises
    Ref<Animator> animator;
    Ref<SpriteRenderer> symbolSpriteRenderer, numSpriteRenderer, unitNumSpriteRenderer;

    void SetText(int content);
    void SetTextColor(Color color);
    void OnClose() { object->SetActive(false); }

private:
    Routine Rise();
    RoutineHandle rise_;
};

// Things that fly together, each along a curve of its own.
class UI_ZhuZhan_Effect : public Component {
public:
    int m_VecPointNum = 3;
    int m_SlopePeak = 50;

    void Init(Vector3 startPoint, Vector3 endPoint, Callback<void()> action, List<Ref<SceneObject>> m_EffectList);
    static List<Vector3> GetBeizerList(int segmentNum, Vector3 start, Vector3 control, Vector3 end);
    static Vector3 CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2);
};

}
