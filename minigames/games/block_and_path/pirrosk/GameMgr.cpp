/*
 * Runs one level from building its map to winning or failing, and answers what the elements ask
 * about the map and the turn. Init() builds the map and moves the state from Ready to Battle;
 * GameWin() or GameFail() moves it to Over. isAction is the lock on taps: CanTouch() takes it, and
 * CheckGameResult() frees it unless a turntable still turns. That same method decides whether the
 * level is won, lost or goes on.
 */
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"
#include "minigames/games/block_and_path/pirrosk/PirroskEnter.h"
#include "minigames/games/block_and_path/pirrosk/Screen.h"

DESCRIBE(Pirrosk::EGameState) { VALUES(Ready, Battle, Over) }
DESCRIBE(Pirrosk::GameMgr, engine::Object) {
    STATE(_worldPos, offset, CurGameState, isAction, CurStep, GuideIndex)
    VIEWS(Instance)
}

namespace Pirrosk {

// ---- the level -------------------------------------------------------------------------------------------------------------------

static float CameraSize(int width, float aspect) {
    const float size = Const::DEFAULT_WIDTH > float(width) ? Const::DEFAULT_WIDTH : float(width) + 1;
    // On screens narrower than 9:16 the size is at least 3.6 / aspect, which keeps size times
    // aspect from falling below 3.6: at an aspect of 0.45 that is 8.
    return aspect < 0.5625f ? std::max(size + 2, 3.6f / aspect) : size;
}

void GameMgr::Init() {
    CleanGameObj();
    CurGameState = EGameState::Ready;
    auto scene = ResBehaviour::Instance;
    mapMgr = std::make_unique<MapManager>(scene->NF());
    mapMgr->Init(LevelMgr::Instance()->GetMap());
    if (mapMgr->GetCount(EProps::Board) == 0) throw Error("a level's map has no boards");
    scene->camera->orthographicSize = CameraSize(MapUtils::Width(mapMgr->grids), scene->camera->aspect());
    // Read after the camera has its size, since IsInScreen() tests against these corners.
    _worldPos = scene->GetWorldPos();
    CurGameState = EGameState::Battle;
    GuideBehaviour::Instance->Init(*mapMgr);
}

void GameMgr::GameWin() {
    // Only a level in Battle can end, so a second call does nothing.
    if (CurGameState != EGameState::Battle) return;
    CurGameState = EGameState::Over;
    PirroskEnter::Instance()->WinIsSure();
    SoundMgr::Instance->PlayGameSuccessEvent([] { PirroskEnter::Instance()->Finish(); });
}

void GameMgr::GameFail() {
    if (CurGameState != EGameState::Battle) return;
    CurGameState = EGameState::Over;
    int index = 0;
    for (auto& board : mapMgr->GetNodes(EProps::Board)) As<ElementBase>(board)->PlayFailAnim(index++);
    SoundMgr::Instance->PlayGameFailEvent([] { PirroskEnter::Instance()->Fail(); });
}

void GameMgr::CleanGameObj() {
    _worldPos.clear();
    isAction = false;
    CurStep = 0;
    GuideIndex = -1;
    if (mapMgr) mapMgr->ReleaseAll();
    mapMgr = nullptr;
}

// ---- play ------------------------------------------------------------------------------------------------------------------------

bool GameMgr::CanTouch() { return CurGameState == EGameState::Battle && !std::exchange(isAction, true); }

void GameMgr::BlockBoardCanMove(Ref<MapNode> element) const {
    if (auto board = As<BoardBehaviour>(element)) board->ShowBlockAnim();
}

void GameMgr::UpdateMapIndex(Ref<MapNode> node, int offX, int offY) {
    auto& grid = mapMgr->grids;
    // From (2, 1) an offset of (0, 3) gives (2, 4), which is stored in grid[4][2], as rows come
    // first. The caller must keep the target inside the grid.
    const Vector2Int from = node->mapIndex, to = from + Vector2Int{offX, offY};
    node->OnSetMap(to);
    grid[to.y][to.x] = node;
    if (auto& old = grid[from.y][from.x]; old == node) old = nullptr;  // another one may have been carried there already
}

void GameMgr::UpdateNumberElement() {
    for (auto& tile : mapMgr->GetNodes(EProps::Number))
        if (tile && tile->object->active()) As<NumberBehaviour>(tile)->OnUpdateNumber();
}

void GameMgr::BuildBoard(Ref<NumberBehaviour> tile) {
    mapMgr->ReleaseNode(tile);
    auto board = As<BoardBehaviour>(mapMgr->AddNodes(EProps::Board, tile->mapIndex));
    board->Dir(tile->dir);
    board->guideIndex = tile->guideIndex;
}

void GameMgr::RemoveNode(Ref<MapNode> node, EProps kind) {
    node->object->SetActive(false);
    Destroy(node->object);
    mapMgr->RemoveNode(kind, node);
}

bool GameMgr::IsInScreen(Vector3 p) const {
    // Corner 0 gives the left and bottom edges, 1 the right and 2 the top; offset is the margin
    // around all four.
    return p.x > _worldPos[0].x - offset && p.x < _worldPos[1].x + offset && p.y > _worldPos[0].y - offset && p.y < _worldPos[2].y + offset;
}

void GameMgr::CheckGameResult() {
    List<Ref<RotateElement>> turntables;
    for (auto& node : mapMgr->GetNodes(EProps::Rotate)) turntables.Add(As<RotateElement>(node));
    isAction = std::ranges::any_of(turntables, &RotateElement::isMove, &Ref<RotateElement>::operator*);
    GuideBehaviour::Instance->Next();
    LogInfo(Format("boards left: {}", mapMgr->GetCount(EProps::Board)));
    // Tested before isAction, so that losing the last board wins even in the middle of a turn.
    if (mapMgr->GetCount(EProps::Board) <= 0) return GameWin();
    if (isAction) return;  // a gear took a board in the middle of a turn: the turn's end decides the rest
    for (auto& board : mapMgr->GetNodes(EProps::Board))
        if (!CheckBoardCanMove(As<BoardBehaviour>(board))) return;
    // Reached only when no board can move. Without turntables both tests hold for the empty list,
    // and the level fails at once.
    auto every = [&](auto f) { return std::ranges::all_of(turntables, f); };
    if (every([](auto& t) { return !t->CanMove(); }) || every([](auto& t) { return t->IsOver(); })) GameFail();
}

}
