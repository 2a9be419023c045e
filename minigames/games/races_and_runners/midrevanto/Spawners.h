#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/midrevanto/LevelData.h"
#include "minigames/games/races_and_runners/midrevanto/Units.h"

// What stands on the track. Each manager makes its things shortly before the hero comes, each once a level, and names them after
// their index in the level's lists.
namespace MiDrevanto {

enum PropType { BounceBoard, LeftBoard, RightBoard, CrushPower, ShieldPower, SaberPower, LightningPower };

// A board that throws the hero up or onto a wall, or a power-up.
class Prop : public BaseUnit {
public:
    void Init(int type, float during) {
        mType(type);
        mIncreasedValue(during);
    }
};

class PropManager : public Component, public PropData {
public:
    Ref<Transform> originalBoardA, originalBoardB, originalProp, originLightSaber, originLightning, recycledNodesRoot;
    ObjectPool poolBoardA, poolBoardB, poolProp, poolLightSaber, poolLightning;
    List<Ref<Mesh>> mdlList;  // of the crush and the shield
    List<int> generatedPropIdList;

    void Awake() override;
    void Update() override;
    void Init() { ClearAll(); }
    void ClearAll();
    void GenProp(int type, Vector3 pos, float during, Vector3 eulerAngles, int idx, bool editMode);
    void Recycle(Ref<Prop> prop);

private:
    ObjectPool* PoolOf(int type);
};

enum ObstacleType { Block0, SlidingBlock, Wheel, SlidingWheel, Pillar, SlidingPillar };

// Costs the hero ten levels, once. Some slide across the track, some spin.
class Obstacle : public BaseUnit {
public:
    bool _enable = false;
    int dir = 0;  // 1 while it slides to the right

    bool enable() const { return _enable; }
    void enable(bool v) { _enable = v; }
    void Init(int type);
    void Update() override;
};

class ObstacleManager : public Component, public ObstacleData {
public:
    Ref<Transform> original, recycledNodesRoot;
    ObjectPool pool;
    List<Ref<Mesh>> mdlList;  // a block, a wheel, a pillar
    List<int> generatedObstacleIdList, recycledObstacleIdList;
    Vector3 colliderSize, obstacleAngle;  // of the last one

    void Awake() override;
    void Update() override;
    void Init() { ClearAll(); }
    void ClearAll();
    void GenObstacle(int type, Vector3 pos, int idx, bool editMode);
    void Recycle(Ref<Transform> obstacle) { pool.Put(obstacle, recycledNodesRoot); }
};

class MonsterManager : public Component, public MonsterData {
public:
    Ref<Transform> originalSmall, originalMiddle, recycledNodesRoot;
    ObjectPool poolSmall, poolMiddle;
    List<int> generatedMonsterIdList, recycledMonsterIdList;

    void Awake() override;
    void Update() override;
    void Init() { ClearAll(); }
    void ClearAll();
    void GenMonster(int lv, int increasedNum, int type, Vector3 pos, int idx, bool editMode);
    void MonsterDie(Ref<Monster> monster, float diffX);
    void Recycle(Ref<Monster> monster);
};

// The boss of each scene, of whom one is shown, and what flies about in the fight.
class BossManager : public Component {
public:
    List<Ref<SceneObject>> bosses;
    Ref<Transform> originHurtTxt, recycledNodesRoot;
    ObjectPool poolHurtTxt;
    Ref<ParticleSystem> leftEffect, rightEffect, hitEffect;

    void Awake() override { ClearAll(); }
    void Init() { ClearAll(); }
    void ClearAll();
    void setBoss(int idx);
    void showHurtTxt(int value);
    void recycleHurtTxt(Ref<HurtTxt> txt) { poolHurtTxt.Put(txt->transform, recycledNodesRoot); }
    void PlayHitEffect() {
        hitEffect->Stop();  // or the last one goes on
        hitEffect->Play();
    }
    void PlayEffect();
};

}
