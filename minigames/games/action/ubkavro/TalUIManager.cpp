#include "minigames/games/action/ubkavro/TalUIManager.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/action/ubkavro/TalCameraManager.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::TalUIManager, Component) {
    STATE(img_rocker, img_rod, img_edge, text_bulletsNub, text_checkPoint, btn_begin, m_pauseGame, m_rodkDownPos, curBtnNames)
    METHODS(InitClickEvent, LevelNub, GunBulletsNub, SetGunInfo, RestGame, DieUI, BtnOver, EndGame)
}

namespace DezoroRevo::UbKavro {

static std::string HostsText(int id) { return Dravo::Common::GameSchemeProxy::Lang::Get(id).value_or(""); }

void TalUIManager::Awake() {
    WithInstance::Awake();
    img_rocker = transform->Find("img_rocker")->GetComponent<Image>();
    img_rod = transform->Find("img_rocker/img_rod")->GetComponent<Image>();
    img_edge = transform->Find("img_rocker/edgeFather")->object;
    text_checkPoint = transform->Find("text_checkPoint")->GetComponent<Text>();
}

void TalUIManager::InitClickEvent(int, const kits::ActionTable& btnNames) {
    btn_begin = transform->Find("btn_begin")->GetComponent<Button>();
    text_bulletsNub = transform->parent()->Find("Capsule/Canvas/img_gun/img_bulletsNub/text_bulletsNub")->GetComponent<Text>();
    curBtnNames = btnNames;
    btn_begin->object->SetActive(true);
    btn_begin->transform->Find("beginAnim")->GetComponent<Animator>()->Play("beginAnim");
    btn_begin->onClick.Add({this, &TalUIManager::Begin});
}

void TalUIManager::Begin() {
    TalScenesManager::Instance->BeginScenes();
    m_pauseGame = false;
    Time::timeScale(1);
    btn_begin->object->SetActive(false);
}

void TalUIManager::LevelNub(const std::string& isValue) {
    constexpr int LevelWord = 3014;
    text_checkPoint->text(HostsText(LevelWord) + " " + isValue);
}

void TalUIManager::GunBulletsNub(int curBulletNub, int BulletNub) {
    constexpr int Reloading = 300098;
    text_bulletsNub->text(curBulletNub == 0 ? HostsText(Reloading) : Format("{}/{}", curBulletNub, BulletNub));
}

// ---- the joystick ----------------------------------------------------------------------------------------------------------------

void TalUIManager::Update() {
    if (!TalScenesManager::Instance->isPause) return Release();
    constexpr float Top = 0.9f;  // the buttons' part of the screen
    const Vector2 finger = Input::pointerPosition();
    auto fight = TalCharacterManager::Instance;
    auto base = img_rocker->object;
    if (!base->activeSelf() && (finger.y > Top * float(Screen::height) || m_pauseGame || !fight->KeyRoleIsDie())) return;
    if (Input::ButtonDown()) {
        base->SetActive(true);
        img_rocker->rectTransform()->anchoredPosition(finger / GetComponent<Canvas>()->scaleFactor());
        m_rodkDownPos = finger;
    } else if (Input::ButtonUp() && base->activeSelf()) {  // not the finger that has pressed the start button
        Release();
        fight->KeyRoles->Move({});
    }
    if (m_rodkDownPos != Vector2::zero) Steer(finger - m_rodkDownPos);
}

void TalUIManager::Release() {
    img_rocker->object->SetActive(false);
    img_rod->transform->localPosition({});
    img_edge->transform->Find("img_edge")->GetComponent<Image>()->color(Color::clear);  // it points where the last finger went
    m_rodkDownPos = {};
}

void TalUIManager::Steer(Vector2 delta) {
    const Vector2 dir = delta.normalized();
    if (dir == Vector2::zero) return;
    const float half = img_rocker->rectTransform()->rect().width / 2;
    const Vector3 base = img_rocker->transform->position(), knob = img_rod->transform->position(), rim = base + Vector3(dir) * half;
    const bool pulled = delta.length() >= half;
    const float clear = pulled ? 1 : Vector3::Distance(knob, base) / std::max(Vector3::Distance(knob, rim), 0.01f);
    img_edge->transform->Find("img_edge")->GetComponent<Image>()->color({1, 1, 1, Clamp01(clear)});
    img_rod->rectTransform()->anchoredPosition(pulled ? dir * half : delta);
    const float angle = Vector2::Angle(Vector2::up, dir);
    img_edge->transform->localEulerAngles({0, 0, dir.x < 0 ? angle : -angle});

    auto fight = TalCharacterManager::Instance;
    fight->KeyRoles->Move(Vector3(dir));
    fight->SelectEnemy();
}

// ---- the end, and again ----------------------------------------------------------------------------------------------------------

void TalUIManager::RestGame() {
    if (!btn_begin) return;  // the level is still loading
    auto rooms = TalScenesManager::Instance;
    transform->parent()->Find("Capsule")->object->SetActive(true);
    rooms->isPause = false;
    m_pauseGame = true;
    btn_begin->object->SetActive(true);
    rooms->RestSpikeFloor();
    rooms->RestLevel();
}

// The host may act inside the message: play has ended by then.
void TalUIManager::BtnOver() {
    EndGame();
    kits::RunAction(curBtnNames, "Fail");
}

void TalUIManager::EndGame() {
    if (!btn_begin) return;
    btn_begin->object->SetActive(false);
    auto rooms = TalScenesManager::Instance;
    rooms->isPause = rooms->isPlayerAnim = false;  // nor does the next room come
    RoutineManager::DoStopAllRoutine();
    TalMusicManager::Instance->StopeMusic();
}

}
