#pragma once
#include "minigames/games/races_and_runners/ketholm/AIControl.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"

namespace Ketholm {

class CameraManager;

// Sets up a race, starts it with the first touch, changes the racers' forms, and ends it when the first of them arrives.
class WorldManager : public kits::WithInstance<WorldManager>, public kits::IWorld {
public:
    EGameState CurGameState = EGameState::Ready;
    int mLevelID = 0;
    bool mIsSuccess = false;
    Ref<CameraManager> mCameraMgr;
    Ref<RoadManager> mRoadMgr;
    std::map<EControlType, Ref<PlayerControl>> mPlayerDict;  // the player comes first
    std::map<EControlType, AIControl> mAIDict;

    void Awake() override;
    void Update() override;
    void FixedUpdate() override;

    void InitBattle(int levelID) override;
    void ResetBattle() override;  // a race that was won stays
    void OnQuit() override;
    bool IsOver() const override { return CurGameState == EGameState::Over; }
    void ChangePlayerToOtherType(EControlType controlType, EPlayerType playerType);
    bool IsAIComplete() const;
    Ref<CameraManager> CameraMgr() const { return mCameraMgr; }
    Ref<RoadManager> RoadMgr() const { return mRoadMgr; }

private:
    void InitAllPlayers(const std::string& aiInfo);
    void ClearAllPlayers();
    Ref<PlayerControl> CreatePlayer(EControlType controlType, EPlayerType playerType, Vector3 position);
    void OnChangeHideAniComplete(EControlType controlType, EPlayerType targetType);
    void StartBattleMode();
    void UpdateAllPlayerProgress();
    void CheckGameOver();
    void StopAll();
    void End(bool won);
};

}
