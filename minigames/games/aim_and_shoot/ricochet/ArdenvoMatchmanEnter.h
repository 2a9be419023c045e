#pragma once
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/PemoskiEnter.h"

// The twin of the ricochet game. Each class is the other game's, but for what it overrides.
namespace ArdenvoMatchman {
using namespace engine;

class CSVDataLoader : public Pemoski::CSVDataLoader {};

class ArdenvoMatchmanEnter : public tq::GameEntry, public tq::Singleton<ArdenvoMatchmanEnter> {
public:
    std::string s_levelInfo, s_commInfo, s_specialInfo;        // shown by UIController

    int currentLevelID() const { return std::max(levelId, 1); }
    void InitInfo(const std::string& levelInfo, const std::string& commInfo, const std::string& specialInfo);
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Pause() override;
    void Resume() override;
    void Success() { End(true); }                              // each call sends a message, and so does each Fail
    void Fail() override;
    void Close() override;
    std::string LevelPath(int levelId) const override;

private:
    void End(bool won);
};

class LevelGameController : public Pemoski::LevelGameController {
public:
    Ref<Pemoski::UIButton> backButton, restartButton;

    void Start() override;
    void EnemyDead() override { if (--enemyCount <= 0) DetectGameResult(); }
    void DetectGameResult() override;
    void Game_Quit() override;
    void ReLoadScene() override;
    void AddUIButtonEvent();
    void CloseButton();

protected:
    const List<Pemoski::CSVABData>& Table() const override { return tq::Singleton<CSVDataLoader>::Instance()->CSVDataList; }
    std::string Label() const override { return Format("第{}关", levelID); }
    void Quieten() override {}
    Ref<tq::GameEntry> Entry() const override { return ArdenvoMatchmanEnter::Instance(); }
    void Report(bool won) override;
};

// The host's texts on the HUD.
class UIController : public Component {
public:
    Ref<Text> TopTip, CommonTip, SpecialTip;
    void Start() override;
    void InitTip();
};

class TestTagDebug : public Component {
public:
    void Start() override { LogInfo(Format("当前物体{}-- tag:{}", name(), object->tag)); }
};

}
