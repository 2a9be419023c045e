#include "minigames/games/line_drawing/splitmesh/SplitInput.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"

using namespace engine;

DESCRIBE(SplitMesh::SplitInput, Component) {
    FIELDS(raySpace, cam)
    METHODS(CheckLineIsOk, SetSplitObject)
}
DESCRIBE(SplitMesh::DrawLineUseImage, Component) { FIELDS(lineWidth, lineColor, uiCamera, uiCanvas, uiCanvasSacler) }

namespace SplitMesh {

constexpr float MarkerDelay = 0.15f, ResultDelay = 0.3f, RecutPause = 0.3f, LineDelay = 0.2f;
constexpr float FinestStep = 0.0001f;

void SplitInput::Start() {
    size = {float(Screen::width), float(Screen::height)};
    if (!cam) cam = GetComponent<Camera>();
}

void SplitInput::Update() {
    if (SpiltManager::instance->ShowsGuide()) return;
    if (Input::ButtonDown()) from = to = Input::pointerPosition();
    if (Input::ButtonHeld()) to = Input::pointerPosition();
    if (Input::ButtonUp()) CheckLineIsOk(from, to);
}

List<SplitInput::Sample> SplitInput::Samples(Vector3 start, Vector3 end) const {
    const float length = std::hypot((start.x - end.x) / size.x, (start.y - end.y) / size.y), step = std::max(FinestStep, raySpace);
    List<Sample> samples;
    if (length < step || !std::isfinite(length)) return samples;
    Bounded(int(std::min(length / step, 1e9f)), 20'000);
    for (int i = 0; float(i) * step <= length; ++i) {
        const float along = float(i) * step;
        const Ray ray = cam->ScreenPointToRay(Vector3::Lerp(start, end, along / length));
        samples.Add({ray, Physics::Raycast(ray), i > 0 && along < length, along + step >= length});
    }
    return samples;
}

void SplitInput::CheckLineIsOk(Vector3 start, Vector3 end) {
    bool crosses = false;
    for (auto& sample : Samples(start, end)) {
        if (sample.hit && (!sample.inner || sample.last)) return;
        crosses |= bool(sample.hit);
    }
    if (!crosses) return;
    auto manager = SpiltManager::instance;
    if (lineCount >= manager->cutCount) return LogOrdinaryError("划线没有次数");
    ++lineCount;
    fromToList = {{start, end}};
    LogInfo(Format("from({:.2f}, {:.2f}, {:.2f})to({:.2f}, {:.2f}, {:.2f})", start.x, start.y, start.z, end.x, end.y, end.z));
    SetSplitObject(start, end);
    manager->PlayMeshMove();
    StartRoutine(ShowCutAndSpriteCount());
    if (lineCount == manager->cutCount) StartRoutine(WaitShowResult());
}

void SplitInput::SetSplitObject(Vector3 start, Vector3 end) {
    auto inWorld = [&](Vector3 p) { return cam->ScreenToWorldPoint({p.x, p.y, cam->nearClipPlane}); };
    const Vector3 stroke = inWorld(end) - inWorld(start);
    List<Ref<SplitObject>> splits;
    List<Plane> planes;
    std::optional<Vector3> across;  // to the planes' positive side, so that the halves drift apart
    for (auto& sample : Samples(start, end)) {
        if (!sample.hit) continue;
        across = Vector3::Cross(stroke.normalized(), sample.ray.direction).normalized();
        auto piece = sample.hit.object->GetComponent<SplitObject>();
        if (!piece || piece->dying() || splits.Contains(piece)) continue;
        splits.Add(piece);
        planes.Add(Plane(*across, sample.hit.point));
    }
    if (across) SpiltManager::instance->normalList.Add(SpiltManager::instance->normal = *across);
    for (int i = 0; i < splits.count(); ++i) splits[i]->Split(planes[i]);
}

Routine SplitInput::ShowCutAndSpriteCount() {
    co_await Seconds(MarkerDelay);
    SpiltManager::instance->ShowCutAndSpriteCount(SpiltManager::instance->cutCount - lineCount);
}

Routine SplitInput::WaitShowResult() {
    co_await Seconds(ResultDelay);
    SpiltManager::instance->ShowAreaAndResult();
}

Routine SplitInput::CutSprite() {
    for (auto [start, end] : List(fromToList)) {
        SetSplitObject(start, end);
        SpiltManager::instance->PlayMeshMove();
        co_await Seconds(RecutPause);
    }
}

// ---- the drawn line ------------------------------------------------------------------------------------------------------------

void DrawLineUseImage::Awake() { uiCanvasSacler->referenceResolution({float(Screen::width), float(Screen::height)}); }

void DrawLineUseImage::Start() {
    auto trigger = object->AddComponent<EventTrigger>();
    trigger->Add(PointerHook::Down, {this, &DrawLineUseImage::OnPressed});
    trigger->Add(PointerHook::Up, {this, &DrawLineUseImage::OnReleased});
    trigger->Add(PointerHook::Drag, {this, &DrawLineUseImage::OnDragged});
}

void DrawLineUseImage::OnPressed(std::shared_ptr<PointerEvent> event) {
    if (SpiltManager::instance->ShowsGuide()) return;
    startPos = event->position;
    lineObj = CreateObject("LineObj", transform);
    auto image = lineObj->AddComponent<Image>();
    image->sprite(GetComponent<Image>()->sprite());
    image->imageType(Image::Type::Tiled);
    image->color(lineColor);
    image->raycastTarget = false;
    auto line = image->rectTransform();
    line->pivot({0, 0.5f});
    line->sizeDelta({});
    line->localPosition(Vector2(uiCanvas->transform->InverseTransformPoint(uiCamera->ScreenToWorldPoint(startPos))));
    SpiltManager::instance->PlayEffectAudio("measure");
}

void DrawLineUseImage::OnDragged(std::shared_ptr<PointerEvent> event) {
    if (SpiltManager::instance->ShowsGuide() || !lineObj) return;  // none: pressed while the guide showed
    const Vector2 delta = event->position - startPos;
    auto line = As<RectTransform>(lineObj->transform);
    line->sizeDelta({delta.length(), lineWidth});
    line->localEulerAngles({0, 0, std::atan2(delta.y, delta.x) * RadToDeg});
}

void DrawLineUseImage::OnReleased(std::shared_ptr<PointerEvent>) {
    if (SpiltManager::instance->ShowsGuide()) return;
    if (lineObj) lineObj->SetActive(false);
    SpiltManager::instance->PlayEffectAudio("cut");
}

Routine DrawLineUseImage::ShowLine() {
    co_await Seconds(LineDelay);
    if (lineObj) lineObj->SetActive(SpiltManager::instance->isLineOk);
}

}
