/*
 * Runs a round on the tower from loading to its result, and gives the pieces what they share. The
 * entry loads root, figure and tower in turn, then Init builds the scene, finds both walls, aims
 * the camera and sends the Init event. During play the root finds twins, lowers the tower over a
 * gap and spawns debris and effects. gameFlag guards the end: failure and success both check it,
 * and ending clears it before the entry's named action runs. Physics, light and time settings are
 * global, so they are put back when the root is destroyed.
 */
#include "minigames/games/climb_roll_run/fesmar/FesmarEnter.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "minigames/games/climb_roll_run/fesmar/Hazards.h"

using namespace engine;

DESCRIBE(Fesmar::EventEnum) { VALUES(None, FootTrigger, BodyTrigger, SliderTrigger, Init) }
DESCRIBE(Fesmar::SoundType) { VALUES(Ball, Boost, Fail, Ice, Iron, Success, Rope, Thorn, Wall, Wood, ParalelEnter, Paralel, ParalelExit) }
DESCRIBE(Fesmar::TipType) { VALUES(LevelTitle, StartTip) }
DESCRIBE(Fesmar::GameData) { FIELDS(gold, score) }
DESCRIBE(Fesmar::FesmarEnter, kits::LoggingEntry) {
    STATE(btnLables)
    STATICS(LevelTitle, StartTip, bgmVolumn)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Fesmar::FesmarLevelEnter, Component) {
    FIELDS(levelTitle, directionLight, levelParent, startTip, tempMainCamera, guideTrans, endTrans, speedLineAnim, winEffect)
    FIELDS(iceBreakPrefab, ballPrefab, woodBreakPrefab, wallBreakPrefab, wallEffect, thornEffect, iceEffect, ironEffect, parallelEffect)
    STATE(levelId, player, _startFlag, guideFlag, guideIndex, gameFlag)
    VIEWS(Ins)
    METHODS(GameSuccess, GameFail, ShowGuide, HideGuide, GetPlayer)
}
DESCRIBE(Fesmar::TextType, kits::FixedText) { FIELDS(type) }
DESCRIBE(Fesmar::FixedFollowCamera, kits::FollowCamera) {
    FIELDS(times)
    VIEWS(Ins)
}
DESCRIBE(Fesmar::SoundManager, kits::SoundPlayer) {}

namespace Fesmar {

constexpr int GuidedLevels = 2, GuideSteps = 2;
constexpr float DesignedShape = 1334 / 750.f;  // of the screen: a taller one sees more
constexpr float WallTilt = 10, TwinTolerance = 0.05f;
constexpr int DeepestPiece = 3;

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void FesmarEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate("dezororevo/fesmar/prefab/levelcomponents/games.prefab", [this](auto root) {
        gameObj = Instantiate(root);
        gameObj->transform->localPosition(Vector3::zero);
        // The loads are chained, so the innermost callback runs only when root, figure and tower
        // are all there and Init can do its work in one go.
        LoadTemplate("dezororevo/fesmar/art/prefabs/player.prefab", [this](auto figure) {
            LoadTemplate(Format("dezororevo/fesmar/prefab/levelcomponents/level{}.prefab", levelId), [this, figure](auto tower) {
                // The root runs these by name when the round ends: "Finish" for a win, "Fail" for
                // a loss.
                btnLables = kits::NamedActions(this, [this] { Finish(); });
                gameObj->GetComponent<FesmarLevelEnter>()->Init(levelId, btnLables, tower, figure);
                Plays();
                KeepAcrossScenes(gameObj);
            });
        });
    });
}

void FesmarEnter::EndPlay() {
    // Clearing the flag turns a GameSuccess that is still waiting, or a late GameFail, into a
    // no-op.
    if (Root()) Root()->gameFlag = false;
}

// ---- the root: beginning and end -----------------------------------------------------------------------------------------------

void FesmarLevelEnter::Awake() {
    WithIns::Awake();
    // The layer rule and the sun outlive this object, so their former values are kept for
    // OnDestroy.
    L12_16 = Physics::GetIgnoreLayerCollision(FigureLayer, DebrisLayer);
    Physics::IgnoreLayerCollision(FigureLayer, DebrisLayer);
    originLight = std::exchange(RenderSettings::sun, directionLight);
}

void FesmarLevelEnter::OnDestroy() {
    Time::timeScale(1);
    Physics::IgnoreLayerCollision(FigureLayer, DebrisLayer, L12_16);
    RenderSettings::sun = originLight;
    EventMgr::DelEventAll();
}

void FesmarLevelEnter::Init(int level, const kits::ActionTable& actions, Ref<Template> levelObj, Ref<Template> playerObj) {
    btnNames = actions;
    levelId = level;
    tempLevelObj = Instantiate(levelObj, levelParent);
    tempLevelObj->transform->localPosition(Vector3::zero);
    levelTitle->text(std::to_string(levelId));
    // Needs the tower in place, and must come before the pieces start, as Twin::Start searches the
    // walls found here.
    LevelSet();
    player = Instantiate(playerObj, levelParent)->transform;
    player->localPosition(Vector3::down);
    FixedFollowCamera::Ins()->SetTarget(player);
    // A screen of 2400 by 1080 has a shape of 2.22 against the designed 1.78, so the view widens
    // about 1.25 times; a squatter one keeps its angle. The result is also the floor for
    // ChangeCameraSize.
    _originOrthographic = camera()->fieldOfView *= std::max(1.f, float(Screen::height) / float(Screen::width) / DesignedShape);
    guideFlag = levelId <= GuidedLevels;
    SetGuide(false);
    EventMgr::ExecuteEvent("Init");
}

void FesmarLevelEnter::End(const std::string& action) {
    // Cleared first, so that a second ending, whether won or lost, finds the round already over.
    gameFlag = false;
    FixedFollowCamera::Ins()->SetTarget({});
    kits::RunAction(btnNames, action);
}

void FesmarLevelEnter::GameFail() {
    if (!gameFlag) return;
    Play(SoundType::Fail);
    End("Fail");
    LogInfo("游戏失败***");
}

void FesmarLevelEnter::DelaySuccess() {
    // The win is announced to the entry before the effect plays; the finishing action follows a
    // second later.
    FesmarEnter::Instance()->WinIsSure();
    Play(SoundType::Success);
    winEffect->transform->position({0, player->position().y, player->position().z - 2});
    winEffect->SetActive(true);
    CallLater("GameSuccess", 1);
}

void FesmarLevelEnter::GameSuccess() {
    // The round may have been ended during that second, and then the win action is not run.
    if (gameFlag) End("Finish");
}

// ---- the root: screen and camera -----------------------------------------------------------------------------------------------

void FesmarLevelEnter::SetGuide(bool closeFlag) {
    // False shows the current step; true hides it and moves to the next. With two steps, the first
    // close leaves index 1 and the guide on, the second reaches 2 and clears guideFlag, after
    // which calls do nothing. Closing a guide that is already hidden does not advance it.
    if (!guideFlag) return;
    if (!closeFlag) {
        guideTrans->object->SetActive(true);
        for (auto& step : guideTrans->children()) step->object->SetActive(step->siblingIndex() == guideIndex);
    } else if (guideTrans->object->activeSelf()) {
        HideGuide();
        guideFlag = ++guideIndex < GuideSteps;
    }
}

void FesmarLevelEnter::ShowGuide() {
    if (levelId <= GuidedLevels) guideTrans->object->SetActive(true);
}

void FesmarLevelEnter::CloseTip() {
    // Only the first call fades the tip. The same flag lets walls react to the catcher, which they
    // ignore until it is set.
    if (std::exchange(_startFlag, true)) return;
    // Stopped before the fade, since a running animator could write the text's colour as well.
    startTip->GetComponent<Animator>()->enabled(false);
    Tweens::ColorTo(startTip->GetComponent<Text>(), Color(1, 1, 1, 0), 0.3f).OnComplete([tip = startTip->object] {
        tip->SetActive(false);
    });
}

void FesmarLevelEnter::PlaySpeedAnimation(bool stopFlag) {
    speedLineAnim->object->SetActive(!stopFlag);
    // Starts from time 0, so a repeated call replays the lines from the beginning.
    if (!stopFlag) speedLineAnim->Play("speedLine", 0, 0);
}

void FesmarLevelEnter::ChangeCameraSize(float addSize) {
    // There is a floor but no ceiling: with a floor of 60, a view of 62 and a change of -5 give
    // 60, not 57.
    camera()->fieldOfView = std::max(camera()->fieldOfView + addSize, _originOrthographic);
}

// ---- the root: the tower -------------------------------------------------------------------------------------------------------

static Ref<Transform> Tilted(Ref<Transform> wall, float tilt) {
    Vector3 angles = wall->localEulerAngles();
    // A wall at angle 0 is left straight; another angle is replaced by the tilt, not added to it.
    if (angles.y != 0) wall->localEulerAngles({angles.x, tilt, angles.z});
    return wall;
}

void FesmarLevelEnter::LevelSet() {
    leftParent = Tilted(tempLevelObj->transform->Find("Left"), WallTilt);
    rightParent = Tilted(tempLevelObj->transform->Find("Right"), -WallTilt);
    Vector3 top;
    for (auto& piece : leftParent->children())
        if (piece->position().y > top.y) top = piece->position();
    // The finish sits midway between the walls, half a unit above the highest direct child of the
    // left one: a top at 12 puts it at 12.5.
    endTrans->position({0, top.y + 0.5f, top.z});
}

// Down from "Right", by the heights of the groups that hold the left piece.
Ref<Transform> FesmarLevelEnter::GetRightTransform(Ref<Transform> leftTrans) const {
    // Heights are gathered from the outermost group inwards. A piece at 3.2 in a group at 3 gives
    // 3, 3.2: the search takes the right wall's children near 3, then their children near 3.2.
    List<float> heights;
    for (auto t = leftTrans; t && t != leftParent; t = t->parent()) heights.Insert(0, t->position().y);
    List<Ref<Transform>> matches;
    // A piece outside the left wall, or nested more than three levels deep, gets no starting
    // point, so it ends with an empty result and breaks alone.
    if (leftTrans->IsChildOf(leftParent) && heights.count() <= DeepestPiece) matches.Add(rightParent);
    // Each pass empties the list and refills it one level deeper. Several candidates may survive,
    // in which case the last one is taken.
    for (float y : heights)
        for (auto& group : std::exchange(matches, {}))
            for (auto& piece : group->children())
                if (std::abs(piece->position().y - y) < TwinTolerance) matches.Add(piece);
    if (!matches.empty()) return matches.Last();
    LogInfo("获得对称错误****" + leftTrans->name());
    return {};
}

void FesmarLevelEnter::MoveDown(float posY) {
    auto Drop = [](Ref<Transform> t) { Tweens::LocalMoveY(t, t->localPosition().y - 1, 0.15f).SetEase(Ease::InQuad); };
    // The boards and the finish drop by one unit whatever their height; wall pieces drop only when
    // above posY.
    for (auto& board : tempLevelObj->transform->child(0)->children())
        if (board->GetComponent<Wood>()) Drop(board);
    Drop(endTrans);
    for (auto& wall : {leftParent, rightParent})
        for (auto& piece : wall->children())
            if (piece->position().y > posY) Drop(piece);
}

Ref<SceneObject> FesmarLevelEnter::Make(Ref<Template> what, Vector3 pos) const {
    return Instantiate(what, pos, what->transform->rotation(), levelParent);
}

void FesmarLevelEnter::IceBreak(Vector3 pos) {
    for (int i = 0; i < 3; ++i) {
        auto shards = Make(iceBreakPrefab, pos);
        for (auto& shard : shards->transform->children()) {
            // Scales come out as 0.7, 0.8 or 0.9, so the three bursts at the same spot do not look
            // alike.
            shard->localScale(Vector3::one * (Roll(7, 9) * 0.1f));
            shard->GetComponent<RigidBody>()->AddForce({Roll(-5, 4), 5, 0}, ForceMode::Impulse);
        }
        DelayRemove(DebrisLife, shards);
    }
}

void FesmarLevelEnter::WoodBreak(Vector3 pos) {
    auto planks = Make(woodBreakPrefab, pos);
    for (auto& plank : planks->GetComponentsInChildren<RigidBody>()) {
        plank->AddForce({0, 3, 0}, ForceMode::Impulse);
        plank->AddTorque({Roll(-10, 14), Roll(-10, 14), 0}, ForceMode::Impulse);
    }
    DelayRemove(DebrisLife, planks);
}

void FesmarLevelEnter::InitWallEffect(Vector3 pos) {
    for (float x : {-1.f, 1.f}) Make(wallEffect, {x, pos.y, pos.z});
}

void FesmarLevelEnter::InitThornEffect(Vector3 pos) {
    auto sparks = Make(thornEffect, {pos.x > 0 ? 1.f : -1.f, pos.y, pos.z})->GetComponent<ParticleSystem>();
    // Without looping the sparks come to a stop, and stopping destroys them, so no DelayRemove is
    // needed.
    sparks->loop = false;
    sparks->stopAction = StopAction::Destroy;
}

// ---- labels, camera, sound -----------------------------------------------------------------------------------------------------

std::string TextType::GetText() const {
    return type == TipType::LevelTitle ? FesmarEnter::LevelTitle : type == TipType::StartTip ? FesmarEnter::StartTip : "";
}

void FixedFollowCamera::Swing(float x, float rise, Vector3 angles) {
    Tweens::LocalMoveX(transform, x, times);
    // The offset changes at once while position and angle glide, and it adds up over calls: a rise
    // of 2 has to be undone by a later -2.
    offset.y += rise;
    Tweens::RotateTo(transform, angles, times);
}

void SoundManager::Awake() {
    SoundByType::Awake();
    // The volume is read once, here; a later change of bgmVolumn does not reach this source by
    // itself.
    object->NeedComponent<AudioSource>()->volume = FesmarEnter::bgmVolumn;
}

}
