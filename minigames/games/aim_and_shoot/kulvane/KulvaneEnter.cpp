/*
 * Loads the files of a level in two passes, builds its scene, and takes everything down again. The
 * first pass brings the fixed files, among them the tables from which the second list of names is
 * read, so the order of the passes can't change. The scene is built only when both are through,
 * and the loaders call back later, so the entry is asked once more whether it has finished in the
 * meantime. Tearing down clears state that outlives the scene object, such as packages, timers and
 * views, so that the next level starts from nothing.
 */
#include "minigames/games/aim_and_shoot/kulvane/KulvaneEnter.h"
#include "engine/data/text.h"
#include "engine/draw/lighting.h"
#include "minigames/games/aim_and_shoot/kulvane/Windows.h"
#include "minigames/kits/brain_teaser/fork/Managers.h"

DESCRIBE(Kulvane::ZrGame::GameConst) { CONSTANTS(GameName, GameFrameRate, UpdateMode, UseAssetBundle) }
DESCRIBE(Kulvane::ZrGame::SceneName) { VALUES(Main, Login, Game, Battle) }
DESCRIBE(Kulvane::ZrGame::SceneConst) {}
DESCRIBE(Kulvane::ZrGame::SceneLoader) {}
DESCRIBE(Kulvane::ZrGame::KulvaneEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(restartcallback, enviromentRoot)
    METHODS(Finish, SetList, HideThing, ResetThing)
}
DESCRIBE(Kulvane::ZrGame::EnvironmentCameraController, engine::Component) {
    FIELDS(m_cameraTransList)
    METHODS(SetCameraVisible, SetAmbientLight)
}
DESCRIBE(Kulvane::ZrGame::LevelEnter, starter::LevelEnter) {}

namespace Kulvane::ZrGame {
using package::Packages, package::Root;
using ZrCore::ExUIPackage, ZrCore::InstanceManager, ZrCore::TimerUtils;

// ---- what is loaded ----------------------------------------------------------------------------------------------------------------

constexpr auto BattleRoot = "battle/battleroot";
constexpr auto PackageList = "config/json/ui_packagedata.json", BattleScreens = "assetbundle/ui/battle/battle_fui.bytes";

// Level 3 gives "config/battle/battle_3.json". The loading list and the exception in TellOfMissing
// both go through here, so they agree on the name.
static std::string BattleFile(int level) { return Format("config/battle/battle_{}.json", level); }

List<std::string> KulvaneEnter::StaticAssets() const {
    List<std::string> names;
    for (auto table : {"config", "enemy", "level", "weapon", "weapongrow"}) names.Add(Format("release/json/{}.json", table));
    names.AddRange({PackageList, BundleLoader::SubBattlePath(BattleRoot)});
    for (auto shader : {"package_image", "package_text", "package_bitmapfont", "addon/blurfilter"})
        names.Add(Format("shaders/{}.shader", shader));
    names.AddRange({BattleScreens, "assetbundle/ui/common/common_fui.bytes"});
    // The number is how many atlas pictures a package has. For res_common, 2 gives
    // res_common_atlas0.png and res_common_atlas1.png, followed by one res_common_fui.bytes.
    for (auto [package, atlases] : {std::pair{"font_special", 1}, {"res_animation", 1}, {"res_battle", 1}, {"res_common", 2}}) {
        const std::string stem = Format("assetbundle/ui/{}/{}", package, package);
        for (int i = 0; i < atlases; ++i) names.Add(Format("{}_atlas{}.png", stem, i));
        names.Add(stem + "_fui.bytes");
    }
    names.AddRange({"assetbundle/audio/bgm.mp3", "assetbundle/audio/tamsel1.wav", BattleFile(levelId)});
    for (auto made : {"role/lead", "ui/com_rolehead", "hiteffect/burst", "hiteffect/hit_barrel", "hiteffect/hit_rock", "hiteffect/hit_role",
                      "hiteffect/hit101", "effect/smoke", "effect/jumpsmoke", "effect/ghost"})
        names.Add(BundleLoader::SubBattlePath(Format("battle/{}", made)));
    names.AddRange({"assetbundle/ugui/ugui.spriteatlas", "assetbundle/ugui/battlefailview.prefab"});
    return names;
}

// Reads the weapon and level tables, so it may be called only after StaticAssets has been loaded.
// Two targets with the same model put its name in the list twice.
List<std::string> KulvaneEnter::DynamicAssets() const {
    List<std::string> names;
    auto addTemplate = [&](const std::string& name) {
        // A table may leave a path blank, which names no file. The rest is lowered, as the fixed
        // names are written in lower case too.
        if (!name.empty()) names.Add(Lower(BundleLoader::SubBattlePath(name)));
    };
    const auto weapon = ReadWeapon();
    for (auto& part : {weapon->weaponPath, weapon->shootPath, weapon->bulletPath, weapon->atkEffect}) addTemplate(part);
    // For a level that the table doesn't hold, only the weapon's files are named.
    if (auto level = LevelStatic::I()->GetById(levelId))
        for (auto& target : TargetsOf(*level)) {
            addTemplate(target.modelPath);
            if (!target.aiFile.empty()) names.Add("config/battle/ai/" + target.aiFile + ".json");
        }
    return names;
}

// A level without a battle file is one whose objects all stand at the fixed point.
void KulvaneEnter::TellOfMissing(const List<std::string>& names) const {
    // This only logs. Loading goes on, and EnterGame tests again for the few files it can't do
    // without.
    for (auto& name : names)
        if (name != BattleFile(levelId) && !BundleLoader::LoadObject(BundleLoader::FullPath(name)))
            LogError("no such asset: " + BundleLoader::FullPath(name));
}

// ---- the level ---------------------------------------------------------------------------------------------------------------------

void KulvaneEnter::Open(int level, tq::Loader load, tq::Messager report) {
    // A second call during loading is dropped before it can replace the level, the loader or the
    // messenger.
    if (State() == tq::GAME_STATE::LOADING) return;
    LoggingEntry::Open(level, std::move(load), std::move(report));
    Input::multiTouch(false);
    // Shader files are found by a flat name: "a/b" is looked up as "shaders/a_b.shader".
    Packages::findShader = [](const std::string& name) {
        return BundleLoader::LoadShader("shaders/" + Replace(name, "/", "_") + ".shader");
    };
    // TearDown leaves the lock on, so it has to be lifted before anything in the new level starts
    // a timer.
    TimerUtils::RemoveLock = false;
    const auto fixed = StaticAssets();
    // The callback takes its own copy of the list, since it may run after Open has returned.
    kits::LoadInTurn(loader, kits::cacheOf<BundleLoader>, fixed, [=, this] {
        TellOfMissing(fixed);
        Plays();
        const auto named = DynamicAssets();
        kits::LoadInTurn(loader, kits::cacheOf<BundleLoader>, named, [=, this] {
            TellOfMissing(named);
            if (!finished()) EnterGame();  // else it was failed while it was loading
        });
    });
}

void KulvaneEnter::EnterGame() {
    // Without one of these there is nothing to show, so it returns before any setting or object is
    // made. TellOfMissing has already logged which one is absent.
    for (const std::string& needed : {BundleLoader::SubBattlePath(BattleRoot), std::string(PackageList), std::string(BattleScreens)})
        if (!BundleLoader::LoadObject(BundleLoader::FullPath(needed))) return;
    Time::targetFrameRate(GameConst::GameFrameRate);
    ZrCore::ResourceLoad.EnableAssetBundle = GameConst::UseAssetBundle;
    Root::Instance()->SetDesignResolution(1080, 1920);
    // Package data is static, so leftovers are cleared before the shared package is loaded.
    ExUIPackage::ClearAllData();
    ExUIPackage::LoadPackage("Res_Common");

    gameObj = CreateObject("EnvironmentRoot");
    auto battle = BundleLoader::LoadBattleAndInstantiate(BattleRoot, gameObj->transform);
    battle->name("Battle");
    if (auto cameras = battle->GetComponent<EnvironmentCameraController>()) {
        cameras->SetCameraVisible(true);
        cameras->SetAmbientLight(1, 1, 1);
    }
    RenderSettings::fog = true;

    auto window = Root::Instance()->Create<WndBattleMain>();
    window->ShowWnd();
    // The level is started only when showing the window gave it content.
    if (window->content()) window->OnStartEvent(levelId);
}

// Once the battle has set restartcallback, a reset restarts the level inside the standing scene
// and loads nothing again. Without it, a finished entry never got that far, and the base class
// handles the reset.
void KulvaneEnter::Reset() {
    if (!open()) return;
    if (!restartcallback && finished()) return LoggingEntry::Reset();  // its loading was given up
    LogInfo("Reset");
    BeginRun();
    restartcallback.Try();
}

void KulvaneEnter::TearDown() {
    restartcallback = {};
    enviromentRoot = {};
    BundleLoader::Clear();
    LoggingEntry::TearDown();
    InstanceManager::Destroy();
    package::ValueTween::KillAll();
    // A level that was given up while loading may have no Root, so it is asked for before Instance
    // is used.
    if (Root::Exists()) Root::Instance()->Dispose();
    Packages::RemoveAll();
    ExUIPackage::ClearAllData();
    TimerUtils::RemoveLock = true;  // objects that are still going can't start one
    package::Timers::RemoveAll();
    ZrCore::ViewStack::Instance().Clean();
    list_.clear();
}

// Scripts hand in the list through SetList, and an entry may be empty or gone by now.
void KulvaneEnter::HideThing() {
    for (auto& thing : list_)
        if (thing) thing->SetActive(false);
}

// ---- its cameras -------------------------------------------------------------------------------------------------------------------

void EnvironmentCameraController::Awake() {
    for (auto& camera : GetComponentsInChildren<Camera>()) m_cameraTransList.Add(camera->transform);
}
// Works on the transforms that Awake gathered, and switches whole camera objects, not just their
// components.
void EnvironmentCameraController::SetCameraVisible(bool visible) {
    for (auto& camera : m_cameraTransList) camera->object->SetActive(visible);
}
void EnvironmentCameraController::SetAmbientLight(float r, float g, float b) { RenderSettings::ambientLight = {r, g, b, 1}; }

}
