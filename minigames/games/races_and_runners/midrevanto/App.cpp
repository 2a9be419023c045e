#include "minigames/games/races_and_runners/midrevanto/App.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/lighting.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/MiDrevantoEnter.h"
#include "minigames/games/races_and_runners/midrevanto/Track.h"

using namespace engine;

DESCRIBE(MiDrevanto::Polygon) {
    STATE(pointList, hasBorder, mLeftBorder, mRightBorder, mType)
    VIEWS(length)
    METHODS(print)
}
DESCRIBE(MiDrevanto::landResult) {
    STATE(hasBorder, overLand, leftBorder, rightBorder, type)
    METHODS(ToString)
}
DESCRIBE(MiDrevanto::ObjectPool) {
    STATE(item, pool, list)
    VIEWS(length)
    METHODS(Get, Put, PutAll, Gen)
}
DESCRIBE(MiDrevanto::App) {
    STATICS(mainCamera, enemies, obstacles, props, terrains, hitEffects, ending, bosses, boss, ui, hero, ground, audioManager,
            mainCameraScript, light, main, canvas, Finish, Fail)
    STATICS(currentLevel, maxLevel, passLv, heroLv, bossLife, battleCountdown, QTE, winMark, controllable, playerInited, initedGame,
            initedLevel, _initProgress, mainCameraDefaultPos, polygons)
    STATICS(curSceneIdx, desertScene, waterScene, iceScene, volcanoScene, desertLight, waterLight, iceLight, volcanoLight)
    VIEWS(startProgress)
    METHODS(Init, InitScene, StartGame, GameOver, OverLand, ContainsPoint)
}

namespace MiDrevanto {

std::string Lang(int id, const std::string& value) { return Replace(TinyStaticData::TinyLang::Get(id), "{0}", value); }

Routine After(float seconds, Callback<void()> then) {
    co_await Seconds(seconds);
    then.Try();
}

// ---- objects used again --------------------------------------------------------------------------------------------------------

ObjectPool::ObjectPool(Ref<Transform> original) : item(original) { item->object->SetActive(false); }

Ref<Transform> ObjectPool::Gen() { return Instantiate(item->object, item->parent())->transform; }
Ref<Transform> ObjectPool::Get() {
    if (!pool.empty()) return pool.Take(0);
    list.Add(Gen());
    return list.Last();
}
void ObjectPool::Put(Ref<Transform> node, Ref<Transform> root) {
    if (!list.Contains(node) || pool.Contains(node)) return;
    pool.Add(node);
    node->SetParent(root);
    node->object->SetActive(false);
}
void ObjectPool::PutAll(Ref<Transform> root) {
    for (auto& node : list) Put(node, root);
}

// ---- building a level ----------------------------------------------------------------------------------------------------------

constexpr int StartParts = 7;
constexpr int LevelsAScene = 4, Scenes = 4;

void App::startProgress(int v) {
    _initProgress = v;
    if (v != StartParts) return;
    _initProgress = 0;
    initedGame = true;
    InitScene();
}

void App::Init(Ref<Main> from) {
    ui = from->viewMgr;
    hero = from->player->GetComponent<Hero>();
    enemies = from->enemies->transform;
    obstacles = from->obstacles->transform;
    props = from->props->transform;
    terrains = from->terrains->transform;
    hitEffects = from->hitEffects->transform;
    ending = from->ending->transform;
    ground = from->ground->GetComponent<GroundManager>();
    bosses = from->bosses->transform;
    boss = from->boss->transform;
    mainCamera = from->mainCamera->transform;
    mainCameraScript = mainCamera->GetComponentInParent<CameraBox>();
    mainCameraScript->followHero = false;
    mainCameraDefaultPos = mainCameraScript->mainCameraDefaultPos;
    light = from->directionalLight;
    audioManager = from->audioManager;
    main = from->object;
    canvas = from->canvas;
    currentLevel = from->levelId;
    CountIn();
}

void App::InitScene(int, bool, int) {
    polygons.clear();
    winMark = false;
    maxLevel = std::max(maxLevel, currentLevel);
    canvas->GetComponent<KeyBoard>()->touched = false;
    initedLevel = playerInited = false;
    LogInfo("初始化场景");
    main->GetComponent<LevelData>()->LoadLevelData(currentLevel, [] { BuildScene(); });
}

void App::BuildScene() {
    const auto entry = MiDrevantoEnter::Instance();
    if (entry->over()) return;  // the host ended the level while it was loading
    LogInfo("完成加载数据");
    ground->Init();
    On<ObstacleManager>(obstacles)->Init();
    On<PropManager>(props)->Init();
    On<MonsterManager>(enemies)->Init();
    const auto manager = On<BossManager>(bosses);
    manager->Init();
    hero->Init(heroLv);
    On<HitEffectManager>(hitEffects)->Init();
    mainCameraScript->Reset();
    hero->ComparePowerAll();

    curSceneIdx = currentLevel / LevelsAScene % Scenes;
    QTE = currentLevel % LevelsAScene == LevelsAScene - 1;
    manager->setBoss(curSceneIdx);  // first, for it is the shown one that is told to stand still
    boss->object->SetActive(true);
    const auto monster = On<Monster>(boss);
    monster->flying = false;
    monster->enableCollision = true;
    monster->PlayIdle();
    monster->ShowLevel(false);
    monster->shadowGo->SetActive(true);
    boss->localEulerAngles({0, 180, 0});
    boss->localPosition({0, 0, 4});
    initedLevel = true;

    for (int i = 0; i < Scenes; ++i) main->transform->Find(Format("Terrains/Sky/{}", i))->object->SetActive(false);
    main->transform->Find(Format("Terrains/Sky/{}", curSceneIdx))->object->SetActive(true);
    const Color fogs[] = {desertScene, waterScene, iceScene, volcanoScene}, lights[] = {desertLight, waterLight, iceLight, volcanoLight};
    light->SetActive(true);
    const auto sun = light->GetComponent<Light>();
    sun->color = lights[curSceneIdx];
    RenderSettings::sun = sun;
    RenderSettings::fog = true;
    RenderSettings::fogColor = fogs[curSceneIdx];
    ground->ChangeScene(curSceneIdx);
    RenderSettings::fogMode = FogMode::Linear;
    RenderSettings::fogStartDistance = 10;
    RenderSettings::fogEndDistance = 70;
    On<TerrainManager>(terrains)->Init(curSceneIdx);
    On<Ending>(ending)->Init();
    StartGame();
    entry->SetPlayingState();
}

void App::TellResult() {
    ui->Hide("info");
    (winMark ? Finish : Fail).Try();
}

void App::StartGame() {
    ui->Show("info");
    const auto info = Info();
    info->BreakEvaluation();
    controllable = true;
    info->ShowStartTip();
}

void App::Forget() {
    for (auto* node : {&mainCamera, &enemies, &obstacles, &props, &terrains, &hitEffects, &ending, &bosses, &boss}) *node = nullptr;
    for (auto* object : {&light, &main, &canvas}) *object = nullptr;
    ui = nullptr;
    hero = nullptr;
    ground = nullptr;
    audioManager = nullptr;
    mainCameraScript = nullptr;
    Finish = Fail = {};
    polygons.clear();
    controllable = playerInited = initedGame = initedLevel = winMark = false;
    _initProgress = 0;
}
static const AtStage stopped(Stage::Stopped, App::Forget);
static const BeginsAnew levels(App::maxLevel, App::passLv);

// ---- where there is land -------------------------------------------------------------------------------------------------------

Polygon::Polygon(List<float> points, int type, float leftBorder, float rightBorder)
    : pointList(std::move(points)),
      hasBorder(type < 100 && (type < 1 || type > 6)),
      mLeftBorder(leftBorder),
      mRightBorder(rightBorder),
      mType(type) {}

std::string Polygon::print() const {
    std::string text = "list==>";
    for (int i = 0; i + 1 < length(); i += 2) text += Format("==>({:.1f}, {:.1f})", pointList[i], pointList[i + 1]);
    return text;
}
std::string landResult::ToString() const {
    const auto word = [](bool b) { return b ? "True" : "False"; };
    return Format("{{ hasBorder: {} overLand: {} }}", word(hasBorder), word(overLand));
}

landResult App::OverLand(float pointX, float pointY) {
    for (auto& area : polygons)
        if (!IsWall(area.mType) && ContainsPoint(area, pointX, pointY))
            return {area.hasBorder, true, area.mLeftBorder, area.mRightBorder, area.mType};
    return {};
}

// Counts the edges that a ray to the right crosses. A corner is never inside; neither is an edge, but for those along x.
bool App::ContainsPoint(const Polygon& polygon, float pointX, float pointY) {
    struct Corner {
        float x, z;
        bool here() const { return x == 0 && z == 0; }
    };
    const int corners = polygon.length() / 2;
    if (!corners) return false;
    auto corner = [&](int i) { return Corner{polygon.pointList[2 * i] - pointX, polygon.pointList[2 * i + 1] - pointY}; };

    bool up = false;  // the last edge that wasn't level went so
    float before = corner(corners - 1).z;
    for (int i = 0; i < corners; ++i) {
        const Corner c = corner(i);
        if (c.here()) return false;
        if (c.z != before) up = before < c.z;
        before = c.z;
    }
    int count = 0;
    Corner b = corner(corners - 1);
    for (int i = 0; i < corners; ++i) {
        const Corner from = std::exchange(b, corner(i));
        if ((from.z < 0 && b.z < 0) || (from.z > 0 && b.z > 0) || (from.x < 0 && b.x < 0)) continue;
        if (from.z == b.z) {
            if (std::min(from.x, b.x) < 0) return true;
            continue;
        }
        const float x = from.x - from.z * (b.x - from.x) / (b.z - from.z);
        const bool rises = from.z < b.z;
        if (x == 0) return false;
        if (x > 0 && (from.z != 0 || up != rises)) ++count;  // where it passes through a corner, the edge before has counted
        up = rises;
    }
    return count % 2 != 0;
}

}
