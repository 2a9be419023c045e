#pragma once
#include "framework/battle/cards/CardUtility.h"

// The stencil values of one material slot: what it had, and what was written last. Only changes are written.
struct StencilParameter {
    static constexpr const char *StencilID_Name = "_Stencil", *CompareFunction_Name = "_StencilComp", *StencilOp_Name = "_StencilOp";

    bool isSupportStencil = false;
    int orgStencilID = 0, orgCompareFunction = Dravo::Battle::Stencil::Always, orgStencilOp = Dravo::Battle::Stencil::Keep;
    int stencilID = 0, compareFunction = Dravo::Battle::Stencil::Always, stencilOp = Dravo::Battle::Stencil::Keep;

    void SetMaterialStencil(const engine::Ref<engine::Material>& material, int id, int compare, int op);
};

// Those of all slots of a renderer.
struct StencilRenderer {
    engine::Ref<engine::Renderer> renderer;
    engine::List<StencilParameter> stencilParameters;

    void SetStencil(int id, int compare, int op);
    void SetMaterialStencil(const engine::List<engine::Ref<engine::Material>>& materials, int id, int compare, int op);
    void ResetStencil();
    void Clear();
};
