#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/ubkavro/UbKavroEnter.h"
#include "minigames/kits/small/Instances.h"

namespace DezoroRevo::UbKavro {

// The screen: a joystick that appears under the finger, the start button, the level's number, and the rounds over the hero.
class TalUIManager : public kits::WithInstance<TalUIManager> {
public:
    Ref<Image> img_rocker, img_rod;  // the joystick, its knob
    Ref<SceneObject> img_edge;       // turns the arrow at its rim
    Ref<Text> text_bulletsNub, text_checkPoint;
    Ref<Button> btn_begin;
    bool m_pauseGame = true;  // until the start button
    Vector2 m_rodkDownPos;    // where the finger came down; zero: there is none
    kits::ActionTable curBtnNames;

    void Awake() override;
    void Update() override;
    void InitClickEvent(int levelId, const kits::ActionTable& btnNames);
    void LevelNub(const std::string& isValue);
    void GunBulletsNub(int curBulletNub, int BulletNub);
    void SetGunInfo(int /*isGunType*/) {}
    void RestGame();
    void DieUI() { BtnOver(); }
    void BtnOver();
    void EndGame();

private:
    void Begin();
    void Release();
    void Steer(Vector2 delta);
};

}
