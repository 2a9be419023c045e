#include "framework/ui/widgets/ChildrenManager.h"

#include "engine/core/clock.h"
#include "framework/ui/sound/MusicController.h"

using namespace engine;

DESCRIBE(UI::LayoutRebuildImmediate, Component) {
    FIELDS(bNeedsUpdate)
    METHOD(UpdateLayout, [](Ref<Self> self, Ref<RectTransform> rect) { return std::make_shared<Routine>(self->UpdateLayout(rect)); })
}
DESCRIBE(Dravo::Script::ChildrenManager, Component) {
    FIELDS(parentTrans, autoHide, PageItemCount, m_ChildrenList)
    METHODS(Add, Remove, Clear, Show, Hide, ShowPage)
}
DESCRIBE(Dravo::Script::CircleGroup, Component) {
    FIELDS(posGroup, objectList, curIndex, smoothTime)
    STATE(objectCount, rotaAngle, globleAngle, nextAngle, tempAngle, currentVelocity)
    METHODS(GodAhead, GoBack, SetIndex, GetCurIndex, OnSiteImmejiately, SetAngleMovement)
}

namespace UI {

void LayoutRebuildImmediate::Update() {
    REPLACEABLE(Update);
    RebuildLayoutNow(As<RectTransform>(transform));
}
Routine LayoutRebuildImmediate::UpdateLayout(Ref<RectTransform> rect) {
    REPLACEABLE_ROUTINE(UpdateLayout, rect);
    do {
        RebuildLayoutNow(rect);
        co_await EndOfFrame();
    } while (rect && rect->rect().width == 0);
    bNeedsUpdate = true;
}

}

namespace Dravo::Script {

// ---- pages ---------------------------------------------------------------------------------------------------------------------

void ChildrenManager::Awake() {
    REPLACEABLE(Awake);
    Hide();
}
void ChildrenManager::Hide() {
    REPLACEABLE(Hide);
    if (parentTrans && autoHide && m_ChildrenList.count() <= 1) parentTrans->object->SetActive(false);
}
void ChildrenManager::Show() {
    REPLACEABLE(Show);
    if (parentTrans && autoHide && m_ChildrenList.count() > 1) parentTrans->object->SetActive(true);
}
void ChildrenManager::Add(Ref<SceneObject> child) {
    REPLACEABLE(Add, child);
    child->transform->SetParent(transform, false);
    m_ChildrenList.push_back(child->transform);
    Show();
}
void ChildrenManager::Remove(Ref<SceneObject> child) {
    REPLACEABLE(Remove, child);
    child->transform->SetParent({});
    m_ChildrenList.Remove(child->transform);
    Hide();
}
void ChildrenManager::Clear() {
    REPLACEABLE(Clear);
    m_ChildrenList.clear();
    Hide();
}
void ChildrenManager::ShowPage(int page) {
    REPLACEABLE(ShowPage, page);
    for (int i = 0; i < m_ChildrenList.count(); ++i)
        if (m_ChildrenList[i]) m_ChildrenList[i]->object->SetActive(page - 1 == (PageItemCount ? i / PageItemCount : 0));
}

// ---- the wheel -----------------------------------------------------------------------------------------------------------------

void CircleGroup::PutItemsInPlace() {
    for (int i = 0; i < objectList.count() && i < posGroup.count(); ++i)
        if (objectList[i] && posGroup[i]) objectList[i]->transform->position(posGroup[i]->position());
}
void CircleGroup::CountItems() {
    objectCount = objectList.count();
    rotaAngle = objectCount ? float(360 / objectCount) : 0;
}
void CircleGroup::Start() {
    REPLACEABLE(Start);
    CountItems();
    PutItemsInPlace();
}
bool CircleGroup::Moving() const {
    return (globleAngle < nextAngle && nextAngle > tempAngle) || (globleAngle > nextAngle && nextAngle < tempAngle);
}
void CircleGroup::Update() {
    REPLACEABLE(Update);
    if (Moving()) tempAngle = SmoothDamp(tempAngle, nextAngle, currentVelocity, smoothTime, Time::frameTime());
    else globleAngle = tempAngle = nextAngle;
    SetAngleMovement(tempAngle);
}
void CircleGroup::SetAngleMovement(float angle) {  // items keep their own rotation
    REPLACEABLE(SetAngleMovement, angle);
    PutItemsInPlace();
    transform->rotation(Quaternion::Euler(0, 0, angle));
}
void CircleGroup::OnSiteImmejiately() {
    REPLACEABLE(OnSiteImmejiately);
    globleAngle = tempAngle = nextAngle;
}
int CircleGroup::GetCurIndex() {
    REPLACEABLE(GetCurIndex);
    return curIndex;
}
void CircleGroup::GodAhead() {
    REPLACEABLE(GodAhead);
    if (!objectCount) CountItems();
    if (++curIndex == objectCount) curIndex = 0;
    SetIndex(curIndex);
}
void CircleGroup::GoBack() {
    REPLACEABLE(GoBack);
    if (!objectCount) CountItems();
    curIndex = curIndex == 0 ? objectCount - 1 : curIndex - 1;
    SetIndex(curIndex);
}

void CircleGroup::SetIndex(int index) {
    REPLACEABLE(SetIndex, index);
    if (!objectCount) CountItems();  // before its first frame
    if (Moving()) OnSiteImmejiately();
    auto within = [](float x) { return std::fabs(x) > 360 ? std::fmod(x, 360.f) : x; };
    auto shorter = [](float x) { return x > 180 ? x - 360 : x < -180 ? x + 360 : x; };
    float there = rotaAngle * float(index);
    if (std::fabs(there) > 180) there -= 360;
    float way = within(shorter(within(globleAngle)) + there);
    curIndex = index;
    nextAngle -= shorter(way);
    MusicController::PlayFxAudio(300042, false, false);
}

}
