#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "minigames/games/grow_fight_demolish/eblorn/PlayerCtrl.h"
#include "engine/ui/input.h"

DESCRIBE(Eblorn::CameraManager, engine::Component) {
    FIELDS(UICamera, MainCamera, XscreenLimit, YscreenLimit)
    STATE(player)
    STATIC_ALIAS(instance, Instance)
}
DESCRIBE(Eblorn::AudioManager, engine::Component) {
    STATE(acDict)
    STATIC_ALIAS(instance, Instance)
    METHODS(PlayEffectAC, StopEffectAC)
}
DESCRIBE(Eblorn::FXManager, engine::Component) {
    STATE(particles)
    STATIC_ALIAS(instance, Instance)
    METHODS(PlayFX)
}
DESCRIBE(Eblorn::FingerGuide, engine::Component) {
    FIELDS(extendTrans)
    STATE(finger, text, guiding)
    METHODS(FingerMove, ExtendTip)
}

namespace Eblorn {

constexpr float SweepHeight = 1.3f, SweepTime = 1.5f;

void CameraManager::Awake() {
    WithInstance::Awake();
    player = transform->parent()->parent()->Find("Player")->GetComponent<PlayerCtrl>()->head;
}

void CameraManager::Update() {
    if (!GameManager::Instance->CameraMove) return;
    Vector3 head = player->transform->position(), seen = MainCamera->WorldToViewportPoint(head);
    tween.Kill();
    if (seen.x < XscreenLimit.x || seen.x > XscreenLimit.y || seen.y < YscreenLimit.x || seen.y > YscreenLimit.y)
        tween = Tweens::MoveY(transform, head.y, 1);
}

void AudioManager::Awake() {
    WithInstance::Awake();
    for (auto& child : transform->children()) acDict[child->name()] = child->GetComponent<AudioSource>();
}

void AudioManager::PlayEffectAC(const std::string& clip, bool ifBreak) {
    if (GameManager::Instance->gaming && (ifBreak || !acDict[clip]->isPlaying())) acDict[clip]->Play();
}

void FXManager::Awake() {
    WithInstance::Awake();
    for (auto& child : transform->children()) particles[child->name()] = child->GetComponent<ParticleSystem>();
}

void FXManager::PlayFX(const std::string& effect, Vector3 position, float destroyTime) {
    auto copy = Instantiate(particles[effect], position, Quaternion::identity, transform);
    copy->object->SetActive(true);
    copy->Play();
    Destroy(copy->object, destroyTime);
}

void FingerGuide::Awake() {
    finger = transform->Find("Finger");
    text = transform->Find("Text")->GetComponent<Text>();
    text->text(EblornEnter::Instance()->promptStr1());
}

Vector3 FingerGuide::Over(Ref<Transform> thing) const {
    auto cameras = CameraManager::Instance;
    Vector3 place;
    UiGeometry::ScreenToWorldPoint(As<RectTransform>(UIManager::Instance->transform),
                                   cameras->MainCamera->WorldToScreenPoint(thing->position()), cameras->UICamera, place);
    return place;
}

void FingerGuide::FingerMove(Ref<Transform> start) {
    guiding = true;
    finger->position(Over(start));
    tween = Tweens::MoveY(finger, SweepHeight, SweepTime).SetRelative().SetEase(Ease::Linear).SetId("FingerMove");
    tween.OnComplete([self = Ref(this), start] { self->FingerMove(start); });
}

void FingerGuide::ExtendTip(Ref<Transform> extend) {
    guiding = true;
    finger->object->SetActive(false);
    text->transform->position(Over(extend));
    text->text(EblornEnter::Instance()->promptStr2());
}

void FingerGuide::Update() {
    if (!guiding || !Input::ButtonDown()) return;
    tween.Kill();
    guiding = false;
    object->SetActive(false);
}

}
