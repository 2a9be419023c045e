#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/MatchScreen.h"

namespace Zuvalle {

// A blob's tag.
class NameInfoUI : public kits::NameTag {};

// A row of the ranking.
struct RoleInfoItem {
    Ref<Text> rankTxt, scoreTxt, nameTxt;

    void UpdateByInfoItem(int index, Ref<kits::NameTag> info);  // without a tag it is empty
};

// The screen of a match. It also says when play begins, and when the time is up.
class InGameUI : public kits::WithInstance<InGameUI, kits::MatchScreen> {
public:
    Ref<Button> mResetBtn, mBackBtn;
    Ref<Text> mEatTxt, mEatTipTxt, mLevelTxt;
    Ref<Text> DesTxt, EatDesTxt;  // how to play; beside the number of blobs eaten
    Ref<CanvasGroup> mNameInfoGroup, mReadyGroup, mBattleGroup, mEatTipGroup;
    Ref<Animation> mCountTimeAni, mFingerAni;  // play begins when the first has ended
    RoleInfoItem mFirstItem, mSecondItem, mThirdItem, mMyItem;
    int mLevelID = 0;
    bool mIsEnableReset = false;

    void Awake() override;
    void Update() override;

    void InitUI(int levelID);
    void UpdateEatTxt(int eatNum);
    void StartReady();
    void StartBattle();
    void StopAni();
    void UpdatePlayerInfo(int id, Vector2 screenPos, int num) { PlaceTag(id, screenPos, num); }
    void UpdateRankItem() override;
    void PlayVictoryEffect(Callback<void()> completion) override;
    void PlayEatTip(const std::string& eatName, Color color);
    void OnBackEvent();
    void OnResetEvent();
};

}
