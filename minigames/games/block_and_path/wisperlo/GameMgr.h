#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "minigames/games/block_and_path/wisperlo/Kit.h"
#include "minigames/kits/small/PooledSound.h"
#include "minigames/kits/starter/StaticPool.h"

namespace Wisperlo {

class GridCtrl;
class LevelView;
class StepCtrl;

class StaticPool : public starter::StaticPool<StaticPool> {};

enum Sounds { MatchSound, DropSound, WonSound, PressSound, CutSound, CutEndSound };
class SoundMgr : public kits::SoundMgr<SoundMgr> {
public:
    SoundMgr();

protected:
    float Volume(float asked) const override;
};

// The fog of one scenery.
struct FogInfo {
    std::string sceneFogColor = "#F69A6E";
    FogMode sceneFogMode = FogMode::Linear;
    float sceneFogStartDistance = 250, sceneFogEndDistance = 300;
};

// The tweens that end together.
struct TweenList : List<Tween> {
    void Kill() {
        for (auto& tween : std::exchange(static_cast<List<Tween>&>(*this), {})) tween.Kill();
    }
};

// Stands on the root: places a level's boards one behind the other, hands each its ring of corners, and runs the cuts.
class GameMgr : public SingletonMonoBehaviorNoDestroy<GameMgr> {
public:
    Ref<TextAsset> levelTextAsset;  // the table
    Ref<LevelView> levelView;
    float delayTime = 2;  // from the last cut to the result
    Ref<Camera> gameCamera, uiCamera;
    Ref<Template> uiPointPrefab, uiLinePrefab;        // a corner and an edge of the ring, on the sheet
    Ref<Template> scenePointPrefab, sceneLinePrefab;  // the same among the saws
    Ref<Template> sceneSawPrefab, stepLinePrefab;     // a blade; the outline on a board
    Ref<GridCtrl> gridCtrl;
    float ratio = 65;                    // half of this on the sheet is a unit among the saws
    List<Ref<Transform>> bornPointList;  // where the boards stand
    Color mainColor, emissionColor;      // a waiting board pulses towards them
    Ref<Material> commonMat;             // has the colours of a board that is being cut
    float changeTime = 2;                // of half a pulse
    float sawTime = 2;                   // of a cut
    float cameraMoveTime = 0.5f, cameraMoveValue = 20.5f;
    float insideMoveValue = 7.5f, insideMoveTime = 0.5f;  // the piece comes forward,
    float insideBigScale = 2, insideScaleTime = 0.5f;     // and grows
    Curve scaleLine{{{0, 0}, {1, 1}}};
    Ref<Template> winFxObj, disappearFxObj;
    List<FogInfo> fogInfoList;  // by scenery
    Ref<AudioSource> audioSource;
    List<Ref<StepCtrl>> rotStepCtrlList;  // hold the rings of boards that are turned, by their names

    List<Ref<StepCtrl>> m_stepCtrlList;  // the level's boards
    int m_index = 0;                     // the one that is played
    List<int> m_initIndexList;           // the player's ring: places on the grid, in order

    void Start() override;
    void OnDestroy() override;

    // ---- the level ----
    void SetInitStatus(Callback<void()> callback, bool isReset);  // builds it, then calls back
    void ResetGame();                                             // all but the boards
    void StopGame();
    void StopSuccess();  // a result that is on its way won't come
    void ResultSuccuss();
    void ResultFail();
    Ref<StepCtrl> GetTargetStepCtrl(const std::string& name) const;

    // ---- the ring ----
    void InitPoint();   // by chance
    void ResetPoint();  // that of the board before, with as many corners as this one wants
    bool CheckCanAddPoint(int checkIndex, int index1, int index2) const;  // it lies on the edge between the two

    // ---- the cut ----
    void AllPointFinish();
    void StartSaw();
    void EndSaw();
    void CheckFinish();
    void SetCurStepLine(int index, Vector3 pos);

protected:
    void Init() override;

private:
    Ref<StepCtrl> Board() const { return m_index < m_stepCtrlList.count() ? m_stepCtrlList[m_index] : nullptr; }
    Routine BornLevel();
    void Furnish(int scenery);
    void BornStep();
    void NextStep();
    void StartPuzzle();
    void ShowCameras(bool shown);
    void ResetInfo();
    void EndSoon(bool won);

    Callback<void()> m_callback;
    TweenList m_twList;
    Tween m_tweenDelay;     // to the result
    bool m_end = false;     // the result is decided
    bool m_isEnd = false;   // and must not be told
    bool m_isBorn = false;  // the boards stand
    List<std::string> m_stepNameList;
    std::map<std::string, Ref<Template>> m_prefabDic;    // the level's boards by their names
    std::map<std::string, Ref<SceneObject>> m_sceneDic;  // sceneries
    Vector3 m_cameraInitPos, m_sawInitPos;
    Ref<Skybox> m_skybox;
    Ref<SceneObject> m_winFx;
};

}
