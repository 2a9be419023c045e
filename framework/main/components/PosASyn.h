#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"

namespace Dravo::Script {
using namespace engine;

// Keeps UI elements over things in the world, after each frame's updates.
class PosASyn : public Component {
public:
    struct SyncInfo {
        Ref<Transform> go;
        Ref<Camera> goCam;
        Ref<Canvas> cv;
        Ref<RectTransform> tT;
        Vector2 offset;
        int id = 0;
    };
    static Ref<PosASyn> instance;
    List<std::shared_ptr<SyncInfo>> updates;  // a script may keep one

    // Gives a number for RemoveId. An element whose object is gone is forgotten by itself.
    int SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT, Vector2 offset);
    int SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT);
    void RemoveId(int id);

    void Awake() override;
    void LateUpdate() override;
};

// Moves its object to a point, in real time; a curve shapes the height on the way.
class SimpleMove : public Component {
public:
    Curve heightCurve;  // above the start, by seconds
    RoutineHandle _moveCoroutine;

    void MoveTo(Vector3 pos, float fTime, const Callback<void()>& callBack);  // takes the place of a move that is under way
    Routine Move(Vector3 pos, float fTime, Callback<void()> callBack);
};

}
