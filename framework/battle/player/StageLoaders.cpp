#include "framework/battle/player/StageLoaders.h"
#include "engine/draw/lighting.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"
#include "framework/ui/widgets/ImageGray.h"

DESCRIBE(Dravo::Battle::BattleLayoutLoader, Dravo::Battle::LoadingTask) {
    FIELDS(player, path, layoutID, battle, loadingState, layout)
    STATICS(RESOLVE_FMT)
    METHODS(OccupiedPosition)
}
DESCRIBE(Dravo::Battle::BattleBackgroundLoader, Dravo::Battle::LoadingTask) {
    FIELDS(player, background, prePath, Yoffset, gray, renderer, loadingState, path, scenePath, curSaveScene, curActiveScene, sceneName)
    METHODS(SetGray, SetColor)
}

namespace Dravo::Battle {

// ---- the stage -----------------------------------------------------------------------------------------------------------------

std::string BattleLayoutLoader::RESOLVE_FMT = "art/maps/battle/layout/{0}v{1}.prefab";

void BattleLayoutLoader::Load() {
    REPLACEABLE(Load);
    if (path == "auto") {
        const auto directory = player->layoutDirectory;
        if (!directory) throw Error("the player has no layout directory to choose a stage from");
        path = layoutID >= 1 ? directory->SelectBattleBossLayout(layout, layoutID, player->random)
                             : directory->SelectBattleLayout(layout, player->random);
    }
    if (loadingState == LoadingState::Loaded) return PlaceNodes(Present());
    if (loadingState != LoadingState::Unloaded || !CanAskFor(path)) return;
    loadingState = LoadingState::Loading;
    Base::GameObjectPool::GetAsync(
        path, "", [self = Ref(this), requested = path](Ref<Object> stage, bool) { self->Arrived(As<SceneObject>(stage), requested); });
}

void BattleLayoutLoader::Arrived(const Ref<SceneObject>& stage, const std::string& requested) {
    const bool wanted = player && loadingState == LoadingState::Loading && requested == path;
    const auto hub = stage ? stage->GetComponent<BattleComponentHub>() : nullptr;
    if (!wanted || !hub) {
        failed |= wanted;
        if (stage) Base::GameObjectPool::Release(stage);
        return;
    }
    battle = stage;
    stage->transform->SetParent(player->transform, false);
    stage->transform->localPosition({});
    stage->SetActive(true);
    player->hub = hub;
    hub->player = player;
    loadingState = LoadingState::Loaded;
    Guarded(path, [&] { PlaceNodes(layout); });  // an error would give the stage back
}

void BattleLayoutLoader::PlaceNodes(const Occupancy& occupied) {
    const auto hub = player->hub;
    if (!hub || !hub->actorManager) return;
    hub->actorManager->RemapNodePosition(occupied);
    if (hub->weaponManager) hub->weaponManager->RemapNodePosition(occupied);
}

// The positions of the last wave still count as occupied, but need no nodes any more.
Occupancy BattleLayoutLoader::Present() const {
    Occupancy present = layout;
    for (int pos = 0; pos < LayoutPositions; ++pos)
        if (vacated[pos]) present[pos] = false;
    return present;
}
void BattleLayoutLoader::Vacate(int pos) {
    if (pos >= 0 && pos < LayoutPositions) vacated[pos] = true;
}

void BattleLayoutLoader::Unload() {
    REPLACEABLE(Unload);
    if (const auto stage = std::exchange(battle, nullptr)) {
        Base::GameObjectPool::Release(stage);
        player->hub = nullptr;
    }
    loadingState = LoadingState::Unloaded;
    layout = vacated = Occupancy(LayoutPositions);
}

bool BattleLayoutLoader::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return loadingState == LoadingState::Loaded;
}
void BattleLayoutLoader::CollectLoadingTask(LoadingTasks& taskList) {
    REPLACEABLE(CollectLoadingTask, taskList);
    if (!path.empty()) taskList.Add(this);
}
std::string BattleLayoutLoader::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return path;
}
void BattleLayoutLoader::OccupiedPosition(int pos) {
    REPLACEABLE(OccupiedPosition, pos);
    if (pos < 0 || pos >= LayoutPositions) return LogWarning("Position is out of range");
    layout[pos] = true;
    vacated[pos] = false;
}

// ---- the background ------------------------------------------------------------------------------------------------------------

constexpr float battleShadowDistance = 75, lobbyShadowDistance = 15;

static std::string SceneOf(const std::string& path) { return std::filesystem::path(path).stem().string(); }

static void DropScene(const std::string& path) {
    const auto scene = Scene::Find(SceneOf(path));
    if (!scene || !scene->loaded()) return;
    try {
        Base::AssetLoader::UnloadAssetBundle(path, false);
        UnloadSceneAsync(scene);
    } catch (const std::exception& error) {
        LogWarning(Format("{}|{}", error.what(), path));
    }
}

void BattleBackgroundLoader::Load() {
    REPLACEABLE(Load);
    if (scenePath.empty() || loadingState != LoadingState::Unloaded || !CanAskFor(scenePath)) return;
    loadingState = LoadingState::Loading;
    Base::AssetLoader::LoadLevelAsync(scenePath, "", true, [self = Ref(this), requested = scenePath] { self->Arrived(requested); });
}

void BattleBackgroundLoader::Arrived(const std::string& requested) {
    if (loadingState != LoadingState::Loading || requested != scenePath) return DropScene(requested);
    curActiveScene = Scene::Find(SceneOf(scenePath));
    failed = !curActiveScene;
    if (failed) return;
    sceneName = curActiveScene->name();
    Scene::active(curActiveScene);
    QualitySettings::shadowDistance = battleShadowDistance;
    loadingState = LoadingState::Loaded;
}

void BattleBackgroundLoader::Unload() {
    REPLACEABLE(Unload);
    loadingState = LoadingState::Unloaded;
    const auto scene = std::exchange(scenePath, "");  // also of one that still loads
    if (scene.empty() || sceneName.empty()) return;
    curActiveScene = Scene::Find(std::exchange(sceneName, ""));
    DropScene(scene);
    if (const auto lobby = Scene::Find("Lobby")) Scene::active(lobby);
    QualitySettings::shadowDistance = lobbyShadowDistance;
}

bool BattleBackgroundLoader::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return scenePath.empty() || loadingState == LoadingState::Loaded;
}
void BattleBackgroundLoader::CollectLoadingTask(LoadingTasks& taskList) {
    REPLACEABLE(CollectLoadingTask, taskList);
    if (player->backgroundDirectory) taskList.Add(this);
}
std::string BattleBackgroundLoader::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return path;
}

void BattleBackgroundLoader::SetGray(bool flag) {
    REPLACEABLE(SetGray, flag);
    if (gray) gray->SetSpriteRendererGrayEnable(flag);
    else LogWarning("没有找到置灰组件");
}
void BattleBackgroundLoader::SetColor(Color color) {
    REPLACEABLE(SetColor, color);
    if (renderer) renderer->color = color;
    else LogWarning("没有找到SpriteRenderer组件");
}

}
