#pragma once
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/midrevanto/LevelData.h"

// The track, a row of segments built of pieces 5 long, and the scenery beside it.
namespace MiDrevanto {

constexpr float PieceLength = 5;
constexpr int MostPieces = 200;  // of a segment
enum SegmentType { Road, LeftHalf, RightHalf, LeftWall, RightWall, LeftBend, RightBend, Beam };
constexpr bool IsWall(int type) { return type == LeftWall || type == RightWall; }
constexpr bool IsBend(int type) { return type == LeftBend || type == RightBend; }

// On each segment: enters the land that it covers.
class Block : public Component {
public:
    void AddPolygon(int len, int type);
};

// Builds the track. Its object holds the segments and nothing else.
class GroundManager : public Component, public GroundData {
public:
    Ref<Transform> originalA, originalB, originalC, originalD;  // a whole piece, half of one, a wall, a beam
    ObjectPool poolA, poolB, poolC, poolD;
    Ref<Transform> recycledNodesRoot;
    Ref<SceneObject> end;  // where the boss waits
    List<Ref<Material>> platformMaterial;
    List<Ref<Transform>> platformList;  // all pieces, in order

    void Awake() override;
    void Init();
    void ClearAll();
    void ChangeScene(int idx);
    int GetPlatFormIndex(float posz) const;  // -1: no piece is there
    void SetNextPlatformOffset(int idx) const;

private:
    ObjectPool& PoolOf(int type);
};

// Dresses the land for a scene: rocks and trees beside the track, what all is made of, and flowing water or lava.
class TerrainManager : public Component {
public:
    List<Ref<Material>> terrainMaterial, platformMaterial, rockMaterial;  // one a scene
    List<Ref<Mesh>> rockMesh, treeMesh;
    Ref<Transform> ground, platform, rocks, trees;
    Ref<Transform> originalRock, originalTree;
    List<Ref<Transform>> rockList, treeList;  // all that were made, in the order of their places

    void Init(int sceneIdx);
    void InitRock(int scene);
    void InitTree(int scene);
    void ChangeScene(int idx);
    void CheckRockLegel() { KeepOffBends(rockList, placedRocks_, 3.3f, true); }
    void CheckTreeLegel() { KeepOffBends(treeList, placedTrees_, 3.5f, false); }
    void RefreshTerrain();
    Routine GroundAnima();

private:
    Ref<Transform> Next(List<Ref<Transform>>& list, int& placed, Ref<Transform> original, Ref<Transform> root);
    Ref<Transform> PlaceRock(int scene, float scale, Vector3 at);
    void KeepOffBends(const List<Ref<Transform>>& list, int placed, float by, bool tells) const;
    int placedRocks_ = 0, placedTrees_ = 0;  // for this level
};

}
