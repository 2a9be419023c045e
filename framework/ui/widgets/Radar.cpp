#include "framework/ui/widgets/Radar.h"

#include "engine/math/usable.h"
#include "framework/assets/pools/GameObjectPool.h"

using namespace engine;

DESCRIBE(Dravo::Script::Radar, Graphic) {
    FIELDS(_edgeColor, _edgeWidth, _calcPos, _calcInnerPos, _triangleIndex, _uv)
    METHODS(EasyRadar, SetTriangles, InitUV_Index, GenerateQuad, TestFunc2)
}

namespace Dravo::Script {

void Radar::EasyRadar(const List<float>& values) {
    REPLACEABLE(EasyRadar, values);
    int n = values.count();
    if (n <= 4) {
        Base::GameObjectPool::PrintError("not less than 5 value!!!");
        return;
    }
    const Vector3 middle{0, 0, -1};
    _calcPos = {middle};
    _calcInnerPos = {middle};
    for (int i = 0; i < n; ++i) {
        double angle = 6.283185307179586 / n * i;
        Vector3 way{float(std::sin(angle)), float(std::cos(angle)), 0};
        _calcInnerPos.push_back(way * values[i] + middle);
        _calcPos.push_back(way * (values[i] + _edgeWidth) + middle);
    }
    SetTriangles(n, _calcPos);
    SetVerticesDirty();
}

void Radar::SetTriangles(int edges, const List<Vector3>& screenPos) {
    REPLACEABLE(SetTriangles, edges, screenPos);
    int length = edges > 4 ? edges + 1 : edges;
    if (screenPos.count() != length) return LogInfo("invalid arguments->edges != pos's length!!!");
    _uv.assign(size_t(length), {});
    for (int j = 0; j < length; ++j) _uv[j] = j == 0 ? Vector2(0.5f, 0) : Vector2(float(j % 2), 1);
    InitUV_Index(edges, _triangleIndex);
}
void Radar::InitUV_Index(int triangles, List<int>& index) {
    REPLACEABLE(InitUV_Index, triangles, index);
    index.clear();
    for (int j = 1; j <= Bounded(triangles); ++j) index.AddRange({0, j, j + 1});
    if (triangles > 4) index.Last() = 1;  // closes the fan
}

void Radar::OnPopulateMesh(VertexBuilder& vh) {
    REPLACEABLE(OnPopulateMesh, vh);
    vh.Clear();
    if (_calcPos.empty()) return;
    for (int i = 0; i < _calcInnerPos.count(); ++i) {
        Vector2 uv = i < _uv.count() ? _uv[i] : Vector2();
        vh.AddVertex(_calcInnerPos[i], color(), {uv.x, uv.y, 0, 0});
    }
    int corners = vh.VertexCount(), first = corners;
    for (int i = 0; i + 2 < _triangleIndex.count(); i += 3)  // an open fan of a script's own may name a corner too many
        if (std::max({_triangleIndex[i], _triangleIndex[i + 1], _triangleIndex[i + 2]}) < corners)
            vh.AddTriangle(_triangleIndex[i], _triangleIndex[i + 1], _triangleIndex[i + 2]);
    for (int m = corners - 1, j = 0; j < m; ++j) vh.AddQuad(GenerateQuad(_calcInnerPos[j + 1], _calcInnerPos[(j + 1) % m + 1]));
    for (int k = first; k < vh.VertexCount() - 4; k += 4) {  // the wedge between one piece of the band and the next
        vh.AddTriangle(k + 1, k + 2, k + 4);
        vh.AddTriangle(k + 1, k + 2, k + 7);
    }
}
List<UiVertex> Radar::GenerateQuad(Vector3 pos1, Vector3 pos2) {
    REPLACEABLE(GenerateQuad, pos1, pos2);
    Vector2 a = pos1, b = pos2, offset;
    if (float d = (b - a).length(); d > 0) {
        Vector2 u = (b - a) * (_edgeWidth * 0.5f / d);
        offset = u.x > 0 ? Vector2(-u.y, u.x) : Vector2(u.y, -u.x);  // upwards
    }
    List<UiVertex> quad(4);
    const Vector2 corners[] = {a + offset, b + offset, b - offset, a - offset};
    for (int i = 0; i < 4; ++i) quad[i] = {.position = corners[i], .normal = {}, .tangent = {}, .color = _edgeColor};
    return quad;
}
void Radar::TestFunc2() {
    REPLACEABLE(TestFunc2);
    LogInfo("TestFunc2---------");
}

}
