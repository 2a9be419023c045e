#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "engine/ui/graphic.h"
#include "minigames/games/line_drawing/gollimar/Figures.h"
#include "minigames/games/line_drawing/gollimar/GollimarEnter.h"
#include "minigames/games/line_drawing/gollimar/RopeEdge.h"

namespace GollimarGame {

// Marks: the sheet on which the finger draws; the hint lines of a stage, drawn and moving.
class LineDraw : public Component {};
class PassLine : public Component {};
class PassLineAnimo : public Component {};

// Lifts the collider of the drawing sheet towards the camera, so that the line lies under the finger at the lasso's height.
class Ami : public Component {
public:
    Ref<SceneObject> Plane, Collider;  // what is seen, and what is touched
    float offsetY = 1;

    void Start() override;
};

// The level's caption and the countdown.
class GameUI : public Component {
public:
    Ref<SceneObject> buttonPlane, winPlane, losePlane;  // a level may do without them; the last two are never shown
    Ref<SceneObject> timePlane;
    Ref<Text> timeText, levleText;

    void Start() override;
    void TimeTextUpdate(int time);
    void GameStart();
    void GameEnd(bool IsWin);
};

// The referee: it turns a stroke into the lasso, and judges what that catches and touches.
class GameController : public Component {
public:
    static inline int levelId = 1;
    static inline Ref<SceneAss> sceneAssets;
    static inline Ref<Camera> gameCamera;

    Ref<SceneAss> sceneAss;
    Ref<Camera> mainCamera;
    Ref<RopeSolver> solver;  // above this object, so also above the stage
    PhysicsMaterial ropeCollisionMaterial;
    Ref<SceneObject> plane;  // the drawing sheet
    Ref<GameUI> gameUI;
    Ref<Material> ropeMaterial, lineMaterial;
    kits::ActionTable btnLables;

    Ref<SceneObject> passLine1, passLine2;
    Ref<StageView> stageView;

    // The stroke:
    Ref<LineRenderer> line;
    Vector3 nowPos;         // its last point on the screen
    List<Vector3> posList;  // the lasso's points, all at one height
    float restLength = 0;
    bool IsDown = false;
    bool isLindeRaycast = false;  // the next point must be in sight of the last one

    // The judgement:
    Ref<RopeEdge> ropeEdge;
    int time = 10;  // seconds left
    bool IsWin = true, IsFail = false;
    bool IsRun = false;            // the figures were sent running
    bool IsCollision = false;      // the lasso touches scenery
    bool simpleTrapIsHit = false;  // from now on it sets off traps

    static const SceneAssItem& Row() { return sceneAssets->item[levelId - 1]; }
    void Init(int levelId, const kits::ActionTable& btnLables, Ref<Template> stage);

    void Awake() override { gameCamera = mainCamera; }
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    void OnBeginDrag();
    void AddPosition(Vector3 position, bool isLe);  // isLe: the lasso leaves it out when it is close to the last one
    void OnEndDrag();
    void OnBeginDrag(Vector3 worldPosition);  // these three draw without a finger
    void OnMove(Vector3 worldPosition) { AddPosition(worldPosition, true); }
    void OnEndDrag(Vector3 worldPosition);
    static bool IsPointerOverGameObject();

    void OnCheck(Ref<RopeEdge> rope);
    void TimeTextUpdate();
    void OnOver();  // the lasso has closed
    void OnStop();  // it can't close any further
    void OnFail();
    void Run();
    void Hit() { simpleTrapIsHit = true; }
    void EnterNextGame() { ++levelId; }
    bool CheckWin() const;
    void RefreshGame() { LoadScene("Game"); }
    void BackGame() { LoadScene("InitScene"); }

private:
    RaycastHit UnderPointer() const;
    bool InSight(Vector3 position) const;
    void OnRopeContact(Ref<RopeSolver>, const List<RopeContact>& contacts);
};

void PlayCue(const std::string& name);

}
