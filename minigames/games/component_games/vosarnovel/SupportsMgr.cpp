#include "minigames/games/component_games/vosarnovel/SupportsMgr.h"
#include "engine/data/preferences.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"

DESCRIBE(DezoroRevo::VoSarnovel::SnapshotConnections) { FIELDS(fromPos, toPos, referName) }
DESCRIBE(DezoroRevo::VoSarnovel::SnapshotMap) { FIELDS(levelGuid, savePoints, saveConnections) }
DESCRIBE(DezoroRevo::VoSarnovel::UI::SupportsConnection) {
    FIELDS(a, b)
    METHODS(CreateNew)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SupportsMgr::Registered) { FIELDS(connection, support) }
DESCRIBE(DezoroRevo::VoSarnovel::UI::SupportsMgr, trelm::TrelmMonoSingleton) {
    FIELDS(woodPrefab, roadPrefab, steelPrefab, ropePrefab, ropePartPrefabRefer, pressureBarPrefabRefer)
    STATE(curMoney, connections, onRecacMoney, toDelete)
    VIEWS(isDefault, ropePartPrefab, pressureBarViewPrefab)
    METHODS(ContainsConnection, TryGetConnection, TryGetSupports, TryGetOtherGridPoints, TryGetSupportConnections, CanAddConnection)
    METHODS(TryAddConnection, RemoveConnection, DeleteSupport, ToDeleteSupport, DeleteToDelete, RecacMoney, SyncConnectionSnapShot)
    METHODS(SetAsDefault, TryReConnection, TryReConnectPointInConnection, TryReConnectionCheckWhileUpdate)
    ORDER(trelm::EScriptsOrder::Init)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SnapshotMgr, trelm::TrelmMonoSingleton) {
    STATE(saveMapStack)
    VIEWS(curMap)
    METHODS(Snapshot, PreStop, ClearCurMap, SyncCurrentMap, LoadMapFromDisk, LoadMapFroLevelMap, SaveMapToDisk, GetLevelGuid,
            ClearPlayerPrefs)
}

namespace DezoroRevo::VoSarnovel {

using Points = List<Ref<GridPoint>>;

static void BindView(const Ref<GridPoint>& point) {
    if (point && point->gridPointView) point->gridPointView->Bind(point);
}
static Points InOrder(Points points) {
    std::ranges::stable_sort(points, [](auto& a, auto& b) { return GridPoint::Compare(a, b) < 0; });
    return points;
}
static Points Distinct(Points sorted) {
    sorted.erase(std::unique(sorted.begin(), sorted.end()), sorted.end());
    return sorted;
}
static bool OnOneLine(Vector2 a, Vector2 b) { return a.x * b.y == a.y * b.x; }

// ---- pairs -----------------------------------------------------------------------------------------------------------------------

std::shared_ptr<SupportsConnection> SupportsConnection::CreateNew(Ref<GridPoint> a, Ref<GridPoint> b) {
    const auto construction = TrelmGame::GetMgr<SupportsMgr>();
    if (auto* known = construction ? construction->Between(a, b) : nullptr) return known->connection;
    const Vector2 from = a->posInGrid(), to = b->posInGrid();
    const bool swapped = from.x != to.x ? to.x < from.x : to.y < from.y;
    return std::make_shared<SupportsConnection>(swapped ? SupportsConnection{b, a} : SupportsConnection{a, b});
}

const SupportsMgr::Registered* SupportsMgr::Find(const Connection& c) const {
    const auto found = std::ranges::find(connections, c, &Registered::connection);
    return found == connections.end() ? nullptr : &*found;
}

const SupportsMgr::Registered* SupportsMgr::Between(Ref<GridPoint> a, Ref<GridPoint> b) const {
    for (auto& known : connections)  // in a run others may have fallen to the same places
        if (known.connection->a == a && known.connection->b == b) return &known;
    const Vector2 from = a->posInGrid(), to = b->posInGrid();
    for (auto& known : connections) {
        const Vector2 one = known.connection->a->posInGrid(), other = known.connection->b->posInGrid();
        if ((one == from && other == to) || (one == to && other == from)) return &known;
    }
    return nullptr;
}

bool SupportsMgr::ContainsConnection(Ref<GridPoint> a, Ref<GridPoint> b) const {
    Ref<Supports> s;
    return a != b && TryGetConnection(a, b, s);
}

bool SupportsMgr::TryGetConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports>& s) const {
    const auto* known = Between(a, b);
    s = known ? known->support : nullptr;
    return known;
}

bool SupportsMgr::TryGetSupports(Ref<GridPoint> a, List<Ref<Supports>>& result) const {
    for (auto& [c, support] : connections)
        if (c->a == a || c->b == a) result.Add(support);
    return !result.empty();
}

bool SupportsMgr::TryGetOtherGridPoints(Ref<GridPoint> a, Points& result) const {
    for (auto& [c, support] : connections)
        if (c->a == a || c->b == a) result.Add(c->a == a ? c->b : c->a);
    return !result.empty();
}

bool SupportsMgr::TryGetSupportConnections(Ref<Supports> a, Connection& result) const {
    const auto found = std::ranges::find(connections, a, &Registered::support);
    result = found == connections.end() ? nullptr : found->connection;
    return found != connections.end();
}

bool SupportsMgr::CanAddConnection(Ref<GridPoint> a, Ref<GridPoint> b) const {
    constexpr int Scenery = 1 << 15;
    if (a == b || a->posInGrid() == b->posInGrid() || ContainsConnection(a, b)) return false;
    return !Physics2D::Linecast(a->posInGrid(), b->posInGrid(), Scenery);
}

// ---- building and tearing down -----------------------------------------------------------------------------------------------------

bool SupportsMgr::TryAddConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports> s, Connection& c) {
    c = SupportsConnection::CreateNew(a, b);
    if (a == b || Find(c)) return false;
    connections.Add({c, s});
    BindView(a);
    BindView(b);
    RecacMoney(0);
    return true;
}

bool SupportsMgr::RemoveConnection(Ref<GridPoint> a, Ref<GridPoint> b, Ref<Supports>& s, bool isRuntime, bool deletePoint) {
    if (!a || !b || !TryGetConnection(a, b, s)) return false;
    const Connection c = SupportsConnection::CreateNew(a, b);
    std::erase_if(connections, [&](auto& known) { return known.connection == c; });
    BindView(a);
    BindView(b);
    if (deletePoint)
        for (auto& point : {c->a, c->b})
            if (point->isOnly()) GetMgr<GridMgr>()->DeletePoint(point, false, isRuntime);
    RecacMoney(0);
    return true;
}

void SupportsMgr::DeleteSupport(Ref<Supports> s) {
    if (!s) return;
    s->ReturnParts();
    Destroy(s->object);
}

void SupportsMgr::ToDeleteSupport(Ref<Supports> s) {
    if (s) toDelete.Add(s->object);
}

void SupportsMgr::DeleteToDelete() {
    for (auto& piece : std::exchange(toDelete, {})) Destroy(piece);
}

void SupportsMgr::RecacMoney(float extra) {
    curMoney = 0;
    for (auto& known : connections)
        if (known.support) curMoney += known.support->moneyCost();
    onRecacMoney(curMoney + extra);
}

void SupportsMgr::Clear() {
    for (auto& known : std::exchange(connections, {})) DeleteSupport(known.support);
}

void SupportsMgr::SyncConnectionSnapShot(const List<SnapshotConnections>& list) {
    for (auto& [c, support] : List<Registered>(connections))
        if (Ref<Supports> removed; RemoveConnection(c->a, c->b, removed, false, true)) DeleteSupport(removed);
    connections.clear();
    const auto grid = GetMgr<GridMgr>();
    for (auto& saved : list) {
        Ref<GridPoint> from, to;
        grid->GetOrCreatePoint(saved.fromPos, from);
        grid->GetOrCreatePoint(saved.toPos, to);
        const ReferObject kinds[] = {woodPrefab, roadPrefab, ropePrefab, steelPrefab};
        const auto kind = std::ranges::find_if(kinds, [&](auto& k) { return k->name == saved.referName; });
        if (kind == std::end(kinds)) LogError("no such piece: " + saved.referName);
        else GetMgr<BarCreatorUIMgr>()->CreateBar(*kind, from, to);
    }
    RecacMoney(0);
}

// ---- pieces that lie on one another ------------------------------------------------------------------------------------------------

static Points EndsOf(const Connection& ac, const Connection& tq) { return InOrder({ac->a, ac->b, tq->a, tq->b}); }

static bool MayOverlap(const Connection& ac, const Connection& tq) {
    return OnOneLine(ac->way(), tq->way()) && ac->way().lengthSquared() != tq->way().lengthSquared();
}

bool SupportsMgr::TryReConnectionCheckWhileUpdate(Connection ac, Connection tq) const { return Distinct(EndsOf(ac, tq)).count() == 3; }

bool SupportsMgr::TryReConnectionCheck(Connection ac, Connection tq, std::optional<ReconnectionPair>& pair) const {
    const Points ends = EndsOf(ac, tq), line = Distinct(ends);
    pair.reset();
    if (!MayOverlap(ac, tq) || line.count() != 3) return false;
    pair = ReconnectionPair{line};
    return std::ranges::count(ends, line[1]) != 2;  // two pieces that meet there
}

bool SupportsMgr::TryReConnection(Connection ac, Connection tq) {
    const Points line = Distinct(EndsOf(ac, tq));
    if (line.count() != 3 || !MayOverlap(ac, tq)) return false;
    Split(line);
    return true;
}

bool SupportsMgr::TryReConnectPointInConnection(Connection ac, Ref<GridPoint> endPoint) {
    const Points line = Distinct(InOrder({ac->a, ac->b, endPoint}));
    if (line.count() != 3 || line[1] != endPoint) return false;
    if (!OnOneLine(line[0]->posInGrid() - line[1]->posInGrid(), line[1]->posInGrid() - line[2]->posInGrid())) return false;
    Split(line);
    return true;
}

// Lays two pieces that meet in the middle, in the place of whatever joined the three points.
void SupportsMgr::Split(const Points& line) {
    Ref<Supports> first, second, whole;
    RemoveConnection(line[0], line[1], first, false, false);
    RemoveConnection(line[1], line[2], second, false, false);
    RemoveConnection(line[0], line[2], whole, false, false);
    if (const auto model = whole ? whole : first ? first : second)
        for (int i : {0, 1})
            if (CanAddConnection(line[i], line[i + 1])) GetMgr<BarCreatorUIMgr>()->CreateBar(model->selfPrefabRefer, line[i], line[i + 1]);
    for (auto& old : {first, whole, second}) DeleteSupport(old);
    LogInfo(Format("reconnect:{}:{}:{}", line[0]->name(), line[1]->name(), line[2]->name()));
}

// ---- the kinds -------------------------------------------------------------------------------------------------------------------

void SupportsMgr::Awake() { WhenGameInited({this, &SupportsMgr::InitKinds}); }

void SupportsMgr::InitKinds() {
    for (auto& kind : {woodPrefab, roadPrefab, steelPrefab, ropePrefab}) {
        kind->InitRefer(copy());
        const auto original = kind->GetRefer<Supports>(copy());
        if (!original) continue;
        original->selfPrefabRefer = kind;
        original->ConfigSet();
    }
    auto warm = [&](const ReferObject& refer, int size) {
        refer->InitRefer(copy(), [name = refer->name, size](Ref<Object> original) { TrelmGame::WarmPool(name, original, size); });
    };
    if (auto link = ropePartPrefab()) link->ConfigSet(ropePrefab->GetRefer<Supports>(copy())->config);
    warm(ropePartPrefabRefer, 20);
    warm(pressureBarPrefabRefer, 2);
    GetMgr<BarCreatorUIMgr>()->curPrefab = roadPrefab;
}

// ---- saved constructions ---------------------------------------------------------------------------------------------------------

void SnapshotMgr::curMap(Map v) {
    _curMap = std::move(v);
    LogInfo("set curmap");
}

std::string SnapshotMgr::GetLevelGuid() const {
    const auto level = GetMgr<SarnLevelMgr>()->curLevelPrefab;
    return level ? level->levelGuid() : "";
}

SnapshotMgr::Map SnapshotMgr::Capture() const {
    auto map = std::make_shared<SnapshotMap>();
    for (auto& [c, support] : GetMgr<SupportsMgr>()->connections) {
        const Points ends = InOrder({c->a, c->b});  // one of them may have been moved past the other
        map->saveConnections.Add({ends[0]->posInGrid(), ends[1]->posInGrid(), support->selfPrefabRefer->name});
    }
    for (auto& registered : GetMgr<GridMgr>()->allPoints)
        if (registered.point) map->savePoints.Add({registered.point->posInGrid(), registered.point->notStatic});
    map->levelGuid = GetLevelGuid();
    return map;
}

// The pieces go first: their points return to the pool, and may stand elsewhere in the same moment.
void SnapshotMgr::Build(const SnapshotMap& map) {
    GetMgr<SupportsMgr>()->Clear();
    GetMgr<GridMgr>()->SyncGridPointSnapShot(map.savePoints);
    GetMgr<SupportsMgr>()->SyncConnectionSnapShot(map.saveConnections);
}

void SnapshotMgr::Push() {
    if (_curMap) saveMapStack.Add(_curMap);
}

void SnapshotMgr::StartAnew() {
    GetMgr<SupportsMgr>()->Clear();
    GetMgr<GridMgr>()->SetAsDefault();
    GetMgr<SupportsMgr>()->SetAsDefault();
    curMap(Capture());
}

void SnapshotMgr::Snapshot() {
    Push();
    curMap(Capture());
    GetMgr<SupportsMgr>()->RecacMoney(0);
}

void SnapshotMgr::PreStop() {
    GetMgr<BarCreatorUIMgr>()->EndGestures();
    if (saveMapStack.empty()) return;
    const Map before = saveMapStack.Take(saveMapStack.count() - 1);
    Build(*before);
    curMap(before);
}

void SnapshotMgr::ClearCurMap() {
    GetMgr<BarCreatorUIMgr>()->EndGestures();
    if (GetMgr<GridMgr>()->isDefault() && GetMgr<SupportsMgr>()->isDefault()) return;
    Push();
    StartAnew();
}

void SnapshotMgr::SyncCurrentMap() {
    if (!_curMap) return;
    Build(*_curMap);
    if (GetMgr<GridMgr>()->JudgePointNotSame()) return;
    LogInfo("not same, maybe level has changed");
    Push();
    StartAnew();
}

void SnapshotMgr::LoadMapFromDisk(int levelIndex, const std::string& gameVersion) {
    LogInfo(Format("loading:{}:{}:sarn_snapshot_map", gameVersion, levelIndex));
    StartAnew();
}

void SnapshotMgr::LoadMapFroLevelMap(const std::string& json) {
    LogInfo(json);
    if (auto map = tq::StoredRecord<SnapshotMap>(json)) curMap(std::make_shared<SnapshotMap>(std::move(*map)));
    else StartAnew();
}

void SnapshotMgr::ClearPlayerPrefs() {
    const auto config = GetMgr<ConfigMgr>();
    config->InitConfigRefer();
    auto drop = [](const std::string& key) {
        LogInfo("Delete " + key);
        Preferences::Delete(key);
    };
    drop(config->gameVersion + ":sarn_playerData");
    for (int level = 0; level <= 48; ++level) drop(Format("{}:{}:sarn_snapshot_map", config->gameVersion, level));
}

}
