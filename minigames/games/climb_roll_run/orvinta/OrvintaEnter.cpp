/*
 * Opens and closes a level for the host. Loading is a chain in which each template's callback
 * starts the next step: the root, the object root, the scenery, and last the level's own
 * components. Only then does the root get its table of actions and play begin. Closing ends the
 * game without a result and empties the register.
 */
#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

using namespace engine;

DESCRIBE(Orvinta::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Orvinta::OrvintaEnter, kits::LoggingEntry) {
    STATE(btnLables, originData, prompt1, prompt2)
    VIEWS(Instance, promptStr1, promptStr2)
    METHODS(Finish)
}
DESCRIBE(Orvinta::OrvintaLevelEnter, kits::ResultRelay) {
    FIELDS(itemList)
    METHODS(Init, Chongzhi)
}

namespace Orvinta {

// ---- loading -------------------------------------------------------------------------------------------------------------------

static std::string PathOf(const std::string& part) { return "dezororevo/orvinta/prefab/levelcomponents/" + part + ".prefab"; }

void OrvintaEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // Comes before any loading, since GetSceneid and the components' Awake methods look up the
    // level's row by it.
    Game()->leveNum = level;
    LoadTemplate(PathOf("minigame"), [this](auto root) {
        gameObj = Instantiate(root);
        LoadTemplate(PathOf("objectroot"), [this](auto t) { LoadScenery(Instantiate(t, gameObj->transform)); });
    });
}

void OrvintaEnter::LoadScenery(Ref<SceneObject> objectRoot) {
    int scene = Game()->GetSceneid();
    LogInfo(Format("当前加载的场景11是：{}", LevelData::Getdata().changjing));
    LogInfo(Format("当前加载的场景22是：{}", scene));
    LoadTemplate(PathOf(Format("scene{}", scene)), [this, objectRoot](auto t) {
        // Entered before the level's own template is created, because Manager::Start moves this
        // object to its place.
        Game()->changj = Instantiate(t, objectRoot->transform);
        LoadLevel();
    });
}

void OrvintaEnter::LoadLevel() {
    LoadTemplate(PathOf(Format("cj{}", levelId)), [this](auto t) {
        Instantiate(t, gameObj->transform);
        // Has to precede Init, which stores the table in the root.
        btnLables = kits::NamedActions(this, [this] { Finish(); });
        gameObj->GetComponent<OrvintaLevelEnter>()->Init(levelId, btnLables);
        Plays();
        KeepAcrossScenes(gameObj);
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void OrvintaEnter::EndPlay() {
    auto game = Game();
    // With this set, a later FirstManager::GameOver returns at once, without effect, sound or
    // report. Both entries are tested because they are empty until the level's components have
    // entered themselves.
    if (game->onemanager) game->onemanager->isgame = true;
    if (game->aikongzhi) game->aikongzhi->GameOver();
}

void OrvintaEnter::Close() {
    LoggingEntry::Close();
    // Forgetting while another level is open would wipe the entries its components have already
    // made, and its level number is in use.
    if (!open()) Game()->Forget();  // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void OrvintaLevelEnter::Init(int, const kits::ActionTable& btnNames) {
    Game()->uicontolr = Ref(this);
    zidian = btnNames;
}
void OrvintaLevelEnter::Chongzhi() { DestroyNow(object); }

}
