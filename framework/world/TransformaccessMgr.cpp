#include "framework/world/TransformaccessMgr.h"
#include "engine/core/players.h"
#include "engine/ui/canvas.h"

DESCRIBE(TransformaccessMgr, Component) {
    STATICS(Instance)
    FIELDS(hubOrthSize, canvasHeight)
    METHODS(AddTransform, Removed, SetPosition, SetScale, SetPositionAddScreenOffset)
}

Ref<TransformaccessMgr> TransformaccessMgr::Instance;

void TransEntityChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, positions, scales, screenOffset, canvas, dirtys);
    TransformChunk::RemoveAtSwapBack(index);
}

void TransEntityChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, positions, scales, screenOffset, canvas, dirtys);
    TransformChunk::SetCapacity(newCapacity);
}

uint32_t TransformaccessMgr::AddTransform(Ref<Transform> item, const Value&) {
    TransEntityChunk& chunk = *hubEntityChunk;
    if (chunk.count == Slots) throw Error(Format("no more than {} HUD items can be registered", Slots));
    const int i = chunk.count;
    const Entity entity = chunk.Add(transEntityIndexer);
    chunk.transformAccessArray->Set(i, item);
    chunk.positions[i] = Vector3::zero;
    chunk.scales[i] = Vector3::one;
    chunk.screenOffset[i] = Vector2::zero;
    chunk.canvas[i] = bool(As<RectTransform>(item));
    chunk.dirtys[i] = false;
    return uint32_t(entity.version) * Slots + uint32_t(entity.index);
}

bool TransformaccessMgr::Removed(uint32_t entityCode, const Value&) {
    if (!transEntityIndexer.IsValid(HandleOf(entityCode))) return false;
    hubEntityChunk->Remove(transEntityIndexer, HandleOf(entityCode));
    return true;
}

std::optional<size_t> TransformaccessMgr::Touch(uint32_t code) {
    if (!transEntityIndexer.IsValid(HandleOf(code))) return {};
    const int i = transEntityIndexer.GetItem(HandleOf(code)).arrayIndex;
    hubEntityChunk->dirtys[i] = true;
    return i;
}

void TransformaccessMgr::SetPosition(uint32_t entityCode, float x, float y, float z, const Value&) {
    if (auto i = Touch(entityCode)) hubEntityChunk->positions[*i] = {x, y, z};
}

void TransformaccessMgr::SetScale(uint32_t entityCode, float x, float y, float z, const Value&) {
    if (auto i = Touch(entityCode)) hubEntityChunk->scales[*i] = {x, y, z};
}

void TransformaccessMgr::SetPositionAddScreenOffset(uint32_t entityCode, float x, float y, float z, float xoffset, float yoffset,
                                                    const Value&) {
    if (auto i = Touch(entityCode)) {
        hubEntityChunk->positions[*i] = {x, y, z};
        hubEntityChunk->screenOffset[*i] = {xoffset, yoffset};
    }
}

// On the main thread: setting a transform costs more than computing its place.
void TransformaccessMgr::Place() {
    TransEntityChunk& chunk = *hubEntityChunk;
    auto camera = chunk.count ? Camera::main() : nullptr;
    if (!camera || camera->orthographic) return;
    view_.Follow(*camera);
    for (int i = 0; i < chunk.count; ++i) {
        auto& item = chunk.transformAccessArray->transforms[i];
        if (!(std::exchange(chunk.dirtys[i], false) || view_.cameraDirty) || !item) continue;
        const float height = view_.HeightSeenAt(chunk.positions[i]), size = height / (chunk.canvas[i] ? canvasHeight : 2 * hubOrthSize);
        const Vector2 shift = view_.InUnits(chunk.screenOffset[i], height);
        view_.Place(*item, chunk.positions[i] + Vector3(shift.x, shift.y, 0), chunk.scales[i] * size);
    }
}

static Players<TransformaccessMgr> managers;
static const AtStage placing(Stage::Layout, [] { managers.Each([](TransformaccessMgr& manager) { manager.Place(); }); });

void TransformaccessMgr::OnEnable() {
    managers.Add(this);
    Instance = Ref(this);
}
void TransformaccessMgr::OnDisable() {
    managers.Remove(this);
    while (int count = hubEntityChunk->count) hubEntityChunk->Remove(transEntityIndexer, hubEntityChunk->entities[count - 1]);
    if (Instance == this) Instance = nullptr;
}
