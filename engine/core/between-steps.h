#pragma once
#include "engine/core/scene.h"

namespace engine {

// Pictures come more often than physics steps, or less. So that what steps move moves evenly, late hooks, cameras and the picture see it
// between its places after the last two; everybody else where the last has put it.
struct BetweenSteps {
    static void StepBegins();
    static void Note(Transform& t);    // it is about to move
    static void Forget(Transform& t);  // it isn't to be smoothed
    static void StepEnds();
    static inline bool bodyGoes = false;  // physics moves what moves now: however suddenly it starts, it doesn't leap

    static void Show();
    static bool Hide();  // whether anything was shown

private:
    static void Put(Transform& t, Vector3 position, Quaternion rotation);  // which is no news to physics
    static void Outdate(Transform& t);
};

}
