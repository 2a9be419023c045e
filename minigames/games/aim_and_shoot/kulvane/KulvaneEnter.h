#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/starter/LevelEnter.h"

// A marksman on a fixed stand: press, drag and let go to shoot. All targets have to fall before the time is up.
namespace Kulvane::ZrGame {
using namespace engine;

struct GameConst {
    static inline const std::string GameName = "KV";
    static constexpr int GameFrameRate = 60;
    static constexpr bool UpdateMode = false, UseAssetBundle = true;
};

// The scenes that the game had as an app of its own.
enum class SceneName { Main, Login, Game, Battle };
struct SceneConst {};
struct SceneLoader {};

class KulvaneEnter : public kits::LoggingEntry, public tq::Singleton<KulvaneEnter> {
public:
    Callback<void()> restartcallback;  // the battle's window starts its level again
    Ref<SceneObject> enviromentRoot;   // free for scripts; the level stands in gameObj

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() { Report(true, "Finish"); }
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 0}; }

    void SetList(const List<Ref<SceneObject>>& list) { list_ = list; }
    void HideThing();
    void ResetThing() {}

protected:
    void TearDown() override;

private:
    List<std::string> StaticAssets() const;
    List<std::string> DynamicAssets() const;  // what the tables name for this level
    void TellOfMissing(const List<std::string>& names) const;
    void EnterGame();

    List<Ref<SceneObject>> list_;
};

// Switches the battle's cameras.
class EnvironmentCameraController : public Component {
public:
    List<Ref<Transform>> m_cameraTransList;

    void Awake() override;
    void SetCameraVisible(bool visible);
    void SetAmbientLight(float r, float g, float b);
};

class LevelEnter : public starter::LevelEnter {};

}
