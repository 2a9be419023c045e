#include "minigames/kits/shell_a/Pools.h"

DESCRIBE(shella::BaseBehavior, engine::Component) { VIEWS(m_transform) }
DESCRIBE(shella::Pooled_BehaviorUnit, shella::BaseBehavior) { METHODS(restore) }
DESCRIBE(shella::Pool_Comp, shella::BaseBehavior) {}
DESCRIBE(shella::PoolType) { VALUES(PoolNone) }
DESCRIBE(shella::PoolInfo) { FIELDS(type, pool) }
DESCRIBE(shella::UnitPool, engine::Component) {
    FIELDS(poolType)
    METHODS(OnRestore, OnStore)
}
DESCRIBE(shella::BasePool, engine::Component) {
    FIELDS(templateObjs)
    METHODS(SetUnit, SetTemplate)
}
DESCRIBE(shella::PoolManager, engine::Component) {
    FIELDS(infos)
    METHODS(GetPool, SetUnit)
}

namespace shella {

void BaseBehavior::DoInit(InitState targetState) {
    if (m_initState == InitState::NothingInited && targetState > m_initState) {
        OnInitFirst();
        m_initState = InitState::FirstInited;
    }
    if (m_initState == InitState::FirstInited && targetState > m_initState) {
        OnInitSecond();
        m_initState = InitState::SecondInited;
    }
}

void BaseBehavior::Update() {
    if (m_initState == InitState::SecondInited) OnUpdate();
}

// ---- units that know their pool --------------------------------------------------------------------------------------------------

void Pooled_BehaviorUnit::restore() {
    if (pool_) pool_->restoreUnit(this);
    else if (list_) engine::Destroy(object);
}

void Pool_Comp::OnInitFirst() {
    m_work = CreateObject("work", transform)->transform;
    m_idle = CreateObject("idle", transform)->transform;
    m_idle->object->SetActive(false);
}

Ref<Pooled_BehaviorUnit> Pool_Comp::takeUnit(Class& unit) {
    auto& list = getList(unit);
    std::erase(list.m_idleList, nullptr);
    auto taken = list.m_idleList.empty() ? createNewUnit(list, unit) : list.m_idleList.Take(0);
    list.m_workList.Add(taken);
    taken->InPool = Pooled_BehaviorUnit::Pool_Type::Work;
    taken->transform->SetParent(m_work);
    return taken;
}

Ref<Pooled_BehaviorUnit> Pool_Comp::createNewUnit(UnitList& list, Class& unit) {
    auto made = list.m_template ? Instantiate(list.m_template) : CreateObject(ShortName(unit));
    made->name(Format("{}_{}", made->name(), list.m_createdNum++));
    auto component = made->GetComponent(unit);
    auto pooled = As<Pooled_BehaviorUnit>(component ? component : made->AddComponent(unit));
    pooled->list_ = &unit;
    pooled->pool_ = this;
    pooled->DoInit(InitState::SecondInited);
    return pooled;
}

void Pool_Comp::restoreUnit(Ref<Pooled_BehaviorUnit> unit) {
    if (unit->InPool != Pooled_BehaviorUnit::Pool_Type::Work) return;
    auto& list = getList(*unit->list_);
    list.m_workList.Remove(unit);
    list.m_idleList.Add(unit);
    unit->InPool = Pooled_BehaviorUnit::Pool_Type::Idle;
    unit->transform->SetParent(m_idle);
}

// ---- units that are found by a test ----------------------------------------------------------------------------------------------

Ref<UnitPool> BasePool::GetUnit(const Test& compare) {
    auto fits = [&](const Ref<UnitPool>& unit) { return unit && (!compare || compare(unit)); };
    Ref<UnitPool> unit;
    if (auto stored = std::ranges::find_if(unitPools, fits); stored != unitPools.end()) {
        unit = *stored;
        unitPools.erase(stored);
    } else
        for (auto& original : templateObjs)
            if (fits(original->GetComponent<UnitPool>())) {
                unit = Instantiate(original)->GetComponent<UnitPool>();
                break;
            }
    if (unit) unit->OnStore();
    return unit;
}

void BasePool::SetUnit(Ref<UnitPool> unit) {
    unit->transform->SetParent(transform);
    unit->OnRestore();
    unitPools.Add(unit);
}

void BasePool::SetTemplate(Ref<SceneObject> obj) {
    if (!templateObjs.Contains(obj)) templateObjs.Add(obj);
}

Ref<BasePool> PoolManager::GetPool(PoolType type) const {
    Ref<BasePool> found;
    for (auto& info : infos)
        if (info.type == type) found = info.pool;
    return found;
}

Ref<UnitPool> PoolManager::GetUnit(PoolType type, const BasePool::Test& compare) const {
    auto pool = GetPool(type);
    return pool ? pool->GetUnit(compare) : nullptr;
}

void PoolManager::SetUnit(Ref<UnitPool> unit) const {
    if (auto pool = unit ? GetPool(unit->poolType) : nullptr) pool->SetUnit(unit);
}

}
