#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"
#include "engine/ui/input.h"
#include "minigames/kits/small/Glommet.h"

using namespace engine;

DESCRIBE(Ithravel3D::Ithravel3DGameManager, Component) {
    FIELDS(m_SetTime, LevelNumUI, TipText, GameUIBKImg, m_GrayMaterial, m_AudioSource, m_Camera)
    STATE(Level, m_Enemys, m_Timer, IsGameEnd, IsMeltFail, MeltObjs, HostagePC)
    ALIAS(m_LevelNum, Level)
    ALIAS(m_IsGameEnd, IsGameEnd)
    VIEWS(Ins)
    METHODS(GameWin, GameFail, OnBack, OnAgain)
}
DESCRIBE(Ithravel3D::Ithravel3DAudioManager, Component) {
    FIELDS(RaySE, StoneSE, BadGuySE, WinSE, GirlSE, FailSE, bgmSC)
    VIEWS(Ins)
}

namespace Ithravel3D {

void Ithravel3DGameManager::Start() {
    Input::multiTouch(false);
    m_AudioSource->volume = Ithravel3DEnter::SEVolume;
    LevelNumUI->text(std::to_string(Level));
    TipText->object->SetActive(Level == 1);
}

void Ithravel3DGameManager::Update() {
    if (!IsGameEnd && (m_Timer += Time::frameTime()) > m_SetTime) GameEnd(false, 0);
}

Routine Ithravel3DGameManager::LoadScene() {
    co_await Seconds(0.05f);
    Ithravel3DEnter::Instance()->LoadCharmgr();
}

bool Ithravel3DGameManager::IsClickObj(Vector2 _position, Ref<Graphic> element) {
    List<RaycastResult> hits;
    return kits::GlommetScreen::IsOnUI(_position, hits) && hits[0].object == element->object;
}

void Ithravel3DGameManager::GameEnd(bool _IsWin, float _DelayTime) {
    if (std::exchange(IsGameEnd, true)) return;
    if (_IsWin) Ithravel3DEnter::Instance()->WinIsSure();
    for (auto& hostage : HostagePC)
        if (_IsWin) hostage->SetGameEnd();
    CallLater(_IsWin ? "GameWin" : "GameFail", _DelayTime);
}

void Ithravel3DGameManager::GameWin() {
    LogInfo("游戏胜利!");
    Sounds()->PlaySE(m_AudioSource, Sounds()->WinSE);
    Ithravel3DEnter::Instance()->GameOver(true);
}
void Ithravel3DGameManager::GameFail() {
    LogInfo("游戏失败!");
    Sounds()->PlaySE(m_AudioSource, Sounds()->FailSE);
    Ithravel3DEnter::Instance()->GameOver(false);
}

void Ithravel3DGameManager::KillEnemy() {
    if (m_Enemys > 0) --m_Enemys;
    if (m_Enemys <= 0) GameEnd(true, 3);
}

void Ithravel3DGameManager::SubMeltObjs(Ref<SceneObject> _gameObject) {
    MeltObjs.Remove(_gameObject);
    if (MeltObjs.empty() && !IsMeltFail) GameEnd(false, 0.5f);
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void Ithravel3DAudioManager::Awake() {
    bgmSC->volume = Ithravel3DEnter::bgmVolume;
    WithIns::Awake();
}

void Ithravel3DAudioManager::PlaySE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    source->clip(clip);
    source->volume = Ithravel3DEnter::SEVolume;
    source->Play();
}

void Ithravel3DAudioManager::NowPlaySE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    if (!Manager()->IsGameEnd) PlaySE(source, clip);
}

void Ithravel3DAudioManager::PlayOneShotSE(Ref<AudioSource> source, Ref<AudioClip> clip) {
    if (Manager()->IsGameEnd) return;
    source->volume = Ithravel3DEnter::SEVolume;
    source->PlayOnce(clip);
}

void Ithravel3DAudioManager::PlayRaySE(Ref<AudioSource> source) {
    constexpr float afterIgnition = 0.7f;
    if (Manager()->IsGameEnd || source->isPlaying()) return;
    if (source->clip() != RaySE) return PlaySE(source, RaySE);
    source->time(afterIgnition);
    source->volume = Ithravel3DEnter::SEVolume;
    source->Play();
}

void Ithravel3DAudioManager::StopRaySE(Ref<AudioSource> source) {
    source->time(0);
    source->Stop();
    source->clip(nullptr);
}

}
