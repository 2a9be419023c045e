#pragma once
#include "engine/draw/camera.h"

namespace engine {

// The room that the sun's picture of a scene covers: as small as what a camera sees allows, so that shadows are sharp.
struct ShadowBox {
    // None: no light casts shadows. `receivers` holds all that they could be seen on.
    static std::optional<ShadowBox> Around(const Camera& camera, const Bounds& receivers);

    Matrix4 view;        // world → the picture, −1 to 1 each way
    List<Plane> planes;  // what casts lies inside them
    int size = 0;        // of the picture, in pixels each way
    float texel = 0;     // one of them in the world
    float end = 0;       // this far ahead of the camera the shadows have faded
    float strength = 1;
    bool soft = true;
};

}
