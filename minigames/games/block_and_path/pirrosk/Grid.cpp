/*
 * Keeps a level's elements in a grid and pools the ones given back. LoadFileToMap reads the bytes
 * cell by cell, takes a node from the factory, enters it in the grid and then lets it read its own
 * data. A node is entered in every cell that it covers, while mapIndex holds just its lower left
 * one. MapManager joins this grid with lists by kind, and its methods differ in which of the two
 * they change. The factory must have had its Init before a map is loaded.
 */
#include "minigames/games/block_and_path/pirrosk/Grid.h"
#include "minigames/games/block_and_path/pirrosk/Elements.h"

DESCRIBE(Pirrosk::MapNode, engine::Component) {
    FIELDS(width, height, id)
    STATE(mapIndex)
    VIEWS(MapIndex)
}
DESCRIBE(Pirrosk::MapNodeFactory, engine::DataAsset) { FIELDS(prefabs) }

namespace Pirrosk {

// A cell can still hold a node whose object is switched off; such a node is in nobody's way.
static bool Stands(const Ref<MapNode>& node) { return node && node->object->active(); }

Vector2Int Step(Direction dir) {
    switch (dir) {
    case Direction::Up: return {0, 1};
    case Direction::Down: return {0, -1};
    case Direction::Left: return {-1, 0};
    default: return {1, 0};
    }
}

// ---- the factory -----------------------------------------------------------------------------------------------------------------

void MapNodeFactory::Init(Ref<Transform> parent) {
    // Get and Release index the pools by id, so there has to be one for each template before
    // either is called.
    Dispose();
    pools.resize(prefabs.size());
    root = parent;
}
void MapNodeFactory::Dispose() {
    // Only waiting nodes are destroyed; those in use aren't in a pool.
    for (auto& pool : pools)
        for (auto& node : pool)
            if (node) Destroy(node->object);
    pools.clear();
}

Ref<MapNode> MapNodeFactory::Get(int id) {
    // The -1 that a map stores for an empty cell ends here, so callers must expect null.
    if (id < 0 || id >= Count()) return {};
    auto& pool = pools[id];
    // Null when the pool is empty or the pooled node is gone; a new one is then made from the
    // template.
    Ref<MapNode> node = pool.empty() ? nullptr : pool.Take(pool.count() - 1);
    if (!node) {
        node = Instantiate(prefabs[id], root)->GetComponent<MapNode>();
        node->ID(id);
    }
    node->object->SetActive(true);
    node->transform->SetParent(root);
    // Undoes the root's own scale: under a root scaled by 2 a node gets 0.5 and still fills one
    // cell.
    const Vector3 s = root->localScale();
    node->transform->localScale({1 / s.x, 1 / s.y, 1 / s.z});
    return node;
}

void MapNodeFactory::Release(int id, Ref<MapNode> node) {
    if (id < 0 || id >= Count() || id != node->id) return Destroy(node->object);
    // ClearMap meets a node once for each cell that it covers, so a second release must not pool
    // it twice.
    if (pools[id].Contains(node)) return;
    node->transform->SetParent(root);
    node->object->SetActive(false);
    pools[id].Add(node);
}

// ---- maps ------------------------------------------------------------------------------------------------------------------------

void MapUtils::LoadFileToMap(std::string_view bytes, Grid& grid, Ref<Transform> background, MapNodeFactory& factory, NodesMap* nodesMap) {
    // Only kinds with a list here are recorded below and accepted later by AddNodes and
    // RemoveNode.
    if (nodesMap) *nodesMap = {{EProps::Board, {}}, {EProps::Gear, {}}, {EProps::Rotate, {}}, {EProps::Number, {}}};
    PersistentDataReader reader(bytes);
    const int version = reader.ReadInt();
    if (version <= 0) return;
    // The old nodes go back first, so that the new map can reuse them.
    ClearMap(grid, factory);
    const int width = reader.ReadInt(), height = reader.ReadInt();
    // Each cell takes at least one int. Dividing avoids the overflow that width times height could
    // have: with 48 bytes left and 3 rows, 48 / 4 / 3 allows a width of 4, and 5 throws.
    if (width <= 0 || height <= 0 || size_t(width) > reader.left() / sizeof(int) / size_t(height))
        throw Error(Format("a level's map can't hold {} times {} cells", width, height));
    grid = CreateEmptyMap(width, height, background);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int id = reader.ReadInt();
            auto node = factory.Get(id);
            // An empty cell is its id alone, so the reader already stands at the next cell.
            if (!node) continue;
            SetNodeToMap({x, y}, node, grid);
            node->Load(reader, version);
            node->object->name(Format("{}-{}", x, y));
            if (nodesMap && nodesMap->contains(EProps(id))) nodesMap->at(EProps(id)).Add(node);
        }
}

Grid MapUtils::CreateEmptyMap(int width, int height, Ref<Transform> background) {
    // The played level passes no background; the designer's sheet passes one, to be stretched over
    // the grid.
    if (background) background->localScale({float(width), float(height), 1});
    return Grid(size_t(height), List<Ref<MapNode>>(size_t(width)));
}

void MapUtils::ClearMap(const Grid& grid, MapNodeFactory& factory) {
    for (auto& row : grid)
        for (auto& node : row)
            if (node) factory.Release(node->id, node);
}

bool MapUtils::SetNodeToMap(Vector2Int cell, Ref<MapNode> node, Grid& grid) {
    const float w = float(Width(grid)), h = float(grid.size());
    // Puts the centre of the node's own cell around the world's middle: in a grid 5 wide, column 0
    // lies at 0 - 2.5 + 0.5 = -2 and column 2 at 0.
    if (node) node->transform->position({float(cell.x) - w / 2 + 0.5f, float(cell.y) - h / 2 + 0.5f, 0});
    const int width = node ? node->width : 1, height = node ? node->height : 1;
    // A node that would stick out at the top or right isn't entered, and the caller still has to
    // deal with it. A null node counts as one cell, which it empties.
    if (cell.y + height > grid.count() || cell.x + width > Width(grid)) return false;
    if (node) node->OnSetMap(cell);
    for (int y = cell.y; y < cell.y + height; ++y)
        for (int x = cell.x; x < cell.x + width; ++x) grid[y][x] = node;
    return true;
}

void MapUtils::ReleaseNode(Ref<MapNode> node, Grid& grid, MapNodeFactory& factory) {
    if (!node) return;
    for (int y = 0; y < node->height; ++y)
        for (int x = 0; x < node->width; ++x)
            if (Vector2Int cell = node->mapIndex + Vector2Int{x, y}; Inside(cell, grid)) grid[cell.y][cell.x] = nullptr;
    // The lists by kind aren't touched here; MapManager::RemoveNode takes a node out of them.
    factory.Release(node->id, node);
}

// A set, because a node that covers several of the cells must be reported once. Without a node,
// just the one cell is probed.
void MapUtils::NodeCast(Vector2Int cell, Ref<MapNode> node, const Grid& grid, std::set<Ref<MapNode>>& hits) {
    for (int y = 0; y < (node ? node->height : 1); ++y)
        for (int x = 0; x < (node ? node->width : 1); ++x)
            if (Vector2Int c = cell + Vector2Int{x, y}; Inside(c, grid))
                if (auto& there = grid[c.y][c.x]; Stands(there) && there != node) hits.insert(there);
}

// ---- the level's grid --------------------------------------------------------------------------------------------------------------

int MapManager::GetCount(EProps kind) const { return nodesMap.contains(kind) ? nodesMap.at(kind).count() : -1; }
List<Ref<MapNode>> MapManager::GetNodes(EProps kind) const { return nodesMap.contains(kind) ? nodesMap.at(kind) : List<Ref<MapNode>>(); }

Ref<MapNode> MapManager::AddNodes(EProps kind, Vector2Int cell) {
    if (!nodesMap.contains(kind)) return {};
    auto node = nodeFactory->Get(int(kind));
    MapUtils::SetNodeToMap(cell, node, grids);
    if (node) nodesMap[kind].Add(node);
    return node;
}

bool MapManager::RemoveNode(EProps kind, Ref<MapNode> node) {
    // A node that has already been taken out gives false, so a second call changes nothing.
    if (!nodesMap.contains(kind) || !nodesMap[kind].Contains(node)) return false;
    // The kind is compared so that an element of another kind that now has this cell keeps it.
    if (MapUtils::Inside(node->mapIndex, grids))
        if (auto& there = grids[node->mapIndex.y][node->mapIndex.x]; there && As<ElementBase>(there)->GetProps() == kind) there = nullptr;
    return nodesMap[kind].Remove(node);
}

void MapManager::ReleaseAll() {
    // Has to come before the clearing, since the grid is what tells which nodes to give back.
    MapUtils::ClearMap(grids, *nodeFactory);
    grids.clear();
    nodesMap.clear();
}

// Null means that the step is free: the cell is empty, off the grid, switched off or a gear.
Ref<MapNode> MapManager::GetNextNodeByIndex(Vector2Int cell, Direction dir) const {
    cell += Step(dir);
    if (!MapUtils::Inside(cell, grids)) return {};
    auto& next = grids[cell.y][cell.x];
    return Stands(next) && As<ElementBase>(next)->GetProps() != EProps::Gear ? next : nullptr;
}

Ref<MapNode> MapManager::HasBlock(Ref<MapNode> node, Direction dir) const {
    // Unlike GetNextNodeByIndex this looks along the whole line and counts gears too. Null means
    // that nothing stands between the node and the edge.
    for (Vector2Int cell = node->mapIndex + Step(dir); MapUtils::Inside(cell, grids); cell += Step(dir))
        if (auto& there = grids[cell.y][cell.x]; Stands(there)) return there;
    return {};
}

}
