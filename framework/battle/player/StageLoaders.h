#pragma once
#include "framework/battle/episodes/Episode.h"
#include "framework/battle/player/BattleLayout.h"

namespace engine {
class SpriteRenderer;
}
namespace Dravo::UI {
class ImageGray;
}

namespace Dravo::Battle {

// Fetches the stage from the pools and puts it below the player.
class BattleLayoutLoader : public LoadingTask {
public:
    Ref<BattlePlayer> player;
    std::string path;   // "auto": chosen when it loads
    int layoutID = -1;  // from 1: a boss's
    Ref<SceneObject> battle;
    LoadingState loadingState = LoadingState::Unloaded;
    Occupancy layout = Occupancy(LayoutPositions);
    static std::string RESOLVE_FMT;  // for scripts

    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    void CollectLoadingTask(LoadingTasks& taskList) override;
    std::string GetResourceName() override;
    void OccupiedPosition(int pos);
    void Vacate(int pos);

private:
    void Arrived(const Ref<SceneObject>& stage, const std::string& requested);
    void PlaceNodes(const Occupancy& occupied);
    Occupancy Present() const;

    Occupancy vacated = Occupancy(LayoutPositions);  // by the last wave
};

// Loads the scene behind the stage beside the present ones.
class BattleBackgroundLoader : public LoadingTask {
public:
    Ref<BattlePlayer> player;
    Ref<SceneObject> background;  // this and the next four are set by scripts
    std::string prePath;
    float Yoffset = 0;
    Ref<UI::ImageGray> gray;
    Ref<SpriteRenderer> renderer;
    LoadingState loadingState = LoadingState::Unloaded;
    std::string path, scenePath;
    Ref<Scene> curSaveScene, curActiveScene;
    std::string sceneName;

    void Load() override;
    void Unload() override;
    bool IsLoaded() override;
    bool HasFailed() override { return failed; }  // a scene's load always ends
    void CollectLoadingTask(LoadingTasks& taskList) override;
    std::string GetResourceName() override;
    void SetGray(bool flag);
    void SetColor(Color color);

private:
    void Arrived(const std::string& requested);
};

}
