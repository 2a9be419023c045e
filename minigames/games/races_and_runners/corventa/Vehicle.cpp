#include "minigames/games/races_and_runners/corventa/Vehicle.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/corventa/Player.h"

using namespace engine;

DESCRIBE(Corventa::CollectableType) { VALUES(Frame, Wheels, Engine, Body, WaterPropeller, WaterSkis, SnowTracks, SnowPlough) }
DESCRIBE(Corventa::PlayerCollectableData) {
    FIELDS(wheels, frame, engine, body, waterPropeller, waterSkis, snowTracks, snowPlough)
    METHODS(UpdateData, UpdateWheel, CalculateActualSpeed, CalculateUISpeed, GetByType, GetItemsWithoutWheel, GetAll, OnDropPart,
            checkIsEmpth, CheckBody, CheckIsUpWater, OnDelWater, OnDelSnow, ClearAll)
}
DESCRIBE(Corventa::PlayerCollectable, Component) {
    STATE(CollectableData)
    METHODS(OnTriggerCollectable, GetActualSpeed, GetUISpeed, OnDropParts, GetByType, CheckIsEmpty, CheckIsHaveBody, CheckIsUpWater,
            CheckByCount, OnDelWater, OnDelSnow, OnReset)
}
DESCRIBE(Corventa::VehicleController, Component) {
    CONSTANTS(vehicleNames, partNames)
    STATE(partDict, _movePlayer, arrow, role)
    VIEWS(MovePlayer)
    METHODS(OnRenderVehicle, RenderWheel, OnCollectBody, AddBodyByName, ChangeBodyColor, OnDropParts, OnDelWater, OnDelSnow, HideParts,
            IsCanUpSnow, OnEngineEffect, OnBodyEffect, OnWheelsEffect, WheelRotate)
}
DESCRIBE(Corventa::Collectable, Component) {
    FIELDS(configId, partName)
    STATE(_partStaticItem, upgradeTran, downTran)
    VIEWS(StaticItem, PartName)
    METHODS(CheckParticleEffect)
}

namespace Corventa {

static CollectableType TypeOf(const Part& part) { return CollectableType(part->Type()); }

// ---- what a runner carries -----------------------------------------------------------------------------------------------------

List<Part*> PlayerCollectableData::Slots() { return {&frame, &engine, &body, &waterPropeller, &waterSkis, &snowTracks, &snowPlough}; }
List<Part> PlayerCollectableData::GetItemsWithoutWheel() const {
    List<Part> parts{frame, engine, body};
    std::erase(parts, nullptr);
    return parts;
}
List<Part> PlayerCollectableData::GetAll() const {
    auto parts = GetItemsWithoutWheel();
    parts.AddRange(wheels);
    return parts;
}
List<Part> PlayerCollectableData::Held() const {
    auto parts = GetAll();
    for (auto& part : {waterPropeller, waterSkis, snowTracks, snowPlough})
        if (part) parts.Add(part);
    return parts;
}

bool PlayerCollectableData::UpdateData(const Part& part) {
    int type = part->Type();
    if (TypeOf(part) == CollectableType::Wheels) return UpdateWheel(part);
    if (type < int(CollectableType::Frame) || type > int(CollectableType::SnowPlough)) {
        LogError(Format("part type:{}没有对应的数据", type));
        return false;
    }
    *Slots()[type < int(CollectableType::Wheels) ? 0 : type - 2] = part;  // the slots are in the order of the kinds
    return false;
}
bool PlayerCollectableData::UpdateWheel(const Part& wheel) {
    if (wheels.count() < 2) {
        wheels.Add(wheel);
        return wheels.count() == 1;
    }
    bool front = wheels[0]->Lv() <= wheels[1]->Lv();
    wheels[front ? 0 : 1] = wheel;
    return front;
}

int PlayerCollectableData::CalculateActualSpeed() const {
    int speed = 0;
    for (auto& part : Held()) speed += part->ActualSpeed();
    return speed;
}
int PlayerCollectableData::CalculateUISpeed() const {
    int speed = 0;
    for (auto& part : Held()) speed += part->UiSpeed();
    return speed;
}

List<Part> PlayerCollectableData::GetByType(int type) const {
    auto parts = Held();
    std::erase_if(parts, [&](auto& part) { return part->Type() != type; });
    return parts;
}
bool PlayerCollectableData::checkIsEmpth() const { return Held().empty(); }

List<Part> PlayerCollectableData::OnDropPart() {
    auto parts = GetAll();
    if (parts.empty()) return {};
    std::ranges::stable_sort(parts, std::greater(), [](auto& part) { return part->Priority(); });
    const int all = parts.count(), dropped = Random::Range(all > 2 ? all - 2 : 1, all + 1);
    LogInfo(Format("掉落个数:{}", dropped));
    parts.resize(size_t(dropped));
    for (auto& part : parts) Remove(part);
    return parts;
}
void PlayerCollectableData::Remove(const Part& part) {
    if (TypeOf(part) == CollectableType::Wheels) return wheels.RemoveAt(0);
    for (auto* slot : Slots())
        if (*slot && (*slot)->Id() == part->Id()) *slot = nullptr;
}

// ---- how it looks --------------------------------------------------------------------------------------------------------------

const List<std::string> VehicleController::vehicleNames{"Wooden", "Steel", "Carbon", "Water", "Snow"};
const List<std::string> VehicleController::partNames{"Frame", "Wheel", "Engine", "Body", "Propeller", "Skis", "Tracks", "Plough"};
constexpr float RunningSize = 150, DrivingSize = 120;

void VehicleController::Awake() {
    arrow = transform->Find("Arrow");
    arrow->object->SetActive(true);
    role = transform->Find("Stickman_Citizen");
}

void VehicleController::LateUpdate() {
    if (GameManager::Instance->State() != GameState::Playing) return;
    for (auto wheel : {"WheelFront", "WheelBack"})
        if (auto piece = Shown(wheel)) WheelRotate(piece);
}
void VehicleController::WheelRotate(Ref<Transform> piece) { piece->Rotate({_movePlayer->MoveSpeed(), 0, 0}); }

Ref<Transform> VehicleController::Shown(const std::string& name) const { return partDict.contains(name) ? partDict.at(name) : nullptr; }
void VehicleController::HideParts(const std::string& name) {
    if (auto piece = Shown(name)) piece->object->SetActive(false);
    partDict[name] = nullptr;
}
void VehicleController::Show(const std::string& name, Ref<Transform> piece) {
    HideParts(name);
    partDict[name] = piece;
    if (piece) piece->object->SetActive(true);
}
Ref<Transform> VehicleController::Group(int level) {
    auto group = level >= 1 && level <= vehicleNames.count() ? transform->Find(vehicleNames[level - 1]) : nullptr;
    if (group) group->object->SetActive(true);
    return group;
}

void VehicleController::OnRenderVehicle(Ref<Collectable> pickup, const List<Part>& wheels, bool isFrontWheel) {
    arrow->object->SetActive(false);
    auto& part = pickup->StaticItem();
    if (TypeOf(part) == CollectableType::Body) return OnCollectBody(pickup);
    if (TypeOf(part) == CollectableType::Wheels) return RenderWheel(wheels, isFrontWheel);
    auto group = Group(part->Lv());
    if (!group) return;
    auto& name = partNames[part->Type() - 1];
    Show(name, group->Find(name));
    if (TypeOf(part) == CollectableType::Engine) OnEngineEffect(Shown(name));
}

void VehicleController::RenderWheel(const List<Part>& wheels, bool isFrontWheel) {
    for (int i = 0; i < wheels.count(); ++i) {
        auto group = Group(wheels[i]->Lv());
        if (!group) continue;
        const std::string name = i == 0 ? "WheelFront" : "WheelBack";
        Show(name, group->Find(name));
        if (isFrontWheel == (i == 0)) OnWheelsEffect(Shown(name));
    }
}

void VehicleController::AddBodyByName(const std::string& name) {
    auto bodies = transform->Find("Bodies");
    bodies->object->SetActive(true);
    Show("Body", bodies->Find(name));
}
void VehicleController::OnCollectBody(Ref<Collectable> pickup) {
    AddBodyByName(pickup->PartName());
    if (auto look = pickup->GetComponentInChildren<MeshRenderer>())
        for (auto& material : look->sharedMaterials)
            if (material->name().find("car_") != std::string::npos) {
                ChangeBodyColor(material);
                break;
            }
    OnBodyEffect(Shown("Body"));
    role->localScale(Vector3::one * DrivingSize);
}
void VehicleController::ChangeBodyColor(Ref<Material> material) {
    auto body = Shown("Body");
    auto look = body ? body->GetComponentInChildren<MeshRenderer>() : nullptr;
    if (!look || !material) return;
    auto paint = material->Copy();  // the name tells the paint of the next pickup or gate where to go
    paint->name("Body_Color");
    for (auto& m : look->sharedMaterials)
        if (m->name().find("Body_Color") != std::string::npos) m = paint;
}

void VehicleController::OnDropParts(const List<Part>& parts) {
    for (auto& part : parts) {
        if (TypeOf(part) == CollectableType::Wheels) HideParts(Shown("WheelBack") ? "WheelBack" : "WheelFront");
        else HideParts(partNames[part->Type() - 1]);
        if (TypeOf(part) == CollectableType::Body) role->localScale(Vector3::one * RunningSize);
    }
}
void VehicleController::OnDelWater() {
    HideParts("Skis");
    HideParts("Propeller");
}
void VehicleController::OnDelSnow() {
    HideParts("Tracks");
    HideParts("Plough");
}

// ---- how parts fly in ----------------------------------------------------------------------------------------------------------

static Tween FlyIn(Ref<Transform> piece, Vector3 from, float seconds) {
    if (!piece) return {};
    Tweens::KillTarget(piece, true);
    const Vector3 home = piece->localPosition();
    piece->localPosition(home + from);
    return Tweens::LocalMoveTo(piece, home, seconds);
}
void VehicleController::OnEngineEffect(Ref<Transform> piece) { FlyIn(piece, {0, 0, 5}, 0.5f); }
void VehicleController::OnBodyEffect(Ref<Transform> piece) {
    bodyTweener.Complete();
    bodyTweener = FlyIn(piece, {0, 5, 0}, 0.5f);
}
void VehicleController::OnWheelsEffect(Ref<Transform> piece) {
    if (!piece) return;
    for (auto& wheel : piece->GetComponentsInChildren<MeshRenderer>())
        if (wheel->name() == "LeftWheel") FlyIn(wheel->transform, {-0.5f, 0, 0}, 1);
        else if (wheel->name() == "RightWheel") FlyIn(wheel->transform, {0.5f, 0, 0}, 1);
}

// ---- on the track --------------------------------------------------------------------------------------------------------------

void Collectable::Awake() {
    _partStaticItem = StaticPool::Get<PartStatic>()->GetByKey(configId);
    if (!_partStaticItem) LogError(Format("{} is no part of the table: {}", configId, name()));
    upgradeTran = transform->Find("Upgrade")->object;
    downTran = transform->Find("Downgrade")->object;
    EventManager::Instance().AddListener(EventDefine::TriggerCollectable,
                                         Callback<void(Ref<PlayerCollectable>)>(this, &Collectable::CheckParticleEffect));
}
void Collectable::OnDestroy() {
    EventManager::Instance().RemoveListener(EventDefine::TriggerCollectable,
                                            Callback<void(Ref<PlayerCollectable>)>(this, &Collectable::CheckParticleEffect));
}

void Collectable::OnTriggerEnter(Ref<Collider> other) {
    auto runner = RunnerOf(other);
    if (!runner || !_partStaticItem) return;
    runner->OnTriggerCollectable(Ref(this));
    object->SetActive(false);
}

void Collectable::CheckParticleEffect(Ref<PlayerCollectable> held) {
    if (!_partStaticItem) return;
    auto parts = held->GetByType(_partStaticItem->Type());
    auto any = [&](auto test) { return std::ranges::any_of(parts, [&](auto& part) { return test(part->Lv(), _partStaticItem->Lv()); }); };
    bool wheelMissing = TypeOf(_partStaticItem) == CollectableType::Wheels && parts.count() <= 1;
    bool better = parts.empty() || wheelMissing || any(std::less());
    upgradeTran->SetActive(better);
    downTran->SetActive(!better && any(std::greater()));
}

}
