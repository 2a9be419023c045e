/*
 * Starts the game, keeps its stored record, and ties the host's pause, resume and end to the
 * music. Open asks for the record and for the root template, and both arrive through callbacks;
 * BuildRoot uses nothing from the record, so their order doesn't matter. BuildRoot makes the
 * level, equips its rings, starts the music and hands Success to the level as an action. Success
 * then stops the music and reports the win.
 */
#include "minigames/games/board_and_chase/tiskera/TiskeraEnter.h"
#include "minigames/games/board_and_chase/tiskera/Panels.h"
#include "minigames/games/board_and_chase/tiskera/RingBehaviourLogic.h"
#include "minigames/games/board_and_chase/tiskera/Services.h"
#include "engine/data/record.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(Tiskera::TiskeraGameData) { FIELDS(gold, score) }
DESCRIBE(Tiskera::TiskeraEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATICS(effectVolume, bgmVolume)
    STATE(originData, guidePanel)
    ALIAS(currentLevelId, levelId)
    ALIAS(myLoader, loader)
    METHODS(Success)
}
DESCRIBE(Tiskera::TiskeraLevelEnter, kits::LevelRelay) { STATE(autoAddRing) }
DESCRIBE(Tiskera::LevelController, engine::Component) {
    FIELDS(CurrentLevelNum, TotleLevelNum, EditorLevelNum, levelPrefabs)
    VIEWS(Instance)
}

namespace Tiskera {

using TinyStaticData::TinyLang;

constexpr int FirstGold = 100;

// Does nothing while there is no PlayAudios, so the host's calls need no check of their own.
static void Music(void (PlayAudios::*what)()) {
    if (!PlayAudios::IsNull()) (PlayAudios::Instance().get()->*what)();
}

void TiskeraEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    NetGetter.Try(gameType, [this](std::string stored) { KeepRecord(stored); });
    TinyLang::Load(loader, "tiskera");
    LoadTemplate("dezororevo/tiskera/prefab/levelcomponents/alllevelroot.prefab", [this](Ref<Template> t) { BuildRoot(t); });
}

// Other games use this key too: what can't be read is not written over.
void TiskeraEnter::KeepRecord(const std::string& stored) {
    // With nothing stored, the record starts at 100 gold and score 0. A record that was read is
    // written back as well.
    auto record = stored.empty() ? TiskeraGameData{FirstGold, 0} : tq::StoredRecord<TiskeraGameData>(stored);
    if (!record) return LogInfo("获取失败，msg=no valid record");
    originData = *record;
    LogInfo(Format("score={},gold={}", originData.score, originData.gold));
    NetSetter.Try(gameType, ToJson(originData).Write(), [](std::string reply) { LogInfo(reply == "0" ? "设置成功" : "设置失败"); });
}

void TiskeraEnter::BuildRoot(Ref<Template> root) {
    gameObj = Instantiate(root);
    KeepAcrossScenes(gameObj);
    guidePanel = gameObj->transform->Find("Canvas/GuidePanel")->GetComponent<GuidePanel>();
    auto levelEnter = gameObj->GetComponent<TiskeraLevelEnter>();
    auto level = LevelController::Instance()->JumpTargetLevelUnUseRes(levelId);
    // Leaves before the music starts and before the level's actions are set, so a wrong number
    // starts no play.
    if (!level) return NoSuchLevel();
    // Each level prefab needs an AddRingC on it or below it, as it is used at once.
    levelEnter->autoAddRing = level->GetComponentInChildren<AddRingC>();
    levelEnter->autoAddRing->StartInitRing();
    PlayAudios::Instance()->PlayBgm(true);
    levelEnter->Init(levelId, kits::NamedActions(
                                  this, [this] { Success(); }, "Success"));
    Plays();
}

void TiskeraEnter::Pause() {
    LoggingEntry::Pause();
    Music(&PlayAudios::PauseBgm);
}
void TiskeraEnter::Resume() {
    LoggingEntry::Resume();
    Music(&PlayAudios::UnPauseBgm);
}
void TiskeraEnter::Suspend() {
    LoggingEntry::Suspend();
    Music(&PlayAudios::PauseBgm);
}
void TiskeraEnter::EndPlay() { Music(&PlayAudios::StopBgm); }
void TiskeraEnter::Success() {
    Music(&PlayAudios::StopBgm);
    Report(true, "Success");
}

Ref<SceneObject> LevelController::JumpTargetLevelUnUseRes(int levelNum) {
    // Levels count from 1: number 3 takes levelPrefabs[2]. For 0, or a number past the list, the
    // empty result makes BuildRoot call NoSuchLevel().
    if (levelNum < 1 || levelNum > levelPrefabs.count()) return {};
    auto level = Instantiate(levelPrefabs[levelNum - 1]);
    level->transform->SetParent(transform);
    level->transform->position({});
    MainPanel::Instance()->levelTitle->object->SetActive(false);
    return level;
}

}
