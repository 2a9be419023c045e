/*
 * Turns taps into moves on the grid and plays out what follows for boards, gears and number tiles.
 * A press that counts leads from OnMouseDown() through OnMouseUp() to OnMouseDownEvent(), where a
 * board asks GameMgr whether it may slide. Update() then moves it until it is off the screen, or
 * until OnTriggerStay2D() stops it at an obstacle or lets a gear swallow it. Each outcome updates
 * the map first and calls CheckGameResult() last, which can let the next tap through. isMove,
 * isCarried and hasLeft decide which events a board still answers to.
 */
#include "minigames/games/block_and_path/pirrosk/Elements.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/ui/pointer.h"
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"
#include "minigames/games/block_and_path/pirrosk/Screen.h"

DESCRIBE(Pirrosk::ElementBase, Pirrosk::MapNode) {
    FIELDS(clickAnim, animObj, guideIndex)
    STATE(isMove)
    METHODS(IsMoving, CheckPos)
}
DESCRIBE(Pirrosk::BoardBehaviour, Pirrosk::ElementBase) {
    FIELDS(dir, arrow, spriteRenderer, skin, block, speed, mGearFx, trail, offValue)
    METHODS(ShowBlockAnim)
}
DESCRIBE(Pirrosk::GearBehaviour, Pirrosk::ElementBase) { FIELDS(_gear, _speed) }
DESCRIBE(Pirrosk::NumberBehaviour, Pirrosk::ElementBase) { FIELDS(_textMesh, dir, _number) }

namespace Pirrosk {

static Ref<GameMgr> Game() { return GameMgr::Instance(); }

// ---- every element ---------------------------------------------------------------------------------------------------------------

bool ElementBase::Answers() const { return Game()->GuideIndex < 0 || Game()->GuideIndex == guideIndex; }

void ElementBase::OnMouseDown() {
    // A press on the UI doesn't count. With a GuideIndex of 0 or more only the element with that
    // guideIndex answers; below 0 each of them does.
    isPressed = !IsPointerOverUI() && Answers();
    if (isPressed) Tweens::ScaleTo(Pressed(), 0.9f, 0.1f);
}
void ElementBase::OnMouseUp() {
    if (!std::exchange(isPressed, false)) return;
    Tweens::ScaleTo(Pressed(), 1, 0.1f);
    ++Game()->CurStep;
    if (Game()->CurGameState == EGameState::Battle) OnMouseDownEvent();
}

void ElementBase::OnSetMap(Vector2Int cell) {
    MapNode::OnSetMap(cell);
    InitData();
}

// Settles the element on the grid after a slide or a turn. The way since its last rest is cut to
// whole cells: 2.97 up becomes 2, so a board that met an obstacle goes back a little. The slack
// keeps rounding errors from costing a cell, as 2.9995 still counts as 3.
void ElementBase::CheckPos() {
    constexpr float slack = 0.001f;
    auto cells = [](float way) { return int(way + std::copysign(slack, way)); };
    const Vector3 way = transform->position() - _lastPos;
    const Vector2Int off{cells(way.x), cells(way.y)};
    _lastPos += Vector3(float(off.x), float(off.y), 0);
    transform->position(_lastPos);
    if (off != Vector2Int()) Game()->UpdateMapIndex(Ref(this), off.x, off.y);
    isCarried = false;
    if (GetProps() == EProps::Gear) isMove = false;
}

void ElementBase::Load(PersistentDataReader& reader, int version) {
    // From any other version nothing is read here, and the subclass takes its own fields from the
    // same place in the data.
    if (version == MapUtils::Version) guideIndex = reader.ReadInt();
}

void ElementBase::PlayUpAnim(float height, float seconds) {
    if (animObj) Tweens::LocalMoveY(animObj->transform, height, seconds);
}
void ElementBase::PlayMoveAnim(Vector3 centre, float seconds) {
    isCarried = true;
    // A gear that is being carried swallows no board until CheckPos() clears this.
    if (GetProps() == EProps::Gear) isMove = true;
    const Vector3 from = transform->position() - centre;
    // A quarter turn clockwise about the centre: an offset of (1, 0), to the right, becomes (0,
    // -1), below it.
    Tweens::MoveTo(transform, centre + Vector3(from.y, -from.x, 0), seconds).OnComplete({this, &ElementBase::CheckPos});
}

static Vector2Int QuarterTurn(Vector2Int v) { return {v.y, -v.x}; }
// With a turntable at (3, 3), an element at (4, 3) goes to (3, 2) here, to (2, 3) after two
// quarters and to (3, 4) after three.
Vector2Int ElementBase::CalNewMapIndex(Ref<MapNode> t) const { return t->mapIndex + QuarterTurn(mapIndex - t->mapIndex); }
Vector2Int ElementBase::CalNewMapIndex1(Ref<MapNode> t) const { return t->mapIndex * 2 - mapIndex; }
Vector2Int ElementBase::CalNewMapIndex2(Ref<MapNode> t) const { return t->mapIndex - QuarterTurn(mapIndex - t->mapIndex); }

// ---- boards: looks ---------------------------------------------------------------------------------------------------------------

void BoardBehaviour::Awake() {
    Dir(dir);
    mGearFx->SetActive(false);
    ClearTrail();
    auto theme = ResBehaviour::Instance;
    if (!theme) return;  // it is being painted
    auto old = spriteRenderer->sprite;
    spriteRenderer->sprite = Sprite::Create(theme->GetRandomTexture(), old->rect, {0.5f, 0.5f}, old->pixelsPerUnit);
    Color c = theme->GetColor();
    trail->startColor({c.r, c.g, c.b, 0.5f});
    trail->endColor({c.r, c.g, c.b, 0});
}

void BoardBehaviour::Dir(Direction v) {
    // Degrees, looked up by the number of the Direction; a change to the order of that enum must
    // be made here too.
    constexpr float turns[] = {0, 180, 90, 270};
    dir = v;
    arrow->transform->localEulerAngles({0, 0, turns[int(dir)]});
    trail->transform->localPosition(Vector2(Step(dir)) * -offValue);
}

void BoardBehaviour::ShowBlockAnim() {
    Tweens::KillTarget(skin->transform);
    block->SetActive(true);
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(skin->transform, 1.1f, 0.1f))
        .Append(Tweens::ScaleTo(skin->transform, 1, 0.1f))
        .SetTarget(skin->transform)
        .OnComplete([marker = block] { marker->SetActive(false); });
}

void BoardBehaviour::PlayFailAnim(int index) {
    KitExtension::StartDelayCall(Ref(this), 0.3f * float(index), [self = Ref(this)] {
        const Color kept = self->spriteRenderer->color;
        auto skin = self->skin->transform;
        self->block->SetActive(false);  // the last slide may have ended at this board
        self->spriteRenderer->color = ResBehaviour::Instance->GetColor();
        Tweens::KillTarget(skin);
        Tweens::Sequence().Append(Tweens::ScaleTo(skin, 1.1f, 0.2f)).Append(Tweens::ScaleTo(skin, 1, 0.2f)).SetTarget(skin).OnComplete([=] {
            self->spriteRenderer->color = kept;
        });
    });
}

void BoardBehaviour::PlayGearEffect(Callback<void()> onComplete) {
    mGearFx->SetActive(true);
    for (auto& particles : mGearFx->GetComponentsInChildren<ParticleSystem>()) {
        particles->Clear();
        particles->Play();
    }
    KitExtension::StartDelayCall(Ref(this), 2, onComplete);
}

void BoardBehaviour::Save(PersistentDataWriter& writer) {
    ElementBase::Save(writer);
    writer.Write(dir);
}
void BoardBehaviour::Load(PersistentDataReader& reader, int version) {
    ElementBase::Load(reader, version);
    Dir(reader.ReadDirection());
}

// ---- boards: the slide -----------------------------------------------------------------------------------------------------------

void BoardBehaviour::OnMouseDownEvent() {
    if (!InPlay()) return;  // a gear has taken it under the finger
    auto game = Game();
    Ref self(this);
    if (auto next = game->CheckBoardCanMove(self)) {
        SoundMgr::Instance->PlayWrongSound();
        return game->BlockBoardCanMove(next);
    }
    // CanTouch() claims the turn as it answers, so it must come last: a tap that starts no slide
    // would otherwise lock out the next.
    if (isMove || !game->CanTouch()) return;
    isMove = true;
    UpdateTrail();
    // With something ahead the board stays on the map until OnTriggerStay2D() ends the slide. With
    // a free way it leaves the map right away, though it still slides on screen.
    if (auto ahead = game->CheckBoardComplete(self)) {
        if (As<ElementBase>(ahead)->GetProps() == EProps::Gear) ClearTrail();
        return;
    }
    SoundMgr::Instance->PlayRemoveBoardSound();
    Leave();
    // The tiles count down before the check: one that turns into a board now keeps the last
    // board's leaving from being a win.
    UpdateNumberElementImmediate();
    game->CheckGameResult();
}

void BoardBehaviour::Leave() {
    hasLeft = true;
    Game()->RemoveNodeImmediate(Ref(this), EProps::Board);
}
void BoardBehaviour::UpdateNumberElementImmediate() {
    if (!std::exchange(counted, true)) Game()->UpdateNumberElement();
}

void BoardBehaviour::Update() {
    if (!isMove) {
        pos = transform->position();
        counted = false;
        return;
    }
    constexpr float longestStep = 0.4f;  // in a slow frame: a longer one could jump past what must stop it
    transform->Translate(Vector2(Step(dir)) * std::min(speed * Time::frameTime(), longestStep), true);
    // A slide that is stopped within its first cell doesn't count down the number tiles.
    if (Vector3::Distance(transform->position(), pos) >= 1) UpdateNumberElementImmediate();
    if (!Game()->IsInScreen(transform->position())) Game()->RemoveNode(Ref(this), EProps::Board);
}

// A board on its way out touches nothing any more, and one that is carried only once it rests.
void BoardBehaviour::OnTriggerStay2D(Ref<Collider2D> other) {
    if (Game()->CurGameState != EGameState::Battle || !InPlay() || isCarried) return;
    auto touched = other->object->GetComponent<ElementBase>();
    if (!touched || !touched->InPlay()) return;
    if (touched->GetProps() != EProps::Gear) {
        // An obstacle matters only to a sliding board, but a gear takes a resting one too, such as
        // a board carried to it.
        if (isMove) Stop(touched);
    } else if (!touched->isMove) Swallow(touched);
}
void BoardBehaviour::OnTriggerExit2D(Ref<Collider2D> other) {
    auto turntable = other ? other->GetComponentInParent<RotateElement>() : nullptr;
    if (turntable && !turntable->isMove) turntable->ExitEvent(object->instanceId(), other->object->instanceId());
}

void BoardBehaviour::Stop(Ref<ElementBase> before) {
    isMove = false;
    SoundMgr::Instance->PlayWrongSound();
    Game()->BlockBoardCanMove(before);
    ClearTrail();
    // The board's cell must be settled before CheckGameResult() looks at which boards can still
    // move.
    CheckPos();
    Game()->CheckGameResult();
}

void BoardBehaviour::Swallow(Ref<ElementBase> gear) {
    isMove = false;
    ClearTrail();
    transform->position(gear->transform->position());
    SoundMgr::Instance->PlayGearSound();
    skin->SetActive(false);
    GetComponent<Collider2D>()->enabled(false);
    UpdateNumberElementImmediate();
    Leave();
    Game()->mapMgr->grids[gear->mapIndex.y][gear->mapIndex.x] = gear;  // a board that was carried there had taken its cell
    PlayGearEffect([] {});
    Game()->CheckGameResult();
}

// ---- number tiles ----------------------------------------------------------------------------------------------------------------

void NumberBehaviour::OnUpdateNumber() {
    // A tile at 1 becomes a board instead of showing 0, so one that starts at 3 does so on the
    // third countdown.
    if (_number < 2) return Game()->BuildBoard(Ref(this));
    --_number;
    Show();
}
void NumberBehaviour::Save(PersistentDataWriter& writer) {
    // The shown text wins over the field; if it is no number, the old value stays.
    _number = ToInteger(_textMesh->text).value_or(_number);
    ElementBase::Save(writer);
    writer.Write(_number);
    writer.Write(dir);
}
void NumberBehaviour::Load(PersistentDataReader& reader, int version) {
    ElementBase::Load(reader, version);
    _number = reader.ReadInt();
    dir = reader.ReadDirection();
    Show();
}

}
