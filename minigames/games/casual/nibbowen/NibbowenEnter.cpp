#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "minigames/games/casual/nibbowen/LevelData.h"
#include "minigames/games/casual/nibbowen/MenuManager.h"
#include "minigames/host/Games.h"

DESCRIBE(NibbowenEnter::NibbowenEnter, tq::GameEntry) {
    STATE(isInFirstLoading, isInvalid, levelStringDic, nibbowenManangerObject, MenuObject, MusicObject, SoundObject, LeveleditorBaseObject,
          tempInstanceObjects)
    ALIAS(gameMainObject, gameObj)
    ALIAS(_levelId, levelId)
    VIEWS(Instance)
    METHODS(Finish, SetRender, InsertTempPool, GetLevelMapText, GetStage)
    METHOD(LoadRes, [](Ref<Self> self, const std::string& res, Callback<void(Ref<Object>)> callback) { self->LoadRes(res, callback); })
}

namespace NibbowenEnter {

static std::string PrefabPath(const std::string& name) { return "dezororevo/nibbowen/prefabs/" + name + ".prefab"; }

// ---- loading -------------------------------------------------------------------------------------------------------------------------

void NibbowenEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LogInfo(Format("Nibbowen  Open  levelId:{}", level));
    if (isInvalid) return;
    GameEntry::Open(level, std::move(load), std::move(report));
    Preferences::SetInt("OpenLevel", level);
    Preferences::FlushSoon();
    // What falls passes other bubbles, the cells of the field and its borders.
    Physics::IgnoreLayerCollision(0, 0);
    for (int layer : {0, LayerByName("L12"), LayerByName("L13"), LayerByName("L14")}) Physics2D::IgnoreLayerCollision(0, layer);
    if (isInFirstLoading) StartLevel();
    else FirstLoad();
}

bool NibbowenEnter::windowOpen() const { return MenuObject && MenuObject->GetComponent<BackButton>()->OpenWindow(); }

void NibbowenEnter::FirstLoad() {
    isInFirstLoading = isInvalid = true;
    nibbowenManangerObject = CreateObject("nibbowenManangerObject");
    nibbowenManangerObject->transform->localScale({0, 0, 0});
    nibbowenManangerObject->AddComponent<GameEvent>();

    struct Kept {
        const char *file, *name;
        Ref<SceneObject> NibbowenEnter::*object;
    };
    constexpr Kept kept[] = {{"leveleditorbase", "LevelEditorBase", &NibbowenEnter::LeveleditorBaseObject},
                             {"canvasmenu", "CanvasMenu", &NibbowenEnter::MenuObject},
                             {"music", "Music", &NibbowenEnter::MusicObject},
                             {"soundbase", "SoundBase", &NibbowenEnter::SoundObject}};
    const List<int> levels = tq::MiniGames::Levels("Nibbowen");
    missing_ = levels.count() + int(std::size(kept));
    for (int level : levels)
        Load<TextAsset>(Format("dezororevo/nibbowen/csv/{}.txt", level), [this, level](auto text) {
            levelStringDic[level] = WithoutByteOrderMark(text->text);
            Arrived();
        });
    for (auto& one : kept)
        LoadTemplate(PrefabPath(one.file), [this, one](auto t) {
            this->*one.object = Instantiate(t);
            (this->*one.object)->name(one.name);
            InitScript::UseVolumes();  // before anything is heard
            Arrived();
        });
}

void NibbowenEnter::Arrived() {
    if (--missing_ > 0) return;
    isInvalid = false;
    StartLevel();
}

void NibbowenEnter::StartLevel() {
    TearDown();
    MenuManager::Instance->Reset();
    GameEvent::Instance->Reset();
    MusicObject->SetActive(true);
    if (!LevelData::LoadDataFromLocal(levelId)) return;
    LoadTemplate(PrefabPath("tambletgame"), [this](auto game) {
        tempInstanceObjects = CreateObject("tempInstanceObjects");
        BuildLevel(game);
        if (gameObj) GameEvent::Instance->OnLevelFinishedLoading(0);
    });
}

// Boosts stay on for the next try.
void NibbowenEnter::EndPlay() {
    const bool aims = BoostVariables::AimBoost, switches = BoostVariables::ExtraSwitchBallsBoost;
    GameEvent::GameStatus(GameState::GameOver);
    BoostVariables::AimBoost = aims;
    BoostVariables::ExtraSwitchBallsBoost = switches;
}
void NibbowenEnter::TearDown() {
    GameEntry::TearDown();
    DestroyNow(std::exchange(tempInstanceObjects, nullptr));
}

void NibbowenEnter::InsertTempPool(Ref<SceneObject> obj) {
    if (tempInstanceObjects) obj->transform->SetParent(tempInstanceObjects->transform);
}

std::string NibbowenEnter::GetLevelMapText(int level) const {
    auto text = levelStringDic.find(level);
    return text == levelStringDic.end() ? "" : text->second;
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------------

void NibbowenEnter::Reset() {
    if (!Ready() || State() == tq::GAME_STATE::LOADING) return;
    LogInfo("Reset");
    GameEntry::Reset();
}

// A level that has ended stays so, and its end plays on by itself.
void NibbowenEnter::Pause() {
    if (!Ready() || State() == tq::GAME_STATE::LOADING || finished() || GameEvent::IsEnding()) return;
    LogInfo("Pause");
    GameEntry::Pause();
    GameEvent::GameStatus(GameState::Pause);
}
void NibbowenEnter::Resume() {
    if (!Ready() || !gameObj || finished() || GameEvent::IsEnding()) return;
    LogInfo("Resume");
    GameEntry::Resume();
    GameEvent::GameStatus(GameState::Playing);
}
void NibbowenEnter::Suspend() {
    if (!Ready() || State() == tq::GAME_STATE::LOADING) return;
    GameEntry::Suspend();
    SetRender(false);
}

void NibbowenEnter::Finish(int score, bool bWin) {
    if (!Ready()) return;
    LogInfo(Format("Finish bWin:{} score:{}", bWin ? "True" : "False", score));
    Report(bWin);
}

void NibbowenEnter::SetRender(bool bShow) {
    for (auto& object : {nibbowenManangerObject, gameObj})
        if (object) object->transform->position({0, bShow ? 9999.f : 0, 0});
}

void NibbowenEnter::Close() {
    if (!open()) return;
    LogInfo("Close");
    TearDown();
    for (auto* kept : {&MenuObject, &LeveleditorBaseObject, &MusicObject, &SoundObject, &nibbowenManangerObject})
        DestroyNow(std::exchange(*kept, nullptr));
    levelStringDic.clear();
    isInFirstLoading = isInvalid = false;
    GameEntry::Close();
}

}
