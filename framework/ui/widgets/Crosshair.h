#pragma once
#include "engine/ui/graphic.h"

namespace Dravo::UI {
using namespace engine;

// A ring of arms around a middle. They stand further out the wider the weapon scatters, and jump with each shot.
class Crosshair : public Component {
public:
    static Ref<Crosshair> Instance;  // the last one made
    Ref<Image> middleImage;
    float maxSpace = 50;  // of the kick's recovery rate
    Vector2 pivot;
    float spaceMultiplierPerShot = 0.2f;  // twice the kick of a shot
    float spaceDecreaseSpeedMultiplier = 0.3f;
    float fadeInSpeed = 0.5f, fadeOutSpeed = 0.5f, maxFadeInAlpha = 1;
    float crosshairScaleWidth = 15, crosshairScaleHeight = 4;
    float crosshairStartSpace = 5;
    float immutedSpaceMultiplier = 1;  // pixels a unit of spread
    Ref<Sprite> m_CrosshairSprite;     // of an arm; without it there is nothing
    float m_AlphaTarget = 0, m_Alpha = 0;
    bool m_bEnabled = false;
    List<Ref<Image>> images;
    int m_CrosshairCount = 4;
    float m_AdditionalFireSpace = 0;
    float m_ImmutedSpread = 0.5f, m_NowSpead = 0;
    float m_GunRecoverSpeed = 0.5f;
    float targetCrosshairStartSpace = 0;
    bool isPistol = false;
    float crossHairChangeRate = 10;

    void CreateImgs();
    void DestroyImgs();
    void Show();
    void Hide();
    void OnWeaponAim();
    void OnWeaponFire();
    void SpreadChange(float spread);
    void SetAlphaColor(float alpha);
    void SetPosOfAllImages();
    void SetPosOfImg(Ref<Transform> imgTransform, int i);
    void SetPivot(Ref<SceneObject> go, int i, bool isPistol);

    void Awake() override;
    void Update() override;
};

}
