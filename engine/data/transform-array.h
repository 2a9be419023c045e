#pragma once
#include "engine/core/scene.h"

namespace engine {

// Transforms in step with the arrays that a job works on, counted from 0; a place may be empty. No worker touches them: the
// main thread reads them before the job and writes them after it.
class TransformArray : public Object {
public:
    List<Ref<Transform>> transforms;

    int length() const { return transforms.count(); }
    Ref<Transform> Get(int index) const { return transforms[size_t(index)]; }
    void Add(Ref<Transform> transform) { transforms.Add(std::move(transform)); }
    void Set(int index, Ref<Transform> transform);  // the place behind the last is a new one
    void RemoveAtSwapBack(int index);               // the last one takes its place
    void Dispose() { transforms = {}; }

    void ReadMatrices(std::span<Matrix4> localToWorld) const;  // that of an empty place draws nothing
};

}
