#include "minigames/games/app_shell_b/stavimo/PointInfo.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_b/stavimo/EnemyMgr.h"

DESCRIBE(StavimoEnter::PointInfo, engine::Component) {
    FIELDS(IsPlayerBirthPoint)
    STATE(EnemyInfo, next)
}
DESCRIBE(StavimoEnter::FinalPointInfo, engine::Component) {}

namespace StavimoEnter {

void PointInfo::Start() {
    const std::pair<const char*, Vector3> ways[] = {
        {"Forward", transform->forward()}, {"Back", -transform->forward()}, {"Left", -transform->right()}, {"Right", transform->right()}};
    const auto flags = Split(name(), "-");
    for (int i = 0; i < std::min(flags.count(), 4); ++i) {
        if (flags[i] != "1") continue;
        if (const auto hit = Physics::Raycast(transform->position(), ways[i].second, 1000, LayerMask({"Water"})))
            next[ways[i].first] = hit.collider->GetComponent<PointInfo>();
    }
}

void PointInfo::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == "Player") {
        shell.SendMsg(SendType::PlayerEnter, Ref(this));
        EnemyInfo = nullptr;  // he has been beaten
    } else if (other->object->tag == "Enemy") EnemyInfo = other->GetComponentInParent<EnemyMgr>();
}

Ref<Transform> PointInfo::GetEnemyFontPoint(Ref<Transform> nextPointTF) const {
    const Vector3 enemy = nextPointTF->position(), way = enemy - transform->position();
    RaycastHit nearest;
    for (auto& hit : Physics::RaycastAll(transform->position(), way, way.length(), LayerMask({"Default"}))) {
        const bool nearer =
            hit.collider->object->tag == "BattleTitle" && Vector3::Distance(enemy, hit.point) < Vector3::Distance(enemy, nearest.point);
        if (!nearest || nearer) nearest = hit;
    }
    return nearest ? nearest.collider->transform : nextPointTF;
}

}
