#pragma once
#include "engine/draw/renderer.h"
#include "engine/lua/lua.h"
#include "engine/physics/navigation.h"
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"

namespace tqombrikel {
using namespace engine;

// Frequent calls of the crowd battle's scripts. Vectors cross over as numbers, so that none is made there; each number& is a
// further result.
struct LuaApiHelper {
    static void GetTransformForwardXYZ(Ref<Transform> t, float& x, float& y, float& z);
    static void GetTransformPositionXYZ(Ref<Transform> t, float& x, float& y, float& z);
    static void SetTransformPositionXYZ(Ref<Transform> t, float x, float y, float z);
    static void SetTransformByTransform(Ref<Transform> t, Ref<Transform> target);
    static void SetTransformPositionByTransform(Ref<Transform> t, Ref<Transform> target);
    static void TransletTransformXYZ(Ref<Transform> t, float x, float y, float z);             // and glides to local z 10 in 10 s
    static void TransletTransformXYZSpace(Ref<Transform> t, float x, float y, float z, int space);     // 0: the world's axes, 1: its own
    static int SetOverlapSphereNonAlloc(float x, float y, float z, float radius, LuaTable colliders, int layerMask);     // as many as it has places
    static void SetDestinationXYZ(Ref<NavAgent> agent, float x, float y, float z) { agent->SetDestination({x, y, z}); }
    static bool IsActiveNavAgent(Ref<NavAgent> agent) { return agent && agent->activeAndEnabled() && agent->isOnNavMesh(); }
    static void ClosestPointXYZ(Ref<Collider> collider, Ref<Transform> t, float& x, float& y, float& z);
    static void MulLocalScale(Ref<Transform> t, float factor);
    static void SetTextColorRGB(Ref<Text> text, float r, float g, float b);
    static void GetRenderProertyBlock(std::shared_ptr<PropertyBlock>& block);
    static void SetRenderPropertiesFloat(Ref<Renderer> renderer, std::shared_ptr<PropertyBlock> block, std::string name, float value);
    static void SetRenderPropertiesColor(Ref<Renderer> renderer, std::shared_ptr<PropertyBlock> block, std::string name, Color value);
    static void SetTransformLocalScale(Ref<Transform> t, float x, float y, float z);
    static void GetTransformLocalScale(Ref<Transform> t, float& x, float& y, float& z);
    static void SetParent(Ref<Transform> t, Ref<Transform> parent);
};

}
