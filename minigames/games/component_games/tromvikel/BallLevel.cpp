/*
 * Builds a road from a table row and sets a ball rolling on it. TromvikelLevelMgr copies a
 * sleeping level; BallLevel::Init adds the row's pieces, and TromvikFragmentGroup lays them end to
 * end before the level wakes. GenPlayerBall then creates the ball and sets up the camera, and
 * StartRun gives the ball its speed, so the calls must come in that order. At the finish, triggers
 * compare the ball's number with their own and stop the one that matches.
 */
#include "minigames/games/component_games/tromvikel/BallLevel.h"
#include "engine/animation/spline.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/component_games/tromvikel/Balls.h"
#include "minigames/games/component_games/tromvikel/ProgressMgr.h"
#include "minigames/games/component_games/tromvikel/Screen.h"

DESCRIBE(DezoroRevo::Tromvikel::TromvikelCofig, engine::DataAsset) {
    FIELDS(addSfx, reduceSfx, destroySfx, numMaterials, ballMaterials, AmbientColors, Colors, AddSizeList, rampTextures)
}
DESCRIBE(DezoroRevo::Tromvikel::TromvikLevelFragment, DezoroRevo::Tromvikel::Level::TrelmLevelObject) {
    FIELDS(startPos, EndPos, ballParent, magnification)
    VIEWS(length)
    METHODS(SetRoadPos)
}
DESCRIBE(DezoroRevo::Tromvikel::EndFragmentLevelObject, DezoroRevo::Tromvikel::TromvikLevelFragment) {
    FIELDS(panleList, config)
    VIEWS(starJumpPos)
    METHODS(GetJumpDownPos, GetPanleToColor)
}
DESCRIBE(DezoroRevo::Tromvikel::EndGoObject, engine::Component) {
    FIELDS(index)
    STATE(_collider, isJump)
}
DESCRIBE(DezoroRevo::Tromvikel::TromvikFragmentGroup, DezoroRevo::Tromvikel::Level::TrelmLevelGroup) {
    FIELDS(startPos, startGo, EndGo)
    METHODS(Combination)
}
DESCRIBE(DezoroRevo::Tromvikel::BallLevel_Cam, engine::Component) { FIELDS(cam) }
DESCRIBE(DezoroRevo::Tromvikel::BallLevel, DezoroRevo::Tromvikel::Level::TrelmLevel) {
    FIELDS(levelIndex, mapJson, trelmLevel, startPos, set_Cam, PlayerPrefab, isRunning, FragmentGroup, Fragments)
    STATE(currentFragments, currentPlayerBall)
    METHODS(Init, GenPlayerBall, StartRun, OnToData)
}
DESCRIBE(DezoroRevo::Tromvikel::TromvikelLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(curLevelPrefab)
    STATE(curLevel, currentLevelIndex)
    METHODS(LoadLevel, GenLevel, StartGame, StartRun)
}
DESCRIBE(DezoroRevo::Tromvikel::BaseRoadLevelObject, DezoroRevo::Tromvikel::Level::TrelmLevelObject) {
    FIELDS(startPos, EndPos)
    VIEWS(length)
    METHODS(SetRoadPos)
}
DESCRIBE(DezoroRevo::Tromvikel::TromvikelRoadLevelGroup, DezoroRevo::Tromvikel::Level::TrelmLevelGroup) { FIELDS(startPos) }
DESCRIBE(DezoroRevo::Tromvikel::BalanceRoadLevelObject, DezoroRevo::Tromvikel::BaseRoadLevelObject) {
    FIELDS(xOffset, cylindeies, defaultPos)
}
DESCRIBE(DezoroRevo::Tromvikel::TrapRoadLevelObject, DezoroRevo::Tromvikel::BaseRoadLevelObject) {
    FIELDS(lengthCubes, widthCubes, defaultSize, size)
}
DESCRIBE(DezoroRevo::Tromvikel::SplineRoadLevelObject, DezoroRevo::Tromvikel::BaseRoadLevelObject) {
    FIELDS(computer, firstPos, lastPos, isGen)
}

namespace DezoroRevo::Tromvikel {

constexpr float RunSpeed = 16.5f;

// ---- the pieces ------------------------------------------------------------------------------------------------------------------

void TromvikLevelFragment::SetRoadPos(Vector3 point) {
    // Moves the whole piece by the gap between its start mark and the point: a piece at z 10 with
    // its mark at 8, sent to 20, ends up at 22.
    transform->position(transform->position() + point - startPos->position());
    // The balls are handed over on each call, so a piece should be placed once, with magnification
    // already set.
    if (ballParent) TrelmGame::GetMgr<BallMgr>()->AddBall(ballParent, magnification);
}

// The finish lies 1.4 above the end of the road before it.
void EndFragmentLevelObject::SetRoadPos(Vector3 point) {
    GetPanleToColor();
    TromvikLevelFragment::SetRoadPos(point + Vector3::up * 1.4f);
}

Vector3 EndFragmentLevelObject::GetJumpDownPos(int index) const {
    // An index past the last panel falls back to the eleventh, so the list needs at least eleven
    // entries whenever that can happen.
    return panleList[index < panleList.count() ? index : 10]->transform->position();
}

void EndFragmentLevelObject::GetPanleToColor() {
    for (int k = 0; k < panleList.count(); ++k) {
        // Panels from the eleventh on keep their own material and get just a number, so
        // ballMaterials needs ten entries while numMaterials needs one per panel.
        if (k < 10) panleList[k]->GetComponentInChildren<MeshRenderer>(true)->sharedMaterial(config->ballMaterials[k]);
        panleList[k]->transform->Find("Num")->GetComponent<MeshRenderer>()->sharedMaterial(config->numMaterials[k]);
    }
}

void EndGoObject::Awake() {
    _collider = GetComponent<SphereCollider>();
    if (_collider) _collider->isTrigger(true);
}

void EndGoObject::OnTriggerEnter(Ref<Collider> other) {
    if (isJump || other->object->tag != "Player") return;
    const auto ball = other->GetComponent<PlayerBall>();
    // index counts from 0 and the ball's number from 1: the trigger with index 0 stops a ball
    // whose number is 1. Others pass without using the trigger up.
    if (!ball || ball->CurrentNum() != index + 1) return;
    other->object->Send("EndWinMove", transform->position() + Vector3::up * 3);
    isJump = true;
}

void TromvikFragmentGroup::Combination() {
    // startGo and EndGo are put in by hand, since the search may find them anywhere among the
    // children; skipping them there keeps them from being placed twice.
    List<Ref<TromvikLevelFragment>> road{startGo};
    for (auto& fragment : GetComponentsInChildren<TromvikLevelFragment>(true))  // the level is still asleep
        if (fragment != startGo && fragment != EndGo) road.Add(fragment);
    road.Add(EndGo);
    Vector3 point = startPos->position();
    for (auto& fragment : road) {
        fragment->SetRoadPos(point);
        // A piece without an end mark takes no length, and the next one starts at the same point.
        if (fragment->EndPos) point = fragment->EndPos->position();
    }
}

// Offsets are added to the stored defaults, not to the current positions, so repeated calls don't
// add up. The shorter list sets how many posts move.
void BalanceRoadLevelObject::SetRoadPos(Vector3, bool) {
    for (int i = 0; i < std::min(cylindeies.count(), defaultPos.count()); ++i)
        cylindeies[i]->localPosition(defaultPos[i] + Vector3(xOffset, 0, 0));
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void BallLevel::Init(int index) {
    LogInfo(Format("关卡序号{}", index));
    const auto& table = TrelmGame::GetMgr<ConfigMgr>()->TromvikRoadLevelConfigs;
    // Levels count from 1, so level 1 is row 0.
    if (index < 1 || index > table.count()) throw Error(Format("not such level : {}", index));
    const auto& row = table[index - 1];
    for (int k = 0; k < row.roadList.count(); ++k) {
        const int id = row.roadList[k];
        LogInfo(Format("片段{}", id));
        const auto known = Fragments.find(id);
        if (known == Fragments.end()) throw Error(Format("level {} names the part {}, which is missing", index, id));
        const auto fragment = Instantiate(known->second, FragmentGroup->transform);
        currentFragments.Add(fragment);
        // ballMagnificationList runs parallel to roadList. The value must be set before
        // Combination, which passes it on with the balls.
        fragment->magnification = row.ballMagnificationList[k];
    }
    FragmentGroup->Combination();
    const auto ui = TrelmGame::GetMgr<UIMgr>();
    // The guide depends on the game's own levelIndex, not on the index passed in.
    TrelmGame::Instance()->levelIndex == 1 ? ui->ShowGuide() : ui->HideGuide();
}

void BallLevel::GenPlayerBall() {
    const auto hub = TrelmGame::Instance();
    TrelmGame::GetMgr<BallMgr>()->Init();
    currentPlayerBall = Instantiate(PlayerPrefab, transform)->GetComponent<PlayerBall>();
    const auto ball = currentPlayerBall->transform;
    // The ball waits at the origin while the camera's distance is measured below. Taking
    // dis_Player after the later move would shift it by (0, 5, start.z).
    ball->position(Vector3::zero);

    const auto cameras = TrelmGame::GetMgr<UI::CameraMgr>();
    const Vector3 start = set_Cam->transform->position();
    cameras->target = ball;
    cameras->camMain->transform->position(start);
    if (auto tilt = cameras->camMain->GetComponent<TweenAnimation>()) tilt->Restart();  // it begins right above the ball
    hub->mainCam(cameras->camMain);
    cameras->dis_Player = ball->position() - cameras->transform->position();
    cameras->isRunning = true;

    currentPlayerBall->Init();
    ball->position({0, 5, start.z});
    if (auto sheet = TrelmGame::GetMgr<InputMgr>()->_Canvas) sheet->worldCamera(cameras->camMain);
    // Comes after the ball's Init, so this zero is what stands until StartRun replaces it.
    if (hub->levelIndex == 1) currentPlayerBall->speed = 0;  // until the first touch
}

// Does nothing before GenPlayerBall has made a ball.
void BallLevel::StartRun() {
    if (currentPlayerBall) currentPlayerBall->speed = RunSpeed;
}

void TromvikelLevelMgr::Build(int index, Ref<Transform> parent) {
    if (!curLevelPrefab) throw Error(Format("not such level : {}", index));
    // This switches off the prefab itself, so the copy is born asleep and its objects wake with
    // the road already laid.
    curLevelPrefab->object->SetActive(false);  // so that the copy is complete before it wakes
    curLevel = Instantiate(curLevelPrefab, parent);
    // Uses the number stored by LoadLevel; the index parameter appears only in the error text.
    // GenLevel therefore rebuilds the loaded level whatever number it gets.
    curLevel->Init(currentLevelIndex);
    curLevel->object->SetActive(true);
}

void TromvikelLevelMgr::LoadLevel(int index) {
    currentLevelIndex = index;
    Build(index, nullptr);
}

void TromvikelLevelMgr::GenLevel(int index) {
    if (curLevel) {
        curLevel->object->SetActive(false);  // its ball may be about to win
        TrelmGame::DestroyTrelm(curLevel->object);
    }
    Build(index, transform->parent());
    // The rebuilt level brings its own camera mark, so the reference to the old one is replaced.
    TrelmGame::GetMgr<UI::CameraMgr>()->startCam = curLevel->set_Cam->cam;
}

void TromvikelLevelMgr::OnDestroy() {
    TrelmMonoSingleton::OnDestroy();
    // The level isn't a child of this manager: LoadLevel gives it no parent and GenLevel makes it
    // a sibling. It would outlive the manager otherwise.
    if (curLevel) Destroy(curLevel->object);
}

}
