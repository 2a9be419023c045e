#include "minigames/games/races_and_runners/celdomar/Props.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "minigames/games/races_and_runners/celdomar/Player.h"
#include "minigames/games/races_and_runners/celdomar/Views.h"

using namespace engine;

DESCRIBE(Celdomar::BaseProp, Component) {
    STATE(InitPosition, InitRotation, InitScale, Init_Int1, Init_Float1)
    METHODS(FirstInit, ReSet)
}
DESCRIBE(Celdomar::PickUp, Celdomar::BaseProp) {}
DESCRIBE(Celdomar::Tuomaogao, Celdomar::PickUp) { FIELDS(addHp) }
DESCRIBE(Celdomar::Mao, Celdomar::PickUp) { FIELDS(MinusHp) }
DESCRIBE(Celdomar::Diandongdao, Celdomar::PickUp) { FIELDS(addHp) }
DESCRIBE(Celdomar::FoamDoor, Celdomar::BaseProp) {
    FIELDS(addHp)
    METHODS(getFoamPos, FoamComplete)
}
DESCRIBE(Celdomar::HuanYi, Celdomar::BaseProp) {
    FIELDS(addRate, minusRate, addHp, minusHp)
    METHODS(HuanYiComplete)
}
DESCRIBE(Celdomar::JiaoBuPartMode) { VALUES(Add, Minus) }
DESCRIBE(Celdomar::JiaoBuPart, Component) {
    FIELDS(changeHp, mMode, maoRoot)
    STATE(maoList, index)
    METHODS(ReSet, onFreshMao, onFormat, getStartPos, getEndPos, getLeavePos, JiaoBuComplete)
}
DESCRIBE(Celdomar::JiaoBu, Celdomar::BaseProp) { FIELDS(jiaoBuPart1, jiaoBuPart2) }
DESCRIBE(Celdomar::ManType) { VALUES(Stand, Move) }
DESCRIBE(Celdomar::ManBuff, Celdomar::BaseProp) {
    FIELDS(mAni, RotateTime, MoveSpeed, ChangeHp, mType, MoveDef)
    STATE(startPos, endPos)
    METHODS(Move)
}
DESCRIBE(Celdomar::SpringTrigger, Component) {}
DESCRIBE(Celdomar::TiziTrigger, Component) {
    FIELDS(isEnd)
    METHODS(Reset)
}
DESCRIBE(Celdomar::GaoTaiTrigger, Component) { METHODS(Reset) }
DESCRIBE(Celdomar::GaoTai, Celdomar::BaseProp) { FIELDS(tizi1, tizi2, gaotai) }
DESCRIBE(Celdomar::TurnAroundTrigger, Component) { FIELDS(turnTYpe, root) }
DESCRIBE(Celdomar::YuanPan, Celdomar::BaseProp) {
    FIELDS(speed, rotateObj)
    STATE(rote)
}
DESCRIBE(Celdomar::Finish, Celdomar::BaseProp) {
    FIELDS(fxComp1, fxComp2, endObj)
    METHODS(playFx)
}
DESCRIBE(Celdomar::TerrainFormat, Component) { METHODS(onFormat) }

namespace Celdomar {

// None: it is somebody else, or the run is over.
static Ref<Player> RunnerOf(Ref<Collider> other) {
    if (other->object->layer != LayerDefine::LAYER_PLAYER) return {};
    auto player = other->GetComponentInParent<Player>();
    return player && player->CurLevelEnter()->mGameState == GameState::Playing ? player : nullptr;
}

void BaseProp::FirstInit(Vector3 position, Vector3 rotation, Vector3 scale, int t_Int1, float t_Float1) {
    InitPosition = position;
    InitRotation = rotation;
    InitScale = scale;
    Init_Int1 = t_Int1;
    Init_Float1 = t_Float1;
}
void BaseProp::ReSet() {
    transform->SetPlace(InitPosition, Quaternion::Euler(InitRotation));
    transform->localScale(InitScale);
}

// ---- one-shot props --------------------------------------------------------------------------------------------------------------

void PickUp::OnTriggerEnter(Ref<Collider> other) {
    auto player = RunnerOf(other);
    if (!player) return;
    object->SetActive(false);
    Take(player);
}
void PickUp::ReSet() {
    BaseProp::ReSet();
    object->SetActive(true);
}

void Tuomaogao::Take(Ref<Player> player) {
    SoundManager::Instance->PlayBuff_chumaogao();
    player->OnAddHp(addHp, -1);
}
void Mao::Take(Ref<Player> player) {
    SoundManager::Instance->PlayDebuff_cao();
    player->OnAddHp(MinusHp, -1);
}
void Diandongdao::Take(Ref<Player> player) { player->OnAddHp_Diandongdao(addHp); }

// ---- foam, changing room ----------------------------------------------------------------------------------------------------------

void FoamDoor::OnTriggerEnter(Ref<Collider> other) {
    auto player = RunnerOf(other);
    if (!player) return;
    player->OnAddHp_FoamDoor(addHp, Ref(this));
    transform->Find("collider")->object->SetActive(false);
}
void FoamDoor::ReSet() {
    BaseProp::ReSet();
    transform->Find("collider")->object->SetActive(true);
}

void HuanYi::OnTriggerEnter(Ref<Collider> other) {
    auto player = RunnerOf(other);
    if (!player) return;
    GetComponent<BoxCollider>()->enabled(false);
    const int r = Random::Range(0, std::max(addRate + minusRate, 1));
    player->OnAddHp_Huanyi(r < minusRate ? minusHp : addHp, Ref(this));
    GetComponent<Animator>()->Play("Take001");
}
void HuanYi::ReSet() {
    BaseProp::ReSet();
    GetComponent<BoxCollider>()->enabled(true);
    GetComponent<Animator>()->Play("New State");
}

// ---- wax strips ------------------------------------------------------------------------------------------------------------------

void JiaoBuPart::OnTriggerEnter(Ref<Collider> other) {
    auto player = RunnerOf(other);
    if (!player) return;
    index = 0;
    GetComponent<BoxCollider>()->enabled(false);
    player->OnJiaoBu(changeHp, Ref(this));
}

void JiaoBuPart::ReSet() {
    GetComponent<BoxCollider>()->enabled(true);
    maoList.clear();
    for (auto& hair : maoRoot->children()) {
        maoList.Add(hair->object);
        hair->object->SetActive(mMode == JiaoBuPartMode::Minus);
    }
}

void JiaoBuPart::onFreshMao(Vector3 position) {
    const float way = maoRoot->InverseTransformPoint(position).z;
    for (; index < maoList.count() && way >= maoList[index]->transform->localPosition().z; ++index)
        maoList[index]->SetActive(mMode == JiaoBuPartMode::Add);
}

void JiaoBuPart::onFormat() {
    List<Ref<Transform>> hairs = maoRoot->children();
    std::ranges::stable_sort(hairs, {}, [](auto& hair) { return hair->position().z; });
    for (auto& hair : hairs) hair->SetLast();
}

void JiaoBu::ReSet() {
    BaseProp::ReSet();
    jiaoBuPart1->ReSet();
    jiaoBuPart2->ReSet();
}

// ---- men -------------------------------------------------------------------------------------------------------------------------

void ManBuff::OnTriggerEnter(Ref<Collider> other) {
    auto player = RunnerOf(other);
    if (!player) return;
    Tweens::KillTarget(transform);
    transform->LookAt(player->transform->position());
    mAni->SetTrigger("behit");
    GetComponent<CapsuleCollider>()->enabled(false);
    player->OnHitMan(ChangeHp, Ref(this));
}

void ManBuff::ReSet() {
    BaseProp::ReSet();
    GetComponent<CapsuleCollider>()->enabled(true);
    mType = Init_Int1 == int(ManType::Move) ? ManType::Move : ManType::Stand;
    MoveDef = Init_Float1;
    startPos = transform->position();
    endPos = startPos + transform->right() * MoveDef;
    Tweens::KillTarget(transform);
    mAni->Rebind();
    mAni->SetTrigger(mType == ManType::Move ? "run" : "idle");
    if (mType == ManType::Move) Move();
}

void ManBuff::Move() {
    const float seconds = std::abs(MoveDef / MoveSpeed);
    if (!Within(LargestUsable, seconds)) return;  // without a speed he stands
    auto walk = [&](Vector3 to) { return Tweens::MoveTo(transform, to, seconds).SetEase(Ease::Linear); };
    auto turn = [&] { return Tweens::RotateTo(transform, {0, -180, 0}, 1, TurnMode::LocalAdd); };
    transform->LookAt(endPos);
    Tweens::Sequence().Append(walk(endPos)).Append(turn()).Append(walk(startPos)).Append(turn()).SetLoops(-1);
}

// ---- ways ------------------------------------------------------------------------------------------------------------------------

void SpringTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnSpring();
}
void TiziTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnTizi(!isEnd);
}
void GaoTaiTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnTiziFly();
}
void TurnAroundTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnTurnAround(turnTYpe, root);
}
void TurnAroundTrigger::OnTriggerExit(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnTurnAroundOver();
}

// ---- the turntable, the finish ------------------------------------------------------------------------------------------------------

List<Ref<BaseProp>> YuanPan::Carried() const {
    List<Ref<BaseProp>> props;
    for (auto& child : rotateObj->transform->children())
        if (auto prop = child->GetComponent<BaseProp>()) props.Add(prop);
    return props;
}
void YuanPan::Update() {
    rote.y += speed * Time::frameTime();
    rotateObj->transform->eulerAngles(rote);
}
void YuanPan::FirstInit(Vector3 position, Vector3 rotation, Vector3 scale, int t_Int1, float t_Float1) {
    BaseProp::FirstInit(position, rotation, scale, t_Int1, t_Float1);
    for (auto& prop : Carried()) {
        auto t = prop->transform;
        prop->FirstInit(t->position(), t->eulerAngles(), t->localScale(), t_Int1, t_Float1);
        prop->ReSet();
    }
}
void YuanPan::ReSet() {
    for (auto& prop : Carried()) prop->ReSet();
}

void Finish::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = RunnerOf(other)) player->OnFinish(endObj->transform->position(), Ref(this));
}
void Finish::playFx() {
    fxComp1->Play();
    fxComp2->Play();
}
void Finish::ReSet() {
    BaseProp::ReSet();
    fxComp1->Stop();
    fxComp2->Stop();
}

void TerrainFormat::onFormat() {
    Ref<Transform> before;
    for (auto& piece : transform->children()) {
        if (piece->name().find("terrain_") == std::string::npos) continue;
        if (before) piece->Translate(before->Find("EP")->position() - piece->Find("SP")->position(), true);
        before = piece;
    }
}

}
