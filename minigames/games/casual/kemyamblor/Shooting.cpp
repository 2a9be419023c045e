#include "minigames/games/casual/kemyamblor/Shooting.h"
#include "engine/draw/screen.h"
#include "minigames/games/casual/kemyamblor/Giants.h"

using namespace engine;

DESCRIBE(KemYamblor::KemYamblor::TouchController, Component) {
    FIELDS(JJAim, JJFire, JQFire)
    STATE(camera, gCtrl, onFire, fireTime)
}
DESCRIBE(KemYamblor::KemYamblor::PlayingUIManage, Component) {
    FIELDS(LevelManage, Aim, MinzhongSprites, MinZhongIcon, HarmText, HarmAdd, ReStartBtn, ReturnListBtn)
    STATE(lastint)
    STATICS(Instance)
    METHODS(OnSelectAim, OnOpenAim, OnCloseAim, OnMingzhong)
}
DESCRIBE(KemYamblor::KemYamblor::GunController, Component) {
    FIELDS(AimType, finishes, beijinValue, zidanHarm, speed, ziDanNumber, huoyan, zidan, zidanTimeObject, qiangkou, audio, camera,
           gameObjectRoot, uiManage, lvManage)
    STATE(time, danJia, harmLevel, killAll)
    METHODS(JJAirShow, OnFire, FillMagazine)
}
DESCRIBE(KemYamblor::KemYamblor::zidanTime, Component) {
    FIELDS(cam, zidan, zidanSpeed, tt)
    METHODS(LetGo, Arrive)
}
DESCRIBE(KemYamblor::KemYamblor::ZiDanTool, Component) {}

namespace KemYamblor::KemYamblor {

// ---- the touch pad -------------------------------------------------------------------------------------------------------------

void TouchController::Start() {
    gCtrl = LevelEnter::Instance;
    camera = gCtrl->gameCamera;
}
void TouchController::Update() {
    if (onFire) JQFire();
}
void TouchController::OnPointerDown(PointerEvent&) {
    fireTime = Time::gameTime();
    onFire = KemYamblorEnter::Instance()->playing();
    if (onFire) JJAim();
}

// Keeps an angle that wraps at 360 between -low and high.
static float Within(float angle, float low, float high) { return Repeat(Clamp(DeltaAngle(0, angle), -low, high), 360); }

void TouchController::OnDrag(PointerEvent& event) {
    constexpr float DegreesAPixel = 0.05f;
    fireTime = Time::gameTime();
    Vector3 angles = camera->transform->eulerAngles();
    angles.x = Within(angles.x - event.delta.y * DegreesAPixel, 60, 60);
    angles.y = Within(angles.y + event.delta.x * DegreesAPixel, 80, 80);
    camera->transform->eulerAngles(angles);
}
void TouchController::OnPointerUp(PointerEvent&) {
    onFire = false;
    JJFire();
    if (auto ui = PlayingUIManage::Instance) ui->OnCloseAim();
}

// ---- over the view -------------------------------------------------------------------------------------------------------------

void PlayingUIManage::Start() { object->layer = LayerByName("UI"); }

void PlayingUIManage::OnSelectAim(int type) {
    for (auto& cross : Aim->transform->children()) cross->object->SetActive(cross->siblingIndex() == type);
}
void PlayingUIManage::OnOpenAim(float viewValue) {
    Aim->SetActive(true);
    Zoom(viewValue);
}
void PlayingUIManage::OnCloseAim() {
    Aim->SetActive(false);
    Zoom(WideView);
}
void PlayingUIManage::Zoom(float view) {
    for (auto& camera : {LevelManage->gameCamera, LevelManage->UICamera}) {
        Tweens::KillTarget(camera);
        Tweens::FieldOfViewTo(camera, view, ZoomSeconds);
    }
}
void PlayingUIManage::OnMingzhong(int type) {
    auto kinds = MinZhongIcon->transform;
    if (lastint >= 0) kinds->child(lastint)->object->SetActive(false);
    MinZhongIcon->sprite(MinzhongSprites[type]);
    kinds->child(type)->object->SetActive(true);
    lastint = type;
    MinZhongIcon->object->SetActive(true);
}

// ---- guns ----------------------------------------------------------------------------------------------------------------------

void GunController::Start() {
    if (!uiManage) uiManage = PlayingUIManage::Instance;
    if (!lvManage) lvManage = LevelEnter::Instance;
    clips_ = GetComponent<Animation>();
    uiManage->OnSelectAim(AimType);
    Reload();
    harmLevel = lvManage->LevelId;
    time = Time::gameTime();
    uiManage->HarmText->text(Format("{}", Harm()));
    gameObjectRoot = lvManage->ObjectRoot;
    camera = lvManage->gameCamera;
}

void GunController::OnDisable() {
    danJia = 0;
    killAll = false;
    if (camera && !camera->object->dying()) Tweens::FieldOfViewTo(camera, WideView, ZoomSeconds);
}

void GunController::JJAirShow() {
    if (object->active() && uiManage) uiManage->OnOpenAim(beijinValue);
}

void GunController::OnFire() {
    if (object->active() && KemYamblorEnter::Instance()->playing()) {
        if (Time::gameTime() - time > speed && danJia > 0 && !killAll) Shoot();
        return;
    }
    // The hint goes at the first touch: that reaches the other guns too.
    auto ui = PlayingUIManage::Instance;
    if (!ui || !ui->Aim) return;
    if (auto hint = ui->Aim->transform->parent()->Find("GameObject")) hint->object->SetActive(false);
}

void GunController::Shoot() {
    if (clips_->IsPlaying("huandan")) return;
    clips_->Play("kavro");
    audio->Play();
    time = Time::gameTime();
    Destroy(Instantiate(huoyan, qiangkou), 0.5f);
    Shake();

    const float harm = Harm();
    auto bullet = Instantiate(zidan, gameObjectRoot);
    bullet->name(Format("{}", harm));
    const auto hit = Physics::Raycast(camera->ScreenPointToRay({float(Screen::width / 2), float(Screen::height / 2), 0}));
    const Vector3 aim = hit ? hit.point : camera->transform->forward() * 1000;
    auto part = hit && hit.collider->object->tag == "tag1" ? hit.collider->GetComponent<TaiTanCollider>() : nullptr;
    if (part && Finisher(*part->taiTan, harm)) {
        killAll = true;
        auto last = Instantiate(zidanTimeObject, gameObjectRoot);
        last->transform->position(qiangkou->position());
        last->transform->LookAt(aim);
        last->GetComponent<zidanTime>()->tt = part->taiTan;
        uiManage->OnCloseAim();
        return uiManage->object->SetActive(false);
    }
    if (part)
        Guarded("a shot at a giant", [&] {
            auto giant = part->taiTan;
            auto splash = Instantiate(giant->penjian, giant->transform->parent()->parent()->parent());
            splash->transform->position(hit.point);
            Destroy(splash, 2);
            giant->OnCollider(part->object, bullet);
        });

    bullet->transform->position(qiangkou->position());
    bullet->transform->LookAt(aim);
    bullet->GetComponent<RigidBody>()->AddForce(bullet->transform->forward() * 1000, ForceMode::VelocityChange);
    if (--danJia == 0) Reload();
}

void GunController::Shake() {
    auto kick = [](float strength) { return Vector3(strength, strength, strength); };
    Tweens::ShakePosition(camera->transform, speed, kick(0.1f), 1);
    Tweens::ShakePosition(transform, speed, kick(0.02f), 1);
    if (AimType != 2) Tweens::ShakeScale(uiManage->Aim->transform->child(AimType), speed, kick(0.5f), 1);
}

bool GunController::Finisher(const TaiTanController& giant, float harm) const {
    return finishes && lvManage->gameLevel->transform->child(0)->childCount() == 1 && giant.kjBV < 0 && !giant.dead() &&
           giant.bloodVolume < harm;
}

void GunController::Reload() {
    clips_->Play("huandan");
    CallLater("FillMagazine", 0.2f);
}

// ---- the last bullet -----------------------------------------------------------------------------------------------------------

void zidanTime::Start() {
    tt->animator->speed = 0;
    tt->StartEnum = TTStateEnum::Die;
    Tweens::LocalMoveZ(zidan, 0, 0.5f);
    Tweens::LocalRotateTo(cam, Vector3(0, -80, 0), 1).SetDelay(0.5f).SetEase(Ease::Linear).OnComplete({this, &zidanTime::LetGo});
}
void zidanTime::Update() {
    transform->Translate(Vector3::forward * (zidanSpeed * 0.1f));
    if (cam) cam->child(0)->LookAt(transform->position());
}
void zidanTime::LetGo() {
    zidanSpeed = 5;
    cam->SetParent(transform->parent());
    CallLater("Arrive", 1.5f);
}
void zidanTime::Arrive() {
    tt->bloodVolume = -1;
    tt->animator->speed = 1;
    Guarded("the last giant's death", [&] { tt->OnDie(); });
    Destroy(cam->object, 1);
    Destroy(object, 0.5f);
}

}
