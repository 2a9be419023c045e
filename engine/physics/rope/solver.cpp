#include "engine/core/clock.h"
#include "engine/math/usable.h"
#include "engine/physics/rope/partners.h"
#include <glm/glm.hpp>

// Elements, contacts and ties are all springs, and a step is an implicit one, found in a few rounds of Newton's method. A chain
// couples only neighbours, so each round solves the whole rope exactly, in a time that grows with its length: a long rope is as
// firm as a short one. A body takes part as a spring that yields as its mass would in one step.
namespace engine {

static List<Ref<Rope>> runningRopes;

void Rope::OnEnable() {
    runningRopes.Add(Ref(this));
    LayOut();
}
void Rope::OnDisable() { runningRopes.Remove(Ref(this)); }

namespace {

// Springs on a chain of points, and the moves that bring them into balance.
class SpringChain {
public:
    void Reset(size_t count) { rows_.assign(count, {}); }

    void Pull(size_t i, Vector3 force, float stiffness) {
        rows_[i].force += Of(force);
        rows_[i].own += glm::mat3(stiffness);
    }
    // Between i and the next one. Tension makes it firm sideways too.
    void Link(size_t i, Vector3 along, float tension, float stiffness, float sideways) {
        glm::mat3 k = Along(along, stiffness - sideways) + glm::mat3(sideways);
        rows_[i].force += Of(along * tension);
        rows_[i + 1].force -= Of(along * tension);
        rows_[i].own += k;
        rows_[i + 1].own += k;
        rows_[i].next -= k;
    }
    // On the place that lies this share of the way from i to the next one.
    void Press(size_t i, float share, Vector3 normal, float force, float stiffness) {
        glm::mat3 k = Along(normal, stiffness);
        float rest = 1 - share;
        rows_[i].force += Of(normal * (force * rest));
        rows_[i].own += k * (rest * rest);
        if (share == 0) return;
        rows_[i + 1].force += Of(normal * (force * share));
        rows_[i + 1].own += k * (share * share);
        rows_[i].next += k * (rest * share);
    }
    void Fix(size_t i) {
        rows_[i] = {.own = glm::mat3(1)};
        if (i) rows_[i - 1].next = glm::mat3(0);
    }

    void Solve() {
        for (size_t i = 0; i < rows_.size(); ++i) {
            auto& r = rows_[i];
            glm::mat3 inverse = glm::inverse(r.own), next = r.next;
            r.force = inverse * r.force;
            r.next = inverse * next;
            if (i + 1 < rows_.size()) {
                rows_[i + 1].own -= next * r.next;
                rows_[i + 1].force -= next * r.force;
            }
        }
        for (size_t i = rows_.size() - 1; i--;) rows_[i].force -= rows_[i].next * rows_[i + 1].force;
    }
    Vector3 Move(size_t i) const { return {rows_[i].force.x, rows_[i].force.y, rows_[i].force.z}; }

private:
    static glm::vec3 Of(Vector3 v) { return {v.x, v.y, v.z}; }
    static glm::mat3 Along(Vector3 v, float stiffness) { return glm::outerProduct(Of(v), Of(v * stiffness)); }
    struct Row {
        glm::mat3 own{0}, next{0};
        glm::vec3 force{0};
    };
    std::vector<Row> rows_;
};

}

// One step of all ropes of a solver.
struct RopeStep {
    static constexpr int rounds = 8, guesses = 4;  // guesses: in each round, of which touches press
    static constexpr float sliding = 1.5f;         // radii along an obstacle in one round
    static constexpr float reach = 0.3f;           // of a particle in one round; so far it looks for obstacles
    static constexpr float settled = 0.0002f;      // a round that moves nothing further is the last
    static constexpr float straightening = 0.2f;   // the share of a bend that goes in a step
    // In radii: so deep a rope sinks into a body that yields, before it is as hard as a wall; and into anything at all.
    static constexpr float yielding = 0.4f, deepest = 0.8f;

    // A plane between an obstacle and a place on the rope.
    struct Touch {
        size_t particle;
        float share;  // of the way to the next particle
        const RopeObstacle* obstacle;
        Vector3 normal;
        float level;     // of the rope's middle along the normal, when they just touch
        float softness;  // the stiffness of a body that yields, or 0
        float depth;     // as the round is expected to end
    };
    struct Tie {
        size_t particle;
        Vector3 point, goal;  // now, and after the step
        RopeLoad* load;       // none: it doesn't yield
        float stiffness;
    };
    struct Push {
        RopeLoad* load;
        Vector3 impulse, point;
    };

    RopeSolver& solver;
    const float h = Time::fixedStep();
    std::vector<RopeObstacle> obstacles = RopeObstacle::All();
    std::map<int, RopeLoad> loads;
    std::vector<Push> pushes;
    List<RopeContact> contacts;

    // Of the rope whose turn it is:
    Rope* rope = nullptr;
    std::vector<Vector3> x, coasting;  // where its particles are, and where they would fly to
    std::vector<Touch> touches;
    std::vector<Tie> ties;
    std::vector<bool> fixed;
    float hardness = 0;          // the stiffness of a contact
    SpringChain chain, pressed;  // without the touches, and with them

    void Run(const List<Ref<Rope>>& ropes) {
        for (auto& o : obstacles) {
            if ((o.load = LoadOf(*o.owner))) o.travel = o.load->velocity * h;
            o.min += o.travel;
            o.max += o.travel;
        }
        for (auto& r : ropes) {
            rope = r.get();
            Advance();
        }
        for (auto& p : pushes) p.load->Push(p.impulse, p.point);
        solver.grips_.clear();
        for (auto& [id, load] : loads)
            if (load.grips) solver.grips_[id] = load.grips;
    }

    RopeLoad* LoadOf(const Component& part) {
        Ref<Component> body = part.GetComponentInParent<RigidBody>();
        if (!body) body = part.GetComponentInParent<RigidBody2D>();
        if (!body) return nullptr;
        auto& load = loads.try_emplace(body.id(), *body).first->second;
        if (auto known = solver.grips_.find(body.id()); known != solver.grips_.end()) load.gripsBefore = known->second;
        return &load;
    }

    void Advance() {
        rope->GoAlong();
        auto holds = rope->Holds();
        rope->LayToHolds(holds);
        rope->fresh_ = rope->shown_ = false;
        Coast();
        TieUp(holds);
        for (int round = 0; round < rounds; ++round) {
            FindTouches();
            if (Relax() < settled) break;
        }
        if (!std::ranges::all_of(x, [](Vector3 p) { return Within(LargestUsable, p); })) {
            for (auto& p : rope->particles_) p.velocity = {};
            return LogError(Format("the rope of \"{}\" has run away and was stopped", rope->name()));
        }
        for (size_t i = 0; i < x.size(); ++i) {
            auto& p = rope->particles_[i];
            p.velocity = (x[i] - p.position) / h;
            p.position = x[i];
        }
        BreakPins();
        for (auto& t : ties)
            if (t.load) Grip(*t.load, (x[t.particle] - t.goal) * (t.stiffness * h), t.point);
        // Caught between two obstacles it would press on both without bound: it passes on no more than its pull and its inertia.
        const float stretch = rope->currentLength() / std::max(rope->restLength(), 1e-6f) - rope->stretchingScale;
        const float strongest = 4 * rope->stiffness * std::max(stretch, 0.f) + rope->mass_ * reach / (h * h);
        for (auto& t : touches) Conclude(t, strongest);
    }

    void Coast() {
        auto& all = rope->particles_;
        const Vector3 fall = solver.transform->TransformDirection(solver.gravity) * h;
        const float kept = std::pow(1 - Clamp01(solver.damping), h);
        x.clear();
        coasting.clear();
        for (auto& p : all) {
            x.push_back(p.position);
            coasting.push_back(p.position + (p.velocity * kept + fall) * h);
        }
        for (size_t i = 1; i + 1 < all.size(); ++i) {
            if (all[i - 1].rest == 0 || all[i].rest == 0) continue;
            float share = all[i - 1].rest / (all[i - 1].rest + all[i].rest);
            Vector3 bend = coasting[i] - Vector3::Lerp(coasting[i - 1], coasting[i + 1], share);
            bend = (bend - Vector3::ClampLength(bend, rope->maxBending)) * straightening;
            coasting[i] -= bend;
            coasting[i - 1] += bend * (1 - share);
            coasting[i + 1] += bend * share;
        }
    }

    void TieUp(const std::vector<Rope::Hold>& holds) {
        ties.clear();
        fixed.assign(x.size(), false);
        for (auto& hold : holds) {
            size_t i = size_t(hold.particle);
            auto* load = LoadOf(*hold.target);
            if (load && load->mass > 0) load->tied = rope;
            Vector3 goal = hold.point + (load ? load->VelocityAt(hold.point) * h : Vector3::zero);
            if (!hold.pulls || !load || load->mass == 0) {
                x[i] = goal;
                fixed[i] = true;
            } else ties.push_back({i, hold.point, goal, load, load->MassAt(Vector3::Distance(hold.point, load->centre)) / (h * h)});
        }
    }

    Vector3 PlaceOf(size_t i, float share) const { return share == 0 ? x[i] : x[i] + (x[i + 1] - x[i]) * share; }
    float DepthOf(const Touch& t) const { return t.level - Vector3::Dot(PlaceOf(t.particle, t.share), t.normal); }

    void FindTouches() {
        constexpr size_t run = 8;  // so many particles are first tried as one box
        const Vector3 margin = Vector3::one * (rope->radius_ + reach);
        touches.clear();
        for (size_t first = 0; first < x.size() && !obstacles.empty(); first += run) {
            const size_t last = std::min(first + run, x.size() - 1);
            Vector3 low = x[first], high = low;
            for (size_t i = first; i <= last; ++i) {
                low = Vector3::Min(low, x[i]);
                high = Vector3::Max(high, x[i]);
            }
            for (auto& o : obstacles) {
                if ((o.load && o.load->tied == rope) || !o.Near(low - margin, high + margin)) continue;
                for (size_t i = first; i < std::min(first + run, x.size()); ++i) {
                    const Vector3 next = x[i + (rope->particles_[i].rest > 0)];
                    if (o.Near(Vector3::Min(x[i], next) - margin, Vector3::Max(x[i], next) + margin)) Try(i, next - x[i], o);
                }
            }
        }
    }

    // The particle, and the element behind it where a corner or a thin post reaches in between.
    void Try(size_t i, Vector3 element, const RopeObstacle& o) {
        auto low = o.Nearest(x[i]);
        if (!fixed[i]) Note(i, 0, o, low);
        const float level = 0.01f * element.length();
        auto slope = [&](auto& surface) { return Vector3::Dot(surface.normal, element); };  // of the distance, along the element
        if (slope(low) >= -level || fixed[i] || fixed[i + 1]) return;
        auto high = o.Nearest(x[i + 1]), surface = high;
        if (slope(high) <= level) return;
        float from = 0, to = 1, share = 0;
        for (int k = 0; k < 5 && std::fabs(slope(surface)) > level; ++k) {  // where the tangents cross
            share = Clamp((high.distance - low.distance + slope(low) * from - slope(high) * to) / (slope(low) - slope(high)), from, to);
            surface = o.Nearest(x[i] + element * share);
            if (slope(surface) < 0) {
                low = surface;
                from = share;
            } else {
                high = surface;
                to = share;
            }
        }
        if (share > 0) Note(i, share, o, surface);
    }

    void Note(size_t i, float share, const RopeObstacle& o, RopeObstacle::Surface surface) {
        const float gap = surface.distance - rope->radius_;
        if (gap > reach) return;
        const Vector3 place = PlaceOf(i, share);
        float softness = 0;
        if (o.load && o.load->mass > 0)
            softness = o.load->MassAt(Vector3::Cross(place - o.load->centre, surface.normal).length()) / (h * h);
        touches.push_back({i, share, &o, surface.normal, Vector3::Dot(place, surface.normal) - gap, softness, -gap});
    }

    float Give(const Touch& t) const { return t.softness > 0 ? yielding * rope->radius_ : 0; }
    float SoftForce(const Touch& t) const { return t.softness * Clamp(t.depth, 0.f, Give(t)); }
    float Force(const Touch& t) const { return SoftForce(t) + hardness * std::max(t.depth - Give(t), 0.f); }
    float Stiffness(const Touch& t) const { return t.depth <= 0 || !t.obstacle->solid ? 0 : t.depth > Give(t) ? hardness : t.softness; }

    // One round. Gives the longest move.
    float Relax() {
        const float inertia = rope->mass_ / (h * h);
        chain.Reset(x.size());
        for (size_t i = 0; i < x.size(); ++i) chain.Pull(i, (coasting[i] - x[i]) * inertia, inertia);
        hardness = 10 * inertia + 20 * LinkElements() / rope->radius_;  // no harder than it must be, or rounding would shake it
        for (auto& t : ties) chain.Pull(t.particle, (t.goal - x[t.particle]) * t.stiffness, t.stiffness);
        if (rope->closed_) {
            const float k = rope->stiffness / rope->spacing_;
            const Vector3 pull = (x.back() - x.front()) * (k / 2);
            chain.Pull(0, pull, k);
            chain.Pull(x.size() - 1, -pull, k);
        }
        for (int k = 0; k < guesses && !SolveWithTouches(); ++k) {}

        float longest = 0, share = 1;
        for (size_t i = 0; i < x.size(); ++i) longest = std::max(longest, pressed.Move(i).length());
        for (auto& t : touches)  // planes stand for the obstacle only nearby
            if (Stiffness(t) > 0) share = std::min(share, sliding * rope->radius_ / pressed.Move(t.particle).length());
        for (size_t i = 0; i < x.size(); ++i) x[i] += Vector3::ClampLength(pressed.Move(i) * share, obstacles.empty() ? Infinity : reach);
        for (auto& t : touches) {  // what no spring held yet must not get through
            float excess = DepthOf(t) - deepest * rope->radius_;
            if (excess <= 0 || !t.obstacle->solid) continue;
            x[t.particle] += t.normal * excess;
            if (t.share > 0) x[t.particle + 1] += t.normal * excess;
        }
        return longest;
    }

    // False when other touches press in the end than it began with.
    bool SolveWithTouches() {
        pressed = chain;
        for (auto& t : touches)
            if (float k = Stiffness(t); k > 0) pressed.Press(t.particle, t.share, t.normal, Force(t) + k * (DepthOf(t) - t.depth), k);
        for (size_t i = 0; i < x.size(); ++i)
            if (fixed[i]) pressed.Fix(i);
        pressed.Solve();
        bool right = true;
        for (auto& t : touches) {
            const float guessed = Stiffness(t);
            Vector3 move = Vector3::Lerp(pressed.Move(t.particle), pressed.Move(t.particle + (t.share > 0)), t.share);
            t.depth = DepthOf(t) - Vector3::Dot(move, t.normal);
            right &= Stiffness(t) == guessed;
        }
        return right;
    }

    struct Element {
        Vector3 along;
        float length = 0, stiffness = 0, tension = 0;
    };
    Element ElementAt(size_t i) const {  // all 0 where there is none
        const float rest = i + 1 < x.size() ? rope->particles_[i].rest : 0;
        if (rest == 0) return {};
        const Vector3 element = x[i + 1] - x[i];
        const float length = std::max(element.length(), 1e-6f), wanted = rest * std::max(rope->stretchingScale, 0.f);
        const float k = rope->stiffness / std::max(rest, rope->spacing_ / 2);
        return {element / length, length, k, k * (length - Clamp(length, wanted * (1 - rope->maxCompression), wanted))};
    }

    // Gives the greatest tension.
    float LinkElements() {
        float greatest = 0;
        for (size_t i = 0; i + 1 < x.size(); ++i) {
            const auto [along, length, k, tension] = ElementAt(i);
            if (length == 0) continue;
            chain.Link(i, along, tension, k, std::min(std::fabs(tension) / length, k));
            greatest = std::max(greatest, tension);
        }
        return greatest;
    }

    void BreakPins() {
        std::erase_if(rope->pins, [&](const RopePin& pin) {
            if (pin.breakForce == Infinity) return false;
            const size_t i = size_t(std::ranges::find(rope->particles_, pin.particle, &Rope::Particle::number) - rope->particles_.begin());
            if (i == x.size()) return false;
            const Element before = i > 0 ? ElementAt(i - 1) : Element(), after = ElementAt(i);
            return (after.along * after.tension - before.along * before.tension).length() > pin.breakForce;
        });
    }

    void Grip(RopeLoad& load, Vector3 impulse, Vector3 point) {
        ++load.grips;
        pushes.push_back({&load, impulse, point});
    }

    // Pushes the body, rubs, and reports.
    void Conclude(const Touch& t, float strongest) {
        auto& o = *t.obstacle;
        const size_t nearest = t.particle + (t.share > 0.5f);
        const float impulse = o.solid ? std::min(Force(t), strongest) * h : 0;
        contacts.Add({Ref(rope), int(nearest), o.owner, t.normal, -DepthOf(t), impulse});
        if (impulse == 0) return;
        if (t.softness > 0) Grip(*o.load, t.normal * -std::min(SoftForce(t) * h, impulse), PlaceOf(t.particle, t.share) - o.travel);
        auto& velocity = rope->particles_[nearest].velocity;
        const Vector3 slip = Vector3::ProjectOnPlane(velocity - o.travel / h, t.normal);
        velocity -= Vector3::ClampLength(slip, rope->collisionMaterial.friction * impulse / rope->mass_);
    }
};

void RopeSolver::FixedUpdate() {
    List<Ref<Rope>> own;
    for (auto& r : runningRopes)
        if (!r->particles().empty() && r->GetComponentInParent<RopeSolver>().get() == this) own.Add(r);
    if (own.empty()) return;
    RopeStep step{*this};
    step.Run(own);
    onCollision(Ref(this), step.contacts);
}

}

DESCRIBE(engine::RopeSolver, engine::Component) {
    FIELDS(gravity, damping)
    ORDER(1000)  // after all that push bodies in this step
}
