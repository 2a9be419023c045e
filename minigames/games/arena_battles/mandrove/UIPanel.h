#pragma once
#include "engine/device/sound.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/arena_battles/mandrove/Tables.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/MatchScreen.h"

namespace Mandrove {

// A leader's tag: the number of archers, and a crown for whoever has the most.
class NameInfoUI : public kits::NameTag {
public:
    Ref<CanvasGroup> mImgGroup;  // around the arrow
    Ref<Image> mCrown;
    Ref<CanvasGroup> mCrownGroup;
    bool mIsPlayer = false;

    Color NumColor() const { return mCountTxt->color(); }
    void NumColor(Color v) { mCountTxt->color(v); }
    bool IsImgVisible() const { return mImgGroup->alpha > 0; }
    void IsImgVisible(bool v) { KitExtension::SetGroupVisible(mImgGroup, v); }
    bool IsCrownVisible() const { return mCrownGroup->alpha > 0; }
    void IsCrownVisible(bool v) { KitExtension::SetGroupVisible(mCrownGroup, v); }
};

// A row of the ranking.
struct RoleInfoItem {
    Ref<CanvasGroup> canvasGroup;
    Ref<Image> rankBg;  // may be absent
    Ref<Text> rankTxt, scoreTxt, nameTxt;

    void UpdateByInfoItem(int rank, Ref<kits::NameTag> info, Ref<Sprite> background);  // without a tag it is empty
    void SetActive(bool active) { KitExtension::SetGroupVisible(canvasGroup, active); }
};

class UIPanel : public kits::WithInstance<UIPanel, kits::MatchScreen> {
public:
    Ref<Button> mBtnRefresh, mBtnHome;
    Ref<Text> mTxtLv;
    Ref<CanvasGroup> mReadyGroup, mBattleGroup;
    Ref<Animation> mFingerAni;  // shows how to steer; the battle begins at its end
    Ref<Text> mTxtAdd;          // the first idle "+1"; the others are copies
    List<Ref<Text>> mTxtAddList;
    RoleInfoItem mFirstItem, mSecondItem, mThirdItem, mMyItem;
    Ref<Sprite> mRankBg, mRankBgMe;  // behind the others and the player
    Ref<CanvasGroup> mBuffGroup;     // points to the speed pickup
    Ref<Image> mImgBuff;
    Ref<Text> mTxtBuffVal;

    void Awake() override;
    void Start() override;
    void Update() override;

    void StartBattle();
    void BuildBuff();
    void StopAnim();
    void ReFreshClick();
    void HomeClick();
    void UpdatePlayerInfo(int id, Vector2 screenPoint, int count, bool isFirst);
    void UpdateRankItem() override;
    void PlayAddAnim(Vector2 screenPoint);
    void UpdateBuffInfo(Vector3 place, float distance);
    void HideBuffInfo() { KitExtension::SetGroupVisible(mBuffGroup, false); }

private:
    Vector2 AtEdge(Vector2 place) const override;
};

class SoundMgr : public kits::WithIns<SoundMgr> {
public:
    Ref<AudioClip> gameSuccess, gameFail, add, shot;
    Ref<AudioSource> mOneShotSource;

    static Ref<SoundMgr> Instance() { return Ins(); }
    void PlayGameSuccessEvent(Callback<void()> completion = {}) { PlayThen(gameSuccess, completion); }
    void PlayGameFailEvent(Callback<void()> completion = {}) { PlayThen(gameFail, completion); }
    void PlayAdd() { PlaySometimes(add, _lastAddTime); }
    void PlayShot() { PlaySometimes(shot, _lastShotTime); }

private:
    void PlayThen(Ref<AudioClip> clip, Callback<void()> completion);
    void PlaySometimes(Ref<AudioClip> clip, double& last);
    double _lastAddTime = -1, _lastShotTime = -1;
};

}
