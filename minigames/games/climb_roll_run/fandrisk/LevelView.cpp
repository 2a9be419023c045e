/*
 * Draws the title, hints and lives, and runs a toast that appears at most once between resets. The
 * toast passes through its animation, a wait and a fade, each started by the end of the one
 * before. A reset can cut in during these stages, so it undoes all three and leaves the toast
 * ready for the next run.
 */
#include "minigames/games/climb_roll_run/fandrisk/LevelView.h"
#include "engine/ui/tweenanimation.h"
#include "framework/core/GameSchemeProxy.h"

using namespace engine;

DESCRIBE(Fandrisk::LevelView, kits::CourseView) {
    FIELDS(promptStr1, promptStr2)
    STATE(_lifeGroups, canToast, toastTra, toastPos)
    METHODS(UpdateLife, Toast, OnAnimationComplete, OnHideToast, OnReset)
}
DESCRIBE(Fandrisk::GameEndView, kits::GameEndView) {}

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
        // Lives go out from the front: with 3 of 5 left, icons 0 and 1 show as dead and 2 to 4 as
        // alive.
        bool alive = i >= maxLife - curLife;
        icon->Find("imgLife")->object->SetActive(alive);
        icon->Find("imgDie")->object->SetActive(!alive);
    }
}

// ---- the toast -----------------------------------------------------------------------------------------------------------------

void LevelView::Toast() {
    if (!std::exchange(canToast, false)) return;
    toastTra->object->SetActive(true);
    auto animation = toastTra->GetComponent<TweenAnimation>();
    animation->onComplete.Add(Callback<void()>(this, &LevelView::OnAnimationComplete));
    animation->Restart();
}
// The wait is started by method name, which is how OnReset can cancel it.
void LevelView::OnAnimationComplete() { CallLater("OnHideToast", 2); }
void LevelView::OnHideToast() {
    auto opaque = [](Ref<Graphic> g) {
        Color c = g->color();
        g->color({c.r, c.g, c.b, 1});
    };
    Ref<Graphic> image = toastTra->GetComponent<Image>(), text = toastTra->GetComponentInChildren<Text>(true);
    Tweens::FadeTo(image, 0, 1).OnComplete([=] {
        // Toast does not set the alpha itself, so a faded graphic is made opaque again before its
        // next use.
        opaque(image);
        image->object->SetActive(false);
    });
    Tweens::FadeTo(text, 0, 1).OnComplete([=] { opaque(text); });
}

void LevelView::OnReset() {
    canToast = true;
    if (!toastTra->object->activeSelf()) return;
    CancelCalls("OnHideToast");
    toastTra->GetComponent<TweenAnimation>()->Rewind();
    toastTra->object->SetActive(false);
    for (auto& part : toastTra->GetComponentsInChildren<Graphic>(true)) {
        // A fade still running would go on lowering the alpha, so it is killed before the alpha is
        // restored.
        Tweens::KillTarget(part);
        part->alpha(1);
    }
}

}
