#pragma once
#include "engine/core/component.h"
#include "engine/ui/rich-text.h"

// Turns about its own up axis, from a random heading.
class SelfRote : public engine::Component {
public:
    float m_Speed = -50;  // degrees a second
    bool isRandomAngrel = true;
    void Start() override;
    void Update() override;
};

// Turns about the vertical.
class Rotate : public engine::Component {
public:
    engine::Vector3 angle;
    void Start() override;
    void Update() override;
};

// Follows a target at the distance that it had at first, from any side.
class CameraLookRotate : public engine::Component {
public:
    engine::Ref<engine::SceneObject> target;
    float offsetY = 0, angleY_offset = 0, AngleY_Rotate = 0;

    float angleY_Rotate() const { return AngleY_Rotate; }
    void angleY_Rotate(float v) { AngleY_Rotate = v; }
    void Start() override;
    void Update() override;

private:
    engine::Vector3 targetDir;
    engine::Quaternion initRotation;
};

namespace Dravo::Battle {

// How a rich text is to look.
class TMP_ParamHelper : public engine::Component {
public:
    engine::Ref<engine::RichTextMesh> tMP_Text;
    std::string text;
    engine::Ref<engine::Font> font;
    engine::FontStyle fontStyle = engine::FontStyle::Normal;
    float fontSize = 0;
    bool needColor = false;
    engine::Ref<engine::ColorGradient> colorGradient;
    engine::Color outlineColor;
    float outlineWidth = 0.5f;
    virtual void SetColor() {}
};

}

// Applies it.
class FlowTMPHelper : public Dravo::Battle::TMP_ParamHelper {
public:
    void SetColor() override;
};

class AnimFunc : public engine::Component {
public:
    void clear();  // called by animations
};
