#include "minigames/games/app_shell_a/gastrel/meta/MergeGrid.h"
#include "engine/animation/tween.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "minigames/games/app_shell_a/gastrel/meta/Timers.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(GastrelEnter::Box, engine::Component) {
    FIELDS(bg, airPort, img1, img2, particle, tankeObj)
    METHODS(IsEmpty, IsNotEmpty, GetId, PlaneID, SetId)
}
DESCRIBE(GastrelEnter::LayoutBox, engine::Component) {
    FIELDS(boxes, w, h)
    STATICS(instance)
    METHODS(RefreshLayout, GetEmptyBox, GetNotEmptyBox)
}
DESCRIBE(GastrelEnter::DragOnPic, shella::BaseImage) { FIELDS(_id, levelBg) }
DESCRIBE(GastrelEnter::DelArea, engine::Component) {
    FIELDS(delArea)
    METHODS(ShowDel, HideDel)
}
DESCRIBE(GastrelEnter::AirportManager, engine::Component) {
    FIELDS(layoutBox, boxItem)
    STATICS(Instance)
    METHODS(LoadAirportInfo, GetAirport, CreatePlane, CanMergePlane, SaveAirInfo)
}

namespace GastrelEnter {

constexpr int NoBoard = AppData::NoBoard;
static const Color White(1, 1, 1);

// ---- a slot ----------------------------------------------------------------------------------------------------------------------

int Box::GetId() const {
    const auto board = airPort->GetComponentInChildren<DragOnPic>(true);
    return board ? board->id : NoBoard;
}
int Box::PlaneID() const {
    const auto board = airPort->GetComponentInChildren<shella::BaseImage>(true);
    return board ? board->id : -1;
}

void Box::SetId(int id) {
    for (auto& board : List(airPort->transform->children())) DestroyNow(board->object);
    if (id < 1) return;
    auto board = Instantiate(tankeObj, airPort->transform)->GetComponent<DragOnPic>();
    board->id = id;
    board->Refresh();
    board->transform->localPosition({});
    board->transform->localScale({});
    board->object->SetActive(true);
    Tweens::ScaleTo(board->transform, 1, 0.3f);
}

// The halves fly apart and together, then the board pops up with its next number.
void Box::ShowMerge(Ref<DragOnPic> board) {
    constexpr float Apart = 1.5f, FlightTime = 0.2f;
    Tween last;
    for (auto& half : {img1, img2}) {
        const auto t = half->transform;
        half->object->SetActive(true);
        t->localPosition({});
        const Vector3 at = t->position(), aside = at + Vector3(half == img1 ? Apart : -Apart, 0, 0);
        last = Tweens::PathTo(t, {at, aside, at}, FlightTime, {.kind = PathKind::CatmullRom}).SetEase(Ease::InQuad);
    }
    last.OnComplete([self = Ref(this), board] { self->Pop(board); });
}

void Box::Pop(Ref<DragOnPic> board) {
    img1->object->SetActive(false);
    img2->object->SetActive(false);
    particle->Play();
    if (!board) return;
    PlaySound(SoundId::Merge);
    board->UpdateId();
    auto& highest = AppData::instance().curMaxTankLevel;
    if (highest < board->id) ++highest;
    MainLayer::instance->AddMergeCount();
    if (std::exchange(isScale, true)) return;  // the merge before it still pops, and saves both
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(board->transform, 1.5f, 0.2f))
        .Append(Tweens::ScaleTo(board->transform, 1, 0.2f))
        .AppendCallback([self = Ref(this)] {
            self->isScale = false;
            AirportManager::Instance->SaveAirInfo();
        })
        .SetTarget(transform);
}

// ---- the grid --------------------------------------------------------------------------------------------------------------------

void LayoutBox::Awake() {
    MonoSingleton::Awake();
    for (auto& box : boxes) box->object->SetActive(false);
}

void LayoutBox::RefreshLayout() {
    List<Ref<Box>> shown;
    for (auto& box : boxes)
        if (box->object->activeSelf()) shown.Add(box);
    const int count = shown.count();
    if (!count) return;
    const int maxCol = (count + 2) / 3, maxRow = (count + maxCol - 1) / maxCol;
    for (int i = 0; i < count; ++i) {
        const int row = i / maxCol, col = i % maxCol;
        const int inRow = row == maxRow - 1 && count % maxCol ? count % maxCol : maxCol;
        shown[i]->transform->localPosition({w * (0.5f + float(col) - 0.5f * float(inRow)), -h * float(row), 0});
        const auto halves = shown[i]->img1->transform->parent();  // they fly over all slots
        halves->SetParent(transform);
        halves->position(shown[i]->transform->position());
    }
}

Ref<Box> LayoutBox::GetEmptyBox() const {
    List<Ref<Box>> empty;
    for (auto& box : boxes)
        if (box->object->activeSelf() && box->IsEmpty()) empty.Add(box);
    return empty.empty() ? nullptr : empty[Random::Range(0, empty.count())];
}

List<Ref<Box>> LayoutBox::GetNotEmptyBox() const {
    List<Ref<Box>> taken;
    for (auto& box : boxes)
        if (box->object->activeSelf() && box->IsNotEmpty()) taken.Add(box);
    return taken;
}

void AirportManager::OnDestroy() {
    if (Instance.object() == this) Instance = nullptr;
}

void AirportManager::LoadAirportInfo() {
    const auto saved = AppData::instance().airIds;
    for (int i = 0; i < saved.count(); ++i) {
        auto box = GetAirport(i);
        box->object->SetActive(true);
        box->SetId(saved[i]);
    }
    layoutBox->RefreshLayout();
}

Ref<Box> AirportManager::GetAirport(int index) {
    auto& boxes = layoutBox->boxes;
    if (index >= boxes.count()) {
        auto made = Instantiate(boxItem, layoutBox->transform);
        made->name(Format("Box{}", index));
        boxes.Add(made->GetComponent<Box>());
    }
    return boxes[index];
}

bool AirportManager::CreatePlane(int id) {
    if (auto box = layoutBox->GetEmptyBox()) {
        box->SetId(id);
        SaveSoon();
    }
    return true;
}

List<Ref<Box>> AirportManager::CanMergePlane() const {
    auto taken = layoutBox->GetNotEmptyBox();
    if (taken.empty()) LogInfo("空1..");
    return taken;
}

Routine AirportManager::OutTime1() {
    co_await NextFrame();
    SaveAirInfo();
}

void AirportManager::SaveAirInfo() {
    auto& data = AppData::instance();
    data.airIds.clear();
    for (auto& box : layoutBox->boxes) data.airIds.Add(box->GetId());
    data.SaveData();
}

void BuyBoard() {
    auto& ui = *UIManager::instance;
    auto& data = AppData::instance();
    if (!LayoutBox::instance->GetEmptyBox()) ui.ShowDlg<shella::TipDlg>(data.des);
    else if (TimeMergeManager::Ins->ReduceCreateCount()) AirportManager::Instance->CreatePlane(data.GetMergeCreateLev());
    else ui.ShowDlg<FullTankDlg>();
}

// ---- dragging --------------------------------------------------------------------------------------------------------------------

static bool LiesInSlot(const Ref<SceneObject>& object) {
    return object && object->transform->parent() && object->transform->parent()->object->tag == "Box";
}
static void SetColor(const Ref<SceneObject>& object, Color color) {
    if (!object) return;
    if (auto image = object->GetComponent<Image>()) image->color(color);
}

void DragOnPic::Awake() { cg = object->NeedComponent<CanvasGroup>(); }

void DragOnPic::MoveInto(Ref<Transform> holder) {
    transform->SetParent(holder);
    transform->localPosition({});
}

void DragOnPic::Tint(Ref<SceneObject> target) {
    SetColor(std::exchange(targetObj, target), White);
    SetColor(target, Color(0.8f, 0.8f, 0.8f));
}

void DragOnPic::OnBeginDrag(PointerEvent&) {
    if (id == -1) return;
    myParent = transform->parent();
    cg->blocksRaycasts = false;
    auto ghost = Instantiate(object, myParent);
    ghost->transform->localPosition({});
    SetColor(ghost, Color(1, 1, 1, 0.3f));
    transform->SetParent(UIManager::instance->transform);
    levelBg->SetActive(false);
    for (auto& box : AirportManager::Instance->CanMergePlane())
        if (box->airPort->transform != myParent && box->GetId() == id) box->bg->SetActive(true);
    copyOfGastrel.events->TriggerEvent(EventKey::EventShowDel);
}

void DragOnPic::OnDrag(PointerEvent& event) {
    if (id == -1 || !myParent) return;
    Tint(LiesInSlot(event.current.object) ? event.current.object : nullptr);
    Vector3 at;
    if (UiGeometry::ScreenToWorldPoint(As<RectTransform>(transform), event.position, event.pressCamera(), at)) transform->position(at);
}

void DragOnPic::OnEndDrag(PointerEvent& event) {
    levelBg->SetActive(true);
    if (id == -1 || !myParent) return;
    Tint(nullptr);
    for (auto& ghost : List(myParent->children())) DestroyNow(ghost->object);
    for (auto& box : LayoutBox::instance->boxes) box->bg->SetActive(false);
    copyOfGastrel.events->TriggerEvent(EventKey::EventHideDel);
    cg->blocksRaycasts = true;
    Drop(event.current.object);
}

void DragOnPic::Drop(Ref<SceneObject> under) {
    const Ref<AirportManager> grid = AirportManager::Instance;
    if (!under) {
        MoveInto(myParent);
        return grid->SaveAirInfo();
    }
    const auto other = under->GetComponent<shella::BaseImage>();
    if (LiesInSlot(under) && other && other->id == id) AdUpBack(under);
    else if (LiesInSlot(under) && (!other || other->id > 0)) {
        const auto holder = under->transform->parent();
        under->transform->SetParent(myParent);
        under->transform->localPosition({});
        MoveInto(holder);
    } else if (under->tag == "Box" && under->transform->childCount() == 0) MoveInto(under->transform);
    else if (under->tag == "DelArea") {
        if (auto cloud = under->transform->child(0)->GetComponent<Animator>()) cloud->Play("CloudAnim");
        Destroy(object);
    } else MoveInto(myParent);
    grid->SaveSoon();
}

void DragOnPic::AdUpBack(Ref<SceneObject> equal) {
    const auto holder = equal->transform->parent();
    DestroyNow(equal);
    MoveInto(holder);
    holder->GetComponentInParent<Box>()->ShowMerge(this);
}

// ---- the recycle area ------------------------------------------------------------------------------------------------------------

void DelArea::OnEnable() {
    copyOfGastrel.events->AddEvent(EventKey::EventShowDel, Callback<void()>(this, &DelArea::ShowDel));
    copyOfGastrel.events->AddEvent(EventKey::EventHideDel, Callback<void()>(this, &DelArea::HideDel));
    HideDel();
}
void DelArea::OnDisable() {
    if (!copyOfGastrel.events) return;
    copyOfGastrel.events->DelEvent(EventKey::EventShowDel, Callback<void()>(this, &DelArea::ShowDel));
    copyOfGastrel.events->DelEvent(EventKey::EventHideDel, Callback<void()>(this, &DelArea::HideDel));
}

void DelArea::Show(const char* state, float scale, float alpha) {
    constexpr float Time = 0.3f;
    Tweens::ColorTo(GetComponent<Image>(), Color(1, 1, 1, alpha), Time);
    Tweens::ScaleTo(transform, scale, Time);
    if (delArea) delArea->Play(state);
}

}
