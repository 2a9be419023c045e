#pragma once
#include "engine/physics/physics2d.h"
#include "engine/ui/controls/controls.h"

namespace Dravo::UI {
using namespace engine;

// A canvas's raycaster with a switch that makes all of them deaf at once. Nothing in the scene ever lies in its way.
class GRaycaster : public UiRaycaster {
public:
    enum class BlockingObjects { None, TwoD, ThreeD, All };
    static bool BlockAll;
    BlockingObjects m_BlockingObjects = BlockingObjects::None;  // only kept, like the mask
    int m_BlockingMask = -1;

    void AddShaderChannel(int value);
    void DeductShaderChannel(int value);  // flips the bits: one that was clear becomes set
    void Raycast(PointerEvent& eventData, List<RaycastResult>& resultAppendList) override;
    static void Raycast(Ref<Canvas> canvas, Ref<Camera> eventCamera, Vector2 pointerPosition, const List<Ref<Graphic>>& foundGraphics,
                        List<Ref<Graphic>>& results);

protected:
    void FindHits(Ref<Camera> camera, Vector2 position) override { Raycast(canvas(), camera, position, canvas()->graphics(), hits); }
};

// A picture that is hit inside the outline of a polygon collider on its object.
class IrregularImage : public Image {
public:
    Ref<PolygonCollider2D> polygon;
    Vector2 referenceRes;
    float invScale = 1;  // collider units a canvas unit

    bool IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) override;
    bool IsPointInPolygon(Vector2 pt, const List<Vector2>& pts);
    void Start() override;
};

}
