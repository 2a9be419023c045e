/*
 * Runs a box that drops in on the main window and trades an advert for what it holds. The spawner
 * listens to BoxMgr while it is enabled: a create signal leads, five seconds later, to a box, and
 * a disappear signal sends it away. A click on the box hands its type to the dialog as an integer.
 * After a successful advert the dialog closes and raises the disappear signal, which comes back to
 * the spawner, so the dialog never touches the box itself.
 */
#include "minigames/games/races_and_runners/zelvorin/shop/TreasureBox.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::BoxPrefabClick, engine::Component) {
    FIELDS(boxAni, disappearEffectGo, appearEffectGo)
    STATE(boxType, isOpen)
    METHODS(InitData, DisappearEffect)
}
DESCRIBE(ZelvorinEnter::BoxBubbleCtr, engine::Component) {}
DESCRIBE(ZelvorinEnter::BoxSpawner, engine::Component) {
    FIELDS(boxPrefab)
    STATE(box, boxType)
    STATICS(Instance)
    METHODS(AutomaticCreateBox, CreateBoxPrefab, DisappearBox, IsContentCreateBox)
}
DESCRIBE(ZelvorinEnter::TreasureBoxDlg, ZelvorinEnter::Dlg) {
    FIELDS(goldGo, levelUpGo, goldText)
    STATE(boxType, goldNumber)
    METHODS(GetGoldNumber, Btn_OnExitClick, Btn_OnVedioAwardClick, CallBack, RandomPropertiesType)
}

namespace ZelvorinEnter {

// ---- the box ---------------------------------------------------------------------------------------------------------------------------

void BoxPrefabClick::InitData(BoxType type) {
    boxType = type;
    boxAni->CrossFade("Drop", 0.1f);
    // Queued, so it follows the drop; a plain cross-fade here would cut the drop short.
    boxAni->CrossFadeQueued("Idel");
    StartRoutine(Come());
}
void BoxPrefabClick::Effect(Ref<SceneObject> effect) {
    if (effect) Instantiate(effect, transform)->transform->position(transform->position());
}
Routine BoxPrefabClick::Come() {
    co_await Seconds(0.25f);
    Effect(appearEffectGo);
}
void BoxPrefabClick::DisappearEffect() {
    // Set before the exit plays, so a click on the leaving box no longer opens the dialog.
    isOpen = true;
    boxAni->CrossFade("Disappear", 0.1f);
    StartRoutine(Go());
}
Routine BoxPrefabClick::Go() {
    co_await Seconds(0.3f);
    Effect(disappearEffectGo);
    // The first wait is taken off, so the box goes as its clip ends: with a clip of 1 s the effect
    // comes at 0.3 s and the box is destroyed at 1 s.
    co_await Seconds(boxAni->Clip("Disappear").length - 0.3f);
    Destroy(object);
}
void BoxPrefabClick::OnMouseUpAsButton() {
    if (!isOpen) UIMgr::Instance->ShowDlg(UIDlgId::TreasureBoxDlg, Factory::Create(int(boxType)));
}

// ---- its place -------------------------------------------------------------------------------------------------------------------------

void BoxSpawner::OnEnable() {
    BoxMgr::Instance().OnBoxDisappearAction.Add({this, &BoxSpawner::DisappearBox});
    BoxMgr::Instance().OnCreateBoxAction.Add({this, &BoxSpawner::AutomaticCreateBox});
}
void BoxSpawner::OnDisable() {
    BoxMgr::Instance().OnBoxDisappearAction.Remove({this, &BoxSpawner::DisappearBox});
    BoxMgr::Instance().OnCreateBoxAction.Remove({this, &BoxSpawner::AutomaticCreateBox});
}
void BoxSpawner::Update() {
    // The key skips the five seconds and the dialog check, but not the conditions in
    // CreateBoxPrefab.
    if (Input::KeyDown(Key::F3)) CreateBoxPrefab();
}

Routine BoxSpawner::CreateSoon() {
    co_await Seconds(5);
    // Looked at after the wait, since a dialog may have opened meanwhile. If one is up, this
    // request lapses, but the handler stays registered for the next signal.
    if (!UIMgr::Instance->IsHaveDlgOrTip()) CreateBoxPrefab();
}

void BoxSpawner::CreateBoxPrefab() {
    constexpr int FirstLevel = 5;
    // One box at a time, and none while the main window is missing or hidden. A highest level of 4
    // gives no box, 5 does.
    if (box || !MainWindow::Instance || !MainWindow::Instance->object->active() || GameMgr::Instance().HeightestLevel() < FirstLevel)
        return;
    auto made = Instantiate(boxPrefab, transform);
    made->transform->localPosition(Vector3::zero);
    box = made->GetComponent<BoxPrefabClick>();
    boxType = BoxMgr::Instance().CreateBox();
    box->InitData(boxType);
    if (PlayerController::Instance) PlayerController::Instance->PlayFrightAnimation();
    // Drops the signal's handlers, so it starts no more waits while this box stands; DisappearBox
    // or OnEnable adds ours again.
    BoxMgr::Instance().OnCreateBoxAction.Clear();
}

void BoxSpawner::DisappearBox() {
    if (!box) return;
    // The field is emptied first, so a repeated signal stops at the check above, and a new box can
    // come while the old one plays its exit.
    std::exchange(box, nullptr)->DisappearEffect();
    BoxMgr::Instance().BoxDisappear();
    BoxMgr::Instance().OnCreateBoxAction.Add({this, &BoxSpawner::AutomaticCreateBox});
}

// Compares with the dearest upgrade: with costs of 200, 300 and 500, 400 gold gives true and 500
// gives false.
bool BoxSpawner::IsContentCreateBox() const {
    const auto& player = PlayerDataMgr::Instance();
    return CurrencyMgr::Instance().GetGold() <
           std::max({player.GetLevelUpHpNeedCoin(), player.GetLevelUpDamageNeedCoin(), player.GetLevelUpCoinMultiplierNeedCoin()});
}

// ---- what it holds ---------------------------------------------------------------------------------------------------------------------

void TreasureBoxDlg::OnSetDlgParam(Param p) {
    // Without a parameter the type and amount of the last opening stay.
    if (p) OnParam(*p);
}
void TreasureBoxDlg::OnParam(const Params& p) {
    goldNumber = GetGoldNumber();
    boxType = BoxType(p.GetInt());
    levelUpGo->SetActive(boxType == BoxType::LevelUp);
    goldGo->SetActive(boxType == BoxType::Gold);
    goldText->text(Common::ConvertIntToString(goldNumber));
}

// As much as the middle one of the upgrades.
int TreasureBoxDlg::GetGoldNumber() const {
    const auto& player = PlayerDataMgr::Instance();
    std::array costs{player.GetLevelUpCoinMultiplierNeedCoin(), player.GetLevelUpDamageNeedCoin(), player.GetLevelUpHpNeedCoin()};
    std::ranges::sort(costs);
    return costs[1];
}

void TreasureBoxDlg::Btn_OnVedioAwardClick() { SDKControl::ShowAd(AdType::VIDEO, "13", {this, &TreasureBoxDlg::CallBack}); }
void TreasureBoxDlg::CallBack(bool isSuccess) {
    // Comes before the check, so time runs again after a failed advert too; the dialog and the box
    // then stay for another try.
    Time::timeScale(1);
    if (!isSuccess) return;
    if (boxType == BoxType::Gold) {
        // Pays the amount fixed in OnParam, the one the text shows.
        CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, goldNumber);
        if (UIAnimPool::Instance) UIAnimPool::Instance->CreateGoldEffect();
    }
    Close();
    BoxMgr::Instance().OnBoxDisappearAction();
}

// One that isn't at its end; any when all are.
PropertiesType TreasureBoxDlg::RandomPropertiesType() const {
    const auto& player = PlayerDataMgr::Instance();
    // Looked up by the number of the type, so the order here must match PropertiesType.
    const bool full[] = {player.IsFullDamageCheck(), player.IsFullHpCheck(), player.IsFullCoinMultiplierCheck()};
    const bool allFull = full[0] && full[1] && full[2];
    // Draws again while the drawn type is full; without allFull this would never end once all
    // three are.
    for (;;) {
        const int r = Random::Range(0, 100);
        const auto type = r <= 32 ? PropertiesType::CoinMultiplier : r <= 65 ? PropertiesType::Damage : PropertiesType::Hp;
        if (allFull || !full[int(type)]) return type;
    }
}

}
