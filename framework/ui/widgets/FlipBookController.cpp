#include "framework/ui/widgets/FlipBookController.h"

#include "engine/core/clock.h"

using namespace engine;

DESCRIBE(Dravo::UI::ImageSelectAnimation::Phase) { VALUES(NONE, SELECT, UNSELECT) }
DESCRIBE(Dravo::UI::ImageSelectAnimation, Component) {
    FIELDS(m_FadeDuration, m_PosOffset, m_ScaleFactor)
    STATE(m_OriginalPos, m_OriginalScale, m_Tween, m_Phase)
    METHODS(Select, UnSelect, SelectImmediately, UnSelectImmediately)
}
DESCRIBE(Dravo::UI::FlipBookController::FlippingState) { VALUES(Flipping, WaitForLast, Lastpage) }
DESCRIBE(Dravo::UI::FlipBookController, Component) {
    FIELDS(cover_material, page_material, mesh, di_mesh, minLoop, image, onFlipEnd)
    STATE(di_index, loopCount, state)
    METHODS(Stop, OnFlip, OnFlipLast, FlipToNext, CallBack)
}

namespace Dravo::UI {

// ---- selection -----------------------------------------------------------------------------------------------------------------

void ImageSelectAnimation::Start() {
    REPLACEABLE(Start);
    Set({{}, Vector3::one});
    m_OriginalPos = transform->localPosition();
    m_OriginalScale = transform->localScale();
    if (!std::exchange(started_, true) && m_Phase == Phase::SELECT) Set(Selected());  // by a script, before its first frame
}
void ImageSelectAnimation::OnDisable() {  // cuts its way short
    if (Running(m_Tween)) Set(m_Phase == Phase::SELECT ? Selected() : Rest());
    StopRoutine(m_Tween);  // which a component that is switched off keeps
}
void ImageSelectAnimation::Set(const Pose& pose) {
    transform->localPosition(pose.position);
    transform->localScale(pose.scale);
}
void ImageSelectAnimation::SelectImmediately() {
    REPLACEABLE(SelectImmediately);
    m_Phase = Phase::SELECT;
    Set(Selected());
}
void ImageSelectAnimation::UnSelectImmediately() {
    REPLACEABLE(UnSelectImmediately);
    m_Phase = Phase::UNSELECT;
    Set(Rest());
}
void ImageSelectAnimation::Select() {
    REPLACEABLE(Select);
    if (m_Phase == Phase::UNSELECT) UnSelectImmediately();  // cuts a way back short
    m_Phase = Phase::SELECT;
    StopRoutine(m_Tween);
    if (!object->active()) return Set(Selected());
    m_Tween = StartRoutine(Move(Rest(), Selected()));
}
void ImageSelectAnimation::UnSelect() {
    REPLACEABLE(UnSelect);
    if (m_Phase == Phase::SELECT) SelectImmediately();
    m_Phase = Phase::UNSELECT;
    StopRoutine(m_Tween);
    if (!object->active()) return Set(Rest());
    m_Tween = StartRoutine(Move(Selected(), Rest()));
}

static Vector3 Turned(Vector3 from, Vector3 to, float t) {  // the origin has no direction to turn from
    return from == Vector3::zero || to == Vector3::zero ? Vector3::Lerp(from, to, t) : Vector3::Slerp(from, to, t);
}
Routine ImageSelectAnimation::Move(Pose from, Pose to) {
    float fadeTime = m_FadeDuration, speed = 1 / m_FadeDuration;
    const double startTime = Time::appTime();
    while (fadeTime > 0) {
        const float t = speed * float(Time::appTime() - startTime);
        Set({Turned(from.position, to.position, t), Turned(from.scale, to.scale, t)});
        fadeTime -= Time::frameTime();
        if (fadeTime <= 0) Set(to);
        co_await NextFrame();
    }
}

// ---- the book ------------------------------------------------------------------------------------------------------------------

static void Show(const Ref<Renderer>& page, const List<Ref<Material>>& pages, int i) {
    if (page && i >= 0 && i < pages.count()) page->material(pages[i]);
}

void FlipBookController::OnEnable() {
    REPLACEABLE(OnEnable);
    state = FlippingState::Flipping;
    loopCount = 0;
    if (di_mesh) di_mesh->object->SetActive(true);
    di_index = 1;
    Show(mesh, page_material, 0);
    Show(di_mesh, page_material, 1);
    if (image) image->object->SetActive(true);
}
void FlipBookController::FlipToNext() {
    REPLACEABLE(FlipToNext);
    if (page_material.empty()) return;
    Show(mesh, page_material, di_index);
    di_index = (di_index + 1) % page_material.count();
    Show(di_mesh, page_material, di_index);
}
void FlipBookController::End() {  // told at the next pass of delayed calls, not inside the animation's event
    CallLater("CallBack", 0);
    state = FlippingState::Flipping;
}
void FlipBookController::OnFlip() {
    REPLACEABLE(OnFlip);
    FlipToNext();
    if (state == FlippingState::Lastpage) End();
}
void FlipBookController::OnFlipLast() {
    REPLACEABLE(OnFlipLast);
    if (state == FlippingState::Flipping) return FlipToNext();
    if (state == FlippingState::WaitForLast) {
        if (loopCount < minLoop) {
            ++loopCount;
            return FlipToNext();
        }
        Show(mesh, page_material, di_index);
        if (di_mesh) di_mesh->object->SetActive(false);
        if (image) image->object->SetActive(false);
    }
    End();
}
void FlipBookController::Stop(FlipBookEventHandler handler) {
    REPLACEABLE(Stop, handler);
    onFlipEnd = handler;
    state = FlippingState::WaitForLast;
}
void FlipBookController::CallBack() {
    REPLACEABLE(CallBack);
    std::exchange(onFlipEnd, {}).Try();  // the handler may ask for the next stop
}

}
