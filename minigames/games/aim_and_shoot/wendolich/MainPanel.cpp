#include "minigames/games/aim_and_shoot/wendolich/MainPanel.h"
#include "engine/data/builtin.h"
#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"

using namespace engine;

DESCRIBE(Wendolich::MainPanel, Component) {
    FIELDS(levelTitle, dragTip, bombClickTip, healthImg, healthSprite, usedSprite, slider)
    STATICS(Instance)
    METHODS(RefreshLevelTitle, RefreshLevelTitleNum, GetUICamScreenPos)
}
DESCRIBE(Wendolich::DragFinger, Component) { FIELDS(finger, circle) }
DESCRIBE(Wendolich::AudioManager, Component) {
    FIELDS(isGlobal)
    STATICS(Instance)
}
DESCRIBE(Wendolich::BanTextEffect, Component) {}
DESCRIBE(Wendolich::Smoke, Component) {
    FIELDS(autoDestory, destoryTime)
    METHODS(DestorySelf)
}

namespace Wendolich {

void MainPanel::Awake() {
    WithInstance::Awake();
    slider->onValueChanged.Add([](float value) { Instance->OnSliderValueChange.Try(value); });
}

void MainPanel::Init() {
    bombClickTip->object->SetActive(false);
    for (auto part : {slider->object, dragTip->object}) part->SetActive(!Level()->isSingleScreen());
    slider->interactable(false);
}

void MainPanel::RefreshHealthImg(int health, int bulletId) {
    for (int i = 0; i < healthImg.count(); ++i)
        healthImg[i]->sprite((i < WendolichBehaviour::MostBirds - health ? usedSprite : healthSprite)[bulletId]);
}

Vector2 MainPanel::GetUICamScreenPos(Ref<SceneObject> obj) const { return uiCam()->WorldToScreenPoint(obj->transform->position()); }

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void DragFinger::ShowGuildFinger() {
    finger->color = Color(1, 1, 1, 1);
    object->SetActive(true);
}

TweenSequence DragFinger::BeginShow(Vector3 place, float size) {
    quence.Kill();
    auto show = Tweens::Sequence();
    quence = show.SetLoops(-1).SetTarget(transform);
    object->SetActive(true);
    transform->position(place);
    finger->transform->localScale(Vector3::one * size);
    return show;
}

void DragFinger::ShowGuidAnimation(Vector3 startPos, Vector3 endPos) {
    auto show = BeginShow(startPos, 1.1f);
    show.Append(Tweens::ScaleTo(finger->transform, 1, 0.5f)).Join(Tweens::FadeTo(finger, 1, 0.3f));
    show.Append(Tweens::MoveTo(transform, endPos, 1)).Append(Tweens::FadeTo(finger, 0, 0.3f));
}
void DragFinger::HideGuideAnimation() {
    quence.Kill();
    HideGuildFinger();
}

void DragFinger::ShowGuildClickAnimation(Vector3 startPos) {
    auto show = BeginShow(startPos, 1.5f);
    circle->object->SetActive(true);
    show.Append(Tweens::ScaleTo(finger->transform, 2, 0.5f)).Join(Tweens::ScaleTo(circle, 0.8f, 0.5f));
    show.Append(Tweens::ScaleTo(finger->transform, 1.5f, 0.5f)).Join(Tweens::ScaleTo(circle, 1, 0.5f));
}
void DragFinger::HideGuildClickAnimation() {
    HideGuideAnimation();
    finger->transform->localScale(Vector3::one);
    circle->object->SetActive(false);
}

// ---- sound and effects ---------------------------------------------------------------------------------------------------------

void AudioManager::OnAwake() {
    for (auto source : {&Player, &sePlayer, &envPlayer}) *source = object->AddComponent<AudioSource>();
    Player->loop = true;
}

Ref<AudioClip> AudioManager::Named(const std::string& name) { return LoadBuiltIn<AudioClip>(name); }

void AudioManager::Restart(Ref<AudioSource> source, Ref<AudioClip> clip, float volume) {
    source->Stop();
    source->clip(clip);
    source->volume = volume;
    source->Play();
}

void AudioManager::PlaySeSoundOnObject(Ref<AudioClip> clip, Ref<SceneObject> go, float volume) {
    auto source = go->NeedComponent<AudioSource>();
    source->volume = volume;
    source->PlayOnce(clip);
}

void BanTextEffect::OnEnable() {
    Tweens::ScaleTo(transform, 1.1f, 0.2f).OnComplete([text = transform] { Tweens::ScaleTo(text, 1, 0.2f); });
}

void Smoke::Start() {
    if (autoDestory) CallLater("DestorySelf", destoryTime);
}

}
