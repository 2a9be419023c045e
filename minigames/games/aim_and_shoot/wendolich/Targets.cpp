#include "minigames/games/aim_and_shoot/wendolich/Targets.h"
#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"

using namespace engine;

DESCRIBE(Wendolich::Target, Wendolich::Struck) { FIELDS(CollisionClip) }
DESCRIBE(Wendolich::DogState) { VALUES(Idle, Hurt, Fall, Laugh) }
DESCRIBE(Wendolich::Dog, Wendolich::Target) { FIELDS(dogState, isFall, angularDrag) }
DESCRIBE(Wendolich::Block, Wendolich::Target) { FIELDS(CollisionVFX) }
DESCRIBE(Wendolich::ExplosionReceiver, Component) { FIELDS(explosionReceivedVFX, maxVelicity, isBomb) }
DESCRIBE(Wendolich::BombScene, Component) { FIELDS(bombForce, range, explode, boomAudio) }
DESCRIBE(Wendolich::Blower, Component) { FIELDS(Force) }
DESCRIBE(Wendolich::Spring, Component) { FIELDS(SpringForce, tr) }

namespace Wendolich {

constexpr int SolidScene = 1 << 12;
constexpr float HardHit = 2;  // a speed

static void ShowEffect(Ref<Template> effect, Vector3 place) {
    if (effect) Instantiate(effect, place, Quaternion::identity, Level()->toolTransform);
}

void Target::Start() { Level()->pause.Add({this, &Target::OnPause}); }
void Target::OnDisable() {
    if (Level()) Level()->pause.Remove({this, &Target::OnPause});
}

void Target::OnCollisionEnter2D(const Collision2D& hit) {
    if (hit.object->tag != TagConfig::bulletTag || !Feels(hit, 0.5f)) return;
    Play(CollisionClip);
    OnBirdHit(hit);
}

void Dog::FixedUpdate() {
    if (isFall) return;
    float speed = rb->velocity().length();
    if (float drag = speed < RestSpeed ? angularDrag : 0.2f; drag != rb->angularDrag()) rb->angularDrag(drag);
    if (speed < RestSpeed && dogState == DogState::Hurt && CheckIsOnHorizontalGround()) SwitchState(DogState::Laugh);
    if (speed <= HardHit) return;
    angularDrag = 3;
    SwitchState(DogState::Hurt);
}

bool Dog::CheckIsOnHorizontalGround() const {
    auto standsAt = [&](float side) {
        return bool(Physics2D::Raycast(rb->position() + Vector2(side, -0.7f) * transform->localScale().x, Vector2::down, 0.5f, SolidScene));
    };
    return standsAt(-0.5f) || standsAt(0.5f);
}

void Dog::SwitchState(DogState state) {
    if (std::exchange(dogState, state) == state) return;
    GetComponent<Animator>()->SetTrigger(EnumName(state));
    isFall |= state == DogState::Fall;
}

void Dog::OnTriggerEnter2D(Ref<Collider2D> zone) {
    if (zone->object->tag == TagConfig::dieTag) Die();
    else if (zone->object->tag == TagConfig::fallTag) SwitchState(DogState::Fall);
}

void Dog::Die() {
    if (object->dying()) return;
    Level()->dogs.Remove(Ref(this));
    Destroy(object);
    Level()->CheckFinish(true);
}

void Block::OnBirdHit(const Collision2D& hit) {
    if (hit.relativeVelocity.length() > HardHit && !hit.contacts.empty()) AddVFX(hit.contacts[0].point);
}
void Block::AddVFX(Vector2 pos) { ShowEffect(CollisionVFX, pos); }
void Block::OnTriggerEnter2D(Ref<Collider2D> zone) {
    if (zone->object->tag == TagConfig::dieTag) Die();
}

// ---- blasts --------------------------------------------------------------------------------------------------------------------

void Blast(Vector3 centre, float range, float force) {
    for (auto& collider : Physics2D::OverlapCircleAll(centre, range, SolidScene)) {
        auto receiver = collider->GetComponent<ExplosionReceiver>();
        if (!receiver) continue;
        Vector3 place = collider->transform->position();
        if (receiver->isBomb) receiver->GetComponent<BombScene>()->Explode();
        else receiver->AddExplosionForce((place - centre).normalized() * force, place);
    }
}

void ExplosionReceiver::AddExplosionForce(Vector2 force, Vector3 VFXPos) {
    auto rg = GetComponent<RigidBody2D>();
    Vector2 v = rg->velocity();
    rg->velocity({force.x * v.x > 0 ? v.x : 0, force.y * v.y > 0 ? v.y : 0});
    rg->AddForce(force, ForceMode::Impulse);
    rg->velocity(ClampVelocity(rg->velocity()));
    ShowEffect(explosionReceivedVFX, VFXPos);
}

Vector2 ExplosionReceiver::ClampVelocity(Vector2 v) const {
    return {Clamp(v.x, -maxVelicity.x, maxVelicity.x), Clamp(v.y, -maxVelicity.y, maxVelicity.y)};
}

void BombScene::OnCollisionEnter2D(const Collision2D& hit) {
    if (hit.relativeVelocity.length() <= HardHit || object->dying()) return;
    Blast(transform->position(), range, bombForce);
    Explode();
}

void BombScene::Explode() {
    Instantiate(explode, transform->position(), Quaternion::identity, transform->parent());
    Play(boomAudio);
    Destroy(object);
}

// ---- props ---------------------------------------------------------------------------------------------------------------------

void Blower::OnTriggerStay2D(Ref<Collider2D> other) {
    if (other->object->tag == TagConfig::bulletTag) other->attachedBody()->AddForce((transform->up() + transform->right() * 0.05f) * Force);
}

void Spring::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto& tag = other->object->tag;
    if (tag != TagConfig::bulletTag && tag != TagConfig::blockTag && tag != TagConfig::dogTag) return;
    float size = tr->localScale().x;
    Tweens::ScaleY(tr, 1.2f * size, 0.3f).OnComplete([tr = tr, size] { Tweens::ScaleY(tr, size, 0.5f); });
    auto body = other->attachedBody();
    Vector2 v = body->velocity(), up = transform->up();
    if (Vector2::Dot(v, up) < 0) body->velocity(Vector2::ClampLength(Vector2::Reflect(v, up) * 0.8f + up * SpringForce, 12));
}

}
