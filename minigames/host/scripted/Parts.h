#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/physics/navigation.h"

// Data and small effects on the objects of script-driven games, and components that stand in no namespace.
namespace tq::Paltrove {
using namespace engine;
class ItemContain : public Component {
public:
    Ref<SceneObject> item_obj;
    List<Ref<AudioClip>> soundclipArr;
    void StopAgent(bool isStop) { if (agent) agent->isStopped(isStop); }
    void Start() override { agent = GetComponent<NavAgent>(); }
private:
    Ref<NavAgent> agent;
};
}

namespace tq::Quorlind {
using namespace engine;
class GetTowerLevelImageHelper : public Component {
public:
    List<Ref<Sprite>> LvImageList;                 // one for each level of a tower
};
class GetColorHelper : public Component {
public:
    List<Color> colorList;
};
}

namespace tq::Dunvesta {
using namespace engine;
class IEntity {
public:
    virtual ~IEntity() = default;
};
class Soldier : public Component, public IEntity {};

// A line on which its texture flows.
class Route : public Component {
public:
    Ref<Material> mat;
    Ref<Shader> shader;
    Ref<Texture> tex;
    float flowSpeed = 12, alpha = 1, lengthScale = 0;
    Color color;

    void SetCamp(Color c) { mat->SetColor("_CampColor", c); }  // the side that it belongs to
    void Awake() override;
    void Update() override;
};
}

// The visible width stays what it is on a screen of 720 × 1280.
class DunvestaCarcmn : public engine::Component {
public:
    void Awake() override;
};

class Panel : public engine::Component {
public:
    engine::Ref<engine::SceneObject> Vic, Fal;
    void Victory() { Vic->SetActive(true), Fal->SetActive(false); }
    void Failed() { Vic->SetActive(false), Fal->SetActive(true); }
};
class SlowmoToggler : public engine::Component {
public:
    void Slowmo(bool slowmo);
};
// Stays at its parent's origin, unturned.
class DeadCollider : public engine::Component {
public:
    void Update() override;
};
class LoadExamples : public engine::Component {
public:
    void LoadExample(std::string level);
};
class Ball : public engine::Component {};
