#include "minigames/games/casual/fatormelix/Feedback.h"
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"
#include "minigames/games/casual/fatormelix/MainController.h"
#include "minigames/games/casual/fatormelix/ProtectedPreferences.h"

DESCRIBE(tqFaTormelixEnter::CProgress, engine::Component) {
    FIELDS(targetsPercent, maxProgress, stars, rectransform, maxWidth)
    STATE(reachTargets)
    VIEWS(current)
    METHODS(GetReachedTarget)
}
DESCRIBE(tqFaTormelixEnter::ScoreNumber, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(progress)
    STATE(_number)
    METHODS(AddScore)
}
DESCRIBE(tqFaTormelixEnter::Compliment::Type) { VALUES(Threehit, Fourhit, GoodJob, Great, Welldone, Excellent, Awesome) }
DESCRIBE(tqFaTormelixEnter::Compliment, engine::Component) {
    FIELDS(anim, sRenderer, sprites)
    METHODS(DoTask)
}
DESCRIBE(tqFaTormelixEnter::BonusText, engine::Component) {
    FIELDS(textMeshs, text)
    METHODS(SetText)
}
DESCRIBE(tqFaTormelixEnter::GuideType) { VALUES(SwitchBalls, TipSkipBall, TipSwitchBalls) }
DESCRIBE(tqFaTormelixEnter::Guide, engine::Component) { FIELDS(type, content, autoHideAfterTime) }
DESCRIBE(tqFaTormelixEnter::GuideController, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    STATE(guides)
    METHODS(Show, IsShowing, Done)
}
DESCRIBE(tqFaTormelixEnter::DestroyAfterTime, engine::Component) { FIELDS(time) }
DESCRIBE(tqFaTormelixEnter::CRotate, engine::Component) { FIELDS(speed) }
DESCRIBE(tqFaTormelixEnter::DontRotate, engine::Component) {}
DESCRIBE(tqFaTormelixEnter::OnComplete, engine::Component) { METHODS(OnMoveComplete) }
DESCRIBE(tqFaTormelixEnter::Coin, tqFaTormelixEnter::OnComplete) {}
DESCRIBE(tqFaTormelixEnter::SoundType) { VALUES(Shoot, Hit, Explosion, Match, FireBall, MoveBack, Pause, Win, Fail, ChangeColor) }
DESCRIBE(tqFaTormelixEnter::Sound, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(audioSource, loopAudioSource, buttonClips, otherClips)
    METHODS(Play, PlayButton, IsEnabled, SetEnabled)
}
DESCRIBE(tqFaTormelixEnter::MusicType) { VALUES(None, Home, Main1, Main2, Main3) }
DESCRIBE(tqFaTormelixEnter::Music, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(audioSource, musicClips)
    STATE(currentType)
    METHODS(Play, IsEnabled, SetEnabled)
}

namespace tqFaTormelixEnter {

constexpr float BonusShown = 0.7f, BonusFade = 0.3f;
constexpr float FadeStep = 0.2f, FadeInterval = 0.1f, Inaudible = 0.1f;

// ---- score -----------------------------------------------------------------------------------------------------------------------

void CProgress::current(float v) {
    current_ = v;
    const float ratio = maxProgress > 0 ? Clamp01(v / maxProgress) : 0;
    rectransform->sizeDelta({ratio * maxWidth, rectransform->sizeDelta().y});
    reachTargets.resize(targetsPercent.size());
    for (int i = 0; i < targetsPercent.count(); ++i) {
        if (reachTargets[i] || targetsPercent[i] > ratio) continue;
        reachTargets[i] = true;
        stars[i]->SetActive(true);
    }
}

void ScoreNumber::AddScore(int value) {
    _number += value;
    GetComponent<Text>()->text(std::to_string(_number));
    progress->current(progress->current() + float(value));
}

void Compliment::DoTask(Type type) {
    if (!anim->CurrentState().IsName("Idle")) return;
    sRenderer->sprite = sprites[int(type)];
    anim->SetTrigger("show");
}

void BonusText::SetText(const std::string& v) {
    text = v;
    for (auto& mesh : textMeshs) {
        mesh->text = v;
        Tweens::FadeTo(mesh, 0, BonusFade).SetDelay(BonusShown);
        Tweens::Value([mesh] { return mesh->outline.a; }, [mesh](float a) { mesh->outline.a = a; }, 0.f, BonusFade, mesh)
            .SetDelay(BonusShown);
    }
}

// ---- guides ----------------------------------------------------------------------------------------------------------------------

void Guide::Show() {
    content->SetActive(true);
    if (autoHideAfterTime != -1) Timer::Schedule(Ref(this), autoHideAfterTime, {this, &Guide::Hide});
}

List<Ref<Guide>> GuideController::Of(GuideType type) {
    guides = transform->root()->object->GetComponentsInChildren<Guide>();
    List<Ref<Guide>> found;
    for (auto& guide : guides)
        if (guide->type == type) found.Add(guide);
    return found;
}
void GuideController::Show(GuideType type) {
    for (auto& guide : Of(type)) guide->Show();
}
void GuideController::Done(GuideType type) {
    for (auto& guide : Of(type)) guide->Hide();
}
bool GuideController::IsShowing(GuideType type) {
    const auto found = Of(type);
    return !found.empty() && found[0]->content->activeSelf();
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void Sound::Play(SoundType type, float volume) {
    audioSource->volume = volume;
    audioSource->PlayOnce(otherClips[int(type)]);
}
void Sound::PlayButton(int type, float volume) {
    audioSource->volume = volume;
    audioSource->PlayOnce(buttonClips[type]);
}
bool Sound::IsEnabled() const { return ProtectedPreferences::Get("sound_enabled", true).boolean(true); }
void Sound::SetEnabled(bool enabled) {
    ProtectedPreferences::Set("sound_enabled", enabled);
    Start();
}

void Music::Play(MusicType type) {
    if (type == MusicType::None || (type == currentType && audioSource->isPlaying())) return;
    currentType = type;
    StopRoutine(change_);
    change_ = StartRoutine(Change());
}

Routine Music::Change() {
    while (audioSource->isPlaying() && audioSource->volume > Inaudible) {
        audioSource->volume -= FadeStep;
        co_await RealSeconds(FadeInterval);
    }
    audioSource->Stop();
    if (!IsEnabled()) co_return;
    audioSource->clip(musicClips[int(currentType)]);
    audioSource->volume = 1;
    audioSource->Play();
}

bool Music::IsEnabled() const { return ProtectedPreferences::Get("music_enabled", true).boolean(true); }
void Music::SetEnabled(bool enabled, bool updateMusic) {
    ProtectedPreferences::Set("music_enabled", enabled);
    if (!updateMusic) return;
    if (enabled) Play(currentType);
    else audioSource->Stop();
}

}
