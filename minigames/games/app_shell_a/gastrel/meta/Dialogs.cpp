#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/RunDlg.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"

DESCRIBE(GastrelEnter::SetDlg, shella::BaseDlg) {
    FIELDS(infos, img1, img2, anim)
    METHODS(BtnClickList, FreshInfo, ActMove)
}
DESCRIBE(GastrelEnter::PauseDlg, shella::BaseDlg) {
    FIELDS(anim)
    METHODS(BtnClickList)
}
DESCRIBE(GastrelEnter::ReviveDlg, shella::BaseDlg) {
    FIELDS(anim, btnExit)
    METHODS(BtnClickList)
}
DESCRIBE(GastrelEnter::ResultDlg, shella::BaseDlg) {
    FIELDS(lLev, lHome, lNext, lRetry, lHomeF, lComplete, lFailure, winInfo, failInfo, Light, playerList)
    METHODS(OnClickList)
}
DESCRIBE(GastrelEnter::StopDlg, shella::BaseDlg) { METHODS(BtnClick) }
DESCRIBE(GastrelEnter::ChooseItem, engine::Component) { METHODS(BtnClick) }
DESCRIBE(GastrelEnter::RedPacketAwardDlg, shella::BaseDlg) { METHODS(BtnClickList) }
DESCRIBE(GastrelEnter::FullTankDlg, shella::BaseDlg) {
    FIELDS(anim)
    METHODS(BtnClickList)
}

namespace GastrelEnter {

void RunHold::Hold() { isResetGameStart |= std::exchange(PlayerControl::instance->gameStart, false); }  // two fingers may open one dialog
void RunHold::Release() {
    if (std::exchange(isResetGameStart, false)) PlayerControl::instance->gameStart = true;
}

// ---- settings --------------------------------------------------------------------------------------------------------------------

void SetDlg::OnShow(Value obj) {
    hold_.Hold();
    FreshInfo();
    BaseDlg::OnShow(obj);
}
void SetDlg::OnHide() {
    hold_.Release();
    MainLayer::instance->SetType();  // it shows two of the switches too
    BaseDlg::OnHide();
}

constexpr float KnobWay = 54;  // from the middle

void SetDlg::FreshInfo() {
    auto& sounds = *SoundManager::instance;
    const bool states[] = {sounds.isMusicOn(), sounds.isEffectOn(), sounds.isVibrationOn()};
    for (int group = 0; group < 3; ++group) {
        const bool on = states[group];
        infos[3 * group]->SetActive(!on);
        infos[3 * group + 1]->SetActive(on);
        infos[3 * group + 2]->transform->localPosition({on ? -KnobWay : KnobWay, 0, 0});
        img1[group]->sprite(img2[on]);
    }
}

void SetDlg::ActMove(int id, bool isToRight) {
    LogInfo(Format("ActMove{}{}", id, isToRight ? "True" : "False"));
    infos[id - 2]->SetActive(isToRight);
    infos[id - 1]->SetActive(!isToRight);
    Tweens::LocalMoveX(infos[id]->transform, isToRight ? KnobWay : -KnobWay, 0.2f);
    img1[id / 3]->sprite(img2[!isToRight]);
    AppData::instance().SaveData();
}

void SetDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    auto& sounds = *SoundManager::instance;
    const std::string& name = btn->name();
    if (name == "BtnSound") {
        sounds.isMusicOn(!sounds.isMusicOn());
        ActMove(2, !sounds.isMusicOn());
    } else if (name == "BtnEffect") {
        sounds.isEffectOn(!sounds.isEffectOn());
        ActMove(5, !sounds.isEffectOn());
    } else if (name == "BtnShake") {
        sounds.isVibrationOn(!sounds.isVibrationOn());
        ActMove(8, !sounds.isVibrationOn());
    } else if (name == "BtnQuit") Quit();
    else if (name == "ClostBtn") Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<SetDlg>(); });
}

// ---- pause -----------------------------------------------------------------------------------------------------------------------

void PauseDlg::OnShow(Value obj) {
    PlayerControl::instance->gameStart = false;
    BaseDlg::OnShow(obj);
}
void PauseDlg::OnHide() {
    PlayerControl::instance->gameStart = true;
    BaseDlg::OnHide();
}
void PauseDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "ClostBtn") Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<PauseDlg>(); });
    else if (btn->name() == "BtnToMain") Leave(anim, "CenterOut", {PlayerControl::instance, &PlayerControl::BackToMain});
}

// ---- what nothing opens ----------------------------------------------------------------------------------------------------------

void ReviveDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    btnExit->SetActive(false);
    PlayerControl::instance->gameStart = false;
    StartRoutine(ShowExit());
}
Routine ReviveDlg::ShowExit() {
    co_await Seconds(2);
    btnExit->SetActive(true);
}
void ReviveDlg::OnHide() {
    PlayerControl::instance->gameStart = true;
    BaseDlg::OnHide();
}
void ReviveDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() != "BtnExit") return;
    Leave(anim, "CenterOut", [] {
        UIManager::instance->HideDlg<ReviveDlg>();
        PlayerControl::instance->NoRevive();
    });
}

void ResultDlg::OnShow(Value obj) {
    constexpr double Reward = 280;
    BaseDlg::OnShow(obj);
    const std::pair<Ref<Text>, const char*> labels[] = {{lHome, "HOME"},  {lNext, "NEXT"},         {lRetry, "RETRY"},
                                                        {lHomeF, "HOME"}, {lComplete, "COMPLETE"}, {lFailure, "FAILURE"}};
    for (auto& [label, text] : labels) label->text(text);
    lLev->text(LevelText());
    auto& data = AppData::instance();
    const bool won = PlayerControl::instance->gameResult;
    winInfo->SetActive(won);
    failInfo->SetActive(!won);
    if (won) {
        data.moneyNum += Reward;
        TopMoney::instance->RefreshMoney();
        PlaySound(SoundId::claps);
    } else {
        shella::ShowOnly(playerList, data.nowPlayerId);
        if (data.nowPlayerId < playerList.count())
            if (auto sad = playerList[data.nowPlayerId]->GetComponentInChildren<Animator>()) sad->Play("lose_00");
        Light->SetActive(true);
    }
    data.curTankCount = 0;
    data.SaveData();
}
void ResultDlg::OnHide() {
    Light->SetActive(false);
    BaseDlg::OnHide();
}
void ResultDlg::OnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    LogInfo("AAAAAAAA");
    const std::string& name = btn->name();
    if (name == "BtnNext" || name == "BtnHome" || name == "BtnRetry") App::instance->OnClose();
}

void RedPacketAwardDlg::OnShow(Value obj) {
    hold_.Hold();
    BaseDlg::OnShow(obj);
}
void RedPacketAwardDlg::OnHide() {
    hold_.Release();
    BaseDlg::OnHide();
}
void RedPacketAwardDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "BtnExit") UIManager::instance->HideDlg<RedPacketAwardDlg>();
}

void FullTankDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "ClostBtn") Leave(anim, "CenterScaleOut", [] { UIManager::instance->HideDlg<FullTankDlg>(); });
}

}
