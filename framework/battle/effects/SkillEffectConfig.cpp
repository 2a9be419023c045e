#include "framework/battle/effects/SkillEffectConfig.h"
#include "engine/data/text.h"

using namespace engine;

DESCRIBE(Dravo::Battle::EffectNode) { FIELDS(m_Effect, needScale) }
DESCRIBE(Dravo::Battle::PointEffectNode::RangeType) { VALUES(Point, Row, Team, Center) }
DESCRIBE(Dravo::Battle::PointEffectNode, Dravo::Battle::EffectNode) {
    FIELDS(CreatePoint, forceGround, flipBySide, oriPos, oriQuat, oriScale)
    METHODS(Init)
}
DESCRIBE(Dravo::Battle::SourceEffectNode, Dravo::Battle::PointEffectNode) { FIELDS(offset, PreviewPosition) }
DESCRIBE(Dravo::Battle::DestEffectNode, Dravo::Battle::PointEffectNode) {
    FIELDS(isMainTarget)
    VIEWS(NeedClone)
}
DESCRIBE(Dravo::Battle::BodyEffectNode, Dravo::Battle::EffectNode) { FIELDS(BoneName, synAngle) }
DESCRIBE(Dravo::Battle::FlyEffectNode::StretchMode) {
    VALUES(Stretch_Default, Stretch_XYZ, Stretch_XZ, Stretch_XY, Stretch_X, Stretch_Y, Stretch_Z, Stretch_None)
}
DESCRIBE(Dravo::Battle::FlyEffectNode, Dravo::Battle::EffectNode) {
    FIELDS(NeedClone, flipFlying, forceGround, stretch, sourcePoint, destPoint, overrideY, AutoDest, PreviewTrack, oriPos, oriQuat,
           oriScale, oriWorld2LocalMat)
    METHODS(Init)
}
DESCRIBE(Dravo::Battle::SkillEffectConfig, Component) {
    FIELDS(bodyEffects, sourceEffects, destEffects, flyEffects, direcor)
    METHODS(Initialize, Reset, GetShifaPosClamped, GetShoujiPosClamped, GetRowPosClamped, GetAreaPosClamped, GetCenterPosClamped,
            GetBoneTrans, SetFlyParam, UpdateBodyEffect, UpdateFlyingEffect, UpdateEffect, ResetEffect, ResetFestEffect, ResetFlyingEffect)
    OVERLOAD(Tweak, void(const Ref<Dravo::Battle::ActorNodeBase>&))
    OVERLOAD(Tweak, void(Self::Node, Self::Node, bool))
}

namespace Dravo::Battle {

using RangeType = PointEffectNode::RangeType;

// A copy without the absent ones: scripts may change the list while it is walked.
template<class T> static List<SharedRef<T>> Present(List<SharedRef<T>> items) {
    std::erase_if(items, [](auto& item) { return !item; });
    return items;
}

template<class T> static void RecordPlace(T& item) {
    const auto& t = *item.m_Effect->transform;
    item.oriPos = t.localPosition();
    item.oriQuat = t.localRotation();
    item.oriScale = t.localScale();
}

template<class T> static void RestorePlace(const T& item) {
    if (item.m_Effect) TransformInfo{item.oriPos, item.oriQuat, item.oriScale}.ApplyTo(*item.m_Effect->transform);
}

void PointEffectNode::Init() {
    REPLACEABLE(Init);
    if (!m_Effect) return LogError("技能或者插屏特效的【Body】，【施法】或者【受击】节点有对象缺失！请联系策划同学排查！");
    RecordPlace(*this);
}

void FlyEffectNode::Init() {
    REPLACEABLE(Init);
    if (!m_Effect) return LogError("技能或者插屏特效的【飞行】节点有对象缺失！请联系策划同学排查！");
    RecordPlace(*this);
    oriWorld2LocalMat = m_Effect->transform->worldToLocal();
}

bool DestEffectNode::NeedClone() const {
    REPLACEABLE(NeedClone);
    return CreatePoint == RangeType::Point;
}

void SkillEffectConfig::Awake() {
    REPLACEABLE(Awake);
    for (auto& item : Present(flyEffects)) item->Init();
    for (auto& item : Present(destEffects))
        if (item->flipBySide) item->Init();
    for (auto& item : Present(sourceEffects))
        if (item->flipBySide) item->Init();
    direcor = GetComponent<TimelineDirector>();
}

void SkillEffectConfig::Initialize(int index, const Ref<ActorNodeBase>& node) {
    REPLACEABLE(Initialize, index, node);
    auto prepare = [&](const EffectNode& item, bool mute) {
        if (!item.m_Effect) return;
        if (mute) {
            muteList.Add(item.m_Effect->transform);
            item.m_Effect->SetActive(false);
        } else if (node && node->card && item.needScale) item.m_Effect->transform->localScale(node->card->transform->localScale());
    };
    for (auto& item : Present(bodyEffects)) prepare(*item, index > 0);
    for (auto& item : Present(destEffects))
        if (!item->NeedClone()) prepare(*item, index > 0);
    for (auto& item : Present(flyEffects)) prepare(*item, index > 0 && !item->NeedClone);
    for (int i = 0; i < sourceEffects.count(); ++i)
        if (auto item = sourceEffects[i]) prepare(*item, i != index);
    thisIndex = index;
    object->SetActive(true);
}

void SkillEffectConfig::Tweak(const Ref<ActorNodeBase>& uiNode) {
    REPLACEABLE(Tweak, uiNode);
    IsInit = true;
    baseNode = uiNode;
}

void SkillEffectConfig::Tweak(Node source, Node dest, bool follows) {
    REPLACEABLE(Tweak, source, dest, follows);
    SourceNode = source;
    DestNode = dest;
    IsInit = true;
    autoUpdate = follows;
    const Vector3 start = PlaceSource();
    PlaceDests();
    for (auto& item : Present(flyEffects)) UpdateFlyingEffect(start, currDestPos, item);
}

Vector3 SkillEffectConfig::PointFor(const PointEffectNode& item, Node node, Vector3 own) {
    switch (item.CreatePoint) {
    case RangeType::Row: return GetRowPosClamped(node);
    case RangeType::Team: return GetAreaPosClamped(node);
    case RangeType::Center: return GetCenterPosClamped(node);
    default: return own;
    }
}

bool SkillEffectConfig::FromFarSide() const {
    return SourceNode && DestNode && SourceNode->transform->position().z > DestNode->transform->position().z;
}

void SkillEffectConfig::Place(const PointEffectNode& item, Vector3 at) {
    UpdateEffect(item.m_Effect, at);
    if (item.flipBySide && item.m_Effect) item.m_Effect->transform->localEulerAngles({0, FromFarSide() ? 180.f : 0, 0});
}

Vector3 SkillEffectConfig::PlaceSource() {
    Vector3 start = GetShifaPosClamped(SourceNode);
    if (sourceEffects.empty()) return start;
    int index = sourceEffects.count() == 1 ? 0 : thisIndex;
    if (index >= sourceEffects.count()) {
        LogError(Format("Source is not compare to the hitIndex，Length={}，hit={}", sourceEffects.count(), index));
        index = 0;
    }
    const auto item = sourceEffects[index];
    if (item->forceGround) start.y = GetCenterPosClamped(SourceNode).y;
    else if (item->offset != Vector3::zero && SourceNode) {
        const auto from = SourceNode->card ? SourceNode->card->transform : SourceNode->transform;
        const float side = item->flipBySide && FromFarSide() ? -1 : 1;
        start = from->position() + item->offset * Vector3(side, 1, side) * from->localScale().x;
    }
    start = PointFor(*item, SourceNode, start);
    Place(*item, start);
    return start;
}

void SkillEffectConfig::PlaceDests() {
    Vector3 mainTarget;
    for (auto& item : Present(destEffects)) {
        if (!item->m_Effect) continue;
        currDestPos = PointFor(*item, DestNode, GetShoujiPosClamped(DestNode));
        if (item->forceGround) currDestPos.y = GetCenterPosClamped(DestNode).y;
        if (item->isMainTarget) mainTarget = currDestPos;
        Place(*item, currDestPos);
    }
    if (mainTarget.lengthSquared() > 0) currDestPos = mainTarget;
}

void SkillEffectConfig::UpdateFlyingEffect(Vector3 shifaPos, Vector3 shoujiPos, const SharedRef<FlyEffectNode>& item) {
    REPLACEABLE(UpdateFlyingEffect, shifaPos, shoujiPos, item);
    if (!item->m_Effect) return;
    if (item->forceGround) shifaPos.y = shoujiPos.y = GetCenterPosClamped(SourceNode).y;
    if (item->overrideY) shoujiPos.y = shifaPos.y;
    static const List<Vector3> axes{{0, 0, 0}, {1, 1, 1}, {1, 0, 1}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // by StretchMode
    Flight flight{item->sourcePoint, item->destPoint, item->oriQuat, item->oriScale, item->oriWorld2LocalMat};
    if (item->stretch != FlyEffectNode::StretchMode::Stretch_None) flight.stretched = axes[int(item->stretch)];
    if (item->flipFlying) flight.flipAxis = Vector3::up;
    flight.rolls = false;
    flight.Below(item->m_Effect->transform->parent());
    const auto [position, rotation, scale] = flight.Span(shifaPos, shoujiPos - shifaPos, name());
    item->m_Effect->transform->SetPlace(position, rotation);
    item->m_Effect->transform->localScale(scale);
}

void SkillEffectConfig::UpdateBodyEffect() {
    REPLACEABLE(UpdateBodyEffect);
    if (thisIndex > 0) return;
    if (SourceNode) targetNode = SourceNode;
    else if (baseNode) targetNode = baseNode;
    for (auto& item : Present(bodyEffects)) {
        if (!targetNode || !targetNode->card || !item->m_Effect || !item->m_Effect->activeSelf()) continue;
        const bool onBone = item->BoneName != "null" && !Trim(item->BoneName).empty();
        const auto targetBodyTrans = onBone ? GetBoneTrans(targetNode, item->BoneName) : targetNode->card->transform;
        if (!targetBodyTrans) {
            item->m_Effect->SetActive(false);
            LogError("[Skill Effect] Can't find any bone names[" + item->BoneName + "], please check effect:" + name());
            continue;
        }
        item->m_Effect->transform->position(targetBodyTrans->position());
        if (item->synAngle) item->m_Effect->transform->rotation(targetBodyTrans->rotation());
    }
}

void SkillEffectConfig::LateUpdate() {
    REPLACEABLE(LateUpdate);
    if (!IsInit) return;
    if (!bodyEffects.empty()) UpdateBodyEffect();
    if (!autoUpdate || !SourceNode || !DestNode) return;
    for (auto& item : Present(flyEffects)) UpdateFlyingEffect(GetShifaPosClamped(SourceNode), GetShifaPosClamped(DestNode), item);
}

void SkillEffectConfig::Reset() {
    REPLACEABLE(Reset);
    for (auto& item : Present(bodyEffects)) ResetEffect(item->m_Effect);
    for (auto& item : Present(sourceEffects)) ResetEffect(item->m_Effect);
    for (auto& item : Present(destEffects)) ResetFestEffect(item);
    for (auto& item : Present(flyEffects)) ResetFlyingEffect(item);
    for (auto& muted : std::exchange(muteList, {}))
        if (muted) muted->object->SetActive(true);
    IsInit = false;
    targetNode = nullptr;
}

Vector3 SkillEffectConfig::GetShifaPosClamped(Node node) {
    REPLACEABLE(GetShifaPosClamped, node);
    return !node ? Vector3() : node->card ? node->card->GetShifaPoint(nullptr) : node->transform->position();
}

Vector3 SkillEffectConfig::GetShoujiPosClamped(Node node) {
    REPLACEABLE(GetShoujiPosClamped, node);
    return node && node->card ? node->card->GetShoujiPoint(nullptr) : Vector3();
}

Vector3 SkillEffectConfig::GetRowPosClamped(Node node) {
    REPLACEABLE(GetRowPosClamped, node);
    return node ? node->rowPoint() : Vector3();
}

Vector3 SkillEffectConfig::GetAreaPosClamped(Node node) {
    REPLACEABLE(GetAreaPosClamped, node);
    return node ? node->areaPoint() : Vector3();
}

Vector3 SkillEffectConfig::GetCenterPosClamped(Node node) {
    REPLACEABLE(GetCenterPosClamped, node);
    return node ? node->centerPoint() : Vector3();
}

Ref<Transform> SkillEffectConfig::GetBoneTrans(const Ref<ActorNodeBase>& node, const std::string& boneName) {
    REPLACEABLE(GetBoneTrans, node, boneName);
    if (!node || !node->card) {
        LogError("node is null or card is null");
        return nullptr;
    }
    auto bone = node->card->GetBonePointByName(boneName);
    return bone ? bone : node->card->transform;
}

void SkillEffectConfig::SetFlyParam() { REPLACEABLE(SetFlyParam); }

void SkillEffectConfig::UpdateEffect(const Ref<SceneObject>& go, Vector3 pos) {
    REPLACEABLE(UpdateEffect, go, pos);
    if (go) go->transform->position(pos);
}

void SkillEffectConfig::ResetEffect(const Ref<SceneObject>& go) {
    REPLACEABLE(ResetEffect, go);
    if (go) go->transform->localPosition({});
}

void SkillEffectConfig::ResetFestEffect(const SharedRef<DestEffectNode>& item) {
    REPLACEABLE(ResetFestEffect, item);
    if (item && item->flipBySide) RestorePlace(*item);
}

void SkillEffectConfig::ResetFlyingEffect(const SharedRef<FlyEffectNode>& item) {
    REPLACEABLE(ResetFlyingEffect, item);
    if (item) RestorePlace(*item);
}

}
