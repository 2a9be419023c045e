#pragma once
#include "minigames/games/app_shell_a/torvenik/TorvenikEnter.h"
#include "minigames/kits/shell_a/Ghost.h"

// The figures that tune the game, and what stands around a level.
namespace TorvenikEnter {

class DatasInfo : public MonoSingleton<DatasInfo> {
public:
    static constexpr int AllButFigures = ~(1 << 13 | 1 << 14);  // figures, traps and shots are on layers 13 and 14
    int layerMask = AllButFigures;                              // what stops a slide or a patrol
    List<Color> colorList;                                      // of a gain that floats up: at first, and as it fades
    int basicAtk = 25, basicHp = 50, basicOffLine = 50;
    float addAtkNum = 0.2f, addHpNum = 0.5f, addOffLineNum = 0.18f, basicUp = 1.45f;  // how the upgrades and their cost grow
    uint64_t offLineTimeReward = 600;                                                 // seconds
    bool skillChoose = true;                                                          // a level begins with an offer of items
    float time = 0.7f, g = -30;                                                       // of a guard's jump
    float hitAndFlySpeed = 10;                                                        // of a guard that is knocked away
    int reviveSteps = 5;
    float rewardNum = 10;  // per cent of the next reward, for a win

    void TimeInfo();  // moves the daily sign-in on
    int OffLineIncome() const;
    void OnEnable() override { layerMask = AllButFigures; }
};

// Shakes the camera when a guard falls.
class CameraMove : public MonoSingleton<CameraMove> {
public:
    void Init(int num1, int num2);
    void CameraVibrations(int range, float time);
    void Update() override;

private:
    Vector3 _currentPosition;  // at rest
    int _shakeCount = -1;      // steps left
    float _shakeTime = 0;      // of the last step
    bool _isShake = false;
};

// A door of the level's exit. Its clip tells when it is open.
class OpenDoor : public Component {
public:
    Ref<Animation> anim;
    void Init() { anim->Play("DoorIdle"); }
    void OpenDoorIng() { anim->Play("DoorOpen"); }
    void Guang();
    void PlayLock_1() { PlaySound(SoundId::OpenDoor); }
};

struct DoorInfo {
    List<Ref<OpenDoor>> openDoorList;
};

// The ground's look: the colour behind it, its doors, and the lines that glow when they open.
class GroundInfo : public MonoSingleton<GroundInfo> {
public:
    List<DoorInfo> doorInfoList;
    int groundTpye = 0;
    Ref<ParticleSystem> glowLines;
    List<Color> cameraColor;
    List<Ref<SceneObject>> gardens;  // in each of them two levels are played

    void ShowGarden(int level);
    void Init(int look);
    void OpenDoor(bool init);
    void ShowHideGlowLines(bool show);
};

// Leaves images behind the sliding hero.
class Ghost : public shella::Ghost {
    bool Slides() const override;
};

// Leaves copies of all meshes of its object behind, which fade.
class Shadow : public Component {
public:
    float interval = 0.1f, lifeCycle = 2;
    float lastCombinedTime = 0;  // when it left the last ones
    List<Ref<MeshFilter>> meshFilters;
    List<Ref<SkinnedMeshRenderer>> skinedMeshRenderers;
    List<Ref<SceneObject>> objs;

    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    void Leave(const Renderer& original, Ref<Mesh> mesh, Vector3 scale);
    Routine Fade(Ref<Renderer> copy);
};

}
