#include "framework/ui/widgets/CircleImage.h"
#include "engine/math/usable.h"

#include <cmath>

using namespace engine;

DESCRIBE(CircleImage::RenderType) { VALUES(Simple, Filled) }
DESCRIBE(CircleImage::FilledType) { VALUES(Radial360) }
DESCRIBE(CircleImage::Origin360) { VALUES(Right, Top, Left, Bottom) }
DESCRIBE(CircleImage, Graphic) {
    FIELDS(m_Sprite, m_RenderType, m_FilledType, m_Origin360, m_Clockwise, m_FillAmount, segements)
    VIEWS(Sprite)
}
DESCRIBE(MaskOut, Graphic) {
    FIELDS(_target)
    METHODS(SetTarget)
}
DESCRIBE(Touchable, Text) {}
DESCRIBE(TextPointMove, MeshEffect) { FIELDS(spacing) }

Ref<Texture> CircleImage::mainTexture() {
    if (m_Sprite) return m_Sprite->texture;
    auto own = material() ? material()->mainTexture() : Ref<Texture>();
    return own ? own : Graphic::mainTexture();
}

void CircleImage::OnPopulateMesh(VertexBuilder& builder) {
    builder.Clear();
    vertexCache.clear();
    if (m_RenderType == RenderType::Filled && m_FilledType != FilledType::Radial360) return;
    Rect uv = m_Sprite ? m_Sprite->outerUV() : Rect(0, 0, 0, 0), box = rectTransform()->rect();
    Vector2 pivot = rectTransform()->pivot(), middle(uv.x + uv.width / 2, uv.y + uv.height / 2);
    float radius = std::max(box.width, box.height) / 2;
    Vector3 centre(box.width * (0.5f - pivot.x), box.height * (0.5f - pivot.y), 0);
    builder.AddVertex(centre, color(), Vector4(middle.x, middle.y, 0, 0));
    if (Bounded(segements) < 1) return;

    constexpr float turn = 6.2831855f;
    bool whole = m_RenderType == RenderType::Simple || m_FillAmount == 1;
    int rim = whole ? segements : int(std::nearbyint(m_FillAmount * float(segements))) + 1;
    float angle = m_RenderType == RenderType::Simple ? 0 : float(m_Origin360) * 1.5707964f;
    float step = turn / float(segements) * (m_RenderType == RenderType::Filled && m_Clockwise ? -1 : 1);
    for (int i = 0; i < rim; ++i, angle += step) {
        Vector3 out(radius * std::cos(angle), radius * std::sin(angle), 0);
        Vector4 inPicture(middle.x + out.x * uv.width / box.width, middle.y + out.y * uv.height / box.height, 0, 0);
        builder.AddVertex(centre + out, color(), inPicture);
        vertexCache.Add(centre + out);
    }
    for (int i = 1; i < rim; ++i) builder.AddTriangle(0, i, i + 1);
    if (whole) builder.AddTriangle(0, rim, 1);
}

bool CircleImage::IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) {
    Vector2 local;
    return UiGeometry::ScreenToLocalPoint(rectTransform(), screenPoint, eventCamera, local) && RayCrossing(local.x, local.y) % 2 == 1;
}

// How often a ray to the right meets the outline. An edge owns its lower end, so that a ray through a corner counts once.
int CircleImage::RayCrossing(float x, float y) const {
    int count = 0;
    for (size_t i = 0; i < vertexCache.size(); ++i) {
        auto a = vertexCache[i], b = vertexCache[(i + 1) % vertexCache.size()];
        if ((a.y > y) != (b.y > y) && x <= a.x + (y - a.y) * (b.x - a.x) / (b.y - a.y)) ++count;
    }
    return count;
}

void MaskOut::SetTarget(Ref<RectTransform> target) {
    _target = target;
    Refresh();
}

void MaskOut::Refresh() {
    Vector3 low, high;
    if (_target) {
        auto bounds = UiGeometry::RelativeBounds(rectTransform(), _target);
        low = bounds.min();
        high = bounds.max();
    }
    if (low == _targetMin && high == _targetMax) return;
    _targetMin = low;
    _targetMax = high;
    SetAllDirty();
}

void MaskOut::OnPopulateMesh(VertexBuilder& builder) {
    if (_targetMin == Vector3() && _targetMax == Vector3()) return Graphic::OnPopulateMesh(builder);
    builder.Clear();
    auto box = rectTransform()->rect();
    float left = box.x, right = box.x + box.width, bottom = box.y, top = box.y + box.height;
    for (auto corner : {Vector3(left, top, 0), Vector3(right, top, 0), Vector3(right, bottom, 0), Vector3(left, bottom, 0),
                        Vector3(_targetMin.x, _targetMax.y, 0), Vector3(_targetMax.x, _targetMax.y, 0),
                        Vector3(_targetMax.x, _targetMin.y, 0), Vector3(_targetMin.x, _targetMin.y, 0)})
        builder.AddVertex(corner, color(), Vector4());
    for (int i = 0; i < 4; ++i) {  // a frame around the hole
        int next = (i + 1) % 4;
        builder.AddTriangle(4 + i, i, next);
        builder.AddTriangle(4 + i, next, 4 + next);
    }
}

bool MaskOut::IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) {
    return !_target || !UiGeometry::ContainsScreenPoint(_target, screenPoint, eventCamera);
}

void TextPointMove::ModifyMesh(VertexBuilder& builder) {
    for (int i = 0; i < builder.VertexCount(); ++i)
        if (i % 4 < 2) builder.vertices[size_t(i)].position.x += spacing;
}
