#include "minigames/games/climb_roll_run/fandrisk/LevelView.h"
#include "engine/animation/tweenanimation.h"
#include "framework/core/GameSchemeProxy.h"

using namespace engine;

DESCRIBE(Fandrisk::LevelView, Component) {
    FIELDS(promptStr1, promptStr2)
    STATE(_lifeGroups, canToast, toastTra, toastPos)
    METHODS(UpdateLife, OnClickReset, OnClickGoBack, Toast, OnAnimationComplete, OnHideToast, OnReset)
}
DESCRIBE(Fandrisk::GameEndView, Component) {
    FIELDS(EndType)
    STATE(audioSource)
    METHODS(OnDefeat, OnWin, OnAnimationComplete)
}

namespace Fandrisk {

void LevelView::Awake() {
    auto entry = FandriskEnter::Instance();
    auto word = Dravo::Common::GameSchemeProxy::Lang::Get(7706);
    GetComponentInChildren<Text>(true)->text(word.value_or("") + std::to_string(entry->Level));
    _lifeGroups = transform->Find("hpBg");
    toastTra = transform->Find("toast");
    toastPos = toastTra->position();
    canToast = true;
    promptStr1->text(entry->prompt1);
    promptStr2->text(entry->prompt2);
}

void LevelView::UpdateLife(int curLife, int maxLife) {
    for (int i = 0; i < std::min(maxLife, _lifeGroups->childCount()); ++i) {
        auto icon = _lifeGroups->child(i);
        bool alive = i >= maxLife - curLife;
        icon->Find("imgLife")->object->SetActive(alive);
        icon->Find("imgDie")->object->SetActive(!alive);
    }
}

void LevelView::OnClickReset() {
    if (GameManager::Instance->State() == GameState::End) return;
    GameManager::Instance->State(GameState::Idle);
    FandriskEnter::Instance()->Reset();
}
void LevelView::OnClickGoBack() {
    if (GameManager::Instance->State() == GameState::End) return;
    GameManager::Instance->State(GameState::End);
    FandriskEnter::Instance()->Fail();
}

// ---- the toast -----------------------------------------------------------------------------------------------------------------

void LevelView::Toast() {
    if (!std::exchange(canToast, false)) return;
    toastTra->object->SetActive(true);
    auto animation = toastTra->GetComponent<TweenAnimation>();
    animation->onComplete.Add(Callback<void()>(this, &LevelView::OnAnimationComplete));
    animation->Restart();
}
void LevelView::OnAnimationComplete() { CallLater("OnHideToast", 2); }
void LevelView::OnHideToast() {
    auto opaque = [](Ref<Graphic> g) {
        Color c = g->color();
        g->color({c.r, c.g, c.b, 1});
    };
    Ref<Graphic> image = toastTra->GetComponent<Image>(), text = toastTra->GetComponentInChildren<Text>(true);
    Tweens::FadeTo(image, 0, 1).OnComplete([=] {
        opaque(image);
        image->object->SetActive(false);
    });
    Tweens::FadeTo(text, 0, 1).OnComplete([=] { opaque(text); });
}

// ---- banners -------------------------------------------------------------------------------------------------------------------

void GameEndView::Awake() {
    object->SetActive(false);
    EventManager::Instance().AddListener(EventDefine::Defeat, Callback<void()>(this, &GameEndView::OnDefeat));
    EventManager::Instance().AddListener(EventDefine::Win, Callback<void()>(this, &GameEndView::OnWin));
    audioSource = GetComponent<AudioSource>();
}
void GameEndView::OnDestroy() {
    if (auto animation = GetComponentInChildren<TweenAnimation>(true)) animation->Kill();
    EventManager::Instance().RemoveListener(EventDefine::Defeat, Callback<void()>(this, &GameEndView::OnDefeat));
    EventManager::Instance().RemoveListener(EventDefine::Win, Callback<void()>(this, &GameEndView::OnWin));
}
void GameEndView::OnDefeat() {
    if (EndType == 1) Show(true);
}
void GameEndView::OnWin() {
    if (EndType == 2) Show(false);
}
void GameEndView::Show(bool restart) {
    object->SetActive(true);
    auto animation = GetComponentInChildren<TweenAnimation>(true);
    if (restart) animation->Restart();
    else animation->Play();
    animation->onComplete.Add(Callback<void()>(this, &GameEndView::OnAnimationComplete));
    audioSource->Play();
}
void GameEndView::OnAnimationComplete() {
    object->SetActive(false);
    GetComponentInChildren<TweenAnimation>(true)->Rewind();  // else the banner of a second win would never end
}

}
