#pragma once
#include "engine/core/scene.h"
#include "engine/draw/assets/material.h"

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

    void SetCamp(Color camp) { mat->SetColor("_CampColor", camp); }  // the side that it belongs to
    void Awake() override;
    void Update() override;
};

}

// The width that its camera sees stays what it is on a screen of 720 × 1280.
class DunvestaCarcmn : public engine::Component {
public:
    void Awake() override;
};
