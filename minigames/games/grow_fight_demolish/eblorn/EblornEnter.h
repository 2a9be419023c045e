#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/LevelEnter.h"

// Eblorn: a figure with four rubber limbs climbs to the finish, one dragged limb at a time.
namespace Eblorn {
using namespace engine;

class FingerGuide;

namespace TagManager {
constexpr const char *Boundary = "tag1", *Head = "tag2", *BreakWood = "tag3", *Gun = "tag4", *Prop = "tag5", *Enemy = "tag6",
                     *Bubble = "tag7", *Key = "tag8", *MoveWood = "tag10";
constexpr const char *Zhuanzi = "tag9", *Suo = "tag11";  // a brick that sets bombs off; a lock
}
namespace LayerManager {
constexpr const char *HeadAndBody = "L12", *Limb = "L13", *Boundary = "L14", *Prop = "L15";  // Boundary: what limbs hold on to
}
inline bool OnLayer(const Ref<Collider>& c, const char* layer) { return c->object->layer == LayerByName(layer); }

// A record for the host's store.
struct GameDataDemo {
    int gold = 0, score = 0;
};

// The game's entry object. A level is one template.
class EblornEnter : public kits::LoggingEntry, public tq::Singleton<EblornEnter> {
public:
    GameDataDemo originData;  // the game stores nothing yet
    std::string prompt1 = "拖动四肢进行移动", prompt2 = "按住机关控制延长手";

    const std::string& promptStr1() const { return prompt1; }
    void promptStr1(std::string v) { prompt1 = v.empty() ? prompt1 : v; }
    const std::string& promptStr2() const { return prompt2; }
    void promptStr2(std::string v) { prompt2 = v.empty() ? prompt2 : v; }

    EblornEnter() { playsAtReset = true; }
    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Close() override;
    void Win() { Report(true); }

protected:
    void EndPlay() override;
};

// The developers' panel of a level that has one.
class LevelEnter : public starter::LevelEnter {};

enum class CameraMoveAxis { X, Y };

// Ends the level, once, and starts the guide.
class GameManager : public kits::WithInstance<GameManager> {
public:
    bool gaming = true, gameOver = false;
    bool CameraMove = false;  // the camera follows the head up and down
    CameraMoveAxis cameraMoveAxis = CameraMoveAxis::X;

    void Awake() override;
    void Start() override;
    void GameSucceed();
    void GameFailed();

private:
    void End(const char* sound, Ref<Material> face);
};

// The screen. Its two buttons stay hidden unless the host shows them.
class UIManager : public kits::WithInstance<UIManager> {
public:
    Ref<Button> btnReturn, btnRestart;
    Ref<FingerGuide> fingerGuide;

    void Awake() override;
    void Return();
    void Restart();
};

// Where the head has to get.
class FinishPoint : public Component {
public:
    List<Ref<ParticleSystem>> particles;

    void OnTriggerEnter(Ref<Collider> other) override;
};

}
