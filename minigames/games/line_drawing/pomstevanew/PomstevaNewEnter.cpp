/*
 * Starts a level and shows its number. Open loads the shared root first and then the level's
 * template, which is placed under that root, since the second load begins inside the first one's
 * callback. Only when both exist are the developers' panel filled and the game declared to be
 * playing. TitleMng takes the number for its title from the name of the level object.
 */
#include "minigames/games/line_drawing/pomstevanew/PomstevaNewEnter.h"
#include "engine/draw/screen.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/line_drawing/pomstevanew/GameObjectPool.h"

DESCRIBE(PomstevaNew::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(PomstevaNew::PomstevaNewEnter, kits::LoggingEntry) {
    STATE(btnLables, originData)
    VIEWS(Instance, isFail)
    METHODS(Success)
}
DESCRIBE(PomstevaNew::PomstevaNewLevelEnter, starter::LevelEnter) { METHODS(Chongzhi) }
DESCRIBE(PomstevaNew::TitleMng, engine::Component) { FIELDS(titleText) }

namespace PomstevaNew {

constexpr int LevelWord = 3014;        // among the main game's texts
constexpr float SlimmestTablet = 1.5;  // height by width: from there on it is a phone

static std::string PathOf(const std::string& part) { return "dezororevo/pomstevanew/prefab/levelcomponents/" + part + ".prefab"; }

void PomstevaNewEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // The manager is a singleton, so a level's pools would otherwise outlast it and still be found
    // by name in the next.
    AtSessionEnd([] { GameObjectPoolManager::Instance()->Destroy(); });
    LoadTemplate(PathOf("minigame"), [this](auto game) {
        gameObj = Instantiate(game);
        LoadTemplate(PathOf(Format("le{}", levelId)), [this](auto level) {
            auto built = Instantiate(level, gameObj->transform);
            // A screen of 1080 by 1920 has a ratio of 1.78 and gets 0; one of 1536 by 2048 has
            // 1.33 and gets 1.
            if (auto scaler = built->template GetComponentInChildren<CanvasScaler>())
                scaler->match(float(Screen::height) / float(Screen::width) < SlimmestTablet ? 1 : 0);
            auto win = [this] { Success(); };
            btnLables = kits::NamedActions(this, win, "Success");
            gameObj->GetComponent<PomstevaNewLevelEnter>()->Init(levelId, kits::InOrder(btnLables));
            Plays();
            KeepAcrossScenes(gameObj);
        });
    });
}

// "le12(Clone)" is level 12.
void TitleMng::OnEnable() {
    const std::string level = transform->parent()->parent()->name();
    // Cuts at the bracket and then drops the two letters in front: "le12(Clone)" becomes "le12"
    // and then "12". A name without a bracket is kept up to its end. The title must sit exactly
    // two levels below the named object.
    const auto number = level.substr(0, level.find('(')).erase(0, 2);
    titleText->text(Dravo::Common::GameSchemeProxy::Lang::Get(LevelWord).value_or("") + " " + number);
}

}
