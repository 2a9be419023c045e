#include "minigames/games/component_games/vosarnovel/GridMgr.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::GridPoint, trelm::TrelmMono) {
    FIELDS(notStatic, rb, meshRenderer, copyMat)
    STATE(gridPointView, copy)
    VIEWS(posInGrid, connectedSupports, isOnly)
    METHODS(Init, Init2, AddSupports, RemoveSupports, CompareTo, Compare)
}
DESCRIBE(DezoroRevo::VoSarnovel::SnapshotPoint) { FIELDS(pos, notStatic) }
DESCRIBE(DezoroRevo::VoSarnovel::GridMgr::Registered) { FIELDS(key, point) }
DESCRIBE(DezoroRevo::VoSarnovel::GridMgr, trelm::TrelmMonoSingleton) {
    FIELDS(gridWidth)
    STATE(allPoints)
    VIEWS(GridWdth, isDefault)
    METHODS(GetOrCreatePoint, CreateEndPoint, AddGridPoint, TryChangePointPosition, DeletePoint, SetAsDefault, SyncGridPointSnapShot)
    METHODS(JudgePointNotSame, CheckAll)
}

namespace DezoroRevo::VoSarnovel {

// ---- a point ---------------------------------------------------------------------------------------------------------------------

Vector2 GridPoint::posInGrid() const { return GridMgr::Snap(transform->position()); }

const List<Ref<Supports>>& GridPoint::connectedSupports() const {
    _connectedSupports.clear();
    if (auto construction = GetMgr<SupportsMgr>()) construction->TryGetSupports(Ref(const_cast<GridPoint*>(this)), _connectedSupports);
    return _connectedSupports;
}

bool GridPoint::isOnly() const {
    const auto construction = GetMgr<SupportsMgr>();
    return notStatic && (!construction || std::ranges::none_of(construction->connections, [&](auto& known) {
               return known.support && (known.connection->a == this || known.connection->b == this);
           }));
}

int GridPoint::CompareTo(Ref<GridPoint> other) const {
    const Vector3 a = transform->position(), b = other->transform->position();
    return a.x != b.x ? (a.x < b.x ? -1 : 1) : a.y != b.y ? (a.y < b.y ? -1 : 1) : 0;
}

void GridPoint::SyncName() { name(Format("p:({:.2f}, {:.2f})", posInGrid().x, posInGrid().y)); }

void GridPoint::Awake() {
    if (rb) mass_ = rb->mass();
    WhenGameInited({this, &GridPoint::Init});
}

void GridPoint::Init2() {
    if (rb) rb->bodyType(notStatic ? BodyType2D::Dynamic : BodyType2D::Static);
    if (gridPointView) gridPointView->Bind(this);
}

void GridPoint::Init() {
    if (!object->active()) return;  // it waits in a pool
    Init2();
    if (auto grid = GetMgr<GridMgr>(); grid && !notStatic) grid->AddGridPoint(posInGrid(), this);
    if (auto copies = GetMgr<CopyMgr>(); copies && copies->CreateCopy2("GridPoint-Copy", meshRenderer, copyMat, copy))
        copy->name(name() + ":copy");
    const auto ui = GetMgr<SarnUIMgr>();
    if (gridPointView || !ui) return;
    const auto view = TrelmGame::PoolObject("GridPointView", ui->worldCanvasOverlay->transform);
    if (!view) return;
    view->transform->localScale(Vector3::one);
    gridPointView = view->GetComponent<GridPointView>();
    GetMgr<BarCreatorUIMgr>()->gridPointViews.Add(gridPointView);
    gridPointView->Bind(this);
}

// The level's anchors always stand on nodes.
void GridPoint::Update() {
    if (notStatic) return;
    const Vector2 node = posInGrid();
    if (Vector3 place = transform->position(); place.x != node.x || place.y != node.y) transform->position({node, place.z});
}

void GridPoint::OnEnable() {
    if (copy) copy->object->SetActive(true);
    if (gridPointView) gridPointView->object->SetActive(true);
}

void GridPoint::OnDisable() {
    if (gridPointView && !object->active()) gridPointView->object->SetActive(false);
}

void GridPoint::OnDestroy() {
    if (gridPointView) {
        if (auto creator = GetMgr<BarCreatorUIMgr>()) creator->gridPointViews.Remove(gridPointView);
        ReturnToPool(gridPointView->object);
    }
    TrelmMono::OnDestroy();
}

// ---- the registry ----------------------------------------------------------------------------------------------------------------

float GridMgr::GridWdth() {
    const auto grid = TrelmGame::GetMgr<GridMgr>();
    return grid && grid->gridWidth > 0 ? grid->gridWidth : 1;
}

Vector2 GridMgr::Snap(Vector2 place) {
    const float w = GridWdth();
    return {std::nearbyint(place.x / w) * w, std::nearbyint(place.y / w) * w};
}

Ref<GridPoint> GridMgr::PointAt(Vector2 key) const {
    for (auto& registered : allPoints)
        if (registered.point && registered.key == key) return registered.point;
    return {};
}

Ref<GridPoint> GridMgr::Take(Vector3 worldPos, Ref<Transform> parent) {
    const auto pooled = TrelmGame::PoolObject("GridPoint", {worldPos.x, worldPos.y, 0}, {}, parent);
    if (!pooled) return {};
    const auto point = pooled->GetComponent<GridPoint>();
    point->notStatic = true;
    point->enabled(true);
    if (point->rb) point->rb->mass(point->mass_);
    if (point->meshRenderer) point->meshRenderer->enabled(true);
    return point;
}

bool GridMgr::GetOrCreatePoint(Vector3 worldPos, Ref<GridPoint>& point) {
    const Vector2 key = worldPos;
    point = PointAt(key);
    const bool isNew = !point;
    if (isNew) {
        point = Take(worldPos, {});
        if (!point) return false;
        AddGridPoint(key, point);
    }
    point->Init2();
    return isNew;
}

Ref<GridPoint> GridMgr::CreateEndPoint(Vector3 worldPos) { return Take(worldPos, transform); }

bool GridMgr::AddGridPoint(Vector2 key, Ref<GridPoint> point) {
    if (!point || PointAt(key)) return false;
    allPoints.Add({key, point});
    point->SyncName();
    return true;
}

bool GridMgr::TryChangePointPosition(Ref<GridPoint> p, Vector2 to) {
    if (!p || PointAt(to) || PointAt(p->posInGrid()) != p) return false;
    Forget(p);
    p->transform->position(to);
    return AddGridPoint(to, p);
}

bool GridMgr::Forget(Ref<GridPoint> point) {
    return std::erase_if(allPoints, [&](auto& registered) { return registered.point == point; });
}

void GridMgr::DeletePoint(Ref<GridPoint> point, bool isEnd, bool isRuntime) {
    if (!point) return;
    if (isRuntime) {
        if (point->meshRenderer) point->meshRenderer->enabled(false);
        return;
    }
    if (!isEnd && !point->isOnly()) return LogError("point is only: False");
    if (!Forget(point) && !isEnd) return;
    point->notStatic = true;
    point->Init2();
    ReturnToPool(point->object);
}

void GridMgr::ReturnAll() {
    for (auto& registered : std::exchange(allPoints, {}))
        if (registered.point) ReturnToPool(registered.point->object);
}

void GridMgr::SetAsDefault() {
    ReturnAll();
    for (Vector2 place : GetMgr<SarnLevelMgr>()->curLevelPrefabGridPointPos()) {
        const auto point = CreateEndPoint(place);
        if (!point) continue;
        point->notStatic = false;
        AddGridPoint(place, point);
        point->Init();
    }
}

void GridMgr::SyncGridPointSnapShot(const List<SnapshotPoint>& list) {
    ReturnAll();
    for (auto& saved : list) {
        Ref<GridPoint> point;
        if (!GetOrCreatePoint(saved.pos, point)) continue;
        point->notStatic = saved.notStatic;
        point->Init();
    }
}

int GridMgr::FixedCount() const {
    return int(std::ranges::count_if(allPoints, [](auto& registered) { return registered.point && !registered.point->notStatic; }));
}

bool GridMgr::isDefault() const {
    const auto fixed = GetMgr<SarnLevelMgr>()->curLevelPrefabGridPointPos();
    return FixedCount() == fixed.count() && std::ranges::all_of(allPoints, [&](auto& registered) {
               return registered.point && !registered.point->notStatic && fixed.Contains(registered.point->posInGrid());
           });
}

bool GridMgr::JudgePointNotSame() const {
    const auto fixed = GetMgr<SarnLevelMgr>()->curLevelPrefabGridPointPos();
    if (FixedCount() != fixed.count()) {
        LogInfo("point count not same");
        return false;
    }
    for (auto& registered : allPoints)
        if (registered.point && !registered.point->notStatic && !fixed.Contains(registered.point->posInGrid())) {
            LogInfo("not contains");
            return false;
        }
    return true;
}

bool GridMgr::CheckAll() const {
    return std::ranges::all_of(allPoints, [](auto& registered) { return bool(registered.point); });
}

}
