#pragma once
#include "minigames/kits/shell_b/KeyedPool.h"
#include "minigames/kits/shell_b/Launch.h"
#include "minigames/kits/shell_b/Money.h"

// A figure on a stack of tiles slides over a grid and beats whoever stands on no more of them. When all are down it runs to a chest, on
// stairs that it pays for with its tiles.
namespace StavimoEnter {
using namespace tessaly;

extern Shell shell;

// Some are sent by nobody: they keep the numbers of the others.
enum class SendType {
    SHELL_MESSAGES,
    PlayerMove,   // "Forward", "Back", "Left" or "Right"
    PlayerEnter,  // the point
    CreatePlayer,
    DestroyPlayer,
    LevelUp,
    AddEnemyDown,  // also sent by a chest, with its number
    AddTile,       // the loose tile; none asks for a new one
    AddEnemyTile,  // of the enemy that MeetEnemy has named
    LevelClear,
    TileScaleChange,
    Replay,
    GameStart,
    PlayerDown,
    IntoSprint,
    MeetEnemy,  // the enemy, beaten
    CameraFollowUp,
    HideTextMesh,
    SetupCamera,
    CreateCamera,
};

enum class ParticleType { None, Tile, Hit, Chest };

class StavimoEnter : public Entry, public tq::Singleton<StavimoEnter> {
protected:
    std::string LevelPath() const override { return Format("dezororevo/stavimo/prefab/prefab/level/level{}.prefab", levelId); }
    void RestartGame() override;
};

class GameObjectPool : public Singleton<GameObjectPool, KeyedPool> {};
class CurrencyMgr : public Singleton<CurrencyMgr, IntCurrency> {};

class Launch : public tessaly::Launch {
public:
    void StartBattle() override;
    void EndPlay() override;
    void Update() override;
    void LateUpdate() override;
};

}
