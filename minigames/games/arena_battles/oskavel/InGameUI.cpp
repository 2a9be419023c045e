/*
 * Shows each registered raft as a label above it while it is in view, or as a marker at the
 * screen's edge that points to it while it isn't. RegisterPlayerInfoItem binds both to the raft's
 * id, UpdatePlayerInfo then switches between them and places them, and RemovePlayerInfoItem hands
 * them back for another raft to use. The player's own raft gets a label alone.
 */
#include "minigames/games/arena_battles/oskavel/InGameUI.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "minigames/games/arena_battles/oskavel/Steering.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(Oskavel::Item_PlayerInfoUI, engine::Component) {
    FIELDS(selfGroup, selfTrans, nameTxt, hpTxt, atkTxt)
    METHODS(SetVisible, UpdateName, UpdateInfo)
}
DESCRIBE(Oskavel::Item_EnemyPosUI, engine::Component) {
    FIELDS(selfGroup, selfTrans, distanceTxt, tipImg)
    VIEWS(EnemyColor)
    METHODS(SetVisible, UpdateInfo)
}
DESCRIBE(Oskavel::InGameUI, engine::Component) {
    STATICS(Instance)
    FIELDS(uiCamera, joystickCtrl, selfTrans, targetNumTxt, levelTxt, defaultEnemyPosUIItem, defaultPlayerInfoUIItem, arrowGroup)
    METHODS(InitUI, UpdateEnemyNum, RegisterPlayerInfoItem, RemovePlayerInfoItem, UpdatePlayerInfo)
}

namespace Oskavel {

// ---- labels and markers ----------------------------------------------------------------------------------------------------------

static std::string RoundedUp(float v) { return Format("{:.0f}", std::ceil(v)); }

void Item_PlayerInfoUI::UpdateInfo(Vector2 uiPos, float hp, float atk) {
    selfTrans->localPosition({uiPos.x, uiPos.y, 0});
    hpTxt->text(RoundedUp(hp));
    atkTxt->text(RoundedUp(atk));
}

void Item_EnemyPosUI::UpdateInfo(Vector2 pos, float angle, float dis) {
    angle = Repeat(angle, 360);
    selfTrans->localPosition({pos.x, pos.y, 0});
    selfTrans->localEulerAngles({0, 0, angle});
    distanceTxt->text(RoundedUp(dis) + "M");
    // The angle was brought into 0 to 360 first so that the left half is one range: -135 becomes
    // 225 and counts as leftward. Flipping the marker's height turns it upright again but leaves
    // the text mirrored, which the text's own flip in width undoes.
    const bool leftward = angle > 90 && angle < 270;  // the text would stand on its head
    selfTrans->localScale({1, leftward ? -1.f : 1.f, 1});
    distanceTxt->transform->localScale({leftward ? -1.f : 1.f, 1, 1});
}

// An id that is bound already keeps its item, so binding twice takes no second one. Waiting items
// are used up before a new copy is made.
template<class Item> Ref<Item> InGameUI::Items<Item>::Bind(int id, Ref<Item> original) {
    auto& item = bound[id];
    if (!item) item = free.empty() ? Instantiate(original, original->transform->parent()) : free.Take(0);
    item->SetVisible(true);
    return item;
}
template<class Item> Ref<Item> InGameUI::Items<Item>::Of(int id) const { return bound.contains(id) ? bound.at(id) : nullptr; }
// An id that isn't bound is passed over, so a raft may be removed when it sinks and again when it
// is recycled.
template<class Item> void InGameUI::Items<Item>::Release(int id) {
    auto item = bound.extract(id);
    if (!item) return;
    item.mapped()->SetVisible(false);
    free.Add(item.mapped());
}
template<class Item> void InGameUI::Items<Item>::ReleaseAll() {
    while (!bound.empty()) Release(bound.begin()->first);
    // The first items start out in the free list without passing through Release, so they have to
    // be hidden here.
    for (auto& item : free) item->SetVisible(false);
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

constexpr int LevelCaption = 12910001;

void InGameUI::Awake() {
    WithInstance::Awake();
    mMarkers.free = {defaultEnemyPosUIItem};
    mLabels.free = {defaultPlayerInfoUIItem};
}

void InGameUI::Update() {
    if (!mIsCheckArrow || !joystickCtrl->IsDragging()) return;
    CanvasKitExtension::SetGroupVisible(arrowGroup, false);
    mIsCheckArrow = false;
}

// Rafts have to register after this call: it takes back all labels and markers, and
// UpdatePlayerInfo draws nothing for an id without a label.
void InGameUI::InitUI(int levelID) {
    levelTxt->text(TinyStaticData::TinyLang::Get(LevelCaption) + Fill("-{0}", levelID));
    mMarkers.ReleaseAll();
    mLabels.ReleaseAll();
    CanvasKitExtension::SetGroupVisible(arrowGroup, true);
    mIsCheckArrow = true;
}

void InGameUI::UpdateEnemyNum(int curNum, int totalNum) {
    if (totalNum >= 0) mTotalEnemyNum = totalNum;
    targetNumTxt->text(Fill("{0}/{1}", curNum, mTotalEnemyNum));
}

void InGameUI::RegisterPlayerInfoItem(int id, ECampType eCampType, std::string name, Color teamColor) {
    mLabels.Bind(id, defaultPlayerInfoUIItem)->UpdateName(name);
    if (eCampType != ECampType::Self) mMarkers.Bind(id, defaultEnemyPosUIItem)->EnemyColor(teamColor);
}

void InGameUI::RemovePlayerInfoItem(int id) {
    mLabels.Release(id);
    mMarkers.Release(id);
}

void InGameUI::UpdatePlayerInfo(int id, Vector3 screenPos, ECampType eCampType, float hp, float atk, float dis) {
    constexpr float AboveTheRaft = 100, FromTheEdge = 50, BelowTheHeader = 370;
    auto label = mLabels.Of(id);
    auto marker = eCampType == ECampType::Self ? nullptr : mMarkers.Of(id);
    if (screenPos.z < 0) screenPos = Vector3(float(Screen::width), float(Screen::height), 0) - screenPos;  // behind the camera: mirrored
    Vector2 p;
    if (!label || !UiGeometry::ScreenToLocalPoint(selfTrans, {screenPos.x, screenPos.y}, uiCamera, p)) return;
    const Rect area = selfTrans->rect();
    const bool seen = area.Contains(p);
    label->SetVisible(seen);
    // The label stays below the header: with the area's top at 960 it goes no higher than 590, so
    // a raft at 550 gets it there and not at 650.
    if (seen) label->UpdateInfo({p.x, std::min(p.y + AboveTheRaft, area.yMax() - BelowTheHeader)}, hp, atk);
    if (!marker) return;
    marker->SetVisible(!seen);
    if (seen) return;
    const Vector2 edge(Clamp(p.x, area.x + FromTheEdge, area.xMax() - FromTheEdge),
                       Clamp(p.y, area.y + FromTheEdge, area.yMax() - FromTheEdge));
    // The angle comes from the raft's real place and not from the clamped one, so the marker still
    // points the right way in a corner. It is measured from the origin of selfTrans, with 0 to the
    // right and 90 up.
    marker->UpdateInfo(edge, std::atan2(p.y, p.x) * RadToDeg, dis);
}

}
