/*
 * Keeps one or two runners acting as a crowd, and brings a captive into it. New throwing values
 * reach all members through the notify methods, deaths either move the survivor to the middle or
 * end the run, and reports from paired doors are gathered until two can be compared. Cards wear
 * down the captive's column in MoveToTargetLocation, which sets isSalva; his own LateUpdate then
 * moves him into the crowd. The count of the crowd's children, camera included, tells a single
 * runner from a pair, so no other children may be added.
 */
#include "minigames/games/races_and_runners/keltavo3d/PeopleController.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/keltavo3d/Doors.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"

using namespace engine;

DESCRIBE(Keltavo3D::PeopleController, Keltavo3D::Waiting) {
    STATE(testLevelEnter, singleEntry, deathNum, addDatas, addNames, addObjs, currentNum)
    METHODS(Notify, ThrowRateNotify, DualShotNotify, DeathHandle, EventHandleStop, Delay, DataEscalation, GetAddBuff, GetBuff, GetBuffName,
            GetEffectTrigger, DataClear)
}
DESCRIBE(Keltavo3D::SalvaorController, Component) {
    FIELDS(doublePeople, distanceX)
    STATE(isSalva, playerC)
}
DESCRIBE(Keltavo3D::RopePeopleController, Component) {
    FIELDS(remainNum, maleRed, textTmp, player)
    METHODS(MoveToTargetLocation)
}

namespace Keltavo3D {

void PeopleController::Start() { testLevelEnter = GetComponentInParent<Keltavo3DLevelEnter>(); }
void PeopleController::OnDestroy() { LogInfo("是否执行"); }
void PeopleController::Delay(float time, Callback<void()> onEvent) {
    Waiting::Delay(time, [onEvent] {
        LogInfo("一开始执行");
        onEvent();
    });
}

void PeopleController::Notify(float changedDistance) {
    // A dead runner is no longer among the members, because PlayerDeath has moved him out of the
    // crowd.
    for (auto& runner : Members()) runner->forwardDistance = changedDistance;
}
void PeopleController::ThrowRateNotify(float throwRate) {
    for (auto& runner : Members()) runner->throwRate = throwRate;
}
void PeopleController::DualShotNotify() {
    for (auto& runner : Members()) runner->isDoubleForm = true;
}

// ---- deaths --------------------------------------------------------------------------------------------------------------------

void PeopleController::DeathHandle(Ref<PlayerController> mySelf) {
    ++deathNum;
    // PlayerDeath moves the dead runner out before it calls this. So 1 means that only the camera
    // is left, and 2 the camera and a survivor.
    const int left = transform->childCount();
    if (deathNum == 1 && left == 1) {
        LogInfo("单人死亡");
        EventHandleStop();
    } else if (deathNum == 1 && left == 2) {
        for (auto& survivor : Members())
            if (survivor->name() != mySelf->name()) MoveToMiddle(survivor);
    } else if (deathNum == 2) EventHandleStop();
}

void PeopleController::MoveToMiddle(Ref<PlayerController> survivor) {
    LogInfo("1");
    const auto widen = [limit = GetComponent<PosLimit>()] {
        if (limit) limit->SetHalf(AloneHalf);
    };
    // A rescued partner slides to the middle at once; the hero takes the longer way below.
    if (const auto rescued = survivor->GetComponent<SalvaorController>()) {
        LogInfo("salvor");
        rescued->distanceX = 0;
        Tweens::LocalMoveX(survivor->transform, 0, 1).OnComplete([widen] {
            LogInfo("2");
            widen();
        });
        return;
    }
    LogInfo("3");
    // The second's wait lets the hero finish the sideways slide of a rescue, which also takes one
    // second and ends by setting isMoveTarget.
    Delay(1, [survivor, widen] {
        if (survivor->isDeath) return;
        // While isMoveTarget is on, Update writes distanceX into his place each frame, and he
        // would jump to the middle instead of sliding. It goes on again once he is there.
        survivor->isMoveTarget = false;
        survivor->distanceX = 0;
        Tweens::LocalMoveX(survivor->transform, 0, 1).OnComplete([survivor, widen] {
            survivor->isMoveTarget = true;
            widen();
        });
    });
}

void PeopleController::EventHandleStop() {
    if (Keltavo3DEnter::Instance()->finished()) return;  // a saw may still meet those whom the host has stopped
    if (const auto track = GetComponentInParent<SlideController>()) {
        track->Path()->Pause();
        track->enabled(false);
    }
    Play(Lost);
    if (const auto path = GetComponentInParent<SplineController>()) path->enabled(false);
    testLevelEnter->OnFail();
}

// ---- two doors side by side ----------------------------------------------------------------------------------------------------

std::string PeopleController::GetBuff() const { return GetEffectTrigger() || addNames[Counts()] == HeroName ? HeroName : PartnerName; }
void PeopleController::DataClear() {
    addDatas.clear();
    addNames.clear();
    addObjs.clear();
    currentNum = 0;
}

// The first report is only stored; the second decides. After -2 and 3, Counts gives 1, so the
// second door lights up and its passer gains 3. After 2 and 3 the signs agree: the first number,
// 2, counts, and it goes to the hero whoever reported it.
void PeopleController::DataEscalation(int data, const std::string& name, Ref<SceneObject> getObj) {
    addDatas.Add(data);
    addNames.Add(name);
    addObjs.Add(getObj);
    if (++currentNum < 2) return;
    GetBuffName()->GetComponent<DoorTrigger>()->Light();
    for (auto& runner : Members()) {
        const auto burst = [&] { Effects()->PlayLevelUp(runner->transform->position(), TrackOf(*runner)); };
        burst();
        if (GetEffectTrigger()) burst();
        // AddRange hands the new distance to the whole crowd through Notify, so calling it for
        // both runners would add the number twice.
        if (runner->name() == GetBuff()) runner->AddRange(float(GetAddBuff()));
    }
    Play(Taken);
    DataClear();
}

// ---- the captive ---------------------------------------------------------------------------------------------------------------

void SalvaorController::Start() {
    playerC = GetComponent<PlayerController>();
    if (const auto bubble = transform->parent()->Find("Canvas/Text")) bubble->GetComponent<Text>()->text(Keltavo3DEnter::HelpStr);
}

void SalvaorController::LateUpdate() {
    if (!isSalva) return;
    // Cleared at once, so that he joins only once.
    isSalva = false;
    playerC->animator->SetBool("Run", true);
    // Has to come before the two lookups below, which search upwards from his new place.
    transform->SetParent(doublePeople);
    Tweens::LocalMoveTo(transform, {distanceX, 0, doublePeople->child(0)->localPosition().z}, 1).OnComplete([t = transform] {
        Tweens::LocalRotateTo(t, Vector3::zero, 0.2f);
    });
    playerC->doublePeople = GetComponentInParent<PosLimit>()->transform;
    playerC->peopleController = GetComponentInParent<PeopleController>();
    // The move takes 1 s and the turn 0.2 s, so he starts to throw when he stands in line. By then
    // the hero's values, copied after 1 s, have reached him.
    playerC->Delay(1.2f, [runner = playerC] { runner->ShootCards(); });
}

int RopePeopleController::MoveToTargetLocation() {
    const auto& pieces = transform->children();
    // Children go in order, one a card. A column of four takes four cards: three hide a child
    // each, and the fourth finds the last child and frees the captive.
    const auto piece = std::ranges::find_if(pieces, [](auto& p) { return p->object->active(); });
    if (piece == pieces.end()) return 0;
    if (*piece != pieces.back()) {
        (*piece)->object->SetActive(false);
        Effects()->PlayBlueRopeBroke((*piece)->position() + Vector3::back, 0.4f, TrackOf(*this));
        return 0;
    }
    GetComponent<BoxCollider>()->enabled(false);
    textTmp->SetActive(false);
    object->SetActive(false);
    const auto captive = maleRed->GetComponent<SalvaorController>();
    if (!captive) return 0;
    captive->isSalva = true;
    Tweens::LocalMoveX(player, 0.7f, 1);
    const auto hero = player->GetComponent<PlayerController>(), partner = maleRed->GetComponent<PlayerController>();
    hero->Delay(1, [hero, partner] {
        // Read after the slide, so what the hero gains during that second is passed on too. It is
        // copied even if he has died meanwhile, since the partner throws on alone.
        partner->forwardDistance = hero->forwardDistance;
        partner->throwRate = hero->throwRate;
        partner->isDoubleForm = hero->isDoubleForm;
        const auto look = [](auto& runner, int i) { return runner->card->transform->child(i)->object; };
        for (int i : {0, 1})
            if (look(hero, i)->activeSelf()) {
                look(partner, i)->SetActive(true);
                look(partner, 1 - i)->SetActive(false);
                break;
            }
        if (hero->isDeath) return;  // he has left the crowd
        hero->isMoveTarget = true;
        if (const auto limit = hero->GetComponentInParent<PosLimit>()) limit->SetHalf(PairHalf);
    });
    return 0;
}

}
