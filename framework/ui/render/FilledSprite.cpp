#include "framework/ui/render/FilledSprite.h"

using namespace engine;

DESCRIBE(Dravo::Render::FilledSprite::FillDirection) { VALUES(Bottom, Right, Top, Left) }
DESCRIBE(Dravo::Render::FilledSprite, Component) {
    STATE(m_MeshRenderer, m_MeshFilter, m_Positions, m_Colors, m_Uvs, m_Indicies)
    FIELDS(sprite, fillDirection, m_FillAmount, m_FillClockwise, m_Color)
    VIEWS(currentVertCount, currentIndexCount, fillAmount, fillClockwise, color)
    METHODS(AddQuad, AddTriangle)
    OVERLOAD(RadialCut, bool(List<Vector3>&, List<Vector3>&, float, bool, int))
    OVERLOAD(RadialCut, void(List<Vector3>&, float, float, bool, int))
}

namespace Dravo::Render {

List<Vector3> FilledSprite::s_Xy(4), FilledSprite::s_Uv(4);

void FilledSprite::Awake() {
    REPLACEABLE(Awake);
    Init();
}
void FilledSprite::Init() {
    REPLACEABLE(Init);
    m_MeshRenderer = GetComponent<MeshRenderer>();
    m_MeshFilter = GetComponent<MeshFilter>();
    if (m_MeshRenderer && sprite && m_MeshRenderer->material()) m_MeshRenderer->material()->mainTexture(sprite->texture);
    Rebuild();
}
void FilledSprite::fillAmount(float v) {
    REPLACEABLE(fillAmount, v);
    v = std::isnan(v) ? 0 : Clamp01(v);
    if (std::exchange(m_FillAmount, v) != v) Rebuild();
}
void FilledSprite::fillClockwise(bool v) {
    REPLACEABLE(fillClockwise, v);
    if (std::exchange(m_FillClockwise, v) != v) Rebuild();
}
void FilledSprite::color(Color v) {
    REPLACEABLE(color, v);
    if (Vector4(v.r, v.g, v.b, v.a) == Vector4(m_Color.r, m_Color.g, m_Color.b, m_Color.a)) return;
    m_Color = v;
    Rebuild();
}

void FilledSprite::Rebuild() {
    REPLACEABLE(Rebuild);
    Clear();
    GenerateFilledSprite();
    FillMesh();
}
void FilledSprite::Clear() {
    REPLACEABLE(Clear);
    m_Positions.clear();
    m_Colors.clear();
    m_Uvs.clear();
    m_Indicies.clear();
}
void FilledSprite::AddTriangle(int idx0, int idx1, int idx2) {
    REPLACEABLE(AddTriangle, idx0, idx1, idx2);
    m_Indicies.AddRange({idx0, idx1, idx2});
}
void FilledSprite::AddQuad(const List<Vector3>& quadPositions, Color32 color, const List<Vector3>& quadUVs) {
    REPLACEABLE(AddQuad, quadPositions, color, quadUVs);
    int base = currentVertCount();
    for (int i = 0; i < 4; ++i) {
        m_Positions.push_back(quadPositions[i]);
        m_Colors.push_back(color);
        m_Uvs.push_back(quadUVs[i]);
    }
    AddTriangle(base, base + 1, base + 2);
    AddTriangle(base + 2, base + 3, base);
}

// ---- the pie -------------------------------------------------------------------------------------------------------------------

void FilledSprite::GenerateFilledSprite() {
    REPLACEABLE(GenerateFilledSprite);
    if (m_FillAmount < 0.001f || !sprite) return;
    Vector2 half = sprite->rect.size() / sprite->pixelsPerUnit / 2;
    Rect uv = sprite->outerUV();
    // Corners from the lower left, clockwise, as parts of the sprite.
    auto set = [&](float x0, float x1, float y0, float y1) {
        const float x[] = {x0, x0, x1, x1}, y[] = {y0, y1, y1, y0};
        for (int i = 0; i < 4; ++i) {
            s_Xy[i] = {half.x * (2 * x[i] - 1), half.y * (2 * y[i] - 1), 0};
            s_Uv[i] = {uv.x + uv.width * x[i], uv.y + uv.height * y[i], 0};
        }
    };
    set(0, 1, 0, 1);
    if (m_FillAmount == 1) return AddQuad(s_Xy, m_Color, s_Uv);
    for (int quarter = 0; quarter < 4; ++quarter) {  // clockwise from the lower left
        bool right = quarter >= 2, upper = quarter == 1 || quarter == 2;
        set(right ? 0.5f : 0, right ? 1 : 0.5f, upper ? 0.5f : 0, upper ? 1 : 0.5f);
        int k = (quarter + int(fillDirection)) % 4;
        float value = m_FillAmount * 4 - float(m_FillClockwise ? k : 3 - k);
        if (RadialCut(s_Xy, s_Uv, Clamp01(value), m_FillClockwise, (quarter + 2) % 4)) AddQuad(s_Xy, m_Color, s_Uv);
    }
}

// Cuts a quarter along the hand that turns about `corner`. False: nothing of it is left.
bool FilledSprite::RadialCut(List<Vector3>& xy, List<Vector3>& uv, float fill, bool invert, int corner) {
    REPLACEABLE_STATIC(RadialCut, xy, uv, fill, invert, corner);
    if (fill < 0.001f) return false;
    if (corner & 1) invert = !invert;
    if (!invert && fill > 0.999f) return true;
    float angle = Clamp01(fill);
    if (invert) angle = 1 - angle;
    angle *= Pi / 2;
    float cos = std::cos(angle), sin = std::sin(angle);
    RadialCut(xy, cos, sin, invert, corner);
    RadialCut(uv, cos, sin, invert, corner);
    return true;
}
void FilledSprite::RadialCut(List<Vector3>& xy, float cos, float sin, bool invert, int corner) {
    REPLACEABLE_STATIC(RadialCut, xy, cos, sin, invert, corner);
    int i0 = corner, i1 = (corner + 1) % 4, i2 = (corner + 2) % 4, i3 = (corner + 3) % 4;
    if (corner & 1) {
        if (sin > cos) {
            cos /= sin;
            sin = 1;
            if (invert) {
                xy[i1].x = Lerp(xy[i0].x, xy[i2].x, cos);
                xy[i2].x = xy[i1].x;
            }
        } else if (cos > sin) {
            sin /= cos;
            cos = 1;
            if (!invert) {
                xy[i2].y = Lerp(xy[i0].y, xy[i2].y, sin);
                xy[i3].y = xy[i2].y;
            }
        } else cos = sin = 1;
        if (!invert) xy[i3].x = Lerp(xy[i0].x, xy[i2].x, cos);
        else xy[i1].y = Lerp(xy[i0].y, xy[i2].y, sin);
    } else {
        if (cos > sin) {
            sin /= cos;
            cos = 1;
            if (!invert) {
                xy[i1].y = Lerp(xy[i0].y, xy[i2].y, sin);
                xy[i2].y = xy[i1].y;
            }
        } else if (sin > cos) {
            cos /= sin;
            sin = 1;
            if (invert) {
                xy[i2].x = Lerp(xy[i0].x, xy[i2].x, cos);
                xy[i3].x = xy[i2].x;
            }
        } else cos = sin = 1;
        if (invert) xy[i3].y = Lerp(xy[i0].y, xy[i2].y, sin);
        else xy[i1].x = Lerp(xy[i0].x, xy[i2].x, cos);
    }
}

void FilledSprite::FillMesh() {
    REPLACEABLE(FillMesh);
    if (!m_MeshFilter) return;
    auto mesh = m_MeshFilter->mesh();
    if (!mesh) m_MeshFilter->mesh(mesh = New<Mesh>());
    mesh->Clear();
    if (currentVertCount() > 64999) throw Error("Mesh can not have more than 65000 verticies");
    mesh->vertices(m_Positions);
    mesh->colors({m_Colors.begin(), m_Colors.end()});
    mesh->uv(m_Uvs);
    mesh->SetTriangles(m_Indicies, 0);
    mesh->RecalculateBounds();
}

}
