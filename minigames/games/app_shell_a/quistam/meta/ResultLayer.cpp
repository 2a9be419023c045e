#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(QuistamEnter::ResultLayer, shella::BaseLayer) {
    FIELDS(EndShopUI, BG, isHostageDead, AdNextBtn, Pass, Failed, endPos, diaText, point, coinText, getCoin, killText, getCoinText)
    FIELDS(getCoin5Text, headPer, moreDia, resultAnima, black, startPos)
    STATE(isTouch, coinNum, moreNum)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnBtnListener)
}

namespace QuistamEnter {

void ResultLayer::OnShow(Value obj) {
    isTouch = false;
    SoundManager::instance->PauseFoot();
    black->object->SetActive(false);
    BaseLayer::OnShow(obj);
    EndShopUI->SetActive(Player::instance->isShop);
    BG->SetActive(!Player::instance->isShop);
    Reward();
    Outcome();
}

void ResultLayer::Reward() {
    const auto& player = *Player::instance;
    const auto& data = AppData::Instance();
    const int level = player._currentPoint;
    const float cp = float(level), f = cp * 0.1f + 1;
    coinNum = player.isBoss ? int((cp - 2) * (cp - 2) * 20 / std::max(cp, 1.f)) : int(f * f * float(player.killNum) + 5);
    const int rate = player.hitNum ? int(float(player.headKillNum) / float(player.hitNum) * 100) : 0;
    moreNum = !rate ? 0 : player.isBoss ? level * 5 + player.headKillNum * 2 + 5 : (player.headKillNum + level) * 3 + 3;
    coinNum += moreNum;
    killText->text(Format("X{}", player.killNum));
    headPer->text(Format("爆头率：{}%", rate));
    moreDia->text("+" + Short(moreNum));
    getCoin->text("+" + Short(coinNum));
    getCoinText->text(Short(coinNum));
    getCoin5Text->text(Short(5. * coinNum));
    coinText->text(Short(data.coinCount));
    diaText->text(Short(data.diamonds));
}

void ResultLayer::Outcome() {
    const auto& player = *Player::instance;
    auto& sdk = *SDKControl::Instance;
    auto& passNum = AppData::Instance().passNum;
    const int next = player._currentPoint + 1;
    const std::string name = Format("level-{}", next);
    sdk.ShowAd(AdType::INTERSTITIAL, "interstitial_1");
    Pass->SetActive(player.isPass);
    Failed->SetActive(!player.isPass);
    if (player.isPass) {
        sdk.DoFinishLevel(name);
        point->text(Format("<color=#ffffff><size=40>第{}关\n已完成</size></color>", next));
        PlaySound(SoundId::Success);
        if (++passNum > 2) passNum = 0;
        AdNextBtn->SetActive(false);
    } else {
        sdk.DoFailLevel(name);
        point->text(Format("<color=#F3AE59><size=40>第{}关\n失败</size></color>", next));
        PlaySound(SoundId::Fail);
        AdNextBtn->SetActive(GameInfo::instance->isHostageDead || GameInfo::instance->isLvShoot);
    }
    isHostageDead->SetActive(false);
}

void ResultLayer::Cover(Callback<void()> then) {
    black->object->SetActive(true);
    if (!black->object->active()) return then.Try();  // another screen is shown by now
    UIManager::instance->When(black, "blackAnima", then);
}

// The coins fly, the screen leaves, and the level is set up again behind a black fade.
void ResultLayer::Leave(bool collects, bool fromStart, bool replay) {
    const auto leave = [self = Ref(this), fromStart, replay] {
        UIManager::instance->When(self->resultAnima, "resultBackAnima", [self, fromStart, replay] {
            auto& player = *Player::instance;
            auto& data = AppData::Instance();
            if (fromStart) data._index = player._index = 0;
            if (replay) player.isRestart = true;  // the run's screen sets the level up
            else UIManager::instance->OnReset();
            self->Cover([replay] {
                if (replay) UIManager::instance->ShowLayer<RunLayer>();
                else UIManager::instance->ShowLayer<MainLayer>();
            });
        });
    };
    if (!collects) return leave();
    UIAnimPool::instance->Create(
        int(RewardKind::Coin), startPos->position(), endPos, 10, coinNum,
        [self = Ref(this)] { self->coinText->text(Short(AppData::Instance().coinCount)); }, leave);
}

void ResultLayer::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    UIManager::instance->HideDlg<shella::SpeedTipDlg>();
    const std::string& name = btn->name();
    const auto& player = *Player::instance;
    if (name != "CloseBtn" && name != "AgainBtn" && name != "ReturnMainBtn" && name != "NextBtn" && name != "AdNextBtn") return;
    if (std::exchange(isTouch, true)) return;
    if (name == "CloseBtn") Leave(false, false, false);
    else if (name == "AgainBtn") Leave(player.isPass, false, true);
    else if (name == "ReturnMainBtn") {
        if (!player.isPass) Report("10", "任务失败界面重新开始");
        Leave(player.isPass, false, false);
    } else if (name == "NextBtn") Leave(!player.isShop, true, false);
    else
        Ask("video_8", [self = Ref(this)](bool watched) {
            if (watched) self->Leave(false, true, false);
            else self->isTouch = false;
        });
}

}
