#pragma once
#include "engine/animation/director.h"
#include "framework/battle/stage/BattleComponentHub.h"

namespace engine {
class Camera;
class CanvasGroup;
class RawImage;
}
namespace Dravo::UI {
class PrefabAssets;
class SpriteAssets;
}

namespace Dravo::Battle {

struct SkillNameInfo;

// The scene in which skills play that are too large for the stage. Scripts supply its two methods.
class BattleOutsideScene : public Component {
public:
    using LoadedCallback = Callback<void(Ref<TimelineDirector>, Ref<Camera>)>;

    static Ref<BattleOutsideScene> instance;
    Ref<Camera> m_camera;
    float loadStartTime = 0;
    Ref<SceneObject> targetObject;
    std::string resPath;

    void Awake() override;
    void LoadSkill(const std::string& res, const LoadedCallback& callback);
    void SetInfo(const Ref<SceneObject>& obj, const LoadedCallback& callback);
};

// Shows that scene's picture over the battle, and fades it out as its timeline ends.
class BattleOutsideSkillManager : public BattleComponent {
public:
    using ResLoadedCallback = Callback<void(Ref<TimelineAsset>)>;
    enum class PlayState { loading, playing, exiting, unloaded };
    enum class PixelFormat { None, RGBA8, RGBA16F };

    Ref<RawImage> image;
    Ref<TimelineDirector> director;
    ResLoadedCallback callback;
    Ref<RenderTexture> _sceneTexture;
    float alphaSmooth = 10;
    Ref<CanvasGroup> _canvasGroup;
    // Stored only: the layer's pictures have one format.
    PixelFormat RTFormat = PixelFormat::RGBA8, graphicsFormat = PixelFormat::RGBA16F, stencilFormat = PixelFormat::None;
    PlayState state = PlayState::loading;
    Color targetColor;
    float pretemp = 0.7f;  // the scripts' own, like the next three and alphaSmooth
    uint32_t skillEditorCaster = 100;
    Ref<UI::SpriteAssets> backgrounds;
    Ref<UI::PrefabAssets> skillNamePrefabs;
    static std::map<uint32_t, std::shared_ptr<SkillNameInfo>> skillInfoCache;  // by caster

    void Clear() override;
    void TryLoadSkill(const std::string& path, const ResLoadedCallback& func);
    void TryLoadSkill(const Ref<SceneObject>& obj, const ResLoadedCallback& func);
    void LoadComplite(Ref<TimelineDirector> dir, Ref<Camera> cam);
    void BegainPlay();
    bool IsPlaying();
    static void SetSkillInfoData(uint32_t casterID, const std::string& name, const List<Color>& keyColor, const std::string& imageName);

    // Supplied by scripts.
    void StopPlay();
    void ShowSkillInfo(uint32_t casterID, const std::string& objectName);
    void RemoveSkillInfoData(uint32_t casterID);

private:
    void EndFade();
    bool MakeTexture();  // false: it had one
    Routine Fade();

    Ref<Camera> camera_;  // the outside scene's
};

}
