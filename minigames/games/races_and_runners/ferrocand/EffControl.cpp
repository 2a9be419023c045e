#include "minigames/games/races_and_runners/ferrocand/EffControl.h"
#include "minigames/games/races_and_runners/ferrocand/MyGameManager.h"

using namespace engine;

DESCRIBE(Ferrocand::EffControl, Component) {
    FIELDS(iceeff, magmaeff, magmaeffbomb, watereff, groundeff, wall1eff, wall2eff, wall3eff, flyeff, gowatereff, rusheff)
    STATE(iceeffArr, magmaeffArr, magmaeffbombArr, watereffArr, groundeffArr, walleffArr, flyeffArr, gowatereffArr, rusheffArr)
    METHODS(GetIceEff, GetMagmaEff, GetMagmaEffBomb, GetWaterEff, GetGroundEff, GetWallEff, GetGoWaterEff, GetFlyEff, GetSpeedUpEff)
}
DESCRIBE(Ferrocand::HideEff, Component) { METHODS(OnSet, Onhide) }

namespace Ferrocand {

void EffControl::Awake() { Game()->effkongzhi = Ref(this); }

Ref<SceneObject> EffControl::Take(List<Ref<SceneObject>>& pool, Ref<SceneObject> original) {
    for (auto& effect : pool)
        if (!effect->activeSelf()) {
            effect->SetActive(true);
            return effect;
        }
    pool.Add(Instantiate(original, transform));
    pool.Last()->SetActive(true);
    return pool.Last();
}
Ref<SceneObject> EffControl::Burst(List<Ref<SceneObject>>& pool, Ref<SceneObject> original) {
    auto effect = Take(pool, original);
    effect->NeedComponent<HideEff>()->OnSet();
    return effect;
}

void HideEff::OnSet() { CallLater("Onhide", 0.8f); }

}
