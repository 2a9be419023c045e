#include "minigames/games/board_and_chase/chase/RoTrovadinEnter.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(RoTrovadin::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(RoTrovadin::Entry, Chase::ChaseEntry) { STATE(originData) }
DESCRIBE(RoTrovadin::RoTrovadinEnter, RoTrovadin::Entry) {
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
}
DESCRIBE(pexrotrovadinnew::RoTrovadinEnter, RoTrovadin::Entry) {
    STATE(showLevel)
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
}
DESCRIBE(RoTrovadin::LevelEnter, Chase::SingletonMono) {
    FIELDS(ta, ad)
    METHODS(OnWin, OnFail, OnReset, OnClickRestBtn, OnClose)
}
DESCRIBE(RoTrovadin::GameManager, Chase::SingletonMono) { FIELDS(FX_Success, levelEnter, Canvas) }
DESCRIBE(RoTrovadin::LevelController, Chase::SingletonMono) {
    FIELDS(TotleLevelNum, levelSprite)
    STATE(CurrentLevelNum)
}

namespace RoTrovadin {

constexpr int LevelsInAPart = 10;

Entry::Entry(const char* assets) {
    folder = assets;
    gameType = "308";
    level = "关卡 ";
    str = "帮助警察围住小偷！";
}

void Entry::LoadLevel() {
    LoadTemplate(PathOf("prefab/rotrovadinroot"), [this](Ref<Template> root) {
        LoadTemplate(
            PathOf(Format("prefab/levelcomponents/part{}", (int64_t(levelId) - 1) / LevelsInAPart)), [this, root](Ref<Template> part) {
                if (levelId < 1 || (levelId - 1) % LevelsInAPart >= part->transform->childCount()) return NoSuchLevel();
                if (!BuildRoot(root)) return;
                Instantiate(part, gameObj->transform, true)->transform->child((levelId - 1) % LevelsInAPart)->object->SetActive(true);
                gameObj->GetComponent<LevelEnter>()->Init(this);
            });
    });
}

void LevelEnter::Init(Ref<Entry> owner) {
    entry = owner;
    events = entry->btnLable;
    Instance<LevelController>()->CurrentLevelNum = entry->levelId;
    ad->volume = entry->MusicVolume();
    TinyStaticData::TinyLang::Init();
    TinyStaticData::TinyLang::ParserLangText(ta->text);
}

void LevelEnter::Update() {
    if (Input::KeyDown(Key::M)) OnWin();
}

bool LevelEnter::isGameOver() const { return !entry || !entry->open() || entry->State() == tq::GAME_STATE::FINISH; }

void LevelEnter::OnWin() {
    if (!isGameOver()) kits::RunAction(events, "Success");
}

void LevelEnter::OnFail() {
    if (isGameOver()) return;
    LogInfo(EnumName(entry->State()));
    kits::RunAction(events, "Fail");
}

void LevelEnter::OnReset() {
    if (!isGameOver()) OnClickRestBtn();
}

void GameManager::GameOver(bool success) {
    if (success) {
        levelEnter->entry->WinIsSure();
        Instance<Chase::MusicManager>()->PlayMusic(Chase::Caught);
    }
    (success ? successCallBack : failCallBack)();
}

}
