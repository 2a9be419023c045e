#pragma once
#include "engine/draw/lines.h"
#include "engine/ui/canvas.h"
#include "minigames/kits/small/Instances.h"

namespace Belquon {
using namespace engine;

// One stroke, seen until its balls stand.
class LineController : public Component {
public:
    Ref<LineRenderer> line;

    void Awake() override;
    void AddPoint(Vector3 point) { line->positions.Add(point); }
    void MoveLastPoint(Vector3 point) { line->positions.back() = point; }
    const List<Vector3>& GetVec() const { return line->positions; }
    void ClearLine() { line->positions.clear(); }
    void NextLine();
};

// Turns a finger's way into strokes, as long as there is ink.
class DrawLineManager : public kits::WithInstance<DrawLineManager> {
public:
    bool ispress = false, isdraw = false;  // a press that may draw; it has
    Ref<LineController> lineController;    // takes the points
    Vector2 lastPos;                       // on the screen, of the last point
    Vector3 fristHit;                      // where the press met the drawing surface
    int lineLength = 0, inkNum = 450;      // ink that is spent, and all there is
    int olength = 0;                       // spent before this step
    bool isEndDrawLine = false;
    List<Ref<LineController>> lineControllers;
    float SoundTime = 0;  // until then the pen is heard
    bool isPlayingSound = false;
    Event<> OnStartDraw;  // at every step

    void Awake() override;
    void Update() override;
    Vector3 ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 screenPoint) const;
    void EndDrawLine();
    void SetLineRenderer(Ref<LineController> line);
    void ClearAllLine();
    void ClearLine(int index);

private:
    void Press();
    void Draw(float way);
    void Build();
    void Scratch();
};

}
