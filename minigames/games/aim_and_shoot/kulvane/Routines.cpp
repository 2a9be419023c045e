/*
 * Builds routines from JSON and runs them on an object one after another. The behaviour binds a
 * routine to the object when its turn comes, steps it once a frame, and moves on when it reports
 * that it is done; a repeating list is reset as a whole after its last entry. The longer routines
 * are state machines in which a clock, fed by Step, decides when to change. Since they all move
 * and animate the same object, just the current one is stepped.
 */
#include "minigames/games/aim_and_shoot/kulvane/Routines.h"
#include "minigames/games/aim_and_shoot/kulvane/Battle.h"

DESCRIBE(Kulvane::ZrGame::BattleAI) { METHODS(IsDone, GetTarget, Step, Reset, StartWithTarget, ToBeHitted) }
DESCRIBE(Kulvane::ZrGame::BattleAIBehaviour, engine::Component) {
    METHODS(ParseAIData, SetRepeat, SetRun, AddBattleAI, GetActiveAI, CheckIsDone)
}
DESCRIBE(Kulvane::ZrGame::AIType) { VALUES(Dodge, Flash, Move, Start, Delay, JumpTree) }
DESCRIBE(Kulvane::ZrGame::BattleAIItem) { FIELDS(uId, aiType, aiJson) }
DESCRIBE(Kulvane::ZrGame::BattleAIData) { FIELDS(aiItems) }
DESCRIBE(Kulvane::ZrGame::DodgeType) { VALUES(None, Left, Right, Random) }
DESCRIBE(Kulvane::ZrGame::DodgeAIData) { FIELDS(standTime, dodgeTime, leftRightTime, dodgeType) }
DESCRIBE(Kulvane::ZrGame::FlashAIData) { FIELDS(center, flashVecList, spaceTime, runTime, hideEffect, showEffect) }
DESCRIBE(Kulvane::ZrGame::MoveAIData) { FIELDS(center, moveList, spaceTime, runTime, easeType) }
DESCRIBE(Kulvane::ZrGame::StartAIData) {}
DESCRIBE(Kulvane::ZrGame::DelayAIData) { FIELDS(delay) }
DESCRIBE(Kulvane::ZrGame::TreeAIData) { FIELDS(jumpTime, treeTime, showEffect) }

namespace Kulvane::ZrGame {

// An object that isn't a role leaves role_ empty, so routines test it before they turn the figure
// or touch its bar.
void BattleAI::StartWithTarget(const Ref<SceneObject>& target) {
    target_ = target;
    role_ = target->GetComponent<BattleRoleBehaviour>();
}
// Points in the routine data are offsets from this place. With a home of (2, 0, 5), the point (1,
// 0, 0) means (3, 0, 5). Without a config the points count from the origin.
Vector3 BattleAI::Home() const {
    auto config = target_->GetComponent<BattleTargetConfig>();
    return config ? config->targetItem.position : Vector3();
}

namespace {

const Quaternion TowardsHero = Quaternion::Euler({0, -180, 0});

// Stands, ducks, and leans to a side.
class BattleDodgeAI : public BattleAI {
public:
    explicit BattleDodgeAI(const DodgeAIData& data) : data_(data) {}

    void StartWithTarget(const Ref<SceneObject>& target) override {
        BattleAI::StartWithTarget(target);
        state_ = 0;
        Play("stand");
    }
    void Reset() override {
        BattleAI::Reset();
        state_ = 0;
        Play("stand");
    }
    // The clock starts at 0, so the first step begins the standing time at once. With times of 1,
    // 2 and 0.5 seconds, the figure stands until 1, ducks until 3, leans until 3.5 and is then
    // done, give or take a frame for each change.
    void Step(float seconds) override {
        BattleAI::Step(seconds);
        if ((remain_ -= seconds) > 0) return;
        // The switch looks at the old state while the increment already sets the next, so no case
        // has to name its successor.
        switch (state_++) {
        case 0: remain_ = data_.standTime; break;
        case 1:
            Play("croush_idle");
            remain_ = data_.dodgeTime;
            break;
        case 2:
            // The clock has run out and isn't set again, so the next step ends the routine.
            if (data_.dodgeType == DodgeType::None) break;
            // Random draws anew at each lean; anything but 0 means left.
            Play(data_.dodgeType == DodgeType::Left || (data_.dodgeType == DodgeType::Random && Random::Range(0, 2)) ? "croush_L"
                                                                                                                     : "croush_R");
            remain_ = data_.leftRightTime;
            break;
        default: done_ = true;
        }
    }

private:
    const DodgeAIData data_;
    int state_ = 0;
    float remain_ = 0;
};

// Vanishes and comes back elsewhere.
class BattleFlashAI : public BattleAI {
public:
    explicit BattleFlashAI(const FlashAIData& data) : data_(data) {}

    void Reset() override {
        BattleAI::Reset();
        index_ = state_ = 0;
    }
    // The first turn only waits; after that, vanishing and appearing alternate. With a spaceTime
    // of 2 and a runTime of 0.5, the object vanishes at 2 seconds, is back at 2.5 and vanishes
    // again at 4.5.
    void Step(float seconds) override {
        BattleAI::Step(seconds);
        if (index_ < data_.flashVecList.count() && (remain_ -= seconds) <= 0) {
            if (state_ == 1) Vanish();
            else if (state_ == 2) Appear();
            remain_ = state_ == 1 ? data_.runTime : data_.spaceTime;
            state_ = state_ == 1 ? 2 : 1;
        }
        // Appear raises the index, so the routine is done in the step that shows the last point.
        // An empty list is done in its first step.
        done_ = index_ >= data_.flashVecList.count();
    }

private:
    void Vanish() {
        // Played before the move, so that it shows where the object was. Appear does it the other
        // way round, to show it at the new place.
        Effect(data_.hideEffect);
        place()->localPosition({10000, 10000, 10000});  // where no bullet comes
    }
    void Appear() {
        place()->localPosition(data_.flashVecList[index_++] + Home());
        Effect(data_.showEffect);
    }
    void Effect(const std::string& name) const {
        if (!name.empty()) PlaceEffectInWorld(name, place()->parent(), place()->position(), 2);
    }
    const FlashAIData data_;
    int index_ = 0, state_ = 0;
    float remain_ = 0;
};

// Runs from point to point. A hit holds it up for a second.
class BattleMoveAI : public BattleAI {
public:
    explicit BattleMoveAI(const MoveAIData& data) : data_(data) {}

    void StartWithTarget(const Ref<SceneObject>& target) override {
        BattleAI::StartWithTarget(target);
        state_ = State::Ready;
        index_ = 0;
    }
    void Reset() override {
        BattleAI::Reset();
        state_ = State::Ready;
        index_ = 0;
    }
    // When the clock runs out the state changes; until then a moving object is placed along its
    // way. With a runTime of 2 and 0.5 left, the easing gets 1.5 of 2 and returns the share of
    // way_ to cover.
    void Step(float seconds) override {
        BattleAI::Step(seconds);
        if (index_ < data_.moveList.count()) {
            if ((remain_ -= seconds) <= 0) {
                if (state_ == State::Ready) StartMove();
                else if (state_ == State::Moving) EndMove();
                else EndHit();
            } else if (state_ == State::Moving)
                place()->localPosition(from_ + way_ * package::Evaluate(data_.easeType, data_.runTime - remain_, data_.runTime));
        }
        done_ = index_ >= data_.moveList.count();
    }
    void ToBeHitted() override {
        // A second hit during the pause must not overwrite what was saved, or EndHit would return
        // to the hit state itself. It only starts the second over.
        if (state_ != State::Hit) before_ = {state_, remain_};
        state_ = State::Hit;
        remain_ = 1;
        Play("hit");
        Face(TowardsHero);
    }

private:
    enum class State { Ready, Moving, Hit };

    Vector3 Goal() const { return data_.moveList[index_] + Home(); }
    void Face(Quaternion rotation) const {
        if (role_) role_->SetRotation(rotation);
    }
    void Run() const {
        Face(Quaternion::LookRotation(way_));
        Play("run");
    }
    // The way is measured from where the object really stands, not from the previous point.
    void StartMove() {
        from_ = place()->localPosition();
        way_ = Goal() - from_;
        // A goal less than one unit away is taken in a jump, without a run. This also keeps a way
        // of no length from being used as a direction to face.
        if (way_.length() < 1) return EndMove();
        Run();
        state_ = State::Moving;
        remain_ = data_.runTime;
    }
    void EndMove() {
        // Sets the exact goal, since the last eased position falls a little short of it. Goal
        // reads index_, so this has to come before the increment.
        place()->localPosition(Goal());
        Face(TowardsHero);
        Play("stand");
        state_ = State::Ready;
        ++index_;
        remain_ = data_.spaceTime;
    }
    // Goes on with the state and time left from before the hit. A move that had 0.5 seconds to go
    // still has them, and Run turns the figure back along its way, as the hit had turned it to the
    // hero.
    void EndHit() {
        std::tie(state_, remain_) = before_;
        if (state_ == State::Moving) Run();
        else Play("stand");
    }
    const MoveAIData data_;
    int index_ = 0;
    State state_ = State::Ready;
    float remain_ = 0;
    std::pair<State, float> before_;  // the hit
    Vector3 from_, way_;
};

class BattleDelayAI : public BattleAI {
public:
    explicit BattleDelayAI(const DelayAIData& data) : delay_(data.delay) {}
    void Step(float seconds) override {
        // Has to come first: elapsed_ isn't advanced anywhere in this class.
        BattleAI::Step(seconds);
        done_ = elapsed_ >= delay_;
    }

private:
    const float delay_;
};

// Over at once. No file's item makes one.
class BattleStartAI : public BattleAI {
public:
    void Step(float) override { done_ = true; }
};

// Jumps onto the nearest tree, sits there for a while, and jumps back.
class BattleTreeAI : public BattleAI {
public:
    explicit BattleTreeAI(const TreeAIData& data) : data_(data) {}

    void StartWithTarget(const Ref<SceneObject>& target) override {
        BattleAI::StartWithTarget(target);
        // The jump back ends here, wherever earlier routines have left the object.
        ground_ = place()->localPosition();
        if (!role_ || !role_->BattleMgr) return;
        float nearest = 99999;
        for (auto& tree : role_->BattleMgr->GetAllObjectsInMap("Tree_003"))
            if (const float far = Vector3::Distance(tree->position(), place()->position()); far < nearest) {
                nearest = far;
                // The seat is offset from the tree's own position: a tree at (10, 0, 20) gives (8,
                // 4.1, 15.2).
                perch_ = tree->position() + Vector3(-2, 4.1f, -4.8f);
            }
    }
    void Reset() override {
        BattleAI::Reset();
        duration_ = clock_ = 0;
        phase_ = Phase::Ready;
    }
    void Step(float seconds) override {
        BattleAI::Step(seconds);
        // Jump sets a short pause, in which the animation has begun but the figure stays where it
        // is and the clock stands.
        if (pause_ > 0) {
            pause_ -= seconds;
            return;
        }
        const float before = std::exchange(clock_, clock_ + seconds);
        // True in the frame whose time span takes in the mark, so a mark between two frames isn't
        // missed. Going from 0.39 to 0.41 passes 0.4.
        auto passes = [&](float mark) { return before <= mark && clock_ >= mark; };
        // The duration is 0 at first, so the routine leaves Ready as soon as time counts. Past
        // this test the clock is within the duration, which keeps the share given to the curve
        // from exceeding 1.
        if (clock_ > duration_) Next();
        else if (phase_ == Phase::Up || phase_ == Phase::Down) {
            place()->localPosition(CalculateCubicBezierPoint(clock_ / duration_));
            if (passes(duration_ - 0.2f)) Play("Jump_3");
            if (passes(0.4f)) Play("Jump_2");
        }
    }

private:
    enum class Phase { Ready, Up, OnTree, Down, Landed };

    void Next() {
        switch (phase_) {
        case Phase::Ready: return Jump(Phase::Up, ground_, perch_, "Jump_1");
        case Phase::Up:
            Land(Phase::OnTree, perch_, "croush_idle");
            duration_ = data_.treeTime;
            clock_ = 0;
            return;
        case Phase::OnTree: return Jump(Phase::Down, perch_, ground_, "JumpTree");
        // The clock isn't set back here, so it is still past the duration and the next step
        // reports the end.
        case Phase::Down: return Land(Phase::Landed, ground_, "stand");
        case Phase::Landed: done_ = true;
        }
    }
    void Jump(Phase phase, Vector3 from, Vector3 to, const char* animation) {
        phase_ = phase;
        duration_ = data_.jumpTime;
        clock_ = 0;
        pause_ = 0.1f;
        from_ = from;
        to_ = to;
        // The control point lies halfway between the ends at a fixed height of 10, which pulls the
        // jump up into an arc.
        middle_ = {(from.x + to.x) / 2, 10, (from.z + to.z) / 2};
        if (role_) role_->SetUIVisible(false);
        Play(animation);
        ShowTrail(true);
    }
    void Land(Phase phase, Vector3 at, const char* animation) {
        phase_ = phase;
        if (role_) role_->SetUIVisible(true);
        Play(animation);
        place()->localPosition(at);
        PlaceEffect("Battle/Effect/Jumpsmoke", place()->parent(), at, 2);
        ShowTrail(false);
    }
    // With three points the curve is quadratic: 0 gives from_, 1 gives to_, and 0.5 weighs them a
    // quarter, a half and a quarter. Between heights 0 and 4.1, the middle of the jump is at 5 +
    // 1.025 = 6.025.
    Vector3 CalculateCubicBezierPoint(float t) const { return from_ * ((1 - t) * (1 - t)) + middle_ * (2 * (1 - t) * t) + to_ * (t * t); }
    void ShowTrail(bool shown) const {
        auto body = place()->Find("Body");
        if (!body) return;
        auto trail = body->Find("jump_trail");
        if (!trail) {
            auto made = BundleLoader::LoadBattleAndInstantiate("Battle/Effect/ghost", body);
            if (!made) return;
            // The name is how later calls find this trail again and switch it, so no second one is
            // made.
            made->name("jump_trail");
            trail = made->transform;
            trail->localPosition({});
        }
        trail->object->SetActive(shown);
    }
    const TreeAIData data_;
    Phase phase_ = Phase::Ready;
    float pause_ = 0, duration_ = 0, clock_ = 0;
    Vector3 ground_, perch_, from_, middle_, to_;
};

// An item carries its settings as JSON text inside a string, so they are parsed a second time
// here, as the type that fits the routine.
template<class Routine, class Data> std::shared_ptr<BattleAI> Make(const std::string& json) {
    const std::string place = "a routine";
    return std::make_shared<Routine>(FromJson<Data>(Json::Parse(json, place), {.file = place}));
}

std::shared_ptr<BattleAI> Make(const BattleAIItem& item) {
    switch (item.aiType) {
    case AIType::Dodge: return Make<BattleDodgeAI, DodgeAIData>(item.aiJson);
    case AIType::Flash: return Make<BattleFlashAI, FlashAIData>(item.aiJson);
    case AIType::Move: return Make<BattleMoveAI, MoveAIData>(item.aiJson);
    case AIType::Delay: return Make<BattleDelayAI, DelayAIData>(item.aiJson);
    case AIType::JumpTree: return Make<BattleTreeAI, TreeAIData>(item.aiJson);
    // Any other type gives an empty pointer, which AddBattleAI drops, and the rest of the list
    // still counts.
    default: return {};
    }
}

}

void BattleAIBehaviour::ParseAIData(const std::string& json) {
    const std::string place = "the routines of " + name();
    Guarded(place, [&] {
        // Routines are added as they are read, so those before an item that can't be read are
        // already in the list.
        for (auto& item : FromJson<BattleAIData>(Json::Parse(json, place), {.file = place}).aiItems) AddBattleAI(Make(item));
    });
}

void BattleAIBehaviour::AddBattleAI(const SharedRef<BattleAI>& routine) {
    if (routine) routines_.push_back(routine);
}

// Moves on when the current routine is done, and returns whether it did. In a repeating list of
// three, the index goes from 2 to 3, which is the size, and back to 0. All routines are reset
// then, or they would still count as done and be skipped.
bool BattleAIBehaviour::CheckIsDone() {
    auto now = GetActiveAI();
    if (!now || !now->IsDone()) return false;
    if (++index_ == routines_.size() && repeat_) {
        index_ = 0;
        for (auto& routine : routines_) routine->Reset();
    }
    return true;
}
void BattleAIBehaviour::Update() {
    // The frame that ends a routine does nothing else; the next one begins a frame later.
    if (!runs_ || CheckIsDone()) return;
    auto now = GetActiveAI();
    if (!now) return;
    // Bound only when its turn comes, so a routine that notes its starting place sees where the
    // one before it left the object.
    if (!now->GetTarget()) now->StartWithTarget(object);
    now->Step(Time::frameTime());
}

}
