#pragma once
#include "engine/ui/graphic.h"
#include <climits>

// What is done to the meshes of texts: "..." where one is cut, wider letters, colours from top to bottom.
namespace Dravo::UI {
using namespace engine;

class UIText : public Text {
public:
    bool ellipsis = false;
    int kept = INT_MAX;  // letters before the "..."

    void RefreshUnderLineSetting();
    void PopulateMesh(const List<UiVertex>& vertices, VertexBuilder& toFill, Vector3 offset);
    void OnPopulateMesh(VertexBuilder& toFill) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    int LettersToCut(Rect rect) const;
    TextGenerator textGenerator;  // of the "..."
    TextGenerator::Settings textSettings;
    List<UiVertex> vertexStream, ellipsisStream;
};

// Takes every character of the text, spaces and line ends too, to have a quad.
class TextSpacing : public MeshEffect {
public:
    enum class HorizontalAligmentType { Left, Center, Right };
    struct Line {
        int _startVertexIndex = 0, _endVertexIndex = 0, _vertexCount = 0;  // of the triangle stream
        Line() = default;
        Line(int start, int characters)
            : _startVertexIndex(start), _endVertexIndex(start + 6 * characters - 1), _vertexCount(6 * characters) {}
        int StartVertexIndex() const { return _startVertexIndex; }
        int EndVertexIndex() const { return _endVertexIndex; }
        int VertexCount() const { return _vertexCount; }
    };
    float Spacing = 1;
    void ModifyMesh(VertexBuilder& vh) override;
};

class Gradient : public MeshEffect {
public:
    Color32 topColor{255, 255, 255}, bottomColor{0, 0, 0};
    Color32 TopColor() const { return topColor; }
    void TopColor(Color32 v);
    Color32 BottomColor() const { return bottomColor; }
    void BottomColor(Color32 v);
    void ModifyMesh(VertexBuilder& vh) override;
};

}
