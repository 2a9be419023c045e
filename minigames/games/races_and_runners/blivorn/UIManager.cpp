#include "minigames/games/races_and_runners/blivorn/UIManager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Blivorn::UIManager, Component) {
    STATICS(instance)
    FIELDS(buttonClose, buttonReturn, HandUI, RotatePoint)
    STATE(isFirst)
    METHODS(CloseUI, ReLoadScene, Game_Close)
}
DESCRIBE(Blivorn::NewPlayerGuild, Component) {
    FIELDS(UICamera, jianTou, FirstText, SecondText, player)
    STATE(startPos)
    METHODS(TraDoMove)
}
DESCRIBE(Blivorn::AudioManager, Component) {
    STATICS(instance)
    FIELDS(audio_hit, audio_walk, audio_useSnow, audio_victory)
}
DESCRIBE(Blivorn::CameraManager, Component) {
    STATICS(instance)
    FIELDS(main)
}
DESCRIBE(Blivorn::DeleteShyBox, Component) { FIELDS(skybox) }

namespace Blivorn {

void UIManager::OnEnable() {
    Time::timeScale(0);
    isFirst = true;
    if (auto canvas = GetComponentInChildren<Canvas>()) canvas->worldCamera(GetComponentInChildren<Camera>());
}
void UIManager::Update() {
    float angle = Time::fixedStep() * 90;
    HandUI->RotateAround(RotatePoint->position(), transform->forward(), angle);
    HandUI->Rotate({0, 0, -angle});
    if (!isFirst || !Input::ButtonDown()) return;
    isFirst = false;
    Time::timeScale(1);
    HandUI->object->SetActive(false);
}
void UIManager::CloseUI() {
    for (auto& b : {buttonClose, buttonReturn}) b->object->SetActive(false);
}

void NewPlayerGuild::Start() {
    for (auto& t : {jianTou, SecondText}) t->object->SetActive(false);
    startPos = jianTou->position();
}
void NewPlayerGuild::Update() {
    for (auto& t : {jianTou, SecondText}) t->rotation(UICamera->rotation());
    if (Input::ButtonDown()) {
        FirstText->object->SetActive(false);
        SecondText->object->SetActive(true);
        TraDoMove(jianTou, 0.5f, 0.5f);
        jianTou->object->SetActive(true);
    }
    Vector3 way = jianTou->position() - player->position();
    if (Vector2(way.x, way.z).length() >= 1) return;
    jianTou->object->SetActive(false);
    Destroy(object);
}
void NewPlayerGuild::TraDoMove(Ref<Transform> t, float dis, float time) {
    Tweens::KillTarget(t);
    Ref self(this);
    Tweens::Sequence()
        .Append(Tweens::MoveTo(t, t->position() + Vector3::up * dis, time).SetEase(Ease::Linear))
        .Append(Tweens::MoveTo(t, startPos, time).SetEase(Ease::Linear))
        .OnComplete([self, t, dis, time] {
            if (self) self->TraDoMove(t, dis, time);
        });
}

void AudioManager::Play(Ref<AudioSource> AudioManager::*sound) {
    if (instance && *instance.*sound) (*instance.*sound)->Play();
}
void AudioManager::Stop(Ref<AudioSource> AudioManager::*sound) {
    if (instance && *instance.*sound) (*instance.*sound)->Stop();
}

}
