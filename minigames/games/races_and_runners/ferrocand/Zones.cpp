#include "minigames/games/races_and_runners/ferrocand/Zones.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::ShuimianScr, Component) {
    STATE(minmaxZ, minmaxY, yzhi, isru)
    METHODS(Wanjia1RuShui, Wanjia1ChuShui, Wanjia2RuShui, Wanjia2ChuShui, AI1RuShui, AI1ChuShui, AI2RuShui)
}
DESCRIBE(Ferrocand::Stretch, Component) { FIELDS(qidian, enddian) }
DESCRIBE(Ferrocand::IceScr, Ferrocand::Stretch) {
    STATE(isru)
    METHODS(Wanjia1RuShui, Wanjia2RuShui, AI1RuShui, AI2RuShui)
}
DESCRIBE(Ferrocand::WallScr, Ferrocand::Stretch) {}
DESCRIBE(Ferrocand::JavaScr, Ferrocand::Stretch) {}
DESCRIBE(Ferrocand::FlyControl, Component) {
    STATE(StartLine, EndLine, player, Ai, playrig, Airig, playerin, Aiin, isijin)
    STATICS(PlayerFly, AiFly)
}

namespace Ferrocand {

// A sound that goes on while the player's front wheel is in the zone, and the race runs.
static bool Sounds(Ref<Component> zone, SoundType sound, bool& on, bool inside) {
    const bool heard = inside && Game()->isgame;
    if (std::exchange(on, heard) != heard) heard ? PlaySound(sound, zone, true) : StopSound(zone);
    return inside;
}

// ---- water ---------------------------------------------------------------------------------------------------------------------

void ShuimianScr::Awake() {
    const Vector3 middle = transform->position(), half = transform->localScale() / 2;
    minmaxZ = {middle.z - half.z, middle.z + half.z};
    minmaxY = {middle.y - half.y, middle.y + half.y};
    yzhi = transform->child(0)->position().y;
    Game()->cjkongzhiqi->shuilist.Add(Ref(this));
}

bool ShuimianScr::Left(Ref<LunTaiScr> wheel) const {
    const float z = wheel->transform->position().z;
    return z <= minmaxZ.x || z >= minmaxZ.y;
}
bool ShuimianScr::Holds(Ref<LunTaiScr> wheel) const {
    const float y = wheel->transform->position().y;
    return !Left(wheel) && y > minmaxY.x && y < minmaxY.y;
}

bool ShuimianScr::Wanjia1RuShui() { return Holds(Game()->changjcaozuo->lun1) && Sounds(Ref(this), SoundType::Water, isru, true); }
bool ShuimianScr::Wanjia1ChuShui() { return !Sounds(Ref(this), SoundType::Water, isru, !Left(Game()->changjcaozuo->lun1)); }
bool ShuimianScr::Wanjia2RuShui() { return Holds(Game()->changjcaozuo->lun2); }
bool ShuimianScr::Wanjia2ChuShui() { return Left(Game()->changjcaozuo->lun2); }
bool ShuimianScr::AI1RuShui() { return Holds(Game()->aicaozuo->lun1); }
bool ShuimianScr::AI1ChuShui() { return Left(Game()->aicaozuo->lun1); }
bool ShuimianScr::AI2RuShui() { return Holds(Game()->aicaozuo->lun2); }

// ---- ice, walls and lava -------------------------------------------------------------------------------------------------------

bool Stretch::Holds(Ref<LunTaiScr> wheel) const {
    const float z = wheel->transform->position().z;
    return z > qidian->transform->position().z && z < enddian->transform->position().z;
}

void IceScr::Awake() { Game()->cjkongzhiqi->icelist.Add(Ref(this)); }
bool IceScr::Wanjia1RuShui() { return Sounds(Ref(this), SoundType::Ice, isru, Holds(Game()->changjcaozuo->lun1)); }
bool IceScr::Wanjia2RuShui() { return Holds(Game()->changjcaozuo->lun2); }
bool IceScr::AI1RuShui() { return Holds(Game()->aicaozuo->lun1); }
bool IceScr::AI2RuShui() { return Holds(Game()->aicaozuo->lun2); }

// The front wheel decides for both. Leaving is told by the wall that was entered, as there may be others.
void WallScr::Judge(Ref<Bike> bike, bool& inside) {
    const bool was = std::exchange(inside, Holds(bike->lun1));
    if (!was && !inside) return;
    bike->isTouchWall = inside;
    for (auto& axle : {bike->lun1, bike->lun2}) inside ? axle->RuWall() : axle->ChuWall();
}
void WallScr::Update() {
    if (Game()->PlayerRides()) Judge(Game()->changjcaozuo, player_);
    if (Game()->aicaozuo && Game()->aicaozuo->lun1 && !Game()->aiover) Judge(Game()->aicaozuo, ai_);
}

void JavaScr::Update() {
    auto judge = [this](Ref<LunTaiScr> wheel, bool& inside) {
        const bool was = std::exchange(inside, Holds(wheel));
        if (inside) wheel->RuJava();
        else if (was) wheel->ChuJava();
    };
    auto player = Game()->changjcaozuo;
    auto ai = Game()->aicaozuo;
    if (Game()->PlayerRides()) {
        judge(player->lun1, inside_[0]);
        judge(player->lun2, inside_[1]);
    }
    if (ai && ai->lun1 && !Game()->aiover) {
        judge(ai->lun1, inside_[2]);
        judge(ai->lun2, inside_[3]);
    }
}

// ---- flight --------------------------------------------------------------------------------------------------------------------

bool FlyControl::PlayerFly = false, FlyControl::AiFly = false;

void FlyControl::Start() { StartRoutine(GetReady()); }
Routine FlyControl::GetReady() {
    co_await Seconds(1);
    StartLine = transform->child(0);
    EndLine = transform->child(1);
    player = Game()->wanjia;
    Ai = Game()->ai;
    playrig = player->child(1)->GetComponent<RigidBody>();
    Airig = Ai->child(1)->GetComponent<RigidBody>();
    PlayerFly = AiFly = playerin = Aiin = false;
    isijin = true;
}

void FlyControl::TakeOff(Ref<Bike> bike, Ref<RigidBody> body, bool& in, bool& flies) {
    if (in || !body || bike->lun1->transform->position().z < StartLine->position().z) return;
    bike->Feixing();
    in = flies = true;
    body->angularDrag(10);
    bike->SetFly(true);
}
void FlyControl::Update() {
    if (!isijin) return;
    TakeOff(Game()->changjcaozuo, playrig, playerin, PlayerFly);
    if (Game()->aicaozuo) TakeOff(Game()->aicaozuo, Airig, Aiin, AiFly);
}

void FlyControl::Carry(Ref<Bike> bike, Ref<RigidBody> body, bool& flies, float push, float lift) {
    const float speed = bike->GetSpeed(), step = Time::fixedStep();
    const Vector3 p = bike->Car->position(), end = EndLine->position();
    if (bike->lun2->transform->position().z >= end.z) {
        bike->TingFeixing();
        bike->SetFly(false);
        body->drag(0);
        body->angularDrag(0.05f);
        flies = false;
    } else if (speed <= 3) return body->drag(10);  // it sinks
    else body->drag(70);
    if (p.y >= end.y + 0.3f || p.z <= end.z - 0.6f) body->AddForce({0, 0, step * push});
    body->AddForce({0, p.y <= end.y + 0.5f ? speed * 12 + 80 : speed * step * lift * (end.y + 1 - p.y), 0});
}
// Only the zone that a bike flies in carries it.
void FlyControl::FixedUpdate() {
    if (!isijin) return;
    if (PlayerFly && playerin && playrig) Carry(Game()->changjcaozuo, playrig, PlayerFly, 500 * 44, 250);
    if (AiFly && Aiin && Airig) Carry(Game()->aicaozuo, Airig, AiFly, 350 * 22, 200);
}

}
