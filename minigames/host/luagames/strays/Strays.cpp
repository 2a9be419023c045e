/*
 * Small components for several script-run games. The two road components share one way to get a
 * middle line from a road's mesh; one keeps the points, the other moves an obstacle along them
 * frame by frame. The rest recolour materials, find a collider under a screen point, hold numbers
 * and pass clip events to callbacks.
 */
#include "minigames/host/luagames/strays/Strays.h"
#include "engine/draw/assets/mesh.h"
#include "engine/math/color.h"

using namespace engine;

DESCRIBE(Fendrilo3d::ChangeMaTexture, Component) {
    FIELDS(m_Water_MeshRenderer, m_PlayMa, Line, LineTrail)
    METHODS(ChangeMaterial)
}
DESCRIBE(Fendrilo3d::WayPointsManager, Component) { FIELDS(road, wayPoints, linePoints) }
DESCRIBE(Fendrilo3d::Circle_obs, Component) { FIELDS(road, cubeObs, waypoints, speed, pointIndex) }
DESCRIBE(ColorBlock::ColorBlockRayhsis, Component) {
    FIELDS(_layer, sceneCamera)
    METHODS(GetHit)
}
DESCRIBE(VuTrosselin::LevelInfo, Component) { FIELDS(HighBlockCount, BossHp, ManNum) }
DESCRIBE(BendavikMatchMan::BendavikMatchManEvent, Component) {
    STATE(LuaAtkCallBack, LuaDeadCallBack, LuaGrowCallBack, LuaGetWeaponCallBack, LuaArrowCallBack, LuaBeAtkCallBack, LuaAtkAllCallBack,
          LuaEffectCallBack, LuaSelfBeAtkCallBack, LuaDagEffectCallBack, LuaMoreHitEndCallBack, lastAnim)
    METHODS(BendavikMatchManEndAtk, BendavikMatchManDead, BendavikMatchManGrow, BendavikMatchManGetWeapon, BendavikMatchManArrowAtk,
            BendavikMatchManBeAtk, BendavikMatchManAllEndAtk, BendavikMatchManEffectAtk, BendavikMatchManDagEffectAtk,
            BendavikMatchManSelfBeAtk, BendavikMatchManMoreHitEnd)
}

namespace Fendrilo3d {

void ChangeMaTexture::ChangeMaterial(std::string colorStr) {
    Color color;
    ParseColor(colorStr, color);
    m_Water_MeshRenderer->material()->SetColor("_WaterColor", color);
    m_PlayMa->color(color);
    Line->color(color);
    LineTrail->startColor = color;
    LineTrail->startColor2 = Color::clear;
}

static void AddMiddleLine(Ref<Transform> road, List<Vector3>& points) {
    const Vector3 origin = road->parent() ? road->parent()->position() : Vector3::zero;
    auto& vertices = road->GetComponent<MeshFilter>()->sharedMesh->vertices();
    // The pair (0, 2, 0) and (4, 2, 2) gives (2, 0, 1): the factor halves x and z and drops the
    // height, which then comes from the origin alone. An unpaired last vertex is left out.
    for (int i = 0; i + 1 < vertices.count(); i += 2) points.Add(origin + (vertices[i] + vertices[i + 1]) * Vector3(0.5f, 0, 0.5f));
}

void WayPointsManager::Awake() { AddMiddleLine(road, wayPoints); }

void Circle_obs::Awake() {
    AddMiddleLine(road, waypoints);
    if (waypoints.empty()) return;
    cubeObs->position(waypoints[0]);
    pointIndex = speed < 0 ? waypoints.count() - 1 : 0;
}

void Circle_obs::Update() {
    constexpr float Arrived = 0.00001f;
    const bool forwards = speed > 0;
    const int count = waypoints.count();
    if (forwards && pointIndex >= count) pointIndex = 0;
    if (!forwards && (pointIndex == 0 || pointIndex >= count)) pointIndex = count - 1;  // backwards, the first is only the start
    // Catches an empty road, and backwards also one of a single point, whose index 0 is below 1.
    if (pointIndex < (forwards ? 0 : 1) || count == 0) return;
    const Vector3 goal = waypoints[pointIndex];
    // MoveTowards doesn't step past the goal, so the tiny tolerance below is enough. At speed 5 a
    // frame of 0.02 s moves it 0.1.
    cubeObs->position(Vector3::MoveTowards(cubeObs->position(), goal, Time::frameTime() * std::abs(speed)));
    if (Vector3::Distance(cubeObs->position(), goal) < Arrived) pointIndex += forwards ? 1 : -1;
    else cubeObs->LookAt(goal);
}

}

RaycastHit2D ColorBlock::ColorBlockRayhsis::GetHit(Vector3 screenPoint) {
    constexpr float Length = 10;
    // A ray without direction tests only the point where it starts.
    return Physics2D::Raycast(sceneCamera->ScreenToWorldPoint(screenPoint), Vector2::zero, Length, _layer);
}
