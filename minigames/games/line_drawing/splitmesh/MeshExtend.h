#pragma once
#include "engine/core/scene.h"

// Measures of an object's mesh at its scale in the world; -1 without a mesh.
struct MeshExtend {
    using Vector3 = engine::Vector3;
    static float GetArea(engine::Ref<engine::Transform> obj, engine::Callback<void()> callbackError = {});
    static float GetVolume(engine::Ref<engine::Transform> obj, engine::Callback<void()> callbackError = {});
    static float CalculateTriangleArea(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 lossyScale);
    static float CalculateVolumeOfTriangle(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 center, Vector3 lossyScale);
    static Vector3 GetCenter(const engine::List<Vector3>& points);
};
