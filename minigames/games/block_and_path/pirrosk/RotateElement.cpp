/*
 * Turns what a turntable holds by a quarter, clockwise. Contacts before the first tap fill _map,
 * keyed by the object's instance id; an element leaves it when it is lost or another turntable
 * takes it. A tap that passes the checks starts three animations, each begun by the end of the one
 * before: up, round and down. isMove stays set throughout and keeps out further taps. CanMove
 * judges the next turn, while IsOver judges whether turning can still help.
 */
#include "engine/animation/tween.h"
#include "minigames/games/block_and_path/pirrosk/Elements.h"
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"
#include "minigames/games/block_and_path/pirrosk/Screen.h"

DESCRIBE(Pirrosk::RotateElement, Pirrosk::ElementBase) {
    FIELDS(upObj, rotateObj, oldY, newY, time, mShowArr, mGameArr)
    METHODS(CanMove, IsOver, ExitEvent, InitShow)
}

namespace Pirrosk {

void RotateElement::Awake() {
    upObj->transform->localPosition({0, oldY, 0});
    InitShow();
}
void RotateElement::InitShow() {
    for (int i = 0; i < mShowArr.count(); ++i) mGameArr[i]->SetActive(mShowArr[i] == 1);
}
void RotateElement::Save(PersistentDataWriter& writer) {
    ElementBase::Save(writer);
    for (int shown : mShowArr) writer.Write(shown);
}
void RotateElement::Load(PersistentDataReader& reader, int version) {
    ElementBase::Load(reader, version);
    // The template fixes the number of arms, and so how many numbers are taken from the map.
    for (int& shown : mShowArr) shown = reader.ReadInt();
    InitShow();
}

// ---- what it carries -------------------------------------------------------------------------------------------------------------

void RotateElement::OnTriggerStay2D(Ref<Collider2D> other) {
    // Once play has begun, a board that slides past must not be picked up. Until then the contact
    // repeats, and emplace ignores an element that is already held.
    if (GameMgr::Instance()->CurStep || isMove) return;
    if (auto element = other->object->GetComponent<ElementBase>()) _map.emplace(other->object->instanceId(), element);
}
void RotateElement::ExitEvent(int objId, int id) {
    // An element that isn't held costs no arm.
    if (!_map.erase(objId)) return;
    for (int i = 0; i < mShowArr.count(); ++i)
        if (mGameArr[i]->instanceId() == id) mShowArr[i] = 0;
    InitShow();
}

void RotateElement::Detach(int objId, const ElementBase& element) {
    const Vector3 towards = Vector2(element.mapIndex - mapIndex);
    // Finds the arm by where it is now, since turning moves it. For an element one cell above,
    // towards is (0, 1): an arm 0.5 above the centre gives 0.5, one to the side gives 0. The 0.1
    // leaves room for rounding.
    for (auto& arm : mGameArr)
        if (Vector3::Dot(arm->transform->position() - transform->position(), towards) > 0.1f) ExitEvent(objId, arm->instanceId());
    // Lets go even when no arm pointed to the element.
    _map.erase(objId);
}

// Boards that a gear has swallowed or that flew off in the middle of a turn, and tiles that have turned into boards.
void RotateElement::DropLost() {
    // Runs over a copy, because Detach erases from _map.
    for (auto& [objId, element] : std::map(_map))
        if (!element || !element->InPlay()) Detach(objId, *element);
}

// ---- a turn ----------------------------------------------------------------------------------------------------------------------

void RotateElement::OnMouseDownEvent() {
    if (isMove) return;
    // Lost elements go first, or they would still count as cargo below.
    DropLost();
    if (_map.empty()) return;
    if (!CanMove()) return SoundMgr::Instance->PlayWrongSound();
    // Comes last because it starts an action; a refused turn must not leave one under way.
    if (!GameMgr::Instance()->CanTouch()) return;
    isMove = true;
    SoundMgr::Instance->PlayRotateSound();
    PlayAnimStep1();
}

void RotateElement::Carry(std::function<void(ElementBase&)> f) {
    for (auto& [objId, element] : _map)
        if (element && element->InPlay()) f(*element);
}
void RotateElement::PlayAnimStep1() {
    Tweens::LocalMoveY(upObj->transform, newY, time).OnComplete({this, &RotateElement::PlayAnimStep2});
    // The cargo gets the same height and time as the table, so that they rise together.
    Carry([this](auto& e) { e.PlayUpAnim(newY, time); });
}
void RotateElement::PlayAnimStep2() {
    auto turning = rotateObj->transform;
    Tweens::LocalRotateTo(turning, turning->localEulerAngles() + Vector3(0, 0, -90), time)
        .OnComplete({this, &RotateElement::PlayAnimStep3});
    // An element between two turntables can be held by both. Detach works from its mapIndex, so it
    // is called before the element's move starts.
    auto turntables = GameMgr::Instance()->mapMgr->GetNodes(EProps::Rotate);
    Carry([&](auto& e) {
        for (auto& other : turntables)  // one that held it too lets go
            if (const int objId = e.object->instanceId(); other != this) As<RotateElement>(other)->Detach(objId, e);
        e.PlayMoveAnim(transform->position(), time);
    });
}
void RotateElement::PlayAnimStep3() {
    Tweens::LocalMoveY(upObj->transform, oldY, time).OnComplete([self = Ref(this)] {
        // Cleared first, so that this turntable counts as at rest when the result is judged.
        self->isMove = false;
        GameMgr::Instance()->CheckGameResult();
    });
    Carry([this](auto& e) { e.PlayDownAnim(0, time); });
}

// ---- what turns can still do -------------------------------------------------------------------------------------------------------

bool RotateElement::CanMove() {
    if (!GameMgr::Instance()->mapMgr) return false;  // before a level
    DropLost();
    auto& map = *GameMgr::Instance()->mapMgr;
    for (auto& [objId, e] : _map) {
        // A single board that is already sliding leaves nothing to turn.
        if (e->GetProps() == EProps::Board && e->isMove && _map.size() == 1) return false;
        const Vector2Int to = e->CalNewMapIndex(Ref(this));
        if (!MapUtils::Inside(to, map.grids)) return false;
        auto there = As<ElementBase>(map.grids[to.y][to.x]);
        // A cell is also free when its element is held too, as that one moves on in the same turn.
        if (!there || _map.contains(there->object->instanceId())) continue;
        const EProps a = e->GetProps(), b = there->GetProps();
        // An element that stays behind blocks the turn unless a gear meets it: a board may land on
        // a gear or a gear on a board, but not a board on a board.
        if (a == b || b == EProps::Rotate || b == EProps::Number || (a != EProps::Gear && b != EProps::Gear)) return false;
    }
    return !_map.empty();
}

bool RotateElement::IsOver() {
    DropLost();
    auto game = GameMgr::Instance();
    // One way out is enough for false. With nothing held, or no way out for any element, the
    // result is true.
    for (auto& [objId, e] : _map)
        for (Vector2Int to : {e->CalNewMapIndex(Ref(this)), e->CalNewMapIndex1(Ref(this)), e->CalNewMapIndex2(Ref(this))}) {
            if (!MapUtils::Inside(to, game->mapMgr->grids)) continue;
            auto there = As<ElementBase>(game->GetNodeByIndex(to));
            // A gear looks for a board, anything else for a gear. The test for board below keeps a
            // number tile from counting as a match.
            const EProps other = e->GetProps() == EProps::Gear ? EProps::Board : EProps::Gear;
            auto board = As<BoardBehaviour>(e);
            if (there && there->GetProps() == other && (board || other == EProps::Board)) return false;  // the gear will swallow the board
            // Null from the check means that nothing stops the board, so from this cell it could
            // slide.
            if (board && !game->CheckBoardCanMoveByIndex(to, board->dir)) return false;
        }
    return true;
}

}
