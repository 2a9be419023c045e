/*
 * Makes and recycles the balls, and turns the maze under the player's finger or mouse. BallFac
 * draws balls from a pool, hangs them under the maze so that they turn with it, and keeps ballList
 * for the bucket and the doors to judge the level by. It needs the maze's instance before the
 * first ball is born. The maze adds up the angles of the drag around its middle on the screen, and
 * a ball that leaves the maze's space is moved up to the maze's parent.
 */
#include "minigames/games/block_and_path/vunuvrisk/Maze.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(VuNuvrisk::BallTrigger, kits::DoorBall) {
    FIELDS(sphereCollider)
    METHODS(SetMaterial)
}
DESCRIBE(VuNuvrisk::BallFac, Component) {
    FIELDS(scaleList, materialList, ballPrefab, pm)
    STATE(ballList, totalBallNum)
    VIEWS(Instance)
    METHODS(Warm, BeginBornBall, FunctionDoorBornBall, ReleaseBall, HideBall, ClearAllBall)
}
DESCRIBE(VuNuvrisk::BallSpawner, Component) {}
DESCRIBE(VuNuvrisk::MazeRotateCtrl, Component) {
    FIELDS(m_localEluer)
    VIEWS(Instance)
}
DESCRIBE(VuNuvrisk::OutMazeTrigger, Component) {}

namespace VuNuvrisk {

// ---- balls ---------------------------------------------------------------------------------------------------------------------

constexpr int PoolSize = 10, MostAtOnce = 1000;
constexpr float Spread = 0.25f;  // new balls lie up to so far apart from their middle

static float Scatter() { return Random::Range(-Spread, Spread); }

// Goes by the object's name, which Born gives to every ball, and looks for the component only
// after that.
Ref<BallTrigger> BallOf(Ref<Collider> other) {
    return other->object->name() == BallTrigger::Name ? other->GetComponent<BallTrigger>() : nullptr;
}

void BallFac::Warm() { pm->WarmPool(ballPrefab, PoolSize); }

// A pooled object may come from an earlier life, so parent, size, look and passed doors are all
// set afresh.
Ref<BallTrigger> BallFac::Born(Vector3 position) {
    const float z = Random::Range(0.f, 360.f), y = Random::Range(0.f, 360.f), x = Random::Range(0.f, 360.f);
    auto object = pm->SpawnObject(ballPrefab, position, Quaternion::Euler(x, y, z));
    object->name(BallTrigger::Name);
    object->transform->SetParent(MazeRotateCtrl::Instance()->transform);
    object->transform->localScale(Vector3::one * scaleList[Random::Range(0, scaleList.count())]);
    auto ball = object->GetComponent<BallTrigger>();
    // Old marks would make doors ignore the new ball. FunctionDoorBornBall adds the parent's marks
    // only after this.
    ball->doorList.clear();
    ball->SetMaterial(materialList[Random::Range(0, materialList.count())]);
    ballList.Add(ball);
    return ball;
}

void BallFac::BeginBornBall(Ref<Transform> tran, int cnt) {
    for (int i = 0; i < Bounded(cnt, MostAtOnce); ++i) {
        const float up = Scatter(), aside = Scatter();
        auto ball = Born(tran->position() + Vector3(aside, up, 0));
        // The starting balls are scattered in x and y only and are held at their depth.
        ball->GetComponent<RigidBody>()->constraints(Freeze::PositionZ);
    }
    // One event for the whole batch, sent once all are in ballList, because the bucket compares
    // its own list with that one on hearing it.
    Count(cnt);
}

// The copies inherit the doors of the ball that set them off, so a door it has already passed
// doesn't act on them.
void BallFac::FunctionDoorBornBall(Vector3 pos, int cnt, Ref<BallTrigger> functionBall) {
    for (int i = 0; i < Bounded(cnt, MostAtOnce); ++i) Born(pos + Vector3(0, 0, Scatter()))->AddParentDoor(functionBall->doorList);
    Count(cnt);
}

void BallFac::ReleaseBall(Ref<BallTrigger> ball) {
    if (!ballList.Contains(ball)) return;  // two doors may meet it in one step
    // Has to come before Count, whose event makes the bucket check whether the balls still alive
    // all lie in it.
    HideBall(ball);
    Count(-1);
}

void BallFac::HideBall(Ref<BallTrigger> ball) {
    ballList.Remove(ball);
    pm->ReleaseObject(ball->object);
}

// HideBall shortens the list at each turn, which ends the loop. No event is sent, so the screen
// keeps its old number until the next Count.
void BallFac::ClearAllBall() {
    while (!ballList.empty()) HideBall(ballList.Last());
    totalBallNum = 0;
}

void BallFac::Count(int more) {
    totalBallNum += more;
    MainCtxEvtManager::PubEvt(MainEventDefine::UPDATE_BALL_NUM);
}

// ---- the maze ------------------------------------------------------------------------------------------------------------------

constexpr float WinEffectScale = 1.5f, WinEffectTime = 1.5f;

void MazeRotateCtrl::Start() {
    // Taken once, so the turning is right only while camera and maze keep their places.
    m_modelPos = GameMgr::Instance()->levelCamera->WorldToScreenPoint(transform->position());
    transform->localEulerAngles(m_localEluer);
    MainCtxEvtManager::AddEvtListener(MainEventDefine::GAME_RESUT_EVENT,
                                      MainCtxEvtManager::ObjHandler(this, &MazeRotateCtrl::SuccessCallback));
}

void MazeRotateCtrl::OnDestroy() {
    MainCtxEvtManager::RemoveEvtListener(MainEventDefine::GAME_RESUT_EVENT,
                                         MainCtxEvtManager::ObjHandler(this, &MazeRotateCtrl::SuccessCallback));
    // This override hides the singleton's own OnDestroy, so it has to be called by hand.
    SingletonMonoBehavior::OnDestroy();
}

void MazeRotateCtrl::Update() {
    if (Input::touchCount() > 0) FollowTouches();
    else FollowMouse();
}

// Each finger that moved turns the maze by its own angle, so two fingers going round together add
// up.
void MazeRotateCtrl::FollowTouches() {
    for (int i = 0; i < Input::touchCount(); ++i) {
        auto touch = Input::GetTouch(i);
        const Vector3 place(touch.position.x, touch.position.y, 0);
        if (touch.phase == TouchPhase::Began) m_preMousePosDic[touch.fingerId] = place;
        if (touch.phase != TouchPhase::Moved) continue;
        auto before = m_preMousePosDic.find(touch.fingerId);
        if (before == m_preMousePosDic.end()) return;  // it has been down since before the maze
        // Stores the new place while handing over the old one, so every step is measured from the
        // last and not from where the finger came down.
        Turn(std::exchange(before->second, place), place);
    }
}

void MazeRotateCtrl::FollowMouse() {
    const Vector3 place = Input::pointerPosition();
    if (Input::ButtonDown()) {
        m_isSelect = true;
        m_preMousePos = place;
    }
    // Needs a press seen by this maze, so a button held since before it doesn't turn it. In the
    // frame of the press both places are equal and Turn does nothing.
    if (Input::ButtonHeld() && m_isSelect) Turn(std::exchange(m_preMousePos, place), place);
    if (Input::ButtonUp()) m_isSelect = false;
}

void MazeRotateCtrl::Turn(Vector3 from, Vector3 to) {
    const Vector3 a = from - m_modelPos, b = to - m_modelPos;
    // The angle has no sign; the z of the rotation from a to b gives the direction. With the
    // middle at (100, 100), depth 10, a move from (200, 100) to (100, 200) gives a = (100, 0, -10)
    // and b = (0, 100, -10): about 89.4 degrees, counted as positive.
    const float angle = Vector3::Angle(a, b);
    if (angle == 0) return;
    m_localEluer.z += Quaternion::FromToRotation(a, b).z > 0 ? angle : -angle;
    transform->localEulerAngles(m_localEluer);
}

void MazeRotateCtrl::SuccessCallback(Value data) {
    // Only a win concerns the maze; the bucket answers a loss.
    if (data.number() != 1) return;
    VuNuvriskEnter::Instance()->LoadPrefab("win", [self = Ref(this)](Ref<Template> effect) {
        // The maze may be gone by the time the prefab has loaded.
        if (!self) return;
        auto fx = Instantiate(effect, self->transform->parent());  // doesn't turn with the maze
        fx->transform->localPosition(Vector3::zero);
        fx->transform->localScale(Vector3::one * WinEffectScale);
        auto hide = [fx] { fx->SetActive(false); };
        Tweens::DelayedCall(WinEffectTime, hide, true).SetTarget(fx);
        SoundMgr::Instance()->PlayAudio(WonSound);
    });
}

void OutMazeTrigger::OnTriggerExit(Ref<Collider> other) {
    auto maze = MazeRotateCtrl::Instance();
    // The look at the parent leaves alone balls that have already been moved out. Nothing here
    // brings one back on re-entry; only Born hangs it under the maze again.
    if (BallOf(other) && other->transform->parent() == maze->transform) other->transform->SetParent(maze->transform->parent());
}

}
