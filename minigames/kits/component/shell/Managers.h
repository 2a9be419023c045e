#pragma once
#include "engine/device/haptics.h"
#include "minigames/host/base/LuaBase.h"
#include "minigames/kits/component/TrelmGame.h"

namespace engine {
class AudioClip;
class AudioSource;
class Canvas;
class ParticleSystem;
class Texture;
struct PointerEvent;
}

// The small managers and components of the shell.
namespace trelm {

// Named sounds on pooled sources. Silent until the game has started, and for ever without a `prefab`.
class SfxMgr : public TrelmMonoSingleton {
public:
    using Clips = UDictionary<std::string, Ref<AudioClip>>;
    Ref<AudioSource> prefab;
    Clips dict;

    Ref<AudioSource> PlaySfx(const std::string& soundName) { return Play(dict, soundName, true); }  // loops until BackSfx
    Ref<AudioSource> PlaySfxForAWhile(const std::string& soundName, float duration, float pitch = 1);
    void BackSfx(Ref<AudioSource> audio);
    void Start() override;

protected:
    virtual Ref<AudioSource> TakeSource();
    Ref<AudioSource> Play(const Clips& clips, const std::string& soundName, bool loop);
    bool isInited = false;

private:
    float lastTime = 0;  // of a timed sound
};

// Effects from the pools of their names.
class VfxMgr : public TrelmMonoSingleton {
public:
    Ref<ParticleSystem> PlayVfxForAWhile(const std::string& vfxName, float duration, Vector3 pos, Quaternion qua = {},
                                         std::optional<Vector3> scaler = {});

protected:
    Ref<SceneObject> Play(const std::string& vfxName, float duration, Vector3 pos, Quaternion qua, Ref<Transform> parent);

private:
    std::map<int, Vector3> ownScales_;  // of the effects, by their ids
};

// Gives a pooled object back after so long, unless that was done before, or the owner is switched off.
void ReturnLater(TrelmMono& owner, Ref<SceneObject> pooled, float seconds);

using HapticType = HapticPreset;

// Haptics, unless they are switched off or the frame rate is low.
class VibrationMgr : public TrelmMonoSingleton {
public:
    bool log = true;
    float minFps = 35;
    bool isOn = true;

    void PlayEmphasis(float strengh, float frequency);
    void PlayConstant(float strengh, float frequency, float duration);
    void PlayPreset(HapticType presetType);

private:
    bool Allowed() const;
    float lastVibTime = 0;
};
void PlayPreset(const TrelmMono& caller, HapticType presetType);  // through the game's manager, where it has one

// A tap in "gamePre" begins the run.
class InputMgr : public TrelmMonoSingleton {
public:
    Ref<Camera> cam;

    void ClickScreen(Vector2 screenPosition);
    void OnBgPointerClick(std::shared_ptr<PointerEvent>) {}
    void Start() override;
    void Update() override;
};

// On a sheet over the screen: passes the finger on. Of several it is the one that came down last, until that is lifted.
class FingerMgr : public TrelmMonoSingleton {
public:
    Event<Vector2> onDrag;  // in parts of the screen
    Event<> onPointerDown, onPointerUp;
    std::shared_ptr<PointerEvent> ped;  // while a finger is down

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void Lift();

private:
    std::vector<std::shared_ptr<PointerEvent>> down_;
};

// Gives the hub its cameras.
class CameraMgr : public TrelmMonoSingleton {
public:
    Ref<Camera> mainCam, uiCam;
    Vector3 initPos, targetPos;  // where the main camera began, and where it goes

    void Awake() override;
};

// The game's canvases, and the camera that they are seen through.
class UIMgr : public TrelmMonoSingleton {
public:
    Ref<Canvas> worldCanvas, worldCanvasOverlay, screenCanvas, overlayCanvas;
    Ref<Transform> worldCanvasUI3DParent, screenCanvasParent;

    void Start() override;

protected:
    virtual Ref<Camera> canvasCamera() const { return hub()->mainCam(); }
};

// Loads through a function of the host; until it is given one, as the game itself.
class TrelmLoadMgr : public TrelmMonoSingleton {
public:
    using Text = const std::string&;
    using Handler = Callback<void(Ref<Object>)>;
    Callback<void(std::string path, std::string referName, Handler handler)> loadFunc = [](std::string path, std::string, Handler handler) {
        tq::MiniGameBase::LoadMgr::Instance()->LoadAsset(path, handler);
    };

    void Create(decltype(loadFunc) f) { loadFunc = std::move(f); }
    void LoadAsset(Text path, Text referName, Handler handler) { loadFunc(path, referName, handler); }
    void LoadPrefab(Text path, Text referName, Callback<void(Ref<SceneObject>)> handler);  // hands over an instance
    void LoadTexture2D(Text path, Text referName, Callback<void(Ref<Texture>)> handler);
    void LoadText(Text path, Text referName, Callback<void(std::optional<std::string>)> handler);
    void TestLoader(Text, Text, Handler) {}

private:
    tq::MiniGameBase::LoadMgr Under(Text referName) const;  // the host's way to load, with this name in each request
};

// A game's names and folders. Play reads only `savePath`. What is left empty gets the copy's default.
class TrelmGamePath : public DataAsset {
public:
    std::string gameName, gamePath, artPath, dataPath, luaPath, matPath, otherPath, prefabPath, scriptPath, shaderPath;
    std::string PoolReferSo, savePath, FolderPath, AssetBundlePrefix, ShadowHidden, ShadowUI;

    void OnLoad() override;
};

class TrelmLevel : public TrelmMono {
public:
    std::string levelPrefix;
    int levelIndex = 0;
};

// Makes levels from their templates, which may stand in the scene.
template<class Level> class LevelMgr : public TrelmMonoSingleton {
public:
    UDictionary<int, Ref<Level>> levelParts;
    Ref<Level> curLevelPrefab, curLevel;

    void UpdatePrefab() {}
    void GetLevels() {}
    void Start() override {
        if (curLevelPrefab) curLevelPrefab->object->SetActive(false);
    }
    void OnDestroy() override {
        TrelmMonoSingleton::OnDestroy();
        if (curLevel) Destroy(curLevel->object);
    }

protected:
    Routine Make() {
        curLevel = Instantiate(curLevelPrefab, hub()->transform);
        curLevel->object->SetActive(true);
        co_await NextFrame();
    }
};

// Swings its object's scale and place to and fro.
class CSceneObjectPingPong : public TrelmMono {
public:
    float time = 1;  // of one way
    bool ScaleOnOff = false, XScaleOnOff = false, YScaleOnOff = false, ZScaleOnOff = false, PositionOnOff = false;
    float ScaleStartTime = 0, PositionStartTime = 0;  // delays
    Ref<SceneObject> startPos, endPos;

    void Start() override;
    void Update() override;

protected:
    virtual float Clock(float startTime) const { return Time::gameTime() + startTime; }
    void ApplyScale(float phase);
    bool isScaleStart = false, isPositionStart = false;

private:
    static Routine SetLater(bool& flag, float seconds);
    Vector3 startScale;
};

class CSceneObjectRotate : public TrelmMono {
public:
    float m_fXRotateSpeed = 0, m_fYRotateSpeed = 0, m_fZRotateSpeed = 0;  // degrees a second

    void Update() override { transform->Rotate(Vector3(m_fXRotateSpeed, m_fYRotateSpeed, m_fZRotateSpeed) * Time::frameTime()); }
};

}
