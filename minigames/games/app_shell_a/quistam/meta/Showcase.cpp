#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"

DESCRIBE(QuistamEnter::Showroom, engine::Component) { FIELDS(camera, pictures, fillsScreen) }
DESCRIBE(QuistamEnter::GunStand, engine::Component) {
    FIELDS(gunTrs)
    STATE(gun_L)
    METHODS(SelectTank, Hide)
}
DESCRIBE(QuistamEnter::GunShow, QuistamEnter::GunStand) { STATICS(instance) }
DESCRIBE(QuistamEnter::ShowGun, QuistamEnter::GunStand) { STATICS(instance) }
DESCRIBE(QuistamEnter::ShowMainPlayer, engine::Component) { STATICS(instance) }
DESCRIBE(QuistamEnter::ShowPlayer, QuistamEnter::Dressed) {
    FIELDS(gunParTrs, experienceID, mainObj, mergeObj, mergeGunList)
    STATE(gun_L)
    STATICS(instance)
    METHODS(SelectTank, SelectMergeGun, CheckCloth, Experience, Hide)
}
DESCRIBE(QuistamEnter::GunLayInfo, engine::Component) { FIELDS(content) }
DESCRIBE(QuistamEnter::GunInfo, engine::Component) {
    FIELDS(gun, choose, PutBtn)
    STATE(index)
}
DESCRIBE(QuistamEnter::GunPack, QuistamEnter::Panel) {
    FIELDS(_layParent, nameDi, _gunLay, _gunInfo, Name, rongliang, fanwei, danshu, gunType, points, dian)
    STATE(_gunLayInfos, _gunInfos)
    STATIC_ALIAS(_instance, instance)
    METHODS(Init, CreatInfos, RefreshInfos, LockOrChoose, BtnClick, Hide)
}
DESCRIBE(QuistamEnter::DressInfo, engine::Component) {
    FIELDS(skins, PutBtn, noLock, choose, clock, dia, ad, table, price, adSlider)
    STATE(index)
}
DESCRIBE(QuistamEnter::DressPack, QuistamEnter::Panel) {
    FIELDS(layout, _layParent, _lay, _dress, skinName, skinInfo, points)
    STATE(_layInfos, _dressInfos, clockIndex)
    STATIC_ALIAS(_instance, instance)
    METHODS(Init, CreatInfos, RefreshInfos, LockOrChoose, Lock, Look, Choose, BtnClick, Hide)
}
DESCRIBE(QuistamEnter::DressCdDance, engine::Component) { STATE(timer, cd) }

namespace QuistamEnter {

List<Ref<SceneObject>> GunsOf(Ref<Transform> hand, int layer);

// ---- figures and guns ------------------------------------------------------------------------------------------------------------

void Showroom::Awake() {
    constexpr int Size = 512;
    const auto picture =
        fillsScreen ? RenderTexture::Create(Screen::deviceWidth(), Screen::deviceHeight()) : RenderTexture::Create(Size, Size);
    camera->targetTexture = picture;
    for (auto& image : pictures) image->texture(picture);
}

static void Select(const List<Ref<SceneObject>>& guns, int id) {
    ShowOnly(guns, id - 1);
    if (id >= 1 && id <= guns.count()) AppData::Instance().nowPlayerID = id - 1;
}

void GunStand::Awake() {
    for (auto& gun : gunTrs->children()) gun_L.Add(gun->object);
}
void GunStand::SelectTank(int id) { Select(gun_L, id); }

void ShowPlayer::Awake() {
    MonoSingleton::Awake();
    gun_L = GunsOf(gunParTrs, LayerId::UIPlayer);
}
void ShowPlayer::Start() {
    SelectTank(AppData::Instance().curTank);
    CheckCloth(AppData::Instance().skinID);
}
void ShowPlayer::SelectTank(int id) {
    if (mainObj) mainObj->SetActive(true);
    if (mergeObj) mergeObj->SetActive(false);
    Select(gun_L, id);
}
void ShowPlayer::SelectMergeGun(int id) {
    if (mainObj) mainObj->SetActive(false);
    if (mergeObj) mergeObj->SetActive(true);
    ShowOnly(mergeGunList, id - 1);
    Select(gun_L, id);
}

static void OnBoth(Ref<Animator> figure, const std::function<void(Animator&)>& f) {
    f(*figure);
    if (figure->transform->childCount() > 2)
        if (auto rider = figure->transform->child(2)->GetComponent<Animator>()) f(*rider);
}

void ShowFigure(int skin, const std::string& state) {
    const auto& figures = MainLayer::instance->animators;
    if (figures.empty()) return;
    const auto shown = figures[std::min(skin, figures.count() - 1)];  // the last one wears whatever has no figure
    for (auto& figure : figures) {
        figure->object->NeedComponent<DressCdDance>();
        figure->object->SetActive(figure == shown);
    }
    const std::string pose = "dress" + std::to_string(Random::Range(0, 2));
    OnBoth(shown, [&](Animator& a) { state.empty() ? a.SetTrigger(pose) : a.Play(state); });
}

static void Wear(int skin) {
    AppData::Instance().skinID = skin;
    if (auto show = ShowPlayer::instance) show->CheckCloth(skin);
    Player::instance->CheckCloth();
}

void OwnSkin(int skin) {
    auto& data = AppData::Instance();
    const auto& info = ConfigManager::instance->skinConfig->infos[skin];
    data.isLock[skin] = 1;
    ++data.lockNum;
    Wear(skin);
    UIManager::instance->ShowDlg<GetSkinDlg>(info.name);
    GetSkinDlg::instance->isMain = false;
    UIManager::instance->UICaiDai();
    LogInfo(Format("解锁...{}", skin));
    ShowFigure(skin, "winner0");
}

void DressCdDance::OnEnable() {
    timer = 0;
    cd = AppData::Instance().dressDanceCd;
}
void DressCdDance::Update() {
    if ((timer += Time::frameTime()) < cd) return;
    timer = 0;
    OnBoth(GetComponent<Animator>(), [](Animator& a) { a.Play("winner0"); });
}

// ---- guns ------------------------------------------------------------------------------------------------------------------------

void GunPack::OnEnable() {
    ShowOnly(points, 0);
    for (auto& ornament : dian) ornament->SetActive(false);
    nameDi->localScale({});
    _layParent->object->SetActive(false);
    Leave("GunPackOpen", [self = Ref(this)] {
        Tweens::ScaleTo(self->nameDi, 1, 0.2f).SetEase(Ease::OutSine).OnComplete([self] {
            self->_layParent->object->SetActive(true);
            self->Init();
            for (auto& ornament : self->dian) ornament->SetActive(true);
        });
    });
}

void GunPack::Init() {
    if (_layParent->childCount()) RefreshInfos();
    else CreatInfos();
}

void GunPack::CreatInfos() {
    for (int row = 0; row < 2; ++row) _gunLayInfos.Add(Instantiate(_gunLay, _layParent)->GetComponent<GunLayInfo>());
    RefreshInfos();
}

void GunPack::RefreshInfos() {
    const auto& data = AppData::Instance();
    const auto& guns = ConfigManager::instance->tankConfig->infos;
    for (int i = 0; i < data.GunLock.count(); ++i) {  // also those that came since
        if (!data.GunLock[i] || std::ranges::any_of(_gunInfos, [i](auto& known) { return known->index == i; })) continue;
        auto item = Instantiate(_gunInfo, _gunLayInfos[guns[i].type == "SQ" ? 0 : 1]->content)->GetComponent<GunInfo>();
        item->index = i;
        item->gun->sprite(GunPicture(i + 1));
        _gunInfos.Add(item);
    }
    const auto& inHand = ConfigManager::instance->Gun(data.curTank);
    Name->text(inHand.name);
    rongliang->text(std::to_string(inHand.rongliang));
    fanwei->text(std::to_string(inHand.fanwei));
    danshu->text(std::to_string(inHand.danshu));
    for (auto& item : _gunInfos) {
        item->choose->SetActive(item->index + 1 == data.curTank);
        OnClick(item->PutBtn, [self = Ref(this), item] {
            PlaySound(SoundId::UIBtn);
            self->LockOrChoose(item);
        });
    }
}

void GunPack::LockOrChoose(Ref<GunInfo> gun) {
    AppData::Instance().curTank = gun->index + 1;
    MainLayer::instance->CheckLv();
    MainLayer::instance->OnRefresh();
    LogOrdinaryError(Format("选择...{}", gun->index));
    RefreshInfos();
    ShowGunInHand();
}

void GunPack::BtnClick(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "CloseBtn") object->SetActive(false);
}
void GunPack::Hide(Callback<void()> callback) {
    Leave("gunOutAnima", [self = Ref(this), callback] {
        Callback(callback).Try();
        self->object->SetActive(false);
    });
}

// ---- costumes --------------------------------------------------------------------------------------------------------------------

void DressPack::Start() {
    constexpr float Heights[] = {-20, -115, -150};
    if (auto app = App::instance) layout->localPosition({layout->localPosition().x, Heights[app->longScreen], 0});
}

void DressPack::Tell(int skin) {
    const auto& info = ConfigManager::instance->skinConfig->infos[skin];
    skinName->text(info.name);
    skinInfo->text(info.info);
}

void DressPack::Init() {
    clockIndex = AppData::Instance().skinID;
    Tell(clockIndex);
    ShowFigure(clockIndex);
    if (auto show = ShowPlayer::instance) show->CheckCloth(clockIndex);
    if (_dressInfos.empty()) CreatInfos();
    else RefreshInfos();
}

void DressPack::CreatInfos() {
    constexpr int InRow = 6;
    for (int i = 0; i < AppData::Instance().isLock.count(); ++i) {
        if (i % InRow == 0) _layInfos.Add(Instantiate(_lay, _layParent));
        auto cell = Instantiate(_dress, _layInfos.Last()->transform)->GetComponent<DressInfo>();
        cell->index = i;
        _dressInfos.Add(cell);
    }
    RefreshInfos();
}

void DressPack::RefreshInfos() {
    const auto& data = AppData::Instance();
    const auto& pictures = GameInfo::instance->skins;
    for (auto& cell : _dressInfos) {
        const int i = cell->index;
        const auto& info = ConfigManager::instance->skinConfig->infos[i];
        const bool owned = data.isLock[i] == 1;
        cell->table->SetActive(!owned && info.isAD == -1);
        cell->ad->SetActive(!owned && info.isAD > 0);
        cell->dia->SetActive(!owned && info.isAD == 0);
        cell->adSlider->text(Format("{}/{}", data.adLock[i], info.isAD));
        cell->price->text(std::to_string(info.isLock));
        for (auto& picture : cell->skins) picture->sprite(pictures[i]);
        cell->noLock->SetActive(!owned);
        cell->choose->SetActive(owned && i == data.skinID);
        cell->clock->SetActive(!owned && i == clockIndex && i != data.skinID);
        OnClick(cell->PutBtn, [self = Ref(this), cell] {
            PlaySound(SoundId::UIBtn);
            self->LockOrChoose(cell);
        });
    }
}

void DressPack::LockOrChoose(Ref<DressInfo> cell) {
    auto& data = AppData::Instance();
    const int i = cell->index, videos = ConfigManager::instance->skinConfig->infos[i].isAD;
    if (data.isLock[i] == 1) Choose(cell);
    else if (videos == 0) {
        if (data.coinCount >= data.isLock[i]) {
            data.coinCount -= data.isLock[i];
            LogInfo("花费金币购买...");
            Lock(cell);
            RefreshTop();
        } else {
            LogInfo("金币不足...");
            Look(cell, true);
        }
    } else if (videos > 0)
        Ask("video_5", [self = Ref(this), cell, i, videos](bool watched) {
            if (!watched) return;
            const bool enough = ++AppData::Instance().adLock[i] >= videos;
            LogOrdinaryError(enough ? "广告次数足够解锁。。。" : "广告次数不足..");
            if (enough) self->Lock(cell);
            else self->Look(cell, false);
            self->RefreshInfos();
        });
    else {
        LogInfo("转盘解锁、、、");
        Look(cell, false);
    }
    RefreshInfos();
}

void DressPack::Lock(Ref<DressInfo> cell) {
    PlaySound(SoundId::PaySkin);
    OwnSkin(cell->index);
    Tell(cell->index);
}

void DressPack::Look(Ref<DressInfo> cell, bool isDia) {
    clockIndex = cell->index;
    LogInfo(Format("预览...{}", clockIndex));
    Tell(clockIndex);
    ShowFigure(clockIndex);
    if (auto show = ShowPlayer::instance) show->CheckCloth(clockIndex);
    if (isDia) Tip("金币不足");
}

void DressPack::Choose(Ref<DressInfo> cell) {
    clockIndex = cell->index;
    LogInfo(Format("选择...{}", clockIndex));
    Wear(clockIndex);
    Tell(clockIndex);
    ShowFigure(clockIndex);
}

void DressPack::OnDisable() {
    if (auto show = ShowPlayer::instance) show->CheckCloth(AppData::Instance().skinID);
}
void DressPack::BtnClick(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "CloseBtn") Hide({});
}
void DressPack::Hide(Callback<void()> callback) {
    Leave("dressOutAnima", [self = Ref(this), callback] {
        if (auto model = MainLayer::instance->_dressModel) model->SetActive(false);
        Callback(callback).Try();
        self->object->SetActive(false);
        MainBotton::Home();
    });
}

}
