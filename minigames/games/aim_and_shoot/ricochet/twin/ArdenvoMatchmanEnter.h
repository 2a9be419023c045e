#pragma once
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"

// The twin of the ricochet game. Each class is the other game's, but for what it overrides.
namespace ArdenvoMatchman {
using namespace engine;

class CSVDataLoader : public Pemoski::CSVDataLoader {
public:
    static Ref<CSVDataLoader> Instance() { return tq::Singleton<CSVDataLoader>::Instance(); }
};

class ArdenvoMatchmanEnter : public Pemoski::RicochetEnter, public tq::Singleton<ArdenvoMatchmanEnter> {
public:
    std::string s_levelInfo, s_commInfo, s_specialInfo;  // shown by UIController

    ArdenvoMatchmanEnter() { tellsEach = true; }
    void InitInfo(const std::string& levelInfo, const std::string& commInfo, const std::string& specialInfo);
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Success() { Report(true); }
    Ref<Pemoski::CSVDataLoader> table() const override { return CSVDataLoader::Instance(); }

private:
    std::string folder() const override { return "ardenvomatchman"; }
    void RemoveLevel() override { TearDown(); }
    void EndPlay() override;
};

class LevelGameController : public Pemoski::LevelGameController {
public:
    static Ref<LevelGameController> instance;
    static Ref<LevelGameController> Instance() { return instance; }

    Ref<Pemoski::UIButton> backButton, restartButton;

    void Start() override;
    void EnemyDead() override {
        if (--enemyCount <= 0) DetectGameResult();
    }
    void DetectGameResult() override;
    void Game_Quit() override;
    void ReLoadScene() override;
    void AddUIButtonEvent();
    void CloseButton();

protected:
    bool TakeOver() override;
    std::string Label() const override { return Format("第{}关", levelID); }
    void Quieten() override {}
    Ref<Pemoski::RicochetEnter> Entry() const override { return ArdenvoMatchmanEnter::Instance(); }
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
