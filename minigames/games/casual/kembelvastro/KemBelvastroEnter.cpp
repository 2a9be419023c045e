/*
 * Loads a level for the host, ties it to the shared MainManager and lets a countdown decide the
 * result. Open builds the prefab and gives the level its number and a way to open itself again;
 * Level::Start then finds or creates the manager and copies its row from the table.
 * MainManager::LevelStart dispatches GameStart, which sets Tick going.
 */
#include "minigames/games/casual/kembelvastro/KemBelvastroEnter.h"
#include "engine/data/text.h"
#include "framework/core/GameSchemeProxy.h"

using namespace engine;

DESCRIBE(KemBelvastro::Script::tqKemBelvastroEnter, kits::LoggingEntry) {
    ALIAS(_levelObject, gameObj)
    ALIAS(NowLevelID, levelId)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(KemBelvastro::Script::Level::Level, Component) {
    FIELDS(Main)
    STATE(_levelStruct, levelId, ResetCallBack)
    METHODS(ResetLevel, Tick)
}
DESCRIBE(KemBelvastro::Script::Level::LevelStruct) { FIELDS(CountDown, NextLevelOrOver, LevelDescription) }
DESCRIBE(KemBelvastro::Script::Level::LevelData, DataAsset) {
    FIELDS(LevelList)
    METHODS(GetLevelStruct)
}

namespace KemBelvastro {

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void tqKemBelvastroEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, load, report);
    LoadTemplate(Format("dezororevo/kembelvastro/prefab/level/{}.prefab", level), [=, this](auto t) {
        BuildLevel(t);
        auto root = gameObj ? gameObj->GetComponent<Level>() : nullptr;
        if (!root) return;
        root->levelId = level;
        // The arguments are captured by value, so ResetLevel can repeat this same Open long after
        // the call has returned.
        root->ResetCallBack = [=, this] { Open(level, load, report); };
    });
}

void tqKemBelvastroEnter::Reset() {
    if (failedLoading()) return LoggingEntry::Reset();
    LogInfo("Reset");
    if (auto level = gameObj ? gameObj->GetComponent<Level>() : nullptr) level->ResetLevel();
    if (open()) ShowState(tq::GAME_STATE::PLAYING);
}

void tqKemBelvastroEnter::TearDown() {
    if (auto main = MainManager::Instance) {
        main->BackHome();
        main->CloseLevel();
    }
    LoggingEntry::TearDown();
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

const LevelStruct& LevelData::GetLevelStruct(int id) const {
    // Ids count from 1: with ten rows, id 12 logs an error and gives index 9, while id 0 gives
    // index 0 without a message. An empty table has no row to fall back on.
    if (LevelList.empty()) throw Error("a table of levels without rows");
    if (id > LevelList.count()) LogError("关卡越界");
    return LevelList[Clamp(id, 1, LevelList.count()) - 1];
}

void Level::Start() {
    if (!MainManager::Instance) Instantiate(Main, transform);
    auto main = MainManager::Instance;
    _levelStruct = main->Levels->GetLevelStruct(levelId);
    EventManager::AddEvent("GameStart", {this, &Level::LevelStart});

    using Dravo::Common::GameSchemeProxy;
    auto Text = [](int id) { return GameSchemeProxy::Lang::Get(id).value_or(""); };
    auto ui = main->MainUI;
    ui->object->SetActive(true);
    // The row's default description is not a number, so it is looked up as id 0.
    ui->LevelDescription->text(Text(int(ToInteger(_levelStruct.LevelDescription).value_or(0))));
    ui->LevelIndex->text(Text(300001) + std::to_string(levelId));
    main->DestroyLine();
    main->GameStart = main->LevelIsOver = false;
    main->PlayMusic(main->Audios->GameBGM);
}
void Level::OnDestroy() { EventManager::RemoveEvent("GameStart", {this, &Level::LevelStart}); }

void Level::ResetLevel() {
    // Must come before the callback: Level::Start makes a manager only when it finds none.
    auto main = std::exchange(MainManager::Instance, nullptr);  // the new level makes its own
    if (main) main->StopAllRoutines();                          // a loss may be due
    ResetCallBack.Try();
}

void Level::Tick() {
    auto main = MainManager::Instance;
    if (!main) return CancelCalls("Tick");
    auto label = main->MainUI->CountDown;
    // MainManager::Failed does not set LevelIsOver, so that flag alone would miss such a loss.
    const bool over = main->LevelIsOver || tqKemBelvastroEnter::Instance()->finished();
    if (over || _levelStruct.CountDown == 0) {
        CancelCalls("Tick");
        label->object->SetActive(false);
        if (over) return;
        if (_levelStruct.NextLevelOrOver) return main->Succeed();
        main->PlayEffect(main->Audios->FailedEffect);
        return tqKemBelvastroEnter::Instance()->Fail();
    }
    // A CountDown of 5 shows 5, 4, 3, 2, 1, and the sixth call finds 0 and settles the result.
    // _levelStruct is a copy, so the table keeps its 5.
    label->text(std::to_string(_levelStruct.CountDown--));
}

}
