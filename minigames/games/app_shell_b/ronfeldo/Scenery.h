#pragma once
#include "engine/core/scene.h"

// What stands about in the levels, and moves or builds itself.
namespace RonfeldoEnter {
using namespace engine;

// Builds a ring of columns from one piece each time it is switched on.
class CreateBuilding : public Component {
public:
    Ref<SceneObject> pieceGO;  // its child "root" is its body
    bool isCreate = false;
    int RowCount = 20, ColumnCount = 4;
    float Heigh = 4.78f;  // of a row
    float radius = 24.232f, scale = 0.6f;

    void OnEnable() override;
};

// Takes the place of its first child, which goes to the pool's root but is still shown, hidden and destroyed with it. So a piece that was
// built about the tower's axis is thrown from where it stands.
class RegularProxy : public Component {
public:
    Ref<Transform> rootTR;

    void Awake() override { rootTR = transform->child(0); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
};

// Stops all bodies below it when it is switched on.
class StopProxy : public Component {
public:
    void OnEnable() override;
};

// A cloud that drifts along and begins again.
class CloudMoveProxy : public Component {
public:
    float Speed = 10, LimitPos = 220;

    void Start() override;
    void Update() override;

private:
    float startZ = 0;
};

}

namespace Ronfeldo {

class Rotate : public engine::Component {
public:
    float speed = 0;  // degrees a second, about its own upright axis

    void Update() override;
};

}
