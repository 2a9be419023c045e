#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/glenthor/Services.h"

namespace Glenthor {

enum class StickType { Left, Right };

// One half of the runner's pole. Its parent is a pivot at his hands, whose x scale is the half's length.
class Stick : public Component {
public:
    StickType stickType = StickType::Left;
    Ref<Stick> otherSiderStick;
    Ref<SceneObject> leftCuttingStick, rightCuttingStick;  // pieces that fall off
    Ref<Transform> leftHightLight, rightHightLight;        // bars that light up over the halves
    Ref<SceneObject> cutEffect;

    Ref<Transform> pivot() const { return transform->parent(); }
    float length() const { return pivot()->localScale().x; }

    void Start() override;
    void StickLong(float add);
    void StickShort(float x);                     // burnt down to so much
    void StickShort(const Collision& collision);  // cut by a saw
    void CreateStickBeCut(Vector3 position, float length);
    void StickDoScale(float x);
    void StickHightLightDoScale(float x, float time);
    void StickHightLightBlink(float leftX, float rightX, float time);

private:
    void Settle() { Tweens::KillTarget(pivot(), true); }
    void Length(float x);
    void BlinkBoth(float time);
    Vector3 BarScale(float x) const;
};

}
