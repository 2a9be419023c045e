/*
 * Decides which buff effects show on each actor and plays them with pooled copies of their
 * prefabs. The manager passes a call to the controller of the node, which keeps a stack for each
 * buff ID, and the stack counts how often each level was added. Adding or removing a buff ends in
 * a refresh: it picks the effects that should show, gives the copies of the others back to the
 * pool and starts what is new. ParticleBuff sits on the prefab, where it tells style, priority and
 * parent, and on the copy, where it does the showing.
 */
#include "framework/battle/effects/BuffFx.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/battle/player/Role.h"

DESCRIBE(Dravo::Battle::BuffStyle) { VALUES(None, HeadBuff, BodyBuff, HalfBuff, Shield, FeetBuff, FloorBuff, SceneBuff) }
DESCRIBE(Dravo::Battle::ParticleBuff::BindingType) { VALUES(head, center, foot) }
DESCRIBE(Dravo::Battle::ParticleBuff, engine::Component) {
    FIELDS(m_style, binding, bindingOffset, followCardScale, priority, HideDuringSkill, superimposed, overlayGo, sourceNode)
    METHODS(Apply, AddOverlay, Play, Stop, Revert)
}
DESCRIBE(Dravo::Battle::BuffFxData) { FIELDS(buffId, buffLevel, count, prefab, priority, buffConfig, buffStyle, sourceNode, instanceBuff) }
DESCRIBE(Dravo::Battle::BuffFxStack) {
    FIELDS(buffId, dataList)
    METHODS(AddBuff, RemoveBuff, CreateBuffExData, GetHighestLevelData)
}
DESCRIBE(Dravo::Battle::BuffFxController) {
    FIELDS(stacks, node)
    METHODS(AddBuff, RemoveBuff, RefreshBuffFx, PlayFx, StopFx, HideAllFx, RevertAllFx, NotifyStartDead, Clear)
}
DESCRIBE(Dravo::Battle::BattleFxManager, Dravo::Battle::BattleComponent) {
    STATE(buffFx)
    METHODS(AddBuffFx, RemoveBuffFx, HideBuffFx, RevertBuffFx, ClearBuffFx)
}

namespace Dravo::Battle {

void ParticleBuff::Start() {
    REPLACEABLE(Start);
    ps = GetComponent<ParticleSystem>();
}

void ParticleBuff::Apply(const Ref<BattleActorNode>& node, const Ref<BattleActorNode>& source) {
    REPLACEABLE(Apply, node, source);
    if (!enabled()) return;
    if ((skillEffectConfig = GetComponent<SkillEffectConfig>())) {
        skillEffectConfig->Initialize(0, node);
        skillEffectConfig->Tweak(node, source, bool(source));
    }
    // Each Apply adds one overlay at most, until there are superimposed of them.
    if (superimposed > 0 && overlayGo) AddOverlay();
}

void ParticleBuff::AddOverlay() {
    REPLACEABLE(AddOverlay);
    if (OverlayInstance.count() >= superimposed) return;
    OverlayInstance.Add(Instantiate(overlayGo, overlayGo->transform->parent()));
    // All copies are turned anew, because the spacing changes with each addition: three stand at
    // 0, 120 and 240 degrees. The division drops fractions, so seven stand 51 degrees apart and
    // the last gap is 54.
    const int degrees = 360 / OverlayInstance.count();
    for (int i = 0; i < OverlayInstance.count(); ++i) OverlayInstance[i]->transform->localEulerAngles({0, float(degrees * i), 0});
}

void ParticleBuff::Play() {
    REPLACEABLE(Play);
    if (enabled()) {
        // Off first, so that an object already active is activated afresh.
        object->SetActive(false);
        object->SetActive(true);
    }
}

void ParticleBuff::Stop() {
    REPLACEABLE(Stop);
    if (enabled()) object->SetActive(false);
}

void ParticleBuff::Revert() {
    REPLACEABLE(Revert);
    // Runs on a disabled component too. The list is emptied along with the copies, so the next use
    // of this pooled object starts its count at 0.
    for (auto& overlay : std::exchange(OverlayInstance, {})) DestroyNow(overlay);
}

// PlayFx asks the prefab's component, since it needs the parent before it fetches a copy. A card
// without config, or without the wanted marker, gives its own transform.
Ref<Transform> ParticleBuff::ParentOn(const Card& card) const {
    const auto& config = card.config;
    const auto marker = !config                          ? nullptr
                        : binding == BindingType::head   ? config->topTrans
                        : binding == BindingType::center ? config->centerTrans
                                                         : config->botTrans;
    return marker ? marker : card.transform;
}

// ---- the levels of a buff ------------------------------------------------------------------------------------------------------

void BuffFxStack::AddBuff(int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode) {
    REPLACEABLE(AddBuff, level, prefab, sourceNode);
    constexpr int HighestLevel = 1 << 16;  // the list has a place for each
    if (level < 1) return;
    if (level > HighestLevel) return LogError(Format("buff {}: level {} is out of range", buffId, level));
    // The same level again only raises the count; the prefab and source of the first stay.
    if (level <= dataList.count() && dataList[level - 1]) return void(++dataList[level - 1]->count);
    auto data = CreateBuffExData(level, prefab, sourceNode);
    // Level n lives at place n - 1, so level 3 in an empty list gives {none, none, 3}. The max
    // keeps a lower level from cutting off higher ones.
    dataList.resize(std::max(level, dataList.count()));
    dataList[level - 1] = data;
}

void BuffFxStack::RemoveBuff(int level) {
    REPLACEABLE(RemoveBuff, level);
    // The tests run from left to right, so the count drops only for a level that is there. At 0
    // its place is emptied, and empty places at the end go too: {1, none, 3} without 3 becomes
    // {1}.
    if (level < 1 || level > dataList.count() || !dataList[level - 1] || --dataList[level - 1]->count > 0) return;
    dataList[level - 1] = nullptr;
    while (!dataList.empty() && !dataList.Last()) dataList.pop_back();
}

std::shared_ptr<BuffFxData> BuffFxStack::CreateBuffExData(int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode) {
    REPLACEABLE(CreateBuffExData, level, prefab, sourceNode);
    auto data = std::make_shared<BuffFxData>();
    data->buffId = buffId;
    data->buffLevel = level;
    data->count = 1;
    data->prefab = prefab;
    data->sourceNode = sourceNode;
    // Without a prefab the entry still counts its level, but PlayFx shows nothing for it.
    if (!prefab) return data;
    data->buffConfig = prefab->NeedComponent<ParticleBuff>();
    data->priority = data->buffConfig->priority;
    data->buffStyle = data->buffConfig->m_style;
    return data;
}

std::shared_ptr<BuffFxData> BuffFxStack::GetHighestLevelData() {
    REPLACEABLE(GetHighestLevelData);
    const auto highest = std::find_if(dataList.rbegin(), dataList.rend(), [](auto& data) { return bool(data); });
    return highest == dataList.rend() ? nullptr : *highest;
}

// ---- the buffs of an actor -----------------------------------------------------------------------------------------------------

static Ref<ParticleBuff> BuffOn(const GenericObjectPool::Element& copy) {
    return copy && copy->gameObject ? copy->gameObject->GetComponent<ParticleBuff>() : nullptr;
}

void BuffFxController::AddBuff(int buffID, int level, const Ref<Template>& prefab, const Ref<BattleActorNode>& sourceNode) {
    REPLACEABLE(AddBuff, buffID, level, prefab, sourceNode);
    auto stack = stacks[buffID];
    if (!stack) {
        stack = stacks[buffID] = std::make_shared<BuffFxStack>();
        stack->buffId = buffID;
    }
    stack->AddBuff(level, prefab, sourceNode);
    RefreshBuffFx();
}

void BuffFxController::RemoveBuff(int buffID, int level) {
    REPLACEABLE(RemoveBuff, buffID, level);
    if (!stacks.contains(buffID)) return;
    const auto stack = stacks[buffID];
    stack->RemoveBuff(level);
    // The stack's age goes with it, so the same buff added later counts as the newest.
    if (std::ranges::none_of(stack->dataList, [](auto& data) { return bool(data); })) stacks.erase(buffID);
    RefreshBuffFx();
}

// The strongest of each style, the older of equals; then all without a style.
List<std::shared_ptr<BuffFxData>> BuffFxController::Chosen() {
    List<SharedRef<BuffFxStack>> byAge;
    for (auto& [id, stack] : stacks) {
        // A stack is numbered when first seen here. As AddBuff refreshes after each change, the
        // numbers follow the order of adding, which walking the stacks by ID would not give.
        if (!stack->arrival) stack->arrival = ++arrivals;
        byAge.Add(stack);
    }
    std::ranges::sort(byAge, {}, [](auto& stack) { return stack->arrival; });
    List<std::shared_ptr<BuffFxData>> readyActiveDatas, nolimiteReadyActiveDatas;
    for (auto& stack : byAge) {
        const auto data = stack->GetHighestLevelData();
        if (!data) continue;
        // With three head buffs of priority 2, 5 and 5, from old to new, the second replaces the
        // first and the third changes nothing. Buffs of style None never enter this list, so they
        // have no rivals.
        const auto rival = std::ranges::find(readyActiveDatas, data->buffStyle, &BuffFxData::buffStyle);
        if (data->buffStyle == BuffStyle::None) nolimiteReadyActiveDatas.Add(data);
        else if (rival == readyActiveDatas.end()) readyActiveDatas.Add(data);
        else if ((*rival)->priority < data->priority) *rival = data;
    }
    readyActiveDatas.AddRange(nolimiteReadyActiveDatas);
    return readyActiveDatas;
}

void BuffFxController::RefreshBuffFx() {
    REPLACEABLE(RefreshBuffFx);
    const auto chosen = Chosen();
    // Walks a copy, because the loop erases from playingFxs. Effects are matched by buff ID, so
    // one that is still chosen plays on as it is, even if its highest level has changed.
    for (auto& [id, playing] : std::map(playingFxs)) {
        if (std::ranges::count(chosen, id, &BuffFxData::buffId)) continue;
        playingFxs.erase(id);
        StopFx(playing);
    }
    // An effect that PlayFx could not show is not recorded, so the next refresh tries it again.
    for (auto& data : chosen)
        if (!playingFxs.contains(data->buffId) && PlayFx(data)) playingFxs[data->buffId] = data;
}

GenericObjectPool::Element BuffFxController::PlayFx(const SharedRef<BuffFxData>& data) {
    REPLACEABLE(PlayFx, data);
    if (!data->prefab || !node->card) return nullptr;
    const auto parent = data->buffConfig->ParentOn(*node->card);
    const auto copy = Base::GameObjectPool::GetPrefabPoolGameObject(data->prefab, PoolType::BuffFx, parent, false);
    if (!copy || !copy->gameObject) {
        LogError("Object Pool 获取对象为null！>>>>>> " + data->prefab->name());
        return nullptr;
    }
    // A pooled copy may still have the placement of its last use, so position, rotation and scale
    // are all set.
    copy->transform()->localPosition({});
    copy->transform()->localRotation(data->prefab->transform->localRotation());
    copy->transform()->localScale(data->buffConfig->followCardScale ? parent->localScale() : Vector3::one);
    data->instanceBuff = copy;
    if (auto buff = BuffOn(copy)) {
        // Settings and overlays have to be in place before Play switches the object on.
        buff->Apply(node, data->sourceNode);
        buff->Play();
    }
    return copy;
}

void BuffFxController::StopFx(const SharedRef<BuffFxData>& fx) {
    REPLACEABLE(StopFx, fx);
    if (!fx->instanceBuff) return;
    // Overlays must go before the copy returns to the pool, or its next user would inherit them.
    if (auto buff = BuffOn(fx->instanceBuff)) buff->Revert();
    Base::GameObjectPool::ReleasePrefabPoolGameObject(PoolType::BuffFx, fx->instanceBuff);
}

List<Ref<ParticleBuff>> BuffFxController::PlayingBuffs() const {
    List<Ref<ParticleBuff>> buffs;
    for (auto& [id, data] : playingFxs)
        if (auto buff = BuffOn(data->instanceBuff)) buffs.Add(buff);
    return buffs;
}

// Only switches the objects off. They stay in playingFxs, so RevertAllFx can play them again. An
// effect that a refresh starts in the meantime shows at once.
void BuffFxController::HideAllFx() {
    REPLACEABLE(HideAllFx);
    for (auto& buff : PlayingBuffs()) buff->Stop();
}

void BuffFxController::RevertAllFx() {
    REPLACEABLE(RevertAllFx);
    for (auto& buff : PlayingBuffs()) buff->Play();
}

void BuffFxController::NotifyStartDead(const Ref<BattleActorNode>& dying) {
    REPLACEABLE(NotifyStartDead, dying);
    Clear();
}

void BuffFxController::Clear() {
    REPLACEABLE(Clear);
    // StopFx runs over a map already detached from playingFxs. With the stacks gone too, a later
    // RemoveBuff for one of these buffs does nothing.
    for (auto& [id, data] : std::exchange(playingFxs, {})) StopFx(data);
    stacks.clear();
}

// ---- those of a stage ----------------------------------------------------------------------------------------------------------

std::shared_ptr<BuffFxController> BattleFxManager::ControllerOf(const Ref<BattleActorNode>& node) const {
    return buffFx.contains(node) ? buffFx.at(node) : nullptr;
}

void BattleFxManager::AddBuffFx(const Ref<BattleActorNode>& node, const Ref<BattleActorNode>& sourceNode, int id, int level,
                                const Ref<Template>& prefab) {
    REPLACEABLE(AddBuffFx, node, sourceNode, id, level, prefab);
    if (!node) return;
    // A node gets its controller with its first buff; the calls below skip a node that has none.
    if (!ControllerOf(node)) (buffFx[node] = std::make_shared<BuffFxController>())->node = node;
    ControllerOf(node)->AddBuff(id, level, prefab, sourceNode);
}

void BattleFxManager::RemoveBuffFx(const Ref<BattleActorNode>& node, int id, int level) {
    REPLACEABLE(RemoveBuffFx, node, id, level);
    if (auto controller = ControllerOf(node)) controller->RemoveBuff(id, level);
}

void BattleFxManager::HideBuffFx(const Ref<BattleActorNode>& node) {
    REPLACEABLE(HideBuffFx, node);
    if (auto controller = ControllerOf(node)) controller->HideAllFx();
}

void BattleFxManager::RevertBuffFx(const Ref<BattleActorNode>& node) {
    REPLACEABLE(RevertBuffFx, node);
    if (auto controller = ControllerOf(node)) controller->RevertAllFx();
}

// The controller is emptied but stays in buffFx, ready for the node's next buff.
void BattleFxManager::ClearBuffFx(const Ref<BattleActorNode>& node) {
    REPLACEABLE(ClearBuffFx, node);
    if (auto controller = ControllerOf(node)) controller->NotifyStartDead(node);
}

void BattleFxManager::Clear() {
    REPLACEABLE(Clear);
    // The copy keeps the walk valid, and the controllers alive, should buffFx change meanwhile.
    for (auto& [node, controller] : std::map(buffFx)) controller->Clear();
}

void BattleFxManager::Reset() {
    REPLACEABLE(Reset);
    Clear();
}

void BattleFxManager::NotifyStartDead(Ref<Role> role) {
    REPLACEABLE(NotifyStartDead, role);
    if (role->node) ClearBuffFx(role->node);
}

}
