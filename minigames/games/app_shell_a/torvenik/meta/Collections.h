#pragma once
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

// What the main layer collects: heroes, weapons, trails, and worlds.
namespace TorvenikEnter {

// An entry. Who owns it wears it by a tap; who doesn't buys it, waits for its day of the sign-in, or borrows it for an advert.
class CollectionItem : public Component {
public:
    List<Ref<SceneObject>> objType;  // its badge, by the way it is had
    int index = 0;
    Ref<SceneObject> select, lockObj, lockSelect;  // worn; locked; looked at while locked
    Ref<ParticleSystem> unLockEff;
    Ref<Text> buyNum, signDay;
    Ref<Animation> lockAnim;
    Ref<Image> bg;
    bool lockBool = false;  // owned

    void Init();
    void BtnClick();
    void ActBuy();
    void ActAd();
    void Own() { Owned()[index] = true; }
    void Unlock();
    void OnEnable() override;

protected:
    struct Terms {
        UnlockWay type{};
        int price = 0;
    };
    virtual Terms Row() const = 0;
    virtual List<bool>& Owned() const = 0;
    virtual int& Current() const = 0;
    virtual TryType Trial() const = 0;
    virtual void Preview() const = 0;
    virtual void Strength() const {}  // shows what it would give
    virtual void Redraw() const = 0;  // all of its kind
    virtual void Tell() const = 0;    // the statistics that it was unlocked

private:
    void Wear();
    Terms terms_;
    bool lockBool2 = false;  // its purchase is under way
};

class HeroItem : public CollectionItem {
    Terms Row() const override;
    List<bool>& Owned() const override { return AppData::instance().lockPlayerBool; }
    int& Current() const override { return AppData::instance().nowPlayerId; }
    TryType Trial() const override { return TryType::Hero; }
    void Preview() const override;
    void Strength() const override;
    void Redraw() const override { MainLayer::instance->HeroItemInit(); }
    void Tell() const override;
};

class WeaponItem : public CollectionItem {
    Terms Row() const override;
    List<bool>& Owned() const override { return AppData::instance().unLockWeaponBool; }
    int& Current() const override { return AppData::instance().weaponId; }
    TryType Trial() const override { return TryType::Weapon; }
    void Preview() const override { RewardPlayer::instance->ShowWeapon(index); }
    void Strength() const override;
    void Redraw() const override { MainLayer::instance->WeaponItemInit(); }
    void Tell() const override;
};

class EffectItem : public CollectionItem {
    Terms Row() const override;
    List<bool>& Owned() const override { return AppData::instance().unLockTailBool; }
    int& Current() const override { return AppData::instance().tailId; }
    TryType Trial() const override { return TryType::Effect; }
    void Preview() const override { RewardPlayer::instance->ShowTrialList(index); }
    void Redraw() const override { MainLayer::instance->EffectItemInit(); }
    void Tell() const override;
};

// A world, which opens once the one before is cleared.
class SceneItem : public Component {
public:
    int index = 0;
    Ref<SceneObject> playBtn;
    Ref<Animation> lockAnim;
    Ref<Text> leveNum;
    Ref<ParticleSystem> unLockEff;

    void Init();
    void UnLock();
    void BtnClick();

private:
    void BuildLevelBar(int levels, const List<int>& bossLv);
};

}
