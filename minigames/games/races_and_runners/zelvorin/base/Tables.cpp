#include "minigames/games/races_and_runners/zelvorin/base/Tables.h"

DESCRIBE(ZelvorinEnter::RoadType) { VALUES(normal, Bonus, Boss, Guide, EndLess) }
DESCRIBE(ZelvorinEnter::EnemyType) { VALUES(monster, obstacle) }
DESCRIBE(ZelvorinEnter::SkinType) { VALUES(PlayBody, Gun, Trailing) }
DESCRIBE(ZelvorinEnter::GetSkinType) { VALUES(GoldBuy, PassLevel, Boss, Vedio, Box) }
DESCRIBE(ZelvorinEnter::GunGradeType) { VALUES(White, Blue, Violet, Orange) }
DESCRIBE(ZelvorinEnter::AwardType) { VALUES(Gold, Power, Trailing, Gun, PlayMode) }
DESCRIBE(ZelvorinEnter::TaskType) { VALUES(Normal) }

DESCRIBE(ZelvorinEnter::StageInfo) {
    FIELDS(stageId, roadType, roadName, desc, monsterHp, killEnemyGold, passLevelGold, eatGoldConst, shootEggGold, killBossGold, bossHp)
    FIELDS(bossAttactIds, bossAwardData, nineBoxGoldNumber, levelItemId, heightRank, towerName)
}
DESCRIBE(ZelvorinEnter::MonsterInfo) { FIELDS(Index, hp, attack, intertval, dec) }
DESCRIBE(ZelvorinEnter::AttackInfo) { FIELDS(iGroupIndex, num, enemyIds, pathIndexs, distances, spacingTime) }
DESCRIBE(ZelvorinEnter::EnemyInfo) { FIELDS(index, enemyTyoe, name, desc) }
DESCRIBE(ZelvorinEnter::PlayerModeInfo) { FIELDS(index, getSkinType, modeName, desc, passLevel, pay) }
DESCRIBE(ZelvorinEnter::TrailInfo) { FIELDS(index, getSkinType, trailName, desc, passLevel, pay) }
DESCRIBE(ZelvorinEnter::HurtClass) { FIELDS(initial, heighest) }
DESCRIBE(ZelvorinEnter::GunInfo) {
    FIELDS(index, gradeType, getSkinType, shootSpeed, hurt, pay, levelUpPay, levelUpPercent, passLevel)
    FIELDS(gunName, bulletName, hitEffectName, dieEffectName, desc, instanceShoot)
}
DESCRIBE(ZelvorinEnter::DamageGrowthInfo) { FIELDS(index, damage, message, spend, gunId) }
DESCRIBE(ZelvorinEnter::HealthValueInfo) { FIELDS(index, hp, message, spend) }
DESCRIBE(ZelvorinEnter::CoinIncomeGrowthInfo) { FIELDS(index, coinIncome, message, spend) }
DESCRIBE(ZelvorinEnter::ShootSpeedGrowthInfo) { FIELDS(index, shootSpeed, message, spend) }
DESCRIBE(ZelvorinEnter::TaskInfo) { FIELDS(index, taskType, taskNumber, awardType, awardNumber, mes) }
DESCRIBE(ZelvorinEnter::SignInInfo) { FIELDS(index, awardType, number) }
DESCRIBE(ZelvorinEnter::TipsInfo) { FIELDS(index, mes) }

DESCRIBE(ZelvorinEnter::AbstractConfig, engine::DataAsset) {}
DESCRIBE(ZelvorinEnter::StageConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::MonsterConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::BossAIConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::EnemyConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::PlayerModeConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::TrailConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::GunConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::DamageGrowthConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::HealthValueConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::CoinIncomeGrowthConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::ShootSpeedGrowthConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::TaskConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::SignInConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }
DESCRIBE(ZelvorinEnter::TipsConfig, ZelvorinEnter::AbstractConfig) { FIELDS(_infos) }

DESCRIBE(ZelvorinEnter::AbstractListConfig, engine::DataAsset) {
    FIELDS(modeList)
    METHODS(GetMode)
}
DESCRIBE(ZelvorinEnter::EnemyListConfig, ZelvorinEnter::AbstractListConfig) {}
DESCRIBE(ZelvorinEnter::PlayerModeListConfig, ZelvorinEnter::AbstractListConfig) {}
DESCRIBE(ZelvorinEnter::TrailListConfig, ZelvorinEnter::AbstractListConfig) {}
DESCRIBE(ZelvorinEnter::GunListConfig, engine::DataAsset) {
    FIELDS(modeList_Gun, bulletList, hitEffectList, dieEffectList)
    METHODS(GetGunMode, GetBulletMode, GetHitEffect, GetDieEffect)
}
DESCRIBE(ZelvorinEnter::IconListConfig, engine::DataAsset) {
    FIELDS(modeList)
    METHODS(GetSprite)
}
DESCRIBE(ZelvorinEnter::TrailIconListConfig, ZelvorinEnter::IconListConfig) {}
DESCRIBE(ZelvorinEnter::GunIconListConfig, ZelvorinEnter::IconListConfig) {}

DESCRIBE(ZelvorinEnter::ScriptableObjectAssetsCtr, engine::Component) {
    FIELDS(coinInComeGrowthConfig, damageGrowthConfig, shootSpeedGrowthConfig, healthValueConfig, stageConfig, gunConfig, playerModeConfig)
    FIELDS(trailConfig, _playerModeListConfig, _gunListConfig, _trailListConfig, _trailIconListConfig, _gunIconListConfig, monsterConfig)
    FIELDS(_bossAIConfig, _enemyConfig, _enemyListConfig, _signInConfig, _taskConfig, _tipsConfig)
    STATICS(Instance)
}

namespace ZelvorinEnter {

static Ref<SceneObject> Named(const List<Ref<SceneObject>>& list, const std::string& name) {
    for (size_t i = list.size(); i-- > 0;)
        if (list[i] && list[i]->name() == name) return list[i];
    LogError("Cannot find mode with name " + name);
    return {};
}
static Ref<SceneObject> CopyOf(Ref<SceneObject> found) {
    if (!found) return {};
    auto copy = Instantiate(found, LevelRoot());  // so that one which nobody places goes with the level
    copy->name(found->name());
    return copy;
}

Ref<SceneObject> AbstractListConfig::Find(const std::string& name) const { return Named(modeList, name); }
Ref<SceneObject> AbstractListConfig::GetObject(const std::string& name) const { return CopyOf(Named(modeList, name)); }

Ref<SceneObject> GunListConfig::GetGunMode(const std::string& name) const { return CopyOf(Named(modeList_Gun, name)); }
Ref<SceneObject> GunListConfig::GetBulletMode(const std::string& name) const { return Named(bulletList, name); }
Ref<SceneObject> GunListConfig::GetHitEffect(const std::string& name) const { return Named(hitEffectList, name); }
Ref<SceneObject> GunListConfig::GetDieEffect(const std::string& name) const { return Named(dieEffectList, name); }

Ref<Sprite> IconListConfig::GetSprite(const std::string& name) const {
    if (auto found = modeList.find(name); found != modeList.end()) return found->second;
    LogError("Cannot find Sprite with name " + name);
    return {};
}

const StageInfo* StageConfig::GetSpecialRoadInfo(RoadType type, int index) const {
    for (auto& info : _infos)
        if (info.roadType == type && --index == 0) return &info;
    return nullptr;
}

void BossAIConfig::OnLoad() {
    for (auto& wave : _infos) {
        if (wave.enemyIds.count() != wave.num) LogError("敌人类型数量配置有误，请检查");
        if (wave.pathIndexs.count() != wave.num) LogError("赛道类型数量配置有误，请检查");
        if (wave.distances.count() != wave.num) LogError("敌人相对Boss距离数量配置有误，请检查");
    }
}

}
