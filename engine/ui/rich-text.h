#pragma once
#include "engine/core/asset.h"
#include "engine/ui/controls/controls.h"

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
    void colorGradientOn(bool v) {
        gradientOn_ = v;
        SetVerticesDirty();
    }
    Ref<ColorGradient> colorGradient() const { return gradient_; }
    void colorGradient(Ref<ColorGradient> v) {
        gradient_ = v;
        SetVerticesDirty();
    }
    Color outlineColor() const { return outlineColor_; }
    void outlineColor(Color v) {
        outlineColor_ = v;
        SetVerticesDirty();
    }
    float outlineWidth() const { return outlineWidth_; }  // 0 to 1, from none to a tenth of the letters' height
    void outlineWidth(float v) {
        outlineWidth_ = v;
        SetVerticesDirty();
    }

    void OnPopulateMesh(VertexBuilder& builder) override;

private:
    bool gradientOn_ = false;
    Ref<ColorGradient> gradient_;
    Color outlineColor_ = Color::black;
    float outlineWidth_ = 0;
};

// Pictures for InlineSpriteText: each tag names one, or the frames of one that moves.
class InlineSprites : public DataAsset {
public:
    int number = 0;
    float framesPerSecond = 10;
    std::map<std::string, List<Ref<Sprite>>> tags;
};

// A text with pictures, "[0&smile]", and blue links, "[-3&Sword:17]", which shows "[Sword]" and is reported as 3 and ":17".
class InlineSpriteText : public Text {
public:
    List<Ref<InlineSprites>> atlases;
    UiEvent<int, std::string> onLinkClick;

    void OnFieldSet() override { SetVerticesDirty(); }
    void SetVerticesDirty() override;
    void OnPopulateMesh(VertexBuilder& builder) override;
    void Update() override;
    void OnPointerClick(PointerEvent& event) override;

protected:
    const std::string& shownText() const override { return shown_; }

private:
    struct Picture {
        int at;  // its first byte in the shown text
        List<Ref<Sprite>> frames;
        float framesPerSecond;
    };
    struct Link {
        int begin, end, number;
        std::string value;
        List<Bounds> boxes;  // one a line
    };
    bool ReadTag(std::string_view tag);  // false: it is plain text
    void PlacePictures(const VertexBuilder& mesh);
    void MeasureLinks(const VertexBuilder& mesh);

    std::string shown_;
    List<Picture> pictures_;
    List<Link> links_;
    List<Ref<Image>> images_;  // the children that show the pictures, and spare ones
};

}
