/*
 * Builds a column of courses and moves one ball down through it. Each part measures its start and
 * hole when it wakes, and its trigger and collision handlers steer the ball near the hole; the
 * level uses those measurements to stack the parts. A fall into the current hole starts Holed,
 * which either ends the run or carries ball and camera to the next part. The shared state is
 * partIndex: it decides which part is shown as current and which hole counts. Gen must finish
 * before Init, which makes the first part current.
 */
#include "minigames/games/component_games/jessmor/JessmorLevel.h"
#include "minigames/games/component_games/jessmor/Ball.h"
#include "minigames/games/component_games/jessmor/CameraMgr.h"
#include "minigames/games/component_games/jessmor/Feedback.h"
#include "minigames/games/component_games/jessmor/ProgressMgr.h"

DESCRIBE(DezoroRevo::Jessmor::JessmorLevelConfig) { FIELDS(fragmentIndex) }
DESCRIBE(DezoroRevo::Jessmor::JessmorColorPair) { FIELDS(groundColor, wallHitColor, ballColor, lightColor) }
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_Hole, trelm::TrelmMono) { FIELDS(holeFallOnTriggerEnter, holeAreaOnTriggerEnter) }
DESCRIBE(DezoroRevo::Jessmor::JessmorTrelmLevelPart::EState) { VALUES(Hide, Current, Next) }
DESCRIBE(DezoroRevo::Jessmor::JessmorTrelmLevelPart, trelm::TrelmMono) {
    STATE(index, level, jessmorGround, jessmorGround2, jessmorGround3, jessmorBall, posStart, posEnd)
    METHODS(SetState, SetColor, SyncColor)
}
DESCRIBE(DezoroRevo::Jessmor::JessmorTrelmLevel, trelm::TrelmLevel) {
    FIELDS(colorPair, levelConfig, groundColor, groundEmissionColor)
    STATE(levelParts, bgPart, partIndex, ball)
    VIEWS(curPart)
    METHODS(Gen, NextPart, NextPartTransition, SyncPartsView)
}

namespace DezoroRevo::Jessmor {

// ---- a part ----------------------------------------------------------------------------------------------------------------------

constexpr const char* RimPath = "JessmorGround/HoleEdge";

void JessmorTrelmLevelPart::Awake() {
    auto rendererAt = [&](const char* path) {
        auto child = transform->Find(path);
        return child ? child->GetComponent<MeshRenderer>() : nullptr;
    };
    jessmorBall = GetComponentInChildren<JessmorLevel_Ball>(true);
    jessmorGround = rendererAt("JessmorGround");
    jessmorGround2 = rendererAt("JessmorGround/Hole2");
    jessmorGround3 = rendererAt("JessmorGround/PlaneBg");
    // A part without a ball or a ground stops here: it gets no handlers and its start and end are
    // not measured.
    if (!jessmorBall || !jessmorGround) return;

    using Self = JessmorTrelmLevelPart;
    const auto hole = GetComponentInChildren<JessmorLevel_Hole>(true);
    const auto area = hole->holeAreaOnTriggerEnter;
    hole->holeFallOnTriggerEnter->onTriggerEnter.Add({this, &Self::OnFall});
    area->onTriggerEnter.Add({this, &Self::OnAreaEnter});
    // The hole names only the enter relay of this area, so the exit and stay relays are obtained
    // on the same object.
    area->object->NeedComponent<TrelmFunc_OnTriggerExit>()->onTriggerExit.Add({this, &Self::OnAreaExit});
    area->object->NeedComponent<TrelmFunc_OnTriggerStay>()->onTriggerStay.Add({this, &Self::OnAreaStay});

    // Both points are kept in the part's own space, so start() and end() stay right after the part
    // is moved into the column.
    posStart = transform->InverseTransformPoint(jessmorBall->transform->position());
    posEnd = transform->InverseTransformPoint(jessmorGround->transform->position());
    jessmorBall->object->SetActive(false);

    rim_ = transform->Find(RimPath);
    floor_ = jessmorGround->transform->Find("Plane")->GetComponent<BoxCollider>();
    const auto rim = rim_->object;
    rim->NeedComponent<TrelmFunc_OnCollideStay>()->onCollideStay.Add({this, &Self::OnRimStay});
    rim->NeedComponent<TrelmFunc_OnCollideEnter>()->onCollideEnter.Add({this, &Self::OnRimEnter});
}

// Current shows every child, Next only the ground, Hide none. Children with a ball are skipped, so
// this never changes whether a ball is visible.
void JessmorTrelmLevelPart::SetState(EState state) {
    const bool groundShows = state != EState::Hide && jessmorGround;
    for (auto& child : transform->children())
        if (!child->GetComponent<JessmorLevel_Ball>())
            child->object->SetActive(state == EState::Current || (groundShows && child == jessmorGround->transform));
    if (groundShows && jessmorGround2) jessmorGround2->object->SetActive(true);
    SetColor(state);
}

// A hidden part keeps its last colours. The current one takes the level's colours and a waiting
// one fixed greys, set through a property block on each renderer that exists.
void JessmorTrelmLevelPart::SetColor(EState state) {
    if (state == EState::Hide) return;
    const bool current = state == EState::Current;
    PropertyBlock matBlock;
    matBlock.SetColor("_Color", current ? level->groundColor : Color(0.31f, 0.29f, 0.29f));
    matBlock.SetColor("_EmissionColor", current ? level->groundEmissionColor : Color(0.13f, 0.13f, 0.13f));
    for (auto& renderer : {jessmorGround, jessmorGround2, jessmorGround3})
        if (renderer) renderer->SetPropertyBlock(matBlock);
}

void JessmorTrelmLevelPart::SyncColor() {
    PropertyBlock block;
    block.SetColor("_Color", level->colorPair.groundColor);
    for (auto& renderer : {jessmorGround, jessmorGround3})
        if (renderer) renderer->SetPropertyBlock(block);
}

// ---- its hole --------------------------------------------------------------------------------------------------------------------

Vector3 JessmorTrelmLevelPart::FromRim(const JessmorLevel_Ball& ball) const {
    return Vector3::ProjectOnPlane(ball.transform->position() - rim_->position(), Vector3::up);
}

void JessmorTrelmLevelPart::LetThroughFloor(Ref<Collider> ball, bool through) const { Physics::IgnoreCollision(ball, floor_, through); }

void JessmorTrelmLevelPart::OnFall(Ref<Collider> other) {
    // Only the current part's hole counts, and isEnd lets it count once; without it a second
    // contact would start Holed again.
    if (!BallOf(other->object) || isEnd || level->curPart() != this) return;
    isEnd = true;
    level->NextPartTransition();
}

void JessmorTrelmLevelPart::OnAreaEnter(Ref<Collider> other) {
    const auto ball = BallOf(other->object);
    // The offset is level, so only sideways movement counts. A ball at x 1 from the rim with
    // velocity x -3 gives -3 and is let in; one rolling outwards gives a positive value and is
    // ignored.
    if (!ball || Vector3::Dot(FromRim(*ball), ball->rb->velocity()) >= 0) return;
    ball->SetState(BallState::NearHole);
    // The floor's collider is ignored for this ball from here until it leaves the area, so that it
    // can sink through the hole.
    LetThroughFloor(other, true);
}

void JessmorTrelmLevelPart::OnAreaStay(Ref<Collider> other) {
    const auto ball = BallOf(other->object);
    if (!ball) return;
    ball->passed = true;
    // The pull acts on each stay call, even on a ball that was moving outwards when it entered.
    ball->rb->AddForce(Vector3::down * GetMgr<ConfigMgr>()->holeAreaGravity);
}

void JessmorTrelmLevelPart::OnAreaExit(Ref<Collider> other) {
    const auto ball = BallOf(other->object);
    if (!ball) return;
    ball->SetState(BallState::Normal);
    // Leaving undoes what entering did; without this the ball would go on passing through the
    // floor.
    LetThroughFloor(other, false);
    ball->outTimer = ball->firedTimer = 0;
    ball->passed = false;
}

void JessmorTrelmLevelPart::OnRimEnter(const Collision& collision) {
    const auto ball = BallOf(collision.object);
    if (!ball) return;
    ball->transform->rotation({});
    // Dropping the vertical part of the velocity keeps the ball from bouncing up off the rim.
    ball->rb->velocity(Vector3::ProjectOnPlane(ball->rb->velocity(), Vector3::up));
}

void JessmorTrelmLevelPart::OnRimStay(const Collision& collision) {
    const auto ball = BallOf(collision.object);
    if (!ball) return;
    const auto config = GetMgr<ConfigMgr>();
    const Vector3 ahead = ball->rb->velocity().normalized();
    // Three pushes add up: a small one away from the rim's centre, one along the present movement,
    // and one downwards.
    ball->rb->AddForce(FromRim(*ball).normalized() * 5 + ahead * config->holeEdgeAcc + Vector3::down * config->holeEdgeGravity);
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void JessmorTrelmLevel::Gen() {
    const auto levels = GetMgr<JessmorLevelMgr>();
    height = GetMgr<ConfigMgr>()->levelPartHeight;
    partIndex = 0;
    for (int key : levelConfig.fragmentIndex) {
        // An unknown key is logged and skipped, so the level gets shorter by one part; only a
        // level with no parts at all fails.
        if (auto part = levels->levelParts.find(key); part != levels->levelParts.end())
            Instantiate(part->second, transform)->object->SetActive(true);
        else LogError(Format("未找到对应片段 : {}", key));
    }
    levelParts = GetComponentsInChildren<Part>();
    if (levelParts.empty()) throw Error("the level has no parts");
    // The background is made after the parts were collected, so it is not in levelParts and can
    // never be the current part.
    bgPart = Instantiate(levels->bgPartPrefab, transform);
    bgPart->level = this;
    bgPart->index = -1;
    bgPart->SetColor(Part::EState::Next);
    SyncPartsView(true);

    ball = levelParts[0]->jessmorBall;
    // The first part's ball serves the whole level, so it moves up to the level itself; the balls
    // of the other parts stay inactive from Awake.
    ball->transform->SetParent(transform);
    ball->object->SetActive(true);
    for (auto& part : levelParts) part->SyncColor();
    // The parts were already coloured above, so these values first show when Init calls NextPart.
    // The lerp keeps 70 percent of each channel: 0.8 becomes 0.56.
    groundColor = Color::Lerp(colorPair.groundColor, Color::black, 0.3f);
    groundEmissionColor = JessmorColorMgr::ColorToEmission(groundColor, Random::Range(-0.15f, 0.15f));
}

Routine JessmorTrelmLevel::Init() {
    co_await NextFrame();
    // Starting from -1 lets NextPart step to part 0 and refresh the view by its usual path.
    partIndex = -1;
    NextPart();
}

void JessmorTrelmLevel::NextPart() {
    if (partIndex < levelParts.count() - 1) {
        ++partIndex;
        SyncPartsView(false);
    }
    GetMgr<CameraMgr>()->TranToLevel2(curPart()->transform->position(), 0.5f);
}

void JessmorTrelmLevel::PlaceBelow(const Part& part, const Part& above) const {
    // The shift is used as the position itself, so it lines up only for a part still at x and z 0.
    // With the hole above at x 3 and this start at x 1, the part goes to x 2 and its start lands
    // on 3.
    const Vector3 shift = above.end() - part.start();
    part.transform->position({shift.x, above.transform->position().y - height, shift.z});
}

void JessmorTrelmLevel::SyncPartsView(bool fromGen) {
    // Going from the top down matters when generating, as each part is placed from the one before.
    // With partIndex 1 of three parts, the states are Hide, Current and Next.
    for (int i = 0; i < levelParts.count(); ++i) {
        Part& part = *levelParts[i];
        part.level = this;
        part.index = i;
        part.transform->SetLast();
        if (i == 0) part.transform->position({});
        else if (fromGen) PlaceBelow(part, *levelParts[i - 1]);
        part.SetState(i > partIndex ? Part::EState::Next : i == partIndex ? Part::EState::Current : Part::EState::Hide);
    }
    bgPart->transform->SetLast();
    if (fromGen) PlaceBelow(*bgPart, *levelParts.Last());
}

void JessmorTrelmLevel::ShowProgress(int partsDone) const {
    // The third value is the last slot's index, not a count: five parts give 4.
    GetMgr<UIMgr>()->ShowUI(hub()->levelIndex, hub()->levelIndex + 1, levelParts.count() - 1, partsDone);
}

Routine JessmorTrelmLevel::Holed() {
    const auto camera = GetMgr<CameraMgr>();
    // The finished part is held here because curPart() gives another one once partIndex has moved
    // on.
    const auto done = curPart();
    const bool last = done == levelParts.Last();
    if (last) JessmorEnter::Instance()->WinIsSure();
    PlayEffect(last ? "MINI_xiaoqiu_jindong02" : "MINI_xiaoqiu_jindong01", done->end() + Vector3::up * 0.68f);
    if (auto feedback = done->jessmorGround->GetComponent<FeedbackPlayer>()) feedback->PlayFeedbacks();
    camera->Shake(0.15f, 0.1f, 1);
    PlaySound("ball_Holed");
    ShowProgress(partIndex + 1);
    if (ball->feelPlayer) ball->feelPlayer->PlayFeedbacks();
    co_await Seconds(0.5f);

    ball->CloseUI();
    if (last) {
        ball->object->SetActive(false);
        GetMgr<ProgressMgr>()->FireWinRun();
        co_return;
    }
    const auto next = levelParts[partIndex + 1];
    // The next part is shown in full before the camera travels, while the finished one stays
    // visible until the camera has passed it.
    next->SetState(Part::EState::Current);
    ball->ResetBall();
    ball->transform->position(next->tee());
    ball->ResetLife();
    ball->held = true;  // until the next part counts, a miss would send it back up and a hit be ignored
    co_await camera->TranToEnd(done->end(), 0.7f);
    ++partIndex;
    ball->held = false;
    co_await camera->TranToStart(next->start(), 0.3f);
    done->SetState(Part::EState::Hide);
    co_await camera->TranToLevel(next->transform->position(), 0.95f);
    ball->OpenUI();
    SyncPartsView(false);
}

}
