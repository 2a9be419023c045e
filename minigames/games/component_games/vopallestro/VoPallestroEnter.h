#pragma once
#include "minigames/kits/component/shell/Enter.h"
#include "minigames/kits/component/shell/Managers.h"

// Ragdolls with guns on cubes above the sea: tap to shoot, knock the others into the water, and mind the recoil.
namespace DezoroRevo::VoPallestro {
using namespace trelm;

extern Copy vopallestro;
using TrelmGame = HubOf<vopallestro>;

class VoPallestroEnter : public EnterOf<VoPallestroEnter, vopallestro> {
public:
    bool manyFingers() const override { return true; }  // one may hold fire, the other tap
};

void PlaySound(const std::string& name, float seconds, float pitch = 1);
void PlayEffect(const std::string& name, float seconds, Vector3 position, Quaternion rotation = {});
void Thud();  // the soft haptic of shots and breaking cubes

}
