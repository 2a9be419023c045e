#include "minigames/host/scripted/Swindolet.h"
#include "engine/core/random.h"
#include "engine/draw/camera.h"
#include "engine/lua/lua.h"
#include "engine/physics/physics.h"
#include <numeric>

DESCRIBE(tq::Swindolet::PoolTool) {
    OVERLOAD(TransformChildLoop, void(engine::Ref<engine::Transform>, int, Self::Item, engine::Ref<engine::SceneObject>))
    METHOD(TransformChildLoop, [](engine::Ref<engine::Transform> container, engine::LuaTable items,
                                  engine::Callback<void(engine::Ref<engine::Transform> child, engine::Value item, int index)> callback, engine::Ref<engine::SceneObject> templet) {
        Self::TransformChildLoop(container, items.length(), [&](engine::Ref<engine::Transform> child, int i) { callback.Try(child, items.Get(i + 1), i); }, templet);
    })
    METHODS(Reset, EnumAllChild, EnumAllChild2, GetRandomChild)
}
DESCRIBE(tq::Swindolet::VisibleOrInvisible, engine::Component) { STATE(isVisible) }
DESCRIBE(tq::Swindolet::EnemyData, engine::Component) { FIELDS(mVisibleOrInvisible) VIEWS(isVisible) }
DESCRIBE(tq::Swindolet::RemainEnemyArrowView, engine::Component) { FIELDS(isStartShowArrow, tipContent, arrowTmp, arrowParent, myCamera) }
DESCRIBE(tq::Swindolet::CheckOnGround, engine::Component) { FIELDS(isOnGround, isEmeny, trackingPlayer) }
DESCRIBE(tq::Swindolet::ModelTypeTexture) { FIELDS(textureRoof, textureWall, textureRoofBg, textureWallBg) }
DESCRIBE(tq::Swindolet::ChangeMaTexture, engine::Component) { FIELDS(m_Roof_ma, m_Wall_ma, m_Roof_bg_ma, m_Wall__bg_Ma, modelTexDic) METHODS(ChangeTextures) }
DESCRIBE(tq::Swindolet::EnemyType) { VALUES(Red, Gold, Pink, Purple, White) }
DESCRIBE(tq::Swindolet::EnemyRangePart, engine::Component) { FIELDS(enemyType, waveTime, CanMove) }

namespace tq::Swindolet {

// ---- children as a list ----------------------------------------------------------------------------------------------------------

void PoolTool::TransformChildLoop(Ref<Transform> container, int count, Item callback, Ref<SceneObject> itemTemplet) {
    if (!container) return LogError("parent 参数为null了!");
    int skipped = itemTemplet && itemTemplet->transform->parent() != container ? 0 : 1;
    if (!itemTemplet) {
        if (!container->childCount()) return LogError("itemTemplet 参数为null了并且未在parent下找到可用的蒙板item！");
        itemTemplet = container->child(0)->object;
    }
    itemTemplet->SetActive(false);
    while (container->childCount() - skipped < count) Reset(Instantiate(itemTemplet, container)->transform);
    for (int i = skipped + count; i < container->childCount(); ++i) container->child(i)->object->SetActive(false);
    for (int i = 0; i < count; ++i) {
        auto child = container->child(skipped + i);
        child->object->SetActive(true);
        callback.Try(child, i);
    }
}
void PoolTool::Reset(Ref<Transform> t) {
    t->localPosition({});
    t->localRotation({});
    t->localScale(Vector3::one);
}
void PoolTool::EnumAllChild(Ref<Transform> node, bool isOneLevel, Callback<void(Ref<Transform>)> callback) {
    for (int i = node->childCount() - 1; i >= 0; --i) {
        auto child = node->child(i);
        callback(child);
        if (!isOneLevel && child) EnumAllChild(child, false, callback);
    }
}
void PoolTool::EnumAllChild2(Ref<Transform> node, bool isOneLevel, Callback<void(Ref<Transform>)> callback) {
    for (int i = 0; i < node->childCount(); ++i) {
        auto child = node->child(i);
        callback(child);
        if (!isOneLevel && child) EnumAllChild(child, false, callback);
    }
}
Ref<Transform> PoolTool::GetRandomChild(Ref<Transform> node) {
    return node && node->childCount() ? node->child(Random::Range(0, node->childCount())) : Ref<Transform>();
}

// ---- arrows to hidden enemies ----------------------------------------------------------------------------------------------------

void RemainEnemyArrowView::Awake() { tipContent->object->SetActive(false); }
void RemainEnemyArrowView::Start() {
    m_Player = FindByTag("Player");
    upLength = downLength = tipContent->rect().height / 2 * 0.88f;
    hLength = tipContent->rect().width / 2 * 0.88f;
    cameraSeeDir = Vector3::ProjectOnPlane(myCamera->transform->forward(), Vector3::up);
    StartRoutine(KeepUpdating());
}
Routine RemainEnemyArrowView::KeepUpdating() {
    for (;;) {
        co_await Seconds(updateDuration);
        Guarded("arrows to enemies", [&] { UpdateArrows(); });
    }
}

// Screen angles: 0 to the right, 90 up.
void RemainEnemyArrowView::UpdateArrows() {
    if (!isStartShowArrow) return;
    tipContent->object->SetActive(true);
    Vector3 ball = m_Player->transform->position();
    std::vector<std::pair<int, List<float>>> sectors;          // in the order in which they came up
    for (auto& enemy : FindAllByTag("Enemy")) {
        auto data = enemy->GetComponent<EnemyData>();
        if (!data || data->isVisible()) continue;
        Vector3 to = Vector3::ProjectOnPlane(enemy->transform->position() - ball, Vector3::up);
        float a = std::fmod(Vector3::SignedAngle(cameraSeeDir, to, Vector3::down) - 90 + 180, 360.f);
        a = a > 180 ? a - 360 : a < -180 ? a + 360 : a;
        int key = CeilToInt(a) / angleStep * angleStep;
        auto sector = std::find_if(sectors.begin(), sectors.end(), [&](auto& s) { return s.first == key; });
        (sector == sectors.end() ? sectors.emplace_back(key, List<float>()) : *sector).second.Add(a);
    }
    PoolTool::TransformChildLoop(arrowParent, int(sectors.size()), [&](Ref<Transform> arrow, int i) {
        auto& [key, angles] = sectors[size_t(i)];
        float mean = std::accumulate(angles.begin(), angles.end(), 0.f) / float(angles.size());
        As<RectTransform>(arrow)->anchoredPosition(Vector2(std::cos(mean * DegToRad), std::sin(mean * DegToRad)) * EdgeDistance(mean));
        arrow->localEulerAngles({0, 0, float(key) + 90 + angleOffset});
    }, arrowTmp);
}

float RemainEnemyArrowView::EdgeDistance(float m) const {
    if (m == 0 || std::abs(m) == 180) return hLength;
    float vertical = m > 0 ? upLength : downLength, b = std::abs(m) > 90 ? 180 - std::abs(m) : std::abs(m);
    if (b == 90) return vertical;
    return std::min(hLength / std::cos(b * DegToRad), vertical / std::sin(b * DegToRad));
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

void CheckOnGround::Update() {
    if (sp == 1) {
        if (!isEmeny || trackingPlayer) Check();
        sp = 0;
    }
    ++sp;
}
void CheckOnGround::Check() {
    int mask = isEmeny ? LayerMask({"Default"}) : LayerMask({"Default", "L14"});
    if (!Physics::OverlapSphere(transform->position(), 0.4f, mask).empty()) notOnGroundTime = 0, isOnGround = true;
    else if (++notOnGroundTime > 2) isOnGround = false;
}

void ChangeMaTexture::ChangeTextures(int index) {
    auto& t = modelTexDic[index];
    m_Roof_ma->mainTexture(t.textureRoof);
    m_Wall_ma->mainTexture(t.textureWall);
    m_Roof_bg_ma->mainTexture(t.textureRoofBg);
    m_Wall__bg_Ma->mainTexture(t.textureWallBg);
}

}
