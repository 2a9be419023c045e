#pragma once
#include "minigames/games/races_and_runners/ferrocand/Bike.h"

namespace Ferrocand {

// The player's bike: takes its wheels from the pad, drives by itself, is followed by the camera, and ends the level at the finish.
class TireCreate : public Bike {
public:
    Ref<Transform> Camera_player;
    Vector3 CameraOffset;         // from the camera to the body, at the start
    Vector3 itweenOffset;         // the same now
    bool isChangeCamera = false;  // seen from the side
    static bool startmove;        // there are wheels
    static bool resetlines;       // asks the pad to clear its line
    bool reachend = false;        // the camera no longer follows
    Ref<RigidBody> carrig;

    // The shape of the wheel, see TireShape.cpp.
    Vector2 TireMax;                 // its middle, where it has many pieces
    Vector3 maxx, maxy, minx, miny;  // the outermost pieces: place, and number
    Vector3 absmaxx, absmaxy;        // the farther one of each pair
    Vector3 absminx, absminy;        // those nearest to the two axes
    Vector3 vecmagnitude;            // the place of the one nearest to the hub
    bool oncenter = false;           // which lies at the hub
    float fspeed = 0;                // the speed class: how well it paddles and climbs, from 0
    Vector2 DrawArea{0.5f, 0.5f};    // half the rectangle from which rays look for the rim
    float TiresRayDuration = 20;     // how many a side
    float maxRange = 0.5f;           // how far
    List<Ref<Collider>> colliders;   // the rim

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void Onset() override;
    void CameraFollow();
    void GameStart();
    void Staryouxi() override;
    void FaDong();
    void Feixing() override;
    void TingFeixing() override;
    void FinishCamera();
    void GameWin();
    void GameLose();

    void ClearTires();
    void CreateTire();
    void SetCenter(Ref<Transform> temp);
    Vector2 GetXY(Ref<Transform> tires) const;
    void SetTiresCollider();
    void RaytoCenter(Vector2 start, Vector2 dir, bool isInside);
    void CollidersAdd(Ref<Collider> collider);
    void Getedge(Ref<Transform> temp);
    void CheckShape();
    void Setspeed(Ref<Transform> temp);
    void Combine(Ref<Transform> Tires);
    void RemoveCombine(Ref<Transform> Tires);
    void BurntireFront() override;
    void BurntireBack() override;
    float GetSpeed() const override { return fspeed; }

private:
    void BurnAxle(Ref<Transform> right, Ref<Transform> left);
    void LookBack(Callback<void()> then);
};

}
