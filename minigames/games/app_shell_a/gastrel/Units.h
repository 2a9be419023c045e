#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/kits/shell_a/Money.h"
#include "minigames/kits/shell_a/Pools.h"

namespace GastrelEnter {
using namespace engine;

// The base of the level's pools: copies of one template, and all of them back at once.
template<class Self, class Unit> class UnitPool : public shella::BaseBehavior {
public:
    static inline Ref<Self> instance;
    List<Ref<SceneObject>> itemTemplate;

    void RestoreAll() {
        for (auto& unit : std::exchange(itemList, {}))
            if (unit) unit->restore();
    }
    void Remove(Ref<Unit> unit) {
        itemList.Remove(unit);
        unit->restore();
    }
    void OnDestroy() override {
        if (instance.object() == this) instance = nullptr;
    }

protected:
    List<Ref<Unit>> itemList;

    void OnInitFirst() override { instance = static_cast<Self*>(this); }
    Ref<Unit> Take(int id, Ref<Transform> target, Vector3 localPosition) {
        auto unit = shella::TakeUnit<Unit>(*this, itemTemplate[id]);
        itemList.Add(unit);
        unit->transform->SetParent(target, false);
        unit->transform->localPosition(localPosition);
        unit->transform->localRotation(Quaternion::identity);
        unit->transform->localScale(Vector3::one);
        return unit;
    }
};

// A floor tile: loose on the course, on the runner's stack, or laid into a bridge.
class DimianItem : public shella::Pooled_BehaviorUnit {
public:
    bool isGetInAvator = false;  // belongs to the stack, or has
    bool isInBridge = false;
    int index = 0;  // its template

    Routine CreateItem();  // the runner has touched it
};

class DimianPool : public UnitPool<DimianPool, DimianItem> {
public:
    Ref<DimianItem> CreateItem(int id, Ref<Transform> target, Vector3 localPosition);
};

// A finish straight, whose holes take a tile each.
class LineStraight : public shella::Pooled_BehaviorUnit {
public:
    Ref<TextMesh> text;
    List<Ref<Renderer>> meshs;
    int index = 0;

    void Init(int number);
};

class LineStraightPool : public UnitPool<LineStraightPool, LineStraight> {
public:
    void CreateItem(int id, Ref<Transform> target, Vector3 localPosition, int index) { Take(id, target, localPosition)->Init(index); }
};

// The "+1" that pops up for each tile.
class AddScore : public shella::Pooled_BehaviorUnit {
public:
    Ref<Animation> anim;
    void Init();

private:
    Routine OutTime();
};

class AddScorePool : public UnitPool<AddScorePool, AddScore> {
public:
    void CreateItem(int id, Ref<Transform> target) { Take(id, target, {})->Init(); }
};

// Something that flies over the screen: a coin.
class EfItem : public shella::Pooled_BehaviorUnit {};

// Carries earned money to its counter, a share with each coin.
class EfPool : public UnitPool<EfPool, EfItem> {
public:
    static constexpr int Coin = 3;  // its template
    float size = 1, time1 = 0.5f;   // to which a coin grows, and how fast

    void CreateUI(int id, Vector3 startPos, Ref<Transform> endPos, int count, float num, Callback<void()> ac = {});

private:
    shella::CoinFlight flight_;
};

// A level may have this pool, too. No course of ours asks it for anything.
class Obstacles : public shella::Pooled_BehaviorUnit {};
class ObstaclesPool : public UnitPool<ObstaclesPool, Obstacles> {
public:
    Ref<SceneObject> CreateItem(int index, Ref<Transform> startObj, Ref<Transform> target);  // at startObj's place, below the target
};

}
