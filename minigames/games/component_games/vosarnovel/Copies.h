#pragma once
#include "engine/draw/renderer.h"
#include "minigames/games/component_games/vosarnovel/VoSarnovelEnter.h"

// What makes the flat construction a bridge in space: each beam is seen twice, one behind the other, and hazards that fly through
// the scene can hit it.
namespace DezoroRevo::VoSarnovel {

// Follows a piece's picture at some depth behind it.
class Copy2D : public TrelmMono {
public:
    static inline Vector3 CopyOffset{0, 0, 3};
    bool isPool = false;  // waits in a pool
    Ref<Renderer> targetRender, renderer;
    bool isCreatedInScene = false;  // placed by hand: it has an offset of its own
    Vector3 offsetSelf;
    SharedRef<PropertyBlock> matBlock;

    Ref<Transform> target() const { return targetRender ? targetRender->transform : Ref<Transform>(); }
    void SetAsPool();
    void Awake() override;
    void LateUpdate() override;
};

class CopyMgr : public TrelmMonoSingleton {
public:
    List<Ref<Copy2D>> copies;

    // None while `copy` still has one.
    Ref<Copy2D> CreateCopy2(const std::string& poolName, Ref<Renderer> render, Ref<Material> mat, Ref<Copy2D>& copy);
    Ref<Copy2D> CreateCopy(const std::string& poolName, Ref<Renderer> render, SharedRef<PropertyBlock> matblock, Ref<Copy2D>& copy);
    void RemoveCopy(Ref<Copy2D> copy);

private:
    Ref<Copy2D> Take(const std::string& poolName, Ref<Renderer> render, Ref<Copy2D>& copy);
    std::set<std::string> pools_;  // made so far
};

// Marks what has a collider in space.
class PhysicObject2D : public TrelmMono {
public:
    Event<> onDestro;  // a hazard hit it
};

class Physic3DWorldMgr;

// The collider in space that follows a flat body.
class PhysicObject3D : public TrelmMono {
public:
    Ref<Collider> col;
    Vector3 offset;
    Ref<PhysicObject2D> p2d;
    Ref<Physic3DWorldMgr> worldMgr;

    void Destro();     // a piece of the bridge was hit
    void DestroCar();  // a vehicle was
    void FixedUpdate() override;
};

class Physic3DWorldMgr : public TrelmMonoSingleton {
public:
    std::map<int, Ref<PhysicObject3D>> dict;  // by the id of the followed mark

    Ref<PhysicObject3D> CreateNew3DPhyObject(const std::string& poolName, Ref<PhysicObject2D> p2d, const Class* colliderType,
                                             Vector3 offset, int layer);
    void AddP3D(int id, Ref<PhysicObject3D> p3d);  // one that stands in a template
    void OnBeginRun();                             // until now nothing could be hit
    void Remove(Ref<PhysicObject2D> p2d);
    void Destro(Ref<PhysicObject2D> p2d);
    void DestroCar(Ref<PhysicObject2D> p2d);

private:
    Ref<PhysicObject3D> Forget(Ref<PhysicObject2D> p2d);
    std::set<std::string> pools_;
};

}
