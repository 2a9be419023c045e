#pragma once
#include "minigames/games/races_and_runners/keltavo3d/PlayerController.h"

// What stands on the track. Boxes and coloured ropes are records, and built from shared templates when a level begins.
namespace Keltavo3D {

enum class ColorType { yellow, Purple, Blue };
enum class PositonType { None, Left, Right, Center };  // the part of the track that a rope bars

struct RopeBoxData {
    int boxType = 0;  // how many ropes hold it
    Vector3 Scale{1, 1, 1}, Postion;
    Quaternion Rotation;
    Ref<SceneObject> Parent;
};
struct RopeAData {
    Vector3 Scale{1, 1, 1}, Postion;
    Quaternion Rotation;
    Ref<SceneObject> Parent;
    Keltavo3D::ColorType ColorType{};
    Keltavo3D::PositonType PositonType{};
};

class LevelData : public Component {
public:
    List<RopeBoxData> ropeBoxDatas;
    List<RopeAData> ropeADatas;

    void Init();
    Ref<SceneObject> GetBoxByType(int boxType) const;
    Ref<SceneObject> GetRopeAById(ColorType colorType, PositonType positonType) const;
};

// The templates of a level's records.
class LoadPrefabs : public Component {
public:
    static inline Ref<LoadPrefabs> instance;
    List<Ref<SceneObject>> prefabList;

    void Awake() override { instance = Ref(this); }
    Ref<SceneObject> GetPrefabById(int id) const { return prefabList[id]; }
};

// A box held by ropes. Each card takes one off; the last one opens it.
class BoxController : public Waiting {
public:
    Ref<Animator> _animator;
    List<Ref<SceneObject>> needHideObj;  // the ropes
    Ref<BoxCollider> myBoxCollider;
    Ref<Transform> effectPos;
    bool isprobabilityDisable = false;  // may turn out to be empty

    void Awake() override;
    void OnCollisionEnter(const Collision& collision) override;
    Ref<SceneObject> GetNeedHideObj();

private:
    void ShowReward();
};

struct RopeData {
    int Id = 0;
    bool IsRow = false;
    Ref<SceneObject> Parent;
    Vector3 Position;  // in Parent
    Quaternion Rotation;
};

// Ties a new box up.
class BoxObj : public Component {
public:
    List<RopeData> ropeDatas;
    Ref<SceneObject> rowPrefab, colPrefab;

    int GetCount() const { return ropeDatas.count(); }
    Ref<BoxController> GetBoxController() const { return GetComponent<BoxController>(); }
    void Init();
};

// What kills a runner: a hammer, a saw. They differ in name only.
class Deadly : public Component {
public:
    void OnCollisionEnter(const Collision& collision) override;
};
class HammerController : public Deadly {};
class RotateSawController : public Deadly {};

// What a runner picks up. Nobody counts it.
class MoneyController : public Component {
public:
    void OnCollisionEnter(const Collision& collision) override;
};
class PiceMoneyController : public MoneyController {};

// Marks of the course.
class RopeA : public Component {
public:
    ColorType colorType{};
    PositonType positonType{};
};
class RopeMoneyController : public Component {};
class RopeObstacleController : public Component {};

}
