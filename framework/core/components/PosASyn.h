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
    List<SyncInfo> updates;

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
    Curve heightCurve;                                         // above the start, by seconds
    RoutineHandle _moveCoroutine;

    void MoveTo(Vector3 pos, float fTime, const Callback<void()>& callBack);   // takes the place of a move that is under way
    Routine Move(Vector3 pos, float fTime, Callback<void()> callBack);
};

}

// Fills members of an object with what lies below another one: scene objects, or the components found there. Whoever wants that
// marks the members of the class, each with a path or without one: then the name tells it, "Panel_Title_txt" for "Panel/Title".
//     static const EmbbedUI marks(classOf<Panel>, {{"Panel_Title_txt"}, {"close", "Frame/Close"}});
class EmbbedUI {
public:
    struct Mark { std::string member, key; };
    EmbbedUI(const engine::Class& c, engine::List<Mark> members);

    static void MakeEmbbedUI(const engine::Ref<engine::Object>& c, const engine::Ref<engine::Transform>& parent);
    static std::string EscapePath(const std::string& name);
};
