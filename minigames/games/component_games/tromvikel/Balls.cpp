/*
 * Gives the numbered balls their look, merges and splits them, and drives the player's ball from
 * the road to the finish panels. A hit on a ball of the same number sends it DestroyBall, which
 * flies it in, and calls UpdateState, which moves currentNum, restarts the pulse and changes the
 * materials. A trap runs UpdateState downward, which pops out a pooled ball. Init has to come
 * first, as it fetches the collider, renderer and start size used there. For the player's ball,
 * FixedUpdate picks the way it moves from winMoving, isForwad, isEnding and isJumping, which the
 * triggers and finish methods switch.
 */
#include "minigames/games/component_games/tromvikel/Balls.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "minigames/games/component_games/tromvikel/ProgressMgr.h"
#include "minigames/games/component_games/tromvikel/Screen.h"

DESCRIBE(DezoroRevo::Tromvikel::ScriptBall, DezoroRevo::Tromvikel::Level::TrelmLevelObject) {
    FIELDS(numRenderer, speed, controllerForce, currentNum, maxMaterial, ballConfig, gravity, defaultTextPos, ZoomDuration)
    STATE(rig, numText, _collider, meshRenderer, deafaultMaterial, defalutSize, afterScale, zoomScale, sfxCount, defaultMass)
    STATE(isIniting, isAdding, isInSfxState, isZooming, isChecked)
    VIEWS(CurrentNum, Ballconfig)
    METHODS(canChange, Init, CreateBall, AddText, UpdateDisplay, UpdateState, InitZoomSequence, Sfx, CheckCanvasPos, CollisionCheck)
}
DESCRIBE(DezoroRevo::Tromvikel::AddBall, DezoroRevo::Tromvikel::ScriptBall) {
    FIELDS(perSetNum)
    STATE(target, destroing)
    METHODS(DestroyBall, CompleteMoving)
}
DESCRIBE(DezoroRevo::Tromvikel::ReduceBall, DezoroRevo::Tromvikel::ScriptBall) {
    STATE(SpawnPos)
    METHODS(PopOff)
}
DESCRIBE(DezoroRevo::Tromvikel::Spikes, DezoroRevo::Tromvikel::Level::TrelmLevelObject) {
    STATE(boxes)
    METHODS(DeActiveCollider)
}
DESCRIBE(DezoroRevo::Tromvikel::BallMgr, trelm::TrelmMonoSingleton) {
    STATE(AddBalls, isInited, parent, currentMagnification)
    METHODS(AddBall, Init, GetReduceBall, ReturnReduceBall)
    METHOD(AddBall, [](engine::Ref<Self> self, engine::Ref<engine::Transform> parent) { self->AddBall(parent); })
}
DESCRIBE(DezoroRevo::Tromvikel::PlayerBall, DezoroRevo::Tromvikel::ScriptBall) {
    FIELDS(Curve, jumpIndexes, jumpDuration, jumpPower)
    STATE(InputMgr, isForwad, winMoving, isEnding, isJumping, isInJump, targetPos, currentEnd, endGo, currentJumpIndex)
    METHODS(EndWinMove, StartWinMoving, EndJumpOnce)
}

namespace DezoroRevo::Tromvikel {

// ---- every ball ------------------------------------------------------------------------------------------------------------------

void ScriptBall::Awake() { rig = GetComponent<RigidBody>(); }

void ScriptBall::Init() {
    // UpdateDisplay sets isIniting at the end of the first run, so a second call changes nothing
    // here.
    if (isIniting) return;
    isAdding = false;
    ballConfig->InitRefer(tromvikel);
    CreateBall(object->tag == "Player" ? "Player" : Format("{}{}", currentNum, name()), 1);
    meshRenderer = GetComponentInChildren<MeshRenderer>();
    deafaultMaterial = meshRenderer->sharedMaterial();
    _collider = GetComponent<SphereCollider>();
    numText = GetComponentInChildren<Text>();
    transform->SetPlace(transform->position() + Vector3::up * 3, Quaternion::identity);
    defaultMass = rig->mass();
    UpdateDisplay();
}

Ref<SceneObject> ScriptBall::CreateBall(const std::string& newName, float size) {
    name(newName);
    rig = GetComponent<RigidBody>();
    rig->isKinematic(false);
    transform->localScale(Vector3::one * (3 * size));
    const auto label = AddText(size, Format("{}", 1 << currentNum));
    label->transform->SetParent(transform);
    label->transform->SetPlace(defaultTextPos, Quaternion::Euler({90, 0, 0}));
    label->SetActive(false);  // the number that is seen is on the ball
    transform->rotation(Quaternion::identity);
    return object;
}

Ref<SceneObject> ScriptBall::AddText(float size, const std::string& text) {
    const auto label = CreateObject("Canvas");
    label->AddComponent<Canvas>()->renderMode(RenderMode::World);
    label->transform->localScale(Vector3::one * (0.1f * size));
    const auto line = CreateObject("text", label->transform);
    const auto shown = line->AddComponent<Text>();
    line->transform->localScale(Vector3::one * 0.1f);
    As<RectTransform>(line->transform)->sizeDelta(Vector2::one * (1000 * size));
    shown->text(text);
    shown->fontSize(140);
    shown->fontStyle(FontStyle::Bold);
    shown->lineSpacing(0.5f);
    shown->alignment(TextAnchor::MiddleCenter);
    shown->color(Color::white);
    line->AddComponent<Shadow>()->effectColor(Color::black);
    return label;
}

void ScriptBall::CheckCanvasPos() {
    if (const auto canvas = numText ? numText->transform->parent() : nullptr) canvas->localPosition(defaultTextPos);
}

void ScriptBall::CollisionCheck() {
    if (!isChecked && _collider) _collider->enabled(false);
}

void ScriptBall::UpdateDisplay() {
    const auto look = Ballconfig();
    // The first call alone takes defalutSize, which SizeNow builds on; taken again later, it would
    // include the step's addition twice. Later calls change materials and leave the scale to the
    // pulse.
    if (!std::exchange(isIniting, true)) {
        defalutSize = transform->localScale();
        transform->localScale(SizeNow());
    }
    // Steps count from 1, the lists from 0. Step 11 takes maxMaterial, so ballMaterials needs ten
    // entries, while numMaterials and AddSizeList need eleven.
    meshRenderer->sharedMaterial(currentNum == 11 ? maxMaterial : look->ballMaterials[currentNum - 1]);
    numRenderer->sharedMaterial(look->numMaterials[currentNum - 1]);
    isAdding = false;
}

void ScriptBall::UpdateState(bool isAdd) {
    isAdding = true;
    CurrentNum(currentNum + (isAdd ? 1 : -1));
    // Without these two lines InitZoomSequence could return at once, and the ball would keep the
    // size of its former step.
    zoomSq.Kill();
    isZooming = false;
    _collider->isTrigger(false);
    // Needs the new currentNum. With a start size of 3 and an addition of 0.5, afterScale is 3.5;
    // the pulse then peaks at 7.7 on a gain or dips to 2.625 on a loss.
    afterScale = SizeNow();
    zoomScale = afterScale * (isAdd ? 2.2f : 0.75f);
    const Vector3 place = transform->position();
    if (isAdd) TrelmGame::GetMgr<TromvikVfxMgr>()->PlayVfxForAWhile("hecheng", 0.25f, place, {}, true, transform);
    else if (const auto popped = TrelmGame::GetMgr<BallMgr>()->GetReduceBall(transform->parent())) {
        const auto ball = popped->GetComponent<ReduceBall>();
        // Number and place go in before Init, which reads both. currentNum is already lowered, so
        // a 16 that loses a step becomes an 8 and pops out another 8.
        ball->CurrentNum(currentNum);
        ball->SpawnPos = place;
        ball->Init();
    }
    InitZoomSequence();
    UpdateDisplay();
}

// Heavy meanwhile, so that nothing shoves it aside.
void ScriptBall::InitZoomSequence() {
    if (std::exchange(isZooming, true)) return;
    // Both masses come from defaultMass, not from the present mass, so a pulse that is cut short
    // and started anew can't multiply the weight twice.
    zoomSq = Tweens::Sequence()
                 .Append(Tweens::ScaleTo(transform, zoomScale, ZoomDuration))
                 .Append(Tweens::ScaleTo(transform, afterScale, ZoomDuration))
                 .SetTarget(this)
                 .OnStart([this] { rig->mass(defaultMass * 100); })
                 .OnComplete([this] {
                     rig->mass(defaultMass);
                     isZooming = false;
                 });
}

void ScriptBall::Sound(BallSfxType type) {
    // A sound that comes while isInSfxState is set goes on with the next clip; otherwise the
    // series starts again at clip 0.
    if (!isInSfxState) sfxCount = 0;
    StartRoutine(Sfx(type));
}

Routine ScriptBall::Sfx(BallSfxType type) {
    isInSfxState = true;
    TrelmGame::GetMgr<TromvikSfxMgr>()->PlayBallSfx(type, sfxCount);
    co_await Seconds(0.5f);
    isInSfxState = false;
}

void ScriptBall::FixedUpdate() {
    // Acceleration ignores mass, so the ball falls no faster while a pulse makes it a hundred
    // times heavier.
    if (rig) rig->AddForce(Physics::gravity() * gravity, ForceMode::Acceleration);
}

void ScriptBall::OnCollisionEnter(const Collision& collision) {
    if (!rig || collision.object->tag != "BLUE") return;
    if (collision.body) collision.body->AddForce(collision.contacts[0].normal * -20, ForceMode::Impulse);
    if (!canChange(true)) return;
    const auto other = collision.object->GetComponent<AddBall>();
    // A ball that already flies into a target must not count a second time.
    if (!other || other->destroing) return;
    if (other->currentNum != currentNum) return Sound(BallSfxType::Hit);
    Sound(BallSfxType::Add);
    collision.object->Send("DestroyBall", transform);
    UpdateState(true);
}

// ---- balls on the road -------------------------------------------------------------------------------------------------------------

void AddBall::Init() {
    // Has to come before the base Init, which builds label, size and material from currentNum. The
    // setter clamps: a preset of 9 raised by 4 makes 13 and ends as step 11.
    CurrentNum(perSetNum);
    ScriptBall::Init();
}

void AddBall::DestroyBall(Ref<Transform> by) {
    if (std::exchange(destroing, true)) return;
    _collider->isTrigger(true);
    target = by;
}

void AddBall::Update() {
    if (!destroing || !target) return;
    const float distance = Vector3::Distance(transform->position(), target->position());
    if (distance < 1.5f) return CompleteMoving();
    const float step = distance * Time::fixedStep() > 100 ? 6 : 1.2f;
    transform->position(Vector3::MoveTowards(transform->position(), target->position(), step));
}

void AddBall::CompleteMoving() {
    target = nullptr;
    Destroy(object);
}

void AddBall::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != "Finish") return;
    LogInfo("弹开");
    rig->isKinematic(false);
    rig->velocity(Vector3::zero);
    rig->AddForce({0, 50, -60});
}

void ReduceBall::Init() {
    // Read before the base Init, which sets isIniting. A reused ball skips the base setup, so its
    // size and materials for the new step are set here.
    const bool again = isIniting;
    ScriptBall::Init();
    if (again) {
        transform->localScale(SizeNow());
        UpdateDisplay();
    }
    // A trigger until PopOff changes it after half a second, so that it doesn't bump into the ball
    // that it comes out of.
    _collider->isTrigger(true);
    transform->position(SpawnPos);
    rig->velocity(Vector3::zero);
    StartRoutine(PopOff());
}

Routine ReduceBall::PopOff() {
    rig->AddForce({10, 15, -15}, ForceMode::Impulse);
    co_await Seconds(0.5f);
    _collider->isTrigger(false);
    co_await Seconds(0.5f);
    TrelmGame::ReturnObject(object);
}

void Spikes::DeActiveCollider() {
    // A filled list also marks the trap as used, and PlayerBall::OnTriggerEnter then ignores it.
    // It stays empty if there is no BoxCollider to find.
    if (boxes.empty()) boxes = GetComponentsInChildren<BoxCollider>();
    for (auto& box : boxes) box->isTrigger(true);
}

void BallMgr::AddBall(Ref<Transform> under, int magnification) {
    parent = under;
    currentMagnification = magnification;
    for (auto& ball : under->GetComponentsInChildren<Tromvikel::AddBall>(true)) {
        // Adds up, so a piece of road must be passed in once; a second call would raise its balls
        // again and list them twice.
        ball->perSetNum += magnification;
        AddBalls.Add(ball);
    }
}

void BallMgr::Init() {
    std::erase_if(AddBalls, [](auto& ball) { return !ball || ball->dying(); });  // of a level before
    for (auto& ball : AddBalls) ball->Init();
    isInited = true;
}

// ---- the player's ball -------------------------------------------------------------------------------------------------------------

void PlayerBall::Init() {
    isForwad = false;
    LogInfo("Playerinit" + name());
    InputMgr = TrelmGame::GetMgr<Tromvikel::InputMgr>();
    ScriptBall::Init();
    isForwad = true;
}

void PlayerBall::FixedUpdate() {
    ScriptBall::FixedUpdate();
    if (winMoving) DriveToPanels();
    else if (isForwad) Steer();
    else if (!isEnding && !isJumping) {
        // Pulls the ball toward the target's line: the side speed changes by the distance from it,
        // so at x = 2 with a target at 0, a side speed of 0 becomes -2.
        const Vector3 v = rig->velocity();
        rig->velocity({v.x - (transform->position().x - targetPos.x), v.y, speed});
    }
}

void PlayerBall::Steer() {
    constexpr float PlungeSpeed = 60;  // a second
    const float drag = std::abs(InputMgr->offset) < 0.01f ? 0 : InputMgr->offset;
    float rise = rig->velocity().y;
    const bool onRoad = bool(Physics::Raycast(transform->position(), Vector3::down, Infinity, 1 << 12));
    if (onRoad && !isInJump) {
        jumped_ = false;
        if (rise > 10) rise = -10;  // only a ramp may throw it up, not a pulse of its own size
    }
    if (!onRoad && !jumped_) rise -= PlungeSpeed * Time::fixedStep();  // beyond the edge it would roll on beside the road
    // The side speed is replaced, not added to, so it ends with the drag. An offset of 10, a force
    // of 5 and a step of 0.02 s give 1.
    rig->velocity({drag * controllerForce * Time::fixedStep(), rise, speed});
}

void PlayerBall::DriveToPanels() {
    const Vector3 place = transform->position();
    if (Vector3::Distance(place, targetPos) < 5) {
        targetPos = endGo->GetJumpDownPos(currentJumpIndex) + Vector3::up * 3;
        winMoving = false;
        return;
    }
    // With a fixed step of 0.02 s this is 0.04: the ball moves 1.6 ahead and 1.2 times the side
    // gap, so a gap of 5 becomes -1, then 0.2. At 1/30 s or more the gap would no longer shrink.
    const float step = 2 * Time::fixedStep();
    rig->MovePosition(place + Vector3((targetPos.x - place.x) * 30 * step, 0, 40 * step));
}

void PlayerBall::OnCollisionEnter(const Collision& collision) {
    if (isForwad) ScriptBall::OnCollisionEnter(collision);
}

void PlayerBall::OnTriggerEnter(Ref<Collider> other) {
    const std::string tag = other->object->tag;
    if (tag == "Finish") ReachFinish();
    else if (tag == "Dead" && object->active()) {
        StartRoutine(Vanish());
        TrelmGame::GetMgr<ProgressMgr>()->FailRun();
    } else if (tag == "Sphere") {
        const auto parent = other->transform->parent();
        if (auto body = parent ? parent->GetComponent<RigidBody>() : nullptr) body->constraints(Freeze::None);
    } else if (tag == "Edge") StartRoutine(RampJump());
    else if (tag == "Enemy" && !isZooming && canChange(false)) {
        const auto trap = other->GetComponent<Spikes>();
        if (trap && !trap->boxes.empty()) return;
        Sound(BallSfxType::Reduce);
        UpdateState(false);
        other->object->Send("DeActiveCollider");
    }
}

Routine PlayerBall::Vanish() {
    co_await Seconds(0.3f);
    Destroy(object);
}

Routine PlayerBall::RampJump() {
    // While isInJump is set, Steer neither cuts the rise nor clears jumped_; jumped_ then holds
    // off the plunge until there is road below.
    isInJump = jumped_ = true;
    LogInfo("加速");
    rig->velocity(Vector3::zero);
    // The mass cancels out in an impulse, so a pulse doesn't weaken the jump: a gravity of 0.1
    // gives a speed of 0.1 * 200 = 20.
    const float push = gravity * rig->mass() * 200;
    rig->AddForce({0, push, push}, ForceMode::Impulse);
    while (rig->velocity().y > 1) co_await NextStep();
    isInJump = false;
}

// ---- the finish --------------------------------------------------------------------------------------------------------------------

void PlayerBall::ReachFinish() {
    isForwad = false;
    rig->velocity(Vector3::zero);
    InputMgr->object->SetActive(false);
    endGo = TrelmGame::GetMgr<TromvikelLevelMgr>()->curLevel->FragmentGroup->EndGo;
    targetPos = endGo->starJumpPos();
    transform->LookAt(targetPos);
    speed = 80;
    TrelmGame::GetMgr<UI::CameraMgr>()->isWinning = true;
    winMoving = true;
}

void PlayerBall::EndWinMove(Vector3 endPos) {
    winMoving = false;
    transform->position(endPos);
    rig->velocity(Vector3::zero);
    isEnding = true;
    StartRoutine(Sink());
}

Routine PlayerBall::Sink() {
    co_await NextStep();
    // Kinematic, so that physics doesn't fight the tween, and a trigger, so that it can sink into
    // the panel. The tween takes 1 second, but WinRun comes about halfway.
    rig->isKinematic(true);
    _collider->isTrigger(true);
    Tweens::MoveTo(transform, transform->position() + Vector3::down * 5, 1);
    co_await Seconds(0.3f);
    TrelmGame::GetMgr<TromvikVfxMgr>()->PlayVfxForAWhile("guoguan", 0.5f, transform->position() + Vector3::up * 3, {});
    co_await Seconds(0.2f);
    TrelmGame::GetMgr<ProgressMgr>()->WinRun();
}

void PlayerBall::StartWinMoving(bool isFirst) {
    winMoving = isJumping = false;
    // Below step 11 the first call makes no leap and the ball glides on; step 11 leaps to panel 3.
    // The last leap lands by step: step 5 on panel 4.
    if (isFirst && currentNum < 11) return;
    const Vector3 landing = isFirst ? endGo->GetJumpDownPos(3) + Vector3::up * 2 : endGo->GetJumpDownPos(currentNum - 1) + Vector3::up * 5;
    const auto begin = [this, isFirst] {
        if (isFirst) speed = 30;
        currentJumpIndex = isFirst ? 4 : 11;
    };
    const auto land = [this, isFirst, landing] {
        isJumping = false;
        if (!isFirst) EndWinMove(landing);
    };
    jumpSq = Tweens::JumpTo(transform, landing, 20, 1, 1.5f).SetEase(Ease::Linear).OnStart(begin).OnComplete(land);
}

Routine PlayerBall::JumpOnce() {
    TromvikelEnter::Instance()->KillTweens();
    co_await Seconds(0.5f);
    currentEnd = endGo->GetJumpDownPos(currentJumpIndex);
    targetPos = currentEnd + Vector3::up * 3;
    jumpSq = Tweens::JumpTo(transform, targetPos, jumpPower, 1, 2).SetEase(Curve);
    // Changed after JumpTo has its power, so this counts from the next jump: from the default of 5
    // the jumps use 5, 4.6 and 4.2.
    speed -= 3;
    jumpDuration += 0.15f;
    jumpPower -= 0.4f;
    isJumping = true;
    co_await NextStep();
}

void PlayerBall::Update() {
    if (!isJumping || isEnding) return;
    // The jump counts as done once the ball is over the panel that it aims at, even if the tween
    // still runs. The index then moves on, so the next JumpOnce aims one further.
    const auto hit = Physics::Raycast(transform->position(), Vector3::down, Infinity, 1 << 13);
    const auto panel = hit ? hit.collider->GetComponentInChildren<EndGoObject>() : nullptr;
    if (!panel || panel->index != currentJumpIndex) return;
    isJumping = false;
    TromvikelEnter::Instance()->KillTweens();
    ++currentJumpIndex;
}

}
