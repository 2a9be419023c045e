#include "engine/physics/rope.h"
#include "engine/core/clock.h"
#include "engine/math/polyline.h"
#include "engine/math/usable.h"

namespace engine {

static constexpr int mostParticles = 4000;
static constexpr float shortestElement = 0.001f;

static const Importer blueprints({".rope"}, classOf<RopeBlueprint>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto made = New<RopeBlueprint>();
    ReadFields(*made, bytes, place);
    made->Generate();
    return made;
});

void RopeBlueprint::Generate() {
    places_.clear();
    groups_.clear();
    if (points.count() < 2) return;
    Polyline line;
    for (auto& p : points) line.Add(p);
    if (closed) line.Add(points[0]);
    if (!Usable("a rope's length", line.length()) || line.length() < shortestElement) return;
    if (!(thickness > 0 && resolution > 0 && mass > 0)) return LogError("a rope needs a thickness, a resolution and a mass");
    int elements = RoundToInt(Clamp(line.length() * resolution / thickness, 1.f, float(mostParticles)));
    spacing_ = line.length() / float(elements);
    for (int i = 0; i <= elements; ++i) places_.Add(line.At(float(i) * spacing_));
    for (int i = 0; i < points.count(); ++i) groups_.Add(RoundToInt(line.way[i] / spacing_));
}

void Rope::blueprint(Ref<RopeBlueprint> v) {
    blueprint_ = std::move(v);
    particles_.clear();
    if (object && activeAndEnabled()) LayOut();
}

void Rope::LayOut() {
    shown_ = true;
    if (!blueprint_ || !particles_.empty()) return;
    auto& b = *blueprint_;
    for (int i = 0; i < b.places_.count(); ++i) particles_.push_back({.position = transform->TransformPoint(b.places_[i]), .number = i});
    for (size_t i = 0; i + 1 < particles_.size(); ++i)
        particles_[i].rest = std::max(Vector3::Distance(particles_[i].position, particles_[i + 1].position), shortestElement);
    groups_ = b.groups_;
    radius_ = b.thickness;
    mass_ = b.mass;
    closed_ = b.closed;
    fresh_ = true;
    laidFrom_ = transform->localToWorld();
    spacing_ = restLength() / float(std::max(elementCount(), 1));
}

// Who makes a rope may place it only then: until it is simulated it goes along with its object.
void Rope::GoAlong() {
    if (!fresh_) return;
    Matrix4 now = transform->localToWorld();
    if (now.inverse().m[15] == 0)  // what pops up from nothing keeps its length
        now = Matrix4::TRS(now.position(), transform->rotation(), laidFrom_.scale());
    if (std::ranges::equal(now.m, laidFrom_.m)) return;
    const Matrix4 way = now * std::exchange(laidFrom_, now).inverse();
    const float before = std::max(currentLength(), shortestElement);
    for (auto& p : particles_) p.position = way.MultiplyPoint3x4(p.position);
    const float growth = std::max(currentLength(), shortestElement) / before;
    for (auto& p : particles_) p.rest *= growth;
    spacing_ *= growth;
}

float Rope::restLength() const {
    double sum = 0;
    for (auto& p : particles_) sum += p.rest;
    return float(sum);
}
float Rope::currentLength() const {
    double sum = 0;
    for (size_t i = 0; i + 1 < particles_.size(); ++i)
        if (particles_[i].rest > 0) sum += Vector3::Distance(particles_[i].position, particles_[i + 1].position);
    return float(sum);
}
int Rope::elementCount() const {
    return int(std::ranges::count_if(particles_, [](auto& p) { return p.rest > 0; }));
}

int Rope::StartOf(int element) const {
    int found = -1;
    for (int i = 0; i < int(particles_.size()); ++i) {
        if (particles_[i].rest == 0) continue;
        found = i;
        if (element-- <= 0) break;
    }
    return found;
}

void Rope::Tear(int element) {
    if (int i = StartOf(element); i >= 0) particles_[i].tearing = true;
}
void Rope::RebuildConstraintsFromElements() {
    for (auto& p : particles_)
        if (std::exchange(p.tearing, false)) p.rest = 0;
}

void Rope::AddForce(Vector3 force, ForceMode mode) {
    if (!Usable("a force", force) || particles_.empty()) return;
    if (mode == ForceMode::Force || mode == ForceMode::Impulse) force /= mass_ * float(particles_.size());
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration) force *= Time::fixedStep();
    for (auto& p : particles_) p.velocity += force;
}

std::vector<Rope::Hold> Rope::Holds() {
    std::vector<Hold> holds;
    auto indexOf = [&](int number) { return int(std::ranges::find(particles_, number, &Particle::number) - particles_.begin()); };
    const int none = int(particles_.size());
    for (auto& a : GetComponentsInChildren<RopeAttachment>()) {
        int group = a->particleGroup + (a->particleGroup < 0 ? groups_.count() : 0);
        if (!a->enabled() || !a->target || group < 0 || group >= groups_.count()) continue;
        if (a->GetComponentInParent<Rope>().get() != this) continue;  // it ties a rope that hangs below this one
        int i = indexOf(groups_[group]);
        if (i == none) continue;
        if (fresh_ || a->boundTo_ != a->target)
            a->offset_ = a->snap ? Vector3::zero : a->target->InverseTransformPoint(particles_[i].position);
        a->boundTo_ = a->target;
        bool pulls = a->attachmentType == RopeAttachmentType::Dynamic;
        if (pulls && !a->target->GetComponentInParent<RigidBody>() && !a->target->GetComponentInParent<RigidBody2D>()) continue;
        holds.push_back({i, a->target, a->target->TransformPoint(a->offset_), pulls});
    }
    for (auto& pin : pins)
        if (int i = indexOf(pin.particle); i != none && pin.collider)
            holds.push_back({i, pin.collider->transform, pin.collider->transform->TransformPoint(pin.offset), true});
    std::erase_if(holds, [](auto& h) { return !Usable("the place where a rope is tied", h.point); });
    std::ranges::stable_sort(holds, {}, &Hold::particle);
    return holds;
}

// Each particle is shifted like the tied ones on both sides of it, so that what is new, or shown again elsewhere, doesn't lash out.
void Rope::LayToHolds(const std::vector<Hold>& holds) {
    if (!shown_ || holds.empty()) return;
    std::vector<Vector3> shifts;
    for (auto& h : holds) shifts.push_back(h.point - particles_[h.particle].position);
    size_t before = 0;
    for (int i = 0; i < int(particles_.size()); ++i) {
        while (before + 1 < holds.size() && holds[before + 1].particle <= i) ++before;
        size_t after = std::min(before + 1, holds.size() - 1);
        float share = InverseLerp(float(holds[before].particle), float(holds[after].particle), float(i));
        particles_[i].position += Vector3::Lerp(shifts[before], shifts[after], share);
    }
}

// One element takes the change. It is split when it grows too long, and swallows its neighbour when it gets too short.
void RopeCursor::ChangeLength(float restLength) {
    auto rope = GetComponent<Rope>();
    if (!rope || !Usable("a rope's length", restLength)) return;
    rope->GoAlong();
    auto& all = rope->particles_;
    int i = rope->StartOf(FloorToInt(Clamp01(cursorPosition) * float(rope->elementCount())));
    if (i < 0) return;
    const float spacing = rope->spacing_;
    float rest = all[i].rest + (restLength - rope->restLength());

    std::vector<int> tied;
    if (rest < spacing / 2)
        for (auto& h : rope->Holds()) tied.push_back(all[h.particle].number);
    auto loose = [&](int k) { return k > 0 && all[k - 1].rest > 0 && all[k].rest > 0 && !std::ranges::count(tied, all[k].number); };
    all[i].rest = spacing;  // for now, so that it counts as an element
    while (rest < spacing / 2) {
        bool ahead = loose(i + 1) && (direction || !loose(i));
        if (!ahead && !loose(i)) break;
        rest += all[ahead ? i + 1 : i - 1].rest;
        all.erase(all.begin() + (ahead ? i + 1 : i--));
    }
    const int pieces = std::max(1, RoundToInt(std::min(rest / spacing, float(mostParticles - int(all.size())))));
    all[i].rest = std::max(rest / float(pieces), shortestElement);
    const auto from = all[i], to = all[i + 1];
    for (int k = 1; k < pieces; ++k) {
        float share = float(k) / float(pieces);
        all.insert(all.begin() + i + k,
                   {Vector3::Lerp(from.position, to.position, share), Vector3::Lerp(from.velocity, to.velocity, share), from.rest});
    }
}

}

DESCRIBE(engine::RopeBlueprint, engine::Asset) { FIELDS(points, thickness, resolution, mass, closed) }
DESCRIBE(engine::RopeAttachmentType) { VALUES(Static, Dynamic) }
DESCRIBE(engine::RopeAttachment, engine::Component) { FIELDS(target, particleGroup, attachmentType, snap) }
DESCRIBE(engine::RopePin) { FIELDS(particle, collider, offset, breakForce) }
DESCRIBE(engine::Rope, engine::Component) {
    FIELDS(stiffness, stretchingScale, maxCompression, maxBending, selfCollisions, collisionMaterial, pins)
    PROPERTIES(blueprint)
    VIEWS(restLength, currentLength)
}
DESCRIBE(engine::RopeCursor, engine::Component) {
    FIELDS(cursorPosition, sourcePosition, direction)
    METHODS(ChangeLength)
}
