#include "minigames/games/races_and_runners/sentorra/SentorraEnter.h"
#include "minigames/games/races_and_runners/sentorra/Effects.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"
#include "minigames/games/races_and_runners/sentorra/UIManager.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::GameState) { VALUES(Open, State, Pause, Fail, Reset, Suspend, Close, Succeed) }
DESCRIBE(SentorraMiniGame::SentorraEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    METHODS(Succeed)
}
DESCRIBE(SentorraMiniGame::SentorraLevelEnter, Component) { METHODS(Init) }

namespace SentorraMiniGame {

using TinyStaticData::TinyLang;

void SentorraEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LogInfo("Open");
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate("dezororevo/sentorra/prefab/levelcomponents/sentorraminigame.prefab", [this](auto root) { Build(root); });
}

void SentorraEnter::Build(Ref<Template> root) {
    BuildLevel(root);
    if (!gameObj) return;
    auto game = SentorraGameManager::instance;
    if (game->levelDict.empty()) {  // the list is damaged, and the log says so
        TearDown();
        return StillLoads();
    }
    gameObj->GetComponent<SentorraLevelEnter>()->Init(levelId, States());
    game->SetLightingSettingTrue();
    KeepAcrossScenes(gameObj);
    TinyLang::Init();
    Load<TextAsset>(TinyLang::GetAbPath("sentorra"), [](auto table) { TinyLang::ParserLangText(table->text); });
}

StateTable SentorraEnter::States() {
    return {{GameState::Open, [this] { GameEntry::Reset(); }}, {GameState::State, [this] { LogInfo(EnumName(State())); }},
            {GameState::Pause, [this] { Pause(); }},           {GameState::Fail, [this] { Fail(); }},
            {GameState::Reset, [this] { Reset(); }},           {GameState::Suspend, [this] { Suspend(); }},
            {GameState::Close, [this] { Close(); }},           {GameState::Succeed, [this] { Succeed(); }}};
}

void SentorraEnter::Reset() {
    if (!gameObj) return LoggingEntry::Reset();
    LogInfo("Resetaaa");
    SentorraGameManager::instance->ResetWay();
}

bool SentorraEnter::windowOpen() const { return UIManager::instance && UIManager::instance->Paused(); }

void SentorraEnter::EndPlay() {
    PlayAudio(BGMNameEnum::Fail);
    if (auto game = SentorraGameManager::instance; game && !game->isArriveLast) game->SetPlayerPause();
}

void SentorraEnter::Succeed() {
    PlayAudio(BGMNameEnum::Succeed);
    Report(true, "Succeed");
}

void SentorraLevelEnter::Init(int levelId, StateTable btnNames) { SentorraGameManager::instance->EnterLevel(levelId, std::move(btnNames)); }

}
