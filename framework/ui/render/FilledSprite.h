#pragma once
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"

namespace Dravo::Render {
using namespace engine;

// A sprite shown as a share of a full turn, outside any canvas, through the mesh renderer on its object.
class FilledSprite : public Component {
public:
    enum class FillDirection { Bottom, Right, Top, Left };  // where the turn begins

    Ref<MeshRenderer> m_MeshRenderer;
    Ref<MeshFilter> m_MeshFilter;
    List<Vector3> m_Positions;
    List<Color32> m_Colors;
    List<Vector2> m_Uvs;
    List<int> m_Indicies;
    Ref<Sprite> sprite;  // this and the next take effect with the next change of the others
    FillDirection fillDirection = FillDirection::Top;
    float m_FillAmount = 1;
    bool m_FillClockwise = true;
    Color m_Color;

    int currentVertCount() const { return m_Positions.count(); }
    int currentIndexCount() const { return m_Indicies.count(); }
    float fillAmount() const { return m_FillAmount; }
    void fillAmount(float v);
    bool fillClockwise() const { return m_FillClockwise; }
    void fillClockwise(bool v);
    Color color() const { return m_Color; }
    void color(Color v);

    void AddQuad(const List<Vector3>& quadPositions, Color32 color, const List<Vector3>& quadUVs);
    void AddTriangle(int idx0, int idx1, int idx2);
    static bool RadialCut(List<Vector3>& xy, List<Vector3>& uv, float fill, bool invert, int corner);
    static void RadialCut(List<Vector3>& xy, float cos, float sin, bool invert, int corner);

    void Awake() override;

private:
    void Init();
    void Rebuild();
    void Clear();
    void GenerateFilledSprite();
    void FillMesh();
    static List<Vector3> s_Xy, s_Uv;  // of the quarter being cut
};

}
