#pragma once
#include "engine/core/scene.h"

// The first finger, for whoever wants it wherever it lands: its place in pixels and the object whose collider (solid or flat) is
// under it, or none. UI in front is no obstacle. A listener removes itself when it is destroyed.
namespace engine::TouchGestures {

using Touched = Event<Vector2, Ref<SceneObject>>;
inline Touched OnStart, OnEnd;
inline Touched OnDrag;  // each frame from the moment that the finger has left the place of its start

}
