/*
 * Shows a list as child objects made from one template, reusing them between calls, and walks or
 * picks the children of a node. Scripts reach the list call through a wrapper that turns a table
 * into a count and a fill function.
 */
#include "minigames/host/luagames/swindolet/PoolTool.h"
#include "engine/math/random.h"
#include "engine/lua/lua.h"
#include "engine/math/usable.h"

DESCRIBE(tq::Swindolet::PoolTool) {
    using Filler = Callback<void(Ref<Transform> child, Value item, int index)>;
    OVERLOAD(TransformChildLoop, void(Ref<Transform>, int, Self::Row, Ref<SceneObject>))
    METHOD(TransformChildLoop, [](Ref<Transform> container, LuaTable items, Filler fill, Ref<SceneObject> itemTemplet) {
        // Script lists start at 1, while the index handed to fill starts at 0.
        auto row = [&](Ref<Transform> child, int i) { fill.Try(child, items.Get(i + 1), i); };
        Self::TransformChildLoop(container, items.length(), row, itemTemplet);
    })
    METHODS(Reset, EnumAllChild, EnumAllChild2, GetRandomChild)
}

namespace tq::Swindolet {

void PoolTool::TransformChildLoop(Ref<Transform> container, int count, Row fill, Ref<SceneObject> itemTemplet) {
    if (!container) return LogError("parent 参数为null了!");
    // A template that is itself under the container isn't a row; it must be the first child for
    // this offset to hold.
    int skipped = itemTemplet && itemTemplet->transform->parent() != container ? 0 : 1;
    if (!itemTemplet) {
        if (!container->childCount()) return LogError("itemTemplet 参数为null了并且未在parent下找到可用的蒙板item！");
        itemTemplet = container->child(0)->object;
    }
    itemTemplet->SetActive(false);
    while (container->childCount() - skipped < Bounded(count, 100'000)) Reset(Instantiate(itemTemplet, container)->transform);
    // Surplus rows are hidden, not destroyed: with skipped 1, count 3 and 6 children, 1 to 3 are
    // shown and 4 and 5 hidden.
    for (int i = skipped + count; i < container->childCount(); ++i) container->child(i)->object->SetActive(false);
    for (int i = 0; i < count; ++i) {
        auto child = container->child(skipped + i);
        child->object->SetActive(true);
        fill.Try(child, i);
    }
}

void PoolTool::Reset(Ref<Transform> t) {
    t->localPosition({});
    t->localRotation({});
    t->localScale(Vector3::one);
}

void PoolTool::EnumAllChild(Ref<Transform> node, bool isOneLevel, Visitor visit) {
    // Counts down so that visit may remove the child it gets without shifting those still to come.
    for (int i = node->childCount() - 1; i >= 0; --i) {
        auto child = node->child(i);
        visit(child);
        // visit may have destroyed the child, hence the test after it.
        if (!isOneLevel && child) EnumAllChild(child, false, visit);
    }
}

void PoolTool::EnumAllChild2(Ref<Transform> node, bool isOneLevel, Visitor visit) {
    for (int i = 0; i < node->childCount(); ++i) {
        auto child = node->child(i);
        visit(child);
        if (!isOneLevel && child) EnumAllChild(child, false, visit);
    }
}

Ref<Transform> PoolTool::GetRandomChild(Ref<Transform> node) {
    return node && node->childCount() ? node->child(Random::Range(0, node->childCount())) : Ref<Transform>();
}

}
