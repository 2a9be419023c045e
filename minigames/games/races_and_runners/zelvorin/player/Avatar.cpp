#include "minigames/games/races_and_runners/zelvorin/player/Avatar.h"
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

DESCRIBE(ZelvorinEnter::AvatarSkin) { FIELDS(mode, originalMat, greyMat) }
DESCRIBE(ZelvorinEnter::AvatarControl, engine::Component) {
    FIELDS(anim, palmLNode, palmRNode, trailGoL, trailGoR, avatarSkinArray)
    METHODS(SetTrailGoState, PlayAnimation_ChangingRole, PlayAnimation_ChangingRole_UpVersion, PlayAnimation_ShowTrailing, MaterialControl)
}
DESCRIBE(ZelvorinEnter::PlayerModeItem, engine::Component) {}
DESCRIBE(ZelvorinEnter::AnimationTrigger, engine::Component) {}
DESCRIBE(ZelvorinEnter::SkinSys, engine::Component) {
    STATE(playerMode, avatarContor)
    STATICS(Instance)
    METHODS(SetPlayerModeComponent, SetSinComponent, ChangeModeAni)
}

namespace ZelvorinEnter {

void AvatarControl::Awake() {
    if (!anim || !Launch::Instance) return;
    for (auto& clip : Launch::Instance->aniClips) anim->AddClip(clip, clip->name());
    anim->animateOffScreen = true;
}

void AvatarControl::SetTrailGoState(bool flag) {
    for (auto& trail : {trailGoL, trailGoR})
        if (trail) trail->SetActive(flag);
}

void AvatarControl::PlayAnimation_ChangingRole(const std::string& aniName) {
    anim->CrossFade(aniName);
    anim->CrossFadeQueued("Show_01");
}
float AvatarControl::PlayAnimation_ChangingRole_UpVersion(const std::string& aniName) {
    anim->Play(aniName);
    anim->CrossFadeQueued("Show_01");
    return anim->Clip(aniName).length;
}

void AvatarControl::MaterialControl(bool isHave) {
    for (auto& skin : avatarSkinArray) {
        auto renderer = skin.mode ? skin.mode->GetComponent<Renderer>() : nullptr;
        if (renderer && skin.originalMat && skin.greyMat) renderer->sharedMaterial(isHave ? skin.originalMat : skin.greyMat);
        else LogError("avatarSkinArray is Null!");
    }
}

void SkinSys::SetPlayerModeComponent() {
    if (playerMode) Destroy(playerMode);
    playerMode =
        Tables()->_playerModeListConfig->GetMode(SkinMgr::Instance().GetPlayModeInfo(SkinMgr::Instance().GetPlayerModeIndex()).modeName);
    if (!playerMode) return;
    playerMode->transform->SetParent(transform, false);
    playerMode->transform->localPosition(Vector3::zero);
    avatarContor = playerMode->GetComponent<AvatarControl>();
    PlayerController::Instance->SetSkin(avatarContor);
    avatarContor->MaterialControl(true);
}
void SkinSys::SetSinComponent(SkinType type) {
    if (type == SkinType::PlayBody) SetPlayerModeComponent();
}
void SkinSys::ChangeModeAni() {
    if (avatarContor) avatarContor->PlayAnimation_ChangingRole("ChangingRole");
}

}
