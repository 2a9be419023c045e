#include "engine/ui/rich-text.h"

namespace engine {

DESCRIBE(ColorGradient, DataAsset) { FIELDS(topLeft, topRight, bottomLeft, bottomRight) }
DESCRIBE(RichTextMesh, Text) { PROPERTIES(colorGradientOn, colorGradient, outlineColor, outlineWidth) }

void RichTextMesh::OnPopulateMesh(VertexBuilder& b) {
    Text::OnPopulateMesh(b);
    if (gradientOn_ && gradient_) {
        const Color corners[] = {gradient_->topLeft, gradient_->topRight, gradient_->bottomRight, gradient_->bottomLeft};
        for (int i = 0; i < b.VertexCount(); ++i) b.vertices[i].color = Color(b.vertices[i].color) * corners[i % 4];
    }
    if (outlineWidth_ <= 0) return;
    VertexBuilder letters = b;
    float d = outlineWidth_ * fontSize() / 10;
    b.Clear();
    for (Vector2 shift : {Vector2(d, 0), {-d, 0}, {0, d}, {0, -d}, {}}) {          // the letters themselves last
        int first = b.VertexCount();
        for (UiVertex v : letters.vertices) {
            v.position += shift;
            if (!(shift == Vector2::zero)) v.color = outlineColor_;
            b.AddVertex(v);
        }
        for (int i : letters.triangles) b.triangles.push_back(first + i);
    }
}

}
