#include "framework/battle/player/Role.h"
#include "engine/animation/director.h"
#include "engine/device/sound.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/assets/pools/PrefabObjectPool.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"
#include "framework/battle/timeline/BattleTracksBinding.h"

DESCRIBE(Dravo::Battle::SkillType) { VALUES(Unknown, OnHit) }
DESCRIBE(Dravo::Battle::Role::State) {
    VALUES(Unknown, Dead, OnHit)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::Role, Dravo::Battle::LoadingTask) {
    using namespace Dravo::Battle;
    FIELDS(id, res, position, deformation, master, summoned, roleGO, player, node, hudData, bubbleData, roleState, director, audio,
           isDefaultRes, loadingState, isSimpleShadow)
    METHOD(New, &Self::Create)
    OVERLOAD(Init, void(uint32_t, const std::string&, int, float))
    OVERLOAD(Init, void(uint32_t))
    OVERLOAD(Init, void(uint32_t, const std::string&, Ref<Role>))
    OVERLOAD(Init, void())
    OVERLOAD(InternalLoad, void())
    OVERLOAD(InternalLoad, void(Ref<SceneObject>))
    OVERLOAD(IsPlayingSkill, bool())
    OVERLOAD(IsPlayingSkill, bool(double))
    METHODS(LoadDefault, LateUpdate, SetHud, SetBossData, SetBubbleData, EnableSimpleShadow, InternalUnload, Clear, SetState, RemoveState,
            IsState, IsDead, NotifyStartDead, NotifyDead, NotifyRevive, Reset, PlayDirector, StopDirector, StopAllDirector, SetSkillType,
            SetDirector, GetRoleTransform)
}

namespace Dravo::Battle {

static const std::string characterCache = "character";

// ---- what the report says ------------------------------------------------------------------------------------------------------

Role::Role() : hudData(std::make_shared<BattleHudData>()), bubbleData(std::make_shared<BattleBubbleData>()) {}

Ref<Role> Role::Create(Ref<BattlePlayer> player) {
    const auto role = New<Role>();
    role->player = player;
    if (player) player->EnableInterruptSkillBySelf(false);
    return role;
}

void Role::Init(uint32_t newId, const std::string& path, int pos, float size) {
    REPLACEABLE(Init, newId, path, pos, size);
    id = newId;
    res = path;
    position = pos;
    deformation = size;
    bubbleData->valid = false;
    roleState = State::Unknown;
    loadingState = LoadingState::Unloaded;
}

void Role::Init(uint32_t newId) {
    REPLACEABLE(Init, newId);
    id = newId;
    loadingState = LoadingState::Unloaded;
}

void Role::Init(uint32_t newId, const std::string& path, Ref<Role> summoner) {
    REPLACEABLE(Init, newId, path, summoner);
    position = summoner->position;
    id = newId;
    res = path;
    master = summoner;
    master->summoned = this;
    roleState = State::Unknown;
    loadingState = LoadingState::Unloaded;
}

void Role::Init() { REPLACEABLE_STATIC(Init); }
void Role::LoadDefault() { REPLACEABLE(LoadDefault); }
void Role::LateUpdate() { REPLACEABLE(LateUpdate); }

void Role::SetHud(uint32_t hudId, double hp, int mp, double maxhp, int maxmp, int level, const std::string& faction, bool isLargeHp,
                  int hpLayer, bool isBoss) {
    REPLACEABLE(SetHud, hudId, hp, mp, maxhp, maxmp, level, faction, isLargeHp, hpLayer, isBoss);
    constexpr double MostHp = 1e15;
    auto& data = *hudData;
    data.id = hudId;
    data.hp = std::trunc(BattleHud::Clamp(hp, -MostHp, MostHp));
    data.hp_max = std::trunc(BattleHud::Clamp(maxhp, 1, MostHp));
    data.mp = float(mp);
    data.mp_max = float(std::max(maxmp, 1));
    data.sp_max = float(data.hp_max);
    data.level = level;
    data.faction = faction;
    data.isLargeHp = isLargeHp;
    data.layerCount = hpLayer;
    data.bossHpData->isBoss = isBoss;
    RememberHp();
}

void Role::SetBossData(double hpStart, double hpEnd) {
    REPLACEABLE(SetBossData, hpStart, hpEnd);
    hudData->bossHpData->AddData({hpStart, hpEnd});
}

void Role::SetBubbleData(const std::string& heroName, int starLv, const std::string& info1, const std::string& info2, int campID,
                         const std::string& words) {
    REPLACEABLE(SetBubbleData, heroName, starLv, info1, info2, campID, words);
    auto& data = *bubbleData;
    data.valid = true;
    data.heroName = heroName;
    data.starLv = starLv;
    data.info1 = info1;
    data.info2 = info2;
    data.campID = campID;
    data.words = words;
}

void Role::EnableSimpleShadow(bool enable) {
    REPLACEABLE(EnableSimpleShadow, enable);
    isSimpleShadow = enable;
}

void Role::RememberHp() {
    firstHp = hudData->hp;
    firstMaxHp = hudData->hp_max;
    if (const auto bars = hud()) {
        keptHp = bars->hp;
        keptMp = bars->mp;
    }
}
void Role::RestoreHp() {
    hudData->hp = firstHp;
    hudData->hp_max = firstMaxHp;
    const auto bars = hud();
    if (!bars || !bars->isSkipResetHud) return;
    // It was kept for this wave: it shows again what it began with, which the data don't know.
    const float mp = std::exchange(hudData->mp, keptMp);
    if (!hudData->bossHpData->IsBoss()) hudData->hp = keptHp;  // a boss's may be damage
    bars->Renew();
    hudData->hp = firstHp;
    hudData->mp = mp;
}

void Role::Clear() {
    REPLACEABLE(Clear);
    Unload();
    id = 0;
    position = 0;
    deformation = 1;
    res.clear();
    master = summoned = nullptr;
    hudData = std::make_shared<BattleHudData>();
    bubbleData = std::make_shared<BattleBubbleData>();
    roleState = State::Unknown;
    isSimpleShadow = failed = fellBefore = false;
}

// ---- its model -----------------------------------------------------------------------------------------------------------------

Ref<Card> Role::card() const { return node ? node->card : nullptr; }
Ref<BattleHud> Role::hud() const { return node ? node->Hud : nullptr; }

void Role::Load() {
    REPLACEABLE(Load);
    if (loadingState == LoadingState::Loaded) return;
    failed = isDefaultRes = false;
    loadingState = res.empty() ? LoadingState::Loaded : LoadingState::Loading;
    if (res.empty()) return InternalLoad();
    if (!CanAskFor(res)) return;
    Base::GameObjectPool::GetAsyncWithCache(characterCache, res, "", [self = Ref(this), requested = res](Ref<Object> model, bool) {
        self->Arrived(As<SceneObject>(model), requested);
    });
}

// It may have been unloaded meanwhile, have become somebody else, or have got its model from an earlier request.
void Role::Arrived(const Ref<SceneObject>& model, const std::string& requested) {
    const bool wanted = player && !isDefaultRes && loadingState == LoadingState::Loading && res == requested;
    if (!model) failed |= wanted;
    else if (!wanted) Base::GameObjectPool::ReleaseWithCache(characterCache, model);
    else {
        // Before scripts hear of it: they may unload it at once.
        loadingState = LoadingState::Loaded;
        failed |= !Guarded(requested, [&] { InternalLoad(model); });  // an error would give the pool what it has taken
    }
}

bool Role::TakeNode(Ref<BattleActorNode> found) {
    node = found;
    failed = !node;
    if (failed) {
        loadingState = LoadingState::Loading;
        LogError(Format("Node is null!，position={},player.hub = {}\nid={}，pos={}，res={}", position,
                        player->hub ? player->hub->name() : "", id, position, res));
        return false;
    }
    node->role = this;
    director = node->GetComponent<TimelineDirector>();
    audio = node->GetComponent<AudioSource>();
    return true;
}

void Role::InternalLoad() {
    REPLACEABLE(InternalLoad);
    const auto hub = player->hub;
    TakeNode(hub && hub->weaponManager ? hub->weaponManager->GetSummonedNode(int(id)) : nullptr);
}

void Role::InternalLoad(Ref<SceneObject> model) {
    REPLACEABLE(InternalLoad, model);
    const auto hub = player->hub;
    LeaveNode();  // with the model that it had before it was initialised anew
    Ref<BattleActorNode> found;
    if (hub && master && hub->weaponManager) found = hub->weaponManager->GetSummonedNode(position);
    else if (hub && !master) found = hub->actorManager->GetBattleActionNode(position);
    if (const auto other = found ? found->role : nullptr) {
        // Two on one node would tear each other's cards off. Only the units of one master take turns there.
        if (!master || other->master != master) found = nullptr;
        else if (other->card()) other->card()->object->SetActive(false);
    }
    if (!TakeNode(found)) return ReturnModel(model);
    roleGO = model;
    model->SetActive(true);
    node->EnableSimpleShadow(isSimpleShadow);
    node->AttachActor(model, true, player->GetUseMeshSimplify(), deformation);
    if (node->Hud) node->Hud->SetData(hudData);
    player->RoleLoaded(this);
}

void Role::ReturnModel(const Ref<SceneObject>& model) {
    if (std::exchange(isDefaultRes, false)) Base::PrefabObjectPool::Release(model, false);
    else Base::GameObjectPool::ReleaseWithCache(characterCache, model);
}

void Role::StepForward() {
    if (!node || node->role == this || !roleGO) return;
    if (card()) card()->object->SetActive(false);
    node->role = this;
    node->card = roleGO->GetComponent<Card>();
    card()->object->SetActive(true);
}

void Role::LeaveNode() {
    StepForward();
    // The director first: its clips put back what they have changed on the card.
    if (const auto last = std::exchange(director, nullptr)) {
        last->Stop();
        last->asset(nullptr);
    }
    if (hud()) hud()->SetData(nullptr);
    if (const auto model = std::exchange(roleGO, nullptr)) {
        if (card()) {
            card()->MarkResetting(CardResetting::CardColor);
            card()->MarkResetting(CardResetting::SortingLayer);
            node->Reset();
        }
        if (node) node->DettachActor();
        ReturnModel(model);
    }
    if (node) node->role = nullptr;
    audio = nullptr;
    node = nullptr;
}

void Role::InternalUnload() {
    REPLACEABLE(InternalUnload);
    LeaveNode();
    res.clear();
    master = summoned = nullptr;
    position = 0;
}

void Role::Unload() {
    REPLACEABLE(Unload);
    failed = true;  // who waits for it waits in vain
    if (std::exchange(loadingState, LoadingState::Unloaded) == LoadingState::Loaded || node) InternalUnload();
}
bool Role::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return loadingState == LoadingState::Loaded;
}
void Role::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string Role::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}

// ---- life and death ------------------------------------------------------------------------------------------------------------

void Role::SetState(State state) {
    REPLACEABLE(SetState, state);
    if (state == State::Dead && !player->infinityBattleFlag) NotifyDead();
    else AddState(state);
}
void Role::RemoveState(State state) {
    REPLACEABLE(RemoveState, state);
    roleState = State(int(roleState) & ~int(state));
}
bool Role::IsState(State state) {
    REPLACEABLE(IsState, state);
    return int(roleState) & int(state);
}
bool Role::IsDead() {
    REPLACEABLE(IsDead);
    return IsState(State::Dead);
}

void Role::NotifyStartDead() {
    REPLACEABLE(NotifyStartDead);
    AddState(State::Dead);
    if (player && player->hub) player->hub->NotifyStartDead(this);
}
void Role::NotifyDead() {
    REPLACEABLE(NotifyDead);
    AddState(State::Dead);
    if (player && player->hub) player->hub->NotifyDead(this);
}
void Role::NotifyRevive() {
    REPLACEABLE(NotifyRevive);
    if (IsPlayingSkill() && SendsDeath(*director->asset(), director->time())) StopAllDirector();  // or he would fall again
    if (IsDead() && card()) card()->SetGrayness(0);
    roleState = State::Unknown;
    if (player && player->hub) player->hub->NotifyRevive(this);
}
void Role::Reset() {
    REPLACEABLE(Reset);
    StepForward();
    if (node) {  // in a replay the dead stand again, and nobody cheers, glows or goes on with an old attack
        if (card()) {
            card()->transform->localPosition({});                             // the first attack may aim at it
            if (const auto& acting = card()->actConfig) acting->away = true;  // he may have come back turned
            card()->MarkResetting(CardResetting::CardColor);
            card()->ResetSelfLight();
        }
        node->Reset();
        node->NotifyRevive();
        if (card() && card()->animator) card()->animator->Rebind();
        node->InitAnimatior();
    }
    roleState = State::Unknown;
}

// ---- its timelines -------------------------------------------------------------------------------------------------------------

void Role::PlayDirector(Ref<EpisodeAction> action, SkillType skillType, const Binder& bind) {
    REPLACEABLE(PlayDirector, action, skillType, bind);
    if (!director) return RemoveState(State::OnHit);
    player->PlayOn(director, action->skill, [&](auto playing, auto timeline) {
        RemoveState(State::OnHit);
        if (!action->parent) StepForward();  // a hit on the master is felt by whoever stands there
        bind.Try(playing, timeline);
    });
}

bool Role::IsPlayingSkill() {
    REPLACEABLE(IsPlayingSkill);
    return director && director->IsPlaying();
}
bool Role::IsPlayingSkill(double fixDuring) {
    REPLACEABLE(IsPlayingSkill, fixDuring);
    return IsPlayingSkill() && director->time() < fixDuring;
}
void Role::StopDirector(Ref<Episode> episode) {
    REPLACEABLE(StopDirector, episode);
    StopAllDirector();
}
void Role::StopAllDirector() {
    REPLACEABLE(StopAllDirector);
    if (const auto playing = director) playing->Stop();
}
void Role::SetSkillType(Ref<Episode> episode, SkillType skillType) {
    REPLACEABLE(SetSkillType, episode, skillType);
    AddState(State::OnHit);
}
void Role::SetDirector(Ref<TimelineDirector> other, Ref<SceneObject> object) {
    REPLACEABLE(SetDirector, other, object);
    director = other;
}
Ref<Transform> Role::GetRoleTransform() {
    REPLACEABLE(GetRoleTransform);
    return director ? director->transform : nullptr;
}

}
