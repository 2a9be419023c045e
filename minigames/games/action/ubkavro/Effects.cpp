#include "minigames/games/action/ubkavro/Effects.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/ubkavro/TalCameraManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::ListenAnim) {
    FIELDS(anim, action, animName)
    METHODS(ReturnAnimType)
}
DESCRIBE(DezoroRevo::UbKavro::TalAnimManager, Component) {
    STATE(m_listenAnim, HurtStartPrefb, DieaAnimPrefb)
    STATICS(Instance)
    METHODS(AddListenAnim, AddListenStartAnim, AddListenDieAnim)
}
DESCRIBE(DezoroRevo::UbKavro::HurtText) {
    FIELDS(HurtObj, Life)
    METHODS(InitHurtText, DestoryHurtObj)
}
DESCRIBE(DezoroRevo::UbKavro::Effects) {
    FIELDS(Name, EffectObj, Life)
    METHODS(InitEffect, Destory)
}
DESCRIBE(DezoroRevo::UbKavro::TalEffectManager, Component) {
    STATE(effectsPrbList, effectsList)
    STATICS(Instance)
    METHODS(CrestEffect)
}
DESCRIBE(DezoroRevo::UbKavro::UIMusic) {
    FIELDS(audioClip, name)
    VIEWS(GetName)
    METHODS(InitName)
}
DESCRIBE(DezoroRevo::UbKavro::ShotMusic, DezoroRevo::UbKavro::UIMusic) {}
DESCRIBE(DezoroRevo::UbKavro::TalMusicManager, Component) {
    FIELDS(SceneMusic, ShotMusic, musicType, musicEffectType)
    STATICS(Instance)
    METHODS(SwitchSceneMusic, SetShotMusic, SetPropMusic, CloseOrOpenMusic, StopeMusic, CloseOrOpenMusicEffect)
}

namespace DezoroRevo::UbKavro {

static Vector3 Scattered(Vector3 place) {
    const float z = Random::Range(-0.5f, 0.5f), x = Random::Range(-0.5f, 0.5f);
    return place + Vector3(x, 0.1f, z);
}

// ---- the ends of animations ------------------------------------------------------------------------------------------------------

bool ListenAnim::ReturnAnimType() const {
    if (!anim) return false;
    const auto state = anim->CurrentState();
    if (!state.IsName(animName) || state.normalizedTime < 1) return false;
    Callback<void()>(action).Try();  // a copy: it may make the list grow that holds this
    return true;
}

void TalAnimManager::Awake() {
    WithInstance::Awake();
    HurtStartPrefb = transform->Find("HurtStartPrefb")->object;
    DieaAnimPrefb = transform->Find("DieaAnimPrefb")->object;
}

void TalAnimManager::Update() {
    for (int i = 0; i < m_listenAnim.count();) {
        const auto listener = m_listenAnim.Take(i);  // its action may add it anew
        if (listener.anim && !listener.ReturnAnimType()) m_listenAnim.Insert(i++, listener);
    }
}

void TalAnimManager::AddListenAnim(Ref<Animator> anim, Callback<void()> action, const std::string& animName) {
    for (auto& known : m_listenAnim)
        if (known.anim == anim && known.animName == animName) return void(known.action = action);
    m_listenAnim.Add({anim, action, animName});
}

Ref<SceneObject> TalAnimManager::Show(Ref<SceneObject> original, Vector3 pos, const std::string& state, Callback<void()> action) {
    auto effect = Instantiate(original, transform->Find("EffectsGroup"));
    effect->transform->position(pos);
    effect->SetActive(true);
    auto end = [effect, action] {
        action.Try();
        Destroy(effect);
    };
    AddListenAnim(effect->GetComponent<Animator>(), end, state);
    return effect;
}

Ref<SceneObject> TalAnimManager::AddListenStartAnim(Callback<void()> action, Vector3 pos) {
    return Show(HurtStartPrefb, Scattered(pos), "StartAnim", action);
}
Ref<SceneObject> TalAnimManager::AddListenDieAnim(Callback<void()> action, Vector3 pos) {
    return Show(DieaAnimPrefb, pos + Vector3(0.5f, 0.86f, 0), "DieAnim", action);
}

// ---- numbers and flashes ---------------------------------------------------------------------------------------------------------

void HurtText::InitHurtText(Ref<Transform> canvas, Ref<SceneObject> target, Ref<SceneObject> original, int n) {
    HurtObj = Instantiate(original, canvas);
    HurtObj->SetActive(true);
    auto camera = TalCameraManager::Instance->GetComponent<Camera>();
    const float unit = 1 / canvas->GetComponent<Canvas>()->scaleFactor();
    const Vector3 p = camera->WorldToScreenPoint(Scattered(target->transform->position()));
    auto place = HurtObj->transform;
    place->localScale(Vector3::one);
    place->localPosition({unit * (p.x - float(camera->pixelWidth() / 2)), unit * (p.y - float(camera->pixelHeight() / 2)), 0});
    place->localRotation(Quaternion::identity);
    HurtObj->GetComponent<Text>()->text(std::to_string(n));
}

void Effects::InitEffect(const std::string& effectName, Vector3 pos) {
    Name = effectName;
    Life = EffectObj->GetComponent<Animator>()->ClipLength(effectName);
    EffectObj->transform->position(pos);
    EffectObj->SetActive(true);
}

void TalEffectManager::Awake() {
    WithInstance::Awake();
    for (auto& effect : transform->Find("EffectsPrbGroup")->children()) effectsPrbList.Add(effect->object);
}

void TalEffectManager::CrestEffect(const std::string& EffectName, Vector3 pos) {
    for (auto& original : effectsPrbList)
        if (original->name() == EffectName) {
            Effects effect{.EffectObj = Instantiate(original, transform->Find("EffectsGroup"))};
            effect.InitEffect(EffectName, pos);
            effectsList.Add(effect);
        }
}

void TalEffectManager::Update() {
    for (auto& effect : effectsList)
        if ((effect.Life -= Time::frameTime()) <= 0) effect.Destory();
    std::erase_if(effectsList, [](auto& effect) { return effect.Life <= 0; });
}

// ---- music -----------------------------------------------------------------------------------------------------------------------

void UIMusic::InitName() { name = audioClip ? audioClip->name() : ""; }

void TalMusicManager::Awake() {
    WithInstance::Awake();
    for (auto& sound : ShotMusic) sound.InitName();
}

Ref<AudioSource> TalMusicManager::Source(const char* name) const {
    return transform->Find("MusicGroup")->Find(name)->GetComponent<AudioSource>();
}

void TalMusicManager::SwitchSceneMusic(int muiscId) {
    if (!musicType) return;
    auto source = Source("SceneMusic");
    source->Stop();
    source->clip(SceneMusic[muiscId]);
    source->Play();
}

void TalMusicManager::PlayOn(const char* source, const std::string& sound) {
    if (!musicEffectType) return;
    for (auto& known : ShotMusic)
        if (known.name == sound) {
            Source(source)->clip(known.audioClip);
            Source(source)->Play();
        }
}

void TalMusicManager::CloseOrOpenMusic(bool type) {
    musicType = type;
    type ? Source("SceneMusic")->Play() : Source("SceneMusic")->Stop();
}

void TalMusicManager::StopeMusic() {
    Source("ShotMusic")->Stop();
    Source("SceneMusic")->Stop();
}

}
