#include "minigames/games/arena_battles/quorlind2/Tower_Input.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "engine/ui/touch-gestures.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_Input, Component) {
    PROPERTIES(Enable)
    METHODS(OnTouchStart, OnDrag, OnTouchEnd)
}

namespace Quorlind2 {

static constexpr float Reach = 0.5f;  // of a dragged tower to a cell or another tower
static constexpr Vector3 AboveCell{0, 0.3f, 0};

void Tower_Input::Awake() {
    TouchGestures::OnStart.Add({this, &Tower_Input::OnTouchStart});
    TouchGestures::OnDrag.Add({this, &Tower_Input::OnDrag});
    TouchGestures::OnEnd.Add({this, &Tower_Input::OnTouchEnd});
}
void Tower_Input::OnDestroy() {
    TouchGestures::OnStart.Remove({this, &Tower_Input::OnTouchStart});
    TouchGestures::OnDrag.Remove({this, &Tower_Input::OnDrag});
    TouchGestures::OnEnd.Remove({this, &Tower_Input::OnTouchEnd});
}

void Tower_Input::OnTouchStart(Vector2, Ref<SceneObject> touched) {
    m_isDrag = false;
    m_touched = nullptr;
    if (!m_enable) return;
    if (IsPointerOverUI()) return Forget();  // a button in front of the grid
    if (m_pickTower) Tap(touched);
    else if (touched) Pick(touched->GetComponent<Tower_BaseTower>());
}

void Tower_Input::Pick(Ref<Tower_BaseTower> tower) {
    if (!tower) return;
    m_pickTower = tower;
    m_pickPos = tower->transform->position();
    m_hitObject = nullptr;
    m_gridList.clear();
    for (auto& cell : Tower_GridManager::Instance->GridList) {
        if (cell->IsFree() || cell->Tower == tower) continue;
        const auto &own = tower->Data, &other = cell->Tower->Data;
        if (other.Type != own.Type || other.SubType != own.SubType || other.Level != own.Level) continue;
        cell->Mesh->SetActive(true);
        m_gridList.Add(cell);
    }
}

// The second tap: on a cell, on a partner, or on the chosen tower itself, which takes its first partner.
void Tower_Input::Tap(Ref<SceneObject> touched) {
    auto grid = Tower_GridManager::Instance;
    const auto partners = m_gridList;
    for (auto& cell : grid->GridList) cell->Mesh->SetActive(false);
    if (auto cell = grid->CellOf(touched)) {
        if (cell->IsFree()) Put(cell);
        return Forget();
    }
    auto tower = touched ? touched->GetComponent<Tower_BaseTower>() : nullptr;
    bool merged = false;
    if (tower && !partners.empty()) {
        const bool isPartner = std::ranges::any_of(partners, [&](auto& cell) { return cell->Tower == tower; });
        merged = (isPartner && Merge(tower, tower->PosIndex)) ||
                 (tower->Data.Level == m_pickTower->Data.Level && Merge(partners[0]->Tower, m_pickTower->PosIndex));
    }
    Forget();
    if (!merged) m_touched = tower;
}

void Tower_Input::OnDrag(Vector2 position, Ref<SceneObject>) {
    constexpr float PickHigh = 0.5f;
    m_isDrag = true;
    if (!m_enable) return;
    if (m_touched) Pick(std::exchange(m_touched, nullptr));
    if (!m_pickTower) return;
    auto battle = Tower_BattleManager::Instance;
    const auto ground = Physics::Raycast(battle->WorldCamera->ScreenPointToRay(position), Infinity, LayerMask({"L15"}));
    if (!ground) return;
    Vector3 at(Clamp(ground.point.x, -2.f, 2.f), m_pickPos.y, Clamp(ground.point.z, 2.f, 4.f));
    m_pickTower->transform->position(at + Vector3(0, PickHigh, 0));
    m_hitObject = nullptr;
    for (auto& tower : battle->TowerList)
        if (!m_hitObject && tower != m_pickTower && Vector3::Distance(tower->transform->position(), at) <= Reach) m_hitObject = tower;
}

void Tower_Input::OnTouchEnd(Vector2, Ref<SceneObject>) {
    if (!m_isDrag || !m_enable || !m_pickTower) return;
    m_isDrag = false;
    const Vector3 at = m_pickTower->transform->position();
    if (!m_hitObject || !Merge(m_hitObject, m_hitObject->PosIndex)) {
        SharedRef<GridData> free;
        for (auto& cell : Tower_GridManager::Instance->GridList)
            if (!free && !m_hitObject && cell->IsFree() && FlatDistance(cell->Pos, at) <= Reach) free = cell;
        if (free) Put(free);
        else m_pickTower->transform->position(m_pickPos);
    }
    Forget();
}

void Tower_Input::Put(SharedRef<GridData> cell) {
    Tower_GridManager::Instance->RemoveTower(m_pickTower);
    cell->Tower = m_pickTower;
    m_pickTower->PosIndex = cell->Index;
    m_pickTower->transform->position(cell->Pos + AboveCell);
}

bool Tower_Input::Merge(Ref<Tower_BaseTower> other, int posIndex) {
    const int level = m_pickTower->Data.Level;
    if (other->Data.Level != level || Tower_Setting::Instance->TowerMaxLv <= level) return false;
    auto battle = Tower_BattleManager::Instance;
    battle->RemoveTower(m_pickTower);
    battle->RemoveTower(other);
    battle->AddTower(level % battle->TowerResList.count(), level + 1, posIndex, true);
    if (auto sounds = Tower_AudioManager::Instance) sounds->Play("Quorlind");
    return true;
}

void Tower_Input::Forget() {
    for (auto& cell : m_gridList) cell->Mesh->SetActive(false);
    m_gridList.clear();
    m_pickTower = nullptr;
}

}
