/*
 * Registers the helper calls that scripts may use and holds the longer ones. A script gets a
 * property block, hands it to a setter along with a renderer, and the setter writes one value and
 * gives the block to the renderer.
 */
#include "minigames/host/luagames/ombrikel/LuaApiHelper.h"
#include "engine/animation/tween.h"

DESCRIBE(tqombrikel::LuaApiHelper) {
    METHODS(GetTransformForwardXYZ, GetTransformPositionXYZ, SetTransformPositionXYZ, SetTransformByTransform)
    METHODS(SetTransformPositionByTransform, TransletTransformXYZ, TransletTransformXYZSpace)
    METHODS(MulLocalScale, SetTransformLocalScale, GetTransformLocalScale, SetParent)
    METHODS(SetOverlapSphereNonAlloc, ClosestPointXYZ, SetDestinationXYZ, IsActiveNavAgent)
    METHODS(SetTextColorRGB, GetRenderProertyBlock, SetRenderPropertiesFloat, SetRenderPropertiesColor)
}

namespace tqombrikel {

void LuaApiHelper::TransletTransformXYZ(Ref<Transform> t, float x, float y, float z) {
    t->Translate({x, y, z});
    Tweens::LocalMoveZ(t, 10, 10);
}

int LuaApiHelper::SetOverlapSphereNonAlloc(float x, float y, float z, float radius, LuaTable colliders, int layerMask) {
    auto found = Physics::OverlapSphere({x, y, z}, radius, layerMask);
    // The smaller number wins: 7 hits and a list of 4 fill places 1 to 4 and return 4. With 2
    // hits, places 3 and 4 keep what they held, so a script must read no further than the result.
    int count = std::min(found.count(), colliders.length());
    for (int i = 0; i < count; ++i) colliders.Set(i + 1, found[i]);
    return count;
}

static PropertyBlock& Given(const LuaApiHelper::Block& block) {
    if (!block) throw Error("a property block is missing");
    return *block;
}

void LuaApiHelper::SetRenderPropertiesFloat(Ref<Renderer> renderer, Block block, std::string name, float value) {
    // Given throws on an empty handle, so the next line can use *block without a test.
    Given(block).SetFloat(name, value);
    renderer->SetPropertyBlock(*block);
}

void LuaApiHelper::SetRenderPropertiesColor(Ref<Renderer> renderer, Block block, std::string name, Color value) {
    Given(block).SetColor(name, value);
    renderer->SetPropertyBlock(*block);
}

}
