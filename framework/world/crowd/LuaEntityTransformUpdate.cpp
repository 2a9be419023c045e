/*
 * Copies positions and scales from a script's tables to its scene objects, once per run and on the
 * main thread. Ordinary entities are written when their Dirty bit is set; HUD items also when the
 * camera has changed, since their place and size depend on it. The view level and scale factor
 * come from LuaEntityCulling, which therefore has to run first. HudCanvasToWorldSpace prepares the
 * canvas, and each run then fits it to the screen before it places anything.
 */
#include "framework/world/crowd/LuaEntityTransformUpdate.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/screen.h"
#include "framework/world/crowd/LuaEntityCulling.h"

DESCRIBE(LuaEntityTransformUpdate, LuaArraySystem) {
    STATICS(Instance)
    STATE(positionsTable, scalesTable, stateMasksTable, hudOffsetAndScalesTable, parentEntitiesTable, entitiesIndexerTable,
          transformAccessArray, hudOrthSize, canvasHeight, referenceResolution, hudCanvasRect, canvas)
    METHODS(PinLuaTable, Clear, HudCanvasToWorldSpace)
}

Ref<LuaEntityTransformUpdate> LuaEntityTransformUpdate::Instance;
static const BeginsAnew thePlacing(LuaEntityTransformUpdate::Instance);

namespace {

constexpr Vector3 OutOfSight(999999, 999999, 999999);

// What a script packs into the offset number of a HUD item.
struct HudOffset {
    // Signs are in bits 0 to 3, sizes in ten bits each from bit 10 on, so a part reaches from
    // -1023 to 1023. For a screen y of -20 the number is 20 * 2^20 + 2 = 20971522.
    Vector2 screen, world;  // pixels; tenths of a unit along x and z
    bool scalesSize, scalesScreen;
    int threshold;  // above this view level the world offset counts

    explicit HudOffset(int64_t bits) : scalesSize(bits >> 4 & 1), scalesScreen(bits >> 5 & 1), threshold(bits >> 6 & 7) {
        auto Part = [&](int i) { return float(bits >> (10 + 10 * i) & 1023) * (bits >> i & 1 ? -1.f : 1.f); };
        screen = {Part(0), Part(1)};
        world = {Part(2), Part(3)};
    }
};

}

RunAfterAttribute LuaEntityTransformUpdate::RunAfter() const { return {&classOf<LuaEntityCulling>}; }

void LuaEntityTransformUpdate::PinLuaTable(Table positions, Table stateMasks, Table scales, Table pixelOffsetsTable, Table parentEntities,
                                           Table entitiesIndexer, Ref<TransformArray> transforms) {
    positionsTable = positions;
    stateMasksTable = stateMasks;
    scalesTable = scales;
    hudOffsetAndScalesTable = pixelOffsetsTable;
    parentEntitiesTable = parentEntities;
    entitiesIndexerTable = entitiesIndexer;
    transformAccessArray = transforms;
}

void LuaEntityTransformUpdate::OnSystemDestroy() {
    // The array handed to PinLuaTable is disposed of here, so its giver must not use it
    // afterwards.
    if (transformAccessArray) transformAccessArray->Dispose();
    if (Instance == this) Instance = nullptr;
}

void LuaEntityTransformUpdate::HudCanvasToWorldSpace(Ref<Camera> hudcam, Ref<Transform> canvasRect) {
    hudOrthSize = hudcam->orthographicSize;
    auto parent = canvasRect->parent();
    canvas = parent->GetComponent<Canvas>();
    canvas->renderMode(RenderMode::World);
    // With unit scale and no offset the parent adds nothing of its own to the places and sizes of
    // what lies below it.
    parent->localScale(Vector3::one);
    parent->localPosition(Vector3::zero);
    hudCanvasRect = As<RectTransform>(parent);
    canvasSize_ = {};  // a second canvas wants its size too
}

void LuaEntityTransformUpdate::FitCanvas(Ref<Camera> camera) {
    if (canvas->worldCamera() != camera) canvas->worldCamera(camera);
    const Vector2 screen{float(Screen::width), float(Screen::height)};
    // The smaller ratio wins, so the canvas is at least as large as the reference both ways. A
    // screen of 1080 x 2400 against 720 x 1280 has ratios 1.5 and 1.875, which gives 720 x 1600.
    const Vector2 size = screen / std::min(screen.x / referenceResolution.x, screen.y / referenceResolution.y);
    // The exchange stores the new size and returns the old one, so the rectangle is touched only
    // after a change.
    if (size == std::exchange(canvasSize_, size)) return;
    canvasHeight = size.y;
    if (hudCanvasRect) hudCanvasRect->sizeDelta(size);
}

// On the main thread, which alone may set transforms: that costs more than all that workers could compute for it.
void LuaEntityTransformUpdate::Run() {
    using namespace StateMask;
    auto camera = Camera::main();
    if (!camera) return;
    if (canvas) FitCanvas(camera);
    const LuaArray positions = ArrayOf(positionsTable), scales = ArrayOf(scalesTable), masks = ArrayOf(stateMasksTable),
                   offsets = ArrayOf(hudOffsetAndScalesTable);
    // PlaceHudItem uses the culling instance without a check and relies on this one.
    if (!positions.capacity() || !transformAccessArray || !LuaEntityCulling::Instance || LuaEntityCulling::Instance->entityCount < 1)
        return;
    view_.Follow(*camera);

    // The HUD offsets do not limit the count, as ordinary entities have no need of them; Holds is
    // asked for each shown HUD item instead.
    const int count = Cut(transformAccessArray->length(), {positions.capacity() / 3, scales.capacity(), masks.capacity()});
    const Ref<Transform>* items = transformAccessArray->transforms.data();
    for (int64_t entity = 1; entity <= count; ++entity) {
        const int mask = masks.Int(entity);
        const Ref<Transform>& item = items[entity - 1];
        // Entities that are not loaded, or are ignored, just lose their Dirty bit. To be placed
        // later they need it set again.
        if ((mask & (Loaded | Ignored)) != Loaded) {
            if (mask & Dirty) masks.Set(entity, mask & ~Dirty);
        } else if (!(mask & Hud)) [[likely]] {
            if (!(mask & Dirty) || !item) continue;  // without a transform it stays dirty
            masks.Set(entity, mask & ~Dirty);
            item->localPosition(LuaEntityUtil::Position(positions, entity));
            if (!(mask & Shown)) [[unlikely]]
                item->localPosition(item->localPosition() + OutOfSight);
            const float scale = scales.Float(entity);
            item->localScale({scale, scale, scale});
        } else if ((mask & Dirty || view_.cameraDirty) && item) {
            if (!(mask & Shown)) {
                // A hidden HUD item keeps its Dirty bit, so it is placed as soon as it is shown,
                // even under a resting camera. It thus comes by here on every run, and the
                // comparison saves writing the same place again.
                if (item->localPosition() != OutOfSight) item->localPosition(OutOfSight);
            } else if (offsets.Holds(entity)) {
                masks.Set(entity, mask & ~Dirty);
                PlaceHudItem(*item, LuaEntityUtil::Position(positions, entity), scales.Float(entity), mask, offsets.Long(entity));
            } else {
                NoteOutside();
            }
        }
    }
}

void LuaEntityTransformUpdate::PlaceHudItem(Transform& item, Vector3 position, float scale, int mask, int64_t packedOffset) const {
    constexpr int AlwaysFar = 6;  // a threshold
    const HudOffset offset(packedOffset);
    const int level = LuaEntityCulling::Instance->viewLodLevel;
    // The height is taken before the offset is added, so the offset does not change the item's
    // size.
    const float factor = LuaEntityCulling::Instance->luaViewScaleFactor, height = view_.HeightSeenAt(position);
    if (level > 1) {
        // With threshold 3, level 3 still uses the screen offset and level 4 the world one. For
        // attached items beyond the threshold the world pair is read as a second screen offset and
        // is always scaled.
        const bool far = offset.threshold < level, alternative = far && mask & StateMask::Attached;
        const bool scaled = alternative || offset.scalesScreen;
        if ((far || offset.threshold == AlwaysFar) && !scaled) {
            // A pair of (15, -20) moves the item by 1.5 along x and by -2 along z.
            position += Vector3(offset.world.x, 0, offset.world.y) / 10;
        } else {
            const Vector2 shift = view_.InUnits(alternative ? offset.world : offset.screen, height) * (scaled ? factor : 1);
            position += Vector3(shift.x, 0, 0) + view_.cameraRotation * Vector3::up * shift.y;
        }
    }
    // An orthographic size is half a height, hence the 2. If 20 units are seen on a canvas 1600
    // high, one canvas unit becomes 20 / 1600 = 0.0125.
    const float size = height / (mask & StateMask::CanvasHud ? canvasHeight : 2 * hudOrthSize) * (offset.scalesSize ? factor : 1) * scale;
    view_.Place(item, position, {size, size, size});
}
