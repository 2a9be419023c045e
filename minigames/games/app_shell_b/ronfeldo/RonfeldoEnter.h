#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/shell_b/Launch.h"
#include "minigames/kits/shell_b/Money.h"

// A gun on a ship, a tower in the sea, and a few balls: all that stands in play must fall below the level's line.
namespace RonfeldoEnter {
using namespace tessaly;

extern Shell shell;

// Some are sent by nobody: they keep the numbers of the others.
enum class SendType {
    SHELL_MESSAGES,
    AddExp,
    CanGradeUp,
    CtrlDown,  // these three with the finger's place on the screen
    CtrlUp,
    CtrlDrag,
    AddLevel,
    RestartGame,
    ClearDataComplete,    // the last attempt is cleared away
    LevelCreateComplete,  // the level's number
    LevelChange,
    RemovePiece,  // a ball has hit one
    RemovePieceComplete,
    NextGame,
    LevelProgressChange,  // a share
    GameOver,             // won
    UseChance,            // how many
    ChanceOver,           // there are none left
    PieceExplosion,       // where the ball hit
    SyncFocus,            // where the gun points
    CheckRayPiece,        // the marker's place on the screen
    ShowShipAnim,
    MoveBallToTarget,  // the ball; only of shots at a piece, as the next one
    MoveBallStopFollow,
    HitFailed,          // a shot at nothing
    TryChanceOver,      // a shot has ended; whether the camera followed it
    ChangeCountChange,  // the chances left
    RestartShot,        // the next one may follow; as TryChanceOver
    ResetCtrl,          // the camera is back
    OverCheckTime,      // the pieces have moved for long enough
};

enum class ParticleType { None, Drop_Water, Hit, Shoot, Glass, Explosion };

// A level's row in the table.
struct RefChance {
    int ChangeID = 0;  // 1000 + Level
    int Change = 0;    // the chances: how many shots there are
    int Level = 0;
    float Heigh = 0;     // what is lower has passed
    float PowerMul = 0;  // multiplies the forces on the pieces
};

class RonfeldoEnter : public Entry, public tq::Singleton<RonfeldoEnter> {
public:
    static inline float effectVolume = 1;

protected:
    std::string LevelPath() const override { return Format("dezororevo/ronfeldo/prefab/level/level_{}.prefab", levelId + 1000); }
    void Prepare() override;
    void RestartGame() override { shell.SendMsg(SendType::RestartGame); }
};

class CurrencyMgr : public Singleton<CurrencyMgr, LongCurrency> {};

class Launch : public tessaly::Launch {
public:
    Ref<AudioSource> pao;   // the gun's
    Ref<TextAsset> change;  // the table of RefChance

    void Awake() override;
    void Start() override;
    void Update() override;
    void StartBattle() override;
    void EndPlay() override;

protected:
    Routine LoadTables() override;
};

}
