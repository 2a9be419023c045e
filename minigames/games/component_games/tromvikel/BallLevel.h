#pragma once
#include "engine/draw/assets/material.h"
#include "minigames/games/component_games/tromvikel/Snapshot.h"

namespace engine {
class SplinePath;
}

// The road: pieces laid end to end, from the start to the panels that a ball sinks into.
namespace DezoroRevo::Tromvikel {

class EndFragmentLevelObject;
class PlayerBall;

// The look of each step, from 2 to 2048.
class TromvikelCofig : public DataAsset {
public:
    std::string addSfx, reduceSfx, destroySfx;
    List<Ref<Material>> numMaterials, ballMaterials;  // of the number; of the ball, but for the last step
    List<Color> AmbientColors, Colors;
    List<float> AddSizeList;  // how much larger a ball is
    List<Ref<Texture>> rampTextures;
};

// A part of the road with its balls and traps.
class TromvikLevelFragment : public Level::TrelmLevelObject {
public:
    Ref<Transform> startPos, EndPos, ballParent;
    int magnification = 0;  // steps that its balls are raised by

    virtual void SetRoadPos(Vector3 point);  // its start comes to lie there
    float length() const { return startPos && EndPos ? Vector3::Distance(startPos->position(), EndPos->position()) : 0; }
};

// The finish: a row of panels, one for each number.
class EndFragmentLevelObject : public TromvikLevelFragment {
public:
    List<Ref<SceneObject>> panleList;
    Ref<TromvikelCofig> config;

    Vector3 starJumpPos() const { return transform->Find("StartJumpPos")->position(); }
    Vector3 GetJumpDownPos(int index) const;
    void GetPanleToColor();
    void SetRoadPos(Vector3 point) override;
};

// Above a panel: stops the ball that has its number.
class EndGoObject : public Component {
public:
    Ref<Collider> _collider;
    int index = 0;
    bool isJump = false;  // it has stopped one

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

class TromvikFragmentGroup : public Level::TrelmLevelGroup {
public:
    Ref<Transform> startPos;
    Ref<TromvikLevelFragment> startGo;
    Ref<EndFragmentLevelObject> EndGo;

    void Combination();
};

// Where the camera and the ball start.
class BallLevel_Cam : public Component {
public:
    Ref<Camera> cam;
};

class BallLevel : public Level::TrelmLevel {
public:
    int levelIndex = 0;
    std::string mapJson;
    Ref<Level::TrelmLevel> trelmLevel;
    Ref<Transform> startPos;
    Ref<BallLevel_Cam> set_Cam;
    Ref<SceneObject> PlayerPrefab;
    bool isRunning = false;
    Ref<TromvikFragmentGroup> FragmentGroup;
    UDictionary<int, Ref<TromvikLevelFragment>> Fragments;  // what the table calls by these numbers
    List<Ref<TromvikLevelFragment>> currentFragments;
    Ref<PlayerBall> currentPlayerBall;

    void Init(int levelIndex);
    void GenPlayerBall();
    void StartRun();
    void OnToData() {}
    std::string levelGuid() const { return trelmLevel ? trelmLevel->levelGuid : ""; }
};

class TromvikelLevelMgr : public TrelmMonoSingleton {
public:
    Ref<BallLevel> curLevelPrefab, curLevel;
    int currentLevelIndex = 0;

    void LoadLevel(int index);
    void GenLevel(int index);  // builds the loaded level again
    void StartGame() { curLevel->GenPlayerBall(); }
    void StartRun() { curLevel->StartRun(); }
    void OnDestroy() override;

private:
    void Build(int index, Ref<Transform> parent);
};

// ---- pieces whose measures are set in templates ------------------------------------------------------------------------------------

class BaseRoadLevelObject : public Level::TrelmLevelObject {
public:
    Ref<Transform> startPos, EndPos;

    virtual void SetRoadPos(Vector3, bool /*isStart*/) {}
    float length() const { return startPos && EndPos ? Vector3::Distance(startPos->position(), EndPos->position()) : 0; }
};

// Marks where such pieces begin.
class TromvikelRoadLevelGroup : public Level::TrelmLevelGroup {
public:
    Ref<Transform> startPos;
};

// A beam between posts.
class BalanceRoadLevelObject : public BaseRoadLevelObject {
public:
    float xOffset = 0;
    List<Ref<Transform>> cylindeies;
    List<Vector3> defaultPos;  // of each post

    void SetRoadPos(Vector3 point, bool isStart) override;
};

// A frame around a hole.
class TrapRoadLevelObject : public BaseRoadLevelObject {
public:
    List<Ref<Transform>> lengthCubes, widthCubes;
    Vector2 defaultSize, size;
};

// A road along a curve.
class SplineRoadLevelObject : public BaseRoadLevelObject {
public:
    Ref<SplinePath> computer;
    Ref<Transform> firstPos, lastPos;
    bool isGen = false;
};

}
