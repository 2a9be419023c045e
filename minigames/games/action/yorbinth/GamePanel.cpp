#include "minigames/games/action/yorbinth/GamePanel.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/input.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::TouchRotateUI, Component) {
    STATE(rectTransform, childRectTrans, startPos, direction, dis, isGuide, finger)
    METHODS(StartThrowWeapon, DuringThrowWeapon, FinishThrowWeapon, GameOver, ShowGuide, RectZ)
}
DESCRIBE(Yorbinth::GuidePanel, Component) {
    FIELDS(touchRotateUI)
    STATE(finger, contenttext, step)
    METHODS(StartGuide, ToGuidTwo, HideGuid)
}
DESCRIBE(Yorbinth::GamePanel, Component) {
    FIELDS(lvText)
    STATE(normalLevelBg, bossLevelBg, guidePanel, qzArrow, mask, qzDing, currentNum, maxNum)
    METHODS(Init, UpdateEnemyNum, UpdateBossHealth, OpenGuide, ReStratGuide, ShowArrow, ShowArrowTwo, WorldToUguiInRect)
}

namespace Yorbinth {

static Vector2 WeaponOnScreen() { return Game().gamePanel->WorldToUguiInRect(Game().weaponCtrl->transform->position()); }

// ---- the aim ---------------------------------------------------------------------------------------------------------------------

void TouchRotateUI::Awake() {
    rectTransform = As<RectTransform>(transform);
    childRectTrans = As<RectTransform>(transform->child(0));
    Hear(MyEventType::StartThrowWeapon, &TouchRotateUI::StartThrowWeapon);
    Hear(MyEventType::DuringThrowWeapon, &TouchRotateUI::DuringThrowWeapon);
    Hear(MyEventType::FinishThrowWeapon, &TouchRotateUI::FinishThrowWeapon);
    Hear(MyEventType::GameOver, &TouchRotateUI::GameOver);
}

void TouchRotateUI::StartThrowWeapon() {
    object->SetActive(true);
    rectTransform->anchoredPosition(WeaponOnScreen());
    startPos = pressed_ = Input::pointerPosition();
    isGuide = false;
    childRectTrans->object->SetActive(true);
}

void TouchRotateUI::DuringThrowWeapon() {
    if (std::exchange(isGuide, false)) startPos = pressed_;  // a lesson has begun under the finger
    PointAlong(Input::pointerPosition() - startPos);
}

void TouchRotateUI::PointAlong(Vector2 swipe) {
    direction = swipe;
    if (direction.lengthSquared() < 1e-10f) direction = Vector2::up;
    transform->localEulerAngles({0, 0, Vector2::SignedAngle(Vector2::up, direction)});
    dis = Clamp(direction.length(), minDis, maxDis);
    childRectTrans->sizeDelta({childRectTrans->sizeDelta().x, (dis - minDis) * 100 / (maxDis - minDis)});
}

void TouchRotateUI::FinishThrowWeapon() {
    object->SetActive(false);
    auto& game = Game();
    if (game.levelNum == 1 && !game.QZOver) {
        game.QZMove = game.QZToWp = true;
        game.QZGuid = false;
        dis = maxDis;
    } else if (game.levelNum == 1 && game.QZAttack) {
        game.QZAttack = false;
        Time::timeScale(game.timeSc);
        dis = maxDis;
    } else if (game.levelNum == 2 && game.QZLEVEL2 && !game.QZLEVEL2Over) {
        game.QZLEVEL2 = false;
        game.QZLEVEL2Over = true;
        Time::timeScale(game.timeSc);
    }
    auto panel = game.gamePanel;
    panel->mask->object->SetActive(false);
    panel->qzArrow->object->SetActive(false);
    panel->guidePanel->HideGuid();
    Events().Broadcast(MyEventType::ShootWeapon, direction.normalized() * dis * 0.05f);
}

void TouchRotateUI::GameOver() { object->SetActive(false); }

void TouchRotateUI::ShowGuide(Vector2 point, Ref<RectTransform> leader) {
    object->SetActive(true);
    rectTransform->anchoredPosition(point);
    Game().gamePanel->qzArrow->anchoredPosition(point);
    startPos = point;
    finger = leader;
    isGuide = true;
}
void TouchRotateUI::LateUpdate() {
    if (!isGuide) rectTransform->anchoredPosition(WeaponOnScreen());
    else if (finger) PointAlong(finger->anchoredPosition() - startPos);
}

bool TouchRotateUI::RectZ() const {
    return std::abs(transform->localEulerAngles().z - Game().gamePanel->qzArrow->localEulerAngles().z) <= 5;
}

// ---- the lessons -----------------------------------------------------------------------------------------------------------------

void GuidePanel::Awake() {
    finger = As<RectTransform>(transform->Find("Finger"));
    contenttext = GetComponentInChildren<Text>();
    contenttext->text(Entry::settings->tips1);
}
void GuidePanel::Start() {
    step = 0;
    Tweens::ScaleTo(contenttext->transform, 1.1f, 0.8f).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}
void GuidePanel::OnDestroy() { fingerSq.Kill(); }

void GuidePanel::StartGuide() {
    auto& game = Game();
    const Vector2 from = WeaponOnScreen();
    finger->anchoredPosition(from);
    finger->object->SetActive(true);
    fingerSq.Kill();

    if (game.levelNum == 2 && game.FingerTwo) {
        fingerSq = Tweens::MoveTo(finger, game.gamePanel->qzDing->position(), 1).SetEase(Ease::Linear).SetLoops(-1).SetUnscaled();
    } else {
        List<Vector2> way{{-165, 220}};
        if (game.levelNum > 1) way = {{-165, 220}, {0, 275}, {165, 220}, {0, 0}};
        else if (game.FingerTwo) way = {{200, -30}};
        auto sequence = Tweens::Sequence();
        Vector2 last;
        for (auto& next : way) {
            sequence.Append(Tweens::AnchoredMoveTo(finger, from + next, (next - last).length() * 0.005f).SetEase(Ease::Linear));
            last = next;
        }
        fingerSq = sequence.SetLoops(-1).SetUnscaled(game.levelNum <= 1 && game.FingerTwo);
    }
    touchRotateUI->ShowGuide(from, finger);
}

void GuidePanel::ToGuidTwo() {
    if (step != 0) return;
    step = 1;
    finger->object->SetActive(false);
    fingerSq.Kill();
}
void GuidePanel::HideGuid() {
    contenttext->object->SetActive(false);
    finger->object->SetActive(false);
}

void GuidePanel::Update() {
    if (!PlayerInput::Instance->play) return;  // until then the aim follows the lesson's finger, not the player's
    auto& game = Game();
    const bool first = game.levelNum == 1;
    if (Input::ButtonDown() && step == 0) {
        finger->object->SetActive(false);
        fingerSq.Kill();
        if (first && game.QZGuid && !touchRotateUI->RectZ()) return;
        game.gamePanel->qzArrow->object->SetActive(false);
        ToGuidTwo();
    } else if (Input::ButtonUp() && step == 1) {
        contenttext->text(Entry::settings->tips2);
        contenttext->object->SetActive(false);
        step = 2;
    } else if (Input::ButtonDown() && step == 2) {
        if (first && game.QZMove) return;
        contenttext->text(Entry::settings->tips3);
        step = 3;
    }
    if (first && game.QZMove && !game.QZTimePuase) WatchHeight();
}

// Time stops once the first throw of level 1 is high enough to teleport to.
void GuidePanel::WatchHeight() {
    if ((timeNum += Time::frameTime()) < 0.1f) return;
    timeNum = 0;
    auto& game = Game();
    if (game.weaponCtrl->transform->localPosition().y < 8.5f) return;
    game.QZTimePuase = true;
    game.QZMove = false;
    game.StopTime();
    contenttext->object->SetActive(true);
}

// ---- the panel -------------------------------------------------------------------------------------------------------------------

void GamePanel::Awake() {
    normalLevelBg = transform->Find("NormalLevel")->child(0);
    bossLevelBg = transform->Find("BossLevel")->child(0);
    guidePanel = GetComponentInChildren<GuidePanel>(true);
    qzArrow = As<RectTransform>(transform->Find("QzArrow"));
    qzDing = As<RectTransform>(transform->Find("QzArrow/arrowPa/arrows/ding"));
    mask = As<RectTransform>(transform->Find("mask"));
    Hear(MyEventType::OneEnenmyDead, &GamePanel::UpdateEnemyNum);
    Hear(MyEventType::BossHurt, &GamePanel::UpdateBossHealth);
}
void GamePanel::Start() {
    const bool first = Game().levelNum == 1;
    if (first) {
        mask->anchoredPosition(WorldToUguiInRect(Game().playerController->transform->position()) + Vector2(0, 200));
        qzArrow->anchoredPosition(WeaponOnScreen());  // where the guide will put it
    }
    mask->object->SetActive(first);
    qzArrow->object->SetActive(first);
}

Vector2 GamePanel::WorldToUguiInRect(Vector3 worldPos) const {
    const Vector3 s = Game().gameCamera->WorldToScreenPoint(worldPos);
    const Vector2 size = As<RectTransform>(Game().canvas->transform)->sizeDelta();
    return {(s.x - float(Screen::width / 2)) / float(Screen::width) * size.x,
            (s.y - float(Screen::height / 2)) / float(Screen::height) * size.y};
}

void GamePanel::Init(int level, bool isBosslevel, int maxEnemyNum) {
    lvText->text(std::to_string(level));
    boss_ = level >= 2 && isBosslevel;
    maxNum = !boss_ ? maxEnemyNum : level < 25 ? 3 : 5;
    currentNum = boss_ ? maxNum - 1 : 0;
    auto shown = boss_ ? bossLevelBg : normalLevelBg;
    for (int i = 1; i < maxNum; ++i) Instantiate(shown->child(0)->object, shown);
    (boss_ ? normalLevelBg : bossLevelBg)->parent()->object->SetActive(false);
    kits::DelayExtend::NewDelay(this, 0.2f, {this, &GamePanel::OpenGuide});
    kits::DelayExtend::NewDelay(this, 0.04f, KeepPicture);  // nobody sees the level without it
}

void GamePanel::UpdateEnemyNum() {
    if (boss_ || currentNum >= maxNum) return;
    auto icon = normalLevelBg->child(currentNum++);
    icon->GetComponent<Image>()->color({1, 1, 1, 0.5f});
    icon->child(0)->object->SetActive(true);
}
void GamePanel::UpdateBossHealth() {
    if (boss_ && currentNum >= 0) Tweens::FillTo(bossLevelBg->child(currentNum--)->child(0)->GetComponent<Image>(), 0, 1);
}

void GamePanel::OpenGuide() {
    guidePanel->object->SetActive(true);
    guidePanel->StartGuide();
}

void GamePanel::ShowArrow() {
    mask->anchoredPosition(WeaponOnScreen() + Vector2(200, 0));
    mask->object->SetActive(true);
    qzArrow->localEulerAngles({0, 0, -96});
    qzArrow->object->SetActive(true);
}
void GamePanel::ShowArrowTwo() {
    auto enemy = Game().QZTwoEnamy;
    if (!enemy) return;
    const Vector2 from = WeaponOnScreen(), to = WorldToUguiInRect(enemy->transform->position());
    qzArrow->anchoredPosition(from);
    mask->anchoredPosition(to);
    qzArrow->localEulerAngles({0, 0, std::atan2(to.y - from.y, to.x - from.x) * RadToDeg - 90});
    qzArrow->object->SetActive(true);
}

}
