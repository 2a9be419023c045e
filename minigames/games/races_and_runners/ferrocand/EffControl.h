#pragma once
#include "engine/core/scene.h"

namespace Ferrocand {
using namespace engine;

// Keeps the wheels' effects for use again. Each getter gives one that is shown; the caller places it.
class EffControl : public Component {
public:
    Ref<SceneObject> iceeff, magmaeff, magmaeffbomb, watereff, groundeff, wall1eff, wall2eff, wall3eff, flyeff, gowatereff, rusheff;
    List<Ref<SceneObject>> iceeffArr, magmaeffArr, magmaeffbombArr, watereffArr, groundeffArr, walleffArr, flyeffArr, gowatereffArr,
        rusheffArr;

    void Awake() override;
    Ref<SceneObject> GetIceEff() { return Burst(iceeffArr, iceeff); }
    Ref<SceneObject> GetMagmaEff() { return Burst(magmaeffArr, magmaeff); }
    Ref<SceneObject> GetMagmaEffBomb() { return Burst(magmaeffbombArr, magmaeffbomb); }
    Ref<SceneObject> GetWaterEff() { return Burst(watereffArr, watereff); }
    Ref<SceneObject> GetGroundEff() { return Burst(groundeffArr, groundeff); }
    Ref<SceneObject> GetWallEff(int num) { return Burst(walleffArr, num == 0 ? wall1eff : num == 1 ? wall2eff : wall3eff); }
    Ref<SceneObject> GetGoWaterEff() { return Burst(gowatereffArr, gowatereff); }
    Ref<SceneObject> GetFlyEff() { return Take(flyeffArr, flyeff); }  // these two stay until their wheel hides them
    Ref<SceneObject> GetSpeedUpEff() { return Take(rusheffArr, rusheff); }

private:
    Ref<SceneObject> Take(List<Ref<SceneObject>>& pool, Ref<SceneObject> original);
    Ref<SceneObject> Burst(List<Ref<SceneObject>>& pool, Ref<SceneObject> original);
};

// Hides an effect a moment after it was shown.
class HideEff : public Component {
public:
    void OnSet();
    void Onhide() { object->SetActive(false); }
};

}
