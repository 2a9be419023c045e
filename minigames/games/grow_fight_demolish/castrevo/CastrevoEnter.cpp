/*
 * Opens a level by loading its parts one after another and then putting them together. Open loads
 * the root, BuildRoot reads the level's numbers from two tables, BuildSite picks the building, and
 * Equip supplies car, hook and rope. Each step runs when the load before it has finished and
 * relies on what the earlier ones stored in gameObj, building_ and rope_. The root stays inactive
 * until Equip, which then lets LevelBehaviour::Init connect everything. A missing table row or
 * building ends the chain in NoSuchLevel.
 */
#include "minigames/games/grow_fight_demolish/castrevo/CastrevoEnter.h"
#include "minigames/games/grow_fight_demolish/castrevo/BuilderBroken.h"
#include "minigames/games/grow_fight_demolish/castrevo/GameManager.h"
#include "minigames/games/grow_fight_demolish/castrevo/HookController.h"
#include "engine/data/text.h"
#include "framework/core/GameSchemeProxy.h"

DESCRIBE(Castrevo::CastrevoEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(carPrefabs, hookPrefabs, ropePrefabs)
    STATICS(TapToStart)
    METHODS(Success, StringConvertFloat)
}
DESCRIBE(Castrevo::LevelEnter, engine::Component) {
    FIELDS(gameCamera, moveHookCamera, dragCamera, tutorialCamera, CarMoveAudio, HookDownAudio, RopeMoveAudio, BuildBreakAudio,
           ropeLengthConfig, levelBuilderConfig)
    STATE(levelBehaviour)
}
DESCRIBE(Castrevo::GlommetObjectPool, kits::GlommetObjectPool) {}
DESCRIBE(Castrevo::ObjectPoolManager, kits::GlommetPools) { VIEWS(Instance) }
DESCRIBE(Castrevo::Levels, engine::Component) { FIELDS(allLevel) }
DESCRIBE(Castrevo::Prefabs, engine::Component) { FIELDS(prefabList) }
DESCRIBE(Castrevo::RopeSolverController, engine::Component) {
    FIELDS(ropeFollowCarTargetTran, ropeFollowHookTargetTran, ropeFollowHookTargetTran2)
}
DESCRIBE(Castrevo::LevelBehaviour, engine::Component) {
    FIELDS(carParent, ropeSolverParent, hookParent, player, arrow, Build_Full, Build_Debris)
    STATE(carController, ropeSolverController, hookController, ropeLength)
}

namespace Castrevo {

constexpr int LevelWord = 7706;
static const std::string Folder = "dezororevo/castrevo/prefab/";

void LevelEnter::Init(int levelId) {
    auto word = Dravo::Common::GameSchemeProxy::Lang::Get(LevelWord);
    // Without a text for the word the label still shows the number, after a space.
    UIManager::Instance()->levelNumberText->text(Format("{} {}", word.value_or(""), levelId));
}

// ---- loading -------------------------------------------------------------------------------------------------------------------------

float CastrevoEnter::StringConvertFloat(const std::string& text) { return float(ToNumber(text).value_or(0)); }

// The cells of a level's line, counted after the header and without empty lines; none when there is no such line, or it is too short.
static List<float> RowOf(const Ref<TextAsset>& table, int level, int columns) {
    auto lines = Split(table ? table->text : "", "\n");
    List<float> cells;
    // Starting at 1 skips the header. Empty lines are tested first and so don't count down; for
    // level 2, a header, A, an empty line and B give B. After the match level goes below zero, so
    // no second line is added.
    for (int i = 1; i < lines.count(); ++i)
        if (!Trim(lines[i]).empty() && --level == 0)
            for (auto& cell : Split(lines[i], ",")) cells.Add(CastrevoEnter::StringConvertFloat(cell));
    // Callers index the cells without checking again, so a short line has to count as missing.
    return cells.count() < columns ? List<float>() : cells;
}

void CastrevoEnter::Open(int level, tq::Loader load, tq::Messager report) {
    // The base class comes first; the steps that follow read levelId.
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(Folder + "levelcomponents/removalandropeminigame.prefab", [this](Ref<Template> t) { BuildRoot(t); });
}

void CastrevoEnter::BuildRoot(Ref<Template> root) {
    gameObj = Instantiate(root);
    KeepAcrossScenes(gameObj);
    Root()->Init(levelId);
    gameObj->SetActive(false);  // awake, but it must not start before the level stands

    // The column counts are the numbers of cells read below, six for the building and two for the
    // rope.
    auto row = RowOf(Root()->levelBuilderConfig, levelId, 6), length = RowOf(Root()->ropeLengthConfig, levelId, 2);
    if (row.empty() || length.empty()) return NoSuchLevel();
    building_ = {int(row[0]), int(row[1]), int(row[2]), row[3], row[4], row[5]};
    rope_ = {int(length[0]), length[1]};
    int id = building_.builderId;
    // The buildings are packed in groups: 3 and 4 share a template, 6 falls through to the last
    // choice, build5_6, and everything from 7 up takes build7_10.
    auto group = id < 3 ? "build1_2" : id < 5 ? "build3_4" : id > 6 ? "build7_10" : "build5_6";
    LoadTemplate(Format("{}levelcomponents/{}.prefab", Folder, group), [this](Ref<Template> t) { BuildSite(t); });
}

void CastrevoEnter::BuildSite(Ref<Template> buildings) {
    Ref<SceneObject> site;
    // The name carries both numbers, so building 3 with difficulty 2 must be called Level_Build3_2
    // in the template.
    for (auto& each : buildings->GetComponent<Levels>()->allLevel)
        if (each->name() == Format("Level_Build{}_{}", building_.builderId, building_.builderDifficultyId)) site = each;
    if (!site) return NoSuchLevel();
    // It is placed under the inactive root, so the building doesn't start before Equip turns the
    // root on.
    Root()->levelBehaviour = Instantiate(site, gameObj->transform)->GetComponent<LevelBehaviour>();
    LoadTemplate(Folder + "levelpart/ropeandhookandcar.prefab", [this](Ref<Template> t) { Equip(t); });
}

void CastrevoEnter::Equip(Ref<Template> parts) {
    auto& list = parts->GetComponent<Prefabs>()->prefabList;
    // The order in the prefab's list matters: car, hook, rope.
    carPrefabs = list[0];
    hookPrefabs = list[1];
    ropePrefabs = list[2];
    // The entry lets go of the prefabs when the session ends, so they aren't held beyond it.
    AtSessionEnd([this] { carPrefabs = hookPrefabs = ropePrefabs = nullptr; });
    gameObj->SetActive(true);
    Root()->levelBehaviour->Init(rope_.length, building_.destroyForceRope, building_.destroyForceGround, building_.destroyForceDebris);
    Plays();
}

// ---- the level -----------------------------------------------------------------------------------------------------------------------

void LevelBehaviour::Init(float length, float builderDestroyForceRope, float builderDestroyForceGround, float builderDestroyForceDebris) {
    ropeLength = length;
    // Inactive children are included, and meshes that already have a rope collider are left as
    // they are. The whole building keeps its exact, not convex, shape.
    for (auto& filter : Build_Full->GetComponentsInChildren<MeshFilter>(true))
        if (filter->sharedMesh && !filter->GetComponent<RopeCollider>()) MakeSolid(filter->object, false);
    for (auto& part : Build_Debris->GetComponentsInChildren<Transform>(true)) part->object->layer = DebrisLayer;
    auto building = Build_Debris->GetComponent<BuilderBroken>();
    // The forces have to be in place before BuilderBroken::Start, which derives its limits for the
    // ground from them.
    building->destroyForceRope = builderDestroyForceRope;
    building->destroyForceGround = builderDestroyForceGround;
    building->destroyForceDebris = builderDestroyForceDebris;
    // The player starts 4 units back and glides to 0 in half a second at the end of this method.
    player->position({0, 0, -4});

    auto entry = CastrevoEnter::Instance();
    carController = Instantiate(entry->carPrefabs, carParent)->GetComponent<CarController>();
    // The car sways by 0.052 to and fro without end, relative to where it stands.
    Tweens::LocalMoveX(carController->car, 0.052f, 1).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);

    hookController = Instantiate(entry->hookPrefabs, hookParent)->GetComponent<HookController>();
    // Each round adds another 180 degrees in 4 seconds, so the hook makes a full turn in 8 seconds
    // without jumping back.
    Tweens::LocalRotateTo(hookController->hook, Vector3(0, 0, 180), 4).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Incremental);
    hookController->overLength = hookController->ropeLength = length;

    auto rope = ropeSolverController = Instantiate(entry->ropePrefabs, ropeSolverParent)->GetComponent<RopeSolverController>();
    // One rope end hangs on the car and two points on the hook. The local position is cleared
    // after the change of parent, so that they sit exactly on their new parents.
    for (auto& [end, to] : {std::pair(rope->ropeFollowCarTargetTran, carController->car),
                            {rope->ropeFollowHookTargetTran, hookController->hook},
                            {rope->ropeFollowHookTargetTran2, hookController->hook2}}) {
        end->SetParent(to);
        end->localPosition({});
    }
    // The hook gets its rope last because the rope is made after it.
    hookController->mainRope = rope->GetComponentInChildren<Rope>();
    hookController->mainRopeCursor = rope->GetComponentInChildren<RopeCursor>();

    Tweens::LocalMoveZ(player, 0, 0.5f);
    ShowBreakable(false);
}

// The whole building and the one made of pieces take turns, so one of them is on while the other
// is off. The level begins with the whole one.
void LevelBehaviour::ShowBreakable(bool breakable) {
    Build_Full->SetActive(!breakable);
    Build_Debris->SetActive(breakable);
}

}
