#pragma once
#include "minigames/games/block_and_path/pirrosk/MapFile.h"

// The grid of a level. Row 0 lies at the bottom, a cell is one unit wide, and the middle of the grid is the world's.
namespace Pirrosk {

// Whatever stands on the grid.
class MapNode : public Component, public IPersistent {
public:
    int width = 1, height = 1;  // the cells that it covers, from its own to the right and upwards
    int id = -1;                // its place in the factory's list of templates
    Vector2Int mapIndex;        // its cell

    int ID() const { return id; }
    void ID(int v) {  // only the first time
        if (id == -1) id = v;
    }
    Vector2Int MapIndex() const { return mapIndex; }
    virtual void OnSetMap(Vector2Int cell) { mapIndex = cell; }
    void Save(PersistentDataWriter&) override {}
    void Load(PersistentDataReader&, int) override {}
};

using Grid = List<List<Ref<MapNode>>>;  // by row and column
using NodesMap = std::map<EProps, List<Ref<MapNode>>>;

template<class T> class IFactory {
public:
    virtual ~IFactory() = default;
    virtual int Count() const = 0;
    virtual void Init(Ref<Transform> root) = 0;
    virtual Ref<T> Get(int id) = 0;
    virtual void Release(int id, Ref<T> obj) = 0;
    virtual void Dispose() = 0;
};

// Makes the elements from their templates, and keeps those that are given back for later.
class MapNodeFactory : public DataAsset, public IFactory<MapNode> {
public:
    List<Ref<Template>> prefabs;  // by EProps
    Ref<Transform> root;          // the parent of all that it makes
    List<List<Ref<MapNode>>> pools;

    int Count() const override { return prefabs.count(); }
    void Init(Ref<Transform> parent) override;
    Ref<MapNode> Get(int id) override;
    void Release(int id, Ref<MapNode> node) override;
    void Dispose() override;
};

struct MapUtils {
    static constexpr int Version = 2;  // 1 had no guide
    static inline const std::string FileName = "Title";

    static int Width(const Grid& grid) { return grid.empty() ? 0 : grid[0].count(); }
    static bool Inside(Vector2Int cell, const Grid& grid) {
        return cell.x >= 0 && cell.y >= 0 && cell.x < Width(grid) && cell.y < grid.count();
    }
    static void LoadFileToMap(std::string_view bytes, Grid& grid, Ref<Transform> background, MapNodeFactory& factory, NodesMap* nodesMap);
    static void SaveMapToFile(const Grid&) {}  // these two do nothing: maps are written as text
    static void OpenLoadFileToMap(Grid&, Ref<Transform>, MapNodeFactory&) {}
    static Grid CreateEmptyMap(int width, int height, Ref<Transform> background);
    static void ClearMap(const Grid& grid, MapNodeFactory& factory);  // the cells keep their entries
    static bool SetNodeToMap(Vector2Int cell, Ref<MapNode> node, Grid& grid);
    static void ReleaseNode(Ref<MapNode> node, Grid& grid, MapNodeFactory& factory);
    static void NodeCast(Vector2Int cell, Ref<MapNode> node, const Grid& grid, std::set<Ref<MapNode>>& hits);  // what is in its way
};

// The grid of the level that is played, and its elements by kind.
class MapManager {
public:
    Grid grids;
    NodesMap nodesMap;
    Ref<MapNodeFactory> nodeFactory;

    explicit MapManager(Ref<MapNodeFactory> factory) : nodeFactory(factory) {}
    void Init(Ref<LevelMap> map) { MapUtils::LoadFileToMap(map->bytes, grids, {}, *nodeFactory, &nodesMap); }
    const Grid& Grids() const { return grids; }
    int GetCount(EProps kind) const;  // -1: there is no list of this kind
    List<Ref<MapNode>> GetNodes(EProps kind) const;
    Ref<MapNode> AddNodes(EProps kind, Vector2Int cell);
    bool RemoveNode(EProps kind, Ref<MapNode> node);
    void ReleaseNode(Ref<MapNode> node) { MapUtils::ReleaseNode(node, grids, *nodeFactory); }
    void ReleaseAll();

    // What stops a board at its first step; a gear doesn't.
    Ref<MapNode> GetNextNodeByIndex(Vector2Int cell, Direction dir) const;
    Ref<MapNode> GetNextNode(Ref<MapNode> node, Direction dir) const { return GetNextNodeByIndex(node->mapIndex, dir); }
    Ref<MapNode> CanMove(Ref<MapNode> node, Direction dir) const { return GetNextNode(node, dir); }
    Ref<MapNode> HasBlock(Ref<MapNode> node, Direction dir) const;  // the nearest element ahead, of any kind
};

Vector2Int Step(Direction dir);

}
