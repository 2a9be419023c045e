/*
 * Loads a race, waits for the first press, measures progress along the track and rebuilds
 * everything on a reset. CorventaEnter::Open warms the assets and loads the game prefab, whose
 * manager then loads both runners and the level through Load. Each arrival raises _loadCount; the
 * last one tells the host and lets the level place the runners. The Start event makes Level sort
 * its pieces, and all distances beyond the first piece rest on that order.
 */
#include "minigames/games/races_and_runners/corventa/GameManager.h"
#include "engine/draw/lighting.h"
#include "engine/math/color.h"
#include "engine/physics/character.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/corventa/RaceCamera.h"
#include "minigames/games/races_and_runners/corventa/Screens.h"

using namespace engine;

DESCRIBE(Corventa::LayerDefine, kits::CourseLayers) { CONSTANTS(LAYER_PLAYER, LAYER_COLLECTABLE) }
DESCRIBE(Corventa::TagsDefine) { CONSTANTS(TagSlope, TagWater, TagSnow, TagNos, TagPushBox, TagWall) }
DESCRIBE(Corventa::CorventaEnter, kits::CourseEntry) {
    STATE(time)
    VIEWS(Instance)
    METHODS(Success, AllResourceLoadComplete, CheckLoadComplete)
}
DESCRIBE(Corventa::StaticPool, starter::TableHolder) {
    STATICS(s_instance)
    FIELDS(mConfigObjs)
}
DESCRIBE(Corventa::GameManager, kits::CourseManager) {
    STATICS(Instance)
    STATE(curLevel, levelView, _levelStaticItem, runner, aiRunner, _loadCount)
    VIEWS(CurLevel, LevelStaticItem, Runner, AiRunner)
    METHODS(OnInit, LoadLevel, OnLoadLevelEnd, CheckLoadComplete, StartGame, CheckProgress, GetCurDistance, OnUpdateSpeed, CheckIsAiLevel)
}
DESCRIBE(Corventa::Level, Corventa::BaseEntity) {
    FIELDS(startTran, isAiLevel, playPos, aiPos)
    STATE(rootTran, sortTerrainList, totalDistance)
    VIEWS(IsAiLevel, TotalDistance)
    METHODS(InitPlayer, OnStartGame, GetNearestTerrain, CalculateCurDistance)
}

namespace Corventa {

// The two runners and the level. It must match the number of Load calls that OnInit leads to, or
// the race never becomes ready.
constexpr int LoadsOfALevel = 3;
constexpr float FogDensity = 0.004f;

const int LayerDefine::LAYER_PLAYER = LayerByName("L13");
const int LayerDefine::LAYER_COLLECTABLE = LayerByName("L15");

// Must stay above the runner paths: statics in one source file are initialised from top to bottom,
// and those paths are built from this one.
static const std::string folder = "dezororevo/corventa/prefab/";
static const std::string runnerPath = folder + "elements/runner.prefab", aiRunnerPath = folder + "elements/airunner.prefab";

// ---- what the host asks --------------------------------------------------------------------------------------------------------

std::string CorventaEnter::Elapsed() const { return Format("{} ms", Time::wallMilliseconds() - time); }

void CorventaEnter::Open(int level, tq::Loader load, tq::Messager report) {
    // Comes first because load and report are moved away here; everything below works with the
    // stored loader.
    CourseEntry::Open(level, std::move(load), std::move(report));
    ResMgr::Instance().SetLoadFun(loader);
    // Set before any load starts, since a load that finishes at once already logs the time
    // elapsed.
    time = Time::wallMilliseconds();
    // Shared, because the callbacks can run after Open has returned.
    auto count = std::make_shared<int>(0);
    auto warm = [&](const std::string& path, const char* line) {  // so that the manager finds it loaded, and reports it if it is missing
        loader(path, [=, this](Ref<Object>) {
            LogInfo(line + Elapsed());
            CheckLoadComplete(++*count);
        });
    };
    warm(aiRunnerPath, "airunnerLoadTime:");
    warm(runnerPath, "runnerLoadTime:");
    warm(Format("{}levels/level{}.prefab", folder, level), "levelLoadTime:");
    LoadGame(folder + "elements/game.prefab", [=, this] {
        GameManager::Instance->OnInit();
        CheckLoadComplete(++*count);
    });
}
void CorventaEnter::CheckLoadComplete(int count) const {
    // Three warmed assets and the game prefab make four. This count only serves the log; the race
    // waits for _loadCount instead.
    if (count == 4) LogInfo("loadTIme2:" + Elapsed());
}
void CorventaEnter::AllResourceLoadComplete() { Plays(); }

void CorventaEnter::Success() {
    if (auto game = Manager()) game->Success();
    Report(true, "Fail");  // a log line keeps its wording
}

// ---- tables --------------------------------------------------------------------------------------------------------------------

void StaticPool::ReadTables() {
    // Tables are recognised by the name of their asset; others are passed over.
    for (auto& csv : mConfigObjs) {
        if (csv->name() == "part") Register<PartStatic>(csv);
        else if (csv->name() == "level") Register<LevelStatic>(csv);
    }
}

// ---- the race ------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    WithInstance::Awake();
    levelView = uiGo->GetComponentInChildren<LevelView>(true);
}

void GameManager::OnInit() {
    // Makes callbacks of an earlier run recognisable. If a reset comes while run 1 is loading, its
    // late arrivals find run_ at 2 and are dropped, so they neither create a second runner nor
    // raise the new count.
    ++run_;
    _loadCount = 0;
    auto entry = CorventaEnter::Instance();
    _levelStaticItem = StaticPool::Get<LevelStatic>()->GetByKey(entry->Level);
    // Leaves before any load, so _loadCount stays 0 and a press cannot start anything.
    if (!_levelStaticItem) return entry->NoSuchLevel();
    RenderSettings::fog = true;
    RenderSettings::fogDensity = FogDensity;
    // The table keeps its colours without the leading sign, which is put back here for the parser.
    ParseColor("#" + _levelStaticItem->CameraColor(), gameCamera->backgroundColor);
    ParseColor("#" + _levelStaticItem->FogColor(), RenderSettings::fogColor);
    LoadRunner(aiRunnerPath, &GameManager::aiRunner);
    LoadRunner(runnerPath, &GameManager::runner);
    LoadLevel();
}

void GameManager::Load(const std::string& path, Callback<void(Ref<Template>)> take) {
    ResMgr::Instance().LoadAsync<Template>(path, [=, self = Ref(this), run = run_](Ref<Template> original) {
        if (!self || run != self->run_) return;  // a reset has overtaken it
        if (!original) return LogError("no such asset: " + path);
        // Must run before the count rises: the last arrival leads straight to InitPlayer, which
        // needs all three objects to exist. The assets may arrive in any order. A missing one is
        // not counted, so the race stays unready.
        take(original);
        ++self->_loadCount;
        self->CheckLoadComplete();
    });
}
// The member pointer lets one method fill either runner. Both stay inactive until
// Level::InitPlayer has put them in place.
void GameManager::LoadRunner(const std::string& path, Ref<SceneObject> GameManager::*who) {
    Load(path, [=, this](Ref<Template> original) {
        this->*who = Instantiate(original, transform);  // below the root, to go with it if the level never comes
        (this->*who)->SetActive(false);
    });
}
void GameManager::LoadLevel() {
    Load(folder + "levels/" + Lower(_levelStaticItem->Lv()) + ".prefab", {this, &GameManager::OnLoadLevelEnd});
}
void GameManager::OnLoadLevelEnd(Ref<Template> level) {
    levelGo = Instantiate(level, transform);
    curLevel = levelGo->GetComponent<Level>();
}
void GameManager::CheckLoadComplete() {
    // Reached after every load, but passed only by the third, so the host is told once in each
    // run.
    if (_loadCount != LoadsOfALevel) return;
    CorventaEnter::Instance()->AllResourceLoadComplete();
    curLevel->InitPlayer();
}

void GameManager::Update() {
    // A press on the interface does not count, so a button can be used before the race without
    // starting it.
    if (_loadCount == LoadsOfALevel && _state == GameState::Idle && Input::HearPress() && !IsPointerOverUI()) StartGame();
}
void GameManager::StartGame() {
    if (_state == GameState::End) return;
    gameCamera->GetComponent<CameraAnimatorController>()->OnStartGame();
    DestroyGuide();
}

void GameManager::OnReset() {
    OnResume();
    ShowGuide();
    gameCamera->GetComponent<CameraAnimatorController>()->OnReset();
    // A race that has not left Idle keeps its objects, or goes on loading them; only the pause,
    // the guide and the camera animation are reset.
    if (_state == GameState::Idle) return;
    _state = GameState::Idle;
    FollowCamera::Instance->OnReset();
    levelView->OnReset();
    DestroyNow(runner);  // they stand outside the level while it loads
    DestroyNow(aiRunner);
    DestroyNow(levelGo);
    // Comes last, after the old objects are gone, because it starts loading their successors into
    // the same members.
    OnInit();
}

void GameManager::CheckProgress(Ref<Transform> who) {
    // The length is 0 for a track of one piece or none, and the check keeps it out of the
    // division.
    if (curLevel && curLevel->totalDistance > 0) levelView->UpdateProgress(GetCurDistance(who) / curLevel->totalDistance);
}
float GameManager::GetCurDistance(Ref<Transform> who) const { return curLevel->CalculateCurDistance(who); }
void GameManager::OnUpdateSpeed(float oldSpeed, float speed, bool isUp) { levelView->OnUpdateSpeed(oldSpeed, speed, isUp); }
bool GameManager::CheckIsAiLevel() const { return curLevel->isAiLevel; }

// ---- the track -----------------------------------------------------------------------------------------------------------------

void Level::Awake() {
    rootTran = transform->Find("Roads");
    EventManager::Instance().AddListener(EventDefine::Start, Callback<void()>(this, &Level::OnStartGame));
}
void Level::OnDestroy() {
    BaseEntity::OnDestroy();
    // Built from the same object and method as in Awake, to match that registration. Without the
    // removal, a Start event after a reset could reach the destroyed level.
    EventManager::Instance().RemoveListener(EventDefine::Start, Callback<void()>(this, &Level::OnStartGame));
}

void Level::InitPlayer() {
    auto place = [&](Ref<SceneObject> who, Vector3 at) {
        // As children of the level the runners are destroyed along with it. They are activated
        // last, so that they wake up in their final place.
        who->transform->SetParent(transform);
        who->transform->position(at);
        who->SetActive(true);
    };
    auto game = GameManager::Instance;
    place(game->runner, playPos);
    // The rival is loaded for each level, which keeps the load count the same, and is dropped here
    // if the level has none. The member is emptied before the object is destroyed.
    if (isAiLevel) place(game->aiRunner, aiPos);
    else DestroyNow(std::exchange(game->aiRunner, nullptr));
}

void Level::OnStartGame() {
    for (auto& box : rootTran->GetComponentsInChildren<BoxCollider>())
        if (box->name() == "Left Wall" || box->name() == "Right Wall") box->object->tag = TagsDefine::TagWall;

    List<Ref<Transform>> pieces;
    // Only direct children of the root on the terrain layer count as pieces of the track.
    for (auto& piece : rootTran->children())
        if (piece->object->layer == LayerDefine::LAYER_TERRAIN) pieces.Add(piece);
    sortTerrainList = {};
    totalDistance = 0;
    // Chains the pieces by always taking the one nearest to the last, beginning at startTran. The
    // order is right only if the following piece is nearer than any other still left, which
    // matters where a track bends back close to itself. The way from startTran to the first piece
    // is not added: a start at -5 with pieces at 0, 30 and 60 gives a length of 60.
    for (auto last = startTran; !pieces.empty(); last = sortTerrainList.Last()) {
        auto fromLast = [&](auto& piece) { return Vector3::Distance(last->position(), piece->position()); };
        auto next = std::ranges::min_element(pieces, {}, fromLast);
        if (!sortTerrainList.empty()) totalDistance += fromLast(*next);
        sortTerrainList.Add(*next);
        pieces.erase(next);
    }
}

// On the ground, the piece underfoot is certain, even if the pivot of another is nearer. The hit
// may be a child of the piece, hence the search by ancestry. Ground outside the list gives null.
// In the air, or if the line misses, the nearest pivot decides.
Ref<Transform> Level::GetNearestTerrain(Ref<Transform> runner) const {
    const Vector3 at = runner->position();
    if (runner->GetComponent<CharacterController>()->isGrounded())
        if (auto hit = Physics::Linecast(at, at - runner->up(), LayerDefine::LAYERMASK_TERRAIN)) {
            auto piece = std::ranges::find_if(sortTerrainList, [&](auto& p) { return hit.transform->IsChildOf(p); });
            return piece == sortTerrainList.end() ? nullptr : *piece;
        }
    auto nearest = std::ranges::min_element(sortTerrainList, {}, [&](auto& p) { return Vector3::Distance(at, p->position()); });
    return nearest == sortTerrainList.end() ? nullptr : *nearest;
}

float Level::CalculateCurDistance(Ref<Transform> runner) const {
    auto piece = GetNearestTerrain(runner);
    int k = piece ? sortTerrainList.IndexOf(piece) : -1;
    // Covers the first piece, an unknown one and a list that is still empty: the straight distance
    // from the start has to do.
    if (k < 1) return Vector3::Distance(runner->position(), startTran->position());
    // Measured from the piece before, since a distance has no sign and could not tell whether the
    // runner is short of the present pivot or beyond it. With pivots at 0, 30 and 60 and a runner
    // at 62 on the last, this gives 32, and the loop adds 30 for the first gap: 62.
    float distance = Vector3::Distance(runner->position(), sortTerrainList[k - 1]->position());
    for (int i = 1; i < k; ++i) distance += Vector3::Distance(sortTerrainList[i - 1]->position(), sortTerrainList[i]->position());
    return distance;
}

}
