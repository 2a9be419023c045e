#pragma once
#include "framework/world/Chunk.h"
#include "framework/world/HudView.h"

class TransEntityChunk : public TransformChunk {
public:
    List<Vector3> positions, scales;
    List<Vector2> screenOffset;  // in pixels
    List<bool> canvas, dirtys;

    TransEntityChunk() : TransformChunk(64) {}

private:
    void RemoveAtSwapBack(int index) override;
    void SetCapacity(int newCapacity) override;
};

// Keeps the HUD items that were registered one by one facing the camera, at one size on the screen. Callers hold a code for each;
// one that is not valid changes nothing. The last argument of each call is not used.
class TransformaccessMgr : public Component {
public:
    static Ref<TransformaccessMgr> Instance;
    static constexpr uint32_t Slots = 10000;  // a code is version × Slots + slot

    float hubOrthSize = HudView::UsualOrthSize;  // half the height that counts for items outside a canvas
    float canvasHeight = HudView::UsualCanvasHeight;

    uint32_t AddTransform(Ref<Transform> transform, const Value& chunk = {});  // throws Error when all slots are taken
    bool Removed(uint32_t entityCode, const Value& chunk = {});
    void SetPosition(uint32_t entityCode, float x, float y, float z, const Value& chunk = {});
    void SetScale(uint32_t entityCode, float x, float y, float z, const Value& chunk = {});
    void SetPositionAddScreenOffset(uint32_t entityCode, float x, float y, float z, float xoffset, float yoffset, const Value& chunk = {});

    void Place();  // when the camera stands where it will see them from
    void OnEnable() override;
    void OnDisable() override;

private:
    static Entity HandleOf(uint32_t code) { return {int(code % Slots), int(code / Slots)}; }
    std::optional<size_t> Touch(uint32_t code);  // its element, which is to be placed anew

    EntityIndexer transEntityIndexer{int(UINT32_MAX / Slots - 1)};
    std::unique_ptr<TransEntityChunk> hubEntityChunk = std::make_unique<TransEntityChunk>();
    HudView view_;
};
