#pragma once
#include "engine/core/engine.h"

// What the files of the core share with each other and with nobody else.
namespace engine {

struct Internals {
    static void SetClass(Object& o, const Class& c) { o.class_ = &c; }
    static int References(const Object& o) { return o.refs_; }

    static void Attach(SceneObject& o, Ref<Component> c, size_t at = SIZE_MAX);
    static void Enabled(Component& c, bool v) { c.enabled_ = v; }
    static void Name(Object& o, const std::string& name) { o.name_ = name; }
    static void ActiveSelf(SceneObject& o, bool v) { o.activeSelf_ = v; }
    static void Place(Transform& t, Transform* parent, Scene* scene);  // moves between child lists and scenes
    static void SetScene(Transform& t, Scene* scene);
    static void Placed(Transform& t) { t.Placed(false); }
    static void Copy(Transform& to, const Transform& from);
    static void AddChild(Transform& parent, const Ref<Transform>& child);  // of a template that is being built

    // Brings active() and the hooks in line with the flags of the tree from here down.
    static void Refresh(SceneObject& o);
    static void Collect(SceneObject& o, bool active, List<Ref<Component>>& changed);
    static void WakeUp(Component& c);
    static void WakeUp(List<Ref<Component>>& all);  // by the order of their classes
    static void SwitchOn(Component& c);
    static void SwitchOff(Component& c);
    static void End(SceneObject& o);
    static void End(Component& c);
    static void Bury(Object& o);   // destroyed from now on
    static void Empty(Object& o);  // lets go of everything it refers to
    static bool Mark(Object& o) { return !std::exchange(o.marked_, true); }
    static void Replace(Transform& old, Transform& with);

    static void StartPending();
    static void RunPass(Hook hook);
    static void DestroyMarked();                             // and those whose time has come
    static void EndOfFrame();                                // destructions, scene loads
    static void Clear();                                     // everything, at Stop
    static void KeepTemplate(const Ref<SceneObject>& root);  // its parts hold each other: until Stop

    static void CallAdded(Component& c, int change) { c.calls_ += change; }

    static void InitScene(Scene& s, std::string_view name, int number) {
        s.name(std::string(name));
        s.number_ = number;
        s.loaded_ = true;
    }
    static void Unload(Scene& s);
    // Where a new object belongs. Throws Error for a destroyed parent, and once the scenes have ended.
    static Scene* SceneFor(const Ref<Transform>& parent);
    static bool closed;  // from their end until the next start
};

// Routines and calls by name of a component that is switched off or gone.
void EndRoutinesOf(Component& c);
void EndCallsOf(Component& c);
void StepRoutines(Wait::For pass);
void RunCalls();
void ClearRoutines();

Ref<SceneObject> CopyTemplate(const Ref<SceneObject>& original);  // sleeps as the original does, in no scene
void ClearAssets();
std::shared_ptr<CallTarget> WiredCall(Ref<Object> object, const Method& method, const Signature& signature, Value argument);

struct Clock {
    double gameTime = 0, guestTime = 0, unscaledTime = 0, playTime = 0;
    // Time away counts only here. The first frame of a picture takes all its real time.
    double realStart = 0, frameStart = 0, realFrameTime = 0, realAdded = 0;
    float frameTime = 0, unscaledFrameTime = 0, timeScale = 1, fixedStep = 0.02f;
    int frames = 0, pictures = 0, framesToPicture = 0, targetFrameRate = -1;
    bool inStep = false;
    double driven = 0, frameLength = 0, frameDebt = 0, stepDebt = 0;
    int drivenFrames = 1;
    double patience = 1;                          // what part of a frame to wait at least, see Pace
    int64_t wallStart = 1767225600000;            // of a driven clock
    static constexpr double MostMadeUp = 1 / 3.;  // seconds of play, after a frame that took longer
    static Clock& the();
    double ShortestFrame() const;
    void BeginPicture();  // measures the time, and how many frames it takes
    void Advance();       // to the next frame
    void Reset();
};

}
