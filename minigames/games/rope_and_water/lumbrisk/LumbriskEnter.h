#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "minigames/games/rope_and_water/lumbrisk/Kit.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/PooledSound.h"
#include "minigames/kits/starter/StaticPool.h"

// Draw ropes that lead balls, stage by stage, down into a bucket.
namespace Lumbrisk {

class LevelView;

class LumbriskEnter : public kits::LoggingEntry, public tq::Singleton<LumbriskEnter> {
public:
    static inline std::string lang;  // stands before a level's number
    static inline float effectVolume = 1;
    std::string _lang;  // what it becomes with the next level; the host sets it

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the same stage again, or the whole level once that has ended; from the templates that are there
    void Success() { Report(true, "Success"); }
};

class StaticPool : public starter::StaticPool<StaticPool> {};

// Ball sounds go by the ball's size: HitSound is the smallest one's.
enum Sounds { SqueezeSound, BurstSound, BucketSound, WonSound, LostSound, HitSound, FanSound = 8, BurnSound };
class SoundMgr : public kits::SoundMgr<SoundMgr> {
    float Volume(float) const override { return LumbriskEnter::effectVolume; }
};

// The two colours of the burst of a ball that pops.
struct PunctureColor {
    Color centerColor, outColor;
};

// Stands on the root: builds the level by its row of the table, and holds what its pieces share.
class GameMgr : public SingletonMonoBehaviorNoDestroy<GameMgr, kits::BallLevels> {
public:
    Ref<LevelView> levelView;
    Ref<Camera> mainCamera;
    float cameraInitPosY = 150;                                 // at the first stage
    float inContainerRadius = 0.4f, outContainerRadius = 0.5f;  // of a ball's collider: in a cup they lie closer
    List<PunctureColor> punctureColorList;                      // by the balls' colours
    Vector2 uvScale{1, 0.4f};                                   // of all ropes
    float thicknessScale = 0.3f;                                // their radius
    Ref<Material> lineMat;                                      // of a line over forbidden ground

    // How far the player had come before a restart.
    int ballNum = 0, levelIndex = 0;
    bool isSoftSuccess = false;
    bool isAgain = false;  // the level has ended: it begins with its first stage

    void Start() override { SetInitStatus(); }
    void SetInitStatus();
    void PlaceCamera(float height);

protected:
    void Init() override { StaticPool::Register<LevelStatic>(levelTextAsset); }
    void LoadLevel(const std::string& name, std::function<void(Ref<Template>)> f) override;
    void OnBorn() override { InitSceneData(); }

private:
    void InitSceneData();

    bool m_isReset = false;  // the level is built anew
};

// Fits the camera to screens that are taller than 16:9, so that they show the same width.
class CamAdjust : public SingletonMonoBehavior<CamAdjust> {
public:
    float scale = 1;  // how much more it sees

    void Start() override { UpdateCameraVision(); }
    void UpdateCameraVision();
};

}
