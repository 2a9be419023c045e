/*
 * Lets scripts read and change transforms, physics, navigation agents, texts and renderers through
 * static calls that keep no state between them. Positions, directions and scales go in as three
 * floats and come back through three float references, which the getters fill by way of one
 * private function. Renderer values go by a block instead, which the script holds and passes to
 * each setter.
 */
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
class LuaApiHelper {
public:
    using Block = std::shared_ptr<PropertyBlock>;

    static void GetTransformForwardXYZ(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->forward(), x, y, z); }
    static void GetTransformPositionXYZ(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->position(), x, y, z); }
    static void SetTransformPositionXYZ(Ref<Transform> t, float x, float y, float z) { t->position({x, y, z}); }
    // Position and rotation go over in one call; the target's scale isn't taken along.
    static void SetTransformByTransform(Ref<Transform> t, Ref<Transform> target) { t->SetPlace(target->position(), target->rotation()); }
    static void SetTransformPositionByTransform(Ref<Transform> t, Ref<Transform> target) { t->position(target->position()); }
    static void TransletTransformXYZ(Ref<Transform> t, float x, float y, float z);  // and glides to local z 10 in 10 s
    // space 0: along the world's axes, 1: its own
    static void TransletTransformXYZSpace(Ref<Transform> t, float x, float y, float z, int space) { t->Translate({x, y, z}, space == 0); }
    // Works on the scale as it is now, so calls add up: 0.5 twice leaves a quarter.
    static void MulLocalScale(Ref<Transform> t, float factor) { t->localScale(t->localScale() * factor); }
    static void SetTransformLocalScale(Ref<Transform> t, float x, float y, float z) { t->localScale({x, y, z}); }
    static void GetTransformLocalScale(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->localScale(), x, y, z); }
    static void SetParent(Ref<Transform> t, Ref<Transform> parent) { t->SetParent(parent); }

    // Fills as many places as the script's list has, and says how many.
    static int SetOverlapSphereNonAlloc(float x, float y, float z, float radius, LuaTable colliders, int layerMask);
    // The result is the point nearest to where t stands; t serves only as a position.
    static void ClosestPointXYZ(Ref<Collider> collider, Ref<Transform> t, float& x, float& y, float& z) {
        Hand(collider->ClosestPoint(t->position()), x, y, z);
    }
    static void SetDestinationXYZ(Ref<NavAgent> agent, float x, float y, float z) { agent->SetDestination({x, y, z}); }
    // The null test has to stand first, as the other two ask the agent itself.
    static bool IsActiveNavAgent(Ref<NavAgent> agent) { return agent && agent->activeAndEnabled() && agent->isOnNavMesh(); }

    static void SetTextColorRGB(Ref<Text> text, float r, float g, float b) { text->color({r, g, b}); }
    // Puts a new block in the caller's handle; values set in an earlier one aren't carried over.
    static void GetRenderProertyBlock(Block& block) { block = std::make_shared<PropertyBlock>(); }
    static void SetRenderPropertiesFloat(Ref<Renderer> renderer, Block block, std::string name, float value);
    static void SetRenderPropertiesColor(Ref<Renderer> renderer, Block block, std::string name, Color value);

private:
    static void Hand(Vector3 v, float& x, float& y, float& z) { std::tie(x, y, z) = std::tie(v.x, v.y, v.z); }
};

}
