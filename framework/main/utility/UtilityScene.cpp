#include "engine/animation/timeline.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "framework/main/utility/Utility.h"
#include "framework/ui/input/ClickButton.h"

namespace Dravo::Script {

void Utility::SetLayer(const Ref<SceneObject>& go, int layer) {
    REPLACEABLE_STATIC(SetLayer, go, layer);
    go->layer = layer;
    for (auto& child : go->transform->children()) SetLayer(child->object, layer);
}

void Utility::SyncPositionAndRotate(const Ref<Transform>& src, const Ref<Transform>& dst) {
    REPLACEABLE_STATIC(SyncPositionAndRotate, src, dst);
    dst->SetPlace(src->position(), src->rotation());
}

void Utility::SyncPos(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Camera>& tCam, const Ref<Transform>& tT, float offset_x,
                      float offset_y, float offset_z) {
    REPLACEABLE_STATIC(SyncPos, go, goCam, tCam, tT, offset_x, offset_y, offset_z);
    if (!go || !goCam || !tCam || !tT) return;
    tT->position(tCam->ViewportToWorldPoint(goCam->WorldToViewportPoint(go->position())) + Vector3(offset_x, offset_y, offset_z));
}

// Where a world position lies in the element's parent.
static bool ToParent(Vector3 position, const Ref<Camera>& camera, const Ref<Canvas>& cv, const Ref<RectTransform>& element,
                     Vector2& local) {
    const Vector2 screen = camera->WorldToScreenPoint(position);
    auto parent = As<RectTransform>(element->parent());
    return parent && UiGeometry::ScreenToLocalPoint(parent, screen, cv ? cv->worldCamera() : nullptr, local);
}

bool Utility::SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT,
                        float offset_x, float offset_y) {
    REPLACEABLE_STATIC(SyncPosUI, go, goCam, cv, tT, offset_x, offset_y);
    if (!go || !goCam || !tT) return false;
    Vector2 local;
    if (go->object->active() && ToParent(go->position(), goCam, cv, tT, local)) tT->anchoredPosition(local + Vector2(offset_x, offset_y));
    return true;
}

Vector3 Utility::SyncW2UI(Vector3 position, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT, float offset_x,
                          float offset_y) {
    REPLACEABLE_STATIC(SyncW2UI, position, goCam, cv, tT, offset_x, offset_y);
    Vector2 place(offset_x, offset_y), local;
    if (goCam && tT && ToParent(position, goCam, cv, tT, local)) tT->anchoredPosition(place += local);
    return place;
}

Rect Utility::RectTransform2ScreenSpace(const Ref<Camera>& camera, const Ref<RectTransform>& rectTransform) {
    REPLACEABLE_STATIC(RectTransform2ScreenSpace, camera, rectTransform);
    List<Vector3> corners;
    rectTransform->WorldCorners(corners);
    for (auto& c : corners) c = camera->WorldToScreenPoint(c);
    return {corners[0].x, corners[0].y, std::abs(corners[3].x - corners[0].x), std::abs(corners[1].y - corners[0].y)};
}

// −1 is a click, whatever the control understands by it; the others are for special buttons.
void Utility::ExecuteUIEvents(const Ref<SceneObject>& go, int nType) {
    REPLACEABLE_STATIC(ExecuteUIEvents, go, nType);
    if (!go) return;
    const bool press(go->GetComponent<UI::PressButton>()), state(go->GetComponent<UI::StateButton>());
    auto event = std::make_shared<PointerEvent>();
    if (nType == -1 && Execute(go, *event, PointerHook::Click)) return;
    if (press && (nType == -1 || nType == 2)) Execute(go, *event, PointerHook::Down);
    else if (press && nType == 3) Execute(go, *event, PointerHook::Up);
    else if (state && (nType == -1 || nType == 4)) Execute(go, *event, PointerHook::Up);
}

void Utility::SetMaterialBlockProperty(int type, const Ref<Renderer>& r, const std::string& m_PropertyName, float v_x, float v_y, float v_z,
                                       float v_w) {
    REPLACEABLE_STATIC(SetMaterialBlockProperty, type, r, m_PropertyName, v_x, v_y, v_z, v_w);
    PropertyBlock block;
    r->GetPropertyBlock(block);
    if (type == 1) block.SetFloat(m_PropertyName, v_x);
    else if (type == 2) block.SetColor(m_PropertyName, {v_x, v_y, v_z, v_w});
    else block.SetVector(m_PropertyName, {v_x, v_y, v_z, v_w});
    r->SetPropertyBlock(block);
}

Ref<RenderTexture> Utility::GetTemporaryRT() {
    REPLACEABLE_STATIC(GetTemporaryRT);
    return RenderTexture::GetTemporary(Screen::width, Screen::height);
}
void Utility::ReleaseTemporaryRT(const Ref<RenderTexture>& rt) {
    REPLACEABLE_STATIC(ReleaseTemporaryRT, rt);
    RenderTexture::ReleaseTemporary(rt);
}

List<TimelineOutput> Utility::TimelineAssetOutputs(const Ref<TimelineAsset>& timelineAsset) {
    REPLACEABLE_STATIC(TimelineAssetOutputs, timelineAsset);
    return timelineAsset->Outputs();
}
bool Utility::IsObjNull(const Ref<Object>& obj) {
    REPLACEABLE_STATIC(IsObjNull, obj);
    return !obj;
}

}
