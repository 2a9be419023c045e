/*
 * Runs what lies along the runner's path: food, pairs of gates, obstacle tips and the random
 * finish course. Food and gates pick their looks when the level starts, and a touched gate
 * disables its whole pair. A trigger ahead of the runner arms each obstacle's tip, which then
 * follows the runner's weight through OnWeithChange. The level number selects models and pictures
 * in blocks of sixteen levels.
 */
#include "minigames/games/climb_roll_run/quobbel/PathPieces.h"
#include "engine/math/random.h"
#include "minigames/games/climb_roll_run/quobbel/PlayerController.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Quobbel::ItemController::ItemType) { VALUES(Hamburger, Cucumber, DoorRed, DoorGreen) }
DESCRIBE(Quobbel::ItemController, Component) { FIELDS(weith, itemType) }
DESCRIBE(Quobbel::DoorController::DoorType) { VALUES(Random, Floor, Bike, Yoga, Runing, Water) }
DESCRIBE(Quobbel::DoorController, Component) {
    FIELDS(isRandom, randomIndex, m_DoorType, isRight, isLeft, spriteRendererGreen, textGreen, spriteRendererRed, textRed, imagesGreen,
           imagesRed, imageNameGreen, imageNameRed, Green, Red)
    ORDER(-1)  // before its labels look up their texts
}
DESCRIBE(Quobbel::ObstacleController::ObstacleType) {
    VALUES(Wall1, Wall2, GlassDoor, End1, End2, Jump, Wall3, HorizontalBarStart, HorizontalBarEnd, BeforeNode, IceFloorStart, IceFloorEnd,
           Ice, LogBridgeStart, LogBridgEnd, LogBridgeFail)
}
DESCRIBE(Quobbel::ObstacleController, Component) { FIELDS(obstacleType, isTip, tipNode, tipNodeG, tipNodeR) }
DESCRIBE(Quobbel::TipColController, Component) { FIELDS(TipNode, playerController, sprites, isEnd) }
DESCRIBE(Quobbel::TerminalPointBehaviour, Component) { FIELDS(glassDoors, boxs, endHambuage, endCucumber) }
DESCRIBE(Quobbel::WaterBehaviour, Component) { FIELDS(meshRenderer) }
DESCRIBE(Quobbel::IceBehaviour, Component) { FIELDS(crackMaterial) }

namespace Quobbel {

constexpr float Faded = 0.3f;

// Levels 1 to 16 give block 0, and 17 starts block 1.
static int BlockOf(int level) { return (level - 1) / 16; }

void FadeMeshes(Ref<SceneObject> passed) {
    for (auto& renderer : passed->GetComponentsInChildren<MeshRenderer>()) {
        Color color = renderer->material()->color();
        color.a = Faded;
        renderer->material()->color(color);
    }
}

// ---- food and gates ------------------------------------------------------------------------------------------------------------

void ItemController::Start() {
    auto level = LevelEnter::_levelEnter;
    // LevelEnter sets isload before it fires OnInit, so an item that starts late initializes
    // itself here instead of waiting for an event that has passed.
    if (level->isload) Init(level->levelId);
    else level->OnInit.Add({this, &ItemController::Init});
}

void ItemController::Init(int levelNum) {
    // The children of a gate are its parts, not one model for each block, so they must not be
    // switched by level.
    if (!IsFood()) return;
    // Child order is the key: at level 17 only the child with index 1 is shown. A block without a
    // child of its own would show nothing.
    for (auto& model : transform->children()) model->object->SetActive(model->siblingIndex() == BlockOf(levelNum));
}

void ItemController::EnteringTheDoor() {
    auto pair = transform->parent();
    // Both gates are shut off at once, because the runner can touch the two in the same step and
    // PlayerController skips disabled colliders. One pair thus changes the weight once.
    for (auto& gate : pair->children())
        if (auto collider = gate->GetComponent<Collider>()) collider->enabled(false);
    for (int i : {1, 2, 3}) transform->child(i)->object->SetActive(false);
    kits::LTimer::CreateTimer(this, 1, [pair] {
        FadeMeshes(pair->object);
        // FadeMeshes reaches mesh renderers only, so pictures and captions are faded by hand. This
        // relies on the gates being the pair's first two children and on the order of the parts
        // within them.
        for (auto gate : {pair->child(0), pair->child(1)}) {
            gate->child(1)->GetComponent<SpriteRenderer>()->color = {1, 1, 1, Faded};
            gate->child(3)->child(0)->GetComponent<Text>()->color({1, 1, 1, Faded});
        }
    });
}

void DoorController::Start() {
    constexpr int Kinds = 5, FirstGreenText = 310164, FirstRedText = 310169;
    constexpr float GateWidth = 1.81f;
    // The enum begins with Random, so a fixed kind is one less than its value: Floor is 0 and
    // Water 4. With isRandom off, m_DoorType has to name a real kind.
    const int kind = isRandom ? Random::Range(0, Kinds) : int(m_DoorType) - 1;
    spriteRendererGreen->sprite = imagesGreen[kind];
    spriteRendererRed->sprite = imagesRed[kind];
    textGreen->text(imageNameGreen[kind]);
    textRed->text(imageNameRed[kind]);
    if (isRandom) {
        const List<std::string> healthy{"楼梯", "自行车", "瑜伽", "跑步", "矿泉水"}, fattening{"游戏机", "冰淇淋", "沙发", "烧烤", "奶茶"};
        // The text ID follows the caption's place in the list, not kind: the second healthy name
        // gives 310165. A caption that is not listed keeps the ID it had.
        if (int i = healthy.IndexOf(imageNameGreen[kind]); i >= 0) Green->ID = FirstGreenText + i;
        if (int i = fattening.IndexOf(imageNameRed[kind]); i >= 0) Red->ID = FirstRedText + i;
    }
    // If exactly one flag is set, it decides the side. If both or neither are set, chance does.
    const bool swapped = isRight != isLeft ? isRight : Random::Value() >= 0.5f;
    // Swapping moves green by 1.81 and red by -1.81 along x. Otherwise both return to zero in
    // their parents' axes.
    const Vector3 shift(swapped ? GateWidth : 0, 0, 0);
    spriteRendererGreen->transform->parent()->localPosition(shift);
    spriteRendererRed->transform->parent()->localPosition(-shift);
}

// ---- tips ----------------------------------------------------------------------------------------------------------------------

void ObstacleController::Start() {
    if (tipNode) tipNode->SetActive(false);
}
void ObstacleController::OnDestroy() {
    if (followed_) followed_->OnWeithChange.Remove({this, &ObstacleController::SetTip});
}

void ObstacleController::StartTip(Ref<PlayerController> runner) {
    // The exchange yields the former runner, so arming the same tip again does not subscribe
    // twice.
    if (!std::exchange(followed_, runner)) runner->OnWeithChange.Add({this, &ObstacleController::SetTip});
    tipNode->SetActive(true);
    // The event fires only on a change of weight, so the present weight has to be shown by hand
    // first.
    SetTip(runner->playerWeith);
}

void ObstacleController::SetTip(float weith) {
    tipNodeG->SetActive(Lets(weith));
    tipNodeR->SetActive(!Lets(weith));
}

void TipColController::Start() {
    QuobbelEnter::Instance()->action.Add({this, &TipColController::OnGameFail});
    playerController->OnObsPass.Add({this, &TipColController::OnObsPass});
}
void TipColController::OnDestroy() { QuobbelEnter::Instance()->action.Remove({this, &TipColController::OnGameFail}); }

void TipColController::OnTriggerEnter(Ref<Collider> other) {
    using enum ObstacleController::ObstacleType;
    auto obstacle = other->GetComponent<ObstacleController>();
    if (isEnd || !obstacle) return;
    const auto type = obstacle->obstacleType;
    // Stands before the tip test, so the finish gate opens even if it has no tip.
    if (type == End1)
        for (int wing : {0, 1}) Tweens::LocalRotateTo(obstacle->transform->parent()->child(wing), Vector3(90, 90, 90), 1);
    if (obstacle->isTip || !obstacle->tipNode) return;
    obstacle->StartTip(playerController);
    // Off the finish course the obstacle's own tip is armed but the panel stays closed and isTip
    // stays false.
    if (!playerController->isRunning) return;
    ShowPanel(true);
    // Sprites come in pairs, the door first: at level 20 a glass door takes 2 * 1 + 0 = 2 and a
    // wall 3.
    if (type == GlassDoor || type == Wall2) TipNode->sprite(sprites[2 * BlockOf(PlayerManager::instance->levelNum) + (type == Wall2)]);
    obstacle->isTip = true;
}

// ---- the finish course ---------------------------------------------------------------------------------------------------------

List<int> TerminalPointBehaviour::GetRandArr(int count) {
    List<int> rows, left{0, 1, 2, 3, 4};
    while (rows.count() < count) rows.Add(left.Take(Random::Range(0, left.count())));
    rows.AddRange(left);
    return rows;
}

void TerminalPointBehaviour::Start() {
    constexpr float Aside = 1.74f;
    // The upper bound is excluded, so each split is two rows against three, or three against two.
    const int n = Random::Range(2, 4), m = Random::Range(2, 4);
    const auto wallRows = GetRandArr(n), foodRows = GetRandArr(m);
    const bool glassFirst = Random::Range(0, 2) == 0, leftFirst = Random::Range(0, 2) == 1;
    for (int i = 0; i < glassDoors.count(); ++i) {
        // Of the shuffled rows the first n get one kind and the rest the other. With n = 2 and
        // glassFirst false, two rows have boxes and three have glass.
        const bool glass = (i < n) == glassFirst;
        glassDoors[wallRows[i]]->object->SetActive(glass);
        boxs[wallRows[i]]->object->SetActive(!glass);
    }
    auto put = [](Ref<Transform> food, float x) { food->localPosition({x, food->localPosition().y, food->localPosition().z}); };
    for (int i = 0; i < endHambuage.count(); ++i) {
        // Each row gets its hamburger on one side and its cucumber on the other. The first m
        // shuffled rows share one arrangement, and the rest mirror it.
        const float x = (i < m) == leftFirst ? -Aside : Aside;
        put(endHambuage[foodRows[i]], x);
        put(endCucumber[foodRows[i]], -x);
    }
}

}
