#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"

// Balls that pass numbered doors on their way to a bucket. A game adds what its doors do, and to which colliders.
namespace kits {
using namespace engine;

enum class EnumDoorType { kAdd, kReduce, kMultiply, kDivision };

// A ball, which remembers the doors that have acted on it.
class DoorBall : public Component {
public:
    static constexpr const char* Name = "TQ";  // of every live ball's object: doors and buckets take nothing else

    Ref<Renderer> meshRenderer;
    List<Ref<Transform>> doorList;

    bool IsContainDoor(Ref<Transform> door) const { return doorList.Contains(door); }
    void AddFunctionDoor(Ref<Transform> door) { doorList.Add(door); }
    void AddParentDoor(const List<Ref<Transform>>& doors) { doorList.AddRange(doors); }
};

// A door whose number jumps whenever a ball comes.
class NumberedDoor : public Component {
public:
    EnumDoorType doorType = EnumDoorType::kMultiply;
    int functionNum = 2;  // the factor, the divisor, or how many balls it takes
    int m_reduceNum = 0;  // how many it has still to take, or to count
    float m_targetScale = 1.5f, tweenScaleTime = 0.075f;

    void Start() override;

protected:
    virtual Ref<Transform> Label() const = 0;
    std::string Number() const;  // "" for kAdd, whose label stays as it is
    void PopLabel();

private:
    Vector3 m_initScale;
    Tween m_tween;
};

}
