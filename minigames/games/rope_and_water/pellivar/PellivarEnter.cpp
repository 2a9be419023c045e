#include "minigames/games/rope_and_water/pellivar/PellivarEnter.h"
#include "engine/device/sound.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/LevelData.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Pellivar::PellivarEnter, tq::GameEntry) {
    STATE(btnLables)
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Pellivar::PellivarLevelEnter, Component) {
    STATE(zidian)
    METHODS(Init, Winover, Failover, Chongzhi)
}

namespace Pellivar {

using tq::GAME_STATE;

// ---- loading -------------------------------------------------------------------------------------------------------------------

// A level that the host failed while it was loading goes no further: it could still be won.
void PellivarEnter::LoadPart(const std::string& name, std::function<void(Ref<Template>)> f) {
    LoadTemplate("dezororevo/pellivar/prefab/levelcomponents/" + name + ".prefab", [this, f = std::move(f)](Ref<Template> part) {
        if (!finished()) f(part);
    });
}

void PellivarEnter::Open(int level, tq::Loader load, tq::Messager report) {
    using TinyStaticData::TinyLang;
    GameEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > LevelData::dataList.count()) return NoSuchLevel();
    Game()->leveNum = level;
    TinyLang::Init();
    loader(TinyLang::GetAbPath("pellivar"), [this](Ref<Object> asset) {
        if (auto texts = As<TextAsset>(asset)) {
            TinyLang::ParserLangText(texts->text);
            LogWarning("^^^^^^" + texts->text);
        }
        LoadLevel();
    });
}

void PellivarEnter::LoadLevel() {
    LoadPart("minigame", [this](auto root) {
        Game()->StarGame();
        DestroyNow(gameObj);  // a level before this one stays until now
        gameObj = Instantiate(root);
        Game()->isduoguan = LevelData::LayoutOf(LevelData::Getdata().typenum);
        LoadPart("bga", [this](auto background) {
            Instantiate(background)->transform->SetParent(gameObj->transform);
            LoadScene();
        });
    });
}

void PellivarEnter::LoadScene() {
    LoadPart(Format("cj{}", LevelData::Getdata().typenum + 1), [this](auto scene) {
        LoadPart("tishi", [this, scene](auto hint) {
            for (auto& part : {hint, scene}) Instantiate(part, gameObj->transform->child(0))->transform->localScale(Vector3::one);
            btnLables = kits::NamedActions(this, [this] { Finish(); });
            gameObj->GetComponent<PellivarLevelEnter>()->Init(levelId, btnLables);
            state = GAME_STATE::PLAYING;
            KeepAcrossScenes(gameObj);
        });
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void PellivarEnter::Reset() {
    if (state == GAME_STATE::LOADING) return;
    LogInfo("Reset");
    GameEntry::Reset();
}
void PellivarEnter::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
}
void PellivarEnter::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
}

void PellivarEnter::Fail() {
    LogInfo("Fail");
    Game()->gametype = 2;
    if (auto scene = Game()->cjcontrol) scene->CancelCalls("OeOver");  // an outcome that waits to be told
    FinishAgain(false);
}
void PellivarEnter::Finish() {
    LogInfo("Finish");
    state = GAME_STATE::SUSPEND;
    Send("Finish", {true, 51});
}

void PellivarEnter::Close() {
    if (!open()) return;
    LogInfo("Close");
    GameEntry::Close();
    if (!open()) Game()->Forget();  // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void PellivarLevelEnter::Init(int, const kits::ActionTable& actions) {
    zidian = actions;
    Game()->enterleve = Ref(this);
    GetComponent<AudioSource>()->volume = PellivarEnter::bgmVolume;
}
void PellivarLevelEnter::Winover() {
    LogInfo("游戏胜利：");
    kits::RunAction(zidian, "Finish");
}
void PellivarLevelEnter::Failover() {
    LogInfo("游戏失败：");
    kits::RunAction(zidian, "Fail");
}
void PellivarLevelEnter::Chongzhi() { DestroyNow(object); }

}
