#include "minigames/games/board_and_chase/roquenlow/PropController.h"
#include "minigames/games/board_and_chase/roquenlow/UIManager.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"
#include "minigames/host/language/TinyLang.h"
#include "minigames/kits/small/Delays.h"

DESCRIBE(RoQuenlow::PropController, engine::Component) {
    FIELDS(whiteNode, blackNode, blackZ)
    STATE(rightRotationEuerAngel, lastpostion, isFlip, isPress, isEnd, isStart, isNeedTip, angleText, isGuide, isNormal)
    METHODS(RotateNode, RotateNode2, ChangeNum, flipImg, ShouGuide)
}

namespace RoQuenlow {

using kits::DelayExtend;
using tq::MiniGameBase::MiniVibration;

constexpr float TurnPerPixel = 0.2f, TwistPerScreen = 0.6f * 1334, TwistArea = 0.25f, MatchWindow = 5;
constexpr float UsualDepth = -6.04f, DarkSeconds = 0.6f, FlipSeconds = 1;
constexpr int FirstPictureText = 30300004;

static Ref<LevelEnter> Theatre() { return RoQuenlowEnter::Instance()->levelEnter; }
static void Show(bool shown, std::initializer_list<Ref<Component>> pieces) {
    for (auto& piece : pieces) piece->object->SetActive(shown);
}
static void Pulse(Ref<Component> piece, float scale) {
    Tweens::ScaleTo(piece->transform, Vector3::one * scale, 1).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}

void PropController::Start() {
    rightRotationEuerAngel = {};
    UIManager::Instance()->OnFlipEvent.Add({this, &PropController::flipImg});
    Theatre()->SetLightActive(false);
    blackNode->object->SetActive(false);
    for (auto& part : blackNode->GetComponentsInChildren<MeshRenderer>(true)) part->castShadows = true;
    for (auto& part : whiteNode->GetComponentsInChildren<MeshRenderer>()) part->castShadows = part->receiveShadows = true;
    angleText = Theatre()->angleText;
    DelayExtend::NewDelay(this, DarkSeconds, {this, &PropController::LightUp});

    blackNode->position(Theatre()->blackNode->position());
    Vector3 place = blackNode->localPosition();
    blackNode->localPosition({place.x, place.y, blackZ == 0 ? UsualDepth : blackZ});
    blackNode->localScale(Theatre()->blackNode->localScale());
}

void PropController::LightUp() {
    auto stage = Theatre();
    isStart = false;
    stage->SetLightActive(true);
    blackNode->object->SetActive(true);
    AudioManager::Instance()->PlayFX("dakaideng");
    switch (RoQuenlowEnter::Instance()->levelId) {
    case 1: return ShouGuide();
    case 2:
        isGuide = true;
        Show(true, {stage->hand2, stage->circle, stage->tipText3});
        stage->circle->transform->localScale(Vector3::one * 0.75f);
        Pulse(stage->tipText3, 1.1f);
        Pulse(stage->hand2, 0.75f);
        Pulse(stage->circle, 0.5f);
        return;
    case 3:
        isNeedTip = true;
        Show(true, {stage->hand3, stage->tipText4, stage->tipImage});
        Pulse(stage->tipText4, 1.1f);
        Tweens::LocalMoveY(stage->hand3->transform, 300, 1.4f).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
    }
}

// ---- turning -------------------------------------------------------------------------------------------------------------------------

void PropController::Update() {
    if (isGuide) return;
    ShowAngle();
    if (isStart || isEnd || isFlip || Input::touchCount() == 0) return;
    auto touch = Input::GetTouch(0);
    if (Input::HearPress()) {
        isPress = false;  // the finger before may have lifted during a flip
        if (!GlommetToolKit::IsOnUI()) Press(touch.position);
    }
    if (!isPress) return;
    Vector3 position(touch.position.x, touch.position.y, 0), moved = position - lastpostion;
    if (isNormal) RotateNode(moved * TurnPerPixel);
    else RotateNode2({0, 0, moved.y * TwistPerScreen / float(Screen::height)});
    if (isNormal && Matches()) Win();
    lastpostion = position;
    isPress = touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled;
}

void PropController::Press(Vector2 position) {
    auto stage = Theatre();
    lastpostion = {position.x, position.y, 0};
    isPress = true;
    if (std::exchange(isNeedTip, false)) Show(false, {stage->hand, stage->tipText, stage->hand3, stage->tipText4, stage->tipImage});
    isNormal = position.x >= TwistArea * float(Screen::width);
}

void PropController::RotateNode(Vector3 dir) {
    for (auto& node : {whiteNode, blackNode}) {
        node->RotateAround(node->position(), Vector3::right, dir.y);
        node->RotateAround(node->position(), Vector3::up, -dir.x);
    }
}

void PropController::RotateNode2(Vector3 dir) {
    for (auto& node : {whiteNode, blackNode}) node->RotateAround(node->position(), Vector3::forward, dir.z);
}

// A twist leaves the picture whole, so it doesn't count.
void PropController::ShowAngle() {
    Vector3 now = blackNode->localEulerAngles(), goal = rightRotationEuerAngel;
    float angle = Quaternion::Angle(Quaternion::Euler({now.x, -now.y, goal.z}), Quaternion::Euler(goal));
    angleText->text(Format("{}°", isEnd ? 0 : std::max(1, int(angle))));
}

// On one side of the solution only: 359° are far from 0°.
bool PropController::Matches() const {
    Vector3 now = blackNode->localEulerAngles();
    auto near = [&](int axis) { return std::abs(ChangeNum(now[axis]) - ChangeNum(rightRotationEuerAngel[axis])) < MatchWindow; };
    return near(0) && near(1);
}

void PropController::Win() {
    isEnd = true;
    RoQuenlowEnter::Instance()->WinIsSure();
    UIManager::Instance()->EndGame();
    MiniVibration::PlayPreset(MiniVibration::PresetType::Success);
    Vector3 goal = rightRotationEuerAngel;
    float untwisting = std::max(0.1f, std::abs(DeltaAngle(0, blackNode->localEulerAngles().z)) * 0.01f);
    auto settle = [&](Ref<Transform> node) {
        Tweens::KillTarget(node);
        return Tweens::Sequence()
            .Append(Tweens::RotateTo(node, Vector3(goal.x, goal.y, node->localEulerAngles().z), 0.5f))
            .Append(Tweens::RotateTo(node, goal, untwisting))
            .SetTarget(node);
    };
    settle(whiteNode);
    settle(blackNode).OnComplete([self = Ref(this)] {
        Theatre()->winpar->SetActive(true);
        AudioManager::Instance()->PlayFX("Win");
        DelayExtend::NewDelay(self, 1, [] { RoQuenlowEnter::Instance()->Success(); });
    });
}

void PropController::flipImg() {
    if (isFlip || isEnd) return;
    if (isGuide) Show(false, {Theatre()->hand2, Theatre()->circle, Theatre()->tipText3});
    AudioManager::Instance()->PlayFX("zhuan");
    MiniVibration::PlayPreset(MiniVibration::PresetType::Warning);
    isFlip = true;
    auto flip = [](Ref<Transform> node) { return Tweens::LocalRotateTo(node, Vector3(0, 180, 0), FlipSeconds, TurnMode::LocalAdd); };
    flip(whiteNode);
    flip(blackNode).OnComplete({this, &PropController::Flipped});
}

void PropController::Flipped() {
    isFlip = false;
    if (!std::exchange(isGuide, false)) return;
    Show(false, {Theatre()->hand2, Theatre()->circle, Theatre()->tipText3});  // they came up during a flip that began in the dark
    ShouGuide();
}

// ---- the guide to dragging -------------------------------------------------------------------------------------------------------------

void PropController::ShouGuide() {
    isNeedTip = true;
    Show(true, {Theatre()->tipText, Theatre()->hand});
    Pulse(Theatre()->tipText, 1.1f);
    StartRoutine(SlideHand());
    if (int level = RoQuenlowEnter::Instance()->levelId; level <= 2) StartRoutine(TellThePicture(FirstPictureText + level - 1));
}

Routine PropController::SlideHand() {
    auto hand = Theatre()->hand;
    const Vector3 start = hand->transform->localPosition();
    while (isNeedTip) {
        Tween slide = Tweens::LocalMoveX(hand->transform, 150, 2).SetEase(Ease::Linear);
        co_await Seconds(2);
        slide.Kill();
        hand->transform->localPosition(start);
        Show(false, {hand});
        co_await Seconds(1);
        Show(isNeedTip, {hand});
        hand->transform->localScale(Vector3::one * 1.3f);
        Tweens::ScaleTo(hand->transform, Vector3::one, 0.3f);
    }
}

Routine PropController::TellThePicture(int textId) {
    auto text = Theatre()->tipText2;
    co_await Seconds(5);
    if (isEnd) co_return;
    Show(true, {text});
    text->color(Color(1, 1, 1));
    text->text(TinyStaticData::TinyLang::Get(textId));
    co_await Seconds(2);
    Tweens::FadeTo(text, 0, 2).OnComplete([text] { Show(false, {text}); });
}

}
