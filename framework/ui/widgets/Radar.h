#pragma once
#include "engine/ui/graphic.h"

namespace Dravo::Script {
using namespace engine;

// A spider chart: a filled shape with its corners on even spokes, the first one pointing up, and a band along its outline.
class Radar : public Graphic {
public:
    Color _edgeColor;
    float _edgeWidth = 1.6f;
    List<Vector3> _calcPos;       // the middle, then each value and the band's width along its spoke
    List<Vector3> _calcInnerPos;  // the middle, then the corners
    List<int> _triangleIndex;
    List<Vector2> _uv;

    void EasyRadar(const List<float>& values);  // at least five
    void SetTriangles(int edges, const List<Vector3>& screenPos);
    void InitUV_Index(int triangles, List<int>& index);
    List<UiVertex> GenerateQuad(Vector3 pos1, Vector3 pos2);
    void TestFunc2();
    void OnPopulateMesh(VertexBuilder& vh) override;
};

}
