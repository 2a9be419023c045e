#include "minigames/games/races_and_runners/midrevanto/Track.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "minigames/games/races_and_runners/midrevanto/CameraBox.h"

using namespace engine;

DESCRIBE(MiDrevanto::Block, Component) { METHODS(AddPolygon) }
DESCRIBE(MiDrevanto::GroundManager, Component) {
    FIELDS(originalA, originalB, originalC, originalD, recycledNodesRoot, end, platformMaterial, lenList, trackTypeList, posList, scaleList)
    STATE(poolA, poolB, poolC, poolD, platformList)
    METHODS(Init, ClearAll, ChangeScene, GetPlatFormIndex, SetNextPlatformOffset)
}
DESCRIBE(MiDrevanto::TerrainManager, Component) {
    FIELDS(terrainMaterial, platformMaterial, rockMaterial, rockMesh, treeMesh, ground, platform, rocks, trees, originalRock, originalTree)
    STATE(rockList, treeList)
    METHODS(Init, InitRock, InitTree, ChangeScene, CheckRockLegel, CheckTreeLegel, RefreshTerrain)
}

namespace MiDrevanto {

// ---- the track -----------------------------------------------------------------------------------------------------------------

static List<float> Corners(const Transform& space, float left, float right, float near, float far) {
    List<float> points;
    for (auto corner : {Vector3(left, 0, near), {right, 0, near}, {right, 0, far}, {left, 0, far}}) {
        const Vector3 p = space.TransformPoint(corner);
        points.AddRange({p.x, p.z});
    }
    return points;
}

void Block::AddPolygon(int len, int type) {
    const float right = type == Beam ? 0.5f : 2.9f, left = type == LeftHalf || type == RightHalf ? -0.4f : -right;
    const float length = PieceLength * float(len);
    const auto corners = Corners(*transform, left, right, IsBend(type) ? 4.5f : -0.4f, length + (IsBend(type) ? 5.5f : 0.4f));
    const float inset = type == Road ? 0.65f : type == Beam ? 0.3f : 0;
    App::polygons.Add(Polygon(corners, type, inset > 0 ? corners[0] + inset : -10, inset > 0 ? corners[2] - inset : 10));
}

void GroundManager::Awake() {
    poolA = ObjectPool(originalA);
    poolB = ObjectPool(originalB);
    poolC = ObjectPool(originalC);
    poolD = ObjectPool(originalD);
    App::CountIn();
}

ObjectPool& GroundManager::PoolOf(int type) {
    if (type == Beam) return poolD;
    if (IsWall(type)) return poolC;
    return type == LeftHalf || type == RightHalf ? poolB : poolA;
}

void GroundManager::ClearAll() {
    for (auto* pool : {&poolA, &poolB, &poolC, &poolD}) pool->PutAll(recycledNodesRoot);
    platformList.clear();
}

void GroundManager::Init() {
    ClearAll();
    while (transform->childCount() > 0) DestroyNow(transform->child(transform->childCount() - 1)->object);
    float z = 0;  // where the segment before ends
    for (int j = 0; j < lenList.count(); ++j) {
        const int type = trackTypeList[j], pieces = Bounded(lenList[j], MostPieces);
        const float usualX = type == LeftHalf ? -2.58f : type == LeftWall ? -5.8f : 0;
        const Vector3 place = posList[j];
        if (place.z != 0) z = place.z;
        const auto block = CreateObject(Format("{}", j), transform)->AddComponent<Block>();
        const auto segment = block->transform;
        const float turn = type == LeftBend ? -30.f : type == RightBend ? 30.f : 0;
        segment->SetPlace({place.x != 0 ? place.x : usualX, 0, z}, Quaternion::Euler({0, turn, 0}));
        if (type <= RightHalf) {
            const Vector3 scale = scaleList[j];
            segment->localScale({scale.x != 0 ? scale.x : 1, 1, scale.z != 0 ? scale.z : 1});
        }
        for (int i = 0; i < pieces; ++i) {
            const auto piece = PoolOf(type).Get();
            piece->name(Format("{}", i));
            piece->SetParent(segment);
            piece->localPosition({0, 0, PieceLength * float(i) + (IsBend(type) ? 7.5f : 2.5f)});
            piece->localEulerAngles({-90, 0, 0});
            piece->localScale(Vector3::one);
            piece->object->SetActive(true);
            platformList.Add(piece);
        }
        block->AddPolygon(pieces, type);
        z += PieceLength * float(pieces);
    }
    App::polygons.Add(Polygon(Corners(*transform, -2.5f, 2.5f, 135, 145), Road, -2.45f, 2.45f));
}

void GroundManager::ChangeScene(int idx) {
    for (auto& root : {object, end})
        for (auto& r : root->GetComponentsInChildren<MeshRenderer>(true)) r->sharedMaterial(platformMaterial[idx]);
}

int GroundManager::GetPlatFormIndex(float posz) const {
    const auto piece = std::ranges::find_if(platformList, [&](auto& p) { return std::abs(posz - p->position().z) <= PieceLength / 2; });
    return piece == platformList.end() ? -1 : int(piece - platformList.begin());
}

void GroundManager::SetNextPlatformOffset(int idx) const {
    if (idx < 0 || idx >= platformList.count() - 1) return;
    const float turn = DeltaAngle(0, platformList[idx + 1]->parent()->localEulerAngles().y);
    App::mainCameraScript->SetOffset(turn == 0 ? 0 : std::copysign(1.2f, turn));
}

// ---- scenery -------------------------------------------------------------------------------------------------------------------

constexpr float Buried = -0.25f;           // how deep rocks stand
constexpr float BossGround = 140;          // from here on the land is kept open
constexpr int FarRocks = 3, Treeless = 5;  // the last ones
enum Scene { Desert, Water, Ice, Volcano };

void TerrainManager::Init(int sceneIdx) {
    trees->object->SetActive(false);
    for (auto& t : treeList) t->object->SetActive(false);
    InitRock(sceneIdx);
    InitTree(sceneIdx);
    ChangeScene(sceneIdx);
}

Ref<Transform> TerrainManager::Next(List<Ref<Transform>>& list, int& placed, Ref<Transform> original, Ref<Transform> root) {
    if (placed == list.count()) list.Add(Instantiate(original->object, root)->transform);
    return list[placed++];
}

Ref<Transform> TerrainManager::PlaceRock(int scene, float scale, Vector3 at) {
    const auto rock = Next(rockList, placedRocks_, originalRock, rocks);
    rock->object->SetActive(true);
    rock->localScale(Vector3::one * scale);
    rock->position(at);
    rock->eulerAngles({-90, float(Random::Range(0, 360)), 0});
    rock->Find("tree")->object->SetActive(scene == Water);
    return rock;
}

void TerrainManager::InitRock(int scene) {
    for (auto& rock : rockList) rock->object->SetActive(false);
    placedRocks_ = 0;
    for (float z = 3; z < 183; z += Random::Range(20.f, 35.f)) {
        const float scale = Random::Range(0.5f, 1.3f), side = placedRocks_ % 2 ? 1.f : -1.f;
        const float offset = z > BossGround ? Random::Range(7.f, 9.f) : Random::Range(5.6f, 8.f);
        PlaceRock(scene, scale, {side * ((scale - 1) * 2.9f + offset), Buried, z});
    }
    for (int i = 0; i < FarRocks; ++i) {
        const float x = float(Random::Range(-25, 25));
        PlaceRock(scene, Random::Range(1.5f, 3.f), {x, Buried, 197});
    }
    CheckRockLegel();
}

void TerrainManager::InitTree(int scene) {
    for (auto& t : treeList) t->object->SetActive(false);
    placedTrees_ = 0;
    trees->object->SetActive(scene == Desert);
    if (scene != Desert) return;
    for (int i = 0; i < placedRocks_ - Treeless; ++i) {
        const Vector3 rock = rockList[i]->position();
        for (int k = 0; k < 2; ++k) {
            const auto t = Next(treeList, placedTrees_, originalTree, trees);
            t->object->SetActive(rock.z <= BossGround);
            const float x = rock.x * Random::Range(0.7f, 0.85f);
            t->position({x, -0.48f, rock.z - rockList[i]->localScale().x * 3 - float(Random::Range(10, 18))});
            t->localScale(Vector3::one * Random::Range(1.f, 3.5f));
            t->eulerAngles({-90, 0, float(Random::Range(0, 360))});
        }
    }
    CheckTreeLegel();
}

void TerrainManager::KeepOffBends(const List<Ref<Transform>>& list, int placed, float by, bool tells) const {
    for (int i = 0; i < placed; ++i)
        for (auto& segment : App::ground->transform->children()) {
            if (segment->localEulerAngles().y == 0) continue;
            const Vector3 place = list[i]->position();
            const float distance = Vector3::Distance(place, segment->position());
            if (tells) LogInfo(Format("{}", distance));
            if (distance <= 15) list[i]->position(place + Vector3(place.x >= 0 ? by : -by, 0, 0));
        }
}

static void Paint(const Ref<Transform>& root, const Ref<Material>& material) {
    for (auto& r : root->GetComponentsInChildren<MeshRenderer>(true)) r->sharedMaterial(material);
}

void TerrainManager::ChangeScene(int idx) {
    LogInfo("换场景");
    Paint(ground, terrainMaterial[idx]);
    Paint(platform, platformMaterial[idx]);
    for (auto& mesh : rocks->GetComponentsInChildren<MeshFilter>(true)) {
        if (mesh->name() == "tree") continue;
        mesh->sharedMesh = rockMesh[idx];
        mesh->GetComponent<MeshRenderer>()->sharedMaterial(rockMaterial[idx]);
    }
    for (auto& mesh : trees->GetComponentsInChildren<MeshFilter>(true)) mesh->sharedMesh = treeMesh[idx == Water ? Random::Range(0, 3) : 3];
    StopAllRoutines();
    StartRoutine(GroundAnima());
}

Routine TerrainManager::GroundAnima() {
    const auto flow = [](const Ref<Material>& material, float by) {
        material->mainTextureOffset(material->mainTextureOffset() + Vector2(by * Time::frameTime(), 0));
    };
    for (;;) {
        if (App::curSceneIdx == Water) flow(terrainMaterial[Water], 0.15f);
        if (App::curSceneIdx == Volcano) flow(terrainMaterial[Volcano], -0.02f);
        co_await EndOfFrame();
    }
}

void TerrainManager::RefreshTerrain() { Paint(transform->Find("Ground"), terrainMaterial[App::currentLevel / 4 % 4]); }

}
