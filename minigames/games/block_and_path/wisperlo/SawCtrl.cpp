/*
 * Keeps a ring of blades running along the player's polygon and drives it through the boards.
 * Corners are added in ring order, then UpdateSawNum makes them a closed spline and CreateSaw fits
 * the blades to it. StartMove leads to Arrive, which tells GameMgr when a cut begins and, sawTime
 * later, when it ends. ContinueMove stops the chips and finally asks GameMgr to check for the
 * finish. Blades and chips come from the pool and go back there.
 */
#include "minigames/games/block_and_path/wisperlo/SawCtrl.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"

using namespace engine;

DESCRIBE(Wisperlo::SawCtrl, Component) {
    FIELDS(pointNode, pointParent, lineParent, splineComputer, sawCommonSpeed, sawActionSpeed, sawWorkSpeed, dis, moveSpeed, moveNextSpeed)
    FIELDS(prefabList, smokeTran)
    STATE(pointList, m_splineFollowerList, m_count, m_isSaw)
    VIEWS(Instance)
    METHODS(UpdateSawNum, CreateSaw, AddSceneCell, ClearSceneCell, ShowSmoke, StartMove, Sawing, ContinueMove, KillTweens, ResetInfo,
            ResetGame)
}

namespace Wisperlo {

constexpr float CutDepth = 2;
constexpr float ChipInterval = 0.1f, ChipScale = 5;
constexpr int MostChips = 300;
constexpr Vector3 ChipForce(0, 0, -500);

void SawCtrl::Init() {
    // The order of the children gives the places their numbers; Relief::Awake looks up a board's
    // outline in this list.
    pointList = pointNode->children();
    smokeTran->object->SetActive(false);
}

void SawCtrl::OnDestroy() {
    KillTweens();
    SingletonMonoBehavior::OnDestroy();
}

// ---- the blades ----------------------------------------------------------------------------------------------------------------

void SawCtrl::UpdateSawNum() {
    List<SplinePoint> points;
    for (auto& corner : m_sceneCellTranList) {
        // The count before the Add is the corner's index, so the board's line receives 0, 1, 2 and
        // so on in ring order.
        GameMgr::Instance()->SetCurStepLine(points.count(), corner->localPosition());
        points.Add({corner->localPosition()});
    }
    splineComputer->SetPoints(std::move(points), SplineSpace::Local);
    splineComputer->Close();
    CreateSaw();
}

void SawCtrl::CreateSaw() {
    float perimeter = 0;
    for (int i = 0, n = m_sceneCellTranList.count(); i < n; ++i)
        perimeter += Vector3::Distance(m_sceneCellTranList[i]->localPosition(), m_sceneCellTranList[(i + 1) % n]->localPosition());
    // Rounded down, so blades never stand closer than dis. A perimeter of 10 with dis 1.2 gives 8
    // blades, the last at 8.4, with a gap of 1.6 back to the first.
    m_count = int(perimeter / dis);
    while (m_splineFollowerList.count() > m_count)
        PoolManager::Instance()->ReleaseObject(m_splineFollowerList.Take(m_splineFollowerList.count() - 1)->object);
    while (m_splineFollowerList.count() < m_count) {
        auto blade = PoolManager::Instance()->SpawnObject(GameMgr::Instance()->sceneSawPrefab);
        blade->transform->SetParent(splineComputer->transform);
        m_splineFollowerList.Add(blade->NeedComponent<SplineFollower>());
    }
    // Blades that were kept are placed again too, because the path under them has changed.
    for (int i = 0; i < m_count; ++i) {
        m_splineFollowerList[i]->spline = splineComputer;
        m_splineFollowerList[i]->SetDistance(dis * float(i));
    }
    SetSpeed(sawCommonSpeed);
}

void SawCtrl::SetSpeed(float speed) {
    for (auto& blade : m_splineFollowerList) blade->followSpeed = speed;
}

void SawCtrl::LateUpdate() {
    for (auto& blade : m_splineFollowerList) {
        // The blade's right side follows the path. Where the path runs to the left its direction
        // is reversed, so the blade never turns by more than 90 degrees and stays upright.
        const Vector3 way = blade->result().forward;
        blade->transform->rotation(Quaternion::FromToRotation(Vector3::right, way.x < 0 ? -way : way));
    }
}

void SawCtrl::AddSceneCell(Ref<Transform> twin) {
    // UpdateSawNum makes a spline point of each entry, so a corner added twice would double its
    // point.
    if (!m_sceneCellTranList.Contains(twin)) m_sceneCellTranList.Add(twin);
}

// ---- through the boards --------------------------------------------------------------------------------------------------------

void SawCtrl::MoveTo(float posZ, float seconds, Callback<void()> arrived) {
    // A target that already lies behind gives a negative time, which becomes 0.
    m_twList.Add(Tweens::MoveZ(transform, posZ, std::max(seconds, 0.f)).SetEase(Ease::Linear).OnComplete(std::move(arrived)));
}

void SawCtrl::StartMove(float posZ) {
    SetSpeed(sawActionSpeed);
    MoveTo(posZ, (posZ - transform->position().z) / moveSpeed, {this, &SawCtrl::Arrive});
}

void SawCtrl::Arrive() {
    m_isSaw = true;
    GameMgr::Instance()->StartSaw();
    SetSpeed(sawWorkSpeed);
    // The call sits in m_twList, so KillTweens during a cut also cancels EndSaw.
    m_twList.Add(Tweens::DelayedCall(GameMgr::Instance()->sawTime, [self = Ref(this)] {
        GameMgr::Instance()->EndSaw();
        self->SetSpeed(self->sawActionSpeed);
    }));
}

// Takes exactly sawTime, as does the shrinking of the wood in StepCtrl::StartSaw, so both end
// together.
void SawCtrl::Sawing() { MoveTo(transform->position().z + CutDepth, GameMgr::Instance()->sawTime, {}); }

void SawCtrl::ContinueMove(float posZ) {
    m_isSaw = false;
    MoveTo(posZ, (posZ - transform->position().z) / moveNextSpeed, [self = Ref(this)] {
        self->SetSpeed(self->sawCommonSpeed);
        self->smokeTran->object->SetActive(false);
        GameMgr::Instance()->CheckFinish();
    });
}

void SawCtrl::ShowSmoke() {
    // Needs at least one corner, so it has to come before ClearSceneCell.
    smokeTran->localPosition(m_sceneCellTranList[0]->localPosition());
    smokeTran->object->SetActive(true);
}

void SawCtrl::Update() {
    // Time adds up only while sawing. With frames of 0.04 seconds the third one reaches 0.12 and
    // throws chips, and the rest of 0.02 is dropped.
    if (!m_isSaw || (m_time += Time::frameTime()) <= ChipInterval) return;
    m_time = 0;
    for (auto& blade : m_splineFollowerList) ThrowChip(blade->transform->position() + Vector3::forward);
    while (m_sawList.count() > MostChips) PoolManager::Instance()->ReleaseObject(m_sawList.Take(0));
}

void SawCtrl::ThrowChip(Vector3 from) {
    auto chip = PoolManager::Instance()->SpawnObject(prefabList[Random::Range(0, prefabList.count())], from);
    chip->transform->SetParent(GameMgr::Instance()->transform);
    chip->transform->localScale(Vector3::one * ChipScale);
    auto body = chip->NeedComponent<RigidBody>();
    // A chip from the pool may still have the speed of its last flight.
    body->velocity(Vector3::zero);
    body->AddForce(ChipForce);
    m_sawList.Add(chip);
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

void SawCtrl::KillTweens() {
    m_twList.Kill();
    m_isSaw = false;
}

void SawCtrl::ResetInfo() {
    // Walks a copy of the children, so that destroying them can't disturb the loop.
    for (auto& parent : {pointParent, lineParent})
        for (auto& twin : List<Ref<Transform>>(parent->children())) Destroy(twin->object);
    ClearSceneCell();
}

void SawCtrl::ResetGame() {
    smokeTran->object->SetActive(false);
    ResetInfo();
    KillTweens();
    // The blades stay out of the pool, since the next CreateSaw adjusts their number anyway.
    for (auto& chip : std::exchange(m_sawList, {})) PoolManager::Instance()->ReleaseObject(chip);
}

}
