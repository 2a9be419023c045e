#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_b/stavimo/EnemyMgr.h"
#include "minigames/games/app_shell_b/stavimo/PointInfo.h"
#include "minigames/games/app_shell_b/stavimo/TileMgr.h"

namespace StavimoEnter {

// The player: a figure on a stack of tiles. A swipe moves it to the next point, or into a duel with whoever stands there; the winner
// keeps the tiles of both.
class PlayerMgr : public Singleton<PlayerMgr> {
public:
    static constexpr float MOVE_SPEED = 10;

    Ref<SceneObject> Player, cameraGO;
    Ref<Transform> body;  // the figure, which leaves Player for its jumps
    Ref<Animator> anim;
    Ref<TextMesh> textMesh;  // shows battleNum
    int battleNum = 0;       // its tiles
    bool IsPiling = false;   // the tiles of a beaten enemy are joining its own

    void Init() override;
    void Clear() override { OnDestroyPlayer(); }
    void StartBattle();  // runs onto the grid
    void m_Update();
    bool IsBusy() const { return IsFirstRun || IsMoving || IsRotating || IsJumping || IsPiling; }
    void Battle();  // the duel, when the jump's blow lands
    void OnAttackAnimOver() { anim->SetBool("Attack", false); }
    void TurnTo(Vector3 target);
    List<Ref<Transform>> TileSort() const;  // its tiles, from the top

private:
    void OnCreatePlayer();
    void OnDestroyPlayer();
    void OnPlayerMove(std::string direction);
    void OnPlayerEnter(Ref<PointInfo> entered) { point = entered; }
    void OnPlayerDown();
    void OnMeetEnemy(Ref<EnemyMgr> enemy) { enemyInfo = enemy; }
    void OnAddTile(Ref<TilePiece> piece);
    void OnAddEnemyTile();

    Routine RunOntoGrid(Vector3 target);
    Routine Turn(Vector3 way);
    Routine JumpOnEnemy(Vector3 enemy);
    Routine CountUp(int tiles);
    void AddBattleNum();
    void OnTileMoved(Ref<Transform> tile);
    void StepOver();
    void OnSteppedOver();
    void Lose();

    Ref<Transform> rotateBody, addTilePosTF, putTilePosTF;  // what turns; where a tile is added, and what holds them
    float addPosStartPos_y = 0;                             // the height of the lowest tile
    Vector3 tileStartScale;                                 // of the next tile
    Ref<PointInfo> point;                                   // the last one entered
    Ref<EnemyMgr> enemyInfo;                                // whom the player meets

    Vector3 tempTarget;                    // of the move under way,
    float tempMoveTime = 0, moveRate = 0;  // its seconds and the share that has passed
    Tween settling;                        // its last bit
    RoutineHandle turning;
    bool IsFirstRun = true, IsMoving = false, IsRotating = false, IsJumping = false;

    int piled = 0, onTheWay = 0;  // tiles below the beaten enemy, and those that still come
    float scale_y = 1;            // how thick they are there
};

Vector3 FlatWay(Vector3 from, Vector3 to);  // its direction, without the heights

}
