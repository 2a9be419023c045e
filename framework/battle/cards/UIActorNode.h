#pragma once
#include "engine/animation/director.h"
#include "framework/battle/stage/ActorNode.h"

namespace engine {
class AudioSource;
}

namespace Dravo::Battle {

class LightController;
class SkillEffectConfig;

// Shows one hero outside a battle: turned, swaying, with its stand effect and perhaps its summoned unit.
class UIActorNode : public ActorNodeBase {
public:
    float maxAngleX = 0, maxAngleY = 0, maxAngleZ = 0;  // of the sway
    float speed = Pi / 2;                               // radians a second
    float angleY_offset = 180;
    bool allowRotate = true;
    List<Ref<SceneObject>> Backgrounds;
    float AngleY_Rotate = 0;  // the turn that the player has chosen
    Ref<Card> summonCard;
    float showEndOffset = 0.1f;  // so long before a stand effect ends the card is asked for one again

    float angleY_Rotate() const;
    void angleY_Rotate(float value);
    void Update() override;
    void AttackTrigger(const std::string& animStr, bool loop, const std::string& loopStr) override;
    void AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation) override;
    void InitAnimatior() override;
    void DettachActor() override;
    void Reset() override;
    void Clear() override;
    void PlayShowUIEffect(const Ref<SceneObject>& effect) override;
    virtual void AttachSummonActor(const Ref<SceneObject>& actor, bool needLoadEffect);
    void DettachSummon();
    void SetBackgroundActive(int index);   // a negative one hides all
    void SetBackgroudActive(bool enable);  // whether it turns

    // Retired.
    void SetMaskScale(Vector2 scale);
    void SetMaskEnable(bool enable);
    void SetEffectEnable(bool enable);
    void RealesTexure();

private:
    Routine PlayStandEffect(Ref<TimelineDirector> director);
};

// The light and shadow of a showcase.
class UIActorNodeConfig : public DataAsset {
public:
    float m_size = 0, m_defaultAngle = 0;
    Color m_mainLightColor, m_subLightColor;
    Quaternion m_mainLightRota, m_subLightRota;
    float m_shadowAlpha = 0, m_shadowLength = 0, m_shadowAngle = 0;
    Color m_ambientColor;
    Ref<DataAsset> uiobject, defaultobject;
};

}

// Plays a timeline on a showcase, where there is no action to bind it to.
class UIAssistant : public engine::Component {
public:
    template<class T> using Ref = engine::Ref<T>;
    using EventHandler = engine::Callback<void(std::string)>;

    Ref<engine::TimelineDirector> director;
    Ref<Dravo::Battle::BattleActorNode> node;
    Ref<engine::AudioSource> audioSource;
    engine::Event<std::string> onEvent;  // "PlayBegin", "PlayEnd"

    void Play(const Ref<engine::TimelineAsset>& timeline);
    void Stop();
    bool IsPlaying() const { return director->IsPlaying(); }
    void RegisterHandler(const EventHandler& handler) { onEvent.Add(handler); }
    void Bind(const Ref<engine::TimelineDirector>& player, const Ref<engine::TimelineAsset>& timeline);

private:
    engine::Routine Watch();
    engine::RoutineHandle routine;
};

// For designers: tunes a showcase's look by hand, and stores it.
class UIHeroHelper : public engine::Component {
public:
    template<class T> using Ref = engine::Ref<T>;

    Ref<Dravo::Battle::LightController> controller;
    int lightGroupIndex = 2;
    Ref<Dravo::Battle::Card> uiActorObj;
    Ref<Dravo::Battle::UIActorNode> node;
    Ref<Dravo::Battle::UIActorNodeConfig> config;
    Ref<Dravo::Battle::SkillEffectConfig> bodyEffect;
    Ref<engine::SceneObject> obj;
    Ref<Dravo::Battle::Card> objCard;
    float ShadowAngle = 0, ShadowLength = 0, ShadowAlpha = 0.6f;
    float tempValue_angle = -1, tempValue_length = -1, tempValue_alpha = -1;  // what was written last
    Ref<engine::SkinnedMeshRenderer> meshRender;
    Ref<engine::Material> targetMat;

    void Start() override;
    void PlayAnimator();
    void ChangeShadow();
    void SaveData();
    void ChangeMat() { objCard->SetupTempMaterial(targetMat); }
    void ResumeOriginMaterial() { objCard->RestoreOriginMaterial(); }
};
