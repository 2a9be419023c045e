#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "engine/animation/tween.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_a/gastrel/Cameras.h"
#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "minigames/games/app_shell_a/gastrel/RunDlg.h"
#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"

DESCRIBE(GastrelEnter::AnimName) { VALUES(walk01, jump01, jump02, jump03, stand, lose_00, jump_win) }
DESCRIBE(GastrelEnter::PlayerControl, engine::Component) {
    FIELDS(direction, moveSpeed, sensitivity, offsetTime, moveObj, rayPoint, dimianObj, dimianOnAvator, playerList, followY, axisX, trial)
    STATE(gameStart, gameOver, gameResult, gameReadyOver, dieBool, moveBoolIng, mouseBool, isUpMouse, moveDirection, showCount, combo)
    STATICS(instance)
    METHODS(Init, StartGame, CheckRay, FreshEndPoint, FreshStartPoint, ShowPlayerObj, InitDimian, OnResult, Revive, NoRevive, BackToMain)
}
DESCRIBE(GastrelEnter::PlayerTrigger, engine::Component) { FIELDS(playerControl) }

namespace GastrelEnter {

enum { Left, Right, Up, Down };
constexpr int CourseMask = -526085;  // all layers but 2, 8, 9, 10 and 19

// ---- reset -----------------------------------------------------------------------------------------------------------------------

void PlayerControl::Init() {
    gameStart = gameOver = gameResult = gameReadyOver = dieBool = moveBoolIng = mouseBool = false;
    isUpMouse = true;
    timer = 0;
    PlayAnim(AnimName::stand);
    StopRoutine(comboCore);
    StopRoutine(tele_);
    Tweens::KillTarget(moveObj);
    StartRoutine(OutTime());
    ShowPlayerObj();
    combo = showCount = 0;
    dimianItems.clear();
    dimianObj->localPosition({0, 0.1f, 0});
    if (axisX) axisX->localPosition({});
    if (auto side = CameraFollowX::Get()) side->isOpen = false;  // the run may have been given up within a zone
    copyOfGastrel.Clear();
    FreshHeight();
    curCubeCorner = nullptr;
    curCubeTeleport = nullptr;
    curCubeArrow = nullptr;
    curCubeDanger = nullptr;
}

Routine PlayerControl::OutTime() {
    co_await Seconds(0.01);
    ScenesInfo::instance->StartRoutine(ScenesInfo::instance->OutTime());
}

void PlayerControl::StandAt(Vector3 start) {
    moveObj->position(start);
    FreshStartPoint(start.x, start.z);
}

void PlayerControl::ShowPlayerObj() {
    const int worn = AppData::instance().nowPlayerId;
    shella::ShowOnly(playerList, worn);
    if (worn < playerList.count()) playerAnim = playerList[worn]->GetComponentInChildren<Animator>();
}

void PlayerControl::PlayAnim(AnimName name, bool nowPlay) {
    if (name == _curPlayerAnimName) return;
    _curPlayerAnimName = name;
    if (playerAnim) playerAnim->Play(EnumName(name), nowPlay ? 0 : -1, nowPlay ? 0 : NAN);
}

Routine PlayerControl::PlayAnim1(AnimName name, float delay) {
    co_await Seconds(delay);
    PlayAnim(name);
}

// ---- the finger ------------------------------------------------------------------------------------------------------------------

void PlayerControl::Update() {
    const Touch* touch = nullptr;
    for (auto& t : Input::touches()) {
        if (t.phase == TouchPhase::Began) {
            finger_ = gameStart && IsPointerOverUI(t.fingerId) ? -1 : t.fingerId;  // a button has it, but no window that closes
            mouseBool = false;
            isUpMouse = true;
        }
        if (t.fingerId == finger_) touch = &t;
    }
    if (!touch) return;
    // Also while the runner can't move: a finger that is lifted then has not had its slide for ever.
    if (touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Canceled) {
        mouseBool = false;
        isUpMouse = true;
    }
    if (!gameStart || dieBool || Busy() || mouseBool || touch->phase != TouchPhase::Moved) return;
    isUpMouse = false;
    timer += Time::frameTime();
    if (timer < offsetTime) return;
    timer = 0;
    Swipe(touch->delta);
}

void PlayerControl::Swipe(Vector2 moved) {
    const float across = std::abs(moved.x), along = std::abs(moved.y);
    if (across == along || std::max(across, along) <= sensitivity) return;
    if (across > along) moveDirection = moved.x < 0 ? Left : Right;
    else moveDirection = moved.y < 0 ? Down : Up;
    CheckRay();
}

// ---- the slide -------------------------------------------------------------------------------------------------------------------

// How far before a block's face the runner stops; onto the block when negative.
static std::optional<float> StopBefore(std::string_view tag) {
    if (tag == "Wall" || tag == "CubeCorner" || tag == "CubeDanger") return 0.5f;
    if (tag == "CubeArrow" || tag == "CubeStop") return -0.5f;
    if (tag == "CubeHoleVictory") return -0.01f;
    if (tag == "Reactive") return 1.25f;
    return {};
}

// What a slide that way would end at, if it leads anywhere.
RaycastHit PlayerControl::Ahead(int way) const {
    constexpr float Farthest = 300, TooNear = 1;
    const auto hit = Physics::Raycast(rayPoint->position(), direction[way], Farthest, CourseMask);
    if (!hit) return {};
    const std::string& tag = hit.object->tag;
    const bool leadsOn = tag == "CubeArrow" || tag == "CubeStop" || Vector3::Distance(moveObj->position(), hit.point) >= TooNear;
    return leadsOn ? hit : RaycastHit();
}

int PlayerControl::OpenWay() const {
    for (const int way : {Up, Left, Right})
        if (Ahead(way)) return way;
    return Down;
}

void PlayerControl::CheckRay() {
    UIManager::instance->HideMoveTips();
    const auto hit = Ahead(moveDirection);
    if (!hit) return;
    const Vector3 way = direction[moveDirection], from = moveObj->position();
    const std::string& tag = hit.object->tag;
    if (const auto stop = StopBefore(tag)) {
        const Vector3 end = hit.point - way * *stop;
        endPoint = moveDirection == Left || moveDirection == Right ? Vector3(end.x, 0, from.z) : Vector3(from.x, 0, end.z);
    }
    if (tag == "CubeCorner") curCubeCorner = hit.object->GetComponent<CubeCorner>();
    if (tag == "CubeArrow") curCubeArrow = hit.object->GetComponent<CubeArrow>();  // its touch may come when the slide has ended
    if (tag == "CubeDanger") {
        curCubeDanger = hit.object->GetComponent<CubeDanger>();
        curCubeDanger->revivePos = from;
    }
    if (tag == "Reactive") LogInfo(Format("反弹器 方向...{},({}, {}, {})", moveDirection, endPoint.x, endPoint.y, endPoint.z));
    moveBoolIng = mouseBool = true;
}

void PlayerControl::LateUpdate() {
    constexpr float Arrived = 0.1f;
    if (!gameStart || dieBool || !moveBoolIng) return;
    moveObj->position(Vector3::MoveTowards(moveObj->position(), endPoint, moveSpeed * Time::frameTime()));
    if (Vector3::Distance(moveObj->position(), endPoint) <= Arrived) EndSlide();
}

void PlayerControl::EndSlide() {
    StartRoutine(PlayAnim1(AnimName::jump03, 0.1f));
    if (auto corner = std::exchange(curCubeCorner, nullptr)) {
        moveDirection = corner->Turned(moveDirection);
        CheckRay();
    } else if (auto teleport = std::exchange(curCubeTeleport, nullptr)) {
        tele_ = StartRoutine(MoveTele(teleport->GetGlobalPos()));
    } else if (auto arrow = std::exchange(curCubeArrow, nullptr)) {
        moveDirection = arrow->dir;
        CheckRay();
    } else {
        moveBoolIng = false;
        if (isUpMouse) mouseBool = false;
        UIManager::instance->HideMoveTips();
        if (!curCubeDanger) return;
        LogInfo("游戏失败");
        curCubeDanger->Hit();
        OnResult(false);
    }
}

// Down through the floor, and up again elsewhere.
Routine PlayerControl::MoveTele(Vector3 target) {
    constexpr float HalfWay = 0.5f;
    dieBool = true;
    const float below = -TileHeight * float(showCount) - 0.9f;
    Tweens::LocalMoveY(moveObj, below, HalfWay);
    co_await Seconds(HalfWay);
    moveObj->position({target.x, below, target.z});
    Tweens::LocalMoveY(moveObj, 0, HalfWay);
    co_await Seconds(HalfWay);
    endPoint = moveObj->position();
    dieBool = gameOver;
}

// Ends the slide elsewhere. What stands beyond won't be reached, and must not act.
void PlayerControl::Redirect(Vector3 end) {
    FreshEndPoint(end);
    curCubeCorner = nullptr;
    curCubeArrow = nullptr;
    curCubeDanger = nullptr;
}

void PlayerTrigger::OnTriggerEnter(Ref<Collider> other) {
    auto& player = *playerControl;
    const auto object = other->object;
    const std::string& tag = object->tag;
    if (tag == "Puck") {
        if (auto tile = object->GetComponent<DimianItem>()) tile->StartRoutine(tile->CreateItem());
    } else if (tag == "CubeHole") {
        auto hole = object->GetComponent<CubeHoleNEW>();
        if (!hole || hole->isHave) player.FreshStartPoint(object->transform->position().x, object->transform->position().z);
        else hole->isHave = player.ReduceDimian(object->transform);
    } else if (tag == "TriggerStraightLine") {
        player.gameReadyOver = true;
        PlaySound(SoundId::yeah);
        RunDlg::instance->PlayAdmire(RunDlg::AdmireType::Yeah);
        EndExit::instance->ShowBoxFx();
    } else if (tag == "CubeHoleVictory") player.OnLastReduceDimian();
    else if (tag == "CubeCorner") player.curCubeCorner = object->GetComponent<CubeCorner>();
    else if (tag == "Teleport") {
        if (player.dieBool) return;
        player.curCubeTeleport = object->GetComponent<CubeTeleport>();
        player.Redirect(object->transform->position());
        player.moveBoolIng = true;  // also when the slide has just ended here
    } else if (tag == "Wall") {
        if (auto wall = object->GetComponent<CubeWall>()) wall->Play();
    }
}

// ---- the stack -------------------------------------------------------------------------------------------------------------------

// With the stack the character rises, and the camera comes up and nearer.
void PlayerControl::FreshHeight() {
    const float height = TileHeight * float(showCount);
    dimianOnAvator->localPosition({0, height, 0});
    followY->follow_offset.y = height;
    followY->follow_offset.z = 4.15f - height;
}

void PlayerControl::PutOnStack(Ref<DimianItem> tile) {
    auto& run = *RunDlg::instance;
    if (run.object->active()) run.StartRoutine(run.AddScore());
    tile->isGetInAvator = true;
    tile->transform->SetParent(dimianObj);
    tile->transform->localPosition({0, TileHeight * float(showCount++), 0});
    dimianItems.Add(tile);
    FreshHeight();
}

void PlayerControl::AddDimian(Ref<DimianItem> tile) {
    constexpr int LongestCombo = 17;
    PlayAnim(AnimName::jump01);
    PutOnStack(tile);
    combo = std::min(combo + 1, LongestCombo);
    PlaySound(SoundId(int(SoundId::combo1) + combo - 1));
    StopRoutine(comboCore);
    comboCore = StartRoutine(EndCombo());
}

Routine PlayerControl::EndCombo() {
    constexpr int Great = 5, Yeah = 8;
    co_await Seconds(0.5);
    if (gameOver) co_return;
    const int reached = std::exchange(combo, 0);
    if (reached != Great && reached < Yeah) co_return;
    PlaySound(reached == Great ? SoundId::great : SoundId::yeah);
    RunDlg::instance->PlayAdmire(reached == Great ? RunDlg::AdmireType::Greate : RunDlg::AdmireType::Yeah);
}

void PlayerControl::InitDimian(int dimianCount) {
    if (dimianCount == 0) return;
    PlayAnim(AnimName::jump01);
    for (; dimianCount > 0; --dimianCount) PutOnStack(DimianPool::instance->CreateItem(0, dimianObj, {}));
    StartRoutine(PlayAnim1(AnimName::jump03, 0.2f));
}

bool PlayerControl::ReduceDimian(Ref<Transform> hole) {
    if (showCount == 0) {
        if (gameReadyOver) {
            Redirect(hole->position());
            EndExit::instance->StartRoutine(EndExit::instance->OnEndLittle());
        } else Redirect(startPoint);
        return false;
    }
    const auto tile = dimianItems.Take(--showCount);
    tile->isInBridge = true;
    tile->transform->SetParent(hole->parent());
    tile->transform->localPosition({hole->localPosition().x, -TileHeight, hole->localPosition().z});
    FreshHeight();
    if (gameReadyOver) dimianObj->localPosition({});
    FreshStartPoint(tile->transform->position().x, tile->transform->position().z);
    return true;
}

// With enough tiles they stay as a column, and the runner steps onto the platform.
void PlayerControl::OnLastReduceDimian() {
    auto& end = *EndExit::instance;
    const int height = ScenesInfo::instance->stageHeight;
    if (showCount < height) {
        end.StartRoutine(end.OnEndLittle());
        return;
    }
    GastrelEnter::Instance()->WinIsSure();
    const Vector3 at = moveObj->position();
    while (showCount > 0) {
        const auto tile = dimianItems.Take(--showCount);
        tile->transform->SetParent(transform);
        tile->transform->position({at.x, TileHeight * float(showCount), at.z});
    }
    dimianOnAvator->localPosition({0, float(height) * TileHeight, 0});
    endPoint = {at.x, 0, at.z + 1};
    moveBoolIng = true;
    StartRoutine(PlayAnim1(AnimName::jump_win, 0.51f));
    end.StartRoutine(end.OnEnd());
    LogInfo("OnLastReduceDimian");
}

// ---- the end ---------------------------------------------------------------------------------------------------------------------

void PlayerControl::OnResult(bool isSuccess) {
    if (gameOver) return;
    LogInfo("该局结束了");
    gameOver = dieBool = true;
    gameResult = isSuccess;
    if (isSuccess) {
        GastrelEnter::Instance()->WinIsSure();
        PlaySound(SoundId::win);
        StartRoutine(ActExit([] {
            if (GastrelEnter::Instance()->finished()) return;  // the host has failed it meanwhile
            UIManager::instance->HideDlg<RunDlg>();
            GastrelEnter::Instance()->Finish();
        }));
    } else {
        PlaySound(SoundId::lose);
        StartRoutine(PlayAnim1(AnimName::lose_00, 0.2f));
        UIManager::instance->HideDlg<RunDlg>();
        GastrelEnter::Instance()->Fail();
    }
}

Routine PlayerControl::ActExit(Callback<void()> fn) {
    co_await Seconds(1.8);
    fn();
}

void PlayerControl::ClearCourse() {
    GastrelEnter::Instance()->BeginRun();
    Init();
    EndExit::instance->Reset();
    DimianPool::instance->RestoreAll();
    LineStraightPool::instance->RestoreAll();
    if (ObstaclesPool::instance) ObstaclesPool::instance->RestoreAll();
    UIManager::instance->firstBool = false;
}

void PlayerControl::Revive() {
    gameOver = dieBool = false;
    if (!curCubeDanger) return;
    FreshEndPoint(std::exchange(curCubeDanger, nullptr)->GetRevivePos());
    moveBoolIng = true;
}

void PlayerControl::NoRevive() {
    const Ref<PlayerControl> self(this);
    PlaySound(SoundId::lose);
    UIManager::instance->HideDlg<RunDlg>();
    App::instance->OnClose();
    if (self) ClearCourse();  // nobody has closed the game
}

void PlayerControl::BackToMain() {
    auto& ui = *UIManager::instance;
    ui.HideDlg<PauseDlg>();
    ui.HideDlg<RunDlg>();
    ui.HideMoveTips();
    ui.ShowLayer<MainLayer>();
    if (trial) trial->SetActive(false);
    ClearCourse();
}

}
