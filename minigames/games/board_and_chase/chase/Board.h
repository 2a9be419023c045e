#pragma once
#include "engine/animation/tween.h"
#include "engine/core/engine.h"
#include "engine/ui/pointer.h"
#include <ranges>

// What the four chases have in common. They keep no statics: each level has its own managers, so the copies of a game share its classes.
namespace Chase {
using namespace engine;

// On a level's root: its managers, in the order in which they woke up.
class Managers : public Component {
public:
    List<Ref<Component>> all;
};

// Anything that stands in a level and asks for its managers.
class Member : public Component {
public:
    template<class T> Ref<T> Instance() const {  // none when the level has none
        for (auto& manager : managers()->all | std::views::reverse)
            if (auto found = As<T>(manager)) return found;
        return {};
    }
    Ref<RectTransform> rectTransform() const { return As<RectTransform>(transform); }

protected:
    Ref<Managers> managers() const { return transform->root()->object->NeedComponent<Managers>(); }
};

// A manager: the others find it by Instance<T>().
class SingletonMono : public Member {
public:
    void Awake() override { managers()->all.Add(this); }
};

enum class E_PointType { Normal, Exit };

// A place on the board. A tap sends the selected police piece here.
class MovePoint : public Member {
public:
    E_PointType pointType = E_PointType::Normal;
    List<Ref<MovePoint>> connectPointList;  // where one can go from here; a link may be one-way
    List<Ref<MovePoint>> canMovePointList;  // the moves on offer, or where the search goes on
    int step = 0;                           // links from the thief; 0: not reached
    bool isEnpty = true;                    // free
    Ref<MovePoint> frontPoint;              // a step nearer to the thief

    void Awake() override;
    bool IsCanMove() const;
    void GetCanMovePoint();             // offers the free neighbours
    void GetAllMovePoint();             // labels all that can be reached from here with its distance
    void ChangeBKPoint(bool isActive);  // marks the moves on offer

protected:
    virtual void Highlight(bool on) { transform->child(0)->object->SetActive(on); }
};

// All points of the board, and its exits.
class PointManager : public SingletonMono {
public:
    List<Ref<MovePoint>> allPoint, endPoint;

    Ref<MovePoint> GetNextPoint();  // the nearest exit that the search has reached, or none
    void ClearAllPoint();
};

// Whatever stands on a point.
class BaseController : public Member {
public:
    Ref<MovePoint> NowPoint;

    void Awake() override { NowPoint->isEnpty = false; }
    virtual void move(Ref<MovePoint> point);

protected:
    Tween moving_;  // the last move
};

}
