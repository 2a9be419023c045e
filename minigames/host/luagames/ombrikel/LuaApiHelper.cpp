#include "minigames/host/luagames/ombrikel/LuaApiHelper.h"
#include "engine/animation/tween.h"

DESCRIBE(tqombrikel::LuaApiHelper) {
    METHODS(GetTransformForwardXYZ, GetTransformPositionXYZ, SetTransformPositionXYZ, SetTransformByTransform, SetTransformPositionByTransform,
            TransletTransformXYZ, TransletTransformXYZSpace, SetOverlapSphereNonAlloc, SetDestinationXYZ, IsActiveNavAgent, ClosestPointXYZ, MulLocalScale, SetTextColorRGB, GetRenderProertyBlock,
            SetRenderPropertiesFloat, SetRenderPropertiesColor, SetTransformLocalScale, GetTransformLocalScale, SetParent)
}

namespace tqombrikel {

static void Hand(Vector3 v, float& x, float& y, float& z) { x = v.x, y = v.y, z = v.z; }

void LuaApiHelper::GetTransformForwardXYZ(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->forward(), x, y, z); }
void LuaApiHelper::GetTransformPositionXYZ(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->position(), x, y, z); }
void LuaApiHelper::SetTransformPositionXYZ(Ref<Transform> t, float x, float y, float z) { t->position({x, y, z}); }
void LuaApiHelper::SetTransformByTransform(Ref<Transform> t, Ref<Transform> target) { t->SetPlace(target->position(), target->rotation()); }
void LuaApiHelper::SetTransformPositionByTransform(Ref<Transform> t, Ref<Transform> target) { t->position(target->position()); }
void LuaApiHelper::TransletTransformXYZ(Ref<Transform> t, float x, float y, float z) {
    Tweens::LocalMoveZ(t, 10, 10);
    t->Translate({x, y, z});
}
void LuaApiHelper::TransletTransformXYZSpace(Ref<Transform> t, float x, float y, float z, int space) { t->Translate({x, y, z}, space == 0); }
int LuaApiHelper::SetOverlapSphereNonAlloc(float x, float y, float z, float radius, LuaTable colliders, int layerMask) {
    auto found = Physics::OverlapSphere({x, y, z}, radius, layerMask);
    int n = std::min(found.count(), colliders.length());
    for (int i = 0; i < n; ++i) colliders.Set(i + 1, found[i]);
    return n;
}
void LuaApiHelper::ClosestPointXYZ(Ref<Collider> collider, Ref<Transform> t, float& x, float& y, float& z) { Hand(collider->ClosestPoint(t->position()), x, y, z); }
void LuaApiHelper::MulLocalScale(Ref<Transform> t, float factor) { t->localScale(t->localScale() * factor); }
void LuaApiHelper::SetTextColorRGB(Ref<Text> text, float r, float g, float b) { text->color({r, g, b}); }
void LuaApiHelper::GetRenderProertyBlock(std::shared_ptr<PropertyBlock>& block) { block = std::make_shared<PropertyBlock>(); }
void LuaApiHelper::SetRenderPropertiesFloat(Ref<Renderer> renderer, std::shared_ptr<PropertyBlock> block, std::string name, float value) {
    block->SetFloat(name, value);
    renderer->SetPropertyBlock(*block);
}
void LuaApiHelper::SetRenderPropertiesColor(Ref<Renderer> renderer, std::shared_ptr<PropertyBlock> block, std::string name, Color value) {
    block->SetColor(name, value);
    renderer->SetPropertyBlock(*block);
}
void LuaApiHelper::SetTransformLocalScale(Ref<Transform> t, float x, float y, float z) { t->localScale({x, y, z}); }
void LuaApiHelper::GetTransformLocalScale(Ref<Transform> t, float& x, float& y, float& z) { Hand(t->localScale(), x, y, z); }
void LuaApiHelper::SetParent(Ref<Transform> t, Ref<Transform> parent) { t->SetParent(parent); }

}
