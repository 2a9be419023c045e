#include "engine/physics/3d/bullet.h"
#include "engine/draw/assets/mesh.h"

namespace engine {

Collider::Collider() : solver_(std::make_unique<Solver>()) {}
Collider::~Collider() = default;

void Collider::OnEnable() { PhysicsWorld::the().Add(*this); }
void Collider::OnDisable() { PhysicsWorld::the().Remove(*this); }

void Collider::isTrigger(bool v) { PhysicsWorld::Switch(*this, isTrigger_, v); }
void Collider::material(PhysicsMaterial v) {
    if (!Usable("a material", v.friction, v.bounciness) || std::exchange(material_, v) == v) return;
    if (solver_->on) PhysicsWorld::the().WakeAround(*this);  // contacts ask for it anew in every step
}
void Collider::Reshape() { PhysicsWorld::Touch(*this); }

Ref<RigidBody> Collider::attachedBody() const { return GetComponentInParent<RigidBody>(); }

Bounds Collider::MeshBounds() const {
    auto filter = object ? GetComponent<MeshFilter>() : Ref<MeshFilter>();
    return filter && filter->sharedMesh ? filter->sharedMesh->bounds() : Bounds{{}, Vector3::one};
}

// The shape as the object stands now, also of a collider that is switched off.
const btCollisionShape* Collider::Shape() const {
    auto& w = PhysicsWorld::the();
    if (solver_->on) w.Sync();
    else if (UsablePlace(*transform)) w.Shape(const_cast<Collider&>(*this));
    return solver_->shape.get();
}
Bounds Collider::bounds() const {
    auto* shape = Shape();
    if (!shape) return {transform->position(), {}};
    btVector3 min, max, skin(0, 0, 0);
    shape->getAabb(solver_->pose, min, max);
    if (shape->isConcave()) skin.setValue(shape->getMargin(), shape->getMargin(), shape->getMargin());
    Bounds b;
    b.SetMinMax(FromBullet(min + skin), FromBullet(max - skin));
    return b;
}
Vector3 Collider::ClosestPoint(Vector3 p) const {
    auto* shape = Shape();
    return shape ? FromBullet(NearestPoint(*shape, solver_->pose, ToBullet(p)).point) : transform->position();
}
RaycastHit Collider::Raycast(Ray ray, float distance) const {
    Cast c{distance, {}, {}};
    Vector3 way = ray.direction.normalized();
    auto* shape = Shape();
    if (!shape || !solver_->on || way == Vector3::zero || !CastInto(*shape, solver_->pose, ToBullet(ray.origin), ToBullet(way), 0, c))
        return {};
    return PhysicsWorld::HitOf(const_cast<Collider&>(*this), c);
}

Ref<Mesh> MeshCollider::sharedMesh() const {
    if (mesh_) return mesh_;
    auto filter = object ? GetComponent<MeshFilter>() : Ref<MeshFilter>();
    return filter ? filter->sharedMesh : Ref<Mesh>();
}
void MeshCollider::sharedMesh(Ref<Mesh> v) {
    mesh_ = std::move(v);
    Reshape();
}

// What was never written goes on fitting the copy's own mesh.
void BoxCollider::CopiedFrom(const Component& c) {
    auto& from = static_cast<const BoxCollider&>(c);
    center_ = from.center_;
    size_ = from.size_;
}
void SphereCollider::CopiedFrom(const Component& c) {
    auto& from = static_cast<const SphereCollider&>(c);
    center_ = from.center_;
    radius_ = from.radius_;
}
void CapsuleCollider::CopiedFrom(const Component& c) {
    auto& from = static_cast<const CapsuleCollider&>(c);
    center_ = from.center_;
    radius_ = from.radius_;
    height_ = from.height_;
    direction_ = from.direction_;
}
void MeshCollider::CopiedFrom(const Component& c) { mesh_ = static_cast<const MeshCollider&>(c).mesh_; }

}

using namespace engine;

DESCRIBE(engine::PhysicsMaterial) { FIELDS(friction, bounciness) }
DESCRIBE(engine::Collider, Component) {
    PROPERTIES(isTrigger, material)
    VIEWS(attachedBody, bounds)
    METHODS(ClosestPoint, ClosestPointOnBounds, Raycast)
}
DESCRIBE(engine::BoxCollider, Collider) { VIEWS(center, size) }
DESCRIBE(engine::SphereCollider, Collider) { VIEWS(center, radius) }
DESCRIBE(engine::CapsuleCollider, Collider) { VIEWS(center, radius, height, direction) }
DESCRIBE(engine::MeshCollider, Collider) {
    VIEWS(sharedMesh)
    PROPERTIES(convex)
}
