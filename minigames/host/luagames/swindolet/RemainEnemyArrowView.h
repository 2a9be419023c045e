#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"

namespace tq::Swindolet {
using namespace engine;

class VisibleOrInvisible : public Component {
public:
    bool isVisible = false;  // some camera sees the renderer
    void OnBecameVisible() override { isVisible = true; }
    void OnBecameInvisible() override { isVisible = false; }
};

class EnemyData : public Component {
public:
    Ref<VisibleOrInvisible> mVisibleOrInvisible;
    bool isVisible() const { return mVisibleOrInvisible->isVisible; }
};

// Points from the edge of the screen to the enemies that no camera sees, one arrow for each 20 degrees.
class RemainEnemyArrowView : public Component {
public:
    bool isStartShowArrow = false;
    Ref<RectTransform> tipContent;
    Ref<SceneObject> arrowTmp;
    Ref<Transform> arrowParent;
    Ref<Camera> myCamera;

    void Awake() override;
    void Start() override;

private:
    static constexpr float updateDuration = 0.04f, angleOffset = 180;
    static constexpr int angleStep = 20;

    Routine KeepUpdating();
    void UpdateArrows();
    float EdgeDistance(float angle) const;

    Ref<SceneObject> m_Player;
    float upLength = 0, downLength = 0, hLength = 0;
    Vector3 cameraSeeDir;
};

}
