#include "minigames/games/app_shell_b/vombril/Windows.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(VombrilEnter::MainWindow, tessaly::BaseWindow) {}
DESCRIBE(VombrilEnter::BattleWindow, tessaly::BaseWindow) {}
DESCRIBE(VombrilEnter::GameOverWindow, tessaly::BaseWindow) {}
DESCRIBE(VombrilEnter::DirProxy, engine::Component) {}

namespace VombrilEnter {

// ---- a card ----------------------------------------------------------------------------------------------------------------------

BonusItemView::BonusItemView(Ref<Transform> card, BonusType type)
    : CurBonusType(type),
      ItemGO(card->object),
      activeGO(card->Find("iconActive")->object),
      adGO(card->Find("txt")->object),
      btnAD(GetChildControl<Button>(*card, "btn")) {
    btnAD->onClick.Add([this] { ShowReward(); });
}
void BonusItemView::Enter(BonusState state, const char* background) {
    State = state;
    btnAD->interactable(state == BonusState::None);
    adGO->SetActive(state == BonusState::None);
    activeGO->SetActive(state == BonusState::Use);
    if (background) ToolMgr::SetSprite(shell, btnAD->GetComponent<Image>(), background, "UI", false);
}
void BonusItemView::SetData() {
    ItemGO->SetActive(true);
    Enter(BonusState::None, "bgUnChoose");
}
void BonusItemView::ShowReward() {
    Enter(BonusState::Use, "bgChoose");
    shell.SendMsg(SendType::BeforeBattleBonus, CurBonusType);
}
void BonusItemView::TryClose() {
    if (State == BonusState::None) Enter(BonusState::NotUse, nullptr);
}

// ---- before the battle -------------------------------------------------------------------------------------------------------------

void MainWindow::InitCtrl() {
    constexpr std::array bonusList{BonusType::Invulnerability, BonusType::IncreasingGloves, BonusType::RandomWeapon};
    GetChildControl<Button>(*this, "Root/btnStart")->onClick.Add({this, &MainWindow::OnBtnStart});
    GetChildControl<Button>(*this, "Root/btnBack")->onClick.Add({this, &MainWindow::OnBtnBack});
    for (auto& card : transform->Find("Root/boosts/Upgrade")->children())
        bonusItemViewList.Add(std::make_shared<BonusItemView>(card, bonusList.at(size_t(bonusItemViewList.count()))));
}
void MainWindow::OnPreOpen() {
    for (auto& card : bonusItemViewList) card->SetData();
}
void MainWindow::InitMsg() { shell.RegisterMsg(SendType::BeforeBattleBonus, this, &MainWindow::OnBeforeBattleBonus); }
void MainWindow::OnClose() {
    for (auto& card : bonusItemViewList) card->ClearData();
    BaseWindow::OnClose();
}
void MainWindow::OnBeforeBattleBonus(BonusType) {
    for (auto& card : bonusItemViewList) card->TryClose();
}
void MainWindow::OnBtnStart() {
    shell.SendMsg(SendType::GameStart);
    shell.states.SwitchState(GameState::Battle);
}
void MainWindow::OnBtnBack() {
    CloseWindow();
    shell.entry->GiveUp();
}

// ---- in it ---------------------------------------------------------------------------------------------------------------------------

void BattleWindow::InitCtrl() {
    GetChildControl<Button>(*this, "Root/btnBack")->onClick.Add({this, &BattleWindow::OnBtnBack});
    const auto imgCtrl = GetChildControl<EventTrigger>(*this, "Root/imgCtrl");
    imgCtrl->Add(PointerHook::Down, {this, &BattleWindow::Tell<SendType::CtrlDown>});
    imgCtrl->Add(PointerHook::Drag, {this, &BattleWindow::Tell<SendType::CtrlDrag>});
    imgCtrl->Add(PointerHook::Up, {this, &BattleWindow::Tell<SendType::CtrlUp>});
    if (const auto effect = transform->Find("Root/Effect_Win")) EffetWin = effect->object;
    if (const auto effect = transform->Find("Root/Effect_Lost")) effectLost = effect->object;
}
void BattleWindow::OnPreOpen() {
    for (auto& effect : {EffetWin, effectLost})
        if (effect) effect->SetActive(false);
    GetChildControl<Text>(*this, "Root/txtLevel")->text(Format("Level {}", LevelMgr::Instance()->LogLevel()));
}
void BattleWindow::InitMsg() { shell.RegisterMsg(SendType::GameWin, this, &BattleWindow::OnGameWin); }
void BattleWindow::OnClose() {
    shell.SendMsg(SendType::HideLine);
    BaseWindow::OnClose();
}
void BattleWindow::OnGameWin() {
    if (EffetWin) EffetWin->SetActive(true);
}
void BattleWindow::ShowLost() {
    if (effectLost) effectLost->SetActive(true);
}
// The fighter may still fall while the last enemy does, but not by this button.
void BattleWindow::OnBtnBack() {
    if (BattleMgr::Instance()->state == BattleState::Game && EnemyMgr::Instance()->AllDead()) shell.entry->WinIsSure();
    if (!shell.entry->winIsSure()) CloseWindow();
    shell.entry->GiveUp();
}

// ---- after it ------------------------------------------------------------------------------------------------------------------------

void GameOverWindow::InitCtrl() { GetChildControl<Button>(*this, "Root/btnNext")->onClick.Add({this, &GameOverWindow::OnBtnNext}); }
void GameOverWindow::SetData(bool success) {
    GetChildControl<Text>(*this, "Root/title/txtDes")->text(success ? "YOU WIN!" : "YOU FAILED!");
    GetChildControl<Text>(*this, "Root/btnNext/txtNext")->text(success ? "Next" : "Restart");
    ToolMgr::SetSprite(shell, GetChildControl<Image>(*this, "Root/imgFace"), success ? "Success" : "Lose", "UI", false);
}

// ---- arrows --------------------------------------------------------------------------------------------------------------------------

void DirProxy::Awake() {
    constexpr float MARGIN = 50;  // of the canvas
    itemPrefab = transform->Find("dir")->object;
    itemPrefab->SetActive(false);
    const float scale = GetComponentInParent<Canvas>()->scaleFactor();
    wide = float(Screen::width) / scale / 2 - MARGIN;
    heigh = float(Screen::height) / scale / 2 - MARGIN;
}
void DirProxy::OnEnable() {
    shell.RegisterMsg(SendType::ShowNearEnemy, this, &DirProxy::ShowDir);
    shell.RegisterMsg(SendType::HideNearEnemy, this, &DirProxy::ClearData);
}
void DirProxy::ShowDir(List<float> angles) {
    while (itemProxyList.count() < angles.count()) itemProxyList.Add(Instantiate(itemPrefab, transform)->transform);
    for (int i = 0; i < itemProxyList.count(); ++i) {
        itemProxyList[i]->object->SetActive(i < angles.count());
        if (i < angles.count()) SetPos(itemProxyList[i], angles[i]);
    }
}
// The arrow turns about the middle of the screen, with its icon as far out as the edge is that way.
void DirProxy::SetPos(const Ref<Transform>& arrow, float angle) const {
    arrow->localEulerAngles({0, 0, angle});
    const float a = std::abs(angle), across = std::sin(a * DegToRad), along = std::abs(std::cos(a * DegToRad));
    const float distance = a > 30 && a <= 150 ? wide / across : heigh / along;
    const auto icon = As<RectTransform>(arrow->Find("imgArrow"));
    icon->anchoredPosition({icon->anchoredPosition().x, distance});
}

}
