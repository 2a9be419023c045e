/*
 * Drives what the player sees over the run: screen pieces looked up by name, a panel that goes
 * with the pause, numbers that float upwards, and groups of objects that fly along curves. Begin
 * fills the name table, so pieces can be looked up only after it has run. The close button shows
 * the panel and pauses the runner; Escape hides the panel and lets the runner go on. The numbers
 * and the flights don't use that table.
 */
#include "minigames/games/races_and_runners/sentorra/UIManager.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/sentorra/SentorraEnter.h"
#include "minigames/kits/small/BezierUtils.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::UIComponent, Component) {
    VIEWS(Text, Image, Button, Scrollbar, Animator)
    METHODS(SetTextText, SetTextColor, SetImageSprite, SetImageColor, SetImageColorAlpha, AddButtonListener, SetButtonTextText,
            SetScrollBarSize, SetTrigger)
    METHOD(SetScrollBarEnabled, [](Ref<Self>, bool) {})
}
DESCRIBE(SentorraMiniGame::UIManager, Component) {
    FIELDS(levelButtonPrefab)
    STATE(allUIDict)
    STATICS(instance)
    METHODS(GetUICompent, SetLevelPanelActive, ShowAndSetResultText, SetResultTextActive, SetTipPanelActive)
}
DESCRIBE(SentorraMiniGame::TipUI, Component) {
    FIELDS(courseContentText)
    STATE(arrows)
    METHODS(Init, SetTipUIActive, SetTextContent, WorldToUgui)
}
DESCRIBE(SentorraMiniGame::SetTextMesh, Component) {
    FIELDS(showTime, speed, textMesh, animator, symbolSpriteRenderer, numSpriteRenderer, unitNumSpriteRenderer)
    STATE(showTimer)
    METHODS(SetText, SetTextColor, OnClose)
}
DESCRIBE(SentorraMiniGame::UI_ZhuZhan_Effect, Component) {
    FIELDS(m_VecPointNum, m_SlopePeak)
    METHODS(Init, GetBeizerList, CalculateCubicBezierPoint)
}

namespace SentorraMiniGame {

// ---- pieces --------------------------------------------------------------------------------------------------------------------

template<class T> Ref<T> UIComponent::Part() const {
    // Searches at each call and keeps nothing. When the part isn't there, the log gets the
    // object's name and the type, and the setters below skip their work because they test the
    // result.
    auto found = GetComponent<T>();
    if (!found) LogWarning(Format("游戏对象{}没有{}组件", name(), classOf<T>.name));
    return found;
}
void UIComponent::SetTextText(const std::string& content) {
    if (auto t = Text()) t->text(content);
}
void UIComponent::SetTextColor(Color color) {
    if (auto t = Text()) t->color(color);
}
void UIComponent::SetImageSprite(Ref<Sprite> sprite) {
    if (auto i = Image()) i->sprite(sprite);
}
void UIComponent::SetImageColor(Color color) {
    if (auto i = Image()) i->color(color);
}
void UIComponent::SetImageColorAlpha(float a) {
    if (auto i = Image()) i->alpha(a);
}
void UIComponent::AddButtonListener(Callback<void()> call) {
    if (auto b = Button()) b->onClick.Add(call);
}
void UIComponent::SetButtonTextText(const std::string& content) {
    auto b = Button();
    if (!b) return;
    // The label is sought below the button, not on this object, so SetTextText would not do here.
    // The type is written in full because plain Text names a method of this class.
    if (auto label = b->GetComponentInChildren<engine::Text>(true)) label->text(content);
    else LogWarning("button的子对象没有text组件,对象名称:" + name());
}
void UIComponent::SetScrollBarSize(float size) {
    if (auto s = Scrollbar()) s->size(size);
}
void UIComponent::SetTrigger(const std::string& triggerName) {
    if (auto a = Animator()) a->SetTrigger(triggerName);
}

// ---- the screen ----------------------------------------------------------------------------------------------------------------

void UIManager::Begin() {
    // emplace keeps the first piece of a name; a later one with the same name is logged and can't
    // be found through the table. Names must be unique among all pieces below this object.
    for (auto& piece : GetComponentsInChildren<UIComponent>(true))
        if (!allUIDict.emplace(piece->name(), piece).second)
            LogWarning("挂载UIComponent的对象" + piece->name() + "名称已经存在，请更改名称");
    GetUICompent("CloseButton")->AddButtonListener([ui = Ref(this)] {
        const auto entry = SentorraEnter::Instance();
        const auto runner = Game()->playerState();
        // A press does nothing once the game is finished, while the runner drowns, or when it is
        // paused already, so a second press can't stop the time twice.
        if (entry->State() == tq::GAME_STATE::FINISH || runner == PlayerState::Drowning || runner == PlayerState::Pause) return;
        entry->StopTime();
        ui->SetLevelPanelActive(true);
        Game()->PlayerPause();
        PlayAudio(BGMNameEnum::ButtonOnClick);
    });
}

bool UIManager::Paused() const {
    // Update asks this every frame, so the table is searched directly: GetUICompent would log a
    // warning each time if there were no such panel.
    const auto panel = allUIDict.find("LevelPanel");
    return panel != allUIDict.end() && panel->second && panel->second->object->active();
}
void UIManager::Update() {
    if (!Paused() || !Input::KeyDown(Key::Escape)) return;
    SetLevelPanelActive(false);
    Game()->PlayerResume();
}

// An unknown name is logged and gives null. The one-line helpers of this class use the result at
// once, so the pieces they name must be in the table before they are called.
Ref<UIComponent> UIManager::GetUICompent(const std::string& uiName) const {
    if (auto found = allUIDict.find(uiName); found != allUIDict.end()) return found->second;
    LogWarning("游戏对象" + uiName + "没有挂载UICompent组件");
    return nullptr;
}
void UIManager::ShowAndSetResultText(const std::string& content) {
    GetUICompent("ResultText")->SetTextText(content);
    SetResultTextActive(true);
}
// Switches the parent of the text, so whatever else lies under that parent appears and vanishes
// with it.
void UIManager::SetResultTextActive(bool val) { GetUICompent("ResultText")->transform->parent()->object->SetActive(val); }
void UIManager::SetTipPanelActive(bool val, Callback<void()>, Ref<SceneObject>) { GetUICompent("TipPanel")->object->SetActive(val); }

Vector3 TipUI::WorldToUgui(Vector3 position, Ref<Camera> uiCameras, Ref<Camera> gameCamera) const {
    // The viewport position, 0 to 1 across the game camera's view, is the common ground between
    // the two cameras. On a screen of 1080 by 1920, a point in the middle of both views becomes
    // pixel (540, 960) and, less half the screen, (0, 0).
    const Vector3 point = uiCameras->ViewportToScreenPoint(gameCamera->WorldToViewportPoint(position));
    return point - Vector3(float(Screen::width) / 2, float(Screen::height) / 2, 0);
}

// ---- numbers that rise ---------------------------------------------------------------------------------------------------------

void SetTextMesh::SetText(int content) {
    // There are two digit places, so the number must stay within −99 to 99. 25 shows plus, 2 and
    // 5; −7 shows minus and 7 with the second place hidden. For 0 the sign keeps the sprite it
    // had.
    const int number = std::abs(content);
    if (content) symbolSpriteRenderer->sprite = Game()->GetNumSprite(content > 0 ? 10 : 11);
    numSpriteRenderer->sprite = Game()->GetNumSprite(number > 9 ? number / 10 : number);
    unitNumSpriteRenderer->object->SetActive(number > 9);
    if (number > 9) unitNumSpriteRenderer->sprite = Game()->GetNumSprite(number % 10);
    // A rise still under way is stopped first, or two routines would move and fade the same
    // number.
    StopRoutine(rise_);
    rise_ = StartRoutine(Rise());
    // Takes the camera's pitch, so that the number lies parallel to the tilt of the view.
    transform->localEulerAngles({Game()->gameCamera->transform->localEulerAngles().x, 0, 0});
}
void SetTextMesh::SetTextColor(Color color) {
    for (auto& r : {symbolSpriteRenderer, numSpriteRenderer, unitNumSpriteRenderer}) r->color = color;
}
Routine SetTextMesh::Rise() {
    auto moving = textMesh->transform;
    moving->localPosition({});
    for (showTimer = showTime; showTimer > 0; showTimer -= Time::frameTime()) {
        moving->position(moving->position() + moving->parent()->up() * speed * Time::frameTime());
        // The alpha is the time left in seconds: with showTime at 1 it falls evenly from 1 to 0.
        // This overwrites the alpha given by SetTextColor.
        for (auto& r : {symbolSpriteRenderer, numSpriteRenderer, unitNumSpriteRenderer}) r->color.a = showTimer;
        co_await NextFrame();
    }
    OnClose();
}

// ---- things that fly -----------------------------------------------------------------------------------------------------------

void UI_ZhuZhan_Effect::Init(Vector3 start, Vector3 end, Callback<void()> action, List<Ref<SceneObject>> effects) {
    const Vector3 middle = (start + end) / 2, way = end - start;
    // Also keeps the divisions below from meeting a zero in way.x or in the slope.
    const bool straight = way.x == 0 || way.z == 0;     // along an axis there is no slope
    const float slope = straight ? 1 : -way.z / way.x;  // of the line that all control points lie on
    const float aside = way.length() / 180 + float(m_SlopePeak);
    auto all = Tweens::Sequence();
    for (int i = 0; i < effects.count(); ++i) {
        // The slope makes that line perpendicular to the way, seen from above. As x moves by slope
        // * z, the first object's control point is shifted by exactly +aside in x and those of odd
        // index by −aside; the other even ones use the middle. From (0, 0, 0) to (3, 0, 4) the
        // slope is −4/3 and aside about 50.03, so the first gets z of about −37.5 and x of +50.03.
        const float z = straight ? 0 : i == 0 ? aside / slope : i % 2 ? -aside / slope : 0;
        const Vector3 control(middle.x + slope * z, end.y, middle.z + z);
        auto t = effects[i]->transform;
        t->localPosition(start);
        // Each path is inserted at time 0, so all of them run together, and the action follows
        // once when the whole sequence is done.
        all.Insert(
            0, Tweens::PathTo(t, GetBeizerList(m_VecPointNum, start, control, end), 1.5f, {.kind = PathKind::CatmullRom, .local = true}));
    }
    all.OnComplete([action] { action.Try(); });
}
List<Vector3> UI_ZhuZhan_Effect::GetBeizerList(int segmentNum, Vector3 start, Vector3 control, Vector3 end) {
    // The start is put in front, so the path begins there whatever points the helper returns.
    List<Vector3> points{start};
    points.AddRange(kits::BezierUtils::GetBeizerList(start, control, end, segmentNum));
    return points;
}
Vector3 UI_ZhuZhan_Effect::CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2) {
    return kits::BezierUtils::CalculateCubicBezierPoint(t, p0, p1, p2);
}

}
