#pragma once
#include "engine/core/scene.h"

namespace tq::Swindolet {
using namespace engine;

// Children as the rows of a list.
struct PoolTool {
    using Row = Callback<void(Ref<Transform> child, int index)>;
    using Visitor = Callback<void(Ref<Transform> child)>;

    // Shows exactly so many children of the container, copies of the template or else of its first child, and fills each.
    static void TransformChildLoop(Ref<Transform> container, int count, Row fill, Ref<SceneObject> itemTemplet);
    template<class T, std::invocable<Ref<Transform>, const T&, int> F>
    static void TransformChildLoop(Ref<Transform> container, const List<T>& items, F fill, Ref<SceneObject> itemTemplet) {
        TransformChildLoop(
            container, items.count(), [&](Ref<Transform> child, int i) { fill(child, items[i], i); }, itemTemplet);
    }

    static void Reset(Ref<Transform> t);
    static void EnumAllChild(Ref<Transform> node, bool isOneLevel, Visitor visit);   // from the last
    static void EnumAllChild2(Ref<Transform> node, bool isOneLevel, Visitor visit);  // from the first; below them from the last
    static Ref<Transform> GetRandomChild(Ref<Transform> node);
};

}
