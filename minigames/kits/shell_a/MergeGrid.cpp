#include "minigames/kits/shell_a/MergeGrid.h"
#include "engine/animation/tween.h"
#include "engine/ui/pointer.h"

DESCRIBE(shella::MergeSlot, engine::Component) {
    FIELDS(bg, airPort, img1, img2, particle, tankeObj)
    METHODS(IsEmpty, IsNotEmpty, GetId, PlaneID, SetId)
}
DESCRIBE(shella::MergeLayout, engine::Component) {
    FIELDS(boxes, w, h)
    METHODS(RefreshLayout, GetEmptyBox, GetNotEmptyBox)
}
DESCRIBE(shella::MergeItem, shella::BaseImage) { FIELDS(_id, levelBg) }
DESCRIBE(shella::MergeGrid, engine::Component) {
    FIELDS(layoutBox, boxItem)
    METHODS(LoadAirportInfo, GetAirport, CreatePlane, CanMergePlane, SaveAirInfo, OutTime1)
}
DESCRIBE(shella::RecycleArea, engine::Component) {
    FIELDS(delArea)
    METHODS(ShowDel, HideDel)
}

namespace shella {

static const Color White(1, 1, 1);

// ---- a slot ----------------------------------------------------------------------------------------------------------------------

Ref<MergeItem> MergeSlot::Item() const { return airPort->GetComponentInChildren<MergeItem>(true); }
int MergeSlot::GetId() const {
    const auto item = Item();
    return item ? item->id : Empty;
}
int MergeSlot::PlaneID() const {
    const auto item = airPort->GetComponentInChildren<BaseImage>(true);
    return item ? item->id : -1;
}

Ref<MergeItem> MergeSlot::Put(int id) {
    auto item = Instantiate(tankeObj, airPort->transform)->GetComponent<MergeItem>();
    item->id = id;
    item->Refresh();
    item->transform->localPosition({});
    item->object->SetActive(true);
    return item;
}

void MergeSlot::SetId(int id) {
    for (auto& item : List(airPort->transform->children())) DestroyNow(item->object);
    if (id < 1) return;
    const auto item = Put(id);
    item->transform->localScale({});
    Tweens::ScaleTo(item->transform, 1, 0.3f);
}

// The halves fly apart and together, then the thing pops up with its next number.
void MergeSlot::ShowMerge(Ref<MergeItem> item) {
    constexpr float Apart = 1.5f, FlightTime = 0.2f;
    item->merges_ = true;
    item->cg->blocksRaycasts = false;  // no finger finds it before it is the next one
    Tween last;
    for (auto& half : {img1, img2}) {
        const auto t = half->transform;
        half->object->SetActive(true);
        t->localPosition({});
        const Vector3 at = t->position(), aside = at + Vector3(half == img1 ? Apart : -Apart, 0, 0);
        last = Tweens::PathTo(t, {at, aside, at}, FlightTime, {.kind = PathKind::CatmullRom}).SetEase(Ease::InQuad);
    }
    last.OnComplete([self = Ref(this), item] { self->Pop(item); });
}

void MergeSlot::Pop(Ref<MergeItem> item) {
    img1->object->SetActive(false);
    img2->object->SetActive(false);
    particle->Play();
    if (!item) return;
    item->merges_ = false;
    item->cg->blocksRaycasts = true;
    item->UpdateId();
    const auto grid = Copy::Of(*this).grid;
    grid->OnMerged(item->id);
    if (std::exchange(isScale, true)) return;  // the merge before it still pops, and saves both
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(item->transform, 1.5f, 0.2f))
        .Append(Tweens::ScaleTo(item->transform, 1, 0.2f))
        .AppendCallback([self = Ref(this), grid] {
            self->isScale = false;
            grid->SaveAirInfo();
        })
        .SetTarget(transform);
}

// ---- the grid --------------------------------------------------------------------------------------------------------------------

void MergeLayout::Awake() {
    for (auto& box : boxes) box->object->SetActive(false);
}

void MergeLayout::RefreshLayout() {
    List<Ref<MergeSlot>> shown;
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

Ref<MergeSlot> MergeLayout::GetEmptyBox() const {
    List<Ref<MergeSlot>> empty;
    for (auto& box : boxes)
        if (box->object->activeSelf() && box->IsEmpty()) empty.Add(box);
    return empty.empty() ? nullptr : empty[fillsInOrder() ? 0 : Random::Range(0, empty.count())];
}

List<Ref<MergeSlot>> MergeLayout::GetNotEmptyBox() const {
    List<Ref<MergeSlot>> taken;
    for (auto& box : boxes)
        if (box->object->activeSelf() && box->IsNotEmpty()) taken.Add(box);
    return taken;
}

void MergeGrid::LoadAirportInfo() {
    const auto saved = Saved();
    for (int i = 0; i < saved.count(); ++i) {
        auto box = GetAirport(i);
        box->object->SetActive(true);
        box->SetId(saved[i]);
    }
    layoutBox->RefreshLayout();
}

Ref<MergeSlot> MergeGrid::GetAirport(int index) {
    auto& boxes = layoutBox->boxes;
    if (index >= boxes.count()) {
        auto made = Instantiate(boxItem, layoutBox->transform);
        made->name(Format("Box{}", index));
        boxes.Add(made->GetComponent<MergeSlot>());
    }
    return boxes[index];
}

bool MergeGrid::CreatePlane(int id) {
    if (auto box = layoutBox->GetEmptyBox()) {
        box->SetId(id);
        SaveSoon();
    }
    return true;
}

List<Ref<MergeSlot>> MergeGrid::CanMergePlane() const {
    auto taken = layoutBox->GetNotEmptyBox();
    if (taken.empty()) LogInfo("空1..");
    return taken;
}

Routine MergeGrid::OutTime1() {
    co_await NextFrame();
    SaveAirInfo();
}

void MergeGrid::OnDisable() {
    const auto item = dragged_;
    if (!item) return;
    item->LetGo();
    item->MoveInto(std::exchange(item->myParent, nullptr));
}

void MergeGrid::SaveAirInfo() {
    Saved().clear();
    for (auto& box : layoutBox->boxes) {
        const auto item = box->Item();
        Saved().Add(item ? item->id + item->merges_ : MergeSlot::Empty);
    }
}

// ---- dragging --------------------------------------------------------------------------------------------------------------------

static bool LiesInSlot(const Ref<SceneObject>& object) {
    return object && object->transform->parent() && object->transform->parent()->object->tag == "Box";
}
static void SetColor(const Ref<SceneObject>& object, Color color) {
    if (!object) return;
    if (auto image = object->GetComponent<Image>()) image->color(color);
}

void MergeItem::Awake() { cg = object->NeedComponent<CanvasGroup>(); }

void MergeItem::MoveInto(Ref<Transform> holder) {
    transform->SetParent(holder);
    transform->localPosition({});
    transform->localScale(Vector3::one);  // it may have popped up under the finger, where another scale holds
}

void MergeItem::Tint(Ref<SceneObject> target) {
    SetColor(std::exchange(targetObj, target), White);
    SetColor(target, Color(0.8f, 0.8f, 0.8f));
}

void MergeItem::OnBeginDrag(PointerEvent&) {
    auto& copy = Copy::Of(*this);
    if (id == MergeSlot::Closed || merges_ || copy.grid->dragged_) return;  // one finger drags, the others wait
    myParent = transform->parent();
    copy.grid->dragged_ = this;
    cg->blocksRaycasts = false;
    auto ghost = Instantiate(object, myParent);
    ghost->transform->localPosition({});
    SetColor(ghost, Color(1, 1, 1, 0.3f));
    transform->SetParent(copy.ui->transform);
    levelBg->SetActive(false);
    for (auto& box : copy.grid->CanMergePlane())
        if (box->airPort->transform != myParent && box->GetId() == id && copy.grid->Merges(id)) box->bg->SetActive(true);
    copy.grid->TellDrag(true);
}

void MergeItem::OnDrag(PointerEvent& event) {
    if (id == MergeSlot::Closed || !myParent) return;
    Tint(LiesInSlot(event.current.object) ? event.current.object : nullptr);
    Vector3 at;
    if (UiGeometry::ScreenToWorldPoint(As<RectTransform>(transform), event.position, event.pressCamera(), at)) transform->position(at);
}

void MergeItem::LetGo() {
    Copy::Of(*this).grid->dragged_ = nullptr;
    levelBg->SetActive(true);
    Tint(nullptr);
    for (auto& ghost : List(myParent->children())) DestroyNow(ghost->object);
    for (auto& box : Copy::Of(*this).grid->layoutBox->boxes) box->bg->SetActive(false);
    cg->blocksRaycasts = true;
}

void MergeItem::OnEndDrag(PointerEvent& event) {
    if (id == MergeSlot::Closed || !myParent) return;
    LetGo();
    Copy::Of(*this).grid->TellDrag(false);
    Drop(event.current.object);
    myParent = nullptr;
}

void MergeItem::Drop(Ref<SceneObject> under) {
    const auto grid = Copy::Of(*this).grid;
    if (!under) {
        MoveInto(myParent);
        grid->OnDropped(id, nullptr);
        return grid->SaveAirInfo();
    }
    const auto other = under->GetComponent<BaseImage>();
    if (LiesInSlot(under) && other && other->id == id && grid->Merges(id)) {
        const auto holder = under->transform->parent();
        DestroyNow(under);
        MoveInto(holder);
        grid->OnMerge(id);
        holder->GetComponentInParent<MergeSlot>()->ShowMerge(this);
    } else if (LiesInSlot(under) && (!other || other->id > 0)) {
        const auto holder = under->transform->parent();
        under->transform->SetParent(myParent);
        under->transform->localPosition({});
        MoveInto(holder);
    } else if (under->tag == "Box" && under->transform->childCount() == 0) MoveInto(under->transform);
    else if (under->tag == "DelArea") {
        if (auto cloud = under->transform->child(0)->GetComponent<Animator>()) cloud->Play("CloudAnim");
        Destroy(object);
        grid->OnRecycled(id);
    } else {
        MoveInto(myParent);
        grid->OnDropped(id, under);
    }
    grid->SaveSoon();
}

// ---- the recycle area ------------------------------------------------------------------------------------------------------------

void RecycleArea::Show(const char* state, float scale, float alpha) {
    constexpr float Time = 0.3f;
    Tweens::ColorTo(GetComponent<Image>(), Color(1, 1, 1, alpha), Time);
    Tweens::ScaleTo(transform, scale, Time);
    if (delArea) delArea->Play(state);
}

}
