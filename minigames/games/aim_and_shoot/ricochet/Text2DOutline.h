#pragma once
#include "engine/draw/assets/gradient.h"
#include "engine/ui/graphic.h"

namespace Pemoski {
using namespace engine;

// Outline, shadow and gradients of a text. The outline itself is drawn by the material: here each glyph's quad grows by its
// width and takes along which part of the texture is the glyph's own.
class Text2DOutline : public MeshEffect {
public:
    static std::string sOutlineShader;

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

#define PEMOSKI_REFRESHING(T, Name, field) \
    T Name() const { return field; }       \
    void Name(T v) { Change(field, v); }
    PEMOSKI_REFRESHING(bool, BUseTextGradient, bUseTextGradient)
    PEMOSKI_REFRESHING(Gradient, TextGradient, textGradient)
    PEMOSKI_REFRESHING(Color, OutlineColor, outlineColor)
    PEMOSKI_REFRESHING(float, OutlineWidth, outlineWidth)
    PEMOSKI_REFRESHING(bool, BUseShadow, bUseShadow)
    PEMOSKI_REFRESHING(bool, BShadowAlphaStand, bShadowAlphaStand)
    PEMOSKI_REFRESHING(bool, BUseShadowGradient, bUseShadowGradient)
    PEMOSKI_REFRESHING(Gradient, ShadowGradient, shadowGradient)
    PEMOSKI_REFRESHING(Color, ShadowOutlineColor, shadowOutlineColor)
    PEMOSKI_REFRESHING(Vector2, ShadowOutlineOffset, shadowOutlineOffset)
    PEMOSKI_REFRESHING(float, ShadowOutlineWidth, shadowOutlineWidth)
#undef PEMOSKI_REFRESHING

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
