#include "framework/ui/render/Motions.h"

#include "engine/animation/animator.h"
#include "engine/core/clock.h"
#include "engine/math/random.h"
#include "engine/core/scene.h"

using namespace engine;

DESCRIBE(SelfRote, Component) { FIELDS(m_Speed, isRandomAngrel) }
DESCRIBE(Rotate, Component) { STATE(angle) }
DESCRIBE(CameraLookRotate, Component) {
    FIELDS(target, offsetY, angleY_offset, AngleY_Rotate)
    VIEWS(angleY_Rotate)
}
DESCRIBE(Dravo::Battle::TMP_ParamHelper, Component) {
    FIELDS(tMP_Text, text, font, fontStyle, fontSize, needColor, colorGradient, outlineColor, outlineWidth)
    METHODS(SetColor)
}
DESCRIBE(FlowTMPHelper, Dravo::Battle::TMP_ParamHelper) {}
DESCRIBE(AnimFunc, Component) { METHODS(clear) }

void SelfRote::Start() {
    auto euler = transform->localEulerAngles();
    if (isRandomAngrel) transform->localEulerAngles({euler.x, float(Random::Range(0, 360)), euler.z});
}
void SelfRote::Update() { transform->Rotate({0, m_Speed * Time::frameTime(), 0}); }

void Rotate::Start() { angle = transform->eulerAngles(); }
void Rotate::Update() {
    angle.y += Time::frameTime() * 100;
    transform->eulerAngles(angle);
}

void CameraLookRotate::Start() {
    targetDir = transform->position() - target->transform->position();
    initRotation = transform->rotation();
}
void CameraLookRotate::Update() {
    if (!target) return;
    auto turn = Quaternion::Euler({0, AngleY_Rotate + angleY_offset, 0});
    transform->SetPlace(target->transform->position() + Vector3(0, offsetY, 0) + turn * targetDir, turn * initRotation);
}

void FlowTMPHelper::SetColor() {
    if (!tMP_Text) tMP_Text = GetComponentInChildren<RichTextMesh>();
    if (!tMP_Text) return;
    tMP_Text->text(text);
    tMP_Text->font(font);
    tMP_Text->fontSize(fontSize);
    tMP_Text->fontStyle(fontStyle);
    tMP_Text->colorGradientOn(needColor);
    if (needColor) {
        tMP_Text->colorGradient(colorGradient);
        tMP_Text->outlineColor(outlineColor);
    }
    tMP_Text->outlineWidth(needColor ? outlineWidth : 0);
}

void AnimFunc::clear() {
    auto animator = GetComponent<Animator>();
    animator->SetInteger("MeMeID", 0);
    animator->SetInteger("isLead", 0);
}
