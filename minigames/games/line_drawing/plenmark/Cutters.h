#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/kits/small/MeshCut.h"

// A cutter's plane lies in its own place, square to its forward axis; above it is what lies behind.
namespace Plenmark {
using namespace engine;

// Cuts the level's block along the player's line. What lies above stays where it is; each piece below falls.
class CutMultiplePartsConcave : public Component {
public:
    Ref<SceneObject> target;     // the block
    Ref<Template> prefabPart;    // of a piece
    Ref<SceneObject> fillParts;  // holds the pieces; it stands at the origin, as their colliders are in the world's measure
    List<Ref<SceneObject>> _objUps, _objDowns;
    List<Vector2> _polColliderPaths;  // the block's outline

    // Each gives whether the block was cut; it is hidden then.
    bool CustomCut(bool upturned, Vector3 start, Vector3 end, Vector3 normal);  // along a line in the x-y plane
    bool Cut() { return target && target->active() && CutMesh(); }
    bool CutMesh();
    void ClearPieces();
    void Restart();  // the whole block again

private:
    List<Ref<SceneObject>> CreateFinalGameObjects(const kits::MeshPart& side);
};

// ---- blades for solids, which the game doesn't use ------------------------------------------------------------------------------

// Cuts what touched its trigger last, when the H key goes down.
class Blade : public Component {
public:
    Ref<SceneObject> target;

    void OnTriggerEnter(Ref<Collider> other) override { target = other->object; }
    void Update() override;
    virtual void Cut();

protected:
    Blade() = default;
    virtual void CutMesh() = 0;
    kits::MeshCut Plane() const { return {transform->position(), -transform->forward()}; }
    void CloseOutlines(kits::MeshCut& cut, bool logs = false) const;
};

// Leaves a closed piece for each part of the mesh that hangs together.
class CutMultiplePartsConcaveAndConcavePolygon : public Blade {
public:
    Ref<Template> prefabPart;

protected:
    void CutMesh() override;
};

// Leaves two closed pieces, "top" and "bottom", even where they fall apart.
class CutSimpleConcave : public Blade {
public:
    Ref<Template> prefabPart;
    Ref<SceneObject> topPart, bottomPart;

protected:
    void CutMesh() override;
    void MakeParts(const kits::MeshCut& cut);
    kits::MeshCut Halves() const;
    void Close(kits::MeshCut& cut, const kits::MeshCut::Ring& ring) const;
};

// The same for convex meshes, with one cap over the whole cut. The target is gone even when the plane missed it.
class CutSimpleConvex : public CutSimpleConcave {
public:
    void Cut() override;

protected:
    void CutMesh() override;
};

// Cuts a mesh on bones as it stands now.
class CutSkinnedIntoSkinned : public Blade {
public:
    Ref<Template> prefabBigPart;    // has a SkinnedMeshRenderer, which gets the bones
    Ref<Template> prefabSmallPart;  // for pieces of up to half as many corners as the mesh has

protected:
    void CutMesh() override;
};
class CutSkeletonIntoSkinned : public CutSkinnedIntoSkinned {};

// The same, with plain pieces only. The bones may be below the target.
class CutSkinnedIntoNonSkinned : public Blade {
public:
    Ref<Template> prefabPart;

protected:
    void CutMesh() override;
};

}
