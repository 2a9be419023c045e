#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/BattleData.h"
#include "minigames/games/aim_duel_arena/ophrinal/CameraFollow.h"
#include "minigames/games/aim_duel_arena/ophrinal/Coins.h"
#include "minigames/games/aim_duel_arena/ophrinal/Devices.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"
#include "minigames/games/aim_duel_arena/ophrinal/Upgrade.h"

using namespace engine;

DESCRIBE(Ophrinal::lvInfo, kits::lvInfo) {}
DESCRIBE(Ophrinal::LvList) { FIELDS(mLvInfo) }
DESCRIBE(Ophrinal::PushDataToServerListener::EventName) { VALUES(PushData) }
DESCRIBE(Ophrinal::PushDataToServerListener, Component) {
    METHODS(Get, Register, UnRegister, Dispatch, RegisterPushData, UnRegisterPushData, PushServerData, RemoveAll)
}
DESCRIBE(Ophrinal::LevelEnter, kits::LevelLoader) {
    FIELDS(isDebug)
    STATE(isChooseing, mLvList)
    METHODS(IntLevel, OnGameStartAni, onStartMove, chooseOver, OnGameEndAni, OnGameEndAni_step2, GameOver, WarnStrat, WarnStop, ReSet)
}
DESCRIBE(Ophrinal::TestReset, Component) {}
DESCRIBE(Ophrinal::OphrinalEnter, kits::LevelFileEntry) {
    STATE(GetServerDataStr, PullToServerData, SendDataCallBack, m_PushDataToServerListener)
    ALIAS(m_Loader, loader)
    ALIAS(_levelId, levelId)
    VIEWS(Instance)
    METHODS(Finish, SaveData, GetServerData, ClearRes)
}

namespace Ophrinal {

constexpr const char* Components = "dezororevo/ophrinal/prefab/levelcomponents/";

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void OphrinalEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LevelFileEntry::Open(level, std::move(load), std::move(report));
    for (auto [a, b] : {std::pair("Default", "L12"),
                        {"Default", "L14"},
                        {"Default", "L15"},
                        {"Default", "L16"},
                        {"L12", "L12"},
                        {"L13", "L16"},
                        {"L13", "L14"},
                        {"L13", "L13"},
                        {"L14", "L16"},
                        {"L15", "L15"},
                        {"L15", "L16"}})
        Physics::IgnoreLayerCollision(LayerByName(a), LayerByName(b));
    DataPool::CheckSerialize();
    PullToServerData = GetServerDataStr;  // so that a level without a change gives back what was stored
    LoadRoot(Format("{}lv{}.prefab", Components, level), true);
}

void OphrinalEnter::EndPlay() {
    SaveData();
    if (Root()) Root()->GameFail();
}

void OphrinalEnter::Finish() {
    if (!open()) return;
    SaveData();
    Success();
}

void OphrinalEnter::SaveData() {
    LogInfo("传输数据: " + PullToServerData);
    SendDataCallBack.Try(PullToServerData);
}

std::string OphrinalEnter::GetServerData() const {
    LogOrdinaryError("GetServerDataStr" + GetServerDataStr);
    return GetServerDataStr;
}

void PushDataToServerListener::UnRegister(EventName eventName, Listener listener) {
    if (mEvents.contains(eventName)) mEvents[eventName].Remove(listener);
}
void PushDataToServerListener::Dispatch(EventName eventName, std::string value) {
    if (mEvents.contains(eventName)) mEvents[eventName](value);
}

Ref<SceneObject> LevelPart(const std::string& path) {
    auto part = OphrinalEnter::Instance()->gameObj->transform->Find(path);
    return part ? part->object : nullptr;
}
Ref<LevelEnter> Level() { return OphrinalEnter::Instance()->gameObj->GetComponent<LevelEnter>(); }

// ---- building ------------------------------------------------------------------------------------------------------------------

void LevelEnter::StartLoad(int levelId) {
    auto entry = OphrinalEnter::Instance();
    DataPool::Clear();
    entry->m_PushDataToServerListener = PushDataToServerListener::Get(object);
    LoadLevel(entry, Format("{}lv{}json.json", Components, levelId));
}

void LevelEnter::Start() {
    Listen(EventDefine::EenemyWarn_Over, &LevelEnter::WarnStop);
    Listen(EventDefine::EenemyWarn_Start, &LevelEnter::WarnStrat);
    Listen(EventDefine::AniStart_Over, &LevelEnter::onStartMove);
}

void LevelEnter::Update() {
    LevelLoader::Update();
    DataPool::CheckSerialize();
    if (isDebug) object->NeedComponent<TestReset>();
}

void LevelEnter::IntLevel() {
    for (auto& info : mLvList.mLvInfo)
        if (auto piece = Place(info)) piece->transform->localEulerAngles(info.mRotation);
    isBuilt = true;
    CallLater("OnGameStartAni", 0.5f);
}

void TestReset::Update() {
    if (Input::KeyDown(engine::Key::R)) OphrinalEnter::Instance()->Reset();
}

// ---- the course of a level -----------------------------------------------------------------------------------------------------

void LevelEnter::OnGameStartAni() {
    LevelPart("Character")->transform->Translate({0, -8, 0});
    LevelPart("Elevator_start")->GetComponent<Animator>()->Play("lvStart");
}

void LevelEnter::onStartMove() {
    LevelPart("Elevator_start")->GetComponent<Animator>()->enabled(false);
    LevelPart("Canvas/VirualInputMoveDirection")->SetActive(true);
    isChooseing = true;
    LevelPart("Canvas/Upgrade")->SetActive(true);
}

void LevelEnter::chooseOver() {
    isChooseing = false;
    LevelPart("Canvas/Upgrade")->SetActive(false);
    auto data = DataPool::Get<BattleData>();
    auto player = LevelPart("Character")->GetComponent<PlayerCtrl>();
    auto hp = TableData::Upgrades()->GetByKey(data->HpLV()), speed = TableData::Upgrades()->GetByKey(data->SpeedLV());
    player->initPlayerData(hp ? hp->Hp() : player->MaxHp, speed ? speed->Speed() : player->MaxSpeed);
}

// From now on he has won, and his coins are stored for who doesn't watch him leave.
void LevelEnter::OnGameEndAni() {
    for (auto& coins : FindAllComponents<FlyDollar>()) coins->Pay();
    DataPool::CheckSerialize();
    OphrinalEnter::Instance()->SaveData();
    OphrinalEnter::Instance()->WinIsSure();
    auto lift = LevelPart("End_01");
    LevelPart("Canvas/VirualInputMoveDirection")->SetActive(false);
    LevelPart("Character")->GetComponent<PlayerCtrl>()->MoveToTarget(lift->GetComponent<LvEnd>()->step1->transform->position());
    lift->GetComponent<Animator>()->Play("openDoor");
    CallLater("OnGameEndAni_step2", 1);
}

void LevelEnter::OnGameEndAni_step2() {
    auto lift = LevelPart("End_01");
    LevelPart("Character")->GetComponent<PlayerCtrl>()->MoveToTarget(lift->GetComponent<LvEnd>()->step2->transform->position());
    lift->GetComponent<Animator>()->Play("lvEnd");
    CallLater("GameOver", 3);
}

void LevelEnter::GameOver() {
    Camera::main()->GetComponent<SceneFadeInOut>()->StartFadeScene({OphrinalEnter::Instance(), &OphrinalEnter::Finish}, false);
}

void LevelEnter::GameFail() {
    isChooseing = true;
    CancelCalls();
    WarnStop();
    if (auto camera = Camera::main())
        if (auto fade = camera->GetComponent<SceneFadeInOut>()) fade->StopAllRoutines();
    LevelPart("Canvas")->SetActive(false);
}

void LevelEnter::WarnStrat() { AudioManager::audioPlay()->AS_Warn->Play(); }
void LevelEnter::WarnStop() { AudioManager::audioPlay()->AS_Warn->Stop(); }

}
