/*
 * Prepares a text's mesh and material for a shader that draws outline and shadow. Awake puts the
 * material on, opens the vertex channels and calls _Refresh, which writes the shader's values and
 * marks the vertices dirty. ModifyMesh then rebuilds the triangles: it copies them for the shadow,
 * grows both sets by their own widths, colours them and joins them into one stream. The extra
 * texture coordinates carry each glyph's own area and the shadow's mark to the shader.
 */
#include "minigames/kits/race/Text2DOutline.h"

using namespace engine;

DESCRIBE(race::Text2DOutline, MeshEffect) {
    FIELDS(ots, bUseTextGradient, textGradient, outlineColor, outlineWidth, bUseShadow, bShadowAlphaStand, bUseShadowGradient,
           shadowGradient, shadowOutlineColor, shadowOutlineOffset, shadowOutlineWidth)
    STATE(iMatHash, bSetPreviewCanvas)
    VIEWS(BUseTextGradient, TextGradient, OutlineColor, OutlineWidth, BUseShadow, BShadowAlphaStand, BUseShadowGradient, ShadowGradient,
          ShadowOutlineColor, ShadowOutlineOffset, ShadowOutlineWidth)
    METHODS(CheckShader, SetShaderChannels, SetShaderParams, _Refresh)
}

namespace race {

void Text2DOutline::Awake() {
    // The material is replaced only if there is none or its id isn't the one remembered from last
    // time.
    if (auto g = graphic(); g && ots && (!g->material() || g->material().id() != iMatHash)) {
        g->material(ots);
        iMatHash = g->material().id();
    }
    if (!CheckShader()) return;
    SetShaderChannels();
    _Refresh();
}
void Text2DOutline::OnDestroy() {
    // Takes the material off again, so the graphic doesn't go on using it without this effect.
    if (auto g = graphic()) g->material(nullptr);
}

bool Text2DOutline::CheckShader() {
    auto g = graphic();
    if (g && g->material()) return true;
    LogError(g ? "No Material !" : "No Graphic Component !");
    return false;
}
void Text2DOutline::SetShaderChannels() {
    // ModifyMesh writes uv1, uv2 and uv3, and the canvas passes them on only with these bits set.
    // Channels that others asked for stay on.
    if (auto c = graphic()->canvas()) c->extraVertexChannels |= 0b111;  // 1, 2 and 3
}

// All texts with the same material share these; the last one to write decides.
void Text2DOutline::SetShaderParams() {
    auto m = graphic()->material();
    if (!m) return;
    m->SetColor("_OutlineColor", outlineColor);
    m->SetFloat("_OutlineWidth", outlineWidth);
    m->SetVector("_OutlineOffset", {shadowOutlineOffset.x, shadowOutlineOffset.y, 0, 0});
    m->SetColor("_ShadowOutlineColor", shadowOutlineColor);
    m->SetFloat("_ShadowOutlineWidth", shadowOutlineWidth);
}
void Text2DOutline::_Refresh() {
    SetShaderParams();
    // The widths also decide how far the quads grow, so new shader values alone wouldn't be
    // enough.
    graphic()->SetVerticesDirty();
}

void Text2DOutline::ModifyMesh(VertexBuilder& builder) {
    List<UiVertex> main, shadow;
    builder.GetTriangleStream(main);
    if (bUseShadow) {
        // Copied before the text grows, so each set is widened once, by its own width.
        shadow = main;
        _ProcessVertices(shadow, shadowOutlineWidth);
        ApplayShadow(shadow, shadowGradient.colorKeys.empty() ? Color::white : shadowGradient.colorKeys[0].color);
        // Comes after ApplayShadow: it replaces the colour set there but multiplies into the
        // alpha.
        if (bUseShadowGradient) ApplyGradient(shadow, shadowGradient);
    }
    _ProcessVertices(main, outlineWidth);
    if (bUseTextGradient) ApplyGradient(main, textGradient);
    shadow.AddRange(main);  // the shadow first: it lies below
    builder.Clear();
    builder.AddTriangleStream(shadow);
}

// Out from the centre; the texture grows along, by so much for each unit across and up.
void Text2DOutline::_SetNewPosAndUV(UiVertex& v, float width, Vector2 centre, Vector2 perX, Vector2 perY) {
    // With centre (5, 5) and width 2, a corner at (10, 0) moves to (12, -2). If perX is (0.01, 0),
    // its u grows by 0.02, so the glyph itself keeps its size and place inside the larger quad.
    float x = v.position.x > centre.x ? width : -width, y = v.position.y > centre.y ? width : -width;
    Vector2 more = perX * x + perY * y;
    v.position += Vector3(x, y);
    v.uv0.x += more.x;
    v.uv0.y += more.y;
}

// Both triangles of a glyph span its whole quad, so the corners that they share grow alike.
void Text2DOutline::_ProcessVertices(List<UiVertex>& list, float width) {
    // Works on whole triangles; one or two vertices left over at the end stay untouched.
    for (size_t i = 0; i + 3 <= list.size(); i += 3) {
        UiVertex* v = &list[i];
        Vector2 p[] = {v[0].position, v[1].position, v[2].position};
        Vector2 t[] = {{v[0].uv0.x, v[0].uv0.y}, {v[1].uv0.x, v[1].uv0.y}, {v[2].uv0.x, v[2].uv0.y}};
        auto least = [](const Vector2* a) { return Vector2(std::min({a[0].x, a[1].x, a[2].x}), std::min({a[0].y, a[1].y, a[2].y})); };
        auto most = [](const Vector2* a) { return Vector2(std::max({a[0].x, a[1].x, a[2].x}), std::max({a[0].y, a[1].y, a[2].y})); };
        // Taken from the copies in p and t, so low and high bound the glyph's texture before it
        // grows.
        Vector2 centre = (least(p) + most(p)) / 2, low = least(t), high = most(t);
        Vector2 across = p[1] - p[0], up = p[2] - p[1], uvAcross = t[1] - t[0], uvUp = t[2] - t[1];
        // Picks the flatter edge as across, whichever way the triangle is wound. For (0, 0), (0,
        // 10), (10, 10) the first edge points up, so the two are swapped along with their texture
        // steps. The edges are sides of the quad only if the middle vertex is the right-angled
        // corner.
        if (std::fabs(across.normalized().x) <= std::fabs(up.normalized().x)) {
            std::swap(across, up);
            std::swap(uvAcross, uvUp);
        }
        // Texture change for each unit of length, with its sign turned to mean right or up. An
        // edge of (-10, 0) with a texture step of (-0.1, 0) gives (0.01, 0). An edge without
        // length gives no growth instead of a division by zero.
        auto growth = [](Vector2 edge, Vector2 uv, bool positive) {
            float l = edge.length();
            return l > 0 ? uv / l * (positive ? 1.f : -1.f) : Vector2();
        };
        Vector2 perX = growth(across, uvAcross, across.x > 0), perY = growth(up, uvUp, up.y > 0);
        for (int k = 0; k < 3; ++k) {
            _SetNewPosAndUV(v[k], width, centre, perX, perY);
            v[k].uv1 = {low.x, low.y, 0, 0};
            v[k].uv2 = {high.x, high.y, 0, 0};
        }
    }
}

void Text2DOutline::ApplayShadow(List<UiVertex>& list, Color32 c) const {
    for (auto& v : list) {
        v.position += Vector3(shadowOutlineOffset);
        // Normally the text's alpha counts too: 128 on both sides gives 128 * 128 / 255 = 64, so a
        // fading text takes its shadow along.
        v.color = {c.r, c.g, c.b, bShadowAlphaStand ? c.a : uint8_t(v.color.a * c.a / 255)};
        v.uv3.x = -1;  // tells the shader what it is
    }
}

void Text2DOutline::ApplyGradient(List<UiVertex>& list, const Gradient& gradient) {
    // The gradient runs over the whole list, not over each glyph or line, and its ends include the
    // grown borders.
    float top = -Infinity, bottom = Infinity;
    for (auto& v : list) {
        top = std::max(top, v.position.y);
        bottom = std::min(bottom, v.position.y);
    }
    for (auto& v : list) {
        // With top 20 and bottom 0, a vertex at 15 reads the gradient at 0.25. A list without
        // height takes the first colour and avoids dividing by zero. The vertex keeps its share of
        // alpha but loses its former colour.
        Color32 c = gradient.Evaluate(top > bottom ? (top - v.position.y) / (top - bottom) : 0);
        v.color = {c.r, c.g, c.b, uint8_t(c.a * v.color.a / 255)};
    }
}

}
