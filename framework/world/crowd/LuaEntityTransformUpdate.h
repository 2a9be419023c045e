#pragma once
#include "engine/data/transform-array.h"
#include "engine/ui/canvas.h"
#include "framework/world/HudView.h"
#include "framework/world/crowd/LuaArraySystem.h"

// Writes the places of a script's entities into their scene objects. HUD items face the camera and keep their size on the screen.
class LuaEntityTransformUpdate : public LuaArraySystem {
public:
    static Ref<LuaEntityTransformUpdate> Instance;

    Table positionsTable, scalesTable, stateMasksTable, hudOffsetAndScalesTable, parentEntitiesTable, entitiesIndexerTable;
    Ref<TransformArray> transformAccessArray;  // element 0 is that of entity 1
    float hudOrthSize = HudView::UsualOrthSize, canvasHeight = HudView::UsualCanvasHeight;
    Vector2 referenceResolution{720, 1280};
    Ref<RectTransform> hudCanvasRect;
    Ref<Canvas> canvas;

    LuaEntityTransformUpdate() { Instance = Ref(this); }
    void PinLuaTable(Table positions, Table stateMasks, Table scales, Table pixelOffsetsTable, Table parentEntities, Table entitiesIndexer,
                     Ref<TransformArray> transforms);
    void Clear() { positionsTable = nullptr; }
    void HudCanvasToWorldSpace(Ref<Camera> hudcam, Ref<Transform> canvasRect);  // the canvas is the rectangle's parent

    RunAfterAttribute RunAfter() const override;
    void OnSystemDisable() override { Sync(); }
    void OnSystemDestroy() override;

private:
    void Run() override;
    void FitCanvas(Ref<Camera> camera);
    void PlaceHudItem(Transform& item, Vector3 position, float scale, int mask, int64_t packedOffset) const;

    Vector2 canvasSize_;
    HudView view_;
};
