#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/trelkan/Kit.h"
#include "minigames/kits/small/LevelFile.h"
#include "minigames/kits/starter/StaticPool.h"

// Trelkan: two men bounce on trampolines, each in his lane, and throw balls into the hoops and cups ahead. Whoever has filled all of a
// station flies on to the next trampoline; whoever leaves his last one first wins.
namespace Trelkan {

class AIPlayer;
class BattleView;
class Player;

struct GameDefine {
    static constexpr const char *ObjectLayer_Default = "Default", *ObjectLayer_FololowObj = "L12", *ObjectLayer_LevelPart = "L13",
                                *ObjectLayer_Ball = "L14", *ObjectLayer_StackBox = "L15";
    static constexpr float FlyTime = 5;  // of a racer's icon to the next station
};

class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

struct lvInfo : kits::lvInfo {
    using kits::lvInfo::lvInfo;
    bool isAI = false;        // stands in the AI's lane
    List<int> tempArr;        // a stack of boxes, each a StackBoxType; the lowest comes last
    int temp1 = 0;            // never read
    bool temp_bool1 = false;  // with a pane of glass
};
struct LvList {
    List<lvInfo> mLvInfo;
};

// Keeps the player in view while he flies to his next trampoline.
class TrelkanCameraFollow : public Component {
public:
    Ref<SceneObject> target;
    Vector3 offset;  // from the target
    bool isFollow = false;
    Vector3 initPos;
    Quaternion initAngle;

    void Init(Ref<SceneObject> tar);
    void LateUpdate() override;
    void OnReSet();
    void StandAt(Ref<Transform> place);  // and no longer follow
};

// Widens a camera's view on screens taller than 16:9, so that both lanes stay in it.
class JumpCameraAdapter : public Component {
public:
    Ref<Camera> mMainCamera;

    void Awake() override;
};

// Turns the player's label to the camera.
class LookCamera : public Component {
public:
    Ref<Transform> target;

    void setTarget(Ref<Transform> tar) { target = tar; }
    void LateUpdate() override {
        if (target) transform->rotation(target->rotation());
    }
};

enum class GameState { Ready, Playing, Resault };  // waits for the first tap, the race, its end

// The root of a level: places the pieces of its file, runs the race and brings both men to the podium.
class LevelEnter : public kits::LevelFile<LvList> {
public:
    static constexpr float LimitTime = 600;

    Ref<BattleView> mBattleView;
    Ref<TrelkanCameraFollow> mCameraFollow;
    int curLv = 0;
    Ref<Player> mPlayer;
    Ref<AIPlayer> mAi;
    GameState mGameState = GameState::Ready;
    Ref<Material> skybox;
    float LeaveTime = 0;  // seconds left

    LevelEnter() { baseAssetPath = "dezororevo/trelkan/art/prefabs/common/"; }
    void Awake() override;
    void Update() override;
    void StartLoad(int levelId) override;
    void Init();
    void firstShoot();
    void MoveToNext(bool isAI, int index);  // the station of that number has been cleared
    void Settlement(bool isAI, bool isZhuDong);
    void GotoResault(bool isWin, bool isZhuDong);
    void GameReSet() override;
    void GameFail() override { Settlement(true, true); }

private:
    void OnLoaded() override;
    void SetUp(Ref<SceneObject> piece, const lvInfo& info);
    void GetReady();
    Ref<Transform> Podium() const;
};

// The way of a flight: fifteen points of an arc that aims 30 above the middle. It begins after `from` and ends at `to`.
List<Vector3> Bezier2Path(Vector3 from, Vector3 to);

class TrelkanEnter : public kits::LevelFileEntry, public tq::Singleton<TrelkanEnter> {
public:
    static inline float bgmVolume = 0;  // the host sets it

    Ref<LevelEnter> curLevelEnter() const { return As<LevelEnter>(Root()); }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
};

}
