#pragma once
#include "engine/math/gradient.h"
#include "engine/ui/graphic.h"

namespace race {
using namespace engine;

// Outline, shadow and gradients of a text. The outline itself is drawn by the material: here each glyph's quad grows by its
// width and takes along which part of the texture is the glyph's own.
class Text2DOutline : public MeshEffect {
public:
    Ref<Material> ots;
    bool bUseTextGradient = false;
    Gradient textGradient;  // from top to bottom
    Color outlineColor;
    float outlineWidth = 0;
    bool bUseShadow = false;
    bool bShadowAlphaStand = false;  // the shadow's alpha is its colour's alone
    bool bUseShadowGradient = false;
    Gradient shadowGradient;  // its first colour is the shadow's
    Color shadowOutlineColor;
    Vector2 shadowOutlineOffset;
    float shadowOutlineWidth = 0;
    int iMatHash = 0;
    bool bSetPreviewCanvas = false;  // an editor has checked the canvas

#define REFRESHING(T, Name, field)   \
    T Name() const { return field; } \
    void Name(T v) { Change(field, v); }
    REFRESHING(bool, BUseTextGradient, bUseTextGradient)
    REFRESHING(Gradient, TextGradient, textGradient)
    REFRESHING(Color, OutlineColor, outlineColor)
    REFRESHING(float, OutlineWidth, outlineWidth)
    REFRESHING(bool, BUseShadow, bUseShadow)
    REFRESHING(bool, BShadowAlphaStand, bShadowAlphaStand)
    REFRESHING(bool, BUseShadowGradient, bUseShadowGradient)
    REFRESHING(Gradient, ShadowGradient, shadowGradient)
    REFRESHING(Color, ShadowOutlineColor, shadowOutlineColor)
    REFRESHING(Vector2, ShadowOutlineOffset, shadowOutlineOffset)
    REFRESHING(float, ShadowOutlineWidth, shadowOutlineWidth)
#undef REFRESHING

    void Awake() override;
    void OnDestroy() override;
    bool CheckShader();
    void SetShaderChannels();
    void SetShaderParams();
    void _Refresh();
    void ModifyMesh(VertexBuilder& builder) override;

    static void _SetNewPosAndUV(UiVertex& v, float width, Vector2 centre, Vector2 perX, Vector2 perY);
    static void _ProcessVertices(List<UiVertex>& list, float width);
    void ApplayShadow(List<UiVertex>& list, Color32 color) const;
    static void ApplyGradient(List<UiVertex>& list, const Gradient& gradient);

private:
    template<class T> void Change(T& field, const T& v) {
        field = v;
        if (object && graphic()) _Refresh();
    }
};

}
