#include "framework/ui/widgets/Crosshair.h"

#include "engine/core/clock.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::Crosshair, Component) {
    STATICS(Instance)
    FIELDS(middleImage, maxSpace, pivot, spaceMultiplierPerShot, spaceDecreaseSpeedMultiplier, fadeInSpeed, fadeOutSpeed, maxFadeInAlpha)
    FIELDS(crosshairScaleWidth, crosshairScaleHeight, crosshairStartSpace, immutedSpaceMultiplier, m_CrosshairSprite, m_CrosshairCount)
    FIELDS(m_ImmutedSpread, m_GunRecoverSpeed, isPistol, crossHairChangeRate)
    STATE(m_AlphaTarget, m_Alpha, m_bEnabled, images, m_AdditionalFireSpace, m_NowSpead, targetCrosshairStartSpace)
    METHODS(CreateImgs, DestroyImgs, Show, Hide, OnWeaponAim, OnWeaponFire, SpreadChange, SetAlphaColor, SetPosOfAllImages, SetPosOfImg,
            SetPivot)
}

namespace Dravo::UI {

Ref<Crosshair> Crosshair::Instance;

void Crosshair::Awake() {
    REPLACEABLE(Awake);
    Instance = Ref(this);
    images.clear();
    if (m_CrosshairCount <= 1) m_AdditionalFireSpace = 0;
    m_Alpha = 0;
    m_bEnabled = false;
    targetCrosshairStartSpace = crosshairStartSpace;
    SetAlphaColor(0);
}

void Crosshair::CreateImgs() {
    REPLACEABLE(CreateImgs);
    if (!m_CrosshairSprite) return;
    for (int i = 0; i < m_CrosshairCount; ++i) {
        auto arm = CreateObject(Format("Crosshair:{}", i), transform)->AddComponent<Image>();
        arm->sprite(m_CrosshairSprite);
        arm->raycastTarget = false;
        images.push_back(arm);
        arm->transform->localPosition({});
        SetPivot(arm->object, i, isPistol);
        arm->transform->localScale(Vector3::one);
        SetPosOfImg(arm->transform, i);
        arm->SetNativeSize();
    }
    if (!middleImage) return;
    middleImage->SetNativeSize();
    middleImage->object->SetActive(true);
}
void Crosshair::DestroyImgs() {
    REPLACEABLE(DestroyImgs);
    for (auto& image : images)
        if (image) Destroy(image->object);
    images.clear();
    if (middleImage) middleImage->object->SetActive(false);
}

void Crosshair::Show() {
    REPLACEABLE(Show);
    m_bEnabled = true;
    m_AlphaTarget = 1;
}
void Crosshair::Hide() {
    REPLACEABLE(Hide);
    m_bEnabled = false;
    m_AdditionalFireSpace = 0;
    m_AlphaTarget = 0;
}
void Crosshair::OnWeaponAim() {
    REPLACEABLE(OnWeaponAim);
    m_AdditionalFireSpace = 0;
    m_bEnabled = true;
    m_AlphaTarget = 1;
}
void Crosshair::OnWeaponFire() {
    REPLACEABLE(OnWeaponFire);
    m_AdditionalFireSpace = m_CrosshairCount > 1 ? m_AdditionalFireSpace + spaceMultiplierPerShot * 0.5f : 0;
}
void Crosshair::SpreadChange(float spread) {
    REPLACEABLE(SpreadChange, spread);
    m_ImmutedSpread = spread;
}

// ---- the arms ------------------------------------------------------------------------------------------------------------------

void Crosshair::SetPivot(Ref<SceneObject> go, int i, bool isPistol) {
    REPLACEABLE(SetPivot, go, i, isPistol);
    if (auto rect = go->GetComponent<RectTransform>()) rect->pivot(!isPistol ? pivot : i ? Vector2(0.5f, 0) : Vector2(0, 0.5f));
}
void Crosshair::SetPosOfImg(Ref<Transform> imgTransform, int i) {
    REPLACEABLE(SetPosOfImg, imgTransform, i);
    int angle = i * 360 / std::max(m_CrosshairCount, 1) + 90;  // whole degrees
    Quaternion turn = Quaternion::AngleAxis(float(angle), Vector3::forward);
    imgTransform->localRotation(i == 0 && isPistol ? turn * Quaternion::AngleAxis(90, Vector3::forward) : turn);
    float distance = m_AdditionalFireSpace + (crosshairStartSpace + m_NowSpead * immutedSpaceMultiplier);
    imgTransform->position(transform->position() + transform->TransformDirection(turn * Vector3::up) * distance);
}
void Crosshair::SetPosOfAllImages() {
    REPLACEABLE(SetPosOfAllImages);
    for (int i = 0; i < m_CrosshairCount && i < images.count(); ++i)
        if (images[i]) SetPosOfImg(images[i]->transform, i);
}
void Crosshair::SetAlphaColor(float alpha) {
    REPLACEABLE(SetAlphaColor, alpha);
    for (auto& image : images)
        if (image) image->alpha(alpha);
    if (middleImage) middleImage->alpha(alpha);
}

void Crosshair::Update() {
    REPLACEABLE(Update);
    if (auto camera = Camera::main()) immutedSpaceMultiplier = float(Screen::height) / camera->fieldOfView;
    if (!m_CrosshairSprite || !m_bEnabled) return SetAlphaColor(0);
    if (m_Alpha < 0.01f && m_AlphaTarget == 0) {
        m_bEnabled = false;
        return;
    }
    float step = Time::frameTime();
    m_NowSpead = Lerp(m_NowSpead, m_ImmutedSpread, crossHairChangeRate * step);
    m_Alpha = Lerp(m_Alpha, m_AlphaTarget, (m_AlphaTarget > 0.5f ? fadeInSpeed : fadeOutSpeed) * step);
    m_AdditionalFireSpace = Lerp(m_AdditionalFireSpace, 0, step * std::min(maxSpace, m_GunRecoverSpeed * spaceDecreaseSpeedMultiplier));
    SetAlphaColor(m_Alpha > maxFadeInAlpha ? maxFadeInAlpha : m_Alpha > 0.99f ? 1 : m_Alpha);
    SetPosOfAllImages();
}

}
