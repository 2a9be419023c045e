/*
 * Loads a level as a chain of callbacks and passes the host's requests on to it. Open checks the
 * number and fetches the texts, LoadLevel creates the root and its background, and LoadScene adds
 * the bottles' scene and the hint before play begins. Each step starts the next from its callback,
 * since later objects need the root and the values set in Game().
 */
#include "minigames/games/rope_and_water/pellivar/PellivarEnter.h"
#include "engine/device/sound.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/LevelData.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Pellivar::PellivarEnter, kits::LoggingEntry) {
    STATE(btnLables)
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Pellivar::PellivarLevelEnter, kits::ResultRelay) { METHODS(Init, Chongzhi) }

namespace Pellivar {

// ---- loading -------------------------------------------------------------------------------------------------------------------

static std::string PathOf(const std::string& part) { return "dezororevo/pellivar/prefab/levelcomponents/" + part + ".prefab"; }

void PellivarEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > LevelData::dataList.count()) return NoSuchLevel();
    Game()->leveNum = level;
    // Absent texts do not stop the loading; they are just not logged.
    TinyStaticData::TinyLang::Load(loader, "pellivar", [this](auto texts) {
        if (texts) LogWarning("^^^^^^" + texts->text);
        LoadLevel();
    });
}

void PellivarEnter::LoadLevel() {
    LoadTemplate(PathOf("minigame"), [this](auto root) {
        // Comes before Instantiate, so that components entering themselves on creation find a
        // reset manager.
        Game()->StarGame();
        gameObj = Instantiate(root);
        Game()->isduoguan = LevelData::LayoutOf(LevelData::Getdata().typenum);
        LoadTemplate(PathOf("bga"), [this](auto background) {
            Instantiate(background)->transform->SetParent(gameObj->transform);
            LoadScene();
        });
    });
}

void PellivarEnter::LoadScene() {
    // Scene types count from 0 and templates from 1: typenum 0 loads cj1.
    LoadTemplate(PathOf(Format("cj{}", LevelData::Getdata().typenum + 1)), [this](auto scene) {
        // Nothing of the scene is created until the hint is loaded too. The root gets its action
        // table before Plays, so that it can report from the start.
        LoadTemplate(PathOf("tishi"), [this, scene](auto hint) {
            for (auto& part : {hint, scene}) Instantiate(part, gameObj->transform->child(0))->transform->localScale(Vector3::one);
            btnLables = kits::NamedActions(this, [this] { Finish(); });
            gameObj->GetComponent<PellivarLevelEnter>()->Init(levelId, btnLables);
            Plays();
            KeepAcrossScenes(gameObj);
        });
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void PellivarEnter::Reset() {
    if (State() != tq::GAME_STATE::LOADING) LoggingEntry::Reset();
}

void PellivarEnter::EndPlay() {
    // Makes MyGameManager::OverGame ignore any outcome that still comes. The scene may be absent
    // if loading was not finished.
    Game()->gametype = 2;
    if (auto scene = Game()->cjcontrol) scene->CancelCalls("OeOver");  // an outcome that waits to be told
}

void PellivarEnter::Close() {
    LoggingEntry::Close();
    if (!open()) Game()->Forget();  // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void PellivarLevelEnter::Init(int, const kits::ActionTable& actions) {
    zidian = actions;
    Game()->enterleve = Ref(this);
    // Read once per level, so a later change of bgmVolume is heard from the next level on.
    GetComponent<AudioSource>()->volume = PellivarEnter::bgmVolume;
}
// Destroys the object this component sits on, so nothing may touch the component afterwards.
void PellivarLevelEnter::Chongzhi() { DestroyNow(object); }

}
