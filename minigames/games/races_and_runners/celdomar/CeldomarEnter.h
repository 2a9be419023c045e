#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "minigames/games/races_and_runners/celdomar/Kit.h"
#include "minigames/kits/small/LevelFile.h"
#include "minigames/kits/starter/StaticPool.h"

// Celdomar: a girl runs along a track, and the player steers her to what grooms her. Her score decides how she looks and how fast she
// is; at the finish it must be high enough.
namespace Celdomar {

class BattleView;
class HpBar;
class HpTipMgr;
class Player;

struct LayerDefine {
    static int LAYER_Default, LAYER_Tigger, LAYER_PLAYER, LAYER_OBSTACLE, LAYER_COLLECTABLE;
};

class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

struct lvInfo : kits::lvInfo {
    using kits::lvInfo::lvInfo;
    int t_Int1 = 0;  // these two are the prop's own
    float t_Float1 = 0;
};
struct LvList {
    List<lvInfo> mLvInfo;
};

enum class GameState { Ready, Playing, Resault };  // waits for the first tap, the run, its end

// The root of a level: places the props of its file, and judges the run.
class LevelEnter : public kits::LevelFile<LvList> {
public:
    GameState mGameState = GameState::Ready;
    int curLv = 0;
    Ref<HpTipMgr> mHpTipMgr;
    Ref<HpBar> mHpBar;

    LevelEnter() { baseAssetPath = "dezororevo/celdomar/art/prefabs/common/"; }
    void Awake() override { KeepAcrossScenes(object); }
    void Update() override;
    void StartLoad(int levelId) override;
    void Init();
    void GameReSet() override;
    void Settlement(bool isWin, bool isZhuDong = false);  // isZhuDong: the host ends the run, and needs no report
    void GotoResault(bool isWin, bool isZhuDong);
    void GameFail() override;
    Ref<Camera> GameCamera() const { return transform->Find("GameCamera")->GetComponent<Camera>(); }
    Ref<RectTransform> Hud() const { return As<RectTransform>(transform->Find("Canvas")); }

private:
    void OnLoaded() override;
    void GetReady();
    Ref<Player> Runner() const;
    Ref<BattleView> View() const;
};

class CeldomarEnter : public kits::LevelFileEntry, public tq::Singleton<CeldomarEnter> {
public:
    CeldomarEnter() { losesOnce = true; }
    Ref<LevelEnter> curLevelEnter() const { return As<LevelEnter>(Root()); }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
};

}
