/*
 * Leads the crowd from the drawn line to the end of the fight. PlayerMove turns the points into a
 * route and starts Walk; on the way, trigger events from the gates change playerCount through
 * AddPlayerCount and SubPlayerCount. At the end of the route Walk tells the enemy, and
 * PlayerDispose sends the members at its figures and then takes off the losses. playerCount is the
 * real size, while the children are only those in view. Update reports the win once both the fight
 * and the smoke are done; a loss comes from delayOver or from the smoke.
 */
#include "minigames/games/line_drawing/pomstevanew/PlayerCtrl.h"
#include "engine/animation/tween.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "minigames/games/line_drawing/pomstevanew/PomstevaNewEnter.h"
#include "minigames/games/line_drawing/pomstevanew/SoundManager.h"

DESCRIBE(SkeName) { VALUES(stay, move, win) }
DESCRIBE(PomstevaNew::PlayerCtrl, engine::Component) {
    FIELDS(EnemyCtrlCom, SmokeCtrlCom, text)
    STATE(leaderArmature, num, isCreate, playerCount, enemyCount, isOver, isWin, isFinsh)
    METHODS(PlayerMove, AddPlayerCount, SubPlayerCount, PlayerSke)
}
DESCRIBE(PomstevaNew::GameMng, engine::Object) {
    STATE(enemyCtrlCom, playerCtrlCom, smokeCtrlCom)
    VIEWS(Instance)
}

namespace PomstevaNew {

constexpr const char* Animations[] = {"bajie_01", "bajie_02", "bajie_03"};  // by SkeName
constexpr int MostMembers = 50, LargestCount = 999'999'999;
constexpr int LeaderOrder = 100, MemberOrder = 50, Spread = 100;
// At 0.002 seconds per unit the crowd covers 500 units a second.
constexpr float SecondsPerUnit = 0.002f, LabelBelow = 105, LeastTurn = 2;
constexpr float PoppedGate = 1.4f;
constexpr float AttackSeconds = 0.3f, AttackBelow = 50, FightSeconds = 0.75f, LossSeconds = 0.75f;

void PlayerCtrl::Start() {
    leaderArmature = GetComponentInChildren<Armature>();
    leaderArmature->sortingOrder = LeaderOrder;
}

void PlayerCtrl::Update() {
    const Vector3 at = transform->localPosition();
    text->transform->localPosition({at.x, at.y - LabelBelow, 0});
    text->text(std::to_string(playerCount));
    // isWin comes from PlayerDispose and isPlayed from the smoke, in either order, so both are
    // polled here. isFinsh keeps the report to a single one.
    if (!isWin || !isOver || !SmokeCtrlCom->isPlayed || isFinsh) return;
    isFinsh = true;
    PomstevaNewEnter::Instance()->Success();
}

void PlayerCtrl::PlayerSke(SkeName name) {
    if (leaderArmature) leaderArmature->Play(Animations[int(name)]);
}

// ---- the gates -----------------------------------------------------------------------------------------------------------------

static bool IsGate(const std::string& name) { return name == "add" || name == "sub" || name == "mul" || name == "div"; }

// "+10", "×3": what follows the sign. None: it is no number.
static std::optional<int> NumberOn(Ref<Text> label) {
    // In UTF-16 the sign "×" is one unit, though it takes two bytes in UTF-8, so cutting one unit
    // turns both "+10" into 10 and "×3" into 3.
    const std::u16string text = ToUtf16(label ? label->text() : "");
    const auto number = text.empty() ? std::nullopt : ToInteger(FromUtf16(std::u16string_view(text).substr(1)));
    return number && std::in_range<int>(*number) ? std::optional(int(*number)) : std::nullopt;
}

static void PopAndVanish(Ref<Collider2D> gate, Ref<Text> label) {
    // Disabled before the animation, so that the gate can't be triggered again during the 0.8
    // seconds until it is destroyed.
    gate->enabled(false);
    auto t = gate->transform;
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(t, PoppedGate, 0.2f))
        .Append(Tweens::ScaleTo(t, 1, 0.1f))
        .Append(Tweens::FadeTo(label, 0, 0.5f))
        .Join(Tweens::FadeTo(gate->GetComponent<Image>(), 0, 0.5f))
        .OnComplete([gate = gate->object] { Destroy(gate); });
}

void PlayerCtrl::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (IsGate(other->name())) SoundManager::Ins()->PlaySoundByType(SoundType::shua, false, transform->parent());
    isCreate = true;
    entered_ = Time::frameCount();
}

void PlayerCtrl::OnTriggerExit2D(Ref<Collider2D> other) {
    // A gate takes effect on leaving, not on entering, and only if one was entered before.
    // Colliders without children carry no label and are passed over.
    if (!isCreate || other->transform->childCount() == 0) return;
    auto label = other->GetComponentInChildren<Text>();
    const auto number = NumberOn(label);
    if (!number) return;
    num = *number;
    // If another gate was entered in this same frame, the flag stays set, or leaving that one
    // later would have no effect.
    isCreate = entered_ == Time::frameCount();  // the next gate: who goes over to a neighbour may hear of that first

    // Multiplying and dividing are turned into a difference: 4 members at "×3" gain 12 - 4 = 8,
    // and 10 at "÷3" lose 10 - 3 = 7. Dividing by 0 takes everyone. The product is formed in 64
    // bits and clamped, so it can't overflow.
    const std::string kind = other->name();
    if (kind == "add") AddPlayerCount(num);
    else if (kind == "sub") SubPlayerCount(num);
    else if (kind == "mul") AddPlayerCount(int(std::clamp<int64_t>(int64_t(playerCount) * num, -LargestCount, LargestCount)) - playerCount);
    else if (kind == "div") SubPlayerCount(playerCount - (num ? playerCount / num : 0));
    if (IsGate(kind)) PopAndVanish(other, label);
}

void PlayerCtrl::AddPlayerCount(int more) {
    if (transform->childCount() == 0) return;  // the last one has fallen
    playerCount = int(std::min<int64_t>(int64_t(playerCount) + more, LargestCount));
    auto leader = transform->child(0);
    // Only the view is capped: 40 members who gain 30 become 70, but just 10 copies are made,
    // which brings the children to 50.
    for (int i = 0; i < more && transform->childCount() < MostMembers; ++i) {
        // The second member gets 49 and the fiftieth gets 1, all behind the leader's 100.
        const int order = std::max(MemberOrder - transform->childCount(), 0);
        auto member = Instantiate(leader->object, transform);
        const float y = Random::Range(-Spread, Spread), x = Random::Range(-Spread, Spread);
        member->transform->localPosition(leader->localPosition() + Vector3(x, y, i + 1));
        auto armature = member->GetComponentInChildren<Armature>();
        armature->sortingOrder = order;
        armature->Play(Animations[int(SkeName::move)]);
    }
}

void PlayerCtrl::SubPlayerCount(int less) {
    const int64_t left = int64_t(playerCount) - less;
    // True when the smoke will report this loss itself, because the crowd had fewer members than
    // there are figures. It needs the unclamped difference: a crowd that ends at exactly 0 is not
    // covered by it.
    const bool smokeTells = isOver && left < 0 && SmokeCtrlCom->Outnumbered();  // of this loss
    // The loop below removes children from the end, so the leader, child 0, goes last. Going from
    // 70 to 60 removes nobody, as only 50 are in view.
    playerCount = int(std::clamp<int64_t>(left, 0, LargestCount));
    while (transform->childCount() > playerCount) DestroyNow(transform->children().Last()->object);
    if (playerCount > 0) return;
    // Without this, Walk could go on to the enemy with nobody left.
    StopRoutine(walk_);
    if (smokeTells) return;
    isOver = true;
    StartRoutine(delayOver(LossSeconds));
}

Routine PlayerCtrl::delayOver(float delay) {
    co_await Seconds(delay);
    if (isOver) PomstevaNewEnter::Instance()->Fail();
}

// ---- the walk ------------------------------------------------------------------------------------------------------------------

void PlayerCtrl::PlayerMove(const List<Vector2>& points) {
    List<Vector3> route;
    for (auto& p : points) route.Add(Vector3(p, transform->localPosition().z));
    // The last point only gives the final step its direction and duration. Walk stops at the point
    // before it, so a route of a single point leads straight to the fight.
    if (!route.empty()) route.Last() = Vector3::zero;  // nobody walks there
    PlayerSke(SkeName::move);
    walk_ = StartRoutine(Walk(std::move(route)));
}

// Each step goes to a point in the time that the way from there to the next one takes.
Routine PlayerCtrl::Walk(List<Vector3> route) {
    for (int i = 1; i < route.count(); ++i) {
        const float seconds = SecondsPerUnit * Vector3::Distance(route[i - 1], route[i]);
        Tweens::LocalMoveTo(transform, route[i - 1], seconds).OnComplete([self = Ref(this), next = route[i]] { self->Face(next); });
        if (i == route.count() - 1) break;
        // isOver is set here if a gate took the last member, and isFail() holds as soon as the
        // level has any result.
        if (isOver || PomstevaNewEnter::Instance()->isFail()) co_return;
        co_await Seconds(seconds);
    }
    // Must be set before the fight: SubPlayerCount leaves a loss to the smoke only when isOver is
    // set, and Update reports no win without it.
    isOver = true;
    PlayerSke(SkeName::stay);
    enemyCount = EnemyCtrlCom->PlayerComing(transform->childCount());
    StartRoutine(PlayerDispose());
}

// The figures are drawn looking to the left.
void PlayerCtrl::Face(Vector3 next) {
    const float x = transform->localPosition().x;
    // Small sideways steps, up to 2 units, don't turn the crowd, which would otherwise flicker on
    // a nearly vertical line.
    if (std::fabs(std::fabs(next.x) - std::fabs(x)) <= LeastTurn) return;
    Vector3 scale = transform->localScale();
    scale.x = next.x > x ? -std::fabs(scale.x) : std::fabs(scale.x);
    transform->localScale(scale);
}

// One after the other they jump at the enemy's figures; those who are left over begin with the first figure again.
Routine PlayerCtrl::PlayerDispose() {
    auto enemies = EnemyCtrlCom->transform;
    // The index of the last figure to be attacked. With three targets, the members go to 0, 1, 2,
    // 0, 1 and so on.
    const int last = std::min(enemyCount, enemies->childCount()) - 1;
    for (int i = 0, e = 0; i < transform->childCount(); ++i) {
        auto member = transform->child(i), enemy = enemies->child(e);
        member->GetComponentInChildren<Armature>()->sortingOrder =
            enemy->GetComponentInChildren<Armature>(true)->sortingOrder;  // it may have been beaten by now
        const Vector3 at = enemy->localPosition();
        // Facing right, the crowd has a negative x scale that mirrors its children, so the enemy's
        // x is negated to land on the right side.
        Tweens::LocalMoveTo(member, {transform->localScale().x > 0 ? at.x : -at.x, at.y - AttackBelow, at.z}, AttackSeconds)
            .OnComplete([self = Ref(this)] { self->SmokeCtrlCom->PlaySmokeAni(self->transform->childCount()); });
        e = e >= last ? 0 : e + 1;
        co_await Seconds(0.01f);
    }
    // Longer than the 0.3 seconds of a jump, so the last member has landed and the smoke has noted
    // the crowd's size before SubPlayerCount removes anyone.
    co_await Seconds(FightSeconds);
    SubPlayerCount(enemyCount);
    EnemyCtrlCom->ShowWinAni();
    if (playerCount <= 0) co_return;
    for (auto& member : transform->children()) member->GetComponentInChildren<Armature>()->Play(Animations[int(SkeName::win)]);
    isWin = true;
    // Survivors alone don't settle it: if the crowd was smaller than the group of figures,
    // CheckAllAni still reports a failure.
    if (!SmokeCtrlCom->Outnumbered()) PomstevaNewEnter::Instance()->WinIsSure();
}

}
