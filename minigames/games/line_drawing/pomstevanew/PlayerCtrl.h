#pragma once
#include "engine/animation/2d/armature.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/line_drawing/pomstevanew/EnemyCtrl.h"

enum class SkeName { stay, move, win };

namespace PomstevaNew {

// The crowd: its children are the members in view, at most 50 however many there are. The first one leads, and the others are
// its copies.
class PlayerCtrl : public Component {
public:
    Ref<EnemyCtrl> EnemyCtrlCom;
    Ref<SmokeCtrl> SmokeCtrlCom;
    Ref<Text> text;  // shows playerCount below the crowd
    Ref<Armature> leaderArmature;
    int num = 0;            // on the last gate
    bool isCreate = false;  // a gate was entered, and none left since
    int playerCount = 1;
    int enemyCount = 0;    // as the crowd found it
    bool isOver = false;   // the walk has ended: at the enemy, or as nobody was left
    bool isWin = false;    // some have survived the fight
    bool isFinsh = false;  // the win has been reported

    void Start() override;
    void Update() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void OnTriggerExit2D(Ref<Collider2D> other) override;

    void PlayerMove(const List<Vector2>& points);  // walks there, and fights
    void AddPlayerCount(int num);
    void SubPlayerCount(int num);
    void PlayerSke(SkeName name);  // of the leader

private:
    Routine Walk(List<Vector3> route);
    Routine PlayerDispose();  // the attack
    Routine delayOver(float delay);
    void Face(Vector3 next);
    RoutineHandle walk_;
    int entered_ = -1;  // the frame in which it last came into a gate
};

// A place for scripts to note a level's parts; the game itself does without.
class GameMng : public Object, public tq::Singleton<GameMng> {
public:
    Ref<EnemyCtrl> enemyCtrlCom;
    Ref<PlayerCtrl> playerCtrlCom;
    Ref<SmokeCtrl> smokeCtrlCom;
};

}
