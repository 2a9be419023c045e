/*
 * Turns button presses into moves of the worm, lets it fall, and draws it. Press asks the guide,
 * then Move checks the target cell, takes a snapshot and either eats, enters the portal or steps;
 * a routine finishes the move with the fall. canInput is off from the start of a move until its
 * routine ends, so moves cannot overlap. The parts leave the grid while their old cells are still
 * known and enter it after they have moved. PressBack stops what is left of a fatal move before it
 * restores the snapshot.
 */
#include "minigames/games/component_games/voskitteron/Worm.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/component_games/voskitteron/CameraMgr.h"
#include "minigames/games/component_games/voskitteron/Pieces.h"
#include "minigames/games/component_games/voskitteron/ProgressMgr.h"
#include "minigames/games/component_games/voskitteron/UIMgr.h"
#include "minigames/games/component_games/voskitteron/WormCopy.h"

DESCRIBE(DezoroRevo::VoSkitteron::Worm, trelm::TrelmMono) {
    FIELDS(wormPartPrefab, partList, skinIndex)
    STATE(isDead, so, canInput)
    VIEWS(head, tail, isDog, gridMgr)
    METHODS(Init, OnGameBegin, CanMove, Move, Drop, SyncGridInfo1, SyncGridInfo2, SyncSpriteRender, SyncHead, SetEye, KillCo)
    METHODS(AddCopyData, AddKeyData)
}

namespace DezoroRevo::VoSkitteron {

static Vector2 PlaceOf(const Ref<WormPart>& part) {
    const Vector3 place = part->transform->position();
    return {place.x, place.y};
}

// ---- its beginning ---------------------------------------------------------------------------------------------------------------

void Worm::ChooseSkin() {
    const auto& skins = GetMgr<WormSkinMgr>()->soList2;
    int index = skinIndex;
    // The level's number is the seed, and the saved random state is put back so that other draws
    // are not affected.
    if (index < 0 || index >= skins.count()) {  // a level always shows the same
        const auto chance = Random::Save();
        Random::Seed(hub()->levelIndex);
        index = Random::Range(0, skins.count());
        Random::Restore(chance);
    }
    so = skins[index];
}

void Worm::Init() {
    // The level calls this on every run; without the guard each press would count once more per
    // run.
    if (std::exchange(inited, true)) return;
    ChooseSkin();
    SyncSpriteRender();
    const auto ui = GetMgr<UIMgr>();
    for (auto& dir : Directions)
        ui->ButtonOf(dir)->onClick.Add([self = Ref(this), dir] {
            if (self) self->Press(dir);
        });
    ui->back->onClick.Add({this, &Worm::PressBack});
}

void Worm::OnGameBegin() {
    // Routines of the last run would otherwise go on moving this one.
    KillCo();
    GetMgr<CameraMgr>()->SetTarget(head()->hitWallAnim->transform);
    Appear();
    canInput = true;
}

void Worm::Appear() {
    // EnterPort may have hidden some parts.
    for (auto& part : partList) part->render->enabled(true);
    GetMgr<CameraMgr>()->CamAnim();
    GetMgr<BgMgr>()->BgAnim();
}

void Worm::Update() {
    const auto progress = GetMgr<ProgressMgr>();
    // Asked each frame because the head changes: eating puts a new part in front.
    if (progress && progress->inPlay() && head()) GetMgr<CameraMgr>()->SetTarget(head()->hitWallAnim->transform);
}

// ---- the buttons -----------------------------------------------------------------------------------------------------------------

void Worm::Press(Vector2Int dir) {
    const auto ui = GetMgr<UIMgr>();
    // The guide moves on here even if the move is then refused or canInput is off.
    if (!ui->NotHighlight(dir, false)) return;
    ui->ButtonOf(dir)->GetComponent<Animator>()->SetTrigger("Pressed");
    if (GetMgr<ProgressMgr>()->inPlay() && canInput) Move(dir);
}

void Worm::PressBack() {
    const auto ui = GetMgr<UIMgr>();
    if (!ui->NotHighlight({}, true)) return;
    ui->back->GetComponent<Animator>()->SetTrigger("Pressed");
    const auto progress = GetMgr<ProgressMgr>();
    const bool dead = progress->state() == "fail" || progress->state() == "transition";
    // Alive, it must wait until the current move is finished; dead, it may go back at once.
    if (!dead && !(progress->inPlay() && canInput)) return;
    if (dead) {
        progress->KillEndCo();
        progress->Fire("tBack");
        // Has to precede KillCo, which empties winCo. The parts already hidden in the portal are
        // shown again.
        if (winCo) Appear();  // a loss was forced while it slid into the portal
        KillCo();             // the rest of the move that was its death
        // The routine that would have opened input has just been stopped.
        canInput = true;
    }
    gridMgr()->RevertSnapshot();
    SyncSpriteRender();
}

// ---- moves -----------------------------------------------------------------------------------------------------------------------

// Upwards it needs a bend to push off from.
bool Worm::CanMove(Vector2Int dir, Ref<GridMono>& other) const {
    const Vector2Int target = head()->gridIndex() + dir;
    if (gridMgr()->TryGet(target, other)) {
        if (auto box = As<Box>(other)) return box->CanMove(dir);
        return As<Food>(other) || As<Dici>(other) || As<Chilun>(other) || As<WinPort>(other);
    }
    bool column = true;  // the head on top
    for (int i = 1; i < partList.count(); ++i) column &= partList[i]->gridIndex() + Up == partList[i - 1]->gridIndex();
    return dir != Up || !column;
}

void Worm::Move(Vector2Int dir) {
    canInput = false;
    gridMgr()->UpdateDici();
    Ref<GridMono> other;
    if (!CanMove(dir, other)) {
        // No snapshot has been taken yet, so a refused move costs no step when going back.
        head()->HeadPlayCannotMoveAnim(dir);
        PlayOneOf("Mining", 1, 3);
        canInput = true;
        return;
    }
    // Before anything changes, pushed box included, so that one press on back undoes one whole
    // move.
    gridMgr()->TakeSnapshot();
    if (auto food = As<Food>(other)) {
        Eat(head()->gridIndex(), food);
        SyncSpriteRender();
        KillCo();
        inputCo = StartRoutine(AfterEating());
        return;
    }
    if (As<WinPort>(other)) {
        // Input stays off: a new run or PressBack opens it again.
        winCo = StartRoutine(EnterPort(dir));
        return;
    }
    // The box goes first, to free the cell for the head.
    if (auto box = As<Box>(other)) box->Move(dir);
    // All parts leave before any enters, because each takes a cell that another has just held.
    SyncGridInfo1();
    Step(dir, 0, 0.03f);
    SyncGridInfo2();
    SyncSpriteRender();
    KillCo();
    inputCo = StartRoutine(AfterMove());
    PlaySound("default_ui_click");
}

// Each part goes where the one before it was.
void Worm::Step(Vector2Int dir, float delay, float headDelay) {
    // From the tail forward, so that each part reads the place ahead of it before that one moves
    // on.
    for (int i = partList.count() - 1; i > 0; --i)
        if (partList[i]->object->activeSelf()) partList[i]->RenderMoveTo(PlaceOf(partList[i - 1]), delay, 0.1f);
    head()->RenderMoveTo(PlaceOf(head()) + dir, headDelay, 0.1f);
}

// The worm grows at the front: a new part starts in the old head's cell, becomes partList[0] and
// glides onto the food, while the others stay. Three parts become four, the old head being the
// second.
void Worm::Eat(Vector2Int headIndex, Ref<Food> food) {
    const Vector2Int target = food->gridIndex();
    // Frees the cell, which the new part takes below.
    gridMgr()->Remove(target);
    head()->hasingFood = false;
    const auto part = Instantiate(wormPartPrefab, transform);
    part->snapshotList.clear();
    part->gridIndex(headIndex);
    partList.Insert(0, part);
    gridMgr()->TryAdd(target, part);
    // Hidden and not destroyed, so it is still there if the move is taken back.
    food->object->SetActive(false);
    part->RenderMoveTo(target, 0, 0.1f);
    auto& all = gridMgr()->allList;
    if (!all.Contains(part)) all.Add(part);
    PlayPreset(*this, HapticType::SoftImpact);
    PlayOneOf(isDog() ? "Dog bark" : "Cat meow", 3, 5);
    if (auto effects = GetMgr<VfxMgr>()) effects->PlayVfxForAWhile("EF_fimbarot_chirousuixie", 1.5f, food->transform->position());
    // ShowHead waits a frame, so this face outlasts the SyncSpriteRender that Move calls right
    // after Eat.
    SyncHead(so->eat);
    SetEye(false);
}

Routine Worm::AfterMove() {
    PlayPreset(*this, HapticType::LightImpact);
    // Lets the step's glide of 0.1 s run before the fall begins.
    co_await Seconds(0.1f);
    co_await Drop2();
    // After the worm has fallen, since its new place decides what the boxes rest on.
    gridMgr()->SyncBox();
    gridMgr()->UpdateDici();
    co_await Seconds(0.05f);
    canInput = true;
    inputCo = nullptr;
}

Routine Worm::AfterEating() {
    co_await Seconds(0.15f);
    LogInfo("worm drop");
    co_await Drop2();
    gridMgr()->UpdateDici();
    co_await Seconds(0.01f);
    canInput = true;
    inputCo = nullptr;
}

// It slides through, and vanishes part by part.
Routine Worm::EnterPort(Vector2Int dir) {
    GetMgr<CameraMgr>()->CamAnim2();
    GetMgr<BgMgr>()->BgAnim2();
    SyncGridInfo1();
    // The loop below runs over this copy, whatever becomes of partList during its waits.
    const auto temp = partList;
    Step(dir, 0.05f, 0.03f);
    SyncSpriteRender();
    // The win is reported before the slide is over. With four parts the slide lasts 0.6 + 4 * 0.05
    // = 0.8 s, within the default winDelay of 1.5 s.
    GetMgr<ProgressMgr>()->FireWinRun();
    if (const auto guide = GetMgr<TrelmLevelMgr>()->curLevel->wormCopy) guide->StopAnim();
    SyncHead(so->win);
    SetEye(false);
    co_await Seconds(0.6f);
    head()->StopAnim();
    SetEye(false);
    // Every pass moves the whole worm one cell and hides one part, head first. winCo stays set
    // afterwards, which tells PressBack that parts are hidden.
    for (auto& part : temp) {
        Step(dir, 0.04f, 0.03f);
        SyncSpriteRender();
        PlayPreset(*this, HapticType::SoftImpact);
        head()->StopAnim();
        co_await Seconds(0.05f);
        part->render->enabled(false);
    }
}

// ---- falling ---------------------------------------------------------------------------------------------------------------------

// All parts as one, until the first one lands.
Routine Worm::Drop2() {
    // The shortest free fall among the parts counts. With a wall 3 cells below one part and 2
    // below another, maxDis goes to 2 and then 1. Worm parts and spikes do not stop the fall.
    int maxDis = Bottomless;
    for (auto& part : partList)
        for (int depth = 1; depth <= maxDis; ++depth) {
            Ref<GridMono> below;
            gridMgr()->TryGet(part->gridIndex() + Down * depth, below);
            if (below && !As<WormPart>(below) && !As<Dici>(below) && !As<Chilun>(below)) maxDis = depth - 1;
        }
    // A second pass, because the final distance must be known: spikes deeper than the landing do
    // no harm.
    bool hit = false;
    for (auto& part : partList)
        for (int depth = 1; depth <= maxDis; ++depth) {
            Ref<GridMono> below;
            gridMgr()->TryGet(part->gridIndex() + Down * depth, below);
            hit |= As<Dici>(below) || As<Chilun>(below);
        }
    // Something already holds it up; there is nothing to move.
    if (maxDis < 1) {
        co_await NextFrame();
        co_return;
    }
    SyncGridInfo1();
    for (auto& part : partList) part->RenderMoveTo(PlaceOf(part) + Down * maxDis, Ease::InFlash, 0, float(maxDis) * FallSeconds);
    if (!hit) SyncGridInfo2();  // at once: a box may fall meanwhile
    // Nothing lay below any part: it falls out of the level.
    if (maxDis == Bottomless) {
        Die();
        PlaySound("Zipper_02");
    } else {
        PlayPreset(*this, HapticType::MediumImpact);
        PlayOneOf("Body Drop", 1, 5);
    }
    co_await Seconds(0.05f);
    // Spikes kill a moment after the fall has begun, and the worm stays out of the grid until
    // then.
    if (hit) Die();
    co_await Seconds(0.05f);
    if (hit) SyncGridInfo2();
    SyncSpriteRender();
}

// One part on a wall, food or the portal holds up the whole worm. Otherwise DropOne lowers it by
// one cell and calls this again, until it is held.
bool Worm::Drop() {
    for (auto& part : partList) {
        Ref<GridMono> below;
        gridMgr()->TryGet(part->gridIndex() + Down, below);
        if (As<Wall>(below) || As<Food>(below) || As<WinPort>(below)) {
            canInput = true;
            return false;
        }
    }
    StartRoutine(DropOne());
    return true;
}

Routine Worm::DropOne() {
    KillCo();
    canInput = false;
    SyncGridInfo1();
    for (auto& part : partList) part->RenderMoveTo(PlaceOf(part) + Down, Ease::Linear, 0, FallSeconds);
    SyncGridInfo2();
    SyncSpriteRender();
    co_await Seconds(FallSeconds);
    Drop();
    gridMgr()->SyncBox();
}

void Worm::Die() {
    GetMgr<ProgressMgr>()->FireFailRun();
    // FireFailRun has set isDead by now, so a redraw in between shows the losing face too.
    SyncHead(so->lose);
    SetEye(false);
}

void Worm::KillCo() {
    StopRoutine(std::exchange(inputCo, nullptr));
    StopRoutine(std::exchange(winCo, nullptr));
}

// ---- the grid and its looks ------------------------------------------------------------------------------------------------------

void Worm::SyncGridInfo1() {
    // Uses the present gridIndex, so it must run before the parts move.
    for (auto& part : partList) gridMgr()->Remove(part->gridIndex());
}
void Worm::SyncGridInfo2() {
    for (auto& part : List(partList)) gridMgr()->TryAdd(part->gridIndex(), part);
}

// Works out all parts' neighbours first, then draws: the seed for a part is made from the one
// before it. A lone part is a Head, not a Tail.
void Worm::SyncSpriteRender() {
    const int count = partList.count();
    for (int i = 0; i < count; ++i)
        partList[i]->UpdateState(i > 0 ? partList[i - 1] : nullptr, i + 1 < count ? partList[i + 1] : nullptr,
                                 i == 0           ? EWormPart::Head
                                 : i == count - 1 ? EWormPart::Tail
                                                  : EWormPart::Body);
    const auto chance = Random::Save();
    for (int i = 0; i < count; ++i) {
        WormPart& part = *partList[i];
        // Left and Up, for instance, give 1 + 100 * 4 = 401. The head takes its picture unseeded.
        if (i > 0) Random::Seed(int(partList[i - 1]->eNear1) + 100 * int(partList[i - 1]->eNear2));  // the same shape keeps its pictures
        if (auto look = so->GetRandomByType(part.eType, part.eNear1, part.eNear2)) part.UpdateRender(*look);
        // The head lies on top: with four parts the orders run 9, 8, 7, 6.
        part.render->sortingOrder = count + 5 - i;
        part.UpdateAnims(so->animController, so->mouthController);
        if (i > 0) part.StopAnim();
    }
    Random::Restore(chance);
    head()->HeadPlayMouthAnim();
    // Undoes a passing face such as the eating one; those set through SyncHead come a frame later
    // and so win.
    head()->render->sprite = isDead ? so->lose : so->face;
    if (!isDead) head()->SetEye(true);
}

Routine Worm::ShowHead(Ref<Sprite> sprite) {
    co_await NextFrame();
    // isDead is read after the wait, so a death within that frame still shows the losing face.
    head()->render->sprite = isDead ? so->lose : sprite;
}
Routine Worm::ShowEye(bool isOn) {
    co_await NextFrame();
    head()->SetEye(isOn);
}

}
