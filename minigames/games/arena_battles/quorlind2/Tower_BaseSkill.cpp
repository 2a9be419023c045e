/*
 * Carries out the skills, either at once or through summoned objects that stay on the field. A
 * cast does its work from Start and then destroys its own object; the summoning ones first put a
 * pooled copy in place, enter it in the battle's SummonObjectList and give it the config. Summons
 * then find monsters by distance or by contact and hurt them by a share of their maximum health.
 * Both kinds work on the lists of the current battle, so one must exist while they run.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_BaseSkill.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_BaseSkill, Component) { FIELDS(SkillConfig) }
DESCRIBE(Quorlind2::Tower_Skill1, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Skill2, Quorlind2::Tower_BaseSkill) { FIELDS(BoomGOList, HitGOList) }
DESCRIBE(Quorlind2::Tower_Skill3, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Skill4, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Skill5, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Skill6, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Skill7, Quorlind2::Tower_BaseSkill) { FIELDS(PosList) }
DESCRIBE(Quorlind2::Tower_Skill8, Quorlind2::Tower_BaseSkill) {}
DESCRIBE(Quorlind2::Tower_Summon, Component) {
    STATE(SkillConfig)
    METHODS(Init)
}
DESCRIBE(Quorlind2::Tower_Skill5Script, Quorlind2::Tower_Summon) {
    FIELDS(DamgeRange)
    METHODS(UseSkill)
}
DESCRIBE(Quorlind2::Tower_Skill6Script, Quorlind2::Tower_Summon) {
    FIELDS(Distance, DamgeRange)
    METHODS(UseSkill)
}
DESCRIBE(Quorlind2::Tower_Skill7Script, Quorlind2::Tower_Summon) {
    FIELDS(DamgeRange)
    STATE(PosList)
    METHODS(Fire, moveTo, getLeftRandomPos, getRightRandomPos)
}
DESCRIBE(Quorlind2::Tower_Skill8Script, Quorlind2::Tower_Summon) { FIELDS(Skill8_1List) }
DESCRIBE(Quorlind2::Tower_Skill8_1Script, Quorlind2::Tower_Summon) {}

namespace Quorlind2 {

static auto& Battle() { return *Tower_BattleManager::Instance; }

// ---- casts -----------------------------------------------------------------------------------------------------------------------

void Tower_Skill1::Start() {
    // Each tower is both the user and the target. The copy keeps the loop steady if the list
    // changes.
    for (auto& tower : List(Battle().TowerList))
        tower->UseSkill(Tower_SkillUseFromType::Tower, Tower_ActiveType::PlayerClickUse, SkillConfig, tower, {}, {});
    Destroy(object);
}

void Tower_Skill2::Start() {
    // Bomb i starts after 0.5 × i seconds and falls for 0.5, so the third lands at 1.5. The fall
    // timers belong to this object, which goes after 5 seconds, so the last bomb must be down by
    // then: the ninth lands at 4.5.
    constexpr float Ground = 1.01f, Apart = 0.5f, Fall = 0.5f, Life = 5;
    for (int i = 0; i < BoomGOList.count(); ++i) {
        const auto fall = [this, i] {
            Tweens::MoveY(BoomGOList[i]->transform, Ground, Fall).OnComplete([=, self = Ref(this)] {
                // The tween may finish after this object is gone.
                if (self) self->Land(i);
            });
        };
        Timers::After(Apart * float(i), fall, {.owner = Ref(this)});
    }
    After(Life, Ref(this), [this] { Destroy(object); });
}
void Tower_Skill2::Land(int i) {
    const Vector3 at = BoomGOList[i]->transform->position();
    BoomGOList[i]->SetActive(false);
    // Effects and bombs are paired by index, so HitGOList needs an entry for each bomb.
    HitGOList[i]->transform->position(at);
    HitGOList[i]->SetActive(true);
    // A copy again, since damage may take monsters out of the battle's list. The distance below is
    // in space, so the height between bomb and monster counts too, unlike in StrikeAround. A
    // DamageScale of 0.25 takes 50 from a monster with a MaxHP of 200.
    auto monsters = Battle().MonsterList;
    for (int m = monsters.count() - 1; m >= 0; --m)
        if (Vector3::Distance(monsters[m]->transform->position(), at) <= float(SkillConfig->Number))
            monsters[m]->Damage(Share(SkillConfig->DamageScale, monsters[m]->Data.MaxHP), 0, 0, false);
}

void Tower_Skill3::Start() {
    for (auto& monster : List(Battle().MonsterList))
        if (monster->transform->position().z <= float(SkillConfig->Number))
            monster->UseSkill(Tower_SkillUseFromType::Monster, Tower_ActiveType::None, SkillConfig, monster, {}, {});
    Destroy(object);
}

static Ref<Tower_Summon> PutSummon(const SharedRef<Tower_SkillConfig>& config, Vector3 place) {
    // The template's name selects the pool. If no copy comes, nothing is listed and the caller
    // gets an empty reference.
    auto summon = Spawn(config->ShowRes->name());
    if (!summon) return {};
    summon->transform->position(place);
    // Being listed is what marks the place as taken for later casts.
    Battle().SummonObjectList.Add(summon);
    auto script = summon->GetComponent<Tower_Summon>();
    if (script) script->Init(config);
    return script;
}

void Tower_SummonSkill::Start() {
    if (Battle().HasRoomForSummon(*SkillConfig)) {
        List<Vector3> places;
        // The children of the cast's object mark the possible places.
        for (auto& place : transform->children()) places.Add(place->position());
        // Drops places with a summon within 0.1. If none remains, the cast ends without summoning.
        std::erase_if(places, [](Vector3 place) {
            return std::ranges::any_of(Battle().SummonObjectList,
                                       [&](auto& s) { return Vector3::Distance(s->transform->position(), place) <= 0.1f; });
        });
        if (!places.empty()) PutSummon(SkillConfig, places[Random::Range(0, places.count())]);
    }
    Destroy(object);
}

void Tower_Skill7::Start() {
    if (Battle().HasRoomForSummon(*SkillConfig))
        if (auto shuttle = As<Tower_Skill7Script>(PutSummon(SkillConfig, PosList[1]->position()))) {
            shuttle->PosList.clear();
            // Positions are copied as values, because the transforms may go with this object
            // below. They must be there before Fire, which reads them.
            for (auto& place : PosList) shuttle->PosList.Add(place->position());
            shuttle->Fire();
        }
    Destroy(object);
}

// ---- summons ---------------------------------------------------------------------------------------------------------------------

bool Tower_Summon::Hurt(Ref<Tower_BaseUnit> monster) {
    // The share loses its fraction: 0.1 of 5 health is 0, so no damage is dealt and the result is
    // false.
    const int damage = Share(SkillConfig->DamageScale, monster->Data.MaxHP);
    if (damage > 0) monster->Damage(damage, 0, 1, false);
    return damage > 0;
}
bool Tower_Summon::Strike(Ref<Tower_BaseUnit> monster) {
    // Buffs are given even if the share of damage comes to 0.
    monster->AddBuffs(SkillConfig);
    return Hurt(monster);
}

void Tower_Summon::StrikeAround(Vector3 middle, float range, bool showHits) {
    // Strike stands before showHits in the condition on purpose: the monsters are struck even when
    // no effects are wanted, and an effect needs damage above 0.
    for (auto& monster : List(Battle().MonsterList))
        if (monster->Data.HP > 0 && FlatDistance(monster->transform->position(), middle) <= range && Strike(monster) && showHits)
            Tower_EffectManager::PlayHit(monster, SkillConfig->HitRes);
}

void Tower_Skill6Script::OnEnable() {
    // A copy from the pool still has the flag of its last blast and would do nothing without this.
    m_dispose = false;
    m_time = 0;
}
void Tower_Skill6Script::Update() {
    constexpr float CheckEach = 0.1f;
    // Looks for monsters at most ten times a second; after the blast the flag stops the counting
    // as well.
    if (m_dispose || (m_time += Time::frameTime()) < CheckEach) return;
    m_time = 0;
    UseSkill();
}
void Tower_Skill6Script::UseSkill() {
    const auto& monsters = Battle().MonsterList;
    const auto first = std::ranges::find_if(monsters, [&](auto& monster) {
        return monster->Data.HP > 0 && FlatDistance(monster->transform->position(), transform->position()) <= Distance;
    });
    if (first == monsters.end()) return;
    // The blast is centred on the monster that came within Distance, not on the summon, so it can
    // reach monsters farther away than that.
    StrikeAround((*first)->transform->position(), DamgeRange, false);
    if (SkillConfig->HitRes) Tower_EffectManager::PlayEffectByPos(transform->position(), SkillConfig->HitRes->name());
    // Set before the removal, so that another Update can't set off a second blast.
    m_dispose = true;
    Battle().RemoveSummonObject(object);
}

void Tower_Skill7Script::Fire() {
    m_passed.Clear();
    moveTo(getLeftRandomPos(), true);
}
void Tower_Skill7Script::moveTo(Vector3 pos, bool isLeftPos) {
    constexpr float Crossing = 2;  // seconds from side to side
    // Keeps the speed constant. With sides 8 apart, a straight crossing of 8 takes 2 seconds and a
    // slanting one of 10 takes 2.5. The right side needs the larger x, or the time would not be
    // positive.
    const float seconds = Vector3::Distance(pos, transform->position()) / (PosList[1].x - PosList[0].x) * Crossing;
    // Only one movement may steer the transform, also when Fire is called again.
    Tweens::KillTarget(transform);
    Tweens::MoveTo(transform, pos, seconds).SetEase(Ease::Linear).OnComplete([=, self = Ref(this)] {
        // The next trip goes to the side opposite the one just reached. A summon that is switched
        // off doesn't start another, which ends the shuttling.
        if (self && self->activeAndEnabled()) self->moveTo(isLeftPos ? self->getRightRandomPos() : self->getLeftRandomPos(), !isLeftPos);
    });
}
// Points 0 and 2 bound z on the left, 1 and 3 on the right, so PosList needs four entries.
Vector3 Tower_Skill7Script::getLeftRandomPos() const { return {PosList[0].x, PosList[0].y, Random::Range(PosList[0].z, PosList[2].z)}; }
Vector3 Tower_Skill7Script::getRightRandomPos() const { return {PosList[1].x, PosList[1].y, Random::Range(PosList[1].z, PosList[3].z)}; }
void Tower_Skill7Script::Update() {
    // At most one monster a frame is struck, and again only after it has been out of reach.
    auto monster = m_passed.Next(transform->position());
    if (!monster) return;
    Strike(monster);
    Tower_EffectManager::PlayHit(monster, SkillConfig->HitRes);
}

void Tower_Skill8Script::Init(SharedRef<Tower_SkillConfig> config) {
    Tower_Summon::Init(config);
    // The parts read the config on contact, so each needs its own reference to it.
    for (auto& part : Skill8_1List) part->Init(config);
}

void Tower_Skill8_1Script::OnTriggerEnter(Ref<Collider> other) {
    auto monster = m_touch.MonsterOf(other);
    if (!monster) return;
    // Hurt rather than Strike: contact with a part does damage but gives no buffs.
    Hurt(monster);
    Tower_EffectManager::PlayHit(monster, SkillConfig->HitRes);
}

}
