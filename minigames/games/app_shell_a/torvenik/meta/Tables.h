#pragma once
#include "minigames/kits/shell_a/Tables.h"

// The tables behind the collections, the sign-in and the offers.
namespace TorvenikEnter {
using namespace engine;

enum class UnlockWay { None, SignIn, Money, Advert };  // how something is had that isn't owned

struct SkinInInfo {
    int id = 0;
    std::string nameEnglish, nameChinese;
    UnlockWay type{};
    int price = 0, hp = 0;
};
class SkinConfig : public shella::Config<SkinInInfo> {
    SkinInInfo Read(shella::Row row) const override;
};

struct WeaponInInfo {
    int id = 0;
    UnlockWay type{};
    int price = 0, atk = 0;
};
class WeaponConfig : public shella::Config<WeaponInInfo> {
    WeaponInInfo Read(shella::Row row) const override;
};

// The trails behind the hero.
struct TailInInfo {
    int id = 0;
    UnlockWay type{};
    int price = 0;
};
class TailConfig : public shella::Config<TailInInfo> {
    TailInInfo Read(shella::Row row) const override;
};

struct SignInInfo {
    int id = 0;    // the day, from 0
    int type = 0;  // 0 money, 1 a hero, 2 an effect, 3 a weapon
    std::string dayChinese, dayEnglish;
    int num = 0;  // how much, or which effect
};
class SignInConfig : public shella::Config<SignInInfo> {
    SignInInfo Read(shella::Row row) const override;
};

// The items that a level may offer,
struct SkillInfo {
    int id = 0;
    std::string chineseName, englishName;
    int percent = 0;  // its weight in an offer
    std::string des;
};
class SkillConfig : public shella::Config<SkillInfo> {
    SkillInfo Read(shella::Row row) const override;
};

// and their tiers: how likely each is, and what it is worth.
struct SkillDetailedInfo {
    int id = 0;
    List<int> percentList;
    List<float> skillList;
};
class SkillDetailedConfig : public shella::Config<SkillDetailedInfo> {
    SkillDetailedInfo Read(shella::Row row) const override;
};

}
