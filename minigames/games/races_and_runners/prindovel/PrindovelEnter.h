#pragma once
#include "engine/draw/lighting.h"
#include "minigames/kits/small/Entries.h"

// Prindovel: a cat runs along a winding road in time with the music. It slashes boxes and dodges barriers; thirty boxes give it the
// storm that sweeps barriers aside.
namespace Prindovel {
using namespace engine;

// The engine's settings that the game has its own of.
struct RenderData {
    Ref<Material> skybox;
    Ref<Light> sun;
    Color subtractiveShadowColor;
    AmbientMode ambientMode{};
    Color ambientSkyColor;
    bool fog = false;
    Color fogColor;
    float fogDensity = 0;
    FogMode fogMode{};
    float haloStrength = 0, flareFadeSpeed = 0, flareStrength = 0;
    int reflectionMode = 0, reflectionResolution = 0, reflectionBounces = 0;
    float reflectionIntensity = 0;

    static RenderData GetDefault();  // as they are now
    static RenderData GetGameData();
    static void SetData(const RenderData& data);
};

// What the host opens. One template holds the game; its level manager has all levels.
class PrindovelEnter : public kits::LoggingEntry, public tq::Singleton<PrindovelEnter> {
public:
    bool manyFingers() const override { return true; }  // two don't steer
    bool windowOpen() const override;
    static inline float bgmVolume = 1;
    RenderData renderData;    // the host's
    int targetFrameRate = 0;  // the host's

    PrindovelEnter() { suspendTells = tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Success();

protected:
    void EndPlay() override;
    void TearDown() override;

private:
    void Build(Ref<Template> root);
    Routine LoadAssetBundles();
    void StartLevel();

    bool arrived_ = false;  // the asset that is waited for
    bool started_ = false;  // the level stands
};

class LevelEnter : public Component {
public:
    void Init(int /*levelId*/, const List<std::string>& /*buttons*/) {}
    void ResetCamera();
};

}
