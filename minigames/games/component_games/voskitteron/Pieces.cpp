/*
 * Draws the outlines of walls and boxes, and lets boxes be pushed, fall and return to a snapshot.
 * A push asks CanMove first, then Move shifts the row and starts Drop, which waits for the push to
 * end before the box sinks. Drop2 is the other way into a fall, and takes the whole stack along.
 * In both, Sink changes position and map at once, while the picture glides behind and Fall waits
 * for it. isDroping marks a box as busy meanwhile, and lost_ one that has no cell any more.
 */
#include "minigames/games/component_games/voskitteron/Pieces.h"

DESCRIBE(DezoroRevo::VoSkitteron::Wall, DezoroRevo::VoSkitteron::FixedPiece) {
    FIELDS(lineRendererPrefab)
    STATE(nearbyStateArr)
    METHODS(UpdateNearbyState, DrawLine)
}
DESCRIBE(DezoroRevo::VoSkitteron::Dici, DezoroRevo::VoSkitteron::FixedPiece) {}
DESCRIBE(DezoroRevo::VoSkitteron::Chilun, DezoroRevo::VoSkitteron::FixedPiece) {}
DESCRIBE(DezoroRevo::VoSkitteron::WinPort, DezoroRevo::VoSkitteron::FixedPiece) {}
DESCRIBE(DezoroRevo::VoSkitteron::Food, DezoroRevo::VoSkitteron::GridMono) {
    FIELDS(SpriteRenderer, yugan, rou)
    METHODS(SyncSprite)
}
DESCRIBE(DezoroRevo::VoSkitteron::Box, DezoroRevo::VoSkitteron::GridMono) {
    FIELDS(render, lineRendererPrefab)
    STATE(renderParent, isDroping)
    METHODS(CanMove, Move, Drop2, DropTo2, RenderMoveTo, KillCo, DrawLine)
    METHOD(RenderMoveTo, [](engine::Ref<Self> self, engine::Vector2 pos, float delay, float duration) {
        self->RenderMoveTo(pos, engine::DefaultEase, delay, duration);
    })
}

namespace DezoroRevo::VoSkitteron {

// ---- outlines --------------------------------------------------------------------------------------------------------------------

// A line below `parent`, `at` so far from it. The original may be a template or another line.
static Ref<LineRenderer> Line(Ref<LineRenderer> original, Ref<Transform> parent, Vector3 at, Vector3 from, Vector3 to, float width) {
    auto line = Instantiate(original, parent);
    line->object->SetActive(true);
    line->transform->localPosition(at);
    // The points count from the parent, so the line moves along with it.
    line->useWorldSpace = false;
    line->startWidth = line->endWidth = width;
    line->positions = {from, to};
    return line;
}

// Of each side, in the order of Directions, and the corner between it and the next.
constexpr struct {
    Vector3 from, to, corner;
} Sides[] = {
    {{0, 0, 0}, {1, 0, 0}, {-0.01f, 0, 0}},
    {{0, 0, 0}, {0, 1, 0}, {-0.01f, 1, 0}},
    {{0, 1, 0}, {1, 1, 0}, {1.01f, 1, 0}},
    {{1, 1, 0}, {1, 0, 0}, {1.01f, 0, 0}},
};

void Wall::UpdateNearbyState() {
    nearbyStateArr.clear();
    for (auto& side : Directions) {
        Ref<GridMono> neighbour;
        gridMgr()->TryGet(gridIndex() + side, neighbour);
        // Anything but a wall leaves the side open, a box as well as an empty cell.
        nearbyStateArr.Add(!As<Wall>(neighbour));
    }
}

void Wall::DrawLine() {
    constexpr float Front = -3.01f, Back = 7.01f, Width = 0.04f;
    // Without a prefab it returns before the mark is set.
    if (!lineRendererPrefab || std::exchange(outlined_, true)) return;
    for (int i = 0; i < 4; ++i) {
        if (!nearbyStateArr[i]) continue;
        const auto& [from, to, corner] = Sides[i];
        // Sides run from 0 to 1 and the wall's place is its middle, hence the shift by about half
        // a cell.
        Line(lineRendererPrefab, transform, {-0.5f, -0.48f, Front}, from, to, Width);
        Line(lineRendererPrefab, transform, {-0.52f, -0.48f, Back}, from, to, Width);
        // The edge from front to back is drawn only where two open sides meet. With a wall on the
        // right alone, down, left and up are open: two lines for each, and edges at the two left
        // corners, eight lines in all.
        if (!nearbyStateArr[(i + 1) % 4]) continue;
        Line(lineRendererPrefab, transform, {-0.52f, -0.48f, 0}, corner + Vector3(0, 0, Front - 0.05f), corner + Vector3(0, 0.001f, Back),
             Width);
    }
}

// Only what shows from above and from the left.
void Box::DrawLine() {
    constexpr float Front = -1.01f, Back = 4.01f, Width = 0.05f;
    if (!lineRendererPrefab || std::exchange(outlined_, true)) return;
    for (int i = 0; i < 4; ++i) {
        const auto& [from, to, corner] = Sides[i];
        const bool behind = i == 1 || i == 2;
        // Hangs on the gliding picture and not on the box, which jumps to its new cell at once.
        Line(lineRendererPrefab, renderParent, {behind ? -0.52f : -0.5f, -0.68f, behind ? Back : Front}, from, to, Width);
        if (i % 2) continue;
        Line(lineRendererPrefab, renderParent, {-0.52f, -0.68f, 0}, corner + Vector3(0, 0, Front - 0.05f),
             corner + Vector3(0, 0.001f, Back), Width);
    }
}

// ---- boxes -----------------------------------------------------------------------------------------------------------------------

bool Box::CanMove(Vector2Int dir) const {
    Ref<GridMono> next;
    if (!gridMgr()->TryGet(gridIndex() + dir, next)) return true;
    const auto box = As<Box>(next);
    // In a row the last box decides: it needs an empty cell ahead. Spikes count as taken here, so
    // a box cannot be pushed sideways onto them.
    return box && box->CanMove(dir);
}

// Does not check the way itself: call it only after CanMove said yes, since the forced TryAdd
// overwrites whatever is there.
void Box::Move(Vector2Int dir) {
    const Vector2Int target = gridIndex() + dir;
    Ref<GridMono> next;
    gridMgr()->TryGet(target, next);
    // The box ahead goes first. Later, its Remove would erase the entry that this one has just
    // made.
    if (auto box = As<Box>(next)) box->Move(dir);
    gridMgr()->Remove(gridIndex());
    RenderMoveTo(target, DefaultEase, 0, 0.1f);
    gridMgr()->TryAdd(target, this, true);
    if (!isDroping) co2 = StartRoutine(Drop());
}

int Box::FreeDepth() const {
    for (int depth = 1; depth <= Bottomless; ++depth) {
        Ref<GridMono> below;
        // Spikes are passed over as if free, so a box sinks onto them. With a wall three cells
        // below and nothing between, the result is 2; with support right below it is 0.
        if (gridMgr()->TryGet(gridIndex() + Down * depth, below) && !As<Dici>(below)) return below ? depth - 1 : Bottomless;
    }
    return Bottomless;
}

// It fills its new cell at once: whoever moves while it falls must find it there.
void Box::Sink(int depth) {
    // Has to come before the move, because gridIndex follows the position and then names the new
    // cell.
    gridMgr()->Remove(gridIndex());
    RenderMoveTo(gridIndex() + Down * depth, Ease::InFlash, 0, float(depth) * FallSeconds);
    lost_ = depth == Bottomless;
    if (!lost_) gridMgr()->TryAdd(gridIndex(), this);
}

Routine Box::Drop() {
    isDroping = true;
    // As long as the push takes, so the picture arrives sideways before it falls.
    co_await Seconds(0.1f);
    if (const int depth = FreeDepth()) {
        Sink(depth);
        co_await Fall(depth, true);
    }
    isDroping = false;
    gridMgr()->UpdateDici();
}

void Box::Drop2() {
    // A lost box holds no cell and must not sink any further.
    if (isDroping || lost_) return;
    if (const int depth = FreeDepth()) DropTo2(this, depth);
    gridMgr()->UpdateDici();
}

void Box::DropTo2(Ref<Box> part, int offset) {
    LogInfo("DropTo2");
    List<Ref<Box>> stack;
    // The stack is gathered before anything sinks, as the cells change with that. It ends at the
    // first cell above without a box.
    for (Ref<GridMono> next = part; As<Box>(next); gridMgr()->TryGet(stack.Last()->gridIndex() + Up, next)) stack.Add(As<Box>(next));
    for (auto& box : stack) {
        LogInfo("DropTo 2");
        // From the bottom up, so each box finds its new cell vacated: with a depth of 1, row 3
        // goes to 2, then row 4 to 3.
        box->Sink(offset);
        StopRoutine(box->co2);  // it may have landed on a box that falls too
        if (box->object->active()) box->co2 = box->StartRoutine(box->Fall(offset, box == part));
    }
}

Routine Box::Fall(int depth, bool heard) {
    isDroping = true;
    // A little longer than the glide: three cells take 0.15 seconds, and this waits 0.2.
    co_await Seconds(float(depth) * FallSeconds + 0.05f);
    isDroping = false;
    // Only the drawing is switched off; the object stays, so that Restore can bring the box back.
    if (lost_) render->enabled(false);
    else if (heard) {
        PlayPreset(*this, HapticType::MediumImpact);
        PlayOneOf("Body Drop", 1, 5);
    }
}

void Box::KillCo() {
    StopRoutine(co2);
    glide_.Stop();
    // The stopped routine can no longer clear this, and SettleBoxes would wait for it forever.
    isDroping = false;
}

void Box::Restore(const Snapshot& snapshot) {
    // Comes first, or a fall still running would go on after the box is back in its old place.
    KillCo();
    lost_ = !snapshot.isActive;
    render->enabled(snapshot.isActive);
    RenderMoveTo(snapshot.gridIndex, DefaultEase, 0, 0.05f);
}

void Box::Vanish() {
    KillCo();
    GridMono::Vanish();
}

}
