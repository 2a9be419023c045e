#pragma once
#include "engine/draw/text-mesh.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/torvenik/TorvenikEnter.h"
#include "minigames/kits/shell_a/Money.h"
#include "minigames/kits/shell_a/Pools.h"

namespace TorvenikEnter {

// The base of the level's pools: copies of templates by their number, and all of them gone at once before the next level.
template<class Self> class LevelPool : public shella::BaseBehavior {
public:
    static inline Ref<Self> instance;
    List<Ref<SceneObject>> itemPrefab;

    void RestoreAll() {
        for (auto& item : std::exchange(itemList, {}))
            if (item) Destroy(item);
    }
    void OnDestroy() override {
        if (instance.object() == this) instance = nullptr;
    }

protected:
    void OnInitFirst() override { instance = static_cast<Self*>(this); }
    Ref<SceneObject> Make(int index, Ref<Transform> parent) {
        if (index < 0 || index >= itemPrefab.count() || !itemPrefab[index])
            throw Error(Format("{} has no template {}", this->name(), index));
        std::erase_if(itemList, [](auto& item) { return !item; });
        auto made = Instantiate(itemPrefab[index], parent ? parent : this->transform);
        made->SetActive(true);
        itemList.Add(made);
        return made;
    }
    // What a placeholder of the level stands for.
    Ref<SceneObject> MakeAt(int index, Ref<Transform> placeholder, Ref<Transform> parent) {
        auto made = Make(index, parent);
        made->transform->localScale(placeholder->localScale());
        made->transform->SetPlace(placeholder->position(), placeholder->rotation());
        return made;
    }
    List<Ref<SceneObject>> itemList;
};

// The effects' templates.
// clang-format off
namespace Ef {
enum {
    Death, Hit, CoinBurst, Coin, Damage, Number, Heal, Poison, Landing, Explosion, IceAtPoint, IceBreak, Upright, FuseBurst, AtkUp, Guarded,
    Skill, Hit2, BoardDebris, Debris, BarrelDebris, Gunshot, Blast, Target, BombExplosion
};
}
// clang-format on

// An effect that goes by itself. It may show a number, hurt the hero who touches it, or be a coin that flies to him.
class EfItem : public shella::Pooled_BehaviorUnit {
public:
    bool yesTime = true;  // goes after allTime frames
    int allTime = 150;
    Ref<TextMesh> bloodLossItem;  // the number
    Ref<Collider> box;            // hurts, for boxTime1 frames
    int boxTime1 = 10;
    int time1 = 15;  // frames until the number fades
    int bloodNum = 0;

    void Init(int slot, int _bloodNum, bool addBloodNum);
    void Init2(int _count, double _num);
    void OnTriggerEnter(Ref<Collider> other) override;

protected:
    void OnUpdate() override;

private:
    int index = 0, time = 0, boxTime2 = 0, time2 = 0;
    bool goTime = true, outTimeBool = false;
    Color endColor;
    bool huishouBool = false;  // flies to endPoint
    float huishouTime = 0;     // as fast as this
    Vector3 endPoint;
    double worth = 0;
};

class EfPool : public LevelPool<EfPool> {
public:
    Ref<SceneObject> CreateItem(int slot, Vector3 position, Ref<Transform> parent = {}, int bloodNum = 0, bool addBloodNum = false);
    void Create(int slot, Vector3 position, int count, double num, Callback<void()> ac);
    void CreateUI(int slot, Vector3 position, Ref<Transform> endPos, int count, double num, Callback<void()> ac = {});

private:
    shella::CoinFlight flight_;
};

class UIPoolItem : public shella::Pooled_BehaviorUnit {};

// The items of the level bar.
class UIPool : public LevelPool<UIPool> {
public:
    Ref<SceneObject> CreateItem(int kind, Ref<Transform> parent);
};

}
