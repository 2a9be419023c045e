#include "minigames/games/grow_fight_demolish/lunthave/UIGame.h"
#include "minigames/games/grow_fight_demolish/lunthave/Creatures.h"

using namespace engine;

DESCRIBE(Lunthave::LevelPanel, Component) {
    FIELDS(txt_Level, img_Bg)
    STATE(followTarget, creature)
}
DESCRIBE(Lunthave::NumberText, Component) {
    METHODS(Init)
    ORDER(1)  // after what it floats above
}
DESCRIBE(Lunthave::HPSlider, Component) { FIELDS(slider, txt_HP, img_Bg, img_Fill) }
DESCRIBE(Lunthave::Arrow, Component) {
    FIELDS(img_Bg, txt_Boss)
    STATE(enemy)
}
DESCRIBE(Lunthave::ArrowPanel, Component) {
    STATIC_ALIAS(instance, Instance)
    METHODS(GetArrow)
}
DESCRIBE(Lunthave::UIGame, Component) {
    FIELDS(arrowArea, sliderArea, numberArea, levelPanelArea, txt_Level)
    STATE(uiCamera, sliderList)
    STATIC_ALIAS(instance, Instance)
    METHODS(GetSlider, GetNumberText, GetLevelPanel, GetArrow)
}
DESCRIBE(Lunthave::PlayerInput, Component) {
    FIELDS(operateHand, range, joyTrans, joyCenterTrans)
    STATE(canOperate, isDrag)
}
DESCRIBE(Lunthave::PageGame, Component) {
    FIELDS(finalPanel, slider_Final, btn_Tap)
    STATE(remainTime, isFinal, isStop)
    STATIC_ALIAS(instance, Instance)
    METHODS(FinalFight, Btn_Tap, StopOperate, GameFailed)
}

namespace Lunthave {

void UIGame::PutAt(Ref<Transform> widget, Vector2 screenPoint) const {
    if (Vector3 place; UiGeometry::ScreenToWorldPoint(As<RectTransform>(transform), screenPoint, uiCamera, place)) widget->position(place);
}

void UIGame::PutOver(Ref<Transform> widget, Ref<Transform> target) const {
    if (target) PutAt(widget, UiGeometry::WorldToScreenPoint(OylCameraManager::Instance->cam, target->position()));
}

Ref<HPSlider> UIGame::GetSlider() {
    return sliderList.empty() ? Instantiate(Stock()->hpSliderPre, sliderArea)->GetComponent<HPSlider>() : sliderList.Take(0);
}

// ---- labels, numbers and bars --------------------------------------------------------------------------------------------------

void LevelPanel::SetPanel(Ref<Transform> followTrans, Ref<Creature> shown) {
    followTarget = followTrans;
    creature = shown;
    originColor = shown->IsPlayer() ? Color(1, 1, 1, 0) : img_Bg->color();
    LateUpdate();
}

void LevelPanel::LateUpdate() {
    if (!creature) return;
    UIGame::Instance->PutOver(transform, followTarget);
    txt_Level->text(std::to_string(creature->level));
    img_Bg->color(Game()->player->level < creature->level ? Color(1, 0, 0, originColor.a) : originColor);
}

void NumberText::Awake() {
    txt_Num = GetComponentInChildren<Text>();
    txt_Num->object->SetActive(false);
    rest = txt_Num->transform->localPosition();
}

void NumberText::Init(Ref<Transform> trans) {
    downTrans = As<RectTransform>(trans);
    LateUpdate();
}

void NumberText::LateUpdate() {
    if (!downTrans) return;
    const float apart = (downTrans->rect().height + As<RectTransform>(transform)->rect().height) / 2;
    transform->position(downTrans->position() + Vector3::up * (apart * UIGame::Instance->transform->localScale().x));
}

void NumberText::ShowText(int value) {
    tempValue += value;
    tween_Move.Kill();
    const bool lost = tempValue < 0;
    txt_Num->color(lost ? Color::red : Color::green);
    txt_Num->fontSize(lost ? 40 : 50);
    txt_Num->text((lost ? "" : "+") + std::to_string(tempValue));
    txt_Num->transform->localPosition(rest);
    txt_Num->object->SetActive(true);
    tween_Move = Tweens::LocalMoveY(txt_Num->transform, rest.y + 25, 0.8f).OnComplete([this] {
        tempValue = 0;
        txt_Num->object->SetActive(false);
    });
}

void HPSlider::Awake() {
    a_Bg = img_Bg->alpha();
    a_Fill = img_Fill->alpha();
    for (auto& part : Parts()) part->alpha(0);
}
void HPSlider::LateUpdate() { UIGame::Instance->PutOver(transform, followTrans); }

void HPSlider::InitSlider(Ref<Transform> target) {
    followTrans = target;
    slider->value(1);
    LateUpdate();
}

void HPSlider::ShowSlider() {
    for (auto& part : Parts()) Tweens::KillTarget(part);
    img_Bg->alpha(a_Bg);
    img_Fill->alpha(a_Fill);
    txt_HP->alpha(1);
}
void HPSlider::HideSlider() {
    for (auto& part : Parts()) Tweens::FadeTo(part, 0, 0.3f).SetEase(Ease::Linear);
}
void HPSlider::RetrunSlider() { UIGame::Instance->sliderList.Add(this); }

// ---- arrows --------------------------------------------------------------------------------------------------------------------

void ArrowPanel::LateUpdate() { UIGame::Instance->PutOver(transform, Game()->player->transform); }

void Arrow::Awake() {
    startColor = img_Bg->color();
    img_Bg->object->SetActive(false);
}

void Arrow::InitArrow(Ref<Enemy> en) {
    enemy = en;
    txt_Boss->SetActive(en->isBoss);
}

void Arrow::FixedUpdate() {
    constexpr float Margin = 150, Inset = 80;
    if (!enemy) return;
    auto player = Game()->player;
    img_Bg->color(player->level < enemy->level ? startColor : Color::green);
    const bool unseen = !player->isFinalFight && OylCameraManager::Instance->OffScreenBy(enemy->transform->position()) > Margin;
    img_Bg->object->SetActive(unseen);
    if (!unseen) return;
    const Vector3 way = enemy->transform->position() - player->transform->position();
    const Vector2 direction = Vector2(way.x, way.z).normalized();
    const float moveRange = As<RectTransform>(UIGame::Instance->transform)->rect().width / 2 - Inset;
    transform->localPosition(Vector3(direction * moveRange));
    transform->localEulerAngles({0, 0, Vector2::SignedAngle(Vector2::up, direction)});
    txt_Boss->transform->rotation(Quaternion::identity);  // stays upright
}

// ---- the joystick and the tap button -------------------------------------------------------------------------------------------

void PlayerInput::Start() {
    joyTrans->object->SetActive(false);
    enabled(false);
    Game()->finalFightEvent.Add({this, &PlayerInput::FinalFight});
}

void PlayerInput::OnPointerDown(PointerEvent& e) {
    operateHand->SetActive(false);
    finger_ = e.pointerId;
    UIGame::Instance->PutAt(joyTrans, startPos = e.position);
    Press(true);
}

void PlayerInput::OnDrag(PointerEvent& e) {
    if (e.pointerId != finger_ || !joyTrans->object->activeSelf()) return;  // or pressed before the game began
    uiDir = e.position - startPos;
    isDrag = true;
    GetComponent<Image>()->raycastTarget = false;  // no second finger
}

void PlayerInput::Press(bool down) {
    joyCenterTrans->localPosition(Vector3::zero);
    joyTrans->object->SetActive(down);
    Game()->player->moveSmooth = 0;
    isDrag = false;
    GetComponent<Image>()->raycastTarget = true;
}

void PlayerInput::Update() {
    constexpr float Walk = 0.3f;  // of the range, and of the speed
    if (!isDrag) return;
    auto player = Game()->player;
    const float uiDistance = std::min(uiDir.length(), range);
    joyCenterTrans->localPosition(Vector3(uiDir.normalized() * uiDistance));
    player->moveSmooth = !canOperate ? 0 : uiDistance >= Walk * range ? 1 : Walk;
    if (!canOperate || uiDir == Vector2::zero) return;
    const auto heading = Quaternion::LookRotation({uiDir.x, 0, uiDir.y});
    player->transform->rotation(Quaternion::Slerp(player->transform->rotation(), heading, Time::frameTime() * 10));
}

void PageGame::Awake() {
    WithInstance::Awake();
    finalPanel->SetActive(false);
}

void PageGame::Start() {
    remainTime = Game()->finalTime;
    slider_Final->value(1);
    Game()->failedEvent.Add({this, &PageGame::GameFailed});
    Game()->OnLeaving({this, &PageGame::StopOperate});
}

void PageGame::Update() {
    if (!isFinal || isStop) return;
    remainTime -= Time::frameTime();
    slider_Final->value(remainTime / Game()->finalTime);
    if (remainTime > 0) return;
    Game()->player->FinalFightOver();
    object->SetActive(false);
}

void PageGame::Btn_Tap() { Game()->player->FinalAttack(); }

}
