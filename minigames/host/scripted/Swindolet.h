#pragma once
#include "engine/draw/material.h"
#include "engine/ui/canvas.h"

// The native components of a game that scripts run: arrows at the screen's edge, a ground check, themes.
namespace tq::Swindolet {
using namespace engine;

struct PoolTool {
    using Item = Callback<void(Ref<Transform> child, int index)>;
    // Shows exactly so many children of the container, copies of the template or of its first child.
    static void TransformChildLoop(Ref<Transform> container, int count, Item callback, Ref<SceneObject> itemTemplet);
    template<class T> static void TransformChildLoop(Ref<Transform> container, const List<T>& items, const std::function<void(Ref<Transform>, const T&, int)>& callback,
                                                     Ref<SceneObject> itemTemplet) {
        TransformChildLoop(container, items.count(), [&](Ref<Transform> child, int i) { if (callback) callback(child, items[i], i); }, itemTemplet);
    }
    static void Reset(Ref<Transform> t);
    static void EnumAllChild(Ref<Transform> node, bool isOneLevel, Callback<void(Ref<Transform>)> callback);       // from the last
    static void EnumAllChild2(Ref<Transform> node, bool isOneLevel, Callback<void(Ref<Transform>)> callback);      // from the first; below from the last
    static Ref<Transform> GetRandomChild(Ref<Transform> node);
};

class VisibleOrInvisible : public Component {
public:
    bool isVisible = false;                        // some camera sees the renderer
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
    void UpdateArrows();

private:
    static constexpr float updateDuration = 0.04f, angleOffset = 180;
    static constexpr int angleStep = 20;
    Routine KeepUpdating();
    float EdgeDistance(float angle) const;
    Ref<SceneObject> m_Player;
    float upLength = 0, downLength = 0, hLength = 0;
    Vector3 cameraSeeDir;
};

class CheckOnGround : public Component {
public:
    bool isOnGround = true;                        // false from the third check without ground
    bool isEmeny = true;
    bool trackingPlayer = false;                   // an enemy is only checked while this is set

    void Start() override { trackingPlayer = false; }
    void Update() override;

private:
    void Check();
    int sp = 0, notOnGroundTime = 0;
};

struct ModelTypeTexture { Ref<Texture> textureRoof, textureWall, textureRoofBg, textureWallBg; };
class ChangeMaTexture : public Component {
public:
    Ref<Material> m_Roof_ma, m_Wall_ma, m_Roof_bg_ma, m_Wall__bg_Ma;       // shared: all objects change at once
    List<ModelTypeTexture> modelTexDic;
    void ChangeTextures(int index);
};

enum class EnemyType { Red, Gold, Pink, Purple, White };
class EnemyRangePart : public Component {
public:
    EnemyType enemyType = EnemyType::Red;
    int waveTime = 1;
    bool CanMove = true;
};

}
