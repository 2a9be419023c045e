#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"
#include "minigames/kits/shell_a/MergeGrid.h"

// The board: guns that pay while they stand there, and gifts that open into guns.
namespace QuistamEnter {

class DragOnPic : public shella::MergeItem {
public:
    Ref<SceneObject> Take;  // marks the gun in hand
    int giftId = -1;        // the gun in a gift
    void Refresh() override;
    void OnPointerClick(PointerEvent& event) override;
};

class Box : public shella::MergeSlot {
public:
    Ref<Animator> upAnim;  // shows what the gun has paid
    Ref<Sprite> airDrop;   // a gift that came by air, or was bought
    Ref<SceneObject> giftObj, mergePlanePartic;
    float timer = 0;  // since it paid last
    int64_t curTankProfit = 0;
    bool isUp = false;  // the player has reached a level here

    void SetId(int id) override;
    void SetAirdropId(int id);
    void SetBuyPlaneId(int level);
    void ShowMerge(Ref<shella::MergeItem> item) override;
    void ShowMerge(Ref<DragOnPic> go, bool yes);  // yes: the player never had such a gun
    void Open(Ref<DragOnPic> gift);
    void StopGiftBoxCoroutine();
    Ref<DragOnPic> Gift() const;  // a closed box, if one lies here
    void OnEnable() override;
    void HidePartic();  // the player may have reached a level
    void ShowUpLv() {}
    void Update() override;

private:
    void Gift(int level, Ref<Sprite> picture);
    Routine OpenLater(Ref<DragOnPic> gift);
    void Pay(int level);
    RoutineHandle opening_;
};

class LayoutBox : public shella::MergeLayout {
public:
    LayoutBox() { h = 140; }

protected:
    bool fillsInOrder() const override { return !AppData::Instance().Knows(GuideId::SynthesisTank); }
};

class DelArea : public shella::RecycleAreaOf<EventKey> {
public:
    DelArea() {
        dragScale = 1.2f;
        restScale = 1;
    }
};

class AirportManager : public shella::MergeGrid {
public:
    static inline Ref<AirportManager> Instance;
    float elapse = 0, airdropTime = 0;  // since the last gift, and the last one by air

    bool isNew = false;  // the last merge brought a gun that the player never had

    bool full() const { return !layoutBox->GetEmptyBox(); }
    Ref<shella::MergeSlot> CreateAirport() { return GetAirport(layoutBox->boxes.count()); }
    void ShowEffectNewPlane() {}
    void CreateAirdrop();
    void CreateGiftBox();
    void BuyPlaneGiftBox(int level);
    void SaveAirInfo() override;
    void Lay();
    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void Update() override;

protected:
    List<int>& Saved() const override { return AppData::Instance().airIds; }
    void TellDrag(bool begins) const override;
    bool Merges(int id) const override;
    void OnMerge(int id) override;
    void OnMerged(int) override { PlaySound(SoundId::Merge); }
    void OnDropped(int id, Ref<SceneObject> on) override;
};

bool ReachLevel();           // by the player, if he has merged enough: tells him, and gives him its reward
double GunPrice(int level);  // in coins, the next time
double Income(int level);    // of a gun on the board, coins a second

}
