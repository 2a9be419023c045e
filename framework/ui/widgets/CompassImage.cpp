#include "framework/ui/widgets/CompassImage.h"

using namespace engine;

DESCRIBE(Dravo::UI::CompassImage, Image) {
    FIELDS(m_Offset, m_Range)
    VIEWS(offset, range)
    METHODS(GenerateFilledSprite, AddQuad, GetDrawingDimensions)
}

namespace Dravo::UI {

List<Vector3> CompassImage::s_Xy(4), CompassImage::s_Uv(4);

void CompassImage::offset(float v) {
    REPLACEABLE(offset, v);
    m_Offset = v;
    SetVerticesDirty();
}
void CompassImage::range(float v) {
    REPLACEABLE(range, v);
    m_Range = v;
    SetVerticesDirty();
}

void CompassImage::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    GenerateFilledSprite(toFill, true);
}
Vector4 CompassImage::GetDrawingDimensions(bool shouldPreserveAspect) {
    REPLACEABLE(GetDrawingDimensions, shouldPreserveAspect);
    Rect r = PixelAdjustedRect();  // sprites are kept whole, without a transparent border to leave out
    return {r.x, r.y, r.xMax(), r.yMax()};
}

void CompassImage::GenerateFilledSprite(VertexBuilder& toFill, bool preserveAspect) {
    REPLACEABLE(GenerateFilledSprite, toFill, preserveAspect);
    toFill.Clear();
    if (!overrideSprite()) return;
    Vector4 box = GetDrawingDimensions(false);
    Rect uv = overrideSprite()->outerUV();
    auto wrapped = [](double x) { return float(x - std::floor(x)); };  // so precise that the ends of a whole turn meet
    float start = wrapped(m_Offset - m_Range * 0.5), end = wrapped(m_Offset + m_Range * 0.5);
    auto add = [&](float left, float right, float from, float to) {
        const float x[] = {left, left, right, right}, y[] = {box.y, box.w, box.w, box.y};
        const float u[] = {from, from, to, to}, v[] = {uv.y, uv.yMax(), uv.yMax(), uv.y};
        for (int i = 0; i < 4; ++i) {
            s_Xy[i] = {x[i], y[i], 0};
            s_Uv[i] = {uv.x + uv.width * u[i], v[i], 0};
        }
        AddQuad(toFill, s_Xy, Color::white, s_Uv);
    };
    if (start > end) {  // over the right edge and on from the left
        float split = Lerp(box.x, box.z, (1 - start) / m_Range);
        add(box.x, split, start, 1);
        add(split, box.z, 0, end);
    } else add(box.x, box.z, start, end);
}
void CompassImage::AddQuad(VertexBuilder& vertexHelper, const List<Vector3>& quadPositions, Color32 color, const List<Vector3>& quadUVs) {
    REPLACEABLE_STATIC(AddQuad, vertexHelper, quadPositions, color, quadUVs);
    int first = vertexHelper.VertexCount();
    for (int i = 0; i < 4; ++i) vertexHelper.AddVertex(quadPositions[i], color, Vector4(quadUVs[i], 0));
    vertexHelper.AddTriangle(first, first + 3, first + 2);
    vertexHelper.AddTriangle(first + 2, first + 1, first);
}

}
