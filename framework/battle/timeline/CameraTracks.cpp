#include "framework/battle/timeline/CameraTracks.h"
#include "engine/math/random.h"
#include "framework/battle/effects/ParticleSystemDriver.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(ShowModelCameraStyleAssets, DataAsset) {
    FIELDS(offsetCurve_x, offsetCurve_y, offsetCurve_z, roteCurve_x, roteCurve_y, roteCurve_z)
    VIEWS(StartOffset, EndOffset, MinRote, MaxRote)
}
DESCRIBE(CameraStyleAssets, ShowModelCameraStyleAssets) {
    FIELDS(CameraRoot, FOV, startBlendDuring, startBlendCurve, endBlendDuring, endBlendCurve, needHidOthers, baseOnCurrentRote, autoLookAt)
}
DESCRIBE(SkillCameraBehaviour::CamType) {
    VALUES(Skill, Attacker, Defender, Both)
    OTHER_NUMBERS
}
DESCRIBE(SkillCameraBehaviour) {
    FIELDS(m_type, triggerRate, FOV, blendDuring, BlendCurve, needHidOthers, styleAsset, attackerFocus, defenderFocus)
}
DESCRIBE_CLIP(SkillCameraClip)
DESCRIBE(SkillCameraTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(CameraShakeBehaviour) { FIELDS(signalSourceAsset, amplitudeGain, frequencyGain) }
DESCRIBE_CLIP(CameraShakeClip)
DESCRIBE(CameraShakeTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(ShakeScreenCfg) { FIELDS(amplitudeGain, frequencyGain, duration, expandParams, signalSource) }
DESCRIBE(ShakeScreenCfgAsset, DataAsset) { FIELDS(shakeScreenCfg) }
DESCRIBE(ShowModelCameraBehaviour) { FIELDS(styleAsset) }
DESCRIBE_CLIP(ShowModelCameraClip)
DESCRIBE(ShowModelCameraTrack, TimelineTrack) {}
DESCRIBE(ShowCameraAnim, Component) { METHODS(Play, IsPlaying) }

Vector3 ShowModelCameraStyleAssets::OffsetAt(float percent) const {
    return {offsetCurve_x.Evaluate(percent), offsetCurve_y.Evaluate(percent), offsetCurve_z.Evaluate(percent)};
}

Vector3 ShowModelCameraStyleAssets::RoteAt(float percent) const {
    return {roteCurve_x.Evaluate(percent), roteCurve_y.Evaluate(percent), roteCurve_z.Evaluate(percent)};
}

// ---- shots of a skill ----------------------------------------------------------------------------------------------------------

void SkillCameraTrack::Hand(Behaviour& clip, Bound bound) {
    clip.node = bound;
    clip.player = player;
    clip.dest = dest;
    clip.triggerRate = triggerRate;
}

void SkillCameraBehaviour::GraphStart() { isBlock = Random::Range(0, 100) > triggerRate; }

void SkillCameraBehaviour::SetBlend(float seconds, const Curve& curve) {
    if (player && player->hub && player->hub->CameraBrain) player->hub->CameraBrain->defaultBlend = {seconds, curve};
}

void SkillCameraBehaviour::ClipPlay(const FrameInfo&) {
    if (isBlock || !player || !(contorller = player->cameraRigController) || !contorller->enableSkillCamera) return;
    contorller->Recover();
    m_type == CamType::Skill ? CloseUp() : Refocus();
    SetBlend(blendDuring, BlendCurve);
}

void SkillCameraBehaviour::Mount() {
    FOV = styleAsset->FOV;
    BlendCurve = styleAsset->startBlendCurve;
    blendDuring = styleAsset->startBlendDuring;
    needHidOthers = styleAsset->needHidOthers;
    if (!(camNode = TakeEffect(styleAsset->CameraRoot)) || !(camTrans = camNode->transform()->Find("Root"))) return;
    camTrans->localPosition(styleAsset->StartOffset());
    camNode->transform()->SetPlace(node->transform->position(), styleAsset->baseOnCurrentRote ? node->transform->rotation() : Quaternion());
    contorller->skillVC->transform->SetParent(camTrans);
}

static void ShowCard(const Ref<BattleActorNode>& node) {
    if (CardOn(node) && !(node->role && node->role->IsDead())) node->card->object->SetActive(true);
}

void SkillCameraBehaviour::CloseUp() {
    if (styleAsset && styleAsset->CameraRoot && node) Mount();
    const auto camera = contorller->skillVC;
    camera->transform->localPosition({});
    camera->transform->localEulerAngles({0, 180, 0});
    camera->object->SetActive(true);
    camera->fieldOfView = FOV;
    camera->nearClipPlane = 1;
    camera->farClipPlane = 500;
    ShowCard(node);  // the close-up that this one cuts off may have hidden them
    for (auto& target : dest) ShowCard(target);
    if (needHidOthers && player->hub && player->hub->actorManager) HideOthers();
}

void SkillCameraBehaviour::HideOthers() {
    otherNodes = player->hub->actorManager->nodeList;
    std::erase_if(otherNodes, [&](auto& other) { return !other || other == node || dest.Contains(other); });
    for (auto& other : ActorNodes(otherNodes)) {
        if (other->Hud) other->Hud->SetAlpha(0);
        if (other->card) other->card->object->SetActive(false);
    }
}

void SkillCameraBehaviour::Refocus() {
    if (m_type < CamType::Attacker || m_type > CamType::Both) return;
    contorller->ClearTargetGroup();
    if (m_type != CamType::Defender) {
        contorller->attacker = attackerFocus;
        if (auto card = CardOn(node)) contorller->AttackFouces(card->transform);
        else
            LogInfo(
                Format("攻击者 找不到 parent={} nodeid={},card=", node ? node->transform->parent()->name() : "", node ? node->name() : ""));
    }
    if (m_type == CamType::Attacker) return;
    contorller->defender = defenderFocus;
    for (auto& target : dest)
        if (auto card = CardOn(target)) contorller->DefendFouces(card->transform);
}

void SkillCameraBehaviour::PrepareFrame(const FrameInfo&) {
    if (!camNode || !camNode->gameObject || !node) return;
    constexpr int LastMirroredOrder = 5;
    const Vector3 targetPos = (node->card ? node->card->transform : node->transform)->position();
    camNode->transform()->position(targetPos);
    if (!styleAsset->autoLookAt) camNode->transform()->localEulerAngles(styleAsset->DoCircle(progress()));
    if (!camTrans) return;
    if (styleAsset->autoLookAt) styleAsset->UpdateLoockAt(*camTrans, targetPos);
    camTrans->localPosition(styleAsset->DoMove(progress()) * Vector3(node->order > LastMirroredOrder ? 1 : -1, 1, 1));
}

// Also when the stage has gone meanwhile: the rig's camera must not go into the pool with its mount.
void SkillCameraBehaviour::ClipPause(const FrameInfo&) {
    if (contorller && m_type != CamType::Skill) contorller->Recover();
    else if (contorller && contorller->skillVC) {
        if (!camTrans || contorller->skillVC->transform->parent() == camTrans) {  // else a newer shot has taken it
            contorller->skillVC->object->SetActive(false);
            contorller->skillVC->transform->SetParent(contorller->transform);
        }
        if (styleAsset) SetBlend(styleAsset->endBlendDuring, styleAsset->endBlendCurve);
    }
    GiveBackEffect(camNode);
    for (auto& other : std::exchange(otherNodes, {})) {
        ShowCard(other);
        if (other && other->Hud) other->Hud->SetAlpha(1);
    }
}

void CameraShakeBehaviour::ClipPlay(const FrameInfo&) {
    if (!impulseSource) return;
    auto& shake = impulseSource->definition;
    shake.amplitudeGain = amplitudeGain;
    shake.frequencyGain = float(frequencyGain);
    shake.attackTime = float(duration);
    shake.rawSignal = signalSourceAsset;
    impulseSource->Generate();
}

// ---- in a showcase -------------------------------------------------------------------------------------------------------------

void ShowModelCameraBehaviour::ClipPlay(const FrameInfo&) {
    if (!node.object()) node = director->object;
    if (!styleAsset) LogError("styleAsset is null !!!!");
    if (!node) LogError("node is null !!!!");
}

void ShowModelCameraBehaviour::PrepareFrame(const FrameInfo&) {
    if (!styleAsset || !node) return;
    node->transform->localEulerAngles(styleAsset->DoCircle(progress()));
    node->transform->localPosition(styleAsset->DoMove(progress()));
}

void ShowCameraAnim::Awake() {
    timelineDirector = GetComponent<TimelineDirector>();
    initPos = transform->localPosition();
    initRot = transform->localRotation();
}

void ShowCameraAnim::Play(float, const Ref<TimelineAsset>& asset, const Ref<Animator>& animator) {
    transform->localPosition(initPos);
    transform->localRotation(initRot);
    runtimeAnimtor = animator;
    timelineDirector->asset(asset);
    if (!asset) return LogError("资源UI模型相机TimeLine加载失败");
    isPlay = animator && animator->HasState(0, "ShowUI");
}

void ShowCameraAnim::Update() {
    if (!isPlay || !runtimeAnimtor) return;
    if (const auto state = runtimeAnimtor->CurrentState(); !state.IsName("ShowUI") || state.normalizedTime < 0.9f) return;
    isPlay = false;
    timelineDirector->Play();
}
