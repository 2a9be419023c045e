#pragma once
#include "minigames/host/components/ScrollRectItem.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/LevelRelays.h"

// Orvinta: a ball climbs a pole on the knives that the player throws into it, in a race against an AI's ball.
namespace Orvinta {
using namespace engine;

struct GameDataDemo {
    int gold = 0, score = 0;
};

// The game's entry object. It loads a level in four steps; the templates' components find each other through MyGameManager.
class OrvintaEnter : public kits::LoggingEntry, public tq::Singleton<OrvintaEnter> {
public:
    kits::ActionTable btnLables;               // for the level's root, new with every level
    std::shared_ptr<GameDataDemo> originData;  // the game stores nothing yet
    std::string prompt1 = "长按投掷匕首，插满楼层后胜利。", prompt2 = "比对手先到达顶峰才算胜利！";

    const std::string& promptStr1() const { return prompt1; }
    void promptStr1(const std::string& v) { prompt1 = v.empty() ? prompt1 : v; }
    const std::string& promptStr2() const { return prompt2; }
    void promptStr2(const std::string& v) { prompt2 = v.empty() ? prompt2 : v; }

    OrvintaEnter() { suspendTells = tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Close() override;
    void Finish() { Report(true, "Finish", tq::GAME_STATE::SUSPEND); }  // the level is won

private:
    void EndPlay() override;
    void LoadScenery(Ref<SceneObject> objectRoot);
    void LoadLevel();
};

// The root of a level: through it the game reports its end.
class OrvintaLevelEnter : public kits::ResultRelay {
public:
    Ref<UI::UGUIExtendMini::ScrollRectItem> itemList;

    void Init(int levelId, const kits::ActionTable& btnNames);
    void Chongzhi();
};

}
