#pragma once
#include "engine/animation/spline.h"
#include "minigames/games/component_games/jessmor/Walls.h"

namespace DezoroRevo::Jessmor {

enum class ColliderType { Self, Wall };         // a curved wall has a collider of its own, or none
enum class WallCollideType { Spline, Normal };  // a mesh along the line, or a ring of boxes

// A line, and the wall that is to be made of it.
struct SplineComputerPair {
    Vector3 scaler{0.2f, 0.2f, 0.2f};  // thickness, height, and the length of a curve's pieces
    ColliderType collideType = ColliderType::Self;
    WallCollideType wallCollideType = WallCollideType::Spline;
    SplineSampleMode sampleMode = SplineSampleMode::Default;
    bool isClosed = false;  // of a curve
    Ref<SplinePath> sc;
    Ref<SplineMesh> sm;
    List<Ref<MeshRenderer>> renders;
    List<Ref<MeshFilter>> filters;

    bool isWall() const { return wallCollideType != WallCollideType::Spline; }
};

// Makes a part's walls from its lines when it wakes.
class JessmorLevelCSV : public TrelmMono {
public:
    Vector2 svgSize{5.95f, 8.42f};  // of the drawing that the lines came from
    std::string svg;
    PhysicsMaterial phyMat;
    Ref<Mesh> mesh;  // repeated along curves
    Ref<Material> mat;
    Ref<JessmorLevel_Wall> meshPrefab;  // a box
    Vector3 defaultScaler{0.2f, 0.2f, 0.2f};
    List<SplineComputerPair> scpList;

    void Awake() override { ReSync(); }
    void ReSync();
    void GenerateCore(SplineComputerPair& pair);
    void GenerateCubeCore(SplineComputerPair& pair, bool onlyWall);  // onlyWall: mere colliders

    // For tools that make parts.
    void UpdateSC(const List<Ref<SplinePath>>& splines);
    void ClearSC();
    void GetScalers();
    void SetScalers();
    void SetNormalFaceUp();
    void RemoveLastOnImport() { SetNormalFaceUp(); }

private:
    void GenerateCurve(SplineComputerPair& pair);
    void GeneratePrisms(SplineComputerPair& pair);
    List<Vector3> LocalPoints(const SplineComputerPair& pair) const;
};

// Makes the pieces of straight walls, and lists a mesh in the log for whoever builds a part.
class GenerateLinearMeshTest : public TrelmMono {
public:
    Ref<MeshFilter> fff;  // whose mesh is listed

    void ReportMesh() const;
    // A box from p2 to p3, its ends turned to meet the neighbours towards pp1 and pp4.
    static Ref<Mesh> GenerateTest(std::optional<Vector3> pp1, Vector3 p2, Vector3 p3, std::optional<Vector3> pp4, float width,
                                  float height);
};

// Angles brought into one turn.
struct JessmorExtension {
    static float DegreeNormalize(float radians) { return Repeat(radians, 2 * Pi); }
    static float AngleNormalize(float degrees) { return Repeat(degrees, 360); }
};

// The percent that lies so far from the start, or from the end, to within `acc`; -1 beyond the line.
struct SplineHelper {
    static float SplineLengthToPercent(Ref<SplinePath> sc, float length, float acc);
    static float SplineLengthToPercentReverse(Ref<SplinePath> sc, float length, float acc) {
        return SplineLengthToPercent(sc, sc->Length() - length, acc);
    }
};

}
