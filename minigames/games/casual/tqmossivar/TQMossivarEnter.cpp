/*
 * Opens a level, builds it from two templates and carries its outcome back to the host. Entry does
 * this for any edition; TQMossivarEnter adds its own edition and its look. Open fills the shared
 * Game() before it asks for the level's data or loads anything. The result travels the other way:
 * the level's root runs an action by name, and "Finish" ends in Entry::Finish, which reports.
 * gameFlag lets a single result through, and Rocker::bfinish stops new touches as soon as play is
 * over.
 */
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"
#include "engine/draw/lighting.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/Rocker.h"
#include "minigames/host/language/TinyLang.h"
#include "minigames/kits/starter/KitExtension.h"

using namespace engine;

DESCRIBE(TQMossivar::Entry, kits::LoggingEntry) { METHODS(Finish, SetStatePlay) }
DESCRIBE(TQMossivar::TQMossivarEnter, TQMossivar::Entry) {
    STATE(fogColorList, lightColorList)
    STATICS(fbgmVolume, feffectVolume)
    VIEWS(Instance)
}
DESCRIBE(TQMossivar::TQMossivarLevelEnter, Component) {
    FIELDS(parentObj)
    STATE(levelId, btnNames, gameFlag)
    STATIC_ALIAS(Ins, _ins)
    METHODS(Init, LoadLevel, GameSuccess, GameFail)
}
DESCRIBE(TQMossivar::SoundType) { VALUES(timeUP, sizeUP, powerUP, Win, Lose, colbullet, colgernade, colbomb, colcommon, Attack) }
DESCRIBE(TQMossivar::SoundManager, kits::SoundPlayer) {
    STATE(audioSource_1, audioSource_2)
    STATIC_ALIAS(Ins, _ins)
    METHODS(PlaySoundByLevelUp, StopSound)
    METHOD(PlaySoundByType,
           [](Ref<Self> self, TQMossivar::SoundType type, bool loop, Ref<Transform> on) { self->PlaySoundByType(type, loop, on); })
}

namespace TQMossivar {

// Here the camera steps at every second growth, and each swallowed weapon widens the rim for the
// battle. The boss isn't lifted, so bossFall is a wait of 2.4 seconds before it lands.
const Edition TQMossivarEnter::edition{
    .folder = "tqmossivar",
    .levels = LevelData::datalist,
    .hasLooks = true,
    .centersBattle = true,
    .popsRim = true,
    .growthsAStep = 2,
    .mostNumbers = 11,
    .rimAWeapon = 0.01f,
    .bossHeight = -0.005f,
    .bossDrop = 0,
    .bossFall = 2.4f,
    .emptyWait = 4.4f,
    .fbgmVolume = fbgmVolume,
    .feffectVolume = feffectVolume,
};

// ---- the entry -------------------------------------------------------------------------------------------------------------------

void Entry::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // Levels count from 1. The check comes before Game() is touched, so a wrong number changes
    // nothing there.
    if (level < 1 || level > edition_.levels.count()) return NoSuchLevel();
    auto game = Game();
    game->edition = &edition_;
    game->levelNum = level;
    // Starts from 0 so that the first camera step takes its full number of growths.
    game->levelUpNum = 0;
    game->noBullet = true;
    SetLook(LevelData::GetData());

    const auto path = Format("dezororevo/{}/prefab/levelcomponents/", edition_.folder);
    // The callbacks may run after Open has returned, hence the copies of path. The inner one names
    // its template level, which hides the number; levelId is used for that.
    LoadTemplate(path + "game.prefab", [=, this](auto root) {
        LoadTemplate(path + Format("level{}.prefab", levelId), [=, this](auto level) {
            BuildLevel(root);
            // Without a built root there is nothing to set up.
            if (!gameObj) return;
            LogInfo(Format("当前关卡ID：{}", levelId));
            KeepAcrossScenes(gameObj);
            // The root gets its actions together with the level's template, so that a result
            // always finds something to run.
            gameObj->GetComponent<TQMossivarLevelEnter>()->Init(levelId, kits::NamedActions(this, [this] { Finish(); }), level);
            LogInfo("加载关卡完成：");
            LoadTexts();
        });
    });
}

// Four fogs and four lights, like the four skies in CameraChange::Start. Each list is indexed by
// Look with its own length, so a new look needs an entry in all of them.
TQMossivarEnter::TQMossivarEnter() : Entry(edition) {
    for (auto* fog : {"#7ECB55", "#F86C35", "#F1D28A", "#D4E2EF"}) fogColorList.Add(starter::KitExtension::ToColor(fog));
    const Color warm{0.4773051f, 0.5259815f, 0.5849056f};
    lightColorList = {{0.2941177f, 0.4380307f, 0.4627451f}, warm, warm, {0.3048238f, 0.3806758f, 0.4716981f}};
}

// The session puts all of it back.
void TQMossivarEnter::SetLook(const Levels& level) {
    using R = RenderSettings;
    R::fog = true;
    R::fogMode = FogMode::Linear;
    R::fogColor = fogColorList[level.Look(fogColorList.count())];
    // Linear fog: nothing up to 1.5, half at 3.25, full from 5 on.
    R::fogStartDistance = 1.5f;
    R::fogEndDistance = 5;
    R::ambientMode = AmbientMode::Flat;
    R::ambientLight = lightColorList[level.Look(lightColorList.count())];
    R::reflectionIntensity = 1;
    QualitySettings::shadows = ShadowQuality::All;
    // Shadows farther than 1 from the camera aren't drawn.
    QualitySettings::shadowDistance = 1;
}

void Entry::LoadTexts() {
    using TinyStaticData::TinyLang;
    TinyLang::Load(loader, edition_.folder, [](auto table) {
        if (table) LogWarning(TinyLang::Get(26400001));
    });
}

void Entry::EndPlay() {
    Rocker::bfinish = true;
    // Delayed calls of the battle may still arrive after this; with gameFlag cleared they run no
    // action. There may be no level yet if loading hasn't ended.
    if (auto level = gameObj ? gameObj->GetComponent<TQMossivarLevelEnter>() : nullptr) level->gameFlag = false;
}
void Entry::Finish() {
    Rocker::bfinish = true;
    Report(true, "Finish");
}
void Entry::Close() {
    Rocker::bfinish = true;
    LoggingEntry::Close();
}

// ---- the level's root ------------------------------------------------------------------------------------------------------------

void TQMossivarLevelEnter::Init(int id, const kits::ActionTable& actions, Ref<Template> levelPrefab) {
    levelId = id;
    // Stored before the level is made, so components that wake during Instantiate already find the
    // number and the actions.
    btnNames = actions;
    LoadLevel(levelPrefab);
}
void TQMossivarLevelEnter::LoadLevel(Ref<Template> levelPrefab) {
    auto level = Instantiate(levelPrefab, parentObj->transform)->transform;
    // Overrides whatever scale and position the template was saved with, relative to parentObj.
    level->localScale(Vector3::one);
    level->localPosition({});
}

void TQMossivarLevelEnter::GameSuccess() {
    // The first result clears the flag, so a later win or loss is ignored.
    if (std::exchange(gameFlag, false)) kits::RunAction(btnNames, "Finish");
}
void TQMossivarLevelEnter::GameFail() {
    if (!std::exchange(gameFlag, false)) return;
    LogInfo("游戏失败***");
    kits::RunAction(btnNames, "Fail");
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void SoundManager::Awake() {
    SoundByType::Awake();
    // Scaled rather than set: a source at 0.5 with a volume of 0.6 plays at 0.3.
    if (audioSource) audioSource->volume *= TheEdition().fbgmVolume;
    audioSource_1 = object->AddComponent<AudioSource>();
    // Kept apart from the first source, so StopSound without an object doesn't cut off a sound of
    // growth.
    audioSource_2 = object->AddComponent<AudioSource>();
}

// On another object its second source.
void SoundManager::PlaySoundByLevelUp(SoundType type, bool loop, Ref<Transform> trans) {
    auto source = audioSource_2;
    if (trans) {
        // Makes sure of a first source before counting. Otherwise the one added below would itself
        // be the first, and the next call would add another.
        trans->object->NeedComponent<AudioSource>();
        const auto sources = trans->GetComponents<AudioSource>();
        source = sources.count() > 1 ? sources[1] : trans->object->AddComponent<AudioSource>();
    }
    // The sound is passed on as a number, so the order of SoundType's values matters.
    PlayOn(source, int(type), loop);
}

void SoundManager::StopSound(Ref<Transform> trans, int index) {
    // Without an object the list stays empty and index is ignored; with one, an index out of range
    // only leaves a line in the log.
    const auto sources = trans ? trans->GetComponents<AudioSource>() : List<Ref<AudioSource>>();
    if (!trans) audioSource_1->Stop();
    else if (index >= 0 && index < sources.count()) sources[index]->Stop();
    else LogInfo("没有指定的组件");
}

}
