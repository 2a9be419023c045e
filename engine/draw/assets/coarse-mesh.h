#pragma once
#include "engine/draw/assets/mesh.h"

// Small things needn't be as finely cut as large ones.
namespace engine {

struct CoarseMesh {
    float below = 0;  // it stands for those that are seen less than so many pixels thick
    Ref<Mesh> mesh;
};

// The coarsest first, without a difference that could be seen. They hold until the mesh is changed.
void SetCoarser(const Mesh& mesh, std::vector<CoarseMesh> meshes);
std::span<const CoarseMesh> CoarserThan(const Mesh& mesh);

}
