#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/EffControl.h"
#include "minigames/games/races_and_runners/ferrocand/Props.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::LunTaiScr, Component) {
    STATE(rig, qianlun, ispaly, iskai, istime, istimezon, chux, ftime, fchecktime, outcollision, stopvelocity, speed, ispengflag, ttype,
          yzhi, flyeff1, flyeff2, rusheff1, rusheff2)
    STATICS(Pltype, AItype, typestart)
    METHODS(Onset, Onsettui, Stargame, Overgame, SetSpeed, FlagPeng, RuShui, ChuShui, RuWall, ChuWall, RuJava, ChuJava, RuIce, ChuIce,
            SpeedUp, EndSpeedUp, ShowFlyEff, HidFlyeEff, ShaotaiEff)
}
DESCRIBE(Ferrocand::LunTaiMaters, Component) { FIELDS(materss, node1, node2, node3) }

namespace Ferrocand {

int LunTaiScr::Pltype = 99, LunTaiScr::AItype = 99;
bool LunTaiScr::typestart = true;

constexpr float OtherWheel = 0.35f;  // from the axle's right wheel to its left one

void LunTaiScr::Awake() { rig = GetComponent<RigidBody>(); }
void LunTaiScr::Onset(bool falg) {
    chux = transform->position().x;
    ispaly = falg;
}
void LunTaiScr::Stargame() {
    iskai = true;
    if (ttype == Ground) rig->useGravity(true);
}
void LunTaiScr::Overgame() { ttype = Stopped; }

Ref<Bike> LunTaiScr::Rider() const { return ispaly ? Ref<Bike>(Game()->changjcaozuo) : Ref<Bike>(Game()->aicaozuo); }
bool LunTaiScr::Racing() const { return ispaly ? Game()->isgame : !Game()->aiover; }

// ---- every frame ---------------------------------------------------------------------------------------------------------------

void LunTaiScr::Update() {
    if (std::exchange(typestart, false)) ttype = Ground;
    (ispaly ? Pltype : AItype) = ttype;
    if (!rig) return;  // frozen at the finish
    if (qianlun) {
        outcollision = true;
        if (++ftime >= fchecktime && ttype != Flight && ttype != Stopped) RightTheBike();
    }
    Vector3 p = transform->position();
    if (p.x != chux) transform->position({chux, p.y, p.z});
    if (!iskai) return;
    switch (ttype) {
    case Ground: Drive(12, 16); break;
    case Water: Swim(); break;
    case Wall: Climb(); break;
    case Lava: Burn(); break;
    case Ice:
        rig->AddTorque({8800 * 15 * Time::frameTime(), 0, 0}, ForceMode::Acceleration);
        rig->AddForce({0, 0, speed * 2});
        break;
    case Flight: Drive(24, 30); break;
    case Booster: Drive(20, 25); break;
    case Stopped:
        if (!std::exchange(stopvelocity, true)) rig->velocity({});
        break;
    }
}

// A bike that has been in the air for a while lands on its wheels.
void LunTaiScr::RightTheBike() {
    ftime = 0;
    auto rider = Rider();
    float pitch = Repeat(rider->Car->localEulerAngles().x, 360);
    if (pitch < 10 || pitch > 350) return;
    // A body that could still turn would leave its axles behind: on a wall they are driven apart.
    Tweens::KillTarget(rider->Car);
    rider->HoldPitch(true);
    Tweens::RotateTo(rider->Car, Vector3(), pitch <= 30 || pitch >= 330 ? 0.5f : 1).OnKill([rider] {
        if (rider && !rider->isFly) rider->HoldPitch(false);
    });
}

// A computer that chases the player is faster, from level 9 on.
void LunTaiScr::Drive(float topSpeed, float chasing) {
    bool chases = !ispaly && Game()->leveNum >= 9 && Game()->aicaozuo->Chasemode;
    rig->AddTorque({8800 * 15 * Time::frameTime(), 0, 0}, ForceMode::Acceleration);
    rig->AddForce({0, 0, 3});
    rig->maxAngularVelocity(chases ? chasing : topSpeed);
    stopvelocity = false;
}

void LunTaiScr::Paddle() { transform->Rotate({0, 0, -400 * Time::frameTime()}); }

void LunTaiScr::Swim() {
    rig->useGravity(false);
    Paddle();
    float step = Time::frameTime(), above = transform->position().y - yzhi;
    rig->velocity({0, above < 0 ? 15 * step : above > 0.03f ? -15 * step : 0, speed * 75 * step + 0.3f});
    if (ispengflag) return;
    Splash([] { return Game()->effkongzhi->GetWaterEff(); });
    Quiet(0.5f);
}

void LunTaiScr::Climb() {
    Paddle();
    if (qianlun) rig->velocity({0, Time::frameTime() * speed * 60 + 0.5f, 0.6f});
    else rig->AddForce({0, 0, 0.7f});
}

void LunTaiScr::Burn() {
    Drive(12, 12);
    if ((istime += Time::frameTime()) <= istimezon) return;
    istime = 0;
    ShaotaiEff();
    if (qianlun) Rider()->BurntireFront();
    else Rider()->BurntireBack();
    if (ispaly && qianlun) PlaySound(SoundType::Magma, Ref(this), false, 0.5f);
}

// ---- contacts ------------------------------------------------------------------------------------------------------------------

void LunTaiScr::Quiet(float seconds) {
    ispengflag = true;
    CallLater("FlagPeng", seconds);
}

void LunTaiScr::OnCollisionEnter(const Collision& collision) {
    ftime = 0;
    if (std::exchange(outcollision, false) && ttype != Flight) Tweens::KillTarget(Rider()->Car);
    if (!Racing() || ispengflag) return;
    auto& other = *collision.object;
    auto effects = Game()->effkongzhi;
    auto show = [&](Ref<SceneObject> effect) {
        if (!collision.contacts.empty()) effect->transform->position(collision.contacts[0].point);
    };
    if (other.tag == "tag15") {
        Quiet(0.1f);
        if (auto box = other.GetComponent<BoxBomb>()) box->OnPneg();
    } else if (other.tag == "tag12") {
        show(effects->GetWallEff(0));
        Quiet(0.3f);
    } else if (other.tag == "tag11") {
        show(effects->GetMagmaEff());
        Quiet(0.1f);
    } else if (other.tag == "tag13") {
        show(effects->GetIceEff());
        Quiet(0.1f);
    } else {
        show(effects->GetGroundEff());
        Quiet(0.3f);
    }
}

// ---- into and out of a terrain -------------------------------------------------------------------------------------------------

// The computer's rider takes faster wheels where they count.
void LunTaiScr::Hard(bool on) const {
    if (ispaly || !qianlun) return;
    auto ai = Game()->aicaozuo;
    if (on) ai->StartsuperAI();
    else ai->EndsuperAi();
}

void LunTaiScr::RuShui(float yzhis) {
    yzhi = yzhis;
    if (ttype == Water) return;
    if (ispaly && qianlun) {
        PlaySound(SoundType::EnterWater, Ref(this));
        Splash([] { return Game()->effkongzhi->GetGoWaterEff(); });
    }
    Hard(true);
    rig->useGravity(false);
    ttype = Water;
}
void LunTaiScr::ChuShui() {
    if (ttype != Water) return;
    Hard(false);
    ttype = Ground;
    rig->useGravity(true);
}

void LunTaiScr::RuWall() {
    if (ttype == Wall) return;
    LogInfo("如爬墙啦");
    rig->velocity({});
    ttype = Wall;
    if (qianlun) rig->useGravity(false);
    Hard(true);
}
void LunTaiScr::ChuWall() {
    if (ttype != Wall) return;
    LogInfo("如爬完墙啦");
    ttype = Ground;
    rig->useGravity(true);
    Hard(false);
}

void LunTaiScr::RuJava() {
    if (ttype == Lava) return;
    istime = 0.5f;
    ttype = Lava;
}
void LunTaiScr::ChuJava() {
    if (ttype == Lava) ttype = Ground;
}

void LunTaiScr::RuIce() {
    if (ttype == Ice) return;
    istime = 0;
    rig->drag(10);
    ttype = Ice;
    LogInfo("如冰啦");
    Hard(true);
}
void LunTaiScr::ChuIce() {
    if (ttype != Ice) return;
    ttype = Ground;
    rig->drag(0);
    Hard(false);
}

// ---- effects -------------------------------------------------------------------------------------------------------------------

void LunTaiScr::Splash(Ref<SceneObject> (*effect)()) {
    Vector3 p = transform->position();
    for (float x : {0.f, OtherWheel}) effect()->transform->position({p.x + x, yzhi, p.z});
}
void LunTaiScr::ShaotaiEff() {
    Vector3 p = transform->position();
    for (float x : {0.f, 0.25f}) Game()->effkongzhi->GetMagmaEffBomb()->transform->position(p + Vector3(x, 0, 0));
}

Ref<SceneObject> LunTaiScr::Trail(Ref<SceneObject> effect, Vector3 at) const {
    effect->transform->SetParent(transform);
    effect->transform->localPosition(at);
    return effect;
}
void LunTaiScr::SpeedUp() {
    if (ttype == Booster) return;
    ttype = Booster;
    rusheff1 = Trail(Game()->effkongzhi->GetSpeedUpEff(), {0, 0, -0.0097f});
    rusheff2 = Trail(Game()->effkongzhi->GetSpeedUpEff(), {0, 0, -0.0008f});
}
void LunTaiScr::EndSpeedUp() {
    if (ttype == Booster) ttype = Ground;
    for (auto& trail : {rusheff1, rusheff2})
        if (trail) trail->SetActive(false);
}
void LunTaiScr::ShowFlyEff() {
    if (ttype == Flight) return;
    ttype = Flight;
    flyeff1 = Trail(Game()->effkongzhi->GetFlyEff(), {0, -0.002f, 0});
    flyeff2 = Trail(Game()->effkongzhi->GetFlyEff(), {0, -0.002f, -0.0112f});
}
void LunTaiScr::HidFlyeEff() {
    for (auto& trail : {flyeff1, flyeff2})
        if (trail) trail->SetActive(false);
    ttype = Ground;
}

void LunTaiMaters::Start() {
    auto colour = materss[Random::Range(0, 3)];
    for (auto& node : {node1, node2, node3}) node->sharedMaterial(colour);
}

}
