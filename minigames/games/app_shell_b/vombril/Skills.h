#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lines.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

// What a figure is painted with: the material of its object "body01" and of all other parts that bear it.
class Skin {
public:
    Skin() = default;
    Skin(const Ref<Transform>& figure, const char* body);
    const Ref<Material>& material() const { return material_; }
    void Paint(Ref<Material> v);
    void Own() { Paint(material_->Copy()); }  // changes of its colour are this figure's alone

private:
    List<Ref<Renderer>> parts;
    Ref<Material> material_;
};

// A volume that strikes while a skill shows it.
class TriggerSkill : public Component {
public:
    Callback<void(Ref<SceneObject>)> TriggerStay;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Beside the animator of the double: hears of its clips' events.
class AnimCallBack : public Component {
public:
    Callback<void(std::string)> OnAnimCallBack;
    void PlayerAnimCallBack(std::string text) { OnAnimCallBack.Try(text); }
};

// The animated double that stands in for the fighter while a skill lasts, as loose limbs can't play one.
class PlayerAnimProxy : public Component {
public:
    List<Ref<TriggerSkill>> skillList;
    List<Ref<Transform>> boxList;  // its gloves
    Ref<Transform> animTR;         // the fighter's place, which it keeps to
    Ref<Transform> rootRT;
    Callback<void(Ref<SceneObject>)> contact;    // of a volume
    Callback<void()> atkAction, completeAction;  // of the skill under way

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

    void SetData(float boxSize, Ref<Material> material, const std::string& animName, Callback<void()> atk, Callback<void()> complete);
    void ClearData();

private:
    void OnEvent(std::string text);
    Routine Play(std::string animName);

    Ref<Animator> animator;
    Skin mr;
};

// On the fighter: shows the skills' volumes and the trails of its gloves.
class SkillProxy : public Component {
public:
    List<Ref<TriggerSkill>> skillList;  // the double's
    List<Ref<TrailRenderer>> boxEffectList;
    List<Ref<SceneObject>> skinList;  // what is hidden while the double shows; without any all that can be seen
    Ref<SceneObject> EffectStrong;

    void Awake() override;
    void OnEnable() override { HideSkill(); }
    void ShowSkill(int index);
    void HideSkill();
    void ShowBoxEffect();
    void HideBoxEffect();

private:
    void ShowTrails(bool shown);
    Routine HideTrails();
    bool isStop = false;   // the trails are to go
    RoutineHandle CoHide;  // when they have faded
};

// A trail that starts anew whenever it is shown.
class ClearTrail : public Component {
public:
    void OnEnable() override { GetComponent<TrailRenderer>()->Clear(); }
};

class RotateProxy : public Component {
public:
    float speed = 0;  // degrees a second
    void Update() override { transform->Rotate({0, 0, speed * Time::frameTime()}); }
};

}
