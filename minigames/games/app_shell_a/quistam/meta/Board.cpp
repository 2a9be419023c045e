#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "engine/animation/tween.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/meta/BoardDialogs.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"

DESCRIBE(QuistamEnter::DragOnPic, shella::MergeItem) { FIELDS(Take, giftId) }
DESCRIBE(QuistamEnter::Box, shella::MergeSlot) {
    FIELDS(upAnim, airDrop, giftObj, mergePlanePartic)
    STATE(timer, curTankProfit, isUp)
    METHODS(SetAirdropId, SetBuyPlaneId, StopGiftBoxCoroutine, HidePartic, ShowUpLv)
    OVERLOAD(ShowMerge, void(Ref<QuistamEnter::DragOnPic>, bool))
}
DESCRIBE(QuistamEnter::LayoutBox, shella::MergeLayout) {}
DESCRIBE(QuistamEnter::DelArea, shella::RecycleArea) {}
DESCRIBE(QuistamEnter::AirportManager, shella::MergeGrid) {
    STATE(elapse, airdropTime)
    ALIAS(layoutBoxes, layoutBox)
    STATICS(Instance)
    METHODS(CreateAirport, CreateAirdrop, CreateGiftBox, BuyPlaneGiftBox, ShowEffectNewPlane)
}

namespace QuistamEnter {

double GunPrice(int level) {
    const auto& data = AppData::Instance();
    const auto bought = data.coinRatesDic.find(level);
    const double times = bought == data.coinRatesDic.end() ? 0 : bought->second;
    return std::floor(level == 1 ? std::pow(double(data.growth1), times) * 100
                                 : std::pow(2.15, level - 2) * 1600 * std::pow(double(data.growth2), times));
}

static float Period(int level) { return 50.4f / (float(level) + 8.6f) + 1; }
double Income(int level) { return std::exp2(level - 1) * 6 / Period(level) / 2; }

// ---- what stands there -----------------------------------------------------------------------------------------------------------

void DragOnPic::Refresh() {
    if (id < 1) return;
    if (_id) _id->text(std::to_string(id));
    if (Take) Take->SetActive(id == AppData::Instance().curTank);
    GetComponent<Image>()->sprite(GunPicture(id));
}

void DragOnPic::OnPointerClick(PointerEvent&) {
    if (id == shella::MergeSlot::Closed)
        if (auto box = GetComponentInParent<Box>()) box->Open(this);
}

// ---- a slot ----------------------------------------------------------------------------------------------------------------------

void Box::SetId(int id) {
    MergeSlot::SetId(id);
    timer = 0;
    const int player = AppData::Instance().playerLevel;
    if (id == Closed) Gift(player < 5 ? 1 : player / 2 - 1 + (player % 2 ? Random::Range(0, 2) : 0), nullptr);
}
void Box::SetAirdropId(int) {
    const int player = AppData::Instance().playerLevel;
    MergeSlot::SetId(Empty);
    Gift(player < 5 ? 1 : player / 2 + (player % 2 ? Random::Range(0, 2) : 0), airDrop);
}
void Box::SetBuyPlaneId(int level) {
    MergeSlot::SetId(Empty);
    Gift(level, airDrop);
}

void Box::Gift(int level, Ref<Sprite> picture) {
    constexpr float Time = 0.5f;
    auto gift = Instantiate(giftObj, airPort->transform)->GetComponent<DragOnPic>();
    gift->id = Closed;
    gift->giftId = level;
    if (picture) gift->GetComponent<Image>()->sprite(picture);
    const auto t = gift->transform;
    t->localPosition({0, 800, 0});
    gift->object->SetActive(true);
    Tweens::PathTo(t, {{0, 800, 0}, {0, 0, 0}, {0, 30, 0}, {0, 0, 0}}, Time, {.kind = PathKind::CatmullRom, .local = true})
        .SetEase(Ease::InOutSine)
        .OnComplete([self = Ref(this), gift] {
            self->StopGiftBoxCoroutine();
            self->opening_ = self->StartRoutine(self->OpenLater(gift));
        });
}

Ref<DragOnPic> Box::Gift() const {
    const auto item = airPort->GetComponentInChildren<DragOnPic>(true);
    return item && item->id == Closed ? item : nullptr;
}
void Box::OnEnable() {  // hidden with the screen, it has stopped opening
    if (const auto gift = Gift()) opening_ = StartRoutine(OpenLater(gift));
}

void Box::StopGiftBoxCoroutine() { StopRoutine(std::exchange(opening_, {})); }

Routine Box::OpenLater(Ref<DragOnPic> gift) {
    co_await Seconds(5);
    if (!gift) co_return;
    if (auto lid = gift->GetComponent<Animation>()) lid->Play("GiftBox");
    co_await Seconds(0.5);
    if (gift) Open(gift);
}

void Box::Open(Ref<DragOnPic> gift) {
    if (gift->dying()) return;
    const int level = std::max(gift->giftId, 1);
    DestroyNow(gift->object);
    Put(level);
    timer = 0;
    const auto& now = DynamicData::Instance();
    if (now.isEnd && now.isAirportManager) particle->Play();
    AirportManager::Instance->SaveAirInfo();
    AirportManager::Instance->SaveSoon();
}

void Box::ShowMerge(Ref<shella::MergeItem> item) { ShowMerge(As<DragOnPic>(item), AirportManager::Instance->isNew); }
void Box::ShowMerge(Ref<DragOnPic> go, bool yes) {
    for (auto& half : {img1, img2}) half->sprite(GunPicture(go->id));
    if (!yes && mergePlanePartic) {
        auto burst = Instantiate(mergePlanePartic, UIManager::instance->layerRoot);
        burst->transform->position(transform->position());
        burst->SetActive(true);
    }
    timer = 0;
    MergeSlot::ShowMerge(go);
    if (!yes) HidePartic();  // else once the new gun's dialog has closed
}

bool ReachLevel() {
    auto& data = AppData::Instance();
    const double needed = 6 * double(std::pow(2.2f, float(data.playerLevel - 1)));
    if (data.curLevelExp < needed) return false;
    data.curLevelExp -= needed;
    ++data.playerLevel;
    UIManager::instance->ShowDlg<UpgradeDlg>();
    return true;
}
void Box::HidePartic() {
    isUp |= ReachLevel();
    if (auto screen = MainLayer::instance) screen->OnRefresh();
}

void Box::Update() {
    timer += Time::unscaledFrameTime() * AppData::Instance().quickRate;
    const int level = GetId();
    if (level < 1 || timer <= Period(level)) return;
    timer = 0;
    Pay(level);
}

void Box::Pay(int level) {
    auto& data = AppData::Instance();
    curTankProfit = int64_t(std::exp2(level - 1) * 6 * data.tankProfitRate) / 2;
    upAnim->SetTrigger("Tank");
    upAnim->GetComponentInChildren<Text>(true)->text("+" + Short(double(curTankProfit)));
    data.coinCount += double(curTankProfit);
    if (auto screen = MainLayer::instance) screen->CoinBeat();
}

// ---- the board -------------------------------------------------------------------------------------------------------------------

void AirportManager::Awake() {
    MergeGrid::Awake();
    Instance = this;
}
void AirportManager::Start() {
    LoadAirportInfo();
    Lay();
    MainLayer::instance->FreshTake();
}
// More slots than four in a row are smaller, about the middle row.
void AirportManager::Lay() {
    constexpr float InRow = 4;
    layoutBox->RefreshLayout();
    const auto shown = std::ranges::count_if(layoutBox->boxes, [](auto& box) { return box->object->activeSelf(); });
    layoutBox->transform->parent()->localScale(Vector3::one * std::min(InRow / std::ceil(float(shown) / 3), 1.f));
}
void AirportManager::OnDestroy() {
    if (Instance.object() == this) Instance = nullptr;
}

void AirportManager::Update() {
    constexpr float ByAir = 0.25f, GiftEvery = 90;
    auto& waiting = AppData::Instance().waitingGuns;
    if (!waiting.empty() && !full()) BuyPlaneGiftBox(waiting.Take(0));
    airdropTime += Time::frameTime();
    if (AppData::Instance().airdropCount > 0 && airdropTime > ByAir) {
        airdropTime = 0;
        CreateAirdrop();
    }
    elapse += Time::frameTime();
    if (elapse > GiftEvery && AppData::Instance().Knows(GuideId::SynthesisTank)) {
        elapse = 0;
        CreateGiftBox();
    }
}

void AirportManager::CreateAirdrop() {
    const auto box = As<Box>(layoutBox->GetEmptyBox());
    if (!box) return;
    box->SetAirdropId(shella::MergeSlot::Closed);
    --AppData::Instance().airdropCount;
    SaveAirInfo();
}
void AirportManager::CreateGiftBox() {
    if (auto box = layoutBox->GetEmptyBox()) {
        box->SetId(shella::MergeSlot::Closed);
        SaveAirInfo();
    }
}
void AirportManager::BuyPlaneGiftBox(int level) {
    if (auto box = As<Box>(layoutBox->GetEmptyBox())) {
        box->SetBuyPlaneId(level);
        SaveAirInfo();
    } else AppData::Instance().waitingGuns.Add(level);
}

void AirportManager::SaveAirInfo() {
    MergeGrid::SaveAirInfo();
    auto& data = AppData::Instance();
    for (int i = 0; i < layoutBox->boxes.count(); ++i)  // a closed box is kept as the gun in it
        if (const auto gift = As<Box>(layoutBox->boxes[i])->Gift()) data.airIds[i] = std::max(gift->giftId, 1);
    data.averageProfit = std::max<int64_t>(BoardIncome(), 1);
    if (auto screen = MainLayer::instance) screen->OnRefresh();
}

void AirportManager::TellDrag(bool begins) const {
    copyOfQuistam.events->TriggerEvent(begins ? EventKey::EventShowDel : EventKey::EventHideDel);
}

bool AirportManager::Merges(int id) const {
    constexpr int Highest = 48;
    return id < Highest && id < ConfigManager::instance->tankConfig->infos.count();
}

void AirportManager::OnMerge(int id) {
    auto& data = AppData::Instance();
    data.curLevelExp += std::exp2(id - 1);
    isNew = data.curMaxTankLevel <= id;
    if (!isNew) return;
    data.tankIds.Add(++data.curMaxTankLevel);
    UIManager::instance->ShowDlg<MergeDlg>(id);
}

void AirportManager::OnDropped(int id, Ref<SceneObject> on) {
    if (!on) return LogInfo("刷新1...");
    if (on->GetComponent<DragOnPic>()) LogInfo("合成...");
    if (on->tag != "AirportMain") return;
    AppData::Instance().curTank = id;
    MainLayer::instance->CheckLv();
    MainLayer::instance->FreshTake();
    ShowGunInHand();
}

}
