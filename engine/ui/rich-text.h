#pragma once
#include "engine/core/asset.h"
#include "engine/ui/graphic.h"

namespace engine {

// Colours for the four corners of each letter.
class ColorGradient : public DataAsset {
public:
    Color topLeft, topRight, bottomLeft, bottomRight;
};

// A text with an outline and a gradient of its own.
class RichTextMesh : public Text {
public:
    bool colorGradientOn() const { return gradientOn_; }
    void colorGradientOn(bool v) { gradientOn_ = v, SetVerticesDirty(); }
    Ref<ColorGradient> colorGradient() const { return gradient_; }
    void colorGradient(Ref<ColorGradient> v) { gradient_ = v, SetVerticesDirty(); }
    Color outlineColor() const { return outlineColor_; }
    void outlineColor(Color v) { outlineColor_ = v, SetVerticesDirty(); }
    float outlineWidth() const { return outlineWidth_; }       // 0 to 1, from none to a tenth of the letters' height
    void outlineWidth(float v) { outlineWidth_ = v, SetVerticesDirty(); }

    void OnPopulateMesh(VertexBuilder& builder) override;

private:
    bool gradientOn_ = false;
    Ref<ColorGradient> gradient_;
    Color outlineColor_ = Color::black;
    float outlineWidth_ = 0;
};

}
