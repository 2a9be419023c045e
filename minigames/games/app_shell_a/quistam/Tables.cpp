#include "minigames/games/app_shell_a/quistam/Tables.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

DESCRIBE(QuistamEnter::Constants::TankInfo) {
    FIELDS(id, name, tankPrefab, diamonds, bloodVolume, tankeHurt, shootingSpeed, shootingDistance, bomb, rongliang, fanwei, danshu, cd,
           type, price)
}
#define INFO(Get)                                             \
    METHOD(Get, [](engine::Ref<Self> self, int id) {          \
        auto* info = self->Get(id);                           \
        return info ? engine::Value(*info) : engine::Value(); \
    })
DESCRIBE(QuistamEnter::TankConfig, shella::BaseConfig) {
    STATE(infos)
    INFO(GetTankInfo)
}
DESCRIBE(QuistamEnter::Constants::BulletNumInfo) { FIELDS(id, bulletNum, gunLv, isBoss) }
DESCRIBE(QuistamEnter::PointBulletConfig, shella::BaseConfig) { STATE(infos) }
DESCRIBE(QuistamEnter::Constants::LevelInfo) { FIELDS(id, target, describe, tip, sceneId, tipGun, bullet, runBullet, killPeople, overTime) }
DESCRIBE(QuistamEnter::LevelConfig, shella::BaseConfig) {
    STATE(infos)
    INFO(GetTankInfo)
}
DESCRIBE(QuistamEnter::SkinInfo) { FIELDS(id, name, isLock, info, isAD) }
DESCRIBE(QuistamEnter::SkinConfig, shella::BaseConfig) {
    STATE(infos)
    INFO(GetSkinInfo)
}
DESCRIBE(QuistamEnter::Constants::Mask) { FIELDS(id, maskName, maskInfo, maskNum, diaNum, coinNum) }
DESCRIBE(QuistamEnter::MaskConfig, shella::BaseConfig) {
    STATE(infos)
    INFO(GetSkinInfo)
}
DESCRIBE(QuistamEnter::BuildInfo) { FIELDS(id, buildIndex, buildNums, prices) }
DESCRIBE(QuistamEnter::BuildConfig, shella::BaseConfig) {
    STATE(infos)
    INFO(GetBuildInfo)
}
DESCRIBE(QuistamEnter::Constants::RandomInfo) {
    FIELDS(minValue, maxValue)
    METHODS(Clone)
}
DESCRIBE(QuistamEnter::Constants::DataTestInfo) { FIELDS(id, t, s) }
DESCRIBE(QuistamEnter::Constants::GratisInfo) { FIELDS(day, count) }
DESCRIBE(QuistamEnter::Constants::RoadNameInfo) { FIELDS(roadName) }
DESCRIBE(QuistamEnter::Constants::TaskInfo2) { FIELDS(id, needNum, describe, diamonds, iconId) }
DESCRIBE(QuistamEnter::Assets_GunConfig, engine::DataAsset) {
    FIELDS(list_ShootPos)
    METHODS(Instance)
}
DESCRIBE(QuistamEnter::TarvisTriggerSetting, engine::DataAsset) {
    FIELDS(isCreateNormalUITalk, isCreateBossUITalk, isCreateHostageUITalk)
    METHODS(Instance)
}

namespace QuistamEnter {
using shella::Row;

TankInfo TankConfig::Read(Row row) const {
    return {.id = row.Number(0),
            .name = row.Text(1),
            .tankPrefab = row.Text(2),
            .diamonds = double(row.Number(3)),
            .bloodVolume = row.Number(4),
            .tankeHurt = row.Number(5),
            .shootingSpeed = row.Number(6),
            .shootingDistance = row.Number(7),
            .bomb = row.Decimal(8),
            .rongliang = row.Number(9),
            .fanwei = row.Number(10),
            .danshu = row.Number(11),
            .cd = row.Decimal(12),
            .type = row.Text(13),
            .price = row.Number(14)};
}

void PointBulletConfig::ReSet(const List<std::string>&, const List<List<std::string>>& data) {
    infos.clear();
    for (auto& cells : data) {
        const Row row{cells};
        infos.Add({row.Text(0), row.Numbers(1, ";"), row.Number(2), row.Number(3)});
    }
}

LevelInfo LevelConfig::Read(Row row) const {  // the fifth column is for other tools
    return {row.Number(0), row.Text(1),   row.Text(2),   row.Text(3),   row.Number(5),
            row.Number(6), row.Number(7), row.Number(8), row.Number(9), row.Number(10)};
}
SkinInfo SkinConfig::Read(Row row) const { return {row.Number(0), row.Text(1), row.Number(2), row.Text(3), row.Number(4)}; }
Mask MaskConfig::Read(Row row) const { return {row.Number(0), row.Text(1), row.Text(2), row.Number(3), row.Number(4), row.Number(5)}; }
BuildInfo BuildConfig::Read(Row row) const { return {row.Number(0), row.Numbers(1, ";"), row.Numbers(2, ";"), row.Numbers(3, ";")}; }

Ref<Assets_GunConfig> Assets_GunConfig::Instance() { return ConfigManager::instance->Assets_GunConfig; }
Ref<TarvisTriggerSetting> TarvisTriggerSetting::Instance() { return ConfigManager::instance->TarvisTriggerSetting; }

RandomInfo::RandomInfo(const std::string& infoStr) {
    try {
        const Json range = Json::Parse(infoStr, "a range");
        if (!range.isList()) throw Error(Format("\"{}\" is no list", infoStr));
        const auto number = [&](int i) {
            const auto value = range[i].isNumber() ? std::optional(range[i].number()) : ToNumber(range[i].text());
            if (!value) throw Error(Format("\"{}\" lacks a number", infoStr));
            return *value;
        };
        minValue = number(0);
        maxValue = number(1);
    } catch (const std::exception& error) {
        LogInfo(error.what());
        throw;
    }
}

}
