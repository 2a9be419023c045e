#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/FollowCamera.h"

// A runner carries bricks on its back and bridges the sea with them.
namespace UbGrevitta {
using namespace engine;

class PlayerController;
class UbGrevittaEnter;

// One number of the game.
struct TBGameConfig {
    int Id = 0;
    std::string Name;
    float FloatParam = 0;
};

// The numbers of the game. Those that say how long a prop lasts go by its type.
class TBMGameConfig : public Object, public tq::Singleton<TBMGameConfig> {
public:
    static constexpr int RunnerSpeed = 10001, SpeedUpFactor = 30001;

    static Ref<TBMGameConfig> I() { return Instance(); }
    std::shared_ptr<TBGameConfig> GetDataById(int id) const;  // none for an unknown one
    bool HaveDate(int id) const { return GetDataById(id) != nullptr; }
    const List<std::shared_ptr<TBGameConfig>>& Datas() const { return rows_; }

private:
    const List<std::shared_ptr<TBGameConfig>> rows_ = {std::make_shared<TBGameConfig>(1, "飞行模式持续时间", 7.f),  // seconds of a flight
                                                       std::make_shared<TBGameConfig>(3, "加速持续时间", 5.f),      // seconds of a speed-up
                                                       std::make_shared<TBGameConfig>(RunnerSpeed, "角色移动速度", 5.f),  // units a second
                                                       std::make_shared<TBGameConfig>(SpeedUpFactor, "加速比例", 2.f)};
};

struct SceneData {
    bool PlayerStartMove = false;  // nothing on the course counts before
};

// The screen: the bricks carried, the end of a flight, two buttons, and on the first level a finger that shows how to drag.
class GamePage : public Component {
public:
    Ref<Canvas> canvas;
    Callback<void()> onClickRest, onClickReturn;
    Ref<Text> rouckCount, buffTimer;
    Ref<Transform> guide, finger, startPos, endPos;
    bool isShowGuide = false;
    float timer = 0, time = 2, TimeValue = 0;  // of the finger: its clock, seconds a sweep, and the share of the way

    void Awake() override;
    void Update() override;
    void UpdateRouckCount(int count) { rouckCount->text(std::to_string(count)); }
    void SetFlyTimer(float left);
    void ShowGuide() { SetGuide(true); }
    void HideGuide() { SetGuide(false); }

private:
    void SetGuide(bool on);
};

// The root of a level: it joins runner, camera and screen, and hands the result to the entry.
class SceneEnter : public Component {
public:
    Ref<kits::FollowCamera> camera;
    Ref<PlayerController> player;
    Ref<GamePage> page;
    Ref<UbGrevittaEnter> entry;
    SceneData data;

    void Awake() override;
    void Init(Ref<UbGrevittaEnter> entry, int levelId);
    void GameFinish();
    void GameFail();
    void GameClose();
    void GameReset();
};

// What the host opens.
class UbGrevittaEnter : public kits::LoggingEntry, public tq::Singleton<UbGrevittaEnter> {
public:
    Ref<SceneEnter> sceneEnter;
    Ref<SceneObject> gameRoot;  // holds the level

    UbGrevittaEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // builds the level anew, without loading
    void Finish() { Report(true, "Finish"); }

protected:
    void EndPlay() override;
    void TearDown() override;

private:
    void BuildScene();
    Ref<Template> sceneAsset_;
};

}
