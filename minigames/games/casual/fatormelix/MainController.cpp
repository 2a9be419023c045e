#include "minigames/games/casual/fatormelix/MainController.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "minigames/games/casual/fatormelix/BallShooter.h"
#include "minigames/games/casual/fatormelix/FaTormelixEnter.h"
#include "minigames/games/casual/fatormelix/ProtectedPreferences.h"
#include "minigames/games/casual/fatormelix/SphereController.h"
#include "minigames/kits/small/Delays.h"

DESCRIBE(tqFaTormelixEnter::ItemConfig) { FIELDS(maxItems, randomCoef, minExplodeBalls, gapTime) }
DESCRIBE(tqFaTormelixEnter::Attack) { FIELDS(listBalls, ballFrom, ballTo, delay, numHidden, numBlack, numIce) }
DESCRIBE(tqFaTormelixEnter::Attacks, engine::DataAsset) {
    FIELDS(speed, numPaths, maxSameBalls, sameBallCoef, itemConfig, attacks, cannonPosition, quad, paths, score)
}
DESCRIBE(tqFaTormelixEnter::GameState::State) { VALUES(Normal, Flying, Joining, Reversing, Backwarding) }
DESCRIBE(tqFaTormelixEnter::GameState) {
    STATICS(states, pauseByItem)
    METHODS(Init, BeginFlying, EndFlying, BeginJoining, EndJoining, BeginReversing, EndReversing, BeginBackwarding, EndBackwarding,
            IsNormal, IsFlying, IsBackwarding)
}
DESCRIBE(tqFaTormelixEnter::Timer) { METHODS(Schedule, ScheduleRT) }
DESCRIBE(tqFaTormelixEnter::SpawnAndMove, engine::Component) { FIELDS(piece, number, interval, speed, ease) }
DESCRIBE(tqFaTormelixEnter::BaseController, engine::Component) { FIELDS(uiTransform, music, donotDestroyOnLoad) }
DESCRIBE(tqFaTormelixEnter::MainController::Status) { VALUES(Playing, Completed) }
DESCRIBE(tqFaTormelixEnter::MainController, tqFaTormelixEnter::BaseController) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(sphereControllersObject, progress, compliment, boosterTransforms)
    STATE(sphereControllers, numPaths, isWin, lastShootTime, lastSuccessShootTime, status, attacks, numCompletePaths, numBallFallHoles,
          numContinuousExplode, numItems, lastItemTime, level, numStars, completeTime)
    METHODS(PauseGame, OnCompletePath, IncreaseFallingHole, GetTotalBalls, SetCompleteTime, OnComplete, OnCannonShoot, SpawnRandomItem,
            GiveBonusBooster, Backward, PauseByItem)
    OVERLOAD(GiveCompliment, void(const engine::List<engine::Ref<tqFaTormelixEnter::Sphere>>&))
    OVERLOAD(GiveCompliment, void(engine::Vector3, int))
}

namespace tqFaTormelixEnter {

constexpr int BallsToLose = 5;
constexpr float OneTrackSpeed = 4, TwoTracksSpeed = 3;  // of the first balls
constexpr float FlightSpeed = 7;                        // scores and boosters count when their flight is over
constexpr float BACKWARD_TIME = 1.3f, PAUSE_TIME = 5;
constexpr int RainBombCount = 6;
constexpr float RainBombGap = 0.6f, RainBombSeconds = 0.7f, RainBombFade = 0.2f, RainBombTail = 3;
const Vector3 RainBombFrom{-3, 8, -4};

void GameState::Init() {
    states = {State::Normal};
    pauseByItem = false;
}

void Timer::Schedule(Ref<Component> _behaviour, float delay, Callback<void()> task) { kits::LTimer::CreateTimer(_behaviour, delay, task); }
void Timer::ScheduleRT(Ref<Component> _behaviour, float delay, Callback<void()> task) {
    kits::DelayExtend::NewDelayReal(_behaviour, delay, task);
}

// The bend lies half a unit beside the middle, on the side of the origin, and nearer to the viewer.
void SpawnAndMove::Fly(Vector3 from, Vector3 to) {
    const Vector3 middle = (from + to) / 2, side = Vector3(from.y - to.y, to.x - from.x, 0).normalized() / 2;
    Vector3 bend = (middle + side).length() < (middle - side).length() ? middle + side : middle - side;
    bend.z -= 1;
    const float seconds = speed > 0 ? Vector3::Distance(from, to) / speed : 0;
    for (int i = 0; i < std::min(number, 20); ++i) {
        auto flying = MainController::Instance->Show(piece, from);
        if (!flying) return;
        Tweens::PathTo(flying->transform, {bend, to}, seconds, {.kind = PathKind::CatmullRom})
            .SetDelay(float(i) * interval)
            .SetEase(ease)
            .OnComplete([flying] { flying->Send("OnMoveComplete"); });
    }
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void BaseController::Start() {
    ProtectedPreferences::Save();
    if (donotDestroyOnLoad && !Sound::Instance) {
        auto kept = Instantiate(donotDestroyOnLoad);
        kept->transform->localScale({100, 100, 1});
        KeepAcrossScenes(kept);
        FaTormelixEnter::Instance()->AtSessionEnd([kept] { DestroyNow(kept); });
    }
    if (Music::Instance) Music::Instance->Play(music);
}

void MainController::Start() {
    BaseController::Start();
    level = LevelController::levelId;
    if (!attacks) return;
    numPaths = std::clamp(attacks->numPaths, 1, 2);
    progress->maxProgress = float(attacks->score);
    GameState::Init();
    SphereController::attacks = attacks;
    SphereController::currentTypes.clear();
    SphereController::lastSphere = SphereController::sameSpheres = 0;

    for (auto& part : {attacks->quad, attacks->paths}) Show(part, part->transform->localPosition());
    BallShooter::Instance->SetUp(attacks);
    for (int k = 0; k < numPaths; ++k) {
        auto track = sphereControllersObject->AddComponent<SphereController>();
        track->index = k;
        track->leaderBeginSpeed = numPaths == 2 ? TwoTracksSpeed : OneTrackSpeed;
        sphereControllers.Add(track);
    }
    Timer::Schedule(Ref(this), 1, {this, &MainController::PlayMusic});
    if (level >= 2 && level <= 7) GuideController::Instance->Show(level % 2 ? GuideType::TipSwitchBalls : GuideType::TipSkipBall);
}

void MainController::PlayMusic() { Music::Instance->Play(Random::Range(0, 3) < 2 ? MusicType::Main1 : MusicType::Main3); }

void MainController::EndPlay() {
    BallShooter::Instance->enabled(false);
    for (auto& track : sphereControllers) {
        track->enabled(false);
        track->StopAllRoutines();
    }
    StopAllRoutines();
}

void MainController::PauseGame() { FaTormelixEnter::Instance()->Pause(); }

Ref<SceneObject> MainController::Show(Ref<Template> what, Vector3 place) const {
    if (!what) return {};
    auto shown = Instantiate(what, place, what->transform->localRotation(), uiTransform);
    shown->transform->localScale({100, 100, 1});
    return shown;
}

bool MainController::InView(Vector3 place, Vector2 margin) const {
    auto camera = Camera::main();
    if (!camera) return false;
    const Vector3 middle = camera->transform->position(), half = camera->ViewportToWorldPoint({1, 1, 1}) - middle;
    return std::abs(place.x - middle.x) < half.x - margin.x && std::abs(place.y - middle.y) < half.y - margin.y;
}

int MainController::GetTotalBalls() const {
    int total = 0;
    for (auto& track : sphereControllers) total += track->spheres.count();
    return total;
}

void MainController::OnCompletePath() {
    if (++numCompletePaths != numPaths) return;
    isWin = true;
    FaTormelixEnter::Instance()->Finish();
}

void MainController::IncreaseFallingHole() {
    if (++numBallFallHoles != BallsToLose) return;
    isWin = false;
    FaTormelixEnter::Instance()->Fail();
}

void MainController::OnComplete() {
    if (std::exchange(status, Status::Completed) == Status::Completed || !isWin) return;
    numStars = progress->GetReachedTarget();
    const std::string stars = Format("num_star_level_{}", level);
    ProtectedPreferences::Set(stars, std::max<int64_t>(numStars, ProtectedPreferences::Get(stars, 0).integer()));
    if (level == ProtectedPreferences::Get("unlocked_level", 1).integer()) ProtectedPreferences::Set("unlocked_level", level + 1);
}

void MainController::OnCannonShoot() {
    if (lastSuccessShootTime < lastShootTime) numContinuousExplode = 0;
    lastShootTime = Time::gameTime();
}

void MainController::GiveCompliment(const List<Ref<Sphere>>& explodedBalls) {
    using enum Compliment::Type;
    struct Praise {
        Compliment::Type type;
        int bonus;
    };
    static constexpr Praise FromFive[] = {{GoodJob, 500}, {Welldone, 1000}, {Great, 2000}, {Excellent, 4000}};
    lastSuccessShootTime = Time::gameTime();
    const int combo = ++numContinuousExplode, balls = explodedBalls.count();
    std::optional<Praise> praise;
    for (int n = 5; n <= 8 && !praise; ++n)
        if (combo == n || balls == n) praise = FromFive[n - 5];
    if (!praise && (combo > 8 || balls > 8)) praise = {Awesome, 8000};
    if (!praise && (combo == 3 || combo == 4)) praise = {combo == 4 ? Fourhit : Threehit, 0};
    if (!praise) return;
    compliment->DoTask(praise->type);
    if (praise->bonus) GiveCompliment(explodedBalls[balls / 2]->transform->position(), praise->bonus);
}

void MainController::GiveCompliment(Vector3 beginPosition, int bonusScore) {
    const Vector3 to = MonoUtils::Instance->scoreMoveTarget->position() + Vector3::left * 0.3f;
    GetComponent<SpawnAndMove>()->Fly(beginPosition, to);
    Timer::Schedule(Ref(this), Vector3::Distance(beginPosition, to) / FlightSpeed,
                    [bonusScore] { ScoreNumber::Instance->AddScore(bonusScore); });
    if (auto text = Show(MonoUtils::Instance->bonusText, beginPosition))
        text->GetComponent<BonusText>()->SetText(Format("+{}", bonusScore));
}

// ---- items and boosters ----------------------------------------------------------------------------------------------------------

void MainController::SpawnRandomItem(const List<Ref<Sphere>>& explodedBalls) {
    static constexpr int Weights[] = {100, 100, 100, 100, 100, 20};
    const ItemConfig& config = attacks->itemConfig;
    if (explodedBalls.count() < config.minExplodeBalls || float(Random::Range(0, 100)) > config.randomCoef || numItems >= config.maxItems ||
        (numItems && Time::gameTime() - lastItemTime < config.gapTime))
        return;
    ++numItems;
    lastItemTime = Time::gameTime();
    const Vector3 place = explodedBalls[explodedBalls.count() / 2]->transform->position() + Vector3(0, 0, -0.3f);
    if (!InView(place, {0.3f, 1})) return;
    int drawn = Random::Range(0, 520), kind = 0;
    while (drawn >= Weights[kind]) drawn -= Weights[kind++];
    Show(MonoUtils::Instance->items[kind], place);
}

void MainController::GiveBonusBooster(Vector3 beginPosition, int boosterID) {
    const Vector3 to = boosterTransforms[boosterID]->position();
    GetComponent<SpawnAndMove>()->Fly(beginPosition, to);
    Timer::Schedule(Ref(this), Vector3::Distance(beginPosition, to) / FlightSpeed,
                    [boosterID] { tqFaTormelixEnterGremvalo::Utils::ChangeBoosterNumber(boosterID, 1); });
}

void MainController::Backward() {
    PlaySound(SoundType::MoveBack);
    GameState::BeginBackwarding();
    for (auto& track : sphereControllers) track->BeginBackwarding();
    Timer::Schedule(Ref(this), BACKWARD_TIME, [self = Ref(this)] {
        for (auto& track : self->sphereControllers) track->EndBackwarding();
        GameState::EndBackwarding();
    });
}

// A second pause begins anew.
void MainController::PauseByItem() {
    PlaySound(SoundType::Pause);
    StopRoutine(pause_);
    pause_ = StartRoutine(HoldChains());
}

Routine MainController::HoldChains() {
    GameState::pauseByItem = true;
    for (auto& track : sphereControllers) track->StopAll();
    co_await Seconds(PAUSE_TIME);
    while (!GameState::IsNormal()) co_await NextFrame();
    GameState::pauseByItem = false;
    for (auto& track : sphereControllers) track->Resume();
}

List<Ref<Sphere>> MainController::RainTargets() const {
    List<Ref<Sphere>> targets;
    int longest = 0;
    for (auto& track : sphereControllers) longest = std::max(longest, track->spheres.count());
    for (int k = 0; k < longest; ++k)
        for (auto& track : sphereControllers)
            if (k < track->spheres.count() && InView(track->spheres[k]->transform->position(), {})) targets.Add(track->spheres[k]);
    return targets;
}

Routine MainController::Rain() {
    for (int i = 0; i < RainBombCount; ++i) {
        if (i) co_await Seconds(RainBombGap);
        while (!GameState::IsNormal()) co_await NextFrame();
        const auto targets = RainTargets();
        const int count = targets.count();
        if (count < 2) co_return;
        const int chosen = Random::Range(0, 10) <= 5 && count >= 6 ? Random::Range(4, 6) : Random::Range(0, count - 1);
        const Vector3 to = targets[chosen]->transform->position();
        auto bomb = Show(MonoUtils::Instance->rainBomb, to + RainBombFrom)->GetComponent<Sphere>();
        bomb->type = Sphere::Type::Bomb;
        bomb->Fly();
        PlaySound(SoundType::FireBall);
        Tweens::MoveTo(bomb->transform, to, RainBombSeconds).SetEase(Ease::Linear).OnComplete([bomb] {
            bomb->OnEndFlying();
            Tweens::ScaleTo(bomb->transform, 0.f, RainBombFade);  // it hit nothing
            Destroy(bomb->object, RainBombTail);
        });
    }
}

}
