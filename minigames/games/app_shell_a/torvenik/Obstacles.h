#pragma once
#include "minigames/games/app_shell_a/torvenik/Effects.h"

// What a level is built of besides guards. Directions are numbered as the hero's moves: −x, +x, +z, −z.
namespace TorvenikEnter {

inline constexpr Vector3 Directions[] = {{-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
inline Quaternion Facing(int direction) {
    constexpr float Yaw[] = {-90, 90, 0, 180};
    return Quaternion::Euler(0, Yaw[direction], 0);
}
int DirectionOfYaw(float yaw);  // −1 unless it is one of them

// Where one comes to stand who goes from a place until this was hit. None: it is neither an obstacle nor a boundary.
std::optional<Vector3> HaltBefore(const RaycastHit& hit, int direction, float desObst, Vector3 from, float height);

struct ObstaclesInfo {
    int obstaclesId = 0;  // its template
    float des = 1;        // how far before it one halts
};
// Stands for an obstacle in the level, and is never seen.
class NoShowObstacles : public Component {
public:
    ObstaclesInfo obstaclesInfo;
};

class Obstacles : public shella::Pooled_BehaviorUnit {
public:
    enum class ShuAnimName { Left, Right, Up, Down };
    static constexpr int Springy[] = {2, 8};  // kinds that give way when the hero halts at them
    ObstaclesInfo obstaclesInfo;
    Ref<Animator> shuAnim;

    bool Reacts() const { return std::ranges::find(Springy, obstaclesInfo.obstaclesId) != std::end(Springy); }
    void PlayHuaPanAnim(int moveDirection);

private:
    ShuAnimName shuAnimName = ShuAnimName::Left;
};

// On an obstacle's colliders: tells whoever hits them where to halt.
class ObstaclesBox : public Component {
public:
    Ref<Obstacles> obstacles;
    float desObst = 1;
    void OnEnable() override { StartRoutine(Take()); }

private:
    Routine Take();
};

class ObstaclesPool : public LevelPool<ObstaclesPool> {
public:
    Ref<SceneObject> CreateItem(int kind, Ref<Transform> placeholder, Ref<Transform> parent) { return MakeAt(kind, placeholder, parent); }
};

// ---- traps -----------------------------------------------------------------------------------------------------------------------

enum class ItemObsType { ItemObs0, ItemObs1, ItemObs2 };  // a spinner, spikes, a tile that turns the hero

struct ItemObs0 {
    bool moveBool = true;  // it shuttles between its place and endObj
    Ref<Transform> endObj;
    float moveSpeed = 5, rotateSpeed = 10;
    bool direction = true;  // about +y
};
struct ItemObs1 {
    bool upDownBool = false;                             // the spikes rise and sink
    float speed = 1, topStopTime = 0, downStopTime = 0;  // seconds
};
class ItemObsNoShow : public Component {
public:
    ItemObsType itemObsType{};
    ::TorvenikEnter::ItemObs0 itemObs0;
    ::TorvenikEnter::ItemObs1 itemObs1;
};

class ItemObs : public shella::Pooled_BehaviorUnit {
public:
    ItemObsType itemObsType{};
    ::TorvenikEnter::ItemObs0 itemObs0;
    ::TorvenikEnter::ItemObs1 itemObs1;
    Ref<Transform> moveObj, rotateObj;  // what shuttles or rises; what spins
    Ref<Collider> mCollider;            // the spikes'
    Vector3 endPoint;                   // where a tile sends the hero,
    int moveDirection = 0;              // and which way

    void Init();
    void Turn();  // the hero has touched the tile

protected:
    void OnUpdate() override;

private:
    enum class Spikes { Still, Up, Sinking, Down, Rising };
    void Spin();
    void RiseAndSink();
    bool MoveSpikes(Vector3 to);
    Routine FindWay();

    Vector3 item0Start, item0End;  // of the shuttle
    bool returns_ = false;
    Spikes spikes_ = Spikes::Still;
    int diciTime = 0;  // frames of the present wait
    Quaternion turnQu;
    Ref<Obstacles> obstacles;  // at the end of the tile's way, if it reacts
};

class ItemObsPool : public LevelPool<ItemObsPool> {
public:
    Ref<SceneObject> CreateItem(int kind, Ref<Transform> placeholder, Ref<Transform> parent) { return MakeAt(kind, placeholder, parent); }
};

// Changes an object's material in turn, for lamps that blink.
class ChangeColor : public Component {
public:
    bool changeBool = true;
    int changeTime = 30;  // frames
    List<Ref<Material>> MaterialList;
    Ref<Renderer> mesh;
    void OnEnable() override { goTime = index = 0; }
    void Update() override;

private:
    int goTime = 0, index = 0;
};

}
