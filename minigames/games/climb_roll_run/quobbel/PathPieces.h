#pragma once
#include "engine/draw/sprite.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/quobbel/QuobbelEnter.h"
#include "minigames/host/language/Language.h"

namespace Quobbel {

class PlayerController;

// Weights. Light stops at glass, Plump cracks ice, Heavy fails at everything but glass.
constexpr float Light = 20, Plump = 50, Heavy = 80, Heaviest = 100;

void FadeMeshes(Ref<SceneObject> passed);  // so that the runner is seen through it

// Food, or one gate of a pair.
class ItemController : public Component {
public:
    enum class ItemType { Hamburger, Cucumber, DoorRed, DoorGreen };
    float weith = 0;  // what it adds
    ItemType itemType = ItemType::Hamburger;

    void Start() override;
    void Init(int levelNum);
    bool IsFood() const { return itemType <= ItemType::Cucumber; }
    void DestroyItem() { Destroy(object); }
    void EnteringTheDoor();
};

// A pair of gates: it chooses their pictures, captions and sides.
class DoorController : public Component {
public:
    enum class DoorType { Random, Floor, Bike, Yoga, Runing, Water };
    bool isRandom = true;
    int randomIndex = 0;
    DoorType m_DoorType = DoorType::Random;
    bool isRight = false, isLeft = false;  // where the green one stands
    Ref<SpriteRenderer> spriteRendererGreen, spriteRendererRed;
    Ref<Text> textGreen, textRed;
    List<Ref<Sprite>> imagesGreen, imagesRed;
    List<std::string> imageNameGreen, imageNameRed;
    Ref<tq::MiniGameBase::LangToText> Green, Red;

    void Start() override;
};

// A trigger that the runner reacts to. Its tip shows whether the present weight would pass.
class ObstacleController : public Component {
public:
    // clang-format off
    enum class ObstacleType {
        Wall1 /* a hurdle */, Wall2 /* a box of the finish course */, GlassDoor, End1 /* the finish gate */, End2, Jump, Wall3 /* to climb */,
        HorizontalBarStart, HorizontalBarEnd, BeforeNode, IceFloorStart, IceFloorEnd, Ice, LogBridgeStart, LogBridgEnd, LogBridgeFail
    };
    // clang-format on
    ObstacleType obstacleType = ObstacleType::Wall1;
    bool isTip = false;  // its picture has been on the screen
    Ref<SceneObject> tipNode, tipNodeG, tipNodeR;

    void Start() override;
    void OnDestroy() override;
    bool Lets(float weith) const { return obstacleType == ObstacleType::GlassDoor ? weith > Light : weith < Heavy; }
    void StartTip(Ref<PlayerController> runner);
    void SetTip(float weith);

private:
    Ref<PlayerController> followed_;
};

// Goes ahead of the runner: it arms the tips and opens the finish gate.
class TipColController : public Component {
public:
    Ref<Image> TipNode;  // its parent is the panel
    Ref<PlayerController> playerController;
    List<Ref<Sprite>> sprites;  // a glass door and a wall for each block of levels
    bool isEnd = false;

    void Start() override;
    void OnDestroy() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnObsPass() { ShowPanel(false); }
    void OnGameFail() { ShowPanel(false); }

private:
    void ShowPanel(bool on) { TipNode->transform->parent()->object->SetActive(on); }
};

// Shuffles the five rows of the finish course.
class TerminalPointBehaviour : public Component {
public:
    List<Ref<Transform>> glassDoors, boxs, endHambuage, endCucumber;

    void Start() override;
    static List<int> GetRandArr(int count);  // so many rows by chance, then the others
};

// Lets its texture flow.
class WaterBehaviour : public Component {
public:
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> material;

    void Start() override { material = meshRenderer->material(); }
    void Update() override { material->mainTextureOffset(material->mainTextureOffset() + Vector2(-0.1f, 0) * Time::frameTime()); }
};

// The parent of an ice floor's pieces.
class IceBehaviour : public Component {
public:
    Ref<Material> crackMaterial;
};

}
