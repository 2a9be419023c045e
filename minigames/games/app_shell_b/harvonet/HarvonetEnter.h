#pragma once
#include "minigames/kits/shell_b/Launch.h"
#include "minigames/kits/shell_b/Money.h"

// A fighter walks a road in the sky. The weapons that he touches circle him, and each strikes one enemy; let go after a while, he throws
// them all. Beaten enemies open the way to the next part of the road.
namespace HarvonetEnter {
using namespace tessaly;

extern Shell shell;

// Some are sent or heard by nobody: they keep the numbers of the others.
enum class SendType {
    SHELL_MESSAGES,
    LevelUp,
    Replay,
    LevelOver,
    DestroyPlayer,  // that of the level before
    CreatePlayer,
    CameraMoveToPos,
    ChangePlayerState,  // a PlayerState
    AddDefeatEnemy,
    AddToPlayer,             // the collider's object of a weapon that he has touched
    EnemyGetBeat,            // the weapon's type, the enemy
    WeaponRemoveFromPlayer,  // a weapon that is used up
    EnemyAttack,             // one has landed
    EnemyCountChange,
    WeaponCountChange,  // how many circle him
    AddToWeaponList,    // what a beaten enemy has dropped
    ClearOneWeapon,     // one that fell off the road
    WallDown,           // the wall's number
    ToNextPart,
    WeaponBlast,
    CameraShack,
    Blast,
    ShootWeapon,  // the enemy, as the next one
    ShootEnemy,
    SkillValueChange,
    AddSKillValue,
    CameraMove,
    ShowGuideRoot,  // whether
    BossAttacked,
    ShowBoss,
    LeavePlayer,  // a WeaponItemView
    ClearSkillTimer,
    ShowBossHP,    // whether
    BossHPChange,  // a share
    CameraFocus,   // where, and for how many seconds
    PlayerWin,
    EnemyWin,      // the fighter is dead
    TryPointDown,  // who is pressing may walk now: the battle has begun, or a blast is over
};

class HarvonetEnter : public Entry, public tq::Singleton<HarvonetEnter> {
protected:
    std::string LevelPath() const override { return Format("dezororevo/harvonet/prefab/prefab/level/level{}.prefab", levelId); }
    void RestartGame() override;
};

class CurrencyMgr : public Singleton<CurrencyMgr, IntCurrency> {};

// Writes large numbers out.
class AnimText : public tessaly::AnimText {
public:
    AnimText() { shortens = false; }
};

class Launch : public tessaly::Launch {
public:
    void Awake() override;
    void Update() override;
    void StartBattle() override;
    void EndPlay() override;
};

// Copies of the templates, from the pool.
struct CreateProxy {
    static Ref<SceneObject> CreateObject(const std::string& name, Vector3 position, Quaternion rotation = Quaternion::identity);
};
// An effect that goes back there after so many seconds.
struct PlayFxProxy {
    static Ref<SceneObject> PlayFx(const std::string& name, Vector3 position, float duration);
};

}
