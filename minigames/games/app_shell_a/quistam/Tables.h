#pragma once
#include "engine/core/engine.h"
#include "minigames/kits/shell_a/Tables.h"

namespace QuistamEnter {
using namespace engine;

// What stands in the tables' rows, and some records that only scripts may use.
inline namespace Constants {

// A gun, by its level.
struct TankInfo {
    int id = 0;
    std::string name, tankPrefab;
    double diamonds = 0;  // its price in diamonds
    int bloodVolume = 0, tankeHurt = 0, shootingSpeed = 0, shootingDistance = 0;
    float bomb = 0;
    int rongliang = 0;           // shown as its magazine
    int fanwei = 1, danshu = 1;  // bullets in a fan, or one after the other
    float cd = 0;                // seconds between the latter
    std::string type;            // "SQ" a pistol, "CFQ" a submachine gun
    int price = 0;               // in the shop at the end of a road
};

// A level: its bullets for each stretch between checkpoints, the gun it asks for, and whether a boss waits.
struct BulletNumInfo {
    std::string id;
    List<int> bulletNum;
    int gunLv = 1, isBoss = 0;
};

// Texts on the levels. No rule reads them.
struct LevelInfo {
    int id = 0;
    std::string target, describe, tip;
    int sceneId = 0, tipGun = 0, bullet = 0, runBullet = 0, killPeople = 0, overTime = 0;
};

// A task and its reward, in diamonds or else in coins.
struct Mask {
    int id = 0;
    std::string maskName, maskInfo;
    int maskNum = 0, diaNum = 0, coinNum = 0;
};

struct RandomInfo {
    double minValue = 0, maxValue = 0;
    RandomInfo() = default;
    RandomInfo(double min, double max) : minValue(min), maxValue(max) {}
    explicit RandomInfo(const std::string& infoStr);  // "[1.5, 3]"
    RandomInfo Clone() const { return *this; }
};

struct DataTestInfo {
    int id = 0, t = 0;
    List<std::string> s;
};
struct GratisInfo {
    int day = 0, count = 0;
};
struct RoadNameInfo {
    List<std::string> roadName;
};
struct TaskInfo2 {
    int id = 0, needNum = 0;
    std::string describe;
    int diamonds = 0, iconId = 0;
};

}

class TankConfig : public shella::Config<TankInfo> {
public:
    const TankInfo* GetTankInfo(int id) const { return GetInfo(id); }

protected:
    TankInfo Read(shella::Row row) const override;
};

class PointBulletConfig : public shella::BaseConfig {
public:
    List<BulletNumInfo> infos;

protected:
    void ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) override;
};

class LevelConfig : public shella::Config<LevelInfo> {
public:
    const LevelInfo* GetTankInfo(int id) const { return GetInfo(id); }

protected:
    LevelInfo Read(shella::Row row) const override;
};

// A costume: for so many coins, for so many adverts, or (-1) from the wheel.
struct SkinInfo {
    int id = 0;
    std::string name;
    int isLock = 0;  // its price; 1 is owned from the start
    std::string info;
    int isAD = 0;
};
class SkinConfig : public shella::Config<SkinInfo> {
public:
    const SkinInfo* GetSkinInfo(int id) const { return GetInfo(id); }

protected:
    SkinInfo Read(shella::Row row) const override;
};

class MaskConfig : public shella::Config<Mask> {
public:
    const Mask* GetSkinInfo(int id) const { return GetInfo(id); }

protected:
    Mask Read(shella::Row row) const override;
};

// A floor of the base: for each piece its steps, and the hammers to be held.
struct BuildInfo {
    int id = 0;
    List<int> buildIndex, buildNums, prices;
};
class BuildConfig : public shella::Config<BuildInfo> {
public:
    const BuildInfo* GetBuildInfo(int id) const { return GetInfo(id); }

protected:
    BuildInfo Read(shella::Row row) const override;
};

// Where each gun's muzzle is.
class Assets_GunConfig : public DataAsset {
public:
    List<Vector3> list_ShootPos;
    static Ref<Assets_GunConfig> Instance();
};

// Who speaks in the levels.
class TarvisTriggerSetting : public DataAsset {
public:
    bool isCreateNormalUITalk = false, isCreateBossUITalk = false, isCreateHostageUITalk = false;
    static Ref<TarvisTriggerSetting> Instance();
};

}
