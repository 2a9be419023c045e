#pragma once
#include "engine/draw/assets/material.h"
#include "engine/draw/renderer.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

class AIBanCiColor;
class BanCiControl;

// Dresses the level: the scenery's theme and place, and the height of the poles.
class Manager : public Component {
public:
    int tiankonghe = 1;           // theme: 0 to 2, also the sky's number
    int changjingInt = 0;         // place within the theme
    int gezigao = 30;             // floors of a pole
    Ref<BanCiControl> cicontrol;  // the stings on the two poles
    Ref<AIBanCiColor> cicontrol_ai;

    void Awake() override;
    void Start() override;
};

// The sky, and the end of the game: the first GameOver decides.
class FirstManager : public Component {
public:
    List<Ref<Material>> tiankonghes;  // of the three themes, then that of a strong bounce
    Ref<SceneObject> wineff;
    bool isgame = false;  // it is over

    void Awake() override;
    void SetTiankong(int tiank);
    void SetTiankongQiang(int tiank);
    void ShowLeve();
    void ShowChangjing(int num, int num1);
    void ShowWinEff();
    void GameOver(bool flag);  // true: the player has won
};

// Sizes the pole. A floor is one unit high and has two slots; slot i lies at height i / 2.
class GeziInstaned : public Component {
public:
    Ref<SceneObject> baifen1, baifen2, baifen3;  // marks at a quarter, a half and three quarters
    Ref<SceneObject> chugezi;                    // shows the floors
    Ref<SceneObject> zhongdian;                  // the finish
    List<Ref<Material>> mmatess;
    int gezinum = 20;
    Ref<Transform> qibe;  // the pole's body

    int slots() const { return 2 * gezinum; }
    void Awake() override;
    void Onset();
};

class GeziScr : public Component {
public:
    Ref<Transform> gedan, geshang, baifen1, baifen2, baifen3;
    void Onset(int num, int baifen);
};

}
