#include "minigames/games/line_drawing/meridole/MeridoleEnter.h"
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/line_drawing/meridole/DrawLines.h"
#include "minigames/games/line_drawing/meridole/GameDetermine.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Meridole::Entry, kits::LoggingEntry) { METHODS(Finish) }
DESCRIBE(Meridole::MeridoleEnter, Meridole::Entry) {
    STATICS(effectVolume)
    VIEWS(Instance)
}
DESCRIBE(Meridole::SoundType) { VALUES(Btn, Dead, DrawLine, Success) }
DESCRIBE(Meridole::SoundManager, kits::SoundPlayer) {
    ALIAS(playAudioSouce, audioSource)
    VIEWS(Ins)
    METHOD(PlaySoundByType,
           [](Ref<Self> self, Meridole::SoundType type, bool loop, Ref<Transform> trans) { self->PlaySoundByType(type, loop, trans); })
}
DESCRIBE(Meridole::MeridoleLevelEnter, Component) {
    FIELDS(parentObj)
    STATE(levelId, wayPoint, playerAnim, isdown, CantDraw, nDrawtime, CountOver, gameFlag, back)
    VIEWS(Ins, canMove)
    METHODS(GameFail, DelayFail, GameSuccess, ClickBack, ClickReset)
}

namespace Meridole {

// ---- the entry -------------------------------------------------------------------------------------------------------------------

void Entry::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > levels_) return NoSuchLevel();
    Physics::IgnoreLayerCollision(Layer::Wall, Layer::Wall);  // strokes may cross
    auto path = [this](const std::string& name) { return Format("dezororevo/{}/prefab/levelcomponents/{}.prefab", assets_, name); };
    LoadTemplate(path("game"), [=, this](auto game) {
        LogInfo(std::to_string(levelId));
        LoadTemplate(path(Format("level{}", levelId)), [=, this](auto level) {
            LoadTexts();
            LoadTemplate(path("player"), [=, this](auto player) {
                BuildLevel(game);
                if (!gameObj) return;
                KeepAcrossScenes(gameObj);
                const auto root = gameObj->GetComponent<MeridoleLevelEnter>();
                root->giveUp = [this] { GiveUp(); };
                root->Init(levelId, kits::NamedActions(this, [this] { Finish(); }), level, player);
            });
        });
    });
}

void Entry::EndPlay() {
    if (gameObj) gameObj->GetComponent<MeridoleLevelEnter>()->back = true;
}

void MeridoleEnter::LoadTexts() {
    using TinyStaticData::TinyLang;
    TinyLang::Load(loader, "meridole", [](auto table) {
        if (table) LogWarning(TinyLang::Get(29900001));
    });
}

// ---- the level's root ------------------------------------------------------------------------------------------------------------

void MeridoleLevelEnter::Init(int id, const kits::ActionTable& actions, Ref<Template> levelPrefab, Ref<Template> playerObj) {
    levelId = id;
    btnNames = actions;
    auto level = Instantiate(levelPrefab, parentObj->transform);
    level->transform->localPosition({});
    level->transform->localScale(Vector3::one);
    Furnish(Instantiate(playerObj, level->GetComponentInChildren<DrawLines>()->transform)->transform);
}

// In most levels the ground is a slope, down or up the screen.
void MeridoleLevelEnter::Furnish(Ref<Transform>) {
    const int variant = GameData::newlevel(levelId);
    Input::multiTouch(false);
    Physics::gravity(variant == 2 ? Vector3(0, 0, -3) : variant == 3 ? Vector3(0, 0, 3) : Vector3(0, -9.81f, 0));
    RenderSettings::ambientMode = AmbientMode::Flat;
    RenderSettings::ambientLight = {0.212f, 0.227f, 0.259f};
}

void MeridoleLevelEnter::GameFail() {
    if (!std::exchange(gameFlag, false)) return;
    back = true;
    SoundManager::Ins()->PlaySoundByType(SoundType::Dead);
    CallLater("DelayFail", 1.5f);
}
void MeridoleLevelEnter::DelayFail() {
    kits::RunAction(btnNames, "Fail");
    LogInfo("游戏失败***");
}

void MeridoleLevelEnter::GameSuccess() {
    if (!std::exchange(gameFlag, false)) return;
    back = true;
    SoundManager::Ins()->PlaySoundByType(SoundType::Success);
    kits::RunAction(btnNames, "Finish");
}

void MeridoleLevelEnter::ClickBack() {
    if (back) return;
    SoundManager::Ins()->PlaySoundByType(SoundType::Btn);
    giveUp();
    LogInfo("点击关闭");
}
void MeridoleLevelEnter::ClickReset() {
    if (back) return;
    SoundManager::Ins()->PlaySoundByType(SoundType::Btn);
    kits::RunAction(btnNames, "Reset");
    LogInfo("点击重置");
}

}
