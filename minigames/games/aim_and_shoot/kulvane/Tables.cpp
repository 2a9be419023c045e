/*
 * Reads the JSON tables and battle files and turns them into the records a battle runs on. Each
 * table is loaded on first use through Table::I() and then shared. TargetsOf joins a level row
 * with its enemy rows, and ReadPlaces fills positions into that same list by index, so it needs
 * the list already built. ReadWeapon folds weapon, growth and config rows into one record, which
 * SetWeaponData keeps in the BattleDataManager singleton. The rest puts on/off switches in front
 * of the framework's sounds and places effects that remove themselves after a time.
 */
#include "minigames/games/aim_and_shoot/kulvane/Tables.h"
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "minigames/kits/brain_teaser/fork/Managers.h"

DESCRIBE(Kulvane::ZrGame::ConfigStaticItem) { FIELDS(id, param1, param2, desc) }
DESCRIBE(Kulvane::ZrGame::LevelStaticItem) {
    FIELDS(id, index, group, addExp, addCoin, limitTime, bulletNum, offlineReward, earningInterval, targetText, listTarget)
}
DESCRIBE(Kulvane::ZrGame::EnemyStaticItem) {
    FIELDS(id, name, desc, hp, moveType, moveAi, isbroken, alpha, icon, model, addExp, addCoin, isTarget, showScale)
}
DESCRIBE(Kulvane::ZrGame::WeaponStaticItem) {
    FIELDS(id, name, desc, quality, icon, weaponPath, shootPath, speedRatio, bulletPath, audioPath, atkPath, showScale)
}
DESCRIBE(Kulvane::ZrGame::WeapongrowStaticItem) { FIELDS(id, wid, level, type, price, speed, damage, combo, critical) }
DESCRIBE_KIT(Kulvane::ZrGame::Table) {
    FIELDS(List, Map)
    STATICS(sInstance)
    VIEWS(I)
    METHODS(GetById)
}
REGISTER(Kulvane::ZrGame::ConfigStatic);
REGISTER(Kulvane::ZrGame::LevelStatic);
REGISTER(Kulvane::ZrGame::EnemyStatic);
REGISTER(Kulvane::ZrGame::WeaponStatic);
REGISTER(Kulvane::ZrGame::WeapongrowStatic);
DESCRIBE(Kulvane::ZrGame::ShowType) { VALUES(Show, ShowWithEffect, LeftJump, RightJump) }
DESCRIBE(Kulvane::ZrGame::TargetType) { VALUES(Role, Barrel, Rock, Dec) }
DESCRIBE(Kulvane::ZrGame::TargetItem) {
    FIELDS(name, position, angles, targetIndex, showType, delayTime, staticId, modelPath, aiFile, hp, isTarget, addCoin, addExp, modelScale)
}
DESCRIBE(Kulvane::ZrGame::WaveItem) { FIELDS(battleId, wave, fixedPoint, cameraPoint, targetList) }
DESCRIBE(Kulvane::ZrGame::BattleTargetConfig, engine::Component) { FIELDS(targetItem) }
DESCRIBE(Kulvane::ZrGame::BattleWeaponItem) {
    FIELDS(isNewer, damage, weaponPath, trailPath, shootPath, speedRatio, bulletPath, audioPath, atkEffect, critVal, minCritPer, maxCritPer)
}
DESCRIBE(Kulvane::ZrGame::BattleDataManager) {
    PROPERTIES(BattleId, BulletCount, HeadShotCount, IsInGuide)
    VIEWS(WeaponData)
    METHODS(GetInstance, SubOneBullet, SetWeaponData)
}
DESCRIBE(Kulvane::ZrGame::SoundUtil) {
    METHODS(SetBGMOff, GetBGMOff, SetBGMPath, GetBGMPath, SetBgVolume, PlayBackground, StopBackground, SetSoundOff, GetSoundOff,
            Play2DEffect)
}
DESCRIBE(Kulvane::ZrGame::VibratetUtil) {
    STATICS(ls)
    METHODS(Vibratet, SetVibrateOff, GetVibrateOff)
}
DESCRIBE(Kulvane::ZrGame::DelayedDestroyController, engine::Component) {
    FIELDS(bWhenStart, destroyDelay)
    METHODS(DelayDestroy)
}

namespace Kulvane::ZrGame {

// ---- tables ------------------------------------------------------------------------------------------------------------------------

template<class Row> constexpr const char* TableFile = nullptr;
// I() looks its file up by row type. A new table needs a name here, ahead of its first use, and an
// explicit instantiation after I().
template<> constexpr const char* TableFile<ConfigStaticItem> = "config";
template<> constexpr const char* TableFile<LevelStaticItem> = "level";
template<> constexpr const char* TableFile<EnemyStaticItem> = "enemy";
template<> constexpr const char* TableFile<WeaponStaticItem> = "weapon";
template<> constexpr const char* TableFile<WeapongrowStaticItem> = "weapongrow";

// Never returns null, so callers go straight on to GetById or List. When the file is missing they
// get an empty table that is not kept.
template<class Row> SharedRef<Table<Row>> Table<Row>::I() {
    if (sInstance) return sInstance;
    auto table = std::make_shared<Table>();
    if (auto file = BundleLoader::LoadStaticJson(TableFile<Row>)) {  // a missing one is looked for again
        // Kept before the text is parsed: if parsing fails, the empty table stays in place and the
        // file is not read again. The assignment below writes through the same pointer, so the
        // kept instance receives the rows.
        sInstance = table;
        Guarded(file->path, [&] {
            *table = FromJson<Table>(Json::Parse(file->text, file->path), {.file = file->path});
            // Map shares its rows with List. emplace does not overwrite, so of two rows with the
            // same id the first one wins in GetById, while List still holds both.
            for (auto& row : table->List) table->Map.emplace(row->id, row);
        });
    }
    return table;
}
// I() is defined in this file and not in the header, so other files can only link against the row
// types instantiated here.
template class Table<ConfigStaticItem>;
template class Table<LevelStaticItem>;
template class Table<EnemyStaticItem>;
template class Table<WeaponStaticItem>;
template class Table<WeapongrowStaticItem>;

static const BeginsAnew tables(ConfigStatic::sInstance, LevelStatic::sInstance, EnemyStatic::sInstance, WeaponStatic::sInstance,
                               WeapongrowStatic::sInstance);

// ---- a level's objects -------------------------------------------------------------------------------------------------------------

constexpr int Whole = 10000;  // what tables write for 1

// Builds the targets from the tables alone. Position, angles, show type and delay keep their
// defaults until ReadPlaces sets them.
List<TargetItem> TargetsOf(const LevelStaticItem& level) {
    List<TargetItem> targets;
    for (int id : level.listTarget) {
        auto enemy = EnemyStatic::I()->GetById(id);
        // An id without an enemy row leaves no gap in the list: ids 3, 99, 5 with no row 99 give
        // two targets, at indexes 0 and 1.
        if (!enemy) continue;
        TargetItem target;
        target.staticId = id;
        target.modelPath = enemy->model;
        target.aiFile = enemy->moveAi;
        target.addCoin = enemy->addCoin;
        target.addExp = enemy->addExp;
        target.hp = enemy->hp;
        target.isTarget = enemy->isTarget == 1;
        // The cast comes before the division to keep the fraction: a showScale of 15000 becomes
        // 1.5.
        target.modelScale = float(enemy->showScale) / Whole;
        targets.Add(target);
    }
    return targets;
}

// Takes only placement from the battle file; model, hp and rewards stay as the tables gave them.
// Without a file the targets keep their default placement.
void ReadPlaces(int levelId, List<TargetItem>& targets) {
    auto file = BundleLoader::LoadBattleConfig(Format("battle_{}.json", levelId));
    if (!file) return;
    Guarded(file->path, [&] {
        // The whole file is parsed before the first target is touched, so a failed parse leaves
        // the list as it was.
        const auto places = FromJson<WaveItem>(Json::Parse(file->text, file->path), {.file = file->path}).targetList;
        // Places and targets are paired by order, not by id, and the surplus on either side is
        // ignored: with 5 places and 3 targets, the last 2 places go unused.
        for (int i = 0; i < std::min(places.count(), targets.count()); ++i) {
            targets[i].position = places[i].position;
            targets[i].angles = places[i].angles;
            targets[i].showType = places[i].showType;
            targets[i].delayTime = places[i].delayTime;
        }
    });
}

// ---- the weapon --------------------------------------------------------------------------------------------------------------------

constexpr int OnlyWeapon = 1, OnlyLevel = 1;

// Always returns a record. Whatever has no row in the tables keeps its default there, for instance
// a damage of 0 and empty paths.
SharedRef<BattleWeaponItem> ReadWeapon() {
    auto item = std::make_shared<BattleWeaponItem>();
    if (auto weapon = WeaponStatic::I()->GetById(OnlyWeapon)) {
        item->weaponPath = weapon->weaponPath;
        item->shootPath = weapon->shootPath;
        item->bulletPath = weapon->bulletPath;
        item->audioPath = weapon->audioPath;
        item->atkEffect = weapon->atkPath;
        // The growth table is searched by weapon and level, as its own id says nothing about
        // either. The first match ends the search.
        for (auto& grown : WeapongrowStatic::I()->List) {
            if (grown->wid != weapon->id || grown->level != OnlyLevel) continue;
            item->damage = float(grown->damage);
            item->speedRatio = float(grown->speed / Whole);
            item->critVal = float(grown->critical < 1 ? grown->critical : grown->critical / Whole);
            break;
        }
    }
    // The lower bound is a number and the upper one a text. If the text is no integer, the upper
    // bound falls back to the lower: 500 and "800" give 500 to 800, 500 and "x" give 500 to 500.
    if (auto critical = ConfigStatic::I()->GetById(1)) {
        item->minCritPer = critical->param1;
        item->maxCritPer = int(ToInteger(critical->param2).value_or(critical->param1));
    }
    return item;
}

// Created at the first call and kept until the program ends, so bullet count, battle id and weapon
// carry over from one battle to the next.
const SharedRef<BattleDataManager>& BattleDataManager::GetInstance() {
    static const SharedRef<BattleDataManager> instance = std::make_shared<BattleDataManager>();
    return instance;
}
// Sets the mark on the caller's own record, which is shared from here on and not copied. The
// pointer must not be null.
void BattleDataManager::SetWeaponData(const SharedRef<BattleWeaponItem>& weapon) {
    weapon->isNewer = true;
    weaponItem_ = weapon;
}

// ---- sounds ------------------------------------------------------------------------------------------------------------------------

void SoundUtil::SetBGMOff(int on) {
    // Stored first, because PlayBackground reads the switch and would stay silent on the old
    // value. Despite the method's name, 1 turns the music on.
    musicOn_ = on;
    if (on == 1) PlayBackground();
    else StopBackground();
}
void SoundUtil::PlayBackground() {
    if (musicOn_) ZrCore::InstanceManager::Sound()->PlayBackground(music_, volume_);
}
// Does not ask the switch, so music can be stopped whatever its state.
void SoundUtil::StopBackground() { ZrCore::InstanceManager::Sound()->StopBackground(); }
void SoundUtil::Play2DEffect(const std::string& name) {
    if (soundsOn_) ZrCore::InstanceManager::Sound()->Play2DEffect(name);
}

// ---- objects -----------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> PlaceEffect(const std::string& name, const Ref<Transform>& parent, Vector3 localPosition, float seconds) {
    // Callers have to expect an empty reference when the effect cannot be loaded.
    auto effect = BundleLoader::LoadBattleAndInstantiate(name, parent);
    if (!effect) return {};
    effect->transform->localPosition(localPosition);
    effect->NeedComponent<DelayedDestroyController>()->DelayDestroy(seconds);
    return effect;
}
Ref<SceneObject> PlaceEffectInWorld(const std::string& name, const Ref<Transform>& parent, Vector3 position, float seconds) {
    // PlaceEffect wants a position local to the parent, so a world position is converted first.
    // Without a parent the two are the same.
    return PlaceEffect(name, parent, parent ? parent->InverseTransformPoint(position) : position, seconds);
}

void DelayedDestroyController::DelayDestroy(float seconds) {
    // The first call decides. Later ones, such as that from Start when bWhenStart is set, neither
    // shorten nor extend the time.
    if (std::exchange(doing_, true)) return;
    destroyDelay = seconds;
    Destroy(object, seconds);
}

}
