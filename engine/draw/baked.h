#pragma once
#include "engine/animation/clip.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/assets/mesh.h"

namespace engine {

// A model of rigid parts as one mesh that the graphics card poses, so that a crowd costs one draw. A file ".baked" names, by full paths,
// the model and its clips, whose frames follow each other: {"model": "a/knight.prefab", "clips": ["a/idle.anim"], "frames": [61]}
//
// The frame shown is told by a vector (1, share of the way to the next frame, frame, 0): "_AnimationState" of the material or the
// renderer's block, else the last row of the instance's matrix. White lit parts take the material's colour, the others keep their own.
//
// Seen small, its parts are coarser by themselves. Where thousands are seen, "far" may name a simpler figure with the same frames for
// those less than "farBelow" pixels thick.
class BakedMesh : public Mesh {
public:
    static constexpr const char* StateName = "_AnimationState";
    static constexpr int RowsOfPart = 3;

    Ref<Template> model;
    List<Ref<AnimationClip>> clips;
    List<int> frames;  // of each clip, with both its ends
    Ref<BakedMesh> far;
    float farBelow = 0;

    void Bake();  // throws Error
    int partCount() const { return partCount_; }
    const List<Vector4>& poses() const { return poses_; }  // frame by frame, the upper rows of each part's matrix

private:
    void Fill(const List<Ref<Mesh>>& shapes, const List<Ref<Material>>& materials);
    int partCount_ = 0;
    List<Vector4> poses_;
};

}
