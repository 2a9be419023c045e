/*
 * Keeps the map from cells to pieces, and undoes moves by letting each piece go back to a snapshot
 * of itself. Init collects the level's pieces, enters them in the map, has the outlines drawn and
 * then lets loose boxes fall. A piece's own position is the truth and the map only mirrors it, so
 * whoever moves a piece must also update its entry. After snapshots are restored the map is
 * rebuilt from the positions. TakeSnapshot belongs before the move it is meant to undo.
 */
#include "minigames/games/component_games/voskitteron/GridMgr.h"
#include "minigames/games/component_games/voskitteron/Pieces.h"
#include "minigames/games/component_games/voskitteron/ProgressMgr.h"
#include "minigames/games/component_games/voskitteron/UIMgr.h"
#include "minigames/games/component_games/voskitteron/Worm.h"

DESCRIBE(DezoroRevo::VoSkitteron::Snapshot) { FIELDS(index, isActive, gridIndex) }
DESCRIBE(DezoroRevo::VoSkitteron::GridMono, trelm::TrelmMono) {
    STATE(snapshotList)
    VIEWS(gridIndex, gridMgr)
    GETTER(GridMgr, [] { return DezoroRevo::VoSkitteron::TrelmGame::GetMgr<DezoroRevo::VoSkitteron::GridMgr>(); })
    METHODS(TakeSnapshot, RevertSnapshot, RevertSnapshotToIndex0)
}
DESCRIBE(DezoroRevo::VoSkitteron::FixedPiece, DezoroRevo::VoSkitteron::GridMono) {}
DESCRIBE(DezoroRevo::VoSkitteron::GridMgr, trelm::TrelmMonoSingleton) {
    CONSTANTS(gridSize)
    STATE(snapshotIndex, allList, diciList)
    METHODS(Init, TryAdd, Remove, TryGet, UpdateDici, TakeSnapshot, RevertSnapshot, RevertSnapshotToIndex0, SyncBox)
}

namespace DezoroRevo::VoSkitteron {

// ---- gliding ---------------------------------------------------------------------------------------------------------------------

void Glide::To(TrelmMono& piece, Ref<Transform> picture, Vector2 place, Ease ease, float delay, float duration) {
    // A picture that hangs below the piece is carried along when the piece moves, so its old place
    // is noted here and put back before the glide.
    const Vector3 before = picture->position();
    piece.transform->position({place.x, place.y, 0});
    // An inactive piece gets no glide; its picture is not put back either.
    if (!piece.object->active()) return;
    picture->position(before);
    co = piece.StartRoutine(Follow(picture, piece.transform, ease, delay, duration));
}

Routine Glide::Follow(Ref<Transform> picture, Ref<Transform> piece, Ease ease, float delay, float duration) {
    co_await Seconds(delay);
    moveTween.Kill();  // a long fall would drag the picture back to where that ended
    // The goal is read after the delay, so the picture heads for where the piece is by then.
    moveTween = Tweens::MoveTo(picture, piece->position(), duration).SetEase(ease);
}

void Glide::Stop() const {
    StopRoutine(co);
    moveTween.Kill();
}

// ---- a piece ---------------------------------------------------------------------------------------------------------------------

Vector2Int GridMono::gridIndex() const {
    const Vector3 place = transform->position();
    return {RoundToInt(place.x), RoundToInt(place.y)};
}
void GridMono::gridIndex(Vector2Int cell) { transform->position({float(cell.x), float(cell.y), transform->position().z}); }

void GridMono::SyncName() {
    const auto [x, y] = gridIndex();
    name(Format("{}-({}, {})", ShortName(type()), x, y));
}

void GridMono::RevertSnapshot() {
    // No snapshot left means that the piece did not exist yet before the move.
    if (snapshotList.empty()) Vanish();
    else Restore(snapshotList.Take(snapshotList.count() - 1));
    SyncName();
}

void GridMono::RevertSnapshotToIndex0() {
    // Only a piece that was there before the first move has a snapshot with index 1. One made
    // during move 3 is first recorded with index 4, so it goes.
    if (!snapshotList.empty() && snapshotList[0].index == 1) Restore(snapshotList[0]);
    else Vanish();
    snapshotList.clear();
    SyncName();
}

void GridMono::Restore(const Snapshot& snapshot) {
    gridIndex(snapshot.gridIndex);
    object->SetActive(snapshot.isActive);
}

void GridMono::Vanish() {
    LogInfo("RevertSnapshot GameObject.Destroy : " + name());
    Destroy(object);
    gridMgr()->allList.Remove(this);
}

// ---- the grid --------------------------------------------------------------------------------------------------------------------

Ref<Worm> GridMgr::worm() const { return GetMgr<TrelmLevelMgr>()->curLevel->GetComponentInChildren<Worm>(true); }

void GridMgr::Init() {
    gridMonoDict.clear();
    allList = GetMgr<TrelmLevelMgr>()->curLevel->GetComponentsInChildren<GridMono>();
    std::erase_if(allList, [](auto& mono) { return mono->dying(); });
    diciList.clear();
    for (auto& mono : allList) {
        if (auto spikes = As<Dici>(mono)) diciList.Add(spikes);
        if (mono->Shown()) TryAdd(mono->gridIndex(), mono);
    }
    // A second pass, because a wall looks up its neighbours in the map, which must be complete by
    // then. DrawLine in turn needs what UpdateNearbyState found.
    for (auto& mono : allList) {
        if (auto wall = As<Wall>(mono)) {
            wall->UpdateNearbyState();
            wall->DrawLine();
        } else if (auto box = As<Box>(mono)) box->DrawLine();
    }
    SyncBox();
}

static bool IsHazard(const Ref<GridMono>& mono) { return As<Dici>(mono) || As<Chilun>(mono); }

bool GridMgr::TryAdd(Vector2Int cell, Ref<GridMono> mono, bool force) {
    const auto [entry, isFree] = gridMonoDict.emplace(cell, mono);
    // Without force, a taken cell is refused unless a hazard holds it and the newcomer is none. A
    // box may thus take the cell of spikes, while spikes cannot take that of a box, so the order
    // in which Init adds them does not matter.
    if (!isFree && !force && (!IsHazard(entry->second) || IsHazard(mono))) return false;
    entry->second = mono;
    // What is left for the second branch is a piece that has just replaced a hazard. Forced
    // entries skip it, so they kill nobody.
    if (isFree || force) mono->SyncName();
    else if (As<WormPart>(mono)) {
        worm()->Die();
        PlayOneOf("Dagger woosh", 7, 10);
    }
    return true;
}

bool GridMgr::TryGet(Vector2Int cell, Ref<GridMono>& mono) const {
    const auto entry = gridMonoDict.find(cell);
    // A miss also clears the caller's reference, so that loops can test it without looking at the
    // result.
    mono = entry == gridMonoDict.end() ? nullptr : entry->second;
    return entry != gridMonoDict.end();
}

// A piece that leaves erases the whole entry, also where spikes lie beneath it. TryAdd without
// force puts them back only where the cell is free.
void GridMgr::UpdateDici() {
    for (auto& spikes : diciList)
        if (spikes->object->activeSelf()) TryAdd(spikes->gridIndex(), spikes);
}

List<Ref<Box>> GridMgr::Boxes() const {
    List<Ref<Box>> boxes;
    for (auto& mono : allList)
        if (auto box = As<Box>(mono)) boxes.Add(box);
    return boxes;
}

Routine GridMgr::SettleBoxes() {
    auto falls = [](auto& mono) {
        const auto box = As<Box>(mono);
        return box && box->isDroping;
    };
    while (std::ranges::any_of(allList, falls)) co_await NextFrame();
    // Drop2 may already set the boxes above in motion; it checks for that itself when their turn
    // comes.
    for (auto& box : Boxes()) box->Drop2();
}

// ---- taking back -----------------------------------------------------------------------------------------------------------------

void GridMgr::TakeSnapshot() {
    ++snapshotIndex;
    for (auto& mono : allList) mono->TakeSnapshot(snapshotIndex);
}

void GridMgr::RevertSnapshot() {
    if (snapshotIndex > 0) {
        --snapshotIndex;
        worm()->isDead = false;
        for (int i = 0; i < allList.count(); ++i) allList[i]->RevertSnapshot();  // only the last one may leave the list
    }
    Rebuild();
    ToldOfRevert();
}

void GridMgr::RevertSnapshotToIndex0() {
    if (snapshotIndex > 0) {
        snapshotIndex = 0;
        worm()->isDead = false;
        // Walks over a copy, since any number of pieces may vanish from allList on the way.
        for (auto& mono : List(allList)) mono->RevertSnapshotToIndex0();
        ToldOfRevert();
        GetMgr<UIMgr>()->keyListPointer = -1;
    }
    Rebuild();
}

// Nobody dies of it: a worm that followed a box off its spikes stood among them alive.
void GridMgr::Rebuild() {
    gridMonoDict.clear();
    for (auto& mono : allList) {
        if (!mono->Shown()) continue;
        auto& entry = gridMonoDict[mono->gridIndex()];
        // The first piece keeps the cell, but a hazard gives way to anything else, whichever comes
        // first. TryAdd is not used here because it would kill the worm.
        if (!entry || (IsHazard(entry) && !IsHazard(mono))) entry = mono;
    }
}

void GridMgr::ToldOfRevert() const {
    PlayPreset(*this, HapticType::Selection);
    PlaySound("default_ui_click");
}

}
