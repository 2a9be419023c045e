#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "minigames/games/races_and_runners/ferrocand/FerrocandEnter.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"

using namespace engine;

DESCRIBE(Ferrocand::TireCreate, Ferrocand::Bike) {
    FIELDS(Camera_player, DrawArea, TiresRayDuration, maxRange)
    STATE(CameraOffset, itweenOffset, isChangeCamera, reachend, carrig, TireMax, maxx, maxy, minx, miny, absmaxx, absmaxy, absminx, absminy,
          vecmagnitude, oncenter, fspeed, colliders)
    STATICS(startmove, resetlines)
    METHODS(CameraFollow, GameStart, FaDong, FinishCamera, GameWin, GameLose, ClearTires, CreateTire, SetCenter, GetXY, SetTiresCollider,
            RaytoCenter, CollidersAdd, Getedge, CheckShape, Setspeed, Combine, RemoveCombine)
}

namespace Ferrocand {

bool TireCreate::startmove = false, TireCreate::resetlines = false;

void TireCreate::Awake() {
    Game()->changjcaozuo = Ref(this);
    Game()->isgame = Game()->aiover = false;
}
void TireCreate::Start() { Camera_player->object->AddComponent<SkyBoxMove>(); }

void TireCreate::Onset() {
    Bind(Game()->wanjia, true);
    carrig = Car->GetComponent<RigidBody>();
    transPos = Drawline::linesPoint;
    startmove = reachend = resetlines = false;
    CameraOffset = itweenOffset = Car->position() - Camera_player->position();
}

void TireCreate::Update() {
    if (!Car) return;
    if (LunTaiScr::Pltype == LunTaiScr::Stopped && std::exchange(clear, false)) CallLater("ClearRig", 1);
    if (Drawline::clearline) ClearTires();
    if (Drawline::touchout) CreateTire();
    if (!startmove) return;
    if (CountDown::CountOver) GameStart();
    if (isFly) FlyStart();
}
void TireCreate::LateUpdate() {
    if (Car) CameraFollow();
}
void TireCreate::GameStart() {
    if (Game()->isgame) HoldLane();
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

void TireCreate::CameraFollow() {
    if (reachend) return;
    float step = Time::frameTime();
    if (isChangeCamera) {
        itweenOffset.x = Lerp(itweenOffset.x, -3, step * 3);
        itweenOffset.y = CameraOffset.y - 0.5f;
        itweenOffset.z = Lerp(itweenOffset.z, 0.7f, step * 0.3f);
    } else {
        itweenOffset = Vector3::Lerp(itweenOffset, CameraOffset, step * 3);
    }
    Vector3 to = Car->position() - itweenOffset, turn = Camera_player->eulerAngles();
    Camera_player->position({to.x, Lerp(Camera_player->position().y, to.y, step * 10), to.z});
    float yaw = isChangeCamera ? -60 : -28, gap = DeltaAngle(turn.y, yaw), most = step * 45;
    Camera_player->eulerAngles({turn.x, std::fabs(gap) > 2 * most ? turn.y + Sign(gap) * most : yaw, turn.z});
}

// Ahead of the bikes, so that the riders' faces are seen.
void TireCreate::LookBack(Callback<void()> then) {
    Tweens::RotateTo(Camera_player, Vector3(10, -160, 0), 1);
    Tweens::MoveTo(Camera_player, Camera_player->position() + Vector3(-0.2f, 0.15f, 6), 1).OnComplete(std::move(then));
}

void TireCreate::FinishCamera() {
    if (!std::exchange(Game()->isgame, false)) return;
    reachend = true;
    int outcome = Game()->cjkongzhiqi->gametype;
    if (Game()->leveNum == 1 || outcome == 1) {
        FerrocandEnter::Instance()->WinIsSure();
        PlaySound(SoundType::Success, Ref(this));
        return LookBack([self = Ref(this)] { self->CallLater("GameWin", 1); });
    }
    LogInfo(Format("当前水胜利啊但是：{}", outcome));
    PlaySound(SoundType::Fail, Ref(this));
    Vector3 winner = Game()->aicaozuo->Car->position() - CameraOffset;
    Tweens::MoveTo(Camera_player, {Camera_player->position().x, winner.y, winner.z}, 1)
        .SetEase(Ease::Linear)
        .OnComplete([self = Ref(this)] { self->LookBack([self] { self->CallLater("GameLose", 1); }); });
}
void TireCreate::GameWin() { FerrocandLevelEnter::Ins()->GameSuccess(); }
void TireCreate::GameLose() { FerrocandLevelEnter::Ins()->GameFail(); }

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void TireCreate::FaDong() { PlaySound(SoundType::MotorStart, Ref(this), true); }
void TireCreate::Staryouxi() {
    StopSound(Ref(this));
    Bike::Staryouxi();
}
void TireCreate::Feixing() {
    if (Game()->isgame) PlaySound(SoundType::Fly, Ref(this), true);  // whoever has lost rides on, in silence
    Bike::Feixing();
}
void TireCreate::TingFeixing() {
    StopSound(Ref(this));
    Bike::TingFeixing();
}

}
