#pragma once
#include "minigames/kits/shell_b/Launch.h"
#include "minigames/kits/shell_b/Money.h"

// A fighter of loose limbs on a floating arena. Strokes of the finger throw it at its enemies, drawn shapes cast skills, and whoever
// falls over the edge is out.
namespace VombrilEnter {
using namespace tessaly;

extern Shell shell;

// Some are sent by nobody: they keep the numbers of the others.
enum class SendType {
    SHELL_MESSAGES,
    AddExp,
    CanGradeUp,
    CtrlDown,  // these three with the finger's event
    CtrlUp,
    CtrlDrag,
    CreatePlayerComplete,
    EnemyDeath,
    PlayerDeath,
    RestartGame,
    GameWin,
    GameLoss,
    AddLevel,
    HideLine,             // wipes all strokes
    LevelCreateComplete,  // the level's number, and the one that is shown
    LevelChange,
    ClearComplete,    // the last attempt is cleared away
    TryCreateBullet,  // its type, direction, muzzle and the enemy
    ShowNearEnemy,    // the angles of the arrows
    HideNearEnemy,
    TryShowNearEnemy,        // where the enemies are
    PlayerATK,               // what was hit, the damage
    EnemyATK,                // the damage
    TryCreatePlayerBullet,   // its type, direction, muzzle and the fighter
    PlayerMoveComplete,      // a lunge is under way
    BeforeBattleBonus,       // which
    CreateTrapCannonBullet,  // its type, muzzle, damage
    SkillComplete,
    SkillStart,
    PlayerTrapATK,  // what was hit, where to push it, damage, force
    GameStart,
    GameBattleStart,
};

enum class RoleState { None, Idle, Move, DrawMove, ATK, Die };  // DrawMove: lunges or casts; ATK: an enemy is within reach
enum class DrawType { None, Circle, Triangle, TriangleDown };
enum class EnemyWeaponType { None, BaseBall, Plunger, Gun, CrossBow, Shield, Cannon, DoubleAxe };
using Weapon = EnemyWeaponType;  // for members that bear the name of their type
enum class BulletType { None, Gun, Arrow, Cannon };
enum class BonusType { None, Invulnerability, IncreasingGloves, RandomWeapon };
enum class ParticleType { None, Fx_hit, Fx_skill_1, Fx_skill_2, Fx_skill_3, Effect_Win, Smoke, Fx_cannon };
enum class PunchType { Left, Right };
enum class ItemState { None, Use };

// Fighters' bodies lie on these layers, and all of them bear the tag.
inline constexpr const char *ENEMY_LAYER = "L12", *PLAYER_LAYER = "L13", *GROUND_LAYER = "Water", *HITTABLE = "CanBeGrabbed";
inline bool IsOn(const Ref<SceneObject>& o, const char* layer) { return o->layer == LayerByName(layer); }
inline Vector3 Way(const Ref<Transform>& from, const Ref<Transform>& to) { return (to->position() - from->position()).normalized(); }

class VombrilEnter : public Entry, public tq::Singleton<VombrilEnter> {
public:
    static constexpr int maxLevel = 30;  // after it the game goes on with the ninth

protected:
    bool HasLevel() const override { return levelId >= 0; }
    void RestartGame() override { shell.SendMsg(SendType::RestartGame); }
    List<Value> FinishValues(bool won) const override { return won ? List<Value>{true, true, 0} : List<Value>{false, false, 51}; }
};

class CurrencyMgr : public Singleton<CurrencyMgr, BigCurrency> {};

class Launch : public tessaly::Launch {
public:
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void StartBattle() override;
    void EndPlay() override;
};

}
