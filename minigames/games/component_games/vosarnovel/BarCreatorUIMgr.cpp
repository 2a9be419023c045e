#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::UI::GridReach, engine::Component) { FIELDS(gridMat, ring) }
DESCRIBE(DezoroRevo::VoSarnovel::UI::BarCreatorUIMgr, trelm::TrelmMonoSingleton) {
    FIELDS(mainCam, isAutoConnect, curPrefab, bgImg, bgImg2, gridMat)
    STATE(cursorPos, supportToClick, clickCount, clickTimer, barParent, isCreating, isMoving, isDraging, curEndPoint, startPosition,
          maxLength)
    STATE(canConnectNearBy, gridPointViews, supportPreviewViews, canMovePreviewViews, evtdt, startMoveGridPos, pv, curPos)
    METHODS(OnPointerDownGridPointView, OnPointerUpGridPointView, StartCreate, EndCreate, StartMove, EndMove, UpdatePv)
    METHODS(OnDoubleClickDestroySupport, CreateBar, GetView, OpenViews, CloseViews, SetGridOnOff, GetPosByCursorPos)
    METHODS(CheckRaycastEnviroment, CheckRaycastTwoPoint, CheckSameDirection, CheckCanMove, CreatingClamp)
}

namespace DezoroRevo::VoSarnovel {

constexpr int Obstacles = 1 << 10 | 1 << 15;
constexpr int Sights = Obstacles | 1 << 13 | 1 << 14;  // what lies between a point and its neighbours
static const Plane DrawingPlane({0, 0, 1}, {0, 0, -3.3f});

void GridReach::LateUpdate() {
    const bool shows = gridMat->GetInt("_ClampToggle");
    ring->enabled(shows);
    if (!shows) return;
    const Vector4 centre = gridMat->GetVector("_PointWorldPos");
    ring->transform->position({centre.x, centre.y, transform->position().z});
    const float width = gridMat->GetFloat("_ClampDistance") * 2 / transform->worldScale().x;
    ring->rectTransform()->sizeDelta({width, width});
}

// ---- gestures on a point -----------------------------------------------------------------------------------------------------------

void BarCreatorUIMgr::Awake() {
    gridMat->SetInt("_ClampToggle", 0);  // a level may have been left in the middle of a drag
    WhenGameInited([this] { barParent = hub()->transform->Find("SceneRoot/Scene"); });
}

void BarCreatorUIMgr::OnPointerDownGridPointView(Ref<GridPointView> view, Pointer event) {
    evtdt = event;
    pointPressed_ = Time::gameTime();
    for (auto& other : List<Ref<GridPointView>>(gridPointViews))
        if (other && other != view) other->Fire("tClickUp");
    view->Fire("tClickDown");
}

void BarCreatorUIMgr::OnPointerUpGridPointView(Ref<GridPointView> view, Pointer event) {
    evtdt = event;
    view->Fire("tClickUp");
}

void BarCreatorUIMgr::StartCreate(Ref<GridPointView> view, Pointer event, float extra) {
    if (!view || !event || !kind()) return;
    evtdt = event;
    drawnKind_ = curPrefab;
    isCreating = true;
    cursorPos = event->position + Vector2(0, float(Screen::height) * extra);
    maxLength = kind()->maxLength;
    canConnectNearBy = kind()->canConnectNearby;
    startPosition = view->gridPoint->posInGrid();
    curEndPoint = GetMgr<GridMgr>()->CreateEndPoint(startPosition);
    gridMat->SetInt("_ClampToggle", 1);
    gridMat->SetVector("_PointWorldPos", {startPosition.x, startPosition.y, 0, 0});
    gridMat->SetFloat("_ClampDistance", maxLength);
    Vector2 end;
    List<Ref<GridPoint>> points;
    CreatingClamp(false, end, points, true);
}

void BarCreatorUIMgr::EndCreate(Ref<GridPointView> view, Pointer, bool forceEnd, bool changePos) {
    if (!view) return;
    ReturnPreviews();
    const auto grid = GetMgr<GridMgr>();
    const auto construction = GetMgr<SupportsMgr>();
    if (forceEnd || !curEndPoint) grid->DeletePoint(curEndPoint, true, false);
    else {
        Vector2 end;
        List<Ref<GridPoint>> points;
        if (isCreating && changePos) CreatingClamp(true, end, points, true);  // the finger's last movement
        if (const auto there = grid->PointAt(curEndPoint->posInGrid())) {
            grid->DeletePoint(curEndPoint, true, false);
            curEndPoint = there;
        }
        if (isCreating) {
            CreatingClamp(true, end, points, false);
            const Vector2 place = curEndPoint->posInGrid();
            std::erase_if(points, [&](auto& a) {
                return !CheckRaycastTwoPoint(a->posInGrid(), place) || !CheckSameDirection(a->posInGrid(), place) ||
                       !construction->CanAddConnection(a, curEndPoint);
            });
            if (!points.empty() && CheckRaycastEnviroment(place)) {
                for (auto& a : points) CreateBar(drawnKind_, a, curEndPoint);
                PlaySound(kind()->config->placeSfx);
                SplitOverlaps();
                for (auto& known : List<SupportsMgr::Registered>(construction->connections))
                    construction->TryReConnectPointInConnection(known.connection, curEndPoint);
                grid->AddGridPoint(place, curEndPoint);
                GetMgr<SnapshotMgr>()->Snapshot();
            }
        }
        if (!grid->PointAt(curEndPoint->posInGrid())) grid->DeletePoint(curEndPoint, true, false);
    }
    curEndPoint = nullptr;
    isCreating = false;
    ClosePv();
    gridMat->SetInt("_ClampToggle", 0);
    construction->RecacMoney(0);
}

void BarCreatorUIMgr::StartMove(Ref<GridPointView> view, Pointer event, float extra) {
    if (!view || !event || !kind()) return;
    ClosePv();
    evtdt = event;
    cursorPos = event->position + Vector2(0, float(Screen::height) * extra);
    const auto grid = GetMgr<GridMgr>();
    if (curEndPoint && grid->PointAt(curEndPoint->posInGrid()) != curEndPoint) grid->DeletePoint(curEndPoint, true, false);
    const Vector2 node = view->gridPoint->posInGrid();
    curEndPoint = grid->PointAt(node);
    if (!curEndPoint) return LogWarning(Format("no point at ({:.2f}, {:.2f})", node.x, node.y));
    isMoving = true;
    maxLength = kind()->maxLength;
    canConnectNearBy = kind()->canConnectNearby;
    startPosition = startMoveGridPos = curEndPoint->posInGrid();
    gridMat->SetInt("_ClampToggle", 0);
}

void BarCreatorUIMgr::EndMove(Ref<GridPointView>, Pointer event, bool forceEnd) {
    evtdt = event;
    isMoving = false;
    ReturnPreviews();
    const auto moved = std::exchange(curEndPoint, nullptr);
    if (forceEnd) return;
    const auto construction = GetMgr<SupportsMgr>();
    for (auto& [c, piece] : List<SupportsMgr::Registered>(construction->connections))
        if (Ref<Supports> removed;
            !CheckRaycastTwoPoint(c->a->posInGrid(), c->b->posInGrid()) && construction->RemoveConnection(c->a, c->b, removed, false, true))
            construction->DeleteSupport(removed);
    if (SplitOverlaps() || (moved && moved->posInGrid() != startMoveGridPos)) GetMgr<SnapshotMgr>()->Snapshot();
}

bool BarCreatorUIMgr::SplitOverlaps() {
    const auto construction = GetMgr<SupportsMgr>();
    const List<SupportsMgr::Registered> before = construction->connections;
    List<ReconnectionPair> handled;
    for (auto& one : before)
        for (auto& other : before) {
            std::optional<ReconnectionPair> line;
            if (one.connection == other.connection || !construction->TryReConnectionCheck(one.connection, other.connection, line)) continue;
            if (!handled.Contains(*line) && construction->TryReConnection(one.connection, other.connection)) handled.Add(*line);
        }
    return !handled.empty();
}

// ---- where a piece may go ----------------------------------------------------------------------------------------------------------

Vector2 BarCreatorUIMgr::GetPosByCursorPos(Vector3 cursor) {
    if (!mainCam) mainCam = GetMgr<CameraMgr>()->camMain;
    const Ray ray = mainCam->ScreenPointToRay({cursor.x, cursor.y, 0});
    float enter;
    if (!DrawingPlane.Raycast(ray, enter)) return {};
    return GridMgr::Snap(curPos = ray.GetPoint(enter));
}

Vector2 BarCreatorUIMgr::Clamp(Vector2 to) const {
    const Vector2 way = to - startPosition;
    const Vector2 node = GridMgr::Snap(startPosition + Vector2::ClampLength(way, maxLength));
    if (Vector2::Distance(node, startPosition) <= maxLength) return node;
    return GridMgr::Snap(startPosition + Vector2::ClampLength(way, maxLength - 0.5f));  // rounding had pushed it out
}

Vector2 BarCreatorUIMgr::CreatingClamp(bool endCreate, Vector2& clampedPositionGrid, List<Ref<GridPoint>>& pointList, bool changePos) {
    clampedPositionGrid = Clamp(GetPosByCursorPos(cursorPos));
    if (changePos) {
        curEndPoint->transform->position(clampedPositionGrid);
        curEndPoint->SyncName();
    }
    const auto grid = GetMgr<GridMgr>();
    const auto start = grid->PointAt(startPosition);
    pointList.clear();
    if (start) pointList.Add(start);
    const Vector2 end = curEndPoint->transform->position();
    if (!canConnectNearBy || (endCreate && !isAutoConnect) || GridMgr::Snap(end) == startPosition)
        return clampedPositionGrid - startPosition;
    for (auto& [key, point] : grid->allPoints) {
        if (!point || point == start || point == curEndPoint) continue;
        const Vector2 way = point->posInGrid() - end, margin = way.normalized() * 0.75f;
        if (way.length() < maxLength && !GetMgr<SupportsMgr>()->ContainsConnection(point, curEndPoint) &&
            !Physics2D::Linecast(end + margin, end + way - margin, Sights))
            pointList.Add(point);
    }
    return clampedPositionGrid - startPosition;
}

bool BarCreatorUIMgr::CheckRaycastEnviroment(Vector2 pos) const {
    return (isCreating || isMoving) && !Physics2D::OverlapPoint(pos, Obstacles);
}
bool BarCreatorUIMgr::CheckRaycastTwoPoint(Vector2 pos1, Vector2 pos2) const { return !Physics2D::Linecast(pos1, pos2, Obstacles); }

bool BarCreatorUIMgr::CheckSameDirection(Vector2 posFrom, Vector2 posEnd) const {
    const Vector2 way = posEnd - posFrom;
    auto along = [&](Vector2 other) { return other.x * way.y == other.y * way.x && Vector2::Dot(other, way) >= 0; };
    return std::ranges::none_of(GetMgr<SupportsMgr>()->connections, [&](auto& known) {
        const Vector2 a = known.connection->a->posInGrid(), b = known.connection->b->posInGrid();
        if (a == posEnd || b == posEnd) return along(posEnd - (a == posEnd ? b : a));
        if (a == posFrom || b == posFrom) return along((a == posFrom ? b : a) - posFrom);
        return false;
    });
}

bool BarCreatorUIMgr::CheckCanMove(Vector2 endPos, bool, Vector2& clampedPositionGrid) const {
    clampedPositionGrid = Clamp(endPos);
    if (clampedPositionGrid == startPosition || !curEndPoint->notStatic) return false;
    for (auto& [c, piece] : GetMgr<SupportsMgr>()->connections) {
        if (c->a != curEndPoint && c->b != curEndPoint) continue;
        const auto& other = c->a == curEndPoint ? c->b : c->a;
        if (Vector2::Distance(clampedPositionGrid, other->posInGrid()) > piece->maxLength) return false;
    }
    return CheckRaycastEnviroment(clampedPositionGrid);
}

// ---- every frame -------------------------------------------------------------------------------------------------------------------

template<class T> Ref<T> BarCreatorUIMgr::Pooled(const char* pool) {
    const auto made = TrelmGame::PoolObject(pool, GetMgr<SarnUIMgr>()->worldCanvasOverlay->transform);
    if (!made) return {};
    made->transform->localScale(Vector3::one);
    return made->template GetComponent<T>();
}

template<class T> static void ReturnViews(List<Ref<T>>& views) {
    for (auto& view : std::exchange(views, {})) ReturnToPool(view->object);
}
void BarCreatorUIMgr::ReturnPreviews() {
    ReturnViews(supportPreviewViews);
    ReturnViews(canMovePreviewViews);
}

void BarCreatorUIMgr::Preview(Ref<GridPoint> from, Ref<GridPoint> to, bool canAdd, bool isAutoOn) {
    const auto view = Pooled<SupportPreviewView>("SupportPreview");
    if (!view) return;
    view->Bind(from, to, canAdd, isAutoOn, kind()->previewColor);
    supportPreviewViews.Add(view);
}

void BarCreatorUIMgr::Update() {
    ScaleCamera();
    if (clickCount == 1 && (clickTimer -= Time::frameTime()) <= 0) {
        clickCount = 0;
        clickTimer = 0;
    }
    ReturnViews(supportPreviewViews);
    if ((isCreating || isMoving) && evtdt) cursorPos += evtdt->delta * 0.85f;
    if (!curEndPoint) return;
    if (curEndPoint->gridPointView) curEndPoint->gridPointView->Bind(curEndPoint);
    if (isCreating && kind()) ShowCreation();
    if (isMoving) ShowMove();
}

void BarCreatorUIMgr::ShowCreation() {
    Vector2 end;
    List<Ref<GridPoint>> points;
    CreatingClamp(false, end, points, true);
    const bool isFree = CheckRaycastEnviroment(end);
    float extra = 0;
    for (int i = 0; i < points.count(); ++i) {
        const auto& to = points[i];
        const Vector2 place = to->posInGrid();
        if (GetMgr<SupportsMgr>()->ContainsConnection(to, curEndPoint)) continue;
        const bool isAutoOn = i == 0 || (canConnectNearBy && isAutoConnect);
        const bool canAdd = isFree && CheckRaycastTwoPoint(place, end) && CheckSameDirection(place, end);
        if (canAdd && isAutoOn) extra += kind()->moneyCostPerMeter * Vector2::Distance(place, end);
        Preview(curEndPoint, to, canAdd, isAutoOn);
    }
    GetMgr<SupportsMgr>()->RecacMoney(extra);
}

void BarCreatorUIMgr::MarkNodes() {
    constexpr int Reach = 5;
    ReturnViews(canMovePreviewViews);
    const Vector2 from = curEndPoint->posInGrid();
    Vector2 node;
    for (int i = -Reach; i <= Reach; ++i)
        for (int j = -Reach; j < Reach; ++j) {
            const Vector2 candidate = from + Vector2(float(i), float(j)) * GridMgr::GridWdth();
            if (!CheckCanMove(candidate, false, node)) continue;
            const auto marker = Pooled<CanMovePreviewView>("CanMovePreview");
            if (!marker) return;
            marker->transform->position({candidate, marker->transform->parent()->position().z});
            marker->SetColor({1, 1, 1, Clamp01(1 - float(i * i + j * j) / 26)});
            canMovePreviewViews.Add(marker);
        }
}

void BarCreatorUIMgr::ShowMove() {
    if (canMovePreviewViews.empty()) MarkNodes();
    Vector2 node;
    CheckCanMove(GetPosByCursorPos(cursorPos), false, node);
    const bool marked = std::ranges::any_of(canMovePreviewViews, [&](auto& m) { return Vector2(m->transform->position()) == node; });
    if (marked && GetMgr<GridMgr>()->TryChangePointPosition(curEndPoint, node)) {
        for (auto& piece : List<Ref<Supports>>(curEndPoint->connectedSupports())) piece->Relay();
        startPosition = node;
        MarkNodes();
    }
    for (auto& known : GetMgr<SupportsMgr>()->connections) {
        const auto &a = known.connection->a, &b = known.connection->b;
        if (!CheckRaycastTwoPoint(a->posInGrid(), b->posInGrid())) Preview(a, b, false, false);
    }
}

void BarCreatorUIMgr::ClosePv() {
    if (const auto shown = std::exchange(pv, nullptr)) ReturnToPool(shown->object);
}

void BarCreatorUIMgr::UpdatePv(float timer, Vector2 pos) {
    constexpr float From = 0.35f, Until = 1.1f;
    const auto point = GetMgr<GridMgr>()->PointAt(pos);
    if (!point || !point->notStatic || timer <= From) return;
    if (timer > Until) return ClosePv();
    if (!pv) {
        const auto ui = GetMgr<SarnUIMgr>();
        const auto pooled = TrelmGame::PoolObject("PressProgressView", ui->overlayCanvas->transform);
        if (!pooled) return;
        pv = pooled->GetComponent<PressProgressView>();
        pv->transform->localScale(Vector3::one);
        pv->transform->position(ui->OnOverlay(point->shownAt()->position()));
    }
    pv->SetProgress((timer - From) / (Until - From));
}

// ---- taps --------------------------------------------------------------------------------------------------------------------------

void BarCreatorUIMgr::OnPointerClick(PointerEvent& event) {
    if (event.dragging) return;  // the end of a pinch, or of a swipe that moved the view
    List<Ref<Supports>> under;
    for (auto& collider : Physics2D::OverlapCircleAll(GetPosByCursorPos(event.position), 0.4f)) {
        auto piece = collider->GetComponent<Supports>();
        const auto parent = collider->transform->parent();
        if (!piece && parent && collider->name().find("Part") != std::string::npos) piece = parent->GetComponent<Supports>();
        if (piece && !piece->dying()) under.Add(piece);
    }
    if (std::exchange(clickCount, 1) == 0) {
        clickTimer = 0.35f;
        supportToClick = under;
        return;
    }
    const auto twice = std::ranges::find_if(under, [&](auto& piece) { return supportToClick.Contains(piece); });
    if (twice == under.end()) return;
    OnDoubleClickDestroySupport(*twice);
    clickCount = 0;
    clickTimer = 0;
    supportToClick.clear();
}

void BarCreatorUIMgr::OnDoubleClickDestroySupport(Ref<Supports> s) {
    const auto construction = GetMgr<SupportsMgr>();
    Connection c;
    Ref<Supports> removed;
    if (!construction->TryGetSupportConnections(s, c) || !construction->RemoveConnection(c->a, c->b, removed, false, true)) return;
    const Vector3 place = removed->transform->position();
    const auto sound = removed->config->destroySfx;
    construction->DeleteSupport(removed);
    GetMgr<SnapshotMgr>()->Snapshot();
    PlaySound(sound);
    PlayBreaking(place);
    PlayPreset(*this, HapticType::MediumImpact);
}

// ---- pieces and views --------------------------------------------------------------------------------------------------------------

void BarCreatorUIMgr::CreateBar(ReferObject kind, Ref<GridPoint> pointA, Ref<GridPoint> pointB) {
    const auto original = kind->GetRefer<Supports>(copy());
    if (!original) return;
    const auto piece = Instantiate(original, pointA->transform->position(), {}, barParent);
    Connection c;
    if (!GetMgr<SupportsMgr>()->TryAddConnection(pointA, pointB, piece, c)) return Destroy(piece->object);
    piece->startPoint = pointA;
    piece->endPoint = pointB;
    piece->Relay();
    piece->SetRigidbodyDynamic(false);
    PlayPreset(*this, HapticType::SoftImpact);
}

Ref<GridPointView> BarCreatorUIMgr::GetView(Ref<GridPoint> point) const {
    const auto found = std::ranges::find_if(gridPointViews, [&](auto& view) { return point && view->gridPoint == point; });
    return found == gridPointViews.end() ? nullptr : *found;
}

void BarCreatorUIMgr::OpenViews() {
    for (auto& view : gridPointViews) view->object->SetActive(view->gridPoint->object->active());
}

void BarCreatorUIMgr::EndGestures() {
    if (isCreating) GetMgr<GridMgr>()->DeletePoint(std::exchange(curEndPoint, nullptr), true, false);
    for (auto& view : List<Ref<GridPointView>>(gridPointViews)) view->Fire("tClickUp");
    // A lesson's are followed by no view.
    if (isCreating) EndCreate(GetView(GetMgr<GridMgr>()->PointAt(startPosition)), evtdt, true, false);
    if (isMoving) EndMove({}, evtdt, true);
}

void BarCreatorUIMgr::CloseViews() {
    EndGestures();
    for (auto& view : gridPointViews) view->object->SetActive(false);
}

void BarCreatorUIMgr::SetGridOnOff(bool isOn) { GetComponent<Graphic>()->alpha(isOn); }

// ---- the camera --------------------------------------------------------------------------------------------------------------------

void BarCreatorUIMgr::OnDrag(PointerEvent& event) {
    if ((Input::touchCount() > 1 && pinches_) || Input::KeyHeld(Key::Q)) return;
    const auto limits = GetMgr<ConfigMgr>()->gameConfig();
    const auto camera = GetMgr<CameraMgr>()->camMain->transform;
    Vector3 place = camera->position() - Vector3(event.delta / float(Screen::width) * Time::frameTime() * 500);
    place.x = engine::Clamp(place.x, -limits->maxX, limits->maxX);
    place.y = engine::Clamp(place.y, limits->minY, limits->maxY);
    camera->position(place);
}

void BarCreatorUIMgr::OnPointerDown(PointerEvent& event) {
    boardFinger_ = event.Shared();
    if (Time::gameTime() - pointPressed_ < Together) EndGestures();
}

// Two fingers, or the key Q and the mouse.
void BarCreatorUIMgr::ScaleCamera() {
    const auto cameras = GetMgr<CameraMgr>();
    const auto config = GetMgr<ConfigMgr>() ? GetMgr<ConfigMgr>()->gameConfig() : Ref<GameConfig>();
    if (!cameras || !config) return;
    float& fov = cameras->camMain->fieldOfView;
    for (auto& t : Input::touches())
        if (t.phase == TouchPhase::Began) pinches_ = Time::gameTime() - std::exchange(pressed_, Time::gameTime()) < Together;
    if (Input::touchCount() == 2) {
        if (!pinches_) return;
        const Touch one = Input::GetTouch(0), other = Input::GetTouch(1);
        auto either = [&](TouchPhase phase) { return one.phase == phase || other.phase == phase; };
        const float distance = Vector2::Distance(one.position, other.position);
        if (either(TouchPhase::Ended) || either(TouchPhase::Canceled)) return;
        if (either(TouchPhase::Began)) {
            initialDistance = distance;
            initialScale = fov;
        } else if (!Approximately(initialDistance, 0))
            if (const float factor = (distance / initialDistance - 1) * 0.15f + 1; factor != 0)
                fov = engine::Clamp(initialScale / factor, config->camMinOrthoSize, config->camMaxOrthoSize * cameras->camRatio);
    } else if (Input::touchCount() == 0 && Input::KeyDown(Key::Q)) {
        initPos = Input::pointerPosition();
        initialScale = fov;
    } else if (Input::touchCount() == 0 && Input::KeyHeld(Key::Q)) {
        const Vector2 way = Input::pointerPosition() - initPos;
        const float share = way.length() * (way.x > 0 ? -0.5f : 0.5f) / std::sqrt(float(Screen::width) * float(Screen::height));
        fov = engine::Clamp((share + 1) * initialScale, config->camMinOrthoSize, config->camMaxOrthoSize);
    }
}

}
