#include "minigames/games/casual/fahemborel/Panels.h"
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fahemborel/FaHemborelEnter.h"

DESCRIBE(FaHemborel::GameUI, engine::Component) {
    FIELDS(menu, ingame, levelfail, levelcomplete, coinspos, coinscount)
    STATICS(instance)
    METHODS(TapToPlay, Restart, Retry, Next, LevelCompleted, LevelFailed, ParticleEffect, PrivacyPolicy)
}
DESCRIBE(FaHemborel::uimanager, engine::Component) {
    FIELDS(col, menu, ingame, levelcomplete, NEXT, finishparticle)
    STATICS(instance)
    METHODS(TapToPlay, Restart, Next, LevelCompleted, LevelFailed, NEXTLEVEL, finishparticleeffect, levelfail_ads, PrivacyPolicy)
}
DESCRIBE(FaHemborel::Menu, engine::Component) {
    FIELDS(title, tapToStart)
    STATICS(instance)
    METHODS(loadnextlevel, PrivacyPolicy)
}
DESCRIBE(FaHemborel::LevelComplete, engine::Component) {
    FIELDS(mytag, smileytag, tags, smileytags)
    STATICS(instance)
    METHODS(NEXTLEVEL)
}
DESCRIBE(FaHemborel::LevelFail, engine::Component) {
    FIELDS(mytag, mysmileytag, tags, smileytags)
    STATICS(instance)
}
DESCRIBE(FaHemborel::GuidanceHand, engine::Component) {
    FIELDS(startPosi, endPosi, canvas, hand)
    STATE(hit)
}
DESCRIBE(FaHemborel::AudioManager, engine::Component) {
    FIELDS(audioSource, rotationSound, levelComplete, levelFail, Coinn)
    STATICS(instance)
    METHODS(PlayRotationSound, PlayLevelComplete, PlayLevelFail, CoinSOUND)
}

namespace FaHemborel {

// ---- screens ---------------------------------------------------------------------------------------------------------------------

void LoadNextScene() { LoadScene(std::to_string(Scene::active()->number() + 1)); }

void CountToThree(const char* key) {
    int raised = Preferences::GetInt(key) + 1;
    Preferences::SetInt(key, raised > 2 ? 0 : raised);
}

static bool MenuPassed() { return Preferences::GetInt("once") == 1; }

static void StartPlay(Ref<SceneObject> menu, Ref<SceneObject> ingame) {
    menu->SetActive(false);
    ingame->SetActive(true);
    Preferences::SetInt("once", 1);
}

static void LoadNamedNext() {
    constexpr int Scenes = 40;
    int next = int(ToInteger(Scene::active()->name()).value_or(0)) + 1;
    LoadScene(std::to_string(next == Scenes + 1 ? 1 : next));
}

static void ShowOneOf(const List<Ref<Sprite>>& pictures, Ref<Image> on) {
    if (pictures.empty()) return;
    on->sprite(pictures[Random::Range(0, pictures.count())]);
    on->SetNativeSize();
}

void GameUI::Start() {
    if (MenuPassed()) TapToPlay();
}
void GameUI::TapToPlay() { StartPlay(menu, ingame); }
void GameUI::Restart() { LoadScene(Scene::active()->name()); }
void GameUI::Next() { LoadNamedNext(); }
void GameUI::LevelCompleted() {
    levelcomplete->SetActive(true);
    levelfail->SetActive(false);
    ingame->SetActive(false);
    CallLater("ParticleEffect", 0.5f);
}
void GameUI::LevelFailed() {
    levelcomplete->SetActive(false);
    ingame->SetActive(false);
    levelfail->SetActive(true);
}

void uimanager::Start() {
    if (MenuPassed()) TapToPlay();
}
void uimanager::TapToPlay() { StartPlay(menu, ingame); }
void uimanager::Restart() {
    LoadScene(Scene::active()->name());
    levelfail_ads();
}
void uimanager::Next() { LoadNamedNext(); }
void uimanager::LevelCompleted() {
    levelcomplete->SetActive(true);
    ingame->SetActive(false);
    NEXT->SetActive(true);
}
void uimanager::LevelFailed() {
    levelcomplete->SetActive(false);
    ingame->SetActive(false);
}
void uimanager::finishparticleeffect() {
    if (auto particles = FindComponent<ParticleSystem>()) particles->Play();
}

void LevelComplete::Start() {
    ShowOneOf(tags, mytag);
    ShowOneOf(smileytags, smileytag);
}
void LevelFail::Start() {
    ShowOneOf(tags, mytag);
    ShowOneOf(smileytags, mysmileytag);
}

// ---- the hand --------------------------------------------------------------------------------------------------------------------

Vector2 GuidanceHand::OnCanvas(Vector3 place) const {
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(canvas, Vector2(Camera::main()->WorldToScreenPoint(place)), {}, local);
    return local;
}

void GuidanceHand::Start() {
    hand->anchoredPosition(OnCanvas(startPosi->position()));
    Tweens::Sequence()
        .AppendInterval(0.5f)
        .Append(Tweens::AnchoredMoveTo(hand, OnCanvas(endPosi->position()), 2))
        .AppendInterval(0.5f)
        .SetLoops(-1)
        .SetTarget(hand);
}

void GuidanceHand::LateUpdate() {
    if (!hand || !Input::ButtonHeld() || !Camera::main()) return;
    hit = Physics::Raycast(Camera::main()->ScreenPointToRay(Input::pointerPosition()));
    if (hit && (hit.collider->object->tag == "Car1Pos" || hit.collider->object->tag == "car1")) Destroy(hand->object);
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void AudioManager::Awake() {
    if (instance && !instance->dying()) return Destroy(object);
    instance = Ref(this);
    transform->SetParent({});
    KeepAcrossScenes(object);
    FaHemborelEnter::FaHemborelEnter::Instance()->AtSessionEnd([o = object] { DestroyNow(o); });
}

void AudioManager::PlayRotationSound() {
    if (!audioSource->isPlaying()) audioSource->PlayOnce(rotationSound);
}

}
