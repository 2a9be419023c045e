#include "framework/battle/timeline/ParticleTracks.h"
#include "framework/battle/Authoring.h"
#include "framework/battle/effects/Flight.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/core/Config.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(ParticleAttackBehaviour) { FIELDS(prefab, prefab_LOD, bulletFromLastNode, maskFlag, unpackRelation) }
DESCRIBE_CLIP(ParticleAttackClip)
DESCRIBE(ParticleAttackTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(ExParticleBehaviour) { FIELDS(prefab, prefab_LOD, maskFlag) }
DESCRIBE_CLIP(ExParticleAttackClip)
DESCRIBE(ExParticleAttackTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(CrazingBehaviour) { FIELDS(prefab) }
DESCRIBE_CLIP(CrazingClip)
DESCRIBE(CrazingTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(PlayablePrefabBehaviour) { FIELDS(prefab) }
DESCRIBE(PlayablePrefabAsset, ClipAsset) {
    ALIAS(template, template_)
    FIELDS(source)
}

void EffectBehaviour::Keep(std::shared_ptr<ParticleSystemDriver> driver) {
    if (!authoringPreview) driver->PrepareParticleSystem(float(duration));
    drivers.Add(std::move(driver));
}

void EffectBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>&) {
    for (auto& driver : drivers) driver->Simulate(float(time), float(duration));
}

void EffectBehaviour::GraphStop() {
    for (auto& driver : std::exchange(drivers, {})) driver->Destroy();
}

void AttackEffectBehaviour::ChoosePrefab() {
    constexpr int CheapestEffects = 3;
    if (player && player->effect_level == CheapestEffects && prefab_LOD) prefab = prefab_LOD;
}

void AttackEffectBehaviour::GraphStart() {
    ChoosePrefab();
    const int copies = !dest.empty() ? dest.count() : source || parent ? 1 : 0;
    for (int i = 0; i < copies; ++i) Keep(std::make_shared<ParticleSystemDriver>(prefab, maskFlag));
    if (dest.empty() && !source && parent) drivers.Last()->Attach(parent, {});
}

void AttackEffectBehaviour::Launch(const Ref<BattleActorNode>& from) {
    for (int i = 0; i < drivers.count(); ++i) {
        const auto driver = drivers[i];  // an effect's own timeline may stop this one
        if (!dest.empty()) driver->Attach(from, dest[i], i);
        else if (source) driver->Attach(source, source, i);
        if (driver->instance) driver->Play();
    }
}

void AttackEffectBehaviour::ClipPause(const FrameInfo&) {
    for (int i = 0; i < drivers.count(); ++i) std::shared_ptr(drivers[i])->Clear();
}

void ParticleAttackTrack::Hand(Behaviour& clip, Bound bound) {
    AttackEffectTrack::Hand(clip, bound);
    if (bound) clip.lastDest = lastDest;
}

void ParticleAttackBehaviour::GraphStart() {
    if (player) maskFlag = player->blackMaskFlag;
    if (unpackRelation) return ChoosePrefab();
    LogInfo("初始化上一个受击者:" + (lastDest ? lastDest->name() : ""));
    AttackEffectBehaviour::GraphStart();
}

void ParticleAttackBehaviour::ClipPlay(const FrameInfo&) {
    if (!unpackRelation) return Launch(bulletFromLastNode && lastDest ? lastDest : source);
    for (auto& target : dest) ParticleExtraDriver::Instance()->PlayParticle(prefab, float(duration), source, target, 0);
}

void ExParticleBehaviour::ClipPause(const FrameInfo& info) {
    AttackEffectBehaviour::ClipPause(info);
    if (auto card = CardOn(source)) card->transform->localRotation({});
}

void CrazingBehaviour::GraphStart() {
    if (!source || !Dravo::Base::Config::EnableCrazingBehaviour) return;
    auto driver = std::make_shared<ParticleSystemStencilDriver>(prefab);
    if (!authoringPreview) driver->InitStencilData();
    Keep(driver);
}

void CrazingBehaviour::ClipPlay(const FrameInfo&) {
    if (drivers.empty() || !source || !Dravo::Base::Config::EnableCrazingBehaviour) return;
    const auto driver = drivers[0];
    driver->Attach(source, source, 0);
    driver->Play();
}

std::unique_ptr<ClipBehaviour> PlayablePrefabAsset::CreateBehaviour(TimelineDirector& director) {
    auto made = std::make_unique<PlayablePrefabBehaviour>(template_);
    made->source = director.Resolve<SceneObject>(source);
    return made;
}

void PlayablePrefabBehaviour::ClipPlay(const FrameInfo&) {
    GiveBackEffect(instance);  // after a pause
    if (prefab) instance = TakeEffect(prefab, source ? source->transform : nullptr);
}
