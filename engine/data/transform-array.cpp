#include "engine/data/transform-array.h"

namespace engine {

DESCRIBE(TransformArray, Object) {
    VIEWS(length)
    METHODS(Get, Add, Set, RemoveAtSwapBack, Dispose)
}

void TransformArray::Set(int index, Ref<Transform> transform) {
    if (index == length()) Add(std::move(transform));
    else transforms[size_t(index)] = std::move(transform);
}

void TransformArray::RemoveAtSwapBack(int index) {
    std::swap(transforms[size_t(index)], transforms.Last());
    transforms.pop_back();
}

void TransformArray::ReadMatrices(std::span<Matrix4> localToWorld) const {
    for (size_t i = 0; i < std::min(transforms.size(), localToWorld.size()); ++i)
        localToWorld[i] = transforms[i] ? transforms[i]->localToWorld() : Matrix4::TRS({}, {}, Vector3::zero);
}

}
