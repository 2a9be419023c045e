/*
 * The pieces of a cart form a graph. Each node lists its neighbours in conList, and a wheel walks
 * these links depth first to learn whether it still reaches a rider, or which nodes hang together
 * with it. Arms that are not free and wheels register with the GameManager as they wake, so its
 * Instance has to exist by then. A breaking node leaves its neighbours' lists before it is
 * destroyed, so that later searches don't pass through it.
 */
#include "minigames/games/block_and_path/belquon/Nodes.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/Riders.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::BaseNode, Component) { STATE(conList, isCheck) }
DESCRIBE(Belquon::BaseItem, Belquon::BaseNode) {
    FIELDS(HighLightNode)
    STATE(isset)
    METHODS(SetNodeColor, HideHighLight)
}
DESCRIBE(Belquon::ItemBehaviour, Belquon::BaseNode) {
    FIELDS(hp)
    STATE(oColor, isChangeCololr)
    VIEWS(HP)
    METHODS(GetOClolor, Death)
}
DESCRIBE(Belquon::WheelController, Belquon::BaseItem) {
    STATE(_rigidbody, isStart, isDeath, allcon)
    METHODS(JudgeDeath, GetAllItemNum, SetDeath)
}
DESCRIBE(Belquon::ArmController, Belquon::BaseItem) { FIELDS(IsFree) }

namespace Belquon {

// ---- items -----------------------------------------------------------------------------------------------------------------------

void BaseItem::ShowMark(bool shown) {
    if (auto mark = transform->Find("sprite")) mark->object->SetActive(shown);
}

void BaseItem::Awake() {
    if (HighLightNode.empty()) isset = true;
    else ShowMark(isset);
}

void BaseItem::SetNodeColor(Color color) {
    if (HighLightNode.empty()) return;
    for (auto& light : HighLightNode) {
        light->material()->SetColor("_EmissionColor", color);
        light->material()->color(color);
    }
    // The exchange runs for green alone, so white never marks an item as chosen. A second green
    // stops here and gives no second sound.
    if (color != Color::green || std::exchange(isset, true)) return;
    PlayAudio(AudioManager::AudioType::bo);
    ShowMark(true);
}

void BaseItem::HideHighLight() {
    for (auto& light : HighLightNode) light->object->SetActive(false);
    ShowMark(false);
}

int ItemBehaviour::HP() const {
    // The first call keeps the colour, so it has to come before the damage tints the material.
    if (!std::exchange(isChangeCololr, true))
        if (auto look = GetComponent<MeshRenderer>()) oColor = look->material()->color();
    return hp;
}

void ItemBehaviour::Death() {
    // Links go both ways, so the neighbours' side has to be cut too.
    for (auto& other : conList)
        if (other) std::erase(other->conList, Ref<BaseNode>(this));
    conList.clear();
    auto game = GameManager::Instance;
    game->BallCrash(object->layer);
    game->RemoveNodeFromBallList(object);
    Destroy(object);
}

void ArmController::Awake() {
    BaseItem::Awake();
    if (!IsFree) GameManager::Instance->AddArm(this);
}

// ---- wheels ----------------------------------------------------------------------------------------------------------------------

constexpr float Push = 130000, Turn = 1000, MostLift = 0.1f, Brake = 10;

void WheelController::Awake() {
    BaseItem::Awake();
    _rigidbody = GetComponent<RigidBody>();
    GameManager::Instance->AddWheel(this);
}

void WheelController::Drive(float speed, float most) {
    _rigidbody->AddForce(Vector3::forward * (speed * Push * Time::fixedStep()));
    auto v = _rigidbody->velocity();
    // The lift is limited upwards only, which leaves falling free. Driving is limited both ways:
    // with most = 5, a z of −7 becomes −5.
    _rigidbody->velocity({v.x, std::min(v.y, MostLift), Clamp(v.z, -most, most)});
    if (transform->childCount()) transform->child(0)->Rotate(Vector3::right * (speed * Turn * Time::fixedStep()), true);
}

void WheelController::FixedUpdate() {
    if (GameManager::Instance->ispress || !isStart) return;
    const auto v = _rigidbody->velocity();
    // Sideways and forward speed fade while the vertical speed stays. With a step of 0.02 a fifth
    // goes each time: 5, 4, 3.2.
    _rigidbody->velocity(Vector3::Lerp(v, Vector3::up * v.y, Clamp01(Time::fixedStep() * Brake)));
}

void WheelController::OnCollisionEnter(const Collision& hit) {
    if (hit.object->tag == Ground && GameManager::Instance->state == GameManager::GameState::Battle) isStart = true;
}

// What a wheel of the end has torn out leaves its links behind.
bool WheelController::Search(Ref<BaseNode> node, bool forRider) {
    // Marked before going deeper, or a ring of welded nodes would never end.
    node->isCheck = true;
    allcon.Add(node);
    if (forRider && node->GetComponent<RoleController>()) return true;
    for (auto& next : node->conList)
        if (next && !next->dying() && !next->isCheck && Search(next, forRider) && forRider) return true;
    return false;
}

bool WheelController::SearchAll(bool forRider) {
    allcon.clear();
    const bool found = Search(this, forRider);
    // A search that stopped early has marked just the nodes in allcon, and a mark left behind
    // would hide its node from the next search.
    for (auto& node : allcon) node->isCheck = false;
    return found;
}

// True means that the wheel still reaches a rider.
bool WheelController::JudgeDeath() { return !isDeath && SearchAll(true); }

List<Ref<BaseNode>> WheelController::GetAllItemNum() {
    allcon.clear();
    // A dead wheel answers with itself alone, without a search.
    if (isDeath) return {this};
    SearchAll(false);
    return allcon;
}

}
