#include "minigames/games/casual/nibbowen/mainscript.h"
#include "engine/data/preferences.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/DrawLine.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"

DESCRIBE(NibbowenEnter::mainscript, engine::Component) {
    FIELDS(boxCatapult, boxFirst, boxSecond, aim_boost_effect, line, Target_Icon, CanvasScore, popupScore, cubTemplate, leafEffect,
           waterEffect, perfect, starsObject, lowerLineAngle, leftBorder, rightBorder, bottomBorder)
    STATE(lauchingBall, newBall2, stars, block, countOfPreparedToDestroy, destroyingBalls)
    STATICS(Instance, score, StopControl, colorsDict, OnThrew)
    VIEWS(ComboCount)
    METHODS(createFirstBall, GetColorsInGame, SetColorsForNewBall, ChangeBoost, destroyBallsArray, DestroySingle, FallBalls, SetPower,
            DestroyAround, GrowEffectPub, DestroyLine, GetLine, getGameScore)
}

namespace NibbowenEnter {

constexpr float HighestAim = 6;
constexpr int GrowthCells = 7;
constexpr float LeafSeconds = 0.3f;

void mainscript::Awake() {
    Instance = Ref(this);
    InitScript::UseVolumes();
    GetComponent<AudioSource>()->mute = Preferences::GetInt("noSound") == 1 || Preferences::GetInt("Sound") == 0;
}
void mainscript::Start() {
    score = 0;
    StopControl = Square::waitForAnim = false;
    Preferences::SetInt("Won", 0);
    Preferences::FlushSoon();
    auto entry = NibbowenEnter::Instance();
    entry->LoadRes("dezororevo/nibbowen/prefabs/bubbleexplosion.prefab",
                   [self = Ref(this)](auto effect) { self->bubbleexplosion = As<Template>(effect); });
    entry->LoadRes("dezororevo/nibbowen/prefabs/rainbow.prefab", [self = Ref(this)](auto look) { self->rainbow = As<Template>(look); });
}

// ---- every frame -----------------------------------------------------------------------------------------------------------------------

void mainscript::Update() {
    const int wanted[] = {LevelData::star1, LevelData::star2, LevelData::star3};
    for (int i = std::clamp(stars, 0, 3); i < 3 && score >= wanted[i]; stars = ++i) starsObject[i]->SetActive(true);

    using enum GameState;
    const auto status = GameEvent::GameStatus();
    if ((status == Playing || status == BlockedGame) && LevelData::CheckTargetComplete()) return GameEvent::GameStatus(WinProccess);
    if (status == Playing && !block && LevelData::LimitAmount() <= 0) return GameEvent::GameStatus(OutOfMoves);

    aim_boost_effect->SetActive(BoostVariables::AimBoost && lauchingBall && lauchingBall->newBall);
    const bool free = !StopControl && !block && (status == Playing || status == WaitForTarget2);
    const auto& fingers = Input::touches();
    for (auto& finger : fingers)
        if (finger.phase == TouchPhase::Began && !IsPointerOverUI(finger.fingerId)) aiming_ = finger.fingerId;
    const auto finger = std::ranges::find(fingers, aiming_, &Touch::fingerId);
    if (finger == fingers.end()) return line->Show(false, {});
    const Vector2 at = Camera::main()->ScreenToWorldPoint(finger->position);
    const bool aims = free && lauchingBall && lauchingBall->newBall && at.y > lowerLineAngle && at.y < HighestAim;
    const bool lifted = finger->phase == TouchPhase::Ended, held = !lifted && finger->phase != TouchPhase::Canceled;
    if (!held) aiming_ = -1;
    line->Show(aims && held, at);
    if (aims && lifted && !IsPointerOverUI(finger->fingerId)) Fire(at);
}

// ---- the launcher ----------------------------------------------------------------------------------------------------------------------

Ref<Ball> mainscript::createFirstBall(Vector3 position) {
    return creatorBall::Instance->createBall(position, ItemColor::random, true, 1, {});
}

void mainscript::GetColorsInGame() {
    colorsDict.clear();
    for (auto& ball : creatorBall::Instance->Balls())
        if (ball->itemKind.HasColor() && !colorsDict.Contains(ball->itemKind.color)) colorsDict.Add(ball->itemKind.color);
}

ItemColor mainscript::RandomColorInGame() {
    GetColorsInGame();
    return colorsDict.empty() ? creatorBall::Instance->GetRandomColor() : ItemColor(colorsDict[Random::Range(0, colorsDict.count())]);
}

void mainscript::SetColorsForNewBall() {
    auto ball = boxCatapult->busy;
    GetColorsInGame();
    if (!ball || ball->powerUp != Powerups::NONE || ball->colorBoost || colorsDict.empty() || colorsDict.Contains(ball->itemKind.color))
        return;
    LogInfo(Format("Replace color {}", EnumName(ball->itemKind.color)));
    ball->SetKind(creatorBall::Instance->GetItemKindByColor(RandomColorInGame()));
}

void mainscript::ChangeBoost() {
    auto front = boxCatapult->busy, second = boxSecond->busy;
    if (!front || !second || !front->newBall || front->powerUp != Powerups::NONE || Square::waitForAnim) return;
    Play(&SoundBase::swish, 0);
    Square::waitForAnim = true;
    boxSecond->Busy(front);
    boxCatapult->Busy(second);
    front->bounceToCatapult(boxSecond->transform->position(), false);
    second->bounceToCatapult(boxCatapult->transform->position(), true);
}

void mainscript::Fire(Vector2 at) {
    line->Draw(at);
    auto shot = lauchingBall;
    shot->StartBall(at, line->BallOnLine[0], line->touchTheBorder[0], true);
    if (shot->powerUp != Powerups::TRIPLE) return;
    for (int i : {1, 2}) {
        auto side = createFirstBall(shot->transform->position());
        side->SetKind(shot->itemKind);
        side->powerUp = Powerups::TRIPLE;
        side->StartBall(line->collidingPoints[i], line->BallOnLine[i], line->touchTheBorder[i], false);
    }
}

void mainscript::Follow(Ref<Ball> shot, bool loseMove) {
    shots_.Add(shot);
    if (boxCatapult->busy == shot) boxCatapult->busy = lauchingBall = nullptr;
    if (!loseMove) return;
    newBall2 = shot;
    LevelData::LimitAmount(LevelData::LimitAmount() - 1);
    if (GameEvent::GameStatus() != GameState::WinProccess) GameEvent::GameStatus(GameState::BlockedGame);
    Play(&SoundBase::swish, 0);
    OnThrew();
    if (!std::exchange(block, true)) StartRoutine(Settle());
}

Vector3 mainscript::OnScreenInWorld(Ref<Transform> piece) const {
    const Vector3 at = Camera::main()->ScreenToWorldPoint(piece->position());
    return {at.x, at.y, 0};
}

// ---- what follows from a shot ----------------------------------------------------------------------------------------------------------

void mainscript::Work(Routine routine, Callback<void()> callback) {
    static constexpr auto Then = [](Routine first, Callback<void()> then) -> Routine {
        co_await std::move(first);
        then.Try();
    };
    works_.Add(StartRoutine(Then(std::move(routine), callback)));
}

bool mainscript::Busy() const {
    return std::ranges::any_of(shots_, [](auto& shot) { return shot && !shot->dying() && !shot->square; }) ||
           std::ranges::any_of(works_, [](auto& work) { return Running(work); });
}
bool mainscript::Emptying() {
    std::erase_if(destroyingBalls, [](auto& ball) { return !ball; });
    return !destroyingBalls.empty();
}

// One routine for all of it, so that no kind of shot, lost ones too, can leave the level blocked.
Routine mainscript::Settle() {
    auto grid = creatorBall::Instance;
    countOfPreparedToDestroy = 0;
    co_await While([this] { return Busy(); });
    shots_.clear();
    works_.clear();
    newBall2 = nullptr;
    co_await Seconds(std::max(0.6f, float(countOfPreparedToDestroy) / 50));
    DropLoose();
    grid->OffGridColliders();
    grid->MoveLevelDown();
    if (GameEvent::GameStatus() == GameState::BlockedGame) GameEvent::GameStatus(GameState::Playing);
    SetColorsForNewBall();
    co_await While([this] { return Emptying() || creatorBall::Instance->levelMoving; });
    perfect->SetActive(false);
    block = false;
}

void mainscript::DropLoose() {
    const List<Ref<Ball>> all = creatorBall::Instance->Balls();
    List<Ref<Ball>> hanging, loose;
    for (auto& ball : all)
        if (ball->square->row == 0) hanging.Add(ball);
    for (int i = 0; i < hanging.count(); ++i)
        for (auto& near : Ref(hanging[i])->connectNearBalls())
            if (!hanging.Contains(near)) hanging.Add(near);
    for (auto& ball : all)
        if (!hanging.Contains(ball)) loose.Add(ball);
    FallBalls(loose);
}
void mainscript::FallBalls(List<Ref<Ball>> list) {
    for (auto& ball : list) ball->StartFall();
}

void mainscript::destroyBallsArray(List<Ref<Ball>> list, float, bool byPower, Callback<void()> callback) {
    Work(DestroyCor(list, byPower), callback);
}

Routine mainscript::DestroyCor(List<Ref<Ball>> list, bool byPower) {
    constexpr int Many = 10;
    int place = 1;
    for (auto& ball : list) {
        if (!ball || ball->dying()) continue;
        if (place % 6 == 0) Play(&SoundBase::combo, Random::Range(0, 4));
        co_await NextStep();
        if (list.count() > Many && Random::Range(0, 10) > 5) perfect->SetActive(true);
        if (!ball || ball->dying()) continue;
        ball->scoreCombo = ++place;
        ball->destroy(byPower);
    }
}

void mainscript::DestroySingle(Ref<SceneObject> obj, float) {
    auto ball = obj->GetComponent<Ball>();
    if (obj->tag == "light") {
        Play(&SoundBase::spark);
        DestroyLine(ball, false);
    } else ball->destroy(false);
}

void mainscript::ComboCount(int v) {
    combo_ = v;
    if (v >= 1) Play(&SoundBase::combo, std::min(v - 1, 4));
    if (v >= 6) Play(&SoundBase::combo, 3);
}

int mainscript::getGameScore() const { return score > LevelData::star3 ? 100 : int(int64_t(score) * 100 / std::max(LevelData::star3, 1)); }

// ---- powers --------------------------------------------------------------------------------------------------------------------------

void mainscript::SetPower(Powerups p) {
    if (!lauchingBall) return;
    lauchingBall->SetKind(LevelEditorBase::THIS->Find(ItemTypes::Extra, ItemColor::random, p));
    lauchingBall->powerUp = p;
}

void mainscript::DestroyAround(Ref<Ball> ball, int radius, Callback<void()> callback) {
    List<Ref<Ball>> around;
    for (auto& cell : creatorBall::Instance->GetSquaresAround(ball->square, radius))
        if (cell->busy) around.Add(cell->busy);
    Play(&SoundBase::pops);
    Work(Blast(around, ball->transform->position()), callback);
}
// It is seen near the middle first.
Routine mainscript::Blast(List<Ref<Ball>> around, Vector3 middle) {
    for (bool near : {true, false}) {
        for (auto& ball : around)
            if (ball && bubbleexplosion && (Vector2::Distance(ball->transform->position(), middle) <= 0.9f) == near)
                ball->ShowEffect(bubbleexplosion);
        co_await Seconds(0.1f);
    }
    co_await DestroyCor(around, false);
}

// A plant grows through the field, from the bubble that was aimed at.
void mainscript::GrowEffectPub(Ref<Ball> ball, Callback<void()> callback) {
    auto aimed = line->BallOnLine[0];
    Play(&SoundBase::leaf);
    if (aimed && aimed->square) Work(Grow(aimed->square->row, aimed->square->col), callback);
    else Work(Grow(ball->square->row - 1, ball->square->col), callback);
    ball->destroy(true);
}
Routine mainscript::Grow(int row, int col) {
    for (int i = 0; i < GrowthCells && row - i >= 0; ++i) {
        Work(GrowLeaf(creatorBall::Instance->GetSquare(row - i, col)));
        co_await Seconds(0.05f);
    }
}
Routine mainscript::GrowLeaf(Ref<Square> cell) {
    NibbowenEnter::Instance()->InsertTempPool(Instantiate(leafEffect, cell->transform->position(), Quaternion::identity));
    co_await Seconds(LeafSeconds);
    if (cell->busy) cell->busy->destroy(false);
}

void mainscript::DestroyLine(Ref<Ball> ball, bool waterEffect, Callback<void()> callback) {
    List<Ref<Ball>> row = GetLine(ball);
    if (!row.Contains(ball)) row.Insert(0, ball);
    Work(Wash(row, waterEffect), callback);
}

List<Ref<Ball>> mainscript::GetLine(Ref<Ball> ball) const {
    auto grid = creatorBall::Instance;
    Ref<Square> cell = ball->square;
    if (ball->powerUp != Powerups::NONE) {  // a shot
        auto aimed = line->BallOnLine[0];
        if (aimed && aimed->square) cell = aimed->square;
        else if (cell->row > 0) {
            auto above = grid->GetSquare(cell->row - 1, cell->col);
            if (!above->busy) above = grid->GetSquare(cell->row - 1, cell->col - 1);
            if (above->busy) cell = above;
        }
    }
    List<Ref<Ball>> row;
    for (int col = 0; col < LevelData::maxCols; ++col)
        if (auto one = grid->GetSquare(cell->row, col)->busy) row.Add(one);
    return row;
}

Routine mainscript::Wash(List<Ref<Ball>> row, bool waterEffect) {
    if (waterEffect) Play(&SoundBase::wave);
    for (auto& ball : row) {
        co_await Seconds(0.05f);
        if (!ball || ball->dying()) continue;
        if (waterEffect) ball->ShowEffect(this->waterEffect);
        ball->destroy(false);
    }
}

// ---- after a win -----------------------------------------------------------------------------------------------------------------------

void mainscript::PushBallAFterWin(Ref<Ball> ball) {
    Play(&SoundBase::bubble_cannon);
    ball->object->tag = "Destroy";
    ball->GetComponent<BoxCollider2D>()->enabled(false);
    NibbowenEnter::Instance()->InsertTempPool(ball->object);
    ball->rb = ball->object->NeedComponent<RigidBody2D>();
    ball->rb->gravityScale(0);
    ball->rb->velocity(Vector2(float(Random::Range(-3, 3)), 9).normalized() * 15);
    StartRoutine(Push(ball));
}
Routine mainscript::Push(Ref<Ball> ball) {
    co_await Seconds(Random::Range(0.3f, 0.5f));
    if (ball && !ball->dying()) ball->destroy(true);
}

}
