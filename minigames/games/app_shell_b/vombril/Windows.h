#pragma once
#include "engine/ui/controls/controls.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

// A card before the battle. One of them can be taken.
class BonusItemView {
public:
    enum class BonusState { None, Use, NotUse };
    BonusState State = BonusState::None;  // NotUse: another one was taken
    BonusType CurBonusType{};

    BonusItemView(Ref<Transform> card, BonusType type);
    void SetData();
    void ShowReward();
    void TryClose();  // another one was taken
    void ClearData() { ItemGO->SetActive(false); }

private:
    void Enter(BonusState state, const char* background);
    Ref<SceneObject> ItemGO, activeGO, adGO;  // the card, its mark, its label
    Ref<Button> btnAD;
};

class MainWindow : public BaseWindowWrapper<MainWindow> {
public:
    void InitCtrl() override;
    void OnPreOpen() override;
    void InitMsg() override;
    void OnClose() override;

private:
    void OnBtnStart();
    void OnBtnBack();
    void OnBeforeBattleBonus(BonusType type);
    List<std::shared_ptr<BonusItemView>> bonusItemViewList;
};

// The whole screen takes the finger.
class BattleWindow : public BaseWindowWrapper<BattleWindow> {
public:
    void InitCtrl() override;
    void OnPreOpen() override;
    void InitMsg() override;
    void OnClose() override;
    void ShowLost();

private:
    template<SendType message> void Tell(std::shared_ptr<PointerEvent> event) { shell.SendMsg(message, event); }
    void OnBtnBack();
    void OnGameWin();
    Ref<SceneObject> EffetWin, effectLost;  // may be absent
};

class GameOverWindow : public BaseWindowWrapper<GameOverWindow> {
public:
    void InitCtrl() override;
    void SetData(bool success);

private:
    void OnBtnNext() { shell.SendMsg(SendType::RestartGame); }
};

// Arrows at the edge of the screen, towards enemies out of sight.
class DirProxy : public Component {
public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { shell.UnregisterAll(this); }
    void ShowDir(List<float> angles);
    void ClearData() { ShowDir({}); }

private:
    void SetPos(const Ref<Transform>& arrow, float angle) const;
    float wide = 0, heigh = 0;    // half of the screen, less a margin
    Ref<SceneObject> itemPrefab;  // the arrow to copy
    List<Ref<Transform>> itemProxyList;
};

}
