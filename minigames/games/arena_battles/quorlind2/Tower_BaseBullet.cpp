/*
 * Takes a shot from its firing to its return, with variants for bombs, lasers and lightning. Fire
 * arms the bullet and starts its flight timer; a touch or the timer then leads to Despawn, which
 * disarms it for reuse. Damage passes through Hit to the virtual UseSkill, where a bomb spreads it
 * over the surrounding monsters. Lasers also search the battle's monster list each frame, and
 * lightning redraws a jagged line when one of its ends moves.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_BaseBullet.h"
#include "engine/math/random.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_BaseBullet, Quorlind2::Tower_BaseUnit) {
    FIELDS(BulletHitRes, FlyTime, Rigidbody)
    METHODS(Fire)
}
DESCRIBE(Quorlind2::Tower_BoomBullets, Quorlind2::Tower_BaseBullet) { FIELDS(DamgeRange) }
DESCRIBE(Quorlind2::Tower_LaserBullets, Quorlind2::Tower_BaseBullet) {}
DESCRIBE(Quorlind2::Tower_RayBullets, Quorlind2::Tower_BaseBullet) {
    FIELDS(detail, displacement, yOffset)
    STATE(startPos, endPos)
    OVERLOAD(Play, void(Vector3, Vector3))
    OVERLOAD(Play, void(Ref<Transform>, Ref<Transform>))
    METHODS(CollectLinPos)
}

namespace Quorlind2 {

Ref<Tower_BaseMonster> FirstTouch::MonsterOf(const Ref<Collider>& other) {
    // The tag is tested first, so touching something else doesn't use up the frame. If two
    // monsters are touched in frame 50, the first changes m_frame to 50 and is returned; the
    // second finds 50 there and gives null.
    if (other->object->tag != "Monster" || std::exchange(m_frame, Time::frameCount()) == Time::frameCount()) return nullptr;
    return other->object->GetComponent<Tower_BaseMonster>();
}

// ---- plain ones ------------------------------------------------------------------------------------------------------------------

void Tower_BaseBullet::Fire() {
    if (!Rigidbody) Rigidbody = object->GetComponent<RigidBody>();
    Data.Copy(TempData);
    IsDespawn = false;
    m_hasFire = true;
    // A reused bullet may still have the timer of its last flight. With a FlyTime of 2, one that
    // hit after 0.5 seconds and was fired again at once would otherwise vanish 1.5 seconds into
    // the new flight.
    Timers::Cancel(m_timer);
    m_timer = After(FlyTime, Ref(this), {this, &Tower_BaseBullet::Despawn});
}

void Tower_BaseBullet::Despawn() {
    // The copy is used again, so it must not keep its old speed.
    if (Rigidbody) Rigidbody->velocity({});
    m_hasFire = false;
    Tower_BaseUnit::Despawn();
}

void Tower_BaseBullet::OnTriggerEnter(Ref<Collider> other) {
    // Once despawned, a bullet ignores further contacts, so one flight can't hit twice this way.
    auto monster = IsDespawn ? nullptr : m_touch.MonsterOf(other);
    if (!monster) return;
    Hit(monster);
    Despawn();
}

void Tower_BaseBullet::Hit(Ref<Tower_BaseUnit> monster) {
    UseSkill(Tower_SkillUseFromType::Bullet, Tower_ActiveType::BulletHit, {}, monster, {}, {});
    Tower_EffectManager::PlayHit(monster, BulletHitRes);
}

// ---- bombs -----------------------------------------------------------------------------------------------------------------------

// One draw of luck holds for the whole blast.
void Tower_BoomBullets::UseSkill(Tower_SkillUseFromType, Tower_ActiveType, SharedRef<Tower_SkillConfig> sd, Ref<Tower_BaseUnit> target,
                                 List<Ref<Tower_BaseUnit>>, Callback<void()>) {
    if (!target) return;
    target->AddBuffs(sd);
    const int damage = HitDamage(sd);
    // Without damage the blast ends here, and only the touched monster has received buffs.
    if (damage == 0) return;
    const bool crit = DrawCrit();
    // Taken before the damage, so the centre stays put whatever happens to the target.
    const Vector3 middle = target->transform->position();
    // Walks a copy, so that a death may change the battle's list meanwhile.
    for (auto& monster : List(Tower_BattleManager::Instance->MonsterList)) {
        if (!monster || monster->Data.HP <= 0 || FlatDistance(monster->transform->position(), middle) > DamgeRange) continue;
        monster->AddBuffs(sd);
        // The doubling is done in double and Whole clamps it: 1.5 billion becomes 2 billion
        // instead of overflowing.
        monster->Damage(Whole(damage * (crit ? 2. : 1.)), crit ? 3 : 0, 1, false);
    }
}

// ---- lasers ----------------------------------------------------------------------------------------------------------------------

Ref<Tower_BaseUnit> PassedMonsters::Next(Vector3 at) {
    constexpr float Reach = 1;
    for (auto& monster : Tower_BattleManager::Instance->MonsterList) {
        if (!monster || monster->IsDespawn) continue;
        const bool near = FlatDistance(monster->transform->position(), at) <= Reach;
        // Leaving the reach makes a monster hittable again. If two come near in the same frame,
        // the first is returned and remembered, and the second follows in the next frame.
        if (!near) m_hasHitMonster.Remove(monster);
        else if (!m_hasHitMonster.Contains(monster)) {
            m_hasHitMonster.Add(monster);
            return monster;
        }
    }
    return {};
}

void Tower_LaserBullets::Fire() {
    Tower_BaseBullet::Fire();
    // Otherwise a reused laser would pass over monsters remembered from its last flight.
    m_passed.Clear();
}
void Tower_LaserBullets::Update() {
    if (!m_hasFire) return;
    if (auto monster = m_passed.Next(transform->position())) Hit(monster);
}

// ---- lightning -------------------------------------------------------------------------------------------------------------------

void Tower_RayBullets::Play(Vector3 start, Vector3 end) {
    startPos = start;
    endPos = end;
    _linePosList.clear();
    CollectLinPos(start, end, displacement);
    // Bend adds just the start of each piece, so the last point has to be added here.
    _linePosList.Add(end);
    if (!_lineRender) return;
    _lineRender->positionCount(_linePosList.count());
    _lineRender->SetPositions(_linePosList);
}
void Tower_RayBullets::Play(Ref<Transform> startTF, Ref<Transform> endTF) {
    m_startTF = startTF;
    m_endTF = endTF;
    Play(startTF->position(), endTF->position());
}

void Tower_RayBullets::CollectLinPos(Vector3 from, Vector3 to, float displace) { Bend(from, to, displace, 0); }
void Tower_RayBullets::Bend(Vector3 from, Vector3 to, float displace, int depth) {
    constexpr int Deepest = 10;  // a thousand pieces
    // With the defaults the bend shrinks 15, 7.5, 3.75, 1.875, 0.9375 and stops below 1 after four
    // halvings: 16 pieces. The depth limit ends the recursion even if detail is 0.
    if (displace < detail || depth == Deepest) return _linePosList.Add(from);
    // Goes to either side by up to half of displace: 7.5 for 15.
    auto bend = [&] { return displace * (Random::Value() - 0.5f); };
    Vector3 middle = (from + to) * 0.5f;
    middle.x += bend();
    middle.y += bend();
    middle.z += bend();
    // The first half must come before the second, as the points are stored in drawing order.
    Bend(from, middle, displace / 2, depth + 1);
    Bend(middle, to, displace / 2, depth + 1);
}

void Tower_RayBullets::Update() {
    if (!m_startTF || !m_endTF) return;
    // While both ends rest, the line keeps its shape; a move draws new random bends.
    if (!(m_startTF->position() == startPos) || !(m_endTF->position() == endPos)) Play(m_startTF->position(), m_endTF->position());
}

}
