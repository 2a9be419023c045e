#pragma once
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

// Slides along with the fighter, trembles with his blast, and turns to the giant when he falls.
class CameraMgr : public Singleton<CameraMgr> {
public:
    void Init() override;
    void Refresh();
    void m_Update();                                       // while a battle runs
    void MoveToPos(Ref<Transform> target, float seconds);  // and on from there
    void ToFast(float value);                              // between the fighter's nearer and farther place for it

private:
    void Arrived();
    void OnCameraShack();
    void OnCameraFocus(Vector3 position, float seconds);
    Routine Focus(Vector3 position, float seconds);
    Ref<Transform> Eye() const;

    Vector3 offset;  // from the fighter
};

// Follows an object softly.
class CameraMovement : public Component {
public:
    Ref<SceneObject> player;  // or else the one tagged "Player"
    float smooth = 1.5f;      // the share of the way that it goes in a second

    void Start() override;
    void FixedUpdate() override;

private:
    Vector3 relCameraPos;
};

}
