/*
 * Turns lines into walls in three ways: a mesh repeated along a curve, prisms between the points
 * of a straight line, or a ring of boxes. Waking and the tool calls send the entries of scpList to
 * GenerateCore, which picks the builder. Settings normally flow from the entry to the line and its
 * mesh; GetScalers carries them back. The prism and box builders reuse or clear earlier pieces, so
 * they can run again on the same line. The rest is the geometry of one prism and a search for the
 * percent at a given length.
 */
#include "minigames/games/component_games/jessmor/WallBuilder.h"

DESCRIBE(DezoroRevo::Jessmor::ColliderType) { VALUES(Self, Wall) }
DESCRIBE(DezoroRevo::Jessmor::WallCollideType) { VALUES(Spline, Normal) }
DESCRIBE(DezoroRevo::Jessmor::SplineComputerPair) {
    FIELDS(scaler, collideType, wallCollideType, sampleMode, isClosed, sc, sm, renders, filters)
}
DESCRIBE(DezoroRevo::Jessmor::JessmorLevelCSV, trelm::TrelmMono) {
    FIELDS(svgSize, svg, phyMat, mesh, mat, meshPrefab, defaultScaler, scpList)
    METHODS(ReSync, UpdateSC, ClearSC, GetScalers, SetScalers, SetNormalFaceUp, RemoveLastOnImport)
}
DESCRIBE(DezoroRevo::Jessmor::GenerateLinearMeshTest, trelm::TrelmMono) {
    FIELDS(fff)
    METHODS(ReportMesh)
}

namespace DezoroRevo::Jessmor {

template<class... T> static void GetAndDestroComponent(const Ref<SceneObject>& object) { (Destroy(object->GetComponent<T>()), ...); }

// Both lists grow together, so one index means the same piece in each, and Last() right after this
// call is the piece just noted.
static void Note(SplineComputerPair& pair, const Ref<SceneObject>& piece) {
    pair.filters.Add(piece->NeedComponent<MeshFilter>());
    pair.renders.Add(piece->NeedComponent<MeshRenderer>());
}

// The points come out in this object's space, yet the pieces are placed under the line with these
// numbers. That fits a line that has no offset, turn or scale of its own.
List<Vector3> JessmorLevelCSV::LocalPoints(const SplineComputerPair& pair) const {
    List<Vector3> points;
    for (auto& point : pair.sc->GetPoints()) points.Add(transform->InverseTransformPoint(point.position));
    return points;
}

void JessmorLevelCSV::ReSync() {
    for (auto& pair : scpList) GenerateCore(pair);
}

void JessmorLevelCSV::GenerateCore(SplineComputerPair& pair) {
    if (!pair.isWall()) {
        pair.sc->sampleMode = pair.sampleMode;
        pair.sc->autoUpdate = false;
        if (pair.sc->splineType() != SplineType::Linear) return GenerateCurve(pair);
    }
    // The line's own object gives up what a curve would have put on it, as separate pieces now
    // carry the wall. GetScalers tests sm, so it must not keep pointing at the destroyed mesh.
    pair.sm = nullptr;
    GetAndDestroComponent<MeshCollider, SplineMesh, MeshFilter, MeshRenderer, JessmorLevel_Wall>(pair.sc->object);
    pair.isWall() ? GenerateCubeCore(pair, false) : GeneratePrisms(pair);
}

void JessmorLevelCSV::GenerateCurve(SplineComputerPair& pair) {
    const auto wall = pair.sc->object;
    wall->layer = WallLayer;
    wall->NeedComponent<MeshFilter>();
    wall->NeedComponent<MeshRenderer>()->material(mat);
    wall->NeedComponent<JessmorLevel_Wall>();
    if (pair.collideType == ColliderType::Self) wall->NeedComponent<MeshCollider>();
    else GetAndDestroComponent<MeshCollider>(wall);
    // A curve takes this from its entry, whereas GeneratePrisms asks the line itself.
    pair.sc->isClosed(pair.isClosed);
    pair.sm = wall->NeedComponent<SplineMesh>();
    pair.sm->autoCount = true;
    pair.sm->mesh = mesh;
    pair.sm->offset = {-0.5f * pair.scaler.x, 0.5f * pair.scaler.y, 0};
    pair.sm->scale = pair.scaler;
    pair.sm->Rebuild();
}

void JessmorLevelCSV::GeneratePrisms(SplineComputerPair& pair) {
    pair.filters.clear();
    pair.renders.clear();
    const auto points = LocalPoints(pair);
    const bool closed = pair.sc->isClosed();
    // Four points make four pieces when closed and three when open; max keeps an open line without
    // points at 0 instead of -1.
    const int n = points.count(), segments = std::max(closed ? n : n - 1, 0);
    // A closed line wraps around: with n = 4, the last piece asks for points 2, 3, 4 and 5 and
    // gets 2, 3, 0 and 1. An open line yields nullopt beyond its ends, which GenerateTest takes as
    // having no neighbour.
    auto point = [&](int i) { return closed || (i >= 0 && i < n) ? std::optional(points[(i + n) % n]) : std::nullopt; };

    const auto holder = pair.sc->transform;
    if (holder->childCount() != segments) LogInfo("子物体数量和期望数量不一致，请确保在prefab下执行此操作，否则删除会报错");
    while (holder->childCount() < segments) CreateObject(Format("part-{}", holder->childCount()), holder);
    for (int i = segments; i < holder->childCount(); ++i) Destroy(holder->child(i)->object);

    for (int i = 0; i < segments; ++i) {
        const auto piece = holder->child(i)->object;
        const auto prism =
            GenerateLinearMeshTest::GenerateTest(point(i - 1), *point(i), *point(i + 1), point(i + 2), pair.scaler.x, pair.scaler.y);
        piece->layer = WallLayer;
        Note(pair, piece);
        pair.filters.Last()->sharedMesh = prism;
        pair.renders.Last()->material(mat);
        const auto collider = piece->NeedComponent<MeshCollider>();
        collider->sharedMesh(prism);
        collider->material(phyMat);
        piece->NeedComponent<JessmorLevel_Wall>();
    }
}

// Clears first, then builds. A pair that isn't a wall, without onlyWall, is therefore just
// cleared. The ring always closes, because the last point is joined to the first whatever isClosed
// says.
void JessmorLevelCSV::GenerateCubeCore(SplineComputerPair& pair, bool onlyWall) {
    for (auto& child : pair.sc->transform->children()) Destroy(child->object);
    for (auto& filter : std::exchange(pair.filters, {}))
        if (filter) Destroy(filter->object);
    pair.renders.clear();
    if (!pair.isWall() && !onlyWall) return;
    const auto points = LocalPoints(pair);
    for (int i = 0; i < points.count(); ++i) {
        const Vector3 along = points[(i + 1) % points.count()] - points[i];
        const auto box = Instantiate(meshPrefab->object, pair.sc->transform);
        box->layer = WallLayer;
        box->transform->localPosition(points[i] + along / 2);
        box->transform->localRotation(Quaternion::FromToRotation(Vector3::right, along));
        // The box reaches one thickness past both points so that neighbours overlap at the corner:
        // points 3 apart with a thickness of 0.2 give a length of 3.4.
        box->transform->localScale({along.length() + 2 * pair.scaler.x, pair.scaler.y, pair.scaler.x});
        if (!onlyWall) Note(pair, box);
        else {
            // Such a box only passes its collisions on; a JessmorLevel_Wall above it collects
            // these relays in SetUp. They aren't noted in the pair, but go with the line's
            // children on the next run.
            box->NeedComponent<TrelmFunc_OnCollideEnter>();
            GetAndDestroComponent<MeshRenderer, MeshFilter, JessmorLevel_Wall>(box);
        }
    }
}

// ---- for tools -------------------------------------------------------------------------------------------------------------------

void JessmorLevelCSV::UpdateSC(const List<Ref<SplinePath>>& splines) {
    for (auto& pair : scpList)
        if (pair.sc && !splines.Contains(pair.sc)) Destroy(pair.sc->object);
    // Entries that stay keep their settings by position, not by line; the defaults reach only the
    // added ones.
    scpList.resize(splines.size(), {.scaler = defaultScaler, .sampleMode = SplineSampleMode::Uniform});
    for (int i = 0; i < splines.count(); ++i) {
        splines[i]->transform->SetParent(transform);
        scpList[i].sc = splines[i];
        GenerateCore(scpList[i]);
    }
}

void JessmorLevelCSV::ClearSC() { UpdateSC({}); }

void JessmorLevelCSV::GetScalers() {
    for (auto& pair : scpList) {
        // Read before GenerateCore, which writes the entry's mode onto the line and would
        // overwrite a change made there.
        pair.sampleMode = pair.sc->sampleMode;
        if (!pair.isWall() && !pair.sm) GenerateCore(pair);
        if (pair.sm) pair.scaler = pair.sm->scale;
    }
}

void JessmorLevelCSV::SetScalers() {
    for (auto& pair : scpList) {
        pair.sc->sampleMode = pair.sampleMode;
        if (pair.isWall()) continue;
        GenerateCore(pair);
        // This reaches a curve's own collider; the pieces of a straight line got phyMat in
        // GeneratePrisms.
        if (auto collider = pair.sc->GetComponent<MeshCollider>()) collider->material(phyMat);
    }
}

void JessmorLevelCSV::SetNormalFaceUp() {
    for (auto& pair : scpList) {
        if (pair.isWall()) continue;
        auto points = pair.sc->GetPoints();
        for (auto& point : points) point.normal = Vector3::up;
        pair.sc->SetPoints(points);
    }
}

// ---- geometry --------------------------------------------------------------------------------------------------------------------

Ref<Mesh> GenerateLinearMeshTest::GenerateTest(std::optional<Vector3> pp1, Vector3 p2, Vector3 p3, std::optional<Vector3> pp4, float width,
                                               float height) {
    auto leftOf = [](Vector3 way) {
        way = way.normalized();
        return Vector3(-way.z, 0, way.x);
    };
    // The end at a point is square to the chord between its two neighbours. The next piece
    // computes the same chord there, so their edges meet without a gap. For (0,0,0), (2,0,0),
    // (2,0,2) and width 0.2, both pieces use the direction (2,0,2) at the middle point and get the
    // offset (-0.071, 0, 0.071).
    const Vector3 s2 = leftOf(p3 - pp1.value_or(p2)) * (width / 2), s3 = leftOf(pp4.value_or(p3) - p2) * (width / 2);
    Vector3 c[8] = {p2 + s2, p2 - s2, p3 + s3, p3 - s3};
    for (int i = 0; i < 4; ++i) c[i + 4] = c[i] + Vector3::up * height;

    // Corners 0 and 1 are left and right at p2, 2 and 3 the same at p3, and adding 4 gives the one
    // above. The bottom must stay first and the top last, as the normals are chosen by f.
    constexpr int Faces[6][4] = {{0, 2, 3, 1}, {4, 6, 2, 0}, {6, 7, 3, 2}, {7, 5, 1, 3}, {5, 4, 0, 1}, {4, 5, 7, 6}};
    const auto prism = New<Mesh>();
    List<Vector3> vertices, normals;
    List<int> triangles;
    for (int f = 0; f < 6; ++f) {
        const int* corner = Faces[f];
        // Faces share no vertices, so their edges stay sharp: 24 vertices and 36 indices in all.
        // Swapping the last two corners suits the index pattern below; face 1 uses 4, 6, 5, 5, 6,
        // 7.
        for (int i : {0, 1, 3, 2}) vertices.Add(c[corner[i]]);
        for (int i : {0, 2, 1, 1, 2, 3}) triangles.Add(4 * f + i);
        // resize fills just the four new places. A side's first two corners run so that the left
        // of their direction points outwards.
        normals.resize(vertices.size(), f == 0 ? Vector3::down : f == 5 ? Vector3::up : leftOf(c[corner[1]] - c[corner[0]]));
    }
    prism->vertices(vertices);
    prism->triangles(triangles);
    prism->normals(normals);
    return prism;
}

void GenerateLinearMeshTest::ReportMesh() const {
    auto list = [](const char* heading, const List<Vector3>& vectors) {
        LogError(heading + std::to_string(vectors.size()));
        for (auto& vector : vectors) LogError(Value(vector).text());
    };
    list("nor---- ", fff->sharedMesh->normals());
    list("ver----", fff->sharedMesh->vertices());
    LogError(Format("ind---- {}", fff->sharedMesh->triangles().size()));
}

float SplineHelper::SplineLengthToPercent(Ref<SplinePath> sc, float length, float acc) {
    if (length < 0 || length > sc->Length()) return -1;
    float low = 0, high = 1, guess = 0.5f;
    // Halves the range until it is within acc. The tests on guess end the loop once floats can't
    // split the range further, even if acc is 0. On an even line of length 10, length 3 with acc
    // 0.1 tries 0.5, 0.25, 0.375 and 0.3125, then returns 0.28125.
    while (high - low > acc && low < guess && guess < high) {
        const float reached = sc->Length(0, guess);
        if (reached == length) break;
        (reached < length ? low : high) = guess;
        guess = (low + high) / 2;
    }
    return guess;
}

}
