/*
 * Takes a level from its table row to its end. The row names the duels, their templates are
 * collected, and sleeping copies of all of them are made at once; then one call after another
 * wakes the next copy, until a call finds none left and reports the win. The index of the next
 * duel drives this walk and also picks the mark on the screen. The table must be read before a
 * level is built, and the templates collected before they are copied.
 */
#include "minigames/games/component_games/vopallestro/ProgressMgr.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/component_games/vopallestro/Weapons.h"
#include "minigames/kits/component/shell/Localize.h"

DESCRIBE(DezoroRevo::VoPallestro::ProgressMgr, trelm::ProgressMgr) {}
DESCRIBE(DezoroRevo::VoPallestro::PallestroLevelConfig) { FIELDS(levelIndex, fragmentIndex, weaponID, shootSpeed, shootTime) }
DESCRIBE(DezoroRevo::VoPallestro::ConfigMgr, trelm::ConfigMgr) {
    FIELDS(levelCfgText, listWeapon)
    STATE(levelConfigs)
    METHODS(InitConfig, GetAllLevels)
}
DESCRIBE(DezoroRevo::VoPallestro::TrelmLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(levelParts, curLevelPrefab)
    STATE(curLevel, curLevelPrefabList, curLevelList, curLevelPartIndex, curLevelIndex)
    METHODS(LoadLevelList, GenLevelList, SetCurLevel, LoadLevel, GenLevel)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroLevelUIItem, trelm::TrelmMono) { FIELDS(blue, red) }
DESCRIBE(DezoroRevo::VoPallestro::PallestroLevelUI, trelm::TrelmMono) {
    FIELDS(listItem, levelText1, textWin, textFail, toturial, textTutorial)
    STATE(listCurItem)
    METHODS(Show, Close, SyncLevelList, SyncCurLevelText, SyncCurLevelImage, ShowGameWin, ShowGameFail, InitGameResult, InitTutorial)
    METHODS(ShowTutorial, CloseTutorial)
}
DESCRIBE(DezoroRevo::VoPallestro::UIMgr, trelm::UIMgr) {
    FIELDS(levelUIPanel)
    METHODS(OnGameEndRun)
}

namespace DezoroRevo::VoPallestro {

// ---- the flow --------------------------------------------------------------------------------------------------------------------

void ProgressMgr::SePhy2DCollisionMask() {
    // The collision object handed to a callback may be used again for the next one, so handlers
    // must read what they need at once and not keep it.
    Physics::reuseCollisionCallbacks = true;
    for (int other : {0, 12, BulletLayer, RubbleLayer, FighterLayer}) Physics::IgnoreLayerCollision(AimLayer, other);
    // Bullets against fighters is not among these pairs, nor is rubble against rubble: bullets
    // have to reach the limbs they push.
    Physics::IgnoreLayerCollision(BulletLayer, BulletLayer);
    Physics::IgnoreLayerCollision(BulletLayer, RubbleLayer);
    Physics::IgnoreLayerCollision(RubbleLayer, FighterLayer);
    Physics::IgnoreLayerCollision(FighterLayer, FighterLayer);
    trelm::ProgressMgr::SePhy2DCollisionMask();
}

Routine ProgressMgr::GenLevel() {
    const auto levels = GetMgr<TrelmLevelMgr>();
    // This fills the list of templates that the next call copies, so the order matters.
    levels->LoadLevelList(hub()->levelIndex);
    return levels->GenLevelList(hub()->levelIndex);
}

Routine ProgressMgr::InitLevel() {
    GetMgr<TrelmLevelMgr>()->SetCurLevel();
    co_return;
}

Routine ProgressMgr::ShowLevel() { return GetMgr<UIMgr>()->OnGameLoaded(); }

void ProgressMgr::OnEnded(bool won) {
    if (const auto duel = GetMgr<TrelmLevelMgr>()->curLevel) duel->Stop();  // a loss may be forced in its middle
    trelm::ProgressMgr::OnEnded(won);
}

Routine ProgressMgr::LeaveRun() {
    co_await GetMgr<UIMgr>()->OnGameRun();
    co_await NextFrame();
}

// ---- the table of levels ---------------------------------------------------------------------------------------------------------

void ConfigMgr::Start() {
    WhenGameInited([this] { ReadLevels(); });
}

void ConfigMgr::ReadLevels() {
    levelConfigs.clear();
    for (auto& row : ConvertCSVtoDataTable(levelCfgText->text).rows) {
        // The values go in by position and must keep the order of the struct's fields. A row 7,
        // 2+5+9, 1, 120, 250 becomes level 7 with duels 2, 5 and 9, a GunA for the player, a
        // bullet speed of 1.2 and 2.5 seconds between enemy shots.
        PallestroLevelConfig level{WholeNumber(row[0]), {}, WholeNumber(row[2]), WholeNumber(row[3]), WholeNumber(row[4])};
        for (auto& part : Split(row[1], "+")) level.fragmentIndex.Add(WholeNumber(part));
        levelConfigs.Add(level);
    }
}

PallestroLevelConfig ConfigMgr::Level(int index) const {
    // The first row with this number wins. Without one the default has no duels, so GenLevelList
    // ends up throwing for that level.
    const auto row = std::ranges::find(levelConfigs, index, &PallestroLevelConfig::levelIndex);
    return row == levelConfigs.end() ? PallestroLevelConfig() : *row;
}

// ---- the duels of a level --------------------------------------------------------------------------------------------------------

TrelmLevelMgr::Duel TrelmLevelMgr::Template(int index) const {
    const auto part = levelParts.find(index);
    return part == levelParts.end() ? nullptr : part->second;
}

void TrelmLevelMgr::LoadLevelList(int index) {
    // A number without a template is skipped without a message, and the level is one duel shorter.
    // Only when no duel is left does GenLevelList throw.
    curLevelPrefabList.clear();
    for (int part : GetMgr<ConfigMgr>()->Level(index).fragmentIndex)
        if (auto duel = Template(part)) curLevelPrefabList.Add(duel);
}

// The copies sleep until they are shown.
Routine TrelmLevelMgr::GenLevelList(int index) {
    // The list is emptied before the old copies are destroyed, so it never holds duels that are on
    // their way out. Entries that are already gone are passed over.
    for (auto& duel : std::exchange(curLevelList, {}))
        if (duel) Destroy(duel->object);
    if (curLevelPrefabList.empty()) throw Error(Format("not such level : {}", index));
    for (auto& original : curLevelPrefabList) {
        // A copy takes over the active state of its original, so the original must be off before
        // it is copied; otherwise all duels would wake together.
        original->object->SetActive(false);
        curLevelList.Add(Instantiate(original, hub()->transform));
    }
    curLevelPartIndex = 0;
    curLevelIndex = index;
    co_await NextFrame();
}

void TrelmLevelMgr::SetCurLevel() {
    if (curLevelList.empty()) return;
    // With two duels, the first call shows duel 0 and leaves the index at 1, the second hides 0,
    // shows 1 and leaves 2, and the third finds 2 of 2 and fires the win. The last duel stays
    // visible and current then.
    if (IsLast()) return GetMgr<ProgressMgr>()->FireWinRun();
    if (curLevelPartIndex > 0) curLevelList[curLevelPartIndex - 1]->object->SetActive(false);
    // Has to be set before the duel wakes and is initialised, because fighters, guns and bullets
    // find their duel through curLevel.
    curLevel = curLevelList[curLevelPartIndex];
    curLevel->object->SetActive(true);
    curLevel->InitLevel();
    // The mark gets the index of the duel just shown; the increment afterwards makes the index
    // point to the next one.
    GetMgr<UIMgr>()->levelUIPanel->SyncCurLevelImage(curLevelPartIndex++);
}

void TrelmLevelMgr::LoadLevel(int index) {
    LogInfo(Format("load level : {}", index));
    const auto duel = Template(index);
    // An unknown number leaves the previously chosen template in place.
    if (!duel) return LogError(Format("not such level : {}", index));
    curLevelPrefab = duel;
    duel->object->SetActive(false);
}

Routine TrelmLevelMgr::GenLevel(int index) {
    // The reference is cleared as the old duel is destroyed, so nobody finds a dying duel while
    // the new one is made. The index serves only for the message; LoadLevel has chosen the
    // template.
    if (curLevel) Destroy(std::exchange(curLevel, nullptr)->object);
    if (!curLevelPrefab) throw Error(Format("not such level : {}", index));
    co_await Make();
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void PallestroLevelUI::SyncLevelList(int count) {
    listCurItem.clear();
    // Unused marks are hidden from the front. With 5 marks and 3 duels, spare is 2: marks 0 and 1
    // go off, and duel 0 gets mark 2. With more duels than marks the list of used marks stays
    // empty, and SyncCurLevelImage then does nothing.
    const int spare = listItem.count() - count;
    if (spare < 0) return LogInfo("关卡片段超出上限");
    for (int i = 0; i < listItem.count(); ++i) {
        if (i < spare) listItem[i]->object->SetActive(false);
        // A mark that was already off is left out as well; nothing here switches one on.
        if (!listItem[i]->object->activeSelf()) continue;
        listItem[i]->Mark(false);
        listCurItem.Add(listItem[i]);
    }
}

void PallestroLevelUI::SyncCurLevelImage(int index) {
    // Only this mark changes; those of earlier duels are left as they are.
    if (index >= 0 && index < listCurItem.count()) listCurItem[index]->Mark(true);
}

void PallestroLevelUI::SyncCurLevelText(int levelNumber) {
    // If no text is found, a space and the number remain.
    levelText1->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(3014).value_or(""), levelNumber));
}

void PallestroLevelUI::ShowResult(bool won, bool lost) {
    textWin->object->SetActive(won);
    textFail->object->SetActive(lost);
}

void PallestroLevelUI::InitGameResult() {
    ShowResult(false, false);
    const auto texts = GetMgr<LocalizeMgr>();
    textWin->text(texts->GetTranslate("Win"));
    textFail->text(texts->GetTranslate("Fail"));
}

void PallestroLevelUI::InitTutorial() {
    CloseTutorial();
    textTutorial->text(GetMgr<LocalizeMgr>()->GetTranslate("Tutorial"));
}

}
