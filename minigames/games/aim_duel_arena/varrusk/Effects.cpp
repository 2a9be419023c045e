#include "minigames/games/aim_duel_arena/varrusk/Effects.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"

using namespace engine;

DESCRIBE(Varrusk::UiGradient, MeshEffect) { FIELDS(_dir, _blend, _offset, _gradient) }
DESCRIBE(Varrusk::UiGradient::DirType) { VALUES(None, Horizontal, Vertical) }
DESCRIBE(Varrusk::UiGradient::BlendType) { VALUES(None, Override, Add, Multiply) }

namespace Varrusk {

// ---- places --------------------------------------------------------------------------------------------------------------------

Vector3 PositionConvert::ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 point) {
    Vector3 world;
    UiGeometry::ScreenToWorldPoint(rect, point, Root()->tempCamera, world);
    return world;
}

Vector2 PositionConvert::ScreenPointToUILocalPoint(Ref<RectTransform> rect, Vector2 point) {
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(rect, point, Root()->tempCamera, local);
    return local;
}

void VarruskLevelEnter::WorldToRect(Vector3 point, Ref<RectTransform> element) const {
    Vector3 screen = PositionConvert::WorldPointToScreenPoint(point);
    element->position(PositionConvert::ScreenPointToUIPoint(element, {screen.x, screen.y}));
}

bool VarruskLevelEnter::IsInScreen(Vector3 point) const {
    Vector3 s = PositionConvert::WorldPointToScreenPoint(point);
    return s.x > 0 && s.x < float(Screen::width) && s.y > 0 && s.y < float(Screen::height);
}

void VarruskLevelEnter::SetLocate() {
    constexpr Vector2 Margin{20, 130};
    if (enemyList.empty()) return;
    Vector3 from = Gun->transform->position();
    auto place = [](const Ref<Enemy>& e) { return e->transform->position() + Vector3(0, 2, 0); };
    List<Vector3> away;
    for (auto& enemy : enemyList)
        if (enemy && !IsInScreen(place(enemy))) away.Add(place(enemy));
    std::ranges::stable_sort(away, {}, [&](Vector3 p) { return (p - Vector3(0, 2, 0) - from).length(); });

    Vector2 half = As<RectTransform>(tempCanvas->transform)->rect().size() * 0.5f - Margin;
    for (int i = 0; i < locateImgList.count(); ++i) {
        auto arrow = locateImgList[i];
        arrow->object->SetActive(i < std::min(away.count(), 3));
        if (!arrow->object->activeSelf()) continue;
        arrow->localPosition(Vector3::zero);
        WorldToRect(away[i], arrow);
        Vector3 p = arrow->localPosition(), way = away[i] - from;
        arrow->localPosition({Clamp(p.x, -half.x, half.x), Clamp(p.y, -half.y, half.y), 0});
        arrow->eulerAngles({0, 0, std::atan2(way.y, way.x) * RadToDeg});
    }
}

// ---- tips, shells, bullets -----------------------------------------------------------------------------------------------------

void VarruskLevelEnter::TextTip(Vector3 point, const std::string& text, bool rage, bool head) {
    auto tip = ObjectPool::Instance().GetObj(textTipPrefab, tempCanvas->transform);
    auto rect = As<RectTransform>(tip->transform);
    rect->localScale(Vector3::one);
    rect->localPosition(Vector3::zero);
    WorldToRect({point.x, point.y + (head ? 4.f : 3.f), 0}, rect);
    tip->GetComponentInChildren<Text>()->text(head ? VarruskEnter::HeadTitle : text);
    tip->GetComponentInChildren<UiGradient>()->enabled(rage);
    auto moves =
        head ? Tweens::ShakePosition(rect, 0.5f, Vector3::one * 0.5f) : Tweens::LocalMoveY(rect, rect->localPosition().y + 50, 0.3f);
    moves.SetUnscaled().OnComplete([tip] { ObjectPool::Instance().RecycleObj(tip); });  // or they would pile up in slow motion
}

void VarruskLevelEnter::BulletShell(Vector3 point, Vector3 direction, float angleZ) {
    Vector3 step = Vector3(direction.x, direction.y, 0) * (direction.y > 0 ? 0.5f : -0.5f), from = point + step, to = from + step;
    auto shell = ObjectPool::Instance().GetObj(shellPrefab, levelParent);
    shell->transform->localPosition({from.x, from.y, 0.2f});
    shell->transform->localEulerAngles({0, 0, angleZ});
    Tweens::Sequence()
        .Append(Tweens::LocalMoveTo(shell->transform, {to.x, to.y, -1}, 0.2f))
        .Append(Tweens::LocalMoveTo(shell->transform, {to.x, to.y - 10, -1}, 0.4f))
        .OnComplete([shell] { ObjectPool::Instance().RecycleObj(shell); });
}

void VarruskLevelEnter::EnemyLaunchBullet(Vector3 point, Vector3 direction) {
    auto bullet = ObjectPool::Instance().GetObj(enemyBullet, levelParent);
    bullet->transform->localPosition(point);
    bullet->transform->localRotation(Quaternion::identity);
    bullet->GetComponent<EnemyBullet>()->Launch(direction);
}

void VarruskLevelEnter::LaunchEffect(Ref<Transform> parent, Vector3 point) {
    auto effect = Instantiate(launchEffPrefab, parent);
    effect->transform->localPosition(point);
    effect->transform->localRotation(Quaternion::identity);
    for (auto& flame : effect->GetComponentsInChildren<ParticleSystem>()) flame->Play();
}

// ---- pool ----------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> ObjectPool::GetObj(Ref<Template> prefab) {
    auto& free = pool[prefab->name()];
    Ref<SceneObject> obj = free.empty() ? nullptr : free.Take(0);
    if (!obj) {
        free.clear();  // of a level that has been closed
        obj = Instantiate(prefab);
        obj->name(prefab->name());
    }
    obj->SetActive(true);
    return obj;
}

Ref<SceneObject> ObjectPool::GetObj(Ref<Template> prefab, Ref<Transform> parent) {
    auto obj = GetObj(prefab);
    obj->transform->SetParent(parent);
    return obj;
}

void ObjectPool::RecycleObj(Ref<SceneObject> obj) {
    obj->transform->SetParent(Root()->transform);
    obj->SetActive(false);
    auto& free = pool[obj->name()];
    if (free.count() < maxCount) free.Add(obj);
}

void ObjectPool::RecycleAllChildren(Ref<SceneObject> parent) {
    while (parent->transform->childCount()) RecycleObj(parent->transform->child(0)->object);
}

// ---- colours -------------------------------------------------------------------------------------------------------------------

void UiGradient::ModifyMesh(VertexBuilder& builder) {
    if (!activeAndEnabled() || builder.vertices.empty()) return;
    auto along = [&](const UiVertex& v) { return _dir == DirType::Vertical ? v.position.y : v.position.x; };
    auto [first, last] = std::ranges::minmax(builder.vertices, {}, along);
    float least = along(first), length = std::max(along(last) - least, 1e-6f);
    for (auto& v : builder.vertices) {
        Color shade = _gradient.Evaluate((along(v) - least) / length - _offset), own = v.color;
        if (_blend == BlendType::Multiply) shade = own * shade;
        if (_blend == BlendType::Add) shade = {own.r + shade.r, own.g + shade.g, own.b + shade.b, own.a + shade.a};
        v.color = shade;
    }
}

}
