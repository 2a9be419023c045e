#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"

namespace ZelvorinEnter {

struct AvatarSkin {
    Ref<SceneObject> mode;  // a part of the body
    Ref<Material> originalMat, greyMat;
};

// On the root of every body that the hero can wear: its clips, and the hands that hold guns and trails.
class AvatarControl : public Component {
public:
    Ref<Animation> anim;
    Ref<Transform> palmLNode, palmRNode;
    Ref<SceneObject> trailGoL, trailGoR;
    List<AvatarSkin> avatarSkinArray;  // what turns grey while it isn't owned

    void Awake() override;  // takes the clips that all bodies share
    void SetTrailGoState(bool flag);
    void PlayAnimation_ChangingRole(const std::string& aniName);
    float PlayAnimation_ChangingRole_UpVersion(const std::string& aniName);  // its length
    void PlayAnimation_ShowTrailing(const std::string& aniName) { anim->Play(aniName); }
    void MaterialControl(bool isHave);
};

// Models may carry these two. They do nothing.
class PlayerModeItem : public Component {};
class AnimationTrigger : public Component {};

// Dresses the hero of the level in the body that is worn. Guns and trails are only seen on the screens.
class SkinSys : public WithInstance<SkinSys> {
public:
    Ref<SceneObject> playerMode;
    Ref<AvatarControl> avatarContor;

    void SetPlayerModeComponent();
    void SetSinComponent(SkinType type);
    void ChangeModeAni();
    void OnEnable() override { SetPlayerModeComponent(); }
};

}
