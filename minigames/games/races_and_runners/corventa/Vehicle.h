#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/corventa/Kit.h"

namespace Corventa {

class Player;
class Collectable;

enum class CollectableType { Frame = 1, Wheels, Engine, Body, WaterPropeller, WaterSkis, SnowTracks, SnowPlough };

using Part = PartStatic::Row;

// The parts that a runner carries: at most two wheels, the front one first, and one of every other kind.
class PlayerCollectableData {
public:
    List<Part> wheels;
    Part frame, engine, body, waterPropeller, waterSkis, snowTracks, snowPlough;

    bool UpdateData(const Part& part);  // true: it became the front wheel
    bool UpdateWheel(const Part& wheel);
    int CalculateActualSpeed() const;
    int CalculateUISpeed() const;
    List<Part> GetByType(int type) const;
    List<Part> GetItemsWithoutWheel() const;  // those that can fall off
    List<Part> GetAll() const;                // the same, and the wheels
    List<Part> OnDropPart();                  // what a hit knocks off: by priority, most of them
    bool checkIsEmpth() const;
    bool CheckBody() const { return body != nullptr; }
    bool CheckIsUpWater() const { return waterSkis != nullptr; }
    void OnDelWater() { waterPropeller = waterSkis = nullptr; }
    void OnDelSnow() { snowTracks = snowPlough = nullptr; }
    void ClearAll() { *this = {}; }

private:
    List<Part*> Slots();  // for one of each kind
    List<Part> Held() const;
    void Remove(const Part& part);
};

class PlayerCollectable : public Component {
public:
    PlayerCollectableData CollectableData;

    bool OnTriggerCollectable(const Part& part) { return CollectableData.UpdateData(part); }
    int GetActualSpeed() const { return CollectableData.CalculateActualSpeed(); }
    int GetUISpeed() const { return CollectableData.CalculateUISpeed(); }
    List<Part> OnDropParts() { return CollectableData.OnDropPart(); }
    List<Part> GetByType(int type) const { return CollectableData.GetByType(type); }
    bool CheckIsEmpty() const { return CollectableData.checkIsEmpth(); }
    bool CheckIsHaveBody() const { return CollectableData.CheckBody(); }
    bool CheckIsUpWater() const { return CollectableData.CheckIsUpWater(); }
    bool CheckByCount(int count) const { return count >= CollectableData.GetAll().count(); }
    void OnDelWater() { CollectableData.OnDelWater(); }
    void OnDelSnow() { CollectableData.OnDelSnow(); }
    void OnReset() { CollectableData.ClearAll(); }
};

// Shows the parts around the runner. The pieces stand in a group for each level of parts, the bodies in one of their own.
class VehicleController : public Component {
public:
    static const List<std::string> vehicleNames, partNames;  // by level, by kind
    std::map<std::string, Ref<Transform>> partDict;          // what is shown now
    Ref<Player> _movePlayer;
    Ref<Transform> arrow, role;  // points at the runner until the first pickup; his figure
    Tween bodyTweener;

    Ref<Player> MovePlayer() const { return _movePlayer; }
    void MovePlayer(Ref<Player> v) { _movePlayer = v; }

    void Awake() override;
    void LateUpdate() override;
    void OnRenderVehicle(Ref<Collectable> pickup, const List<Part>& wheels, bool isFrontWheel);
    void RenderWheel(const List<Part>& wheels, bool isFrontWheel);
    void OnCollectBody(Ref<Collectable> pickup);
    void AddBodyByName(const std::string& name);
    void ChangeBodyColor(Ref<Material> material);
    void OnDropParts(const List<Part>& parts);
    void OnDelWater();
    void OnDelSnow();
    void HideParts(const std::string& name);
    bool IsCanUpSnow() const { return Shown("Tracks") != nullptr; }
    void OnEngineEffect(Ref<Transform> piece);
    void OnBodyEffect(Ref<Transform> piece);
    void OnWheelsEffect(Ref<Transform> piece);
    void WheelRotate(Ref<Transform> piece);

private:
    Ref<Transform> Shown(const std::string& name) const;
    void Show(const std::string& name, Ref<Transform> piece);
    Ref<Transform> Group(int level);  // shown; none: there is no such
};

// A part on the track. It shows whether it would better or worsen what the player has.
class Collectable : public Component {
public:
    int configId = 0;
    std::string partName;  // a body's in the vehicle
    Part _partStaticItem;
    Ref<SceneObject> upgradeTran, downTran;

    const Part& StaticItem() const { return _partStaticItem; }
    const std::string& PartName() const { return partName; }

    void Awake() override;
    void OnDestroy() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void CheckParticleEffect(Ref<PlayerCollectable> held);
};

}
