#pragma once
#include "engine/ui/controls/controls.h"

// Texts with links to tap, <a href=shop>the shop</a>, and pictures between the letters, <quad name=coin size=32 width=1/>.
namespace Dravo::UI {
using namespace engine;

// Where a link stands in the text's mesh: four vertices a visible letter, none for white space and markup.
struct HrefInfo {
    int startIndex = 0, endIndex = 0;
    std::string name;
    List<Rect> boxes;  // one a line
};
using HrefClickEvent = UiEvent<std::string>;

// What the two kinds below have in common.
class LinkTextBase : public Text {
public:
    std::string m_OutputText;       // what is laid out
    List<Ref<Image>> m_ImagesPool;  // in the order of the text
    List<int> m_ImagesVertexIndex;  // the last vertex of each picture's placeholder
    List<HrefInfo> m_HrefInfos;
    HrefClickEvent m_OnHrefClick;

    LinkTextBase() { emptyQuads = false; }
    HrefClickEvent& onHrefClick() { return m_OnHrefClick; }

    virtual std::string GetOutputText(const std::string& outputText) = 0;  // links become coloured text
    virtual std::string ReplaceRichText(const std::string& str) = 0;       // without white space and markup
    virtual void UpdateQuadImage() = 0;
    void TapLinks(const PointerEvent& eventData);
    void OnDisable() override;

protected:
    struct Picture {
        std::string name;
        std::optional<float> size;  // none: written as a percentage
        int lastVertex;
    };
    struct Counted {
        List<Picture> pictures;
        int vertices = 0;
    };
    Counted Count(const std::string& text);
    std::string MarkLinks(const std::string& text, const std::string& color);
    void PlacePictures(VertexBuilder& mesh);
    void FindBoxes(const VertexBuilder& mesh, bool (*startsLine)(Rect box, Vector2 corner));
    const std::string& shownText() const override { return m_OutputText; }
};

// Underlined links in a colour of its own; the pictures come from the SpritePools on its object.
class LinkImageTextEx : public LinkTextBase {
public:
    List<Ref<SceneObject>> m_DirtyImagePool;  // spare pictures, gone at the next mesh build

    const std::string& colorHex() const { return colorHex_; }
    void colorHex(const std::string& v);
    std::string GetOutputText(const std::string& outputText) override;
    std::string ReplaceRichText(const std::string& str) override;
    void UpdateQuadImage() override;
    void HideImage();
    Ref<Image> GetOrCreateImage();
    void DestroyDirtyImage();
    void UpdateUnderlineQuad(Rect box, VertexBuilder& toFill);

    void SetVerticesDirty() override;
    void OnPopulateMesh(VertexBuilder& toFill) override;
    void OnPointerClick(PointerEvent& eventData) override;

    List<UiVertex> underLineMesh;  // the stroke of "_"

private:
    std::string colorHex_ = "blue";
    TextGenerator underlineTextGener;
    TextGenerator::Settings textSettings;
};

// The older sibling: blue links without a line under them, pictures that keep their sprites. It hears no clicks by itself:
// scripts hand them on.
class LinkImageText : public LinkTextBase {
public:
    std::string GetOutputText(const std::string& outputText) override;
    std::string ReplaceRichText(const std::string& str) override;
    void UpdateQuadImage() override;
    void HideImage();

    void SetVerticesDirty() override;
    void OnPopulateMesh(VertexBuilder& toFill) override;
    void OnPointerClick(const PointerEvent& eventData);  // not the hook
};

}
