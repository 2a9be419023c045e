#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// A gun in the shop. The two highest so far aren't sold, the two below them only for diamonds.
class TankShopItem : public Component {
public:
    Ref<Text> tankName, profit, tankCost, tankLv;
    Ref<Image> tankImg, costImg, costLock;
    Ref<Animator> tankCoin;
    Ref<Sprite> diamImg, coinImg;
    Ref<SceneObject> content, adBtn;
    Ref<Button> buyBtn;
    Ref<Animation> contentAnim;
    TankInfo _info;
    bool isLook = false;  // never reached so far
    int num2 = 0;

    void OnShow(const TankInfo& info);
    void OnRefresh();
    void OnBtnListener(Ref<SceneObject> btn);
    void Add();

private:
    bool forDiamonds() const;
    bool NoRoom();
    void Sold();
};

class TankShopDlg : public MonoSingleton<TankShopDlg, BaseDlg> {
public:
    Ref<SceneObject> item;
    Ref<RectTransform> content;
    List<Ref<TankShopItem>> items;
    Ref<Animation> anim;
    Vector3 v3{600, 0, 0};  // from where a row slides in

    void OnShow(Value obj) override;
    void OnRefresh();
    void OnBtnListener(Ref<SceneObject> btn);
    void Exit();

private:
    Routine OutTime();
};

// A better gun than the one that was bought, for an advert. It is shown with a map: "id", the gun, "upgrade", by how many levels, and
// "callback", which hears the answer.
class AdvancedDlg : public MonoSingleton<AdvancedDlg, BaseDlg> {
public:
    Ref<Image> nextTank, curTank;
    Ref<Text> nextName, curName, nextLV, curLV;
    Ref<SceneObject> hideBtn;
    int planeId = 1, tempId = 1, delayed = 3, time = 0;
    bool go = false;  // the close button is to come

    void OnShow(Value obj) override;
    void Info(int id);
    void ShowBtn() {}
    void OnBtnListener(Ref<SceneObject> btn);
    void Update() override;
    void OnDisable() override;

private:
    Callback<void(bool)> callback;
};

// Behind the door at the end of a road: the next gun of both kinds, and a costume.
class EndShop : public Component {
public:
    List<Ref<Image>> images;
    List<Ref<Text>> names, prices;
    List<Ref<SceneObject>> offers;  // hidden when there is nothing left of a kind
    List<int> _price, _index;
    int getTimes = 0;

    void Init();
    void OnBtnListener(Ref<SceneObject> btn);
    void OnEnable() override;

private:
    void BuyGun(int slot);
    void Put(int slot, Ref<Sprite> picture, const std::string& name, const std::string& price);
};

// A gun that shows off every few seconds.
class TankAnim : public Component {
public:
    float timer = 5;
    Ref<Animation> tank;
    void Start() override { tank = GetComponentInChildren<Animation>(); }
    void Update() override;
    Routine WaitForAnimationPlayOver(Ref<Animation> objWithAnimation, std::string animationName);

private:
    RoutineHandle tankCor;
};

// Stands that turn.
class AirPortRotate : public Component {
public:
    List<Ref<SceneObject>> planes;
    void SelectPlane(int id) { ShowOnly(planes, id - 1); }
    void Start() override { SelectPlane(AppData::Instance().curTank); }
    void Update() override { transform->Rotate({0, -15 * Time::frameTime(), 0}); }
};
class AirportMainView : public MonoSingleton<AirportMainView> {
public:
    Ref<AirPortRotate> airPortRotate;
    Ref<SceneObject> stage;
};
class LayInfo : public Component {
public:
    Ref<Transform> content;
};
class MainTanks : public MonoSingleton<MainTanks> {
public:
    Ref<Transform> rotateObj;
    bool rotateBool = true;
    float speed = 0.5f;
    Ref<Animation> changeSize;
    Ref<ParticleSystem> m_yuanzhu;
    void OnRotate();
    void Update() override;
};

}
