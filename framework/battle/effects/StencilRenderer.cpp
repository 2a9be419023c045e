/*
 * Applies stencil values to a renderer's materials and can put the recorded originals back. Slots
 * pair with materials by index, and both directions go through the same per-slot write.
 */
#include "framework/battle/effects/StencilRenderer.h"

using namespace engine;

void StencilParameter::SetMaterialStencil(const Ref<Material>& material, int id, int compare, int op) {
    if (!material || !isSupportStencil) return;
    auto write = [&](const char* property, int& last, int value) {
        // The exchange stores the new value and yields the old one: with 0 stored, writing 3 calls
        // SetInt, and writing 3 again does not.
        if (std::exchange(last, value) != value) material->SetInt(property, value);
    };
    write(StencilID_Name, stencilID, id);
    write(CompareFunction_Name, compareFunction, compare);
    write(StencilOp_Name, stencilOp, op);
}

void StencilRenderer::SetStencil(int id, int compare, int op) {
    if (renderer) SetMaterialStencil(renderer->materials(), id, compare, op);
}

void StencilRenderer::SetMaterialStencil(const List<Ref<Material>>& materials, int id, int compare, int op) {
    for (int i = 0; i < std::min(materials.count(), stencilParameters.count()); ++i)
        stencilParameters[i].SetMaterialStencil(materials[i], id, compare, op);
}

void StencilRenderer::ResetStencil() {
    if (!renderer) return;
    const auto materials = renderer->materials();
    for (int i = 0; i < std::min(materials.count(), stencilParameters.count()); ++i) {
        auto& slot = stencilParameters[i];
        slot.SetMaterialStencil(materials[i], slot.orgStencilID, slot.orgCompareFunction, slot.orgStencilOp);
    }
}

void StencilRenderer::Clear() {
    // The reset comes first because it needs the renderer and the originals that the next line
    // wipes.
    ResetStencil();
    *this = {};
}
