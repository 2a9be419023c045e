#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiEnter.h"

// The screen, the camera's shake, and the sounds.
namespace Solvanti {

constexpr int DoneMarker = 0, CurrentMarker = 1;  // in `sprites`
void Pulse(Ref<Transform> hint);

// The level's number, a marker for each stage, the hints, and the area that takes the finger.
class SolvantiUIManager : public kits::WithIns<SolvantiUIManager> {
public:
    float PosOffset = 0, PosStart = 0;  // between markers; the x of the first of three
    List<Ref<RectTransform>> ColorPos;  // the markers,
    List<Ref<Image>> UIPos;             // and their pictures
    List<Ref<Sprite>> sprites;
    Ref<Text> LevelText, LevelNum, CourseText, Course05Text;
    Ref<Image> HandImg, BKimg;  // the second: the drag area

    void Awake() override;
    void Start() override;
    void ShowUI();
    void HideAllUI();
    void InitUI(int stages);
    void SetUI(int uiIndext, int spriteIndex) { UIPos[uiIndext]->sprite(sprites[spriteIndex]); }
    bool IsClickObj(Vector2 position) const;
};
inline Ref<SolvantiUIManager> Hud() { return SolvantiUIManager::Ins(); }

// Shakes the picture from the moment it is enabled, then disables itself.
class SolvantiCamera : public Component {
public:
    float shakeLevel = 3, setShakeTime = 0.5f, shakeFps = 45;
    float shakeTime = 0, frameTime = 0;  // seconds left; since the last jolt
    Ref<Camera> selfCamera;

    void Awake() override;
    void OnEnable() override {
        shakeTime = setShakeTime;
        frameTime = 0.03f;
    }
    void Update() override;
    void OnDisable() override;
};

// Once the level has ended, only its result is heard.
class SolvantiMusicManager : public kits::WithIns<SolvantiMusicManager> {
public:
    Ref<AudioSource> BgmAudioSource, CarAudioSource, OtherAudioSource;
    Ref<AudioClip> DriftSE, CrashSE, PassSE, PZhuangSE, LoseSE, WinSE;  // Pass: parked; PZhuang: an obstacle

    void Start() override;
    void PlaySE(Ref<AudioSource> source, Ref<AudioClip> clip);
    void NowPlaySE(Ref<AudioSource> source, Ref<AudioClip> clip);
    void PlayOneShotSE(Ref<AudioSource> source, Ref<AudioClip> clip);
    void PlayCrash() { PlayOneShotSE(OtherAudioSource, CrashSE); }
    void PlayObstacle() { PlayOneShotSE(OtherAudioSource, PZhuangSE); }
    void PlayPass() { PlayOneShotSE(OtherAudioSource, PassSE); }
    void PlayDriftSE();
    void StopDriftSE();
};
inline Ref<SolvantiMusicManager> Sounds() { return SolvantiMusicManager::Ins(); }

}
