#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lines.h"
#include "engine/draw/assets/material.h"
#include "engine/ui/graphic.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

// A knife of either pole: waits beside it, flies into its slot, is pulled out again.
class DaoziScr : public Component {
public:
    Vector3 _qidian, _end, _mubiao;  // where it waits, flies to now, and sticks
    bool dong = false;               // thrown
    float speed = 3;
    List<Ref<Material>> matesrss;  // of the blade, one a colour
    Ref<SceneObject> daocai;       // the blade
    Ref<Animator> isani;
    float rospeed = 1, royzhi = 0;  // idle spin a frame; turn about the vertical
    bool _isplay = false;           // of the player's pole
    Ref<TrailRenderer> tuowei;

    void Awake() override;
    void Start() override;
    void Update() override;
    void Onset(float zhix, int zhiy, bool ispaly);  // waits at x, for that slot
    void Charu(Callback<void()> panduan);           // flies into the pole, then calls
    void Bachu();
    void ChuOver();
    void TanDong();  // the ball has landed on it
};

// What the level is made of.
class PrefabsScr : public Component {
public:
    Ref<Text> levenum;
    Ref<SceneObject> tiankonghe;  // carries the sky
    Ref<SceneObject> ballobj;
    Ref<SceneObject> chacao, chacaoai;              // grooves
    List<Ref<SceneObject>> daomo, daoposui;         // knives, and their pieces
    Ref<SceneObject> huaeff1, huaeff2;              // sparks
    List<Ref<SceneObject>> huohuaeff1, huohuaeff2;  // their copies, hidden when free
    List<Ref<Material>> tuoweiArr;                  // of the trails
    int daotye1 = 0, daotye2 = 0;                   // the knives of the player and of the AI, never the same

    void Awake() override;
    Ref<SceneObject> getdao() const { return daomo[daotye1]; }
    Ref<SceneObject> getdaoai() const { return daomo[daotye2]; }
    Ref<SceneObject> GetdaoSui() const { return Instantiate(daoposui[daotye1]); }
    Ref<SceneObject> Geteff1() { return FreeOne(huohuaeff1, huaeff1); }
    Ref<SceneObject> Geteff2() { return FreeOne(huohuaeff2, huaeff2); }

private:
    Ref<SceneObject> FreeOne(List<Ref<SceneObject>>& pool, Ref<SceneObject> of);
};

// The player's lives, an icon each.
class BallNumber : public Component {
public:
    Ref<Image> qiuimg;
    List<Ref<Image>> qiuzu;

    void Awake() override;
    void Start() override;
    bool GetBall() const { return qiuzu.size() > 1; }
    void ZhaPoBall();
};

}
