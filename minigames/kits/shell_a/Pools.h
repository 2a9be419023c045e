#pragma once
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

// A component that is set up in two stages: when it is made, and before its first frame. Who makes one may ask for both at once.
class BaseBehavior : public Component {
public:
    enum class InitState { NothingInited, FirstInited, SecondInited };

    void Awake() final { DoInit(InitState::FirstInited); }
    void Start() final { DoInit(InitState::SecondInited); }
    void Update() final;
    void DoInit(InitState targetState);  // those stages that are still missing
    Ref<Transform> m_transform() const { return transform; }

protected:
    virtual void OnInitFirst() {}
    virtual void OnInitSecond() {}
    virtual void OnUpdate() {}

    InitState m_initState = InitState::NothingInited;
};

// Something that a pool hands out. What it was set to stays as it is when it comes back.
class Pooled_BehaviorUnit : public BaseBehavior {
public:
    enum class Pool_Type { Idle, Work };
    Pool_Type InPool = Pool_Type::Idle;

    virtual void restore();  // back to its pool; into nothing when that has gone

private:
    friend class Pool_Comp;
    const Class* list_ = nullptr;  // none: no pool has made it
    Ref<class Pool_Comp> pool_;
};

// Copies of templates, one list for each class of units. The waiting ones lie below "idle", which is switched off.
class Pool_Comp : public BaseBehavior {
public:
    struct UnitList {
        Ref<SceneObject> m_template;  // none: units are made on empty objects
        List<Ref<Pooled_BehaviorUnit>> m_idleList, m_workList;
        int m_createdNum = 0;
    };

    UnitList& getList(const Class& unit) { return m_poolTale[&unit]; }
    template<class T> UnitList& getList() { return getList(classOf<T>); }
    Ref<Pooled_BehaviorUnit> takeUnit(Class& unit);  // the one that has waited longest, else a new one
    template<class T> Ref<T> takeUnit() { return As<T>(takeUnit(classOf<T>)); }
    void OnDestroy() override { m_poolTale.clear(); }  // the units know it, and would keep each other

protected:
    void OnInitFirst() override;

private:
    friend class Pooled_BehaviorUnit;
    Ref<Pooled_BehaviorUnit> createNewUnit(UnitList& list, Class& unit);
    void restoreUnit(Ref<Pooled_BehaviorUnit> unit);

    std::map<const Class*, UnitList> m_poolTale;
    Ref<Transform> m_work, m_idle;
};

// A unit from the pool that is named after this template, which stands below the component that asks.
template<class T> Ref<T> TakeUnit(Component& owner, Ref<SceneObject> itemTemplate) {
    auto pool = Copy::Of(owner).Get<Pool_Comp>("Pool_" + itemTemplate->name());
    pool->template getList<T>().m_template = itemTemplate;
    pool->transform->SetParent(owner.transform, false);
    return pool->template takeUnit<T>();
}

// ---- pools whose units are found by a test --------------------------------------------------------------------------------------

enum class PoolType { PoolNone };

class UnitPool : public Component {
public:
    PoolType poolType{};
    virtual void OnRestore() { object->SetActive(false); }
    virtual void OnStore() { object->SetActive(true); }
};

class BasePool : public Component {
public:
    using Test = std::function<bool(const Ref<UnitPool>&)>;  // none: the first will do
    List<Ref<SceneObject>> templateObjs;

    Ref<UnitPool> GetUnit(const Test& compare = {});
    void SetUnit(Ref<UnitPool> unit);
    void SetTemplate(Ref<SceneObject> obj);

private:
    List<Ref<UnitPool>> unitPools;
};

struct PoolInfo {
    PoolType type{};
    Ref<BasePool> pool;
};

class PoolManager : public Component {
public:
    List<PoolInfo> infos;  // of two with one type the last counts

    Ref<BasePool> GetPool(PoolType type) const;
    Ref<UnitPool> GetUnit(PoolType type, const BasePool::Test& compare = {}) const;
    void SetUnit(Ref<UnitPool> unit) const;
};

}
