#include "engine/core/between-steps.h"
#include "engine/core/internals.h"

namespace engine {

static std::vector<Transform*>& MovedFor(unsigned followers) {  // of the first of them
    static auto* lists = new std::vector<Transform*>[8];        // never dropped: transforms in statics end later
    return lists[std::countr_zero(followers)];
}
Transform::~Transform() {
    for (unsigned left = listedAsMoved_; left; left &= left - 1) std::erase(MovedFor(left), this);
}
void Transform::ListAsMoved() {
    for (unsigned left = followed_ & ~listedAsMoved_; left; left &= left - 1) MovedFor(left).push_back(this);
    listedAsMoved_ = followed_;
}
void Transform::Follow(Follower f) {
    followed_ |= f;
    if (!(listedAsMoved_ & f)) MovedFor(f).push_back(this);
    listedAsMoved_ |= f;
}
List<Ref<Transform>> Transform::TakeMoved(Follower f) {
    List<Ref<Transform>> moved;
    for (auto* t : MovedFor(f)) {
        t->listedAsMoved_ &= ~f;
        t->Noticed();
        if (Ref<Transform> alive{t}) moved.push_back(std::move(alive));
    }
    MovedFor(f).clear();
    return moved;
}

void Transform::Moved() {
    ++moves;
    MarkMoved();
}
void Transform::MarkMoved() {
    if (allMoved_) return;
    allMoved_ = stale_ = true;
    changed_ = 0xff;
    if (followed_ != listedAsMoved_) ListAsMoved();
    for (auto& c : children_) c->MarkMoved();
}
void Transform::Noticed() const {
    for (auto* t = this; t && t->allMoved_; t = t->parent_) t->allMoved_ = false;
}
bool Transform::TakeChanged(Follower f) {
    if (!Changed(f)) return false;
    changed_ &= ~f;
    Noticed();
    return true;
}
void Transform::localPosition(Vector3 v) {
    BetweenSteps::Note(*this);
    localPosition_ = v;
    Moved();
}
void Transform::localRotation(Quaternion v) {
    BetweenSteps::Note(*this);
    localRotation_ = v.normalized();
    Moved();
}
void Transform::localScale(Vector3 v) {
    localScale_ = v;
    Moved();
}

const Matrix4& Transform::localToWorld() const {
    if (stale_) {
        world_ = Matrix4::TRS(localPosition_, localRotation_, localScale_);
        if (parent_) world_ = parent_->localToWorld() * world_;
        stale_ = false;
        Noticed();
    }
    return world_;
}
Matrix4 Transform::worldToLocal() const {
    bool flat = false;
    for (auto* t = this; t; t = t->parent_) flat |= t->localScale_.x == 0 || t->localScale_.y == 0 || t->localScale_.z == 0;
    if (const Matrix4 inverse = localToWorld().inverse(); !flat && inverse.m[15] != 0) return inverse;
    Vector3 smaller;  // step by step the axes that aren't flat keep their places
    for (int i = 0; i < 3; ++i) smaller[i] = localScale_[i] == 0 ? 0 : 1 / localScale_[i];
    const Matrix4 own = Matrix4::TRS({}, {}, smaller) * Matrix4::TRS({}, localRotation_.inverse(), Vector3::one) *
                        Matrix4::TRS(-localPosition_, {}, Vector3::one);
    return parent_ ? own * parent_->worldToLocal() : own;
}
void Transform::position(Vector3 v) { localPosition(parent_ ? parent_->InverseTransformPoint(v) : v); }
// A mirror turns the other way what lies in it.
static Quaternion Mirrored(Quaternion q, Vector3 scale) {
    if (scale.y * scale.z < 0) q.x = -q.x;
    if (scale.x * scale.z < 0) q.y = -q.y;
    if (scale.x * scale.y < 0) q.z = -q.z;
    return q;
}
Quaternion Transform::rotation() const {
    Quaternion q = localRotation_;
    for (auto* p = parent_; p; p = p->parent_) q = p->localRotation_ * Mirrored(q, p->localScale_);
    return q;
}
Quaternion Transform::ToLocal(Quaternion world) const {
    if (!parent_) return world;
    Vector3 mirror = Vector3::one;
    for (auto* p = parent_; p; p = p->parent_)
        for (int i = 0; i < 3; ++i)
            if (p->localScale_[i] < 0) mirror[i] = -mirror[i];
    return Mirrored(parent_->rotation().inverse() * world, mirror);
}
void Transform::rotation(Quaternion v) { localRotation(ToLocal(v)); }
Vector3 Transform::worldScale() const {
    if (!parent_) return localScale_;
    Quaternion back = rotation().inverse();
    auto& m = localToWorld();
    return {(back * m.column(0)).x, (back * m.column(1)).y, (back * m.column(2)).z};
}
void Transform::SetPlace(Vector3 p, Quaternion q) {
    BetweenSteps::Note(*this);
    localRotation_ = ToLocal(q).normalized();
    position(p);
}

void Transform::Translate(Vector3 by, bool worldAxes) { position(position() + (worldAxes ? by : TransformDirection(by))); }
void Transform::Rotate(Vector3 euler, bool worldAxes) {
    Quaternion turn = Quaternion::Euler(euler);
    if (worldAxes) rotation(turn * rotation());
    else localRotation(localRotation_ * turn);
}
void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees) {
    Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    SetPlace(point + turn * (position() - point), turn * rotation());
}
void Transform::LookAt(Vector3 target, Vector3 up) {
    Vector3 way = target - position();
    if (way.lengthSquared() > 0) rotation(Quaternion::LookRotation(way, up));
}

void Transform::SetParent(Ref<Transform> to, bool keepWorld) {
    if (destroyed()) throw Error("a destroyed object can't get a parent");
    if (!to && to.object()) throw Error("a destroyed object can't be a parent");
    if (to && to->IsChildOf(Ref(this))) throw Error(Format("\"{}\" can't become a child of its own child", name()));
    if (to.get() == parent_) return;
    Vector3 p, s;
    Quaternion q;
    if (keepWorld) {
        p = position();
        s = worldScale();
        q = rotation();
    }
    Internals::Place(*this, to.get(), to ? to->object->scene().get() : object->scene().get());
    if (keepWorld) {
        Vector3 ps = to ? to->worldScale() : Vector3::one;
        for (int i = 0; i < 3; ++i) localScale_[i] = ps[i] == 0 ? 0 : s[i] / ps[i];
        SetPlace(p, q);
    }
    if (Time::inFixedStep()) BetweenSteps::Forget(*this);  // its local place has another meaning now
    Moved();
    Placed(keepWorld);
    Internals::Refresh(*object);
}
Ref<Transform> Transform::root() const {
    auto* t = this;
    while (t->parent_) t = t->parent_;
    return Ref(const_cast<Transform*>(t));
}
bool Transform::IsChildOf(Ref<Transform> ancestor) const {
    for (auto* t = this; t; t = t->parent_)
        if (t == ancestor.get()) return true;
    return false;
}
Ref<Transform> Transform::Find(std::string_view path) const {
    auto* t = this;
    while (!path.empty()) {
        auto step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(step.size() + 1, path.size()));
        if (step.empty()) continue;
        auto i = std::find_if(t->children_.begin(), t->children_.end(), [&](auto& c) { return c->name() == step; });
        if (i == t->children_.end()) return {};
        t = i->get();
    }
    return t == this ? Ref<Transform>() : Ref(const_cast<Transform*>(t));
}

static const List<Ref<Transform>>& Siblings(const Transform& t, const Transform* parent) {
    static const List<Ref<Transform>> none;
    return parent ? parent->children() : t.object->scene() ? t.object->scene()->roots() : none;
}
int Transform::siblingIndex() const {
    auto& all = Siblings(*this, parent_);
    return int(std::find_if(all.begin(), all.end(), [&](auto& t) { return t.get() == this; }) - all.begin());
}
void Transform::siblingIndex(int v) {
    auto& all = const_cast<List<Ref<Transform>>&>(Siblings(*this, parent_));
    if (all.empty()) return;
    int from = siblingIndex(), to = Clamp(v, 0, all.count() - 1);
    auto i = all.begin();
    if (from < to) std::rotate(i + from, i + from + 1, i + to + 1);
    else std::rotate(i + to, i + from, i + from + 1);
    if (from != to && parent_) parent_->ChildrenChanged();
}

void Internals::AddChild(Transform& parent, const Ref<Transform>& child) {
    child->parent_ = &parent;
    parent.children_.push_back(child);
    parent.Noticed();
}
void Internals::Copy(Transform& to, const Transform& from) {
    to.localPosition_ = from.localPosition_;
    to.localRotation_ = from.localRotation_;
    to.localScale_ = from.localScale_;
}
void Internals::SetScene(Transform& t, Scene* scene) {
    t.object->scene_ = scene;
    for (auto& c : t.children_) SetScene(*c, scene);
}
void Internals::Place(Transform& t, Transform* parent, Scene* scene) {
    Ref<Transform> keep(&t);
    Ref<Transform> before(t.parent_);
    if (t.parent_) t.parent_->children_.Remove(keep);
    else if (t.object->scene_) t.object->scene_->roots_.Remove(keep);
    t.parent_ = parent;
    if (parent) {
        parent->children_.push_back(keep);
        parent->Noticed();
    } else if (scene) scene->roots_.push_back(keep);
    if (t.object->scene_ != scene) SetScene(t, scene);
    if (before) before->ChildrenChanged();
    if (parent && parent != before.get()) parent->ChildrenChanged();
}

}
