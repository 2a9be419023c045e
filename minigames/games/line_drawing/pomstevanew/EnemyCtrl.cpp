/*
 * Runs the enemy's side of the fight: a group of figures with a number label, and the smoke that
 * covers them when the crowd strikes. The head count is read from the label on enabling; after
 * that, Update writes the label from showEnemyCount. PlayerComing starts the countdown when the
 * crowd arrives, and the first strike then reaches PlaySmokeAni, which hides figures and sends up
 * smoke. Once the smoke has gone, CheckAllAni either reports the loss or sets isPlayed, for which
 * PlayerCtrl waits before it reports a win.
 */
#include "minigames/games/line_drawing/pomstevanew/EnemyCtrl.h"
#include "engine/animation/2d/armature.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/data/text.h"
#include "engine/math/usable.h"
#include "minigames/games/line_drawing/pomstevanew/PomstevaNewEnter.h"
#include "minigames/games/line_drawing/pomstevanew/SoundManager.h"

DESCRIBE(PomstevaNew::EnemyCtrl, engine::Component) {
    FIELDS(text)
    STATE(enemyCount, enemyFinshCount, showEnemyCount)
    METHODS(PlayerComing, ShowWinAni, AddEnemy)
}
DESCRIBE(PomstevaNew::SmokeCtrl, engine::Component) {
    FIELDS(enemyCtrl, smokePrefab)
    STATE(isPlay, isPlayed, playerCount, smokePool)
    METHODS(PlaySmokeAni)
}

namespace PomstevaNew {

constexpr int MostPuffs = 11, MostAdded = 1000;
constexpr float PuffSeconds = 1, PuffScale = 1.3f, PuffAbove = 20;

// ---- the enemy -----------------------------------------------------------------------------------------------------------------

void EnemyCtrl::OnEnable() {
    // Text that is no number gives 0 enemies and leaves the drawing order as it is. A number too
    // large for an int gives 0 as well.
    const auto count = ToInteger(text->text());
    enemyCount = showEnemyCount = count && std::in_range<int>(*count) ? int(*count) : 0;
    if (count) ChangeOrder();
}
void EnemyCtrl::Update() { text->text(std::to_string(showEnemyCount)); }

// Lower figures stand in front; the lowest step itself belongs to nobody, and counts as the back.
void EnemyCtrl::ChangeOrder() {
    constexpr float Steps[] = {80, 40, -1, -20, -60};
    for (auto& figure : transform->children()) {
        const float y = figure->localPosition().y;
        // Counts the steps at or above the figure: y = 50 has only 80 above it and gets order 2, y
        // = -30 has four and gets 5, and anything higher than 80 gets 1.
        const auto above = std::ranges::count_if(Steps, [y](float step) { return y <= step; });
        figure->GetComponentInChildren<Armature>()->sortingOrder = y == Steps[4] ? 0 : 1 + int(above);
    }
}

int EnemyCtrl::PlayerComing(int playerCount) {
    // With 30 enemies and 12 members the label stops at 18; a crowd larger than the enemy brings
    // it to 0, not below.
    enemyFinshCount = std::max(enemyCount - playerCount, 0);
    StartRoutine(EnmeyDispose());
    return enemyCount;
}
Routine EnemyCtrl::EnmeyDispose() {
    for (int i = 0; i < enemyCount; ++i) {
        if (--showEnemyCount < 1 || showEnemyCount == enemyFinshCount) break;
        co_await Seconds(0.02f);
    }
}

void EnemyCtrl::ShowWinAni() {
    // The true also finds armatures on figures that PlaySmokeAni has switched off.
    for (auto& figure : transform->children()) figure->GetComponentInChildren<Armature>(true)->Play("xiaoguai_02");
}
void EnemyCtrl::AddEnemy(int addNum) {
    // Copies the first figure, so the group needs one to begin with. The copies count in
    // Outnumbered, which goes by the children, but they change neither enemyCount nor the label.
    for (int i = 0; i < Bounded(addNum, MostAdded); ++i)
        Instantiate(transform->child(0)->object, transform)->transform->localPosition(Vector3::zero);
}

// ---- the fight -----------------------------------------------------------------------------------------------------------------

void SmokeCtrl::Start() {
    smokePool = GameObjectPoolManager::Instance()->CreatGameObjectPool<BaseGameObjectPool>("SmokePool");
    smokePool->prefab(smokePrefab);
}

void SmokeCtrl::PlaySmokeAni(int playerNum) {
    // Every member that lands calls this. Clearing isPlay in the same step turns the later ones
    // away, so playerCount keeps the size that the crowd had at the first strike.
    if (!std::exchange(isPlay, false)) return;
    playerCount = playerNum;
    SoundManager::Ins()->PlaySoundByType(SoundType::dajia, false, transform->parent());
    auto figures = enemyCtrl->transform;
    // With 20 members against 15 figures all 15 are hidden, but only the first 11 get a puff.
    for (int i = 0; i < std::min(playerNum, figures->childCount()); ++i) {
        if (i < MostPuffs) Puff(figures->child(i)->localPosition() + Vector3::up * PuffAbove);
        figures->child(i)->object->SetActive(false);
    }
    StartRoutine(CheckAllAni());
}

void SmokeCtrl::Puff(Vector3 at) {
    // A lifetime of 0 starts no countdown in the pool; the delayed call below switches the smoke
    // off instead, and CheckAllAni watches for that.
    auto smoke = smokePool->Get(at, 0);
    smoke->transform->SetParent(transform);
    smoke->transform->localScale(Vector3::one * PuffScale);
    // Get took the position as a world position, but it is a local one, so it has to be set again
    // after SetParent.
    smoke->transform->localPosition(at);
    smoke->GetComponent<Animator>()->Play("yanwu");
    Tweens::DelayedCall(PuffSeconds, [smoke] { smoke->SetActive(false); }).SetTarget(smoke);
}

Routine SmokeCtrl::CheckAllAni() {
    while (std::ranges::any_of(transform->children(), [](auto& smoke) { return smoke->object->active(); })) co_await Seconds(0.5f);
    // SubPlayerCount relies on this report: when the crowd is outnumbered and falls short, it
    // starts no delayed failure of its own.
    if (Outnumbered()) PomstevaNewEnter::Instance()->Fail();
    else isPlayed = true;
}

}
