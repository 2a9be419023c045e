// Behind the finish line: whoever crosses it has won, and the boss decides only how it looks.
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/MiDrevantoEnter.h"

using namespace engine;

namespace MiDrevanto {

constexpr float Rise = 0.6f, BlowTime = 0.2f, SlowFight = 0.05f;
constexpr Vector3 BossFace{0, 4, 177};

void Hero::PassFinish() {
    MiDrevantoEnter::Instance()->WinIsSure();
    t = 0;
    cameraRotation_ = App::mainCamera->localRotation();
    ending = true;
    endingBack = false;
    PlaySound("Ending");
    On<Ending>(App::ending)->PlayAni();
    App::winMark = true;
    App::mainCameraScript->HeroReachEnd(0.05f);
    if (App::QTE) return;
    Boss()->ShowLevel(true);
    Boss()->ComparePower(Power());
}

void Hero::MeetBoss(const Ref<Monster>& boss) {
    if (!std::exchange(boss->enableCollision, false)) return;
    battleBoss = true;
    if (App::QTE) {
        jumpTime = Rise;
        t = 0;
        PlayAnimator(8);
        cameraRotation_ = Quaternion::Euler({20, -10, 0});
        App::mainCameraScript->HeroFightBoss(1);
    } else if (Power() >= boss->mLevel()) {
        jumpTime = Rise;
        PlayAnimator(13);
        boss->PlayBossHit();
        const auto blow = [this](const std::string& effect) {
            return [this, effect] {
                PlaySound("Hit3");
                if (!effect.empty()) PlayEffect(effect);
            };
        };
        delay(0.533f, blow(BossBlow("Loop")));
        delay(0.966f, blow(BossBlow("End")));
        delay(1.3f, blow(""));
    } else {
        flyingCountDown = 0.6f;
        boss->PlayAttack(false);
        App::mainCameraScript->isPlaying = false;
    }
}

// At the top of his jump.
void Hero::StartFight() {
    if (App::QTE) {
        fighting = true;
        animator->speed = SlowFight;
        animator->SetTrigger("qteAtk");
        Info()->Battle();
        Boss()->PlayAttack(true);
    } else {
        animator->speed = 1;
        delay(1, {this, &Hero::BossFlies});
    }
}

void Hero::BossFlies() {
    Vibrate();
    Boss()->PlayDie();
    Boss()->PlayFlyAnimator();
}

void Hero::HitBoss() {
    PlaySound("Hit3");
    hitTime = BlowTime;
    Shake();
    animator->speed = 1;
    const auto manager = On<BossManager>(App::bosses);
    const std::string blow = BossBlow("Loop");
    if (lightning) manager->PlayHitEffect();
    else {
        const auto slash = Effect(blow)->transform;
        slash->localEulerAngles({0, _hitFromR ? 180.f : 0, 0});
        slash->localScale({1, 1, _hitFromR ? 1.f : -1});
        _hitFromR = !_hitFromR;
    }
    PlayEffect(blow);
    Boss()->PlayHit();
    App::bossLife = int(std::max<int64_t>(0, int64_t(App::bossLife) - mLevel()));
    manager->showHurtTxt(mLevel());
    On<HitEffectManager>(App::hitEffects)->GenHitEffect(BossFace);
    Vibrate();
    if (App::bossLife > 0) return;

    App::winMark = true;
    hitTime = 0;
    Info()->HideAttackTip();
    Info()->BreakEvaluation();
    fighting = false;
    animator->SetTrigger("qteEnd");
    Boss()->RecoverSpeed();
    PlayEffect(BossBlow("End"));
    endingBack = true;
    App::mainCameraScript->EndingBack(1);
    t = 0;
    delay(0.2f, {this, &Hero::BossFlies});
}

void Hero::TimeOut() {
    Info()->HideAttackTip();
    hitTime = t = 0;
    fighting = false;
    LogInfo(Format("QTE时间结束==>boss生命值{}==>boss最大生命值{}", App::bossLife, Boss()->mLevel()));
    App::mainCameraScript->isPlaying = false;
    const bool unhurt = App::bossLife >= Boss()->mLevel();
    flyingCountDown = unhurt ? 0.2f : 0.4f;
    if (unhurt) Boss()->RecoverSpeed();
    else Boss()->PlayAttack1();
}

void Hero::LandAfterBoss() {
    pos({_pos.x, 0, _pos.z});
    transform->position(_pos);
    delay(App::QTE ? 0.6f : 0.9f, {this, &Hero::Cheer});
    App::controllable = App::playerInited = battleBoss = false;
    endingBack = true;
    App::mainCameraScript->EndingBack(1);
    t = 0;
}

void Hero::Cheer() {
    _gameStarted = false;
    LogInfo("播放欢呼动画");
    PlayAnimator(7);
    _eulerAngles.y += 180;
}

}
