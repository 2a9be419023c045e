#pragma once
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// What stands beside the road and seems to have no end.
namespace ZelvorinEnter {

// Leaps ahead whenever the hero has run so far past it.
class SceneryItem : public Component {
public:
    float sceneryLength = 3000;

    void InitData();
    void Awake() override { startPos = transform->position(); }
    void Start() override { InitData(); }
    void Update() override;

private:
    Vector3 startPos;
    float offsetLength = 0;  // the hero's lead at the start
};

class SceneryCtrl : public WithInstance<SceneryCtrl> {
public:
    List<Ref<SceneryItem>> itemList;
    void ResetSceneryItemData();
};

// A plane below, and a fog at its height, that follow the hero up and down.
class SceneBackGround : public Component {
public:
    Ref<Transform> planeTrans;
    Ref<Material> sceneFogMat;
    float heightFogStart = -47.5f, heightFogEnd = 47.5f, smoothes = 0.2f;

    void Start() override;
    void Update() override;

private:
    float velcityY = 0;
};

// Large tiles, of which the last is carried to the front.
class BgPlaneControl : public WithInstance<BgPlaneControl> {
public:
    List<Ref<Transform>> mapList;
    float mapStep = 4800;
    int currentId = 0;

    void InitData();
    void SetMapPosition(int id);
    void Update() override;
};

// A band that runs past a standing hero.
class ScenerySys : public WithInstance<ScenerySys> {
public:
    bool isMove = false;
    Ref<Transform> parentTrans, scenery_d_trans;  // the second sinks with the band
    float maxLength = 1300, secenryMoveSpeed = 100;
    List<Ref<Transform>> sceneryList;
    int sceneryNumber = 3;

    void CreateScenery();
    void StarMoveOnStartGameClick();
    void StopMoveOnResultContinueClick() { isMove = false; }
    void RevertScenery();
    void SceneryChangeAni(float roadPos_Y, float duration) { StartRoutine(SinkAndRise(roadPos_Y, duration)); }
    void Start() override;
    void Update() override;

private:
    Routine SinkAndRise(float depth, float seconds);
    Routine Approach(Vector3 band, Vector3 rest, float seconds, float depth);

    float curMoveLength = 0;
    int moveId = 0;
    Vector3 scenery_d_pos1;
};

// Three groups of parts that can be given another material each.
class Scenery : public Component {
public:
    Ref<Transform> root_01, root_02, root_03;
    List<Ref<Renderer>> listMeshRenderer_01, listMeshRenderer_02, listMeshRenderer_03;

    void InitListMeshRenderer();
    void ReplaceMaterial(Ref<Material> first, Ref<Material> second, Ref<Material> third);
};

// Lists scenery. Nothing asks it.
class SceneryRoot : public Component {
public:
    List<Ref<SceneObject>> listScenery;
};

// Lets every so many-th child bob up and down.
class SceneryAddMove : public Component {
public:
    int stepN = 5;
    void Start() override;
};
class SceneBoxMove : public Component {
public:
    float totalTime = 1;  // seconds each way
    void Start() override;
    void Update() override;

private:
    float moveDistance = 0, curTime = 0;  // the first a second
    bool isReturn = false;                // upwards
};

}
