#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/grow_fight_demolish/lunthave/LunthaveEnter.h"

// The endless ground: planes carry spawn points, these scatter slots, and a slot holds an item while it is near the screen.
namespace Lunthave {

constexpr float ItemMargin = 300;  // pixels around the screen in which items live

// A burst of colour that returns to its pool.
class FXDestroy : public Component {
public:
    void ShowParticle(Color color);
    void HideParticle();
};

// Draws the items, and makes rivals and bursts.
class ItemManager : public kits::WithInstance<ItemManager> {
public:
    float itemDistance = 0.8f;  // between the slots of a spawn point
    Ref<Transform> area_FX, area_Enemy;
    List<Ref<SceneObject>> list_Food, list_Obs_S, list_Obs_M, list_Obs_L, list_Poison, list_Attack, list_Destroy;
    List<Ref<FXDestroy>> desFxList;  // the free ones
    List<Ref<SceneObject>> enemyList;
    bool isFinalEnemy = false;  // only the boss is still to come

    void Start() override { SetRange(); }
    void SetRange();
    Ref<SceneObject> ItemFor(int roll) const;  // from 1 to 1000; none where the rates or lists leave a gap
    Ref<FXDestroy> GetDesFx();
    void Burst(Vector3 place, Color color);
    void CreateEnemy(int level, bool isBoss);

private:
    struct Range {
        int last;  // roll
        const List<Ref<SceneObject>>* items;
    };
    List<Range> ranges_;
};

// A slot.
class ItemShow : public Component {
public:
    Ref<SceneObject> go;     // its item
    bool isDestroy = false;  // emptied: it stays so until it has been off the screen

    void Update() override;
    void CreateItem();
    void ItemDestroy() {
        isDestroy = true;
        go = nullptr;
    }
};

// A spawn point.
class ItemInstantiate : public Component {
public:
    void Start() override;
    void Scatter();
};

// One square of the ground.
class ItemPlane : public Component {
public:
    bool isStartPanel = false, isNewCreate = true;
    Vector2Int location;  // its cell

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void InitPlane();
};

// Keeps nine planes around the one that the player entered last.
class ItemPlaneManager : public Component {
public:
    Ref<ItemPlane> curPlane;
    Vector2Int curLocation, preLocation;
    List<Vector2Int> removeLocationList, addLocationList;
    std::map<std::pair<int, int>, Ref<ItemPlane>> planeDict;

    void PlaneChange(Ref<ItemPlane> plane);
    void GetLocationArray(Vector2Int offset);
    void InstantiatePlane();
};

}
