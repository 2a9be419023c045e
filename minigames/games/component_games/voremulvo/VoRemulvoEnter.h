#pragma once
#include "minigames/kits/component/Relays.h"
#include "minigames/kits/component/shell/Enter.h"
#include "minigames/kits/component/shell/Managers.h"

// Hold a finger down, and release it to set a point: springy bars join it to the points near by. A limited supply of points has
// to reach the finish, while little figures climb after it.
namespace DezoroRevo::VoRemulvo {
using namespace trelm;

extern Copy voremulvo;
using TrelmGame = HubOf<voremulvo>;

constexpr float UsualShape = 0.5625f;  // of the screen: its width by its height

class VoRemulvoEnter : public EnterOf<VoRemulvoEnter, voremulvo> {};

// Both of its swings begin after PositionStartTime. It can hand an object to a new parent when a collider lets go of the relay's.
class CGameObjectPingPong : public CSceneObjectPingPong {
public:
    bool IsAttachGO = false;
    Ref<Collider2D> AttachCol;
    Ref<TrelmFunc_OnCollideExit2D> OnCupExit;
    Ref<SceneObject> AttachGO, ParentGo;
    float timer = 0;

    void Start() override;
    void Update() override;

private:
    float Clock(float) const override { return timer; }
    void OnExit(const Collision2D& collision);
};

void PlaySound(const std::string& name, float seconds);
Ref<ParticleSystem> PlayEffect(const std::string& name, float seconds, Vector3 position, std::optional<Vector3> scale = {});

}
