#include "minigames/games/app_shell_b/vombril/Skills.h"
#include "engine/physics/physics.h"

DESCRIBE(VombrilEnter::TriggerSkill, engine::Component) { STATE(TriggerStay) }
DESCRIBE(VombrilEnter::AnimCallBack, engine::Component) {
    STATE(OnAnimCallBack)
    METHODS(PlayerAnimCallBack)
}
DESCRIBE(VombrilEnter::PlayerAnimProxy, engine::Component) {
    FIELDS(skillList, boxList)
    STATE(animTR, rootRT, contact, atkAction, completeAction)
}
DESCRIBE(VombrilEnter::SkillProxy, engine::Component) { FIELDS(skillList, boxEffectList, skinList, EffectStrong) }
DESCRIBE(VombrilEnter::ClearTrail, engine::Component) {}
DESCRIBE(VombrilEnter::RotateProxy, engine::Component) { FIELDS(speed) }

namespace VombrilEnter {

Skin::Skin(const Ref<Transform>& figure, const char* body) {
    const auto first = figure->Find(body);
    if (!first) return;
    material_ = first->GetComponent<Renderer>()->sharedMaterial();
    for (auto& part : figure->GetComponentsInChildren<Renderer>(true))
        if (part->sharedMaterial() == material_) parts.Add(part);
}
void Skin::Paint(Ref<Material> v) {
    material_ = v;
    for (auto& part : parts) part->sharedMaterial(v);
}

void TriggerSkill::OnTriggerEnter(Ref<Collider> other) {
    if (IsOn(other->object, "Default") || IsOn(other->object, ENEMY_LAYER)) TriggerStay.Try(other->object);
}

// ---- the double ------------------------------------------------------------------------------------------------------------------

void PlayerAnimProxy::Awake() {
    rootRT = transform->Find("char");
    animator = rootRT->GetComponent<Animator>();
    rootRT->object->NeedComponent<AnimCallBack>()->OnAnimCallBack = {this, &PlayerAnimProxy::OnEvent};
    mr = Skin(transform, "char/body01");
    object->SetActive(false);
}
void PlayerAnimProxy::OnEnable() {
    for (auto& skill : skillList) {
        skill->TriggerStay = contact;
        skill->object->SetActive(false);
    }
}
void PlayerAnimProxy::OnDisable() {
    for (auto& skill : skillList) skill->TriggerStay = {};
}
void PlayerAnimProxy::LateUpdate() {
    if (animTR) transform->SetPlace(animTR->position(), animTR->rotation());
}

void PlayerAnimProxy::SetData(float boxSize, Ref<Material> material, const std::string& animName, Callback<void()> atk,
                              Callback<void()> complete) {
    object->SetActive(true);
    mr.Paint(material);
    atkAction = atk;
    completeAction = complete;
    for (auto& glove : boxList) glove->localScale(Vector3::one * boxSize);
    LateUpdate();
    shell.SendMsg(SendType::SkillStart);
    StartRoutine(Play(animName));
}
Routine PlayerAnimProxy::Play(std::string animName) {
    co_await NextFrame();
    animator->SetTrigger(animName);
}
void PlayerAnimProxy::OnEvent(std::string text) {
    if (text == "ATK") atkAction.Try();
    if (text != "Complete") return;
    completeAction.Try();
    shell.SendMsg(SendType::SkillComplete);
}
void PlayerAnimProxy::ClearData() {
    atkAction = completeAction = {};
    rootRT->localRotation({});
    object->SetActive(false);
}

// ---- volumes and trails ----------------------------------------------------------------------------------------------------------

void SkillProxy::Awake() {
    ShowTrails(false);
    if (skinList.empty())
        for (auto& part : GetComponentsInChildren<MeshRenderer>()) skinList.Add(part->object);
}
void SkillProxy::ShowSkill(int index) {
    for (int i = 0; i < skillList.count(); ++i) skillList[i]->object->SetActive(i == index);
    ShowBoxEffect();
}
void SkillProxy::HideSkill() {
    for (auto& skill : skillList) skill->object->SetActive(false);
}

void SkillProxy::ShowTrails(bool shown) {
    for (auto& trail : boxEffectList) trail->object->SetActive(shown);
}
void SkillProxy::ShowBoxEffect() {
    isStop = false;
    ShowTrails(true);
}
void SkillProxy::HideBoxEffect() {
    if (!object->active()) return ShowTrails(false);
    isStop = true;
    if (!Running(CoHide)) CoHide = StartRoutine(HideTrails());
}
Routine SkillProxy::HideTrails() {
    while (isStop && boxEffectList[0]->positionCount() > 2) co_await NextFrame();
    if (!std::exchange(isStop, false)) co_return;  // shown again meanwhile
    ShowTrails(false);
}

}
