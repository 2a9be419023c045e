#include "minigames/games/app_shell_a/quistam/meta/Shop.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"

DESCRIBE(QuistamEnter::TankShopItem, engine::Component) {
    FIELDS(tankName, profit, tankCost, tankLv, tankImg, costImg, costLock, tankCoin, diamImg, coinImg, content, adBtn, buyBtn, contentAnim)
    STATE(isLook, num2)
    METHODS(OnRefresh, OnBtnListener, Add)
}
DESCRIBE(QuistamEnter::TankShopDlg, shella::BaseDlg) {
    FIELDS(item, content, anim, v3)
    STATE(items)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnRefresh, OnBtnListener)
}
DESCRIBE(QuistamEnter::AdvancedDlg, shella::BaseDlg) {
    FIELDS(nextTank, curTank, nextName, curName, nextLV, curLV, hideBtn, delayed)
    STATE(planeId, tempId, time, go)
    STATIC_ALIAS(_instance, instance)
    METHODS(OnBtnListener, Info, ShowBtn)
}
DESCRIBE(QuistamEnter::EndShop, engine::Component) {
    FIELDS(images, names, prices, offers)
    STATE(_price, _index, getTimes)
    METHODS(Init, OnBtnListener)
}
DESCRIBE(QuistamEnter::TankAnim, engine::Component) { STATE(timer, tank) }
DESCRIBE(QuistamEnter::AirPortRotate, engine::Component) {
    FIELDS(planes)
    METHODS(SelectPlane)
}
DESCRIBE(QuistamEnter::AirportMainView, engine::Component) {
    FIELDS(airPortRotate, stage)
    STATICS(instance)
}
DESCRIBE(QuistamEnter::LayInfo, engine::Component) { FIELDS(content) }
DESCRIBE(QuistamEnter::MainTanks, engine::Component) {
    FIELDS(rotateObj, rotateBool, speed, changeSize, m_yuanzhu)
    STATICS(instance)
    METHODS(OnRotate)
}

namespace QuistamEnter {

// ---- a row -----------------------------------------------------------------------------------------------------------------------

bool TankShopItem::forDiamonds() const {
    const int ahead = AppData::Instance().curMaxTankLevel - _info.id;
    return _info.id > 1 && (ahead == 2 || ahead == 3);
}

void TankShopItem::OnShow(const TankInfo& info) {
    _info = info;
    object->SetActive(true);
    contentAnim->Play("ShopItemCenter");
    OnRefresh();
    buyBtn->interactable(!costLock->object->activeSelf());
}

void TankShopItem::OnRefresh() {
    const auto& data = AppData::Instance();
    const int n = _info.id, highest = data.curMaxTankLevel;
    isLook = !data.tankIds.Contains(n);
    tankName->text(_info.name);
    tankLv->text(Format("LV.{}", n));
    tankImg->sprite(GunPicture(n));
    tankImg->color(isLook ? Color(0, 0, 0) : Color(1, 1, 1));
    adBtn->SetActive(highest == n + 3);
    profit->text(Short(Income(n)) + "/每秒");
    costLock->object->SetActive(n > 1 && (isLook || highest == n || highest == n + 1));
    const bool diamonds = forDiamonds() || highest < n;
    costImg->sprite(diamonds ? diamImg : coinImg);
    tankCost->text(Short(diamonds ? _info.diamonds : GunPrice(n)));
}

bool TankShopItem::NoRoom() {
    if (!AirportManager::Instance->full()) return false;
    LogInfo(_info.id > 1 && !forDiamonds() ? "停车坪已满..." : "已经满...");
    Tip("枪库已满，请先合成或回收枪支");
    return true;
}

void TankShopItem::Sold() {
    tankCoin->SetTrigger("Tank");
    if (auto picture = tankImg->GetComponent<Animator>()) picture->SetTrigger("Shock");
}

void TankShopItem::OnBtnListener(Ref<SceneObject> btn) {
    auto& data = AppData::Instance();
    auto& ui = *UIManager::instance;
    const int n = _info.id;
    num2 = Random::Range(0, 100);
    if (btn->name() == "BuyBtn") {
        const bool diamonds = forDiamonds();
        const double price = diamonds ? _info.diamonds : GunPrice(n);
        double& purse = diamonds ? data.diamonds : data.coinCount;
        if (purse < price) {
            if (diamonds) ui.ShowDlg<GetDiamDlg>();
            else ui.ShowDlg<GetCoinDlg>("金币不足");
        } else if (!NoRoom()) {
            Sold();
            purse -= price;
            if (!diamonds) ++data.coinRatesDic[n];
            Add();
        }
    } else if (btn->name() == "AdBtn")
        Ask("", [self = Ref(this), n](bool watched) {
            if (!watched) return;
            if (!self->NoRoom()) self->Sold();
            AirportManager::Instance->BuyPlaneGiftBox(n);
            RefreshTop();
        });
    PlaySound(SoundId::UIBtn);
    OnRefresh();
    RefreshTop();
}

// Now and then a better one is offered instead.
void TankShopItem::Add() {
    constexpr int Offered = 15;
    const int n = _info.id, highest = AppData::Instance().curMaxTankLevel;
    if (num2 > Offered || highest <= n) return AirportManager::Instance->BuyPlaneGiftBox(n);
    const Callback<void(bool)> answered = [self = Ref(this), n, highest](bool watched) {
        self->NoRoom();  // it is paid, and waits for some
        AirportManager::Instance->BuyPlaneGiftBox(watched ? highest : n);
    };
    UIManager::instance->ShowDlg<AdvancedDlg>(std::map<std::string, Value>{{"id", n}, {"upgrade", highest - n}, {"callback", answered}});
}

// ---- the shop --------------------------------------------------------------------------------------------------------------------

void TankShopDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    StartRoutine(OutTime());
}

Routine TankShopDlg::OutTime() {
    constexpr float Row = 273;
    content->anchoredPosition({content->anchoredPosition().x, 0});
    for (auto& row : items) row->content->transform->localPosition(v3);
    const auto& guns = ConfigManager::instance->tankConfig->infos;
    for (int i = 0; i < guns.count(); ++i) {
        if (i >= items.count()) {
            items.Add(Instantiate(item, content)->GetComponent<TankShopItem>());
            items[i]->name(std::to_string(i));
        }
        items[i]->OnShow(guns[i]);
        co_await Seconds(0.03);
    }
    const int highest = AppData::Instance().curMaxTankLevel;
    Tweens::AnchoredMoveY(content, highest >= 6 ? Row * float(highest - 5) : 0, 0.5f);
    OnRefresh();
}

void TankShopDlg::OnRefresh() { RefreshTop(); }

void TankShopDlg::Exit() {
    Leave(anim, "TankShopDlg_Exit", [] {
        UIManager::instance->HideDlg<TankShopDlg>();
        MainLayer::instance->OnRefresh();
    });
}
void TankShopDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "HideBtn") MainBotton::Home();
}

// ---- a better gun ----------------------------------------------------------------------------------------------------------------

void AdvancedDlg::OnShow(Value obj) {
    const auto& tables = *ConfigManager::instance;
    const auto* offer = obj.If<std::map<std::string, Value>>();
    const auto told = [&](const char* key) {
        const auto found = offer ? offer->find(key) : std::map<std::string, Value>::const_iterator();
        return offer && found != offer->end() ? found->second : Value();
    };
    BaseDlg::OnShow(obj);
    planeId = int(told("id").number(1));
    tempId = planeId + int(told("upgrade").number());
    callback = nullptr;
    Assign(&callback, typeOf<Callback<void(bool)>>, told("callback"));
    time = 0;
    go = true;
    hideBtn->SetActive(false);
    curTank->sprite(GunPicture(planeId));
    nextTank->sprite(GunPicture(tempId));
    curName->text(tables.Gun(planeId).name);
    nextName->text(tables.Gun(tempId).name);
    curLV->text(Format("Lv{}", planeId));
    nextLV->text(Format("Lv{}", tempId));
}

void AdvancedDlg::Info(int id) {
    curTank->sprite(GunPicture(id));
    curName->text(ConfigManager::instance->Gun(planeId).name);
}

void AdvancedDlg::Update() {
    if (!go || ++time < delayed * 60) return;
    hideBtn->SetActive(true);
    go = false;
    time = 0;
}

// Who leaves without an answer has paid for the plain one.
void AdvancedDlg::OnDisable() {
    if (std::exchange(callback, nullptr)) AppData::Instance().waitingGuns.Add(planeId);
}

void AdvancedDlg::OnBtnListener(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    const auto answer = [self = Ref(this)](bool watched) {
        std::exchange(self->callback, nullptr).Try(watched);
        UIManager::instance->HideDlg<AdvancedDlg>();
    };
    if (btn->name() == "HideBtn") answer(false);
    else if (btn->name() == "AdReceiveBtn") Ask("-----", answer);
}

// ---- the shop at the end of a road -----------------------------------------------------------------------------------------------

void EndShop::OnEnable() {
    _price = _index = List<int>(3, 0);
    getTimes = 0;
    Init();
}

void EndShop::Put(int slot, Ref<Sprite> picture, const std::string& name, const std::string& price) {
    offers[slot]->SetActive(true);
    images[slot]->sprite(picture);
    names[slot]->text(name);
    prices[slot]->text(price);
}

void EndShop::Init() {
    const auto& data = AppData::Instance();
    const auto& guns = ConfigManager::instance->tankConfig->infos;
    const auto& skins = ConfigManager::instance->skinConfig->infos;
    const char* kinds[] = {"SQ", "CFQ"};
    for (auto& offer : offers) offer->SetActive(false);
    for (int slot = 0; slot < 2; ++slot)
        for (int i = 0; i < data.GunLock.count(); ++i)
            if (!data.GunLock[i] && guns[i].type == kinds[slot]) {
                _price[slot] = guns[i].price;
                _index[slot] = i;
                Put(slot, GunPicture(i + 1), guns[i].name, std::to_string(guns[i].price));
                break;
            }
    for (int i = 0; i < data.isLock.count(); ++i)
        if (data.isLock[i] != 1 && skins[i].isAD > 0) {
            _index[2] = i;
            Put(2, GameInfo::instance->skins[i], skins[i].name, "免费");
        }
}

void EndShop::BuyGun(int slot) {
    if (!offers[slot]->activeSelf()) return;
    if (AppData::Instance().diamonds >= _price[slot]) {
        UIManager::instance->GetGunMethod(_price[slot], _index[slot], true);
        LogInfo(Format("解锁...{}", _index[slot]));
        offers[slot]->SetActive(false);
    } else if (getTimes++) Tip("钻石不足");
    else UIManager::instance->ShowDlg<GetDiamDlg>();
}

void EndShop::OnBtnListener(Ref<SceneObject> btn) {
    if (ResultLayer::instance->isTouch) return;  // the screen leaves
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "BuyBtn0") BuyGun(0);
    else if (btn->name() == "BuyBtn1") BuyGun(1);
    else if (btn->name() == "BuyBtn2")
        Ask("video_1", [self = Ref(this), skin = _index[2]](bool watched) {
            if (!watched) return;
            OwnSkin(skin);
            GetSkinDlg::instance->isMain = true;
            Report(std::to_string(skin + 37), Format("角色{}解锁", ConfigManager::instance->skinConfig->infos[skin].name));
        });
}

// ---- shows -----------------------------------------------------------------------------------------------------------------------

void TankAnim::Update() {
    if ((timer -= Time::frameTime()) > 0) return;
    timer = 5;
    if (!tank) return;
    tank->Play("Attack");
    StopRoutine(tankCor);
    tankCor = StartRoutine(WaitForAnimationPlayOver(tank, "Attack"));
}
Routine TankAnim::WaitForAnimationPlayOver(Ref<Animation> objWithAnimation, std::string animationName) {
    co_await Seconds(objWithAnimation->Clip(animationName).length);
    if (tank) tank->Play("Idle");
}

void MainTanks::OnRotate() {
    if (Input::touchCount() != 1 || Input::GetTouch(0).phase != TouchPhase::Moved) return;
    const float way = Input::GetTouch(0).delta.x;
    if (way != 0) LogInfo(way > 0 ? "向左..." : "向右...");
    rotateObj->Rotate({0, -speed * way, 0}, true);
}
void MainTanks::Update() {
    if (rotateBool) rotateObj->Rotate({0, 0.5f, 0}, true);
}

}
