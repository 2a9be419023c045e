#pragma once
#include "engine/ui/graphic.h"

namespace Dravo::UI {
using namespace engine;

// A window onto a strip that closes into a ring: a turn is the sprite's whole width.
class CompassImage : public Image {
public:
    float m_Offset = 0;  // the window's middle, in turns
    float m_Range = 0;   // its width

    float offset() const { return m_Offset; }
    void offset(float v);
    float range() const { return m_Range; }
    void range(float v);

    void OnPopulateMesh(VertexBuilder& toFill) override;
    void GenerateFilledSprite(VertexBuilder& toFill, bool preserveAspect);
    Vector4 GetDrawingDimensions(bool shouldPreserveAspect);  // left, bottom, right, top
    static void AddQuad(VertexBuilder& vertexHelper, const List<Vector3>& quadPositions, Color32 color, const List<Vector3>& quadUVs);

private:
    static List<Vector3> s_Xy, s_Uv;  // one quad at a time, made once
};

}
