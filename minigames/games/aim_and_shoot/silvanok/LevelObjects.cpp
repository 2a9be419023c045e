#include "minigames/games/aim_and_shoot/silvanok/LevelObjects.h"
#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"

using namespace engine;

DESCRIBE(Silvanok::RenZhiScr, Component) {
    FIELDS(isani, speed)
    STATE(isdie, ismove)
    METHODS(StarMove, Beattack)
}
DESCRIBE(Silvanok::BaoZhaBox, Component) {
    FIELDS(lizitexiao, box)
    STATE(isbomb)
}
DESCRIBE(Silvanok::JiguanJian, Component) { FIELDS(qidian, isani, iskai) }
DESCRIBE(Silvanok::ChanChuObj, Component) { FIELDS(dangqiantype, xuhao) }
DESCRIBE(Silvanok::ChanJinZhan, Component) { FIELDS(isboss) }
DESCRIBE(Silvanok::ChanRenZhi, Component) { FIELDS(dianobgs) }
DESCRIBE(Silvanok::ChanXianjing, Component) { FIELDS(zidong) }
DESCRIBE(Silvanok::ChanBombBox, Component) {}
DESCRIBE(Silvanok::Rentype, Component) { FIELDS(wanjia, jianshou, jianshouDa, jinzhan, jinzhanDa, renzhi) }

namespace Silvanok {

constexpr int CrossbowBounces = 12;
constexpr float ReloadTime = 2;

void RenZhiScr::Onset(const List<Vector3>& points) {
    dianarr = points;
    StarMove();
    if (isani) isani->Play(ismove ? "walk" : "stand");
}

void RenZhiScr::Update() {
    if (!ismove || isdie) return;
    Vector3 way = dianarr[xiabiao] - transform->position();
    if (way.length() < 0.1f) {
        xiabiao = (xiabiao + 1) % dianarr.count();
        return;
    }
    transform->LookAt(dianarr[xiabiao]);
    transform->Translate(way.normalized() * Vector3(1, 0, 1) * (speed * Time::frameTime()), true);
}

void RenZhiScr::Beattack() {
    if (std::exchange(isdie, true)) return;
    Play(SoundType::yuanchengboss, transform);
    if (isani) isani->Play("die");
}

void BaoZhaBox::BombOver() {
    isbomb = true;
    lizitexiao->SetActive(true);
    box->SetActive(false);
}

void BaoZhaBox::Update() {
    if (!isbomb || (istime += Time::frameTime()) <= 0.9f) return;
    LogInfo("销毁对象----------------：");
    Destroy(object);
}

void JiguanJian::Start() {
    jiantou = Instantiate(Game().leveinter->jiantoumoai, transform)->AddComponent<JianTouMove>();
    jiantou->object->SetActive(false);
    isani->Play(iskai ? "stand" : "run");
    if (iskai) istime = -10;
}

void JiguanJian::Update() {
    if (!iskai || !Game().gametype || (istime += Time::frameTime()) <= ReloadTime) return;
    Kavroan();
    istime = 0;
}

void JiguanJian::Kavroan() {
    isani->Play("attack");
    Trace trace(transform, CrossbowBounces, [](auto& o) { return o.layer == 12 || (o.layer >= 14 && o.layer <= 16); });
    jiantou->transform->position(qidian->position());
    jiantou->OnStarMove(trace.target, trace.path, false);
}

void JiguanJian::OpengKai() {
    if (std::exchange(iskai, true)) return;
    Game().jiguantishi->ShowTishi();
    isani->Play("attack");
    istime = 10;  // it shoots at once
}

// ---- spawners ------------------------------------------------------------------------------------------------------------------

static Ref<SceneObject> Spawn(Ref<Template> what, Ref<Transform> spawner) {
    auto made = Instantiate(what, spawner->position(), spawner->rotation(), spawner);
    made->SetActive(true);
    return made;
}

static void SpawnCharacter(Ref<Template> what, Ref<Transform> spawner, int num, bool isboss) {
    auto character = Spawn(what, spawner)->GetComponent<Player>();
    character->Init(num, isboss);
    Game().Playerscr.Add(character);
}

void ChanChuObj::Start() {
    auto root = Game().leveinter;
    const List<Ref<Template>> kinds{root->playermo, root->jianshoumo, root->dajianshoumo};
    if (dangqiantype >= 0 && dangqiantype < kinds.count()) SpawnCharacter(kinds[dangqiantype], transform, xuhao, false);
}

void ChanJinZhan::Start() { SpawnCharacter(isboss ? Game().leveinter->jinzhanbossmo : Game().leveinter->jinzhanmo, transform, 0, isboss); }

void ChanRenZhi::Start() {
    auto hostage = Spawn(Game().leveinter->renzhimo, transform)->GetComponent<RenZhiScr>();
    Game().Renzhiscr.Add(hostage);
    List<Vector3> points{transform->position()};
    for (auto& point : dianobgs) points.Add(point->position());
    hostage->Onset(points);
}

void ChanXianjing::Start() {
    LogInfo("产一个仙境-------------");
    Spawn(Game().leveinter->xianjingmo, transform)->GetComponent<JiguanJian>()->iskai = zidong;
}

void ChanBombBox::Start() { Spawn(Game().leveinter->bombBoxmo, transform); }

}
