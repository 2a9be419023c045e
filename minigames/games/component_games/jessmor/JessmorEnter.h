#pragma once
#include "minigames/kits/component/shell/Enter.h"

// Shoot a ball into a hole, with one shot and three tries; through the hole it drops to the next course, until the last.
namespace DezoroRevo::Jessmor {
using namespace trelm;

extern Copy jessmor;
using TrelmGame = HubOf<jessmor>;

class JessmorEnter : public EnterOf<JessmorEnter, jessmor> {};

constexpr int WallLayer = 13;

void PlaySound(const std::string& name);
void PlayEffect(const std::string& name, Vector3 position);

}
