/*
 * Splits a target's mesh along a plane and builds scene objects from what lies on either side. The
 * cutters gather the target's corners in world space in a MeshCut, turn the resulting parts into
 * places local to new pieces, and write them into those pieces' meshes. The level's cutter works
 * on a line given by its caller, hides the block and can bring it back; the blades cut whatever is
 * in their target field and destroy it. Pieces take their looks from the target, so it must last
 * until they are made.
 */
#include "minigames/games/line_drawing/plenmark/Cutters.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Plenmark::CutMultiplePartsConcave, Component) {
    FIELDS(target, prefabPart, fillParts)
    STATE(_objUps, _objDowns, _polColliderPaths)
    METHODS(CustomCut, Cut, CutMesh, ClearPieces, Restart)
}
DESCRIBE(Plenmark::Blade, Component) {
    FIELDS(target)
    METHODS(Cut)
}
DESCRIBE(Plenmark::CutMultiplePartsConcaveAndConcavePolygon, Plenmark::Blade) { FIELDS(prefabPart) }
DESCRIBE(Plenmark::CutSimpleConcave, Plenmark::Blade) {
    FIELDS(prefabPart)
    STATE(topPart, bottomPart)
}
DESCRIBE(Plenmark::CutSimpleConvex, Plenmark::CutSimpleConcave) {}
DESCRIBE(Plenmark::CutSkinnedIntoSkinned, Plenmark::Blade) { FIELDS(prefabBigPart, prefabSmallPart) }
DESCRIBE(Plenmark::CutSkeletonIntoSkinned, Plenmark::CutSkinnedIntoSkinned) {}
DESCRIBE(Plenmark::CutSkinnedIntoNonSkinned, Plenmark::Blade) { FIELDS(prefabPart) }

namespace Plenmark {

using kits::MeshCut, kits::MeshPart;

// ---- what the cutters share ----------------------------------------------------------------------------------------------------

// Normals and tangents stay the mesh's own: the pieces are turned and scaled like it.
static MeshPart::Corner CornerOf(const Mesh& mesh, int vertex, Vector3 place) {
    // A mesh may lack a channel. Its list is empty then, and each corner gets a default value
    // instead of an element beyond the end.
    auto of = [&](auto& values) { return values.empty() ? std::decay_t<decltype(values[0])>() : values[vertex]; };
    return {place, of(mesh.normals()), of(mesh.tangents()), of(mesh.uv())};
}

static void AddMesh(MeshCut& cut, Ref<SceneObject> target) {
    const Mesh& mesh = *target->NeedComponent<MeshFilter>()->sharedMesh;
    // Places go into the cut in world space because the plane is given there too.
    cut.Add(mesh, [&](int v) { return CornerOf(mesh, v, target->transform->TransformPoint(mesh.vertices()[v])); });
}

static MeshPart Placed(MeshPart part, Ref<Transform> piece) {
    // The matrix is taken once, as the piece stands now, so its parent, scale and rotation must be
    // final before this call.
    const Matrix4 toPiece = piece->worldToLocal();
    for (auto& corner : part.corners) corner.place = toPiece.MultiplyPoint3x4(corner.place);
    return part;
}

// Scale and rotation come first, since Placed reads them to bring the corners back to the piece's
// own space; set later, they would distort or turn the shape. The mesh is written before the
// collider receives it. A target without a renderer leaves the piece with its template's material.
static Ref<SceneObject> MakePiece(Ref<Template> prefab, Ref<Transform> parent, Ref<SceneObject> target, const MeshPart& part,
                                  int subMeshes = 2) {
    auto piece = Instantiate(prefab, parent);
    piece->transform->localScale(target->transform->localScale());
    piece->transform->rotation(target->transform->rotation());
    auto mesh = piece->NeedComponent<MeshFilter>()->mesh();
    Placed(part, piece->transform).Write(*mesh, subMeshes);
    if (auto looks = target->GetComponent<Renderer>()) piece->NeedComponent<Renderer>()->sharedMaterial(looks->sharedMaterial());
    if (auto collider = piece->GetComponent<MeshCollider>()) collider->sharedMesh(mesh);
    return piece;
}

// ---- the game's ----------------------------------------------------------------------------------------------------------------

bool CutMultiplePartsConcave::CustomCut(bool, Vector3 start, Vector3 end, Vector3 normal) {
    if (!target || !target->active()) return false;
    // CutMesh takes the backward axis as the plane's normal, so looking along -normal makes that
    // axis the given normal again. The z axis can serve as the up direction because the normal of
    // a line in the x-y plane is square to it.
    transform->SetPlace(start, Quaternion::LookRotation(-normal, Vector3::forward));
    const Vector3 block = target->transform->position();
    if (!Cut()) return false;

    // The piece's vertices are read as world places, and the outline is handed back in the same
    // measure. That holds only for pieces that stand at the origin, unturned and at scale one.
    for (auto& piece : _objDowns) {
        float minX = Infinity, maxX = -Infinity;
        for (Vector3 v : piece->NeedComponent<MeshFilter>()->sharedMesh->vertices()) {
            minX = std::min(minX, v.x - block.x);
            maxX = std::max(maxX, v.x - block.x);
        }
        List<Vector2> outline;  // the block's, pressed between the piece's ends and under the line
        for (Vector2 p : _polColliderPaths) {
            // With the block at (1, 0), a piece from minX -2 to maxX 3 and a line from (-3, 0) to
            // (5, 4), the outline point (-4, 3) is clamped to x = 1 - 2 = -1. The line's height
            // there is 0 + 0.5 * 2 = 1, so the point becomes (-1, 1).
            const float x = block.x + Clamp(p.x, minX, maxX), line = start.y + (end.y - start.y) / (end.x - start.x) * (x - start.x);
            outline.Add({x, std::min(block.y + p.y, line)});
        }
        // Only the lower pieces are given a body here, which is what lets them fall while the
        // upper ones stay.
        piece->AddComponent<RigidBody2D>();
        piece->AddComponent<PolygonCollider2D>()->points(outline);
    }
    return true;
}

bool CutMultiplePartsConcave::CutMesh() {
    auto mesh = target->NeedComponent<MeshFilter>()->mesh();
    mesh->RecalculateNormals();
    mesh->RecalculateTangents();
    // CustomCut reads this outline after the cut. It is fetched while the block is still active.
    if (auto outline = target->GetComponent<PolygonCollider2D>()) _polColliderPaths = outline->points();
    MeshCut cut(transform->position(), -transform->forward());
    AddMesh(cut, target);
    // When the plane misses, nothing has been made yet and the block stays active, so another line
    // can be tried.
    if (!cut.parted()) return false;
    _objUps = CreateFinalGameObjects(cut.up);
    _objDowns = CreateFinalGameObjects(cut.down);
    // The hidden block makes Cut and CustomCut refuse until it is shown again. Restart does that
    // and clears both lists, so a new cut doesn't overwrite pieces still in use.
    target->SetActive(false);
    return true;
}

List<Ref<SceneObject>> CutMultiplePartsConcave::CreateFinalGameObjects(const MeshPart& side) {
    List<Ref<SceneObject>> pieces;
    for (auto& part : side.Connected()) {
        pieces.Add(MakePiece(prefabPart, fillParts->transform, target, part));
        // DrawLine tests the ends of a line against this layer, and SheepMgr tells by it that the
        // sheep walks on a piece.
        pieces.Last()->layer = LayerByName("L12");
    }
    return pieces;
}

void CutMultiplePartsConcave::ClearPieces() {
    for (auto* pieces : {&_objUps, &_objDowns}) {
        for (auto& piece : *pieces) Destroy(piece);
        pieces->clear();
    }
}

void CutMultiplePartsConcave::Restart() {
    if (target) target->SetActive(true);
    ClearPieces();
}

// ---- blades --------------------------------------------------------------------------------------------------------------------

void Blade::Update() {
    if (Input::KeyDown(Key::H)) Cut();
}
void Blade::Cut() {
    // The CutMesh overrides use the target unchecked and rely on this test.
    if (target) CutMesh();
}

void Blade::CloseOutlines(MeshCut& cut, bool logs) const {
    const Vector3 right = transform->right();
    // World places become the blade's own, then shift by half a unit, so the blade's centre falls
    // on the middle of the texture. On an unscaled blade, a point 0.2 to the right and 0.1 down
    // gets uv (0.7, 0.4).
    const Matrix4 uvSpace = Matrix4::TRS({0.5f, 0.5f, 0}, Quaternion::identity, Vector3::one) * transform->worldToLocal();
    for (auto& ring : cut.Outlines()) {
        if (logs) LogInfo(Format("{}", ring.count()));
        cut.Cap(ring, -transform->forward(), {right.x, right.y, right.z, 1}, uvSpace);
    }
}

void CutMultiplePartsConcaveAndConcavePolygon::CutMesh() {
    MeshCut cut = Plane();
    AddMesh(cut, target);
    if (!cut.parted()) return;
    // The caps go in before the sides are separated, so that they are shared out with the parts
    // they close.
    CloseOutlines(cut);
    for (auto* side : {&cut.up, &cut.down})
        for (auto& part : side->Connected()) MakePiece(prefabPart, nullptr, target, part);
    Destroy(target);
}

// ---- in two halves -------------------------------------------------------------------------------------------------------------

// These pieces keep their template's turn and scale, so the normals are the world's.
MeshCut CutSimpleConcave::Halves() const {
    MeshCut cut = Plane();
    auto from = target->transform;
    const Mesh& mesh = *target->NeedComponent<MeshFilter>()->sharedMesh;
    cut.Add(mesh, [&](int v) {
        auto corner = CornerOf(mesh, v, from->TransformPoint(mesh.vertices()[v]));
        // TransformVector applies the target's scale as well, so the length has to be brought back
        // to one.
        corner.normal = from->TransformVector(corner.normal).normalized();
        return corner;
    });
    return cut;
}

void CutSimpleConcave::Close(MeshCut& cut, const MeshCut::Ring& ring) const {
    // A scale of zero sends every place to the origin, so the whole cap gets the single uv (0, 0).
    cut.Cap(ring, transform->forward() * 3, {}, Matrix4::TRS({}, Quaternion::identity, Vector3::zero));
}

void CutSimpleConcave::MakeParts(const MeshCut& cut) {
    auto make = [&](const MeshPart& side) {
        auto piece = Instantiate(prefabPart);
        auto part = Placed(side, piece->transform);
        // Halves left the normals in world space; this brings them into the piece's space, as
        // Placed did for the places.
        for (auto& corner : part.corners) corner.normal = piece->transform->InverseTransformVector(corner.normal);
        part.Write(*piece->NeedComponent<MeshFilter>()->mesh(), 1);
        return piece;
    };
    topPart = make(cut.up);
    bottomPart = make(cut.down);
}

void CutSimpleConcave::CutMesh() {
    MeshCut cut = Halves();
    if (!cut.parted()) return;
    for (auto& ring : cut.Outlines()) Close(cut, ring);
    MakeParts(cut);
    topPart->name("top");
    bottomPart->name("bottom");
    Destroy(target);
}

void CutSimpleConvex::Cut() {
    // The base method ends in the CutMesh below, which still needs the target's material. That is
    // why the target is destroyed here, after it returns.
    CutSimpleConcave::Cut();
    if (target) Destroy(target);
}

void CutSimpleConvex::CutMesh() {
    MeshCut cut = Halves();
    // There is no test for a missed plane: without a ring the cap is left out, but both pieces are
    // made, even if one side received nothing.
    if (auto ring = cut.ConvexOutline(); !ring.empty()) Close(cut, ring);
    MakeParts(cut);
    for (auto& part : {topPart, bottomPart})
        part->NeedComponent<Renderer>()->sharedMaterial(target->NeedComponent<Renderer>()->sharedMaterial());
}

// ---- on bones ------------------------------------------------------------------------------------------------------------------

// Weights hold as they are stored, and every bone that a corner names must be there.
static void AddPose(MeshCut& cut, Ref<SkinnedMeshRenderer> skin) {
    if (!skin || !skin->sharedMesh) throw Error("the target has no mesh on bones");
    const Mesh& mesh = *skin->sharedMesh;
    // CornerOf would quietly fill in defaults for these, but meshes on bones are refused without
    // them, before anything has changed.
    if (mesh.normals().empty() || mesh.tangents().empty() || mesh.uv().empty()) throw Error("the mesh lacks normals, tangents or uv");
    List<Matrix4> bones;
    // The bind pose takes a vertex from the mesh's space to the bone's, and the bone takes it on
    // to the world. Both lists share one order, so there must be a bind pose for each bone.
    for (int i = 0; i < skin->bones.count(); ++i) bones.Add(skin->bones[i]->localToWorld() * mesh.bindposes[i]);
    cut.Add(mesh, [&](int v) {
        const BoneWeight& w = mesh.boneWeights[v];
        Vector3 place;
        // The place is the weighted sum of where each bone would put the vertex. If one bone puts
        // it at x = 0 with weight 0.75 and another at x = 4 with weight 0.25, it ends at x = 1.
        for (auto [bone, weight] : {std::pair(w.bone0, w.weight0), {w.bone1, w.weight1}, {w.bone2, w.weight2}, {w.bone3, w.weight3}})
            place += bones[bone].MultiplyPoint3x4(mesh.vertices()[v]) * weight;
        return CornerOf(mesh, v, place);
    });
}

static int SubMeshesOf(const MeshPart& part) { return part.triangles[1].empty() ? 1 : 2; }

void CutSkinnedIntoSkinned::CutMesh() {
    MeshCut cut = Plane();
    auto skin = target->GetComponent<SkinnedMeshRenderer>();
    AddPose(cut, skin);
    if (!cut.parted()) return;
    CloseOutlines(cut, true);
    auto parent = target->transform->parent();
    for (auto* side : {&cut.up, &cut.down})
        for (auto& part : side->Connected()) {
            // The halving is in whole numbers: of a mesh with 1001 vertices, a part with 500
            // corners becomes a small piece and one with 501 a big one.
            if (part.corners.count() <= skin->sharedMesh->vertexCount() / 2) {
                MakePiece(prefabSmallPart, parent, target, part, SubMeshesOf(part));
                continue;
            }
            auto piece = Instantiate(prefabBigPart, parent);
            // As in MakePiece, scale and rotation must be set before Placed uses the transform.
            piece->transform->localScale(target->transform->localScale());
            piece->transform->rotation(target->transform->rotation());
            auto mesh = New<Mesh>();  // without weights: it keeps the pose of the cut
            Placed(part, piece->transform).Write(*mesh, SubMeshesOf(part));
            mesh->bindposes = skin->sharedMesh->bindposes;
            auto renderer = piece->NeedComponent<SkinnedMeshRenderer>();
            renderer->bones = skin->bones;
            renderer->rootBone = skin->rootBone;
            renderer->sharedMesh = mesh;
            renderer->sharedMaterial(skin->sharedMaterial());
        }
    Destroy(target);
}

void CutSkinnedIntoNonSkinned::CutMesh() {
    MeshCut cut = Plane();
    // If the skin hangs below a target that has no renderer itself, the pieces keep their
    // template's material.
    AddPose(cut, target->GetComponentInChildren<SkinnedMeshRenderer>());
    if (!cut.parted()) return;
    CloseOutlines(cut);
    for (auto* side : {&cut.up, &cut.down})
        for (auto& part : side->Connected()) MakePiece(prefabPart, nullptr, target, part, SubMeshesOf(part));
    Destroy(target);
}

}
