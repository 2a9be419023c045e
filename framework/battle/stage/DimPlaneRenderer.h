#pragma once
#include "engine/draw/sprite.h"

namespace Dravo::Battle {
using namespace engine;

class BattlePlayer;

// On the plane.
class DimPlaneConfig : public Component {
public:
    Color initColor = Color::clear;
    float maxAlpha = 0.75f, minAlpha = 0;
    float fadeDuration = 0.2f;
    float deltaTime = 1 / 60.f;  // a fade counts frames, not seconds
};

// The one fade that there is.
struct DimPlaneInfo : std::enable_shared_from_this<DimPlaneInfo> {
    float costTime = 0, duration = 0.2f, deltaTime = 1 / 60.f;
    float targetAlpha = 0, orgAlpha = 0;
    RoutineHandle animationCoroutine;
    bool bEnabled = false;  // dimmed, or on the way there
    Ref<DimPlaneConfig> dimPlaneConfig;
};

// Darkens the stage with the player's child "DimPlane", and sorts the lit actors above it. Does nothing unless
// Config::EnableDimEffect is on.
class DimPlaneRenderer : public Component {
public:
    using Action = Callback<void()>;

    // An actor that can be lit.
    struct DimRendererInfo : std::enable_shared_from_this<DimRendererInfo> {
        uint32_t roleId = 0;
        Ref<SceneObject> rootObj;
        std::string dimSortingLayerName = "Default";  // while it is lit
        Ref<DimPlaneRenderer> dimPlaneRenderer;
        List<std::string> sortingLayerNameSet;  // each renderer's own
        List<Ref<Renderer>> renderers;
        bool isLight = false;

        void InitRendererData();
        void ResetSortingLayer(bool forceDim, const Ref<BattlePlayer>& player);
    };

    Ref<BattlePlayer> player;
    Ref<Renderer> dimPlaneRenderer;
    static SharedRef<DimPlaneInfo> dimPlaneInfo;
    Event<> animationCompleteAction;  // once, when the next fade ends
    std::map<Ref<SceneObject>, SharedRef<DimRendererInfo>> dimRendererSet;

    void SetBattlePlayer(const Ref<BattlePlayer>& battlePlayer);
    void AddDimObject(const SharedRef<DimRendererInfo>& info);
    void RemoveDimObject(const Ref<SceneObject>& obj);
    Ref<Renderer> GetDimPlaneRenderer();
    bool IsDim();
    bool IsFading();
    bool SetDimPlaneActive(bool bEnabled, bool bImmediately, const Action& fadeCallback);
    Routine UpdateDimPlane(Ref<SpriteRenderer> spriteRenderer);
    void ResetSortingLayer(bool foceDim);
    void AddAnimationCompleteAction(const Action& callback);
    void RemoveAnimationCompleteAction(const Action& callback);
    void Clear();

private:
    void Configure(const Ref<Renderer>& plane);
};

}
