#pragma once
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/games/line_drawing/splitmesh/SpiltManager.h"

namespace SplitMesh {

// For pieces that want to hear of a stroke; none does yet.
struct IInput {
    virtual ~IInput() = default;
    virtual void OnInput(Vector3 position) = 0;
};
struct IInputEnter {
    virtual ~IInputEnter() = default;
    virtual void OnInputEnter(Vector3 position) = 0;
};
struct IInputExit {
    virtual ~IInputExit() = default;
    virtual void OnInputExit(Vector3 position) = 0;
};

// Turns a stroke that begins and ends beside the picture into a cut through every piece that it crosses.
class SplitInput : public Component {
public:
    float raySpace = 0.2f;  // between the stroke's samples, in parts of the screen
    Ref<Camera> cam;

    void Start() override;
    void Update() override;
    void CheckLineIsOk(Vector3 start, Vector3 end);
    void SetSplitObject(Vector3 start, Vector3 end);
    Routine CutSprite();  // cuts along the last stroke again

private:
    struct Sample {
        Ray ray;
        RaycastHit hit;
        bool inner, last;  // neither end itself; less than a step from the end
    };
    List<Sample> Samples(Vector3 start, Vector3 end) const;  // none for a stroke that is too short
    Routine ShowCutAndSpriteCount();
    Routine WaitShowResult();

    Vector3 from, to;  // of the present stroke, in pixels
    Vector2 size;      // of the screen
    List<std::pair<Vector3, Vector3>> fromToList;
    int lineCount = 0;  // cuts so far
};

// Shows the stroke as a stretched image while the finger is down.
class DrawLineUseImage : public Component {
public:
    float lineWidth = 22;
    Color lineColor = Color::red;
    Ref<Camera> uiCamera;
    Ref<Canvas> uiCanvas;
    Ref<CanvasScaler> uiCanvasSacler;

    void Awake() override;
    void Start() override;
    Routine ShowLine();

private:
    void OnPressed(std::shared_ptr<PointerEvent> event);
    void OnDragged(std::shared_ptr<PointerEvent> event);
    void OnReleased(std::shared_ptr<PointerEvent>);

    Ref<SceneObject> lineObj;
    Vector2 startPos;
};

}
