#pragma once
#include "engine/ui/controls/controls.h"

// Texts with links to tap, <a href=shop>the shop</a>, and pictures between the letters, <quad name=coin size=32 width=1/>.
namespace Dravo::UI {
using namespace engine;

// Where a link stands in the text's mesh: four vertices a visible letter, none for white space and markup.
struct HrefInfo {
    int startIndex = 0, endIndex = 0;
    std::string name;
    List<Rect> boxes;                              // one a line
};
using HrefClickEvent = UiEvent<std::string>;

class LinkImageTextEx : public Text {
public:
    std::string m_OutputText;                      // what is laid out
    List<Ref<Image>> m_ImagesPool;                 // in use, in the order of the text
    List<Ref<SceneObject>> m_DirtyImagePool;       // spare ones, gone at the next mesh build
    List<int> m_ImagesVertexIndex;                 // the last vertex of each picture's placeholder
    List<HrefInfo> m_HrefInfos;
    HrefClickEvent m_OnHrefClick;
    std::string colorHex = "blue";

    LinkImageTextEx() { emptyQuads = false; }
    HrefClickEvent& onHrefClick() { return m_OnHrefClick; }

    virtual std::string GetOutputText(const std::string& outputText);
    std::string ReplaceRichText(const std::string& str);       // without white space and markup
    void UpdateQuadImage();
    void HideImage();
    Ref<Image> GetOrCreateImage();
    void DestroyDirtyImage();
    void UpdateUnderlineQuad(Rect box, VertexBuilder& toFill);

    void SetVerticesDirty() override;
    void OnPopulateMesh(VertexBuilder& toFill) override;
    void OnPointerClick(PointerEvent& eventData) override;

protected:
    const std::string& shownText() const override { return m_OutputText; }

private:
    TextGenerator underlineTextGener;              // for the stroke of "_"
    List<UiVertex> underLineMesh;
    TextGenerator::Settings textSettings;
};

// The older sibling: blue links without a line under them, pictures that keep their sprites.
class LinkImageText : public Text {
public:
    std::string m_OutputText;
    List<Ref<Image>> m_ImagesPool;
    List<int> m_ImagesVertexIndex;
    List<HrefInfo> m_HrefInfos;
    HrefClickEvent m_OnHrefClick;

    LinkImageText() { emptyQuads = false; }
    HrefClickEvent& onHrefClick() { return m_OnHrefClick; }

    virtual std::string GetOutputText(const std::string& outputText);
    std::string ReplaceRichText(const std::string& str);
    void UpdateQuadImage();
    void HideImage(int used);
    void TapLinks(std::shared_ptr<PointerEvent> eventData);    // the scripts' OnPointerClick; no hook, so that nothing else calls it

    void SetVerticesDirty() override;
    void OnPopulateMesh(VertexBuilder& toFill) override;

protected:
    const std::string& shownText() const override { return m_OutputText; }
};

}
