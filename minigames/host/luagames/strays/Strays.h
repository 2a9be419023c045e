#pragma once
// Components of games that are written as scripts: only their templates and those scripts name them.
#include "engine/animation/clip.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics2d.h"

namespace Fendrilo3d {
using namespace engine;

// Gives water, player, line and trail one colour.
class ChangeMaTexture : public Component {
public:
    Ref<MeshRenderer> m_Water_MeshRenderer;
    Ref<Material> m_PlayMa, Line;
    Ref<ParticleSystem> LineTrail;

    void ChangeMaterial(std::string colorStr);  // clear, when it names no colour
};

// The middle line of a road whose vertices lie in pairs across it.
class WayPointsManager : public Component {
public:
    Ref<Transform> road;
    List<Vector3> wayPoints, linePoints;

    void Awake() override;
};

// Drives an obstacle round such a road.
class Circle_obs : public Component {
public:
    Ref<Transform> road, cubeObs;
    List<Vector3> waypoints;
    float speed = 1;     // its sign is the direction
    int pointIndex = 0;  // where it is heading

    void Awake() override;
    void Update() override;
};

}

namespace ColorBlock {
using namespace engine;

// Finds the flat collider under a point of the screen.
class ColorBlockRayhsis : public Component {
public:
    int _layer = 0;  // a mask
    Ref<Camera> sceneCamera;

    RaycastHit2D GetHit(Vector3 screenPoint);
};

}

namespace VuTrosselin {

// A level's numbers, for the scripts to read.
class LevelInfo : public engine::Component {
public:
    int HighBlockCount = 20, BossHp = 2, ManNum = 3;
};

}

namespace BendavikMatchMan {
using namespace engine;

// Passes the events of a hero's clips on to the scripts.
class BendavikMatchManEvent : public Component {
public:
    using EventCallBack = Callback<void()>;
    EventCallBack LuaAtkCallBack, LuaDeadCallBack, LuaGrowCallBack, LuaGetWeaponCallBack, LuaArrowCallBack, LuaBeAtkCallBack,
        LuaAtkAllCallBack, LuaEffectCallBack, LuaSelfBeAtkCallBack, LuaDagEffectCallBack, LuaMoreHitEndCallBack;
    ClipEvent lastAnim;

    void BendavikMatchManEndAtk(const ClipEvent&) { LuaAtkCallBack.Try(); }
    void BendavikMatchManDead(const ClipEvent&) { LuaDeadCallBack.Try(); }
    void BendavikMatchManGrow(const ClipEvent&) { LuaGrowCallBack.Try(); }
    void BendavikMatchManGetWeapon(const ClipEvent&) { LuaGetWeaponCallBack.Try(); }
    void BendavikMatchManArrowAtk(const ClipEvent&) { LuaArrowCallBack.Try(); }
    void BendavikMatchManBeAtk(const ClipEvent&) { LuaBeAtkCallBack.Try(); }
    void BendavikMatchManAllEndAtk(const ClipEvent&) { LuaAtkAllCallBack.Try(); }
    void BendavikMatchManEffectAtk(const ClipEvent&) { LuaEffectCallBack.Try(); }
    void BendavikMatchManDagEffectAtk(const ClipEvent&) { LuaDagEffectCallBack.Try(); }
    void BendavikMatchManSelfBeAtk(const ClipEvent&) { LuaSelfBeAtkCallBack.Try(); }
    void BendavikMatchManMoreHitEnd(const ClipEvent&) { LuaMoreHitEndCallBack.Try(); }
};

}
