#pragma once
#include "engine/ui/pointer.h"
#include "minigames/games/component_games/voremulvo/Structure.h"

namespace DezoroRevo::VoRemulvo {

class VoRemulvoFinishNode;
class VoRemulvoTrelmLevel;

class VoRemulvoInputMgr : public FingerMgr {};  // switched off, it lets nobody build

struct VoRemulvoNode {
    Ref<VoRemulvoPoint> startPoint, endPoint;
    Ref<VoRemulvoLine> line;
    Vector3 position;  // the bar's middle when it was made
};

// Builds the structure: by finger, and by itself at the finish and for the lightning prop.
class VoRemulvoPlayer : public TrelmMono {
public:
    Ref<SceneObject> point, line, pointInBox;  // templates
    Ref<Transform> pointPool;                  // holds the structure
    Ref<SceneObject> resultLine, flag;
    List<Ref<VoRemulvoPoint>> listPoint;
    List<Ref<VoRemulvoPoint>> listPoint1, listPoint2;  // near the finger; those that a release would join
    List<Ref<ShapeLine>> listShapesLine;               // the preview
    List<VoRemulvoNode> listNode;
    List<Ref<VoRemulvoLine>> listLine;
    List<Ref<SceneObject>> listPointUsable;  // the balls in the box
    int pointNum = 5, usablePointNum = 0;    // the supply at first, and now
    Ref<Transform> pointBox;
    float pointBoxOffset = 0;  // above the camera
    float BuildRange = 2.8f;
    bool isLongPress = false;
    Vector3 pedPosition, curPosition;  // the finger on the screen, and in the scene
    Ref<VoRemulvoPoint> highestPoint;
    Ref<VoRemulvoLine> highestLine;
    VoRemulvoNode highestNode;
    Ref<Camera> mainCamera;
    float CameraPosOffset = 2;
    bool isArrived = false;  // the finish was reached
    float clickCD = 0.2f;
    bool canClick = true;
    Ref<VoRemulvoTrelmLevel> curLevel;
    bool isAutoBuilding = false;
    Ref<VoRemulvoFinishNode> rfFinishNode;  // the one that was reached

    void InitNode();  // takes in what stands already
    void InitCamera();
    void InitPointBox();
    void AddPointToBox(int num);
    void CreatInitNode() {}
    void OnPointerDown();
    void OnPointerUp();
    void EndPress();  // places nothing
    void OnDrag(Vector2) {}
    List<Ref<VoRemulvoPoint>> GetClosetPoint(List<Ref<VoRemulvoPoint>> points, Vector3 position) const;
    VoRemulvoNode CreatNode(Ref<VoRemulvoPoint> startPoint, Ref<VoRemulvoPoint> endPoint);
    void UpdateLineRenderer(const List<Vector3>& startPoints, Vector3 endPoint);
    void HideLineRenderer();
    void UpDateHighestNode();
    void UpDateCameraPos();

    void FixNode(const VoRemulvoNode& node);
    void FixAllNode(float delayTime) { StartRoutine(FixLater(delayTime)); }
    void AutomaticBuild(Ref<VoRemulvoFinishNode> finishNode);  // spends what is left on a tower, and wins
    void AutomaticBuildProp(Ref<VoRemulvoPoint> point) { StartRoutine(BuildTruss(point)); }

    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    Vector3 InScene(Vector3 onScreen) const;
    void FindFinger();
    void LeaveUselessGuide();
    List<Ref<VoRemulvoPoint>> PointsNear(Vector3 position) const;
    Ref<VoRemulvoPoint> NewPoint(Vector3 position);
    VoRemulvoNode RigidNode(Ref<VoRemulvoPoint> startPoint, Ref<VoRemulvoPoint> endPoint);
    void NewBall(Vector2 push);
    void Place();
    Routine RefusePresses(float seconds);
    Routine FixLater(float delay);
    Routine DelayAutoBuild();
    void ShowResult();
    Routine BuildTruss(Ref<VoRemulvoPoint> finishNode);
    VoRemulvoNode Panel(const VoRemulvoNode& last, float side);
    Ref<VoRemulvoPointBox> Box() const { return pointBox->GetComponent<VoRemulvoPointBox>(); }
    Ref<VoRemulvoInputMgr> Input() const { return GetMgr<VoRemulvoInputMgr>(); }
};

// The finish: two points and a bar, high up. A bar to one of them wins.
class VoRemulvoFinishNode : public TrelmMono {
public:
    Ref<VoRemulvoPoint> startPoint, endPoint;
    Ref<VoRemulvoLine> line;
    Ref<VoRemulvoPlayer> player;
    bool isFinish = false;

    void SetFinish();
    void Start() override;
};

}
