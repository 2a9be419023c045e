#pragma once
#include "minigames/kits/component/Refer.h"
#include "minigames/kits/component/shell/Enter.h"
#include "minigames/kits/component/shell/Managers.h"

// Lay roads, beams and ropes from point to point within a budget; then vehicles drive over what was built, and it may break.
// The bridge is simulated flat, and shown in space.
namespace DezoroRevo::VoSarnovel {
using namespace trelm;

extern Copy vosarnovel;
using TrelmGame = HubOf<vosarnovel>;

class VoSarnovelEnter : public EnterOf<VoSarnovelEnter, vosarnovel> {
public:
    bool manyFingers() const override { return true; }  // two pinch

protected:
    void Furnish() override;
};

class SarnSfxMgr : public SfxMgr {
public:
    static inline float effectVolume = 1, bgmVolume = 1;

private:
    Ref<AudioSource> TakeSource() override;
};

// Through the game's managers, where they stand.
void PlaySound(const std::string& name, float seconds = 1);
void PlayEffect(const std::string& name, float seconds, Vector3 position, Quaternion rotation);
void PlayBreaking(Vector3 position);
void ReturnToPool(Ref<SceneObject> clone, bool returnToPool = true);  // nothing while the game closes

}
