#pragma once
#include "minigames/games/component_games/vosarnovel/Supports.h"

namespace DezoroRevo::VoSarnovel {

struct SnapshotConnections {
    Vector2 fromPos, toPos;
    std::string referName;  // of the kind
};

// A whole construction, to be built again.
struct SnapshotMap {
    std::string levelGuid;
    List<SnapshotPoint> savePoints;
    List<SnapshotConnections> saveConnections;
};

inline namespace UI {

// Two points with a piece between them. The construction has one object for a pair, however its points are named.
struct SupportsConnection {
    Ref<GridPoint> a, b;
    static std::shared_ptr<SupportsConnection> CreateNew(Ref<GridPoint> a, Ref<GridPoint> b);
    Vector2 way() const { return a->posInGrid() - b->posInGrid(); }
};
using Connection = SharedRef<SupportsConnection>;

// Three points on a line.
struct ReconnectionPair {
    List<Ref<GridPoint>> pointArr;
    bool operator==(const ReconnectionPair&) const = default;
};

// Owns the construction.
class SupportsMgr : public TrelmMonoSingleton {
public:
    struct Registered {
        Connection connection;
        Ref<Supports> support;
    };
    ReferObject woodPrefab, roadPrefab, steelPrefab, ropePrefab;
    ReferObject ropePartPrefabRefer, pressureBarPrefabRefer;
    float curMoney = 0;
    List<Registered> connections;  // in the order of building
    Event<float> onRecacMoney;
    List<Ref<SceneObject>> toDelete;

    bool isDefault() const { return connections.empty(); }
    Ref<RopePart> ropePartPrefab() const { return ropePartPrefabRefer->GetRefer<RopePart>(copy()); }
    Ref<PressureBarView> pressureBarViewPrefab() const { return pressureBarPrefabRefer->GetRefer<PressureBarView>(copy()); }

    bool ContainsConnection(Ref<GridPoint> a, Ref<GridPoint> b) const;
    const Registered* Between(Ref<GridPoint> a, Ref<GridPoint> b) const;  // whichever points stand at their places
    bool TryGetConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports>& s) const;
    bool TryGetSupports(Ref<GridPoint> a, List<Ref<Supports>>& result) const;  // appends them
    bool TryGetOtherGridPoints(Ref<GridPoint> a, List<Ref<GridPoint>>& result) const;
    bool TryGetSupportConnections(Ref<Supports> a, Connection& result) const;
    bool CanAddConnection(Ref<GridPoint> a, Ref<GridPoint> b) const;

    bool TryAddConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports> s, Connection& c);
    bool RemoveConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports>& s, bool isRuntime, bool deletePoint);  // leaves the piece
    void DeleteSupport(Ref<Supports> s);
    void ToDeleteSupport(Ref<Supports> s);  // when drawing begins again
    void DeleteToDelete();
    void RecacMoney(float extra);
    void SyncConnectionSnapShot(const List<SnapshotConnections>& list);
    void SetAsDefault() { SyncConnectionSnapShot({}); }
    void Clear();  // all pieces, and no points

    // A piece that lies along another one, or ends on it, is split.
    bool TryReConnectionCheck(Connection ac, Connection tq, std::optional<ReconnectionPair>& pair) const;
    bool TryReConnection(Connection ac, Connection tq);
    bool TryReConnectPointInConnection(Connection ac, Ref<GridPoint> endPoint);
    bool TryReConnectionCheckWhileUpdate(Connection ac, Connection tq) const;

    void Awake() override;

private:
    const Registered* Find(const Connection& c) const;
    void Split(const List<Ref<GridPoint>>& line);
    void InitKinds();
};

// Remembers constructions: the one on the screen, and those before it.
class SnapshotMgr : public TrelmMonoSingleton {
public:
    using Map = SharedRef<SnapshotMap>;
    List<Map> saveMapStack;  // the last one is undone first

    Map curMap() const { return _curMap; }
    void curMap(Map v);
    void Snapshot();  // after each change
    void PreStop();   // takes it back
    void ClearCurMap();
    void SyncCurrentMap();  // builds it
    void LoadMapFromDisk(int levelIndex, const std::string& gameVersion);
    void LoadMapFroLevelMap(const std::string& json);
    void SaveMapToDisk(int, const std::string&) {}
    std::string GetLevelGuid() const;
    void ClearPlayerPrefs();

private:
    Map Capture() const;
    void Build(const SnapshotMap& map);
    void Push();
    void StartAnew();  // the level's anchors alone
    Map _curMap;
};

}

}
