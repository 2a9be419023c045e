#include "minigames/games/block_and_path/dunmerel/Effects.h"
#include "engine/data/preferences.h"

using namespace engine;

DESCRIBE(Dunmerel::ComboTextEffect, Component) {
    FIELDS(scoreObj, comboxObj, scoreText, effectImage, textEffect)
    STATIC_ALIAS(instance, Instance)
    METHODS(ShowScore, ShowCombo)
}
DESCRIBE(Dunmerel::ComboEffectScript, Component) {
    FIELDS(Number, ComboImageList)
    METHODS(ShowCombo)
}
DESCRIBE(Dunmerel::SoundController, Component) {
    FIELDS(audioSound, BGM, button, clipGameOver, clipGameWin, clipExplosion, clipBlockBroken, clipBlockPlace, clipBlockMiss,
           ClipComboSound)
    STATIC_ALIAS(instance, Instance)
    METHODS(SoundPower, MusicPower, OnEventSound, OnEventMusic, SoundStop, SoundPlay, BlockPlace, BlockMiss, BlockBroken, ExplosionSound,
            GameWinSound, GameOverSound, OnEventButtonSound, ComboSound)
}
DESCRIBE(Dunmerel::ButtonSound, Component) {}
DESCRIBE(Dunmerel::FadeAlpha, Component) { FIELDS(fadeCurve) }
DESCRIBE(Dunmerel::DestroyByTime, Component) {
    FIELDS(destroyTime, hideObject)
    METHODS(SetTime)
}

namespace Dunmerel {

void ComboTextEffect::ShowScore(int score) {
    scoreObj->object->SetActive(false);
    scoreObj->object->SetActive(true);
    scoreText->text(std::to_string(score));
    scoreObj->Stop();
    scoreObj->Play();
}

void ComboTextEffect::ShowCombo(bool, int combo) {
    auto text = Instantiate(PrefabManager::Instance->textEffectPrefab, Vector3(3.5f, 5, 0), Quaternion::identity, transform);
    text->SetActive(true);
    if (auto canvas = text->GetComponent<Canvas>()) canvas->sortingOrder -= combo;  // below those that rise before it
    text->GetComponent<ComboEffectScript>()->ShowCombo(combo);
    Tweens::MoveY(text->transform, 7, 0.5f).SetEase(Ease::Linear).SetDelay(float(combo - 1) * 0.5f).OnComplete([text] { Destroy(text); });
}

void ComboEffectScript::ShowCombo(int combo) {
    for (auto& image : ComboImageList) image->object->SetActive(false);
    Number->text(Format("Combo x {}", combo));
    const bool pictured = combo <= ComboImageList.count();
    Number->object->SetActive(!pictured);
    if (pictured) ComboImageList[combo - 1]->object->SetActive(true);
}

void SoundController::Awake() {
    WithInstance::Awake();
    DataInGame::GetData();
}
void SoundController::SoundPower(float volume) {
    audioSound->volume = DataInGame::IsSoundSave = volume;
    Preferences::SetFloat("IsSoundSave", volume);
}

void ButtonSound::Start() {
    GetComponent<Button>()->onClick.Add([] {
        if (auto sound = SoundController::Instance) sound->OnEventButtonSound();  // the click may have closed the level
    });
}

void FadeAlpha::Update() {
    timer_ += Time::frameTime();
    sprite_->color.a = fadeCurve.Evaluate(timer_);
    if (timer_ >= 1) timer_ = 0;
}

void DestroyByTime::Start() {
    if (!hideObject) Destroy(object, destroyTime);
}
void DestroyByTime::FixedUpdate() {
    if (!hideObject || (elapsed_ += Time::fixedStep()) < destroyTime) return;
    elapsed_ = 0;
    object->SetActive(false);
}

}
