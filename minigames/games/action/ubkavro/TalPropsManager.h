#pragma once
#include "minigames/games/action/ubkavro/KeyRoles.h"
#include "minigames/kits/small/Instances.h"

namespace DezoroRevo::UbKavro {

// The health packs that enemies leave. In a cleared room they fly to the hero.
class TalPropsManager : public kits::WithInstance<TalPropsManager> {
public:
    Ref<SceneObject> PropsPrefab, PropGroup;
    List<Ref<SceneObject>> m_hpList;
    int propHbNub = 10;  // health in a pack
    int hpSpped = 10;
    bool m_clearance = false;  // they fly

    void Awake() override;
    void Update() override;
    void CreatHp(Vector3 pos);
    void AddHpEffect(Vector3 pos);
    void DestoryHpProp(int index);
    void RestProp();
};

}
