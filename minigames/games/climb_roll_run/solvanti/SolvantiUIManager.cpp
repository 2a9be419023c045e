#include "minigames/games/climb_roll_run/solvanti/SolvantiUIManager.h"
#include "engine/draw/sprite.h"
#include "engine/math/random.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiControllerCar.h"
#include "minigames/kits/small/Glommet.h"

using namespace engine;

DESCRIBE(Solvanti::SolvantiUIManager, Component) {
    FIELDS(PosOffset, PosStart, ColorPos, UIPos, sprites, LevelText, LevelNum, CourseText, Course05Text, HandImg, BKimg)
    VIEWS(Ins)
}
DESCRIBE(Solvanti::SolvantiCamera, Component) { FIELDS(shakeLevel, setShakeTime, shakeFps) }
DESCRIBE(Solvanti::SolvantiMusicManager, Component) {
    FIELDS(BgmAudioSource, CarAudioSource, OtherAudioSource, DriftSE, CrashSE, PassSE, PZhuangSE, LoseSE, WinSE)
    VIEWS(Ins)
}

namespace Solvanti {

constexpr int MostStages = 3;
constexpr float HalfAMarker = 35;
constexpr float shakeDelta = 0.005f;  // of the screen

// ---- the screen ----------------------------------------------------------------------------------------------------------------

void Pulse(Ref<Transform> hint) { Tweens::ScaleTo(hint, 1, 0.8f).SetLoops(-1, LoopKind::Yoyo); }

void SolvantiUIManager::Awake() {
    WithIns::Awake();
    LevelNum->text(std::to_string(Entry()->levelId));
}

void SolvantiUIManager::Start() {
    CourseText->text(Game()->GetLang("28200002"));
    Course05Text->text(Game()->GetLang("28200003"));
    ShowUI();
}

void SolvantiUIManager::ShowUI() {
    LevelText->text(Game()->GetLang("28200001"));
    const bool five = Entry()->LevelFive();
    CourseText->object->SetActive(!five);
    Course05Text->object->SetActive(five);
    HandImg->object->SetActive(Entry()->LevelOne() || Entry()->LevelTwo());
    if (!five) Pulse(CourseText->transform);
}

void SolvantiUIManager::HideAllUI() {
    for (auto& hint : {CourseText->object, Course05Text->object, HandImg->object}) hint->SetActive(false);
}

void SolvantiUIManager::InitUI(int stages) {
    for (int i = 0; i < stages; ++i) {
        ColorPos[i]->object->SetActive(true);
        ColorPos[i]->anchoredPosition(
            {float(MostStages - stages) * HalfAMarker + PosStart + float(i) * PosOffset, ColorPos[i]->anchoredPosition().y});
    }
    SetUI(0, CurrentMarker);
}

bool SolvantiUIManager::IsClickObj(Vector2 position) const {
    List<RaycastResult> hits;
    return kits::GlommetScreen::IsOnUI(position, hits) && hits[0].object == BKimg->object;
}

// ---- the shake -----------------------------------------------------------------------------------------------------------------

void SolvantiCamera::Awake() {
    Driver()->carCamera = this;
    Driver()->TheCamera = selfCamera = GetComponent<Camera>();
}

void SolvantiCamera::Update() {
    shakeTime -= Time::frameTime();
    if (shakeTime <= 0) return enabled(false);
    frameTime += Time::frameTime();
    if (frameTime <= 1 / shakeFps) return;
    frameTime = 0;
    const float most = shakeDelta * shakeLevel, x = Random::Value(), y = Random::Value();
    selfCamera->rect = {most * (x - 1), most * (y - 1), 1 + most, 1 + most};  // it stands over on all sides, so that no edge shows
}

void SolvantiCamera::OnDisable() {
    if (selfCamera) selfCamera->rect = {0, 0, 1, 1};
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void SolvantiMusicManager::Start() {
    BgmAudioSource->volume = SolvantiEnter::bgmVolume;
    CarAudioSource->volume = OtherAudioSource->volume = SolvantiEnter::effectVolume;
}

void SolvantiMusicManager::PlaySE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    source->clip(clip);
    source->Play();
}
void SolvantiMusicManager::NowPlaySE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    if (!Game()->IsGameEnd) PlaySE(source, clip);
}
void SolvantiMusicManager::PlayOneShotSE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    if (!Game()->IsGameEnd) source->PlayOnce(clip);
}
void SolvantiMusicManager::PlayDriftSE() {
    if (!CarAudioSource->isPlaying()) NowPlaySE(CarAudioSource, DriftSE);
}
void SolvantiMusicManager::StopDriftSE() {
    CarAudioSource->Stop();
    CarAudioSource->clip({});
}

}
