#include "minigames/games/app_shell_b/ronfeldo/Scenery.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(RonfeldoEnter::CreateBuilding, engine::Component) { FIELDS(pieceGO, isCreate, RowCount, ColumnCount, Heigh, radius, scale) }
DESCRIBE(RonfeldoEnter::RegularProxy, engine::Component) { STATE(rootTR) }
DESCRIBE(RonfeldoEnter::StopProxy, engine::Component) {}
DESCRIBE(RonfeldoEnter::CloudMoveProxy, engine::Component) { FIELDS(Speed, LimitPos) }
DESCRIBE(Ronfeldo::Rotate, engine::Component) { FIELDS(speed) }

namespace RonfeldoEnter {

void CreateBuilding::OnEnable() {
    constexpr int MostPieces = 100;  // in a row, and rows
    if (!isCreate || !pieceGO) return;
    pieceGO->SetActive(false);
    const Vector3 middle = transform->position();
    for (int row = 0; row < Bounded(RowCount, MostPieces); ++row) {
        const bool odd = row % 2;
        const auto places = tessaly::ToolMgr::GetCirclePoint({middle.x, middle.z}, radius, Bounded(ColumnCount, MostPieces), odd ? 70 : 25);
        for (int column = 0; column < places.count(); ++column) {
            const auto piece = Instantiate(pieceGO, transform);
            const Vector2 p = places[column];
            piece->transform->position({p.x, middle.y + Heigh * float(row), p.y});
            piece->transform->localScale(Vector3::one * scale);
            piece->transform->localEulerAngles({0, float((odd ? -20 : -60) - 360 / ColumnCount * column), 0});
            piece->transform->Find("root")->object->NeedComponent<RigidBody>()->isKinematic(true);
            piece->SetActive(true);
        }
    }
}

void RegularProxy::OnEnable() {
    rootTR->SetParent(shell.pool.PoolTrans());
    rootTR->object->SetActive(true);
    transform->position(rootTR->position());
}
void RegularProxy::OnDisable() {
    if (rootTR) rootTR->object->SetActive(false);
}
void RegularProxy::OnDestroy() {
    if (rootTR) Destroy(rootTR->object);
}

void StopProxy::OnEnable() {
    for (auto& body : GetComponentsInChildren<RigidBody>(true)) {
        body->velocity({});
        body->angularVelocity({});
    }
}

void CloudMoveProxy::Start() {
    startZ = transform->localPosition().z;
    std::string path = name();
    for (auto t = transform->parent(); t; t = t->parent()) path = t->name() + "/" + path;
    LogWarning(Format("云的信息 name={}   loaclZ={},Z={}  路径为：{}", name(), startZ, transform->position().z, path));
}
void CloudMoveProxy::Update() {
    transform->Translate({-Speed * Time::unscaledFrameTime(), 0, 0});
    const Vector3 p = transform->localPosition();
    if (p.x <= -LimitPos) transform->localPosition({LimitPos, p.y, startZ});
}

}

void Ronfeldo::Rotate::Update() { transform->Rotate({0, speed * engine::Time::frameTime(), 0}); }
