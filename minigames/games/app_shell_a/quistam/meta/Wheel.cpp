#include "minigames/games/app_shell_a/quistam/meta/Wheel.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"

DESCRIBE(QuistamEnter::Chests) {
    FIELDS(coinReward, diaReward, coinReward2, coinAnima, diaAnima, coinAnima2, skinAnima, gotCoin, gotDia, gotCoin2, gotSkin, _skin)
}
DESCRIBE(QuistamEnter::Turntable, QuistamEnter::Panel) {
    FIELDS(chests, tableSlider, tableText, continuousTime, turnInfo, turnSpeed, pro, qiangLvTextList, qiangIconList, animators, adBtn,
           freeBtn)
    STATE(isTwo, _time, index, num0, allNum, turnBool, endAngle, num2, num3, num4)
    QUISTAM_CHESTS
    STATICS(Instance)
    METHODS(BtnClick, SetNum, FreshGot, RandomIndex, Hide)
    METHOD(Ref, [](engine::Ref<QuistamEnter::Turntable> self) { self->Ref_(); })
}
DESCRIBE(QuistamEnter::Pointer, engine::Component) { FIELDS(speed, obj) }

namespace QuistamEnter {

// ---- chests ----------------------------------------------------------------------------------------------------------------------

constexpr float Coins = 50000, Diamonds = 100, LastCoins = 500000;
static double Doubled(float amount) { return double(amount * std::exp2(float(AppData::Instance().Multiple))); }

void Chests::Label() const {
    coinReward->text(Format("+{}", Doubled(Coins)));
    diaReward->text(Format("+{}", Doubled(Diamonds)));
    coinReward2->text(Format("+{}", Doubled(LastCoins)));
}

void Chests::Fresh(int filled) {
    const auto& data = AppData::Instance();
    const auto next = std::ranges::find_if(data.tableLock, [&](int skin) { return data.isLock[skin] != 1; });
    isGetSkin = next != data.tableLock.end();
    if (isGetSkin) _skin->sprite(GameInfo::instance->skins[skinIndex = *next]);
    coinAnima2->object->SetActive(!isGetSkin);
    skinAnima->object->SetActive(isGetSkin);
    gotCoin->SetActive(filled > 4);
    gotDia->SetActive(filled > 9);
    gotCoin2->SetActive(false);
    gotSkin->SetActive(false);
}

void Chests::Open(Component& owner, int filled, int last, Callback<void()> done) {
    if (filled != 5 && filled != 10 && filled != last) return done.Try();
    const bool costume = filled == last && isGetSkin;
    const auto lid = filled == 5 ? coinAnima : filled == 10 ? diaAnima : costume ? skinAnima : coinAnima2;
    lid->Play("rewardAnima");
    owner.StartRoutine(UIManager::AnimListener(lid, "rewardAnima", [skin = skinIndex, filled, costume, done] {
        if (costume) {
            Report(std::to_string(skin + 37), Format("角色{}解锁", ConfigManager::instance->skinConfig->infos[skin].name));
            OwnSkin(skin);
        } else if (filled == 10) {
            const double amount = Doubled(Diamonds);
            Announce(5, Format("恭喜获得{}钻石", Short(amount)), amount, 0, true);
        } else {
            const double amount = Doubled(filled == 5 ? Coins : LastCoins);
            Announce(0, Format("恭喜获得{}金币", Short(amount)), 0, amount, true);
        }
        ShowTop();
        Callback(done).Try();
    }));
}

// ---- the wheel -------------------------------------------------------------------------------------------------------------------

constexpr int Slots = 12, Round = 20;

void Turntable::Awake() {
    Instance = this;
    const auto& data = AppData::Instance();
    if (data.drawnSlot < 0) return;
    isTwo = data.drawnCounts;
    TurnTo(data.drawnSlot);
}

void Turntable::OnEnable() {
    auto& data = AppData::Instance();
    isTwo &= turnBool;  // a spin that was left goes on
    SetNum();
    if (turnBool) chests.Fresh(data.tableNum);
    else FreshGot();
    chests.Label();
    if (auto bar = TopDlg::instance) bar->Hide();
    for (int i = 0; i < animators.count(); ++i) animators[i]->object->SetActive(i == data.skinID);
    num2 = std::max(data.curMaxTankLevel - 2, 1);
    num3 = std::max(data.curMaxTankLevel - 3, 1);
    num4 = std::max(data.curMaxTankLevel - 4, 1);
    const int guns[] = {num2, num3, num4};
    for (int i = 0; i < qiangLvTextList.count(); ++i) {
        qiangLvTextList[i]->text(Format("{}级枪", guns[i % 3]));
        qiangIconList[i]->sprite(GunPicture(guns[i % 3]));
    }
    allNum = 0;
    for (int weight : pro) allNum += weight;
    adBtn->interactable(!turnBool);
    freeBtn->SetActive(!data.freeBtnBool);
    adBtn->object->SetActive(data.freeBtnBool);
}

void Turntable::OnDisable() {
    if (Tweens::IsTweening(turnInfo)) {
        Tweens::KillTarget(turnInfo);
        turnBool = true;
    }
    if (auto screen = MainLayer::instance; screen && screen->object->active()) ShowTop();
}

void Turntable::SetNum() {
    const int spins = AppData::Instance().tableNum;
    tableText->text(Format("{}/20次", spins));
    tableSlider->fillAmount(float(spins) / Round);
}

void Turntable::FreshGot() {
    auto& data = AppData::Instance();
    if (data.tableNum >= Round) {
        data.tableNum = 0;
        ++data.Multiple;
    }
    chests.Fresh(data.tableNum);
}

void Turntable::SpinLook() {
    adBtn->interactable(false);
    for (auto& figure : animators) {
        figure->SetTrigger("zhuanpan");
        if (figure->transform->childCount() > 2)
            if (auto rider = figure->transform->child(2)->GetComponent<Animator>()) rider->SetTrigger("zhuanpan");
    }
}

void Turntable::BtnClick(Ref<SceneObject> button) {
    auto& data = AppData::Instance();
    PlaySound(SoundId::UIBtn);
    if (turnBool || Tweens::IsTweening(turnInfo)) return;
    isTwo = false;
    if (button->name() == "AdBtn") {
        SpinLook();
        Ask("------", [self = Ref(this)](bool watched) {
            if (watched) {
                ++AppData::Instance().tableNum;
                self->SetNum();
            }
            self->isTwo = watched;  // only a counted spin can fill a chest
            self->RandomIndex();
        });
    } else if (button->name() == "FreeBtn" && !data.freeBtnBool) {
        ++data.tableNum;
        SetNum();
        SpinLook();
        data.freeBtnBool = isTwo = true;
        freeBtn->SetActive(false);
        adBtn->object->SetActive(true);
        RandomIndex();
    }
}

void Turntable::RandomIndex() {
    auto& data = AppData::Instance();
    num0 = allNum > 0 ? Random::Range(0, allNum) : 0;
    data.drawnSlot = Slots - 1;
    data.drawnCounts = isTwo;
    for (int slot = 0, sum = 0; slot < std::min(pro.count(), Slots - 1); ++slot)
        if (num0 < (sum += pro[slot])) {
            data.drawnSlot = slot;
            break;
        }
    _time = Time::gameTime() + continuousTime;
    TurnTo(data.drawnSlot);
}

void Turntable::TurnTo(int slot) {
    index = slot;
    turnBool = true;
    endAngle = 720 - 30 * float(index);
}

void Turntable::Update() {
    if (!turnBool) return;
    if (Time::gameTime() < _time) return turnInfo->Rotate({0, 0, float(turnSpeed) * Time::frameTime()});
    turnBool = false;
    Tweens::LocalRotateTo(turnInfo, {0, 0, endAngle + 360}, 3, TurnMode::FullTurns).OnComplete([self = Ref(this)] {
        self->StartRoutine(self->RewardInfo());
    });
}

Routine Turntable::RewardInfo() {
    co_await NextFrame();
    AppData::Instance().drawnSlot = -1;
    const int spins = AppData::Instance().tableNum;
    isTwo = isTwo && (spins == 5 || spins == 10 || spins == Round);
    Callback<void()> then;
    if (isTwo) then = {this, &Turntable::Reward};
    else adBtn->interactable(true);
    if (index % 2) {
        const int guns[] = {num2, num3, num4}, level = guns[index / 2 % 3];
        AirportManager::Instance->BuyPlaneGiftBox(level);
        Announce(1, Format("恭喜获得一把{}级枪支", level), 0, 0, true, then);
        RewardTip::instance->turntTipInfo.imgList[1]->GetComponent<Image>()->sprite(GunPicture(level));
        co_return;
    }
    if (index % 6 == 2) Announce(4, "恭喜获得1小时金币收益", 0, 3600, true, then);
    else {
        const int amount = index % 6 == 0 ? 50 : 100;
        Announce(5, Format("恭喜获得{}钻石", amount), amount, 0, true, then);
    }
    ShowTop();
}

void Turntable::Reward() {
    chests.Open(*this, AppData::Instance().tableNum, Round, [self = Ref(this)] {
        self->FreshGot();
        self->chests.Label();
        self->adBtn->interactable(true);
        const int skin = AppData::Instance().skinID;
        for (int i = 0; i < self->animators.count(); ++i) self->animators[i]->object->SetActive(i == skin);
    });
}

void Turntable::Hide(Callback<void()> after) {
    Leave("TurntableOut", [self = Ref(this), after] {
        Callback(after).Try();
        self->object->SetActive(false);
        MainBotton::Home();
    });
}

void Pointer::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (other->object->tag != "UIPointer") return;
    PlaySound(SoundId::TurnAudio);
    obj->localRotation(qu1);
}

}
