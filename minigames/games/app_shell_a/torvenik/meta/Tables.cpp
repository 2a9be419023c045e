#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::SkinConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::WeaponConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::TailConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::SignInConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::SkillConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::SkillDetailedConfig, shella::BaseConfig) {}

namespace TorvenikEnter {

SkinInInfo SkinConfig::Read(shella::Row row) const {
    return {row.Number(0), row.Text(1), row.Text(2), UnlockWay(row.Number(3)), row.Number(4), row.Number(5)};
}
WeaponInInfo WeaponConfig::Read(shella::Row row) const { return {row.Number(0), UnlockWay(row.Number(1)), row.Number(2), row.Number(3)}; }
TailInInfo TailConfig::Read(shella::Row row) const { return {row.Number(0), UnlockWay(row.Number(1)), row.Number(2)}; }
SignInInfo SignInConfig::Read(shella::Row row) const { return {row.Number(0), row.Number(1), row.Text(2), row.Text(3), row.Number(4)}; }
SkillInfo SkillConfig::Read(shella::Row row) const { return {row.Number(0), row.Text(1), row.Text(2), row.Number(3), row.Text(4)}; }

SkillDetailedInfo SkillDetailedConfig::Read(shella::Row row) const { return {row.Number(0), row.Numbers(1, "-"), row.Decimals(2, "-")}; }

}
