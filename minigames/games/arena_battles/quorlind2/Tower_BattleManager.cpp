#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "engine/math/random.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseSkill.h"
#include "minigames/games/arena_battles/quorlind2/Tower_DropManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_GridManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Hud.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"
#include "minigames/games/arena_battles/quorlind2/UIBattle.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_BattleState) { VALUES(None, Battling, GameOver) }
DESCRIBE(Quorlind2::Tower_BattleManager, Component) {
    FIELDS(TowerResList, MonsterResList, BossResList, SkillResList, WorldCamera)
    STATE(State, TowerList, MonsterList, HasCreateMonsterCount, SummonObjectList)
    STATICS(Instance)
    VIEWS(LevelData)
    METHODS(StartLevel, AddTower, RemoveTower, AddMonster, RemoveMonster, RemoveAllMonster, BattleOver, UpdateTowerAttr, GetSkillData,
            GetSkill)
    METHODS(RemoveSummonObject, clearSummonObject)
    OVERLOAD(AddNum, void(float))
    OVERLOAD(AddNum, void(int))
}

namespace Quorlind2 {

// ---- preparing -------------------------------------------------------------------------------------------------------------------

// Towers must not catch the bullets.
static void LetBulletsPassTowers(bool pass) { Physics::IgnoreLayerCollision(LayerByName("L13"), LayerByName("L14"), pass); }

void Tower_BattleManager::Awake() {
    WithInstance::Awake();
    m_poolMgr = std::make_unique<PoolMgr>();
    LetBulletsPassTowers(true);
}

void Tower_BattleManager::OnDestroy() {
    WithInstance::OnDestroy();
    LetBulletsPassTowers(false);
    Timers::CancelKey(BattleTimers);
    m_poolMgr = nullptr;
}

void Tower_BattleManager::Preload(const Ref<SceneObject>& res, int preload, int most) {
    if (res && m_poolMgr) m_poolMgr->AddRes(res->name(), res->transform, preload, most);
}

void Tower_BattleManager::Start() {
    for (auto& res : TowerResList) {
        Preload(res, 15, 50);
        auto tower = res->GetComponent<Tower_BaseTower>();
        if (!tower) continue;
        Preload(tower->BulletRes, 10, 100);
        auto bullet = tower->BulletRes ? tower->BulletRes->GetComponent<Tower_BaseBullet>() : nullptr;
        if (bullet) Preload(bullet->BulletHitRes, 10, 100);
        Preload(tower->DeadRes, 10, 100);
    }
    for (auto* list : {&MonsterResList, &BossResList})
        for (auto& res : *list) {
            Preload(res, 10, 100);
            if (auto monster = res->GetComponent<Tower_BaseMonster>()) Preload(monster->DeadRes, 10, 100);
        }
    for (auto& res : SkillResList) {
        const auto& skill = *res->GetComponent<Tower_BaseSkill>()->SkillConfig;
        Preload(skill.ShowRes, 15, 50);
        Preload(skill.HitRes, 15, 50);
        for (auto& buff : skill.BuffList) Preload(buff.ShowRes, 15, 50);
    }
    for (auto& drop : {Tower_DropManager::Instance->GoldRes, Tower_DropManager::Instance->GemRes}) Preload(drop, 15, 100);
    if (auto saved = Tower_Setting::Instance->SaveData; saved && !TowerResList.empty())
        for (auto& tower : saved->TowerData)
            if (tower.Lv > 0) AddTower((tower.Lv - 1) % TowerResList.count(), tower.Lv, std::max(0, tower.PosIndex), false);
}

// ---- towers ----------------------------------------------------------------------------------------------------------------------

bool Tower_BattleManager::AddTower(int index, int lv, int posIndex, bool) {
    auto cell = Tower_GridManager::Instance->GetEmptyGrid(posIndex);
    if (!cell) return false;
    auto tower = Spawn(TowerResList[Clamp(index, 0, TowerResList.count() - 1)]->name())->GetComponent<Tower_BaseTower>();
    tower->transform->position(cell->Pos + Vector3(0, 0.3f, 0));
    tower->TempData.Level = lv;
    tower->PosIndex = cell->Index;
    tower->Init(tower->TempData, Tower_AniType::Idle, {});
    TowerList.Add(tower);
    cell->Tower = tower;
    return true;
}

void Tower_BattleManager::RemoveTower(Ref<Tower_BaseTower> tower) {
    if (!TowerList.Remove(tower)) return;
    tower->Despawn();
    Tower_GridManager::Instance->RemoveTower(tower);
}

float Tower_BattleManager::UpgradeFactor(Tower_SkillType upgrade) const {
    return GetSkillData(int(upgrade))->DamageScale * float(Tower_Setting::Instance->GetOutSkillLv(int(upgrade))) / 100 + 1;
}

void Tower_BattleManager::UpdateTowerAttr() {
    const float speed = UpgradeFactor(Tower_SkillType::OutSkill1), damage = UpgradeFactor(Tower_SkillType::OutSkill2);
    for (auto& tower : TowerList) {
        tower->AtkSpeed = speed;
        tower->AtkDamage = damage;
    }
}

// ---- waves -----------------------------------------------------------------------------------------------------------------------

void Tower_BattleManager::AfterInLevel(float seconds, std::function<void()> f) {
    After(seconds, Ref(this), [this, start = m_starts, f = std::move(f)] {
        if (start == m_starts) f();
    });
}

void Tower_BattleManager::StartLevel() {
    ++m_starts;
    RemoveAllMonster();
    auto level = Tower_Setting::Instance->GetLevelData(Tower_Setting::Instance->LevelIndex);
    if (!level) return;
    m_levelData = level;
    State = Tower_BattleState::Battling;
    HasCreateMonsterCount = m_removeMonsterCount = 0;
    SendWave(0.2f);
}

// Each monster of a wave has a place and a moment of its own; the next wave follows the last of them.
void Tower_BattleManager::SendWave(float delay) {
    if (HasCreateMonsterCount >= m_levelData->MonsterCount) return;
    AfterInLevel(delay, [this] {
        const auto& setting = *Tower_Setting::Instance;
        const Vector2Int count = setting.CreateMonsterCount;
        const Vector2 delays = setting.CreateMonsterSpaceTime;
        auto places = Tower_GridManager::Instance->MonsterBornPosList;
        const int size = std::min({Random::Range(count.x, count.y), m_levelData->MonsterCount - HasCreateMonsterCount, places.count()});
        HasCreateMonsterCount += size;
        auto waiting = std::make_shared<int>(size);
        for (int i = 0; i < size; ++i) {
            const auto place = places.Take(Random::Range(0, places.count()));
            float moment = Random::Range(delays.x, delays.y);
            if (std::abs(moment - m_lastBornTime) < 1) moment += float(count.x) * 0.5f;
            m_lastBornTime = moment;
            AfterInLevel(moment, [=, this] {
                const auto& kinds = m_levelData->MonsterList;
                if (!kinds.empty()) AddMonster(kinds[Random::Range(0, kinds.count())], m_levelData->Lv, place->position(), false);
                if (--*waiting == 0) SendWave(0);
            });
        }
    });
}

void Tower_BattleManager::AddMonster(std::string res, int lv, Vector3 pos, bool isBoss) {
    auto spawned = Spawn(res);
    if (!spawned) return LogError(Format("no monster is called \"{}\"", res));
    auto monster = spawned->GetComponent<Tower_BaseMonster>();
    monster->transform->position(pos);
    monster->TempData.Level = lv;
    monster->TempData.IsBoss = isBoss;
    monster->Init(monster->TempData, Tower_AniType::Idle, {});
    MonsterList.Add(monster);
    monster->Move();
}

void Tower_BattleManager::RemoveAllMonster() {
    auto hud = Tower_Hud::Instance;
    hud->NeedHpFly = false;
    for (int i = MonsterList.count() - 1; i >= 0; --i) MonsterList[i]->DespawnNotRemove();
    MonsterList.clear();
    hud->NeedHpFly = true;
}

// ---- kills and the end -----------------------------------------------------------------------------------------------------------

void Tower_BattleManager::RemoveMonster(Ref<Tower_BaseMonster> monster) {
    const Vector3 place = monster->transform->position();
    if (monster->Data.IsBoss) {
        PayGold(place);
        return PayGemsAndWin(place);
    }
    ++m_removeMonsterCount;
    if (MonsterList.Remove(monster)) PayGold(place);
    if (m_removeMonsterCount == m_levelData->MonsterCount) {
        if (m_levelData->Boss.empty()) PayGemsAndWin(place);
        else AfterInLevel(1, [this] { AddMonster(m_levelData->Boss, m_levelData->Lv, {0, 1.01f, 10}, true); });
    }
    UIBattle::Instance->SetSlider(float(m_removeMonsterCount) / float(m_levelData->MonsterCount));
}

void Tower_BattleManager::PayGold(Vector3 place) {
    const int gold = Share(UpgradeFactor(Tower_SkillType::OutSkill3), m_levelData->Gold);
    auto drops = Tower_DropManager::Instance->CreateDropItem(std::make_shared<Tower_DropItemData>(), place);
    m_goldUnderWay += gold;
    After(1, Ref(this), [=, this] {
        Tower_DropManager::Instance->FlyDropItem(drops, [=, this] {
            BringGold(gold);
            UIBattle::Instance->UpdateGoldGem();
        });
    });
}

void Tower_BattleManager::BringGold(int most) {
    const int gold = std::min(most, m_goldUnderWay);
    m_goldUnderWay -= gold;
    Tower_Setting::Instance->Gold += gold;
}

// Whoever leaves while the prizes still fly has them already.
void Tower_BattleManager::PayGemsAndWin(Vector3 place) {
    if (State != Tower_BattleState::Battling) return;  // the battle is lost already
    State = Tower_BattleState::None;
    BringGold(m_goldUnderWay);
    Tower_Setting::Instance->Gem += m_levelData->Gem;
    Tower_Setting::Instance->Save();
    Quorlind2Enter::Instance()->WinIsSure();
    auto drops = Tower_DropManager::Instance->CreateDropItem(
        std::make_shared<Tower_DropItemData>(Tower_DropItemData{.Type = Towre_DropType::Gem, .ShowCount = {10, 15}}), place);
    AfterInLevel(1, [=, this] {
        Tower_DropManager::Instance->FlyDropItem(drops, [=, this] {
            UIBattle::Instance->UpdateGoldGem();
            clearSummonObject();
            UIBattle::Instance->ShowPauseView(true, false);
        });
    });
}

void Tower_BattleManager::BattleOver() {
    if (State == Tower_BattleState::GameOver) return;
    EndPlay();
    UIBattle::Instance->ShowPauseView(false, false);
}

void Tower_BattleManager::EndPlay() {
    State = Tower_BattleState::GameOver;
    clearSummonObject();
}

// ---- skills ----------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> Tower_BattleManager::GetSkill(int id) const {
    for (auto& res : SkillResList)
        if (auto skill = res->GetComponent<Tower_BaseSkill>(); skill && skill->SkillConfig->ID == id) return res;
    return {};
}
SharedRef<Tower_SkillConfig> Tower_BattleManager::GetSkillData(int id) const {
    auto skill = GetSkill(id);
    return skill ? skill->GetComponent<Tower_BaseSkill>()->SkillConfig : nullptr;
}

void Tower_BattleManager::RemoveSummonObject(Ref<SceneObject> go) {
    if (SummonObjectList.Remove(go)) ToPool(go);
}
void Tower_BattleManager::clearSummonObject() {
    for (auto& summon : std::exchange(SummonObjectList, {})) ToPool(summon);
}

}
