#include "minigames/games/climb_roll_run/orvinta/CameraControl.h"
#include "engine/animation/tween.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/Effects.h"

using namespace engine;

DESCRIBE(Orvinta::CameraControl, Component) {
    FIELDS(isflag, isgame, targetPosition, targetAngles, camer, istan, istinetimezon, istinetime, chushi, gaoducha)
    METHODS(Onstar, OnComplete, UpHeight, Fangda, SuoXiao)
}

namespace Orvinta {

void CameraControl::Awake() {
    camer = transform->child(0)->GetComponent<Camera>();
    chushi = camer->fieldOfView;
    Game()->camer = Ref(this);
    transform->localEulerAngles({0, 0, transform->localEulerAngles().z});
    Vector3 p = transform->position();
    targetPosition = {p.x + 8.41f, p.y, -14.03f};
    gaoducha = p.y;
}

void CameraControl::Onstar() {
    if (std::exchange(isflag, true)) return;
    Game()->tishi->HideTishi();
    if (auto ai = Game()->aikongzhi) ai->StarGame();
    Vector3 turn = transform->localEulerAngles();
    targetAngles = {turn.x, -24, turn.z};
    Tweens::MoveTo(transform, targetPosition, 0.8f).OnComplete(Callback<void()>(this, &CameraControl::OnComplete));
    Tweens::LocalRotateTo(transform, targetAngles, 0.8f);
}

void CameraControl::UpHeight(float height) {
    if (!isgame) return;
    Vector3 now = transform->position();
    targetPosition = {targetPosition.x, gaoducha + height, now.z};
    Tweens::KillTarget(transform);  // a longer way would go on after this one, back to its own end
    Tweens::MoveTo(transform, targetPosition, std::min(std::fabs(targetPosition.y - now.y) * 0.8f, 2.f));
}

void CameraControl::Zoom(float view, float height) {
    Tweens::FieldOfViewTo(camer, view, 1);
    Vector3 p = camer->transform->localPosition();
    Tweens::LocalMoveTo(camer->transform, {p.x, height, p.z}, 1);
}
void CameraControl::Fangda() {
    Zoom(71, 5);
    CallLater("SuoXiao", 2);
}
void CameraControl::SuoXiao() { Zoom(55, 0); }

void CameraControl::Update() {
    if (!istan) return;
    float dt = Time::frameTime();
    istinetime += 0.7f * dt;
    float sign = istinetime < istinetimezon ? 1.f : -1.f;
    camer->fieldOfView = std::min(camer->fieldOfView + sign * 15 * dt, 75.f);
    Vector3 p = camer->transform->localPosition();
    p.y += sign * 3 * dt;
    if (sign < 0) {
        if (camer->fieldOfView - chushi < 0.1f) camer->fieldOfView = chushi;
        if (p.y < 0.1f) {
            p.y = istinetime = 0;
            istan = false;
        }
    }
    camer->transform->localPosition(p);
}

}
