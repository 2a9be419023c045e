#pragma once
#include "minigames/games/app_shell_a/quistam/Player.h"

// The player's guns and costumes, and the figures that show them.
namespace QuistamEnter {

// A camera's picture on the screens.
class Showroom : public Component {
public:
    Ref<Camera> camera;
    List<Ref<RawImage>> pictures;
    bool fillsScreen = false;
    void Awake() override;
};

// Shows one of the guns.
class GunStand : public Component {
public:
    List<Ref<SceneObject>> gun_L;
    Ref<Transform> gunTrs;
    void SelectTank(int id);
    void Hide() { ShowOnly(gun_L, -1); }
    void Awake() override;
    void Start() override { SelectTank(AppData::Instance().curTank); }
};
class GunShow : public MonoSingleton<GunShow, GunStand> {};
class ShowGun : public MonoSingleton<ShowGun, GunStand> {};

class ShowMainPlayer : public MonoSingleton<ShowMainPlayer> {};

// The player's figure, with the gun in hand.
class ShowPlayer : public MonoSingleton<ShowPlayer, Dressed> {
public:
    List<Ref<SceneObject>> gun_L, mergeGunList;
    Ref<Transform> gunParTrs;
    int experienceID = 0;
    Ref<SceneObject> mainObj, mergeObj;  // as on the main screen, and over the board

    void SelectTank(int id);
    void SelectMergeGun(int id);
    void CheckCloth(int index, bool = false) { Dress(index); }
    int Experience() const { return experienceID; }
    void Hide() { ShowOnly(gun_L, -1); }
    void Awake() override;
    void Start() override;
};

// ---- the page of guns: two rows, of which the pistols come first -----------------------------------------------------------------

class GunLayInfo : public Component {
public:
    Ref<Transform> content;
};
class GunInfo : public Component {
public:
    int index = 0;
    Ref<Image> gun;
    Ref<SceneObject> choose;
    Ref<Button> PutBtn;
};
class GunPack : public MonoSingleton<GunPack, Panel> {
public:
    Ref<Transform> _layParent, nameDi;
    Ref<SceneObject> _gunLay, _gunInfo;
    List<Ref<GunLayInfo>> _gunLayInfos;
    List<Ref<GunInfo>> _gunInfos;
    Ref<Text> Name, rongliang, fanwei, danshu, gunType;
    List<Ref<SceneObject>> points, dian;  // a dot for each page, and ornaments

    void Init();
    void CreatInfos();
    void RefreshInfos();
    void LockOrChoose(Ref<GunInfo> gun);
    void BtnClick(Ref<SceneObject> btn);
    void Hide(Callback<void()> callback);
    void OnEnable() override;
};

// ---- the page of costumes --------------------------------------------------------------------------------------------------------

class DressInfo : public Component {
public:
    int index = 0;
    List<Ref<Image>> skins;
    Ref<Button> PutBtn;
    Ref<SceneObject> noLock, choose, clock;  // not owned, worn, tried on
    Ref<SceneObject> dia, ad, table;         // for coins, for adverts, from the wheel
    Ref<Text> price, adSlider;
};
class DressPack : public MonoSingleton<DressPack, Panel> {
public:
    Ref<Transform> layout, _layParent;
    Ref<SceneObject> _lay, _dress;
    List<Ref<SceneObject>> _layInfos, points;
    List<Ref<DressInfo>> _dressInfos;
    Ref<Text> skinName, skinInfo;
    int clockIndex = 0;  // the one that is tried on

    void Init();
    void CreatInfos();
    void RefreshInfos();
    void LockOrChoose(Ref<DressInfo> cell);
    void Lock(Ref<DressInfo> cell);
    void Look(Ref<DressInfo> cell, bool isDia);
    void Choose(Ref<DressInfo> cell);
    void BtnClick(Ref<SceneObject> btn);
    void Hide(Callback<void()> callback);
    void Start() override;
    void OnEnable() override { Init(); }
    void OnDisable() override;

private:
    void Tell(int skin);
};

// A costume's figure dances now and then.
class DressCdDance : public Component {
public:
    float timer = 0, cd = 0;
    void OnEnable() override;
    void Update() override;
};

void OwnSkin(int skin);                                    // and wear it
void ShowFigure(int skin, const std::string& state = "");  // of the main screen's figures; without a state it poses

}
