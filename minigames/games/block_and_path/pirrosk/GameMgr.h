#pragma once
#include "minigames/games/block_and_path/pirrosk/Elements.h"
#include "minigames/host/GameEntry.h"

namespace Pirrosk {

enum class EGameState { Ready, Battle, Over };

struct Const {
    static constexpr float DEFAULT_WIDTH = 5;             // the least size of the camera
    static constexpr int GUIDE_LEVEL[] = {1, 6, 10, 30};  // maps with a guide, counted from 1
};

// The rules: what a board may do, what a slide sets off, and whether the level is won or lost.
class GameMgr : public Object, public tq::Singleton<GameMgr> {
public:
    List<Vector3> _worldPos;  // the screen's corners: lower left, lower right, upper left, upper right
    float offset = 0.5f;      // how far beyond them a board is gone
    EGameState CurGameState = EGameState::Ready;
    std::unique_ptr<MapManager> mapMgr;
    bool isAction = false;  // a slide or a turn is under way
    int CurStep = 0;        // taps since the level began
    int GuideIndex = -1;    // the step of the guide, -1 without one

    // The level, from its set-up to its end.
    void Init();
    void GameWin();
    void GameFail();
    void OnGameBackEvent() { CurGameState = EGameState::Over; }
    void CleanGameObj();

    // What taps and contacts ask for.
    bool CanTouch();  // starts an action when none is under way
    Ref<MapNode> CheckBoardCanMove(Ref<BoardBehaviour> board) const { return mapMgr->GetNextNode(board, board->dir); }
    Ref<MapNode> CheckBoardCanMoveByIndex(Vector2Int cell, Direction dir) const { return mapMgr->GetNextNodeByIndex(cell, dir); }
    Ref<MapNode> CheckBoardComplete(Ref<BoardBehaviour> board) const { return mapMgr->HasBlock(board, board->dir); }
    void BlockBoardCanMove(Ref<MapNode> element) const;
    Ref<MapNode> GetNodeByIndex(Vector2Int cell) const { return mapMgr->grids[cell.y][cell.x]; }
    void UpdateMapIndex(Ref<MapNode> node, int offX, int offY);
    void UpdateNumberElement();
    void BuildBoard(Ref<NumberBehaviour> tile);
    void RemoveNode(Ref<MapNode> node, EProps kind);
    void RemoveNodeImmediate(Ref<MapNode> node, EProps kind) { mapMgr->RemoveNode(kind, node); }  // it stays in the scene
    bool IsInScreen(Vector3 p) const;
    void CheckGameResult();  // after each action
};

}
