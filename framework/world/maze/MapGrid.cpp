#include "framework/world/maze/MapGrid.h"
#include "framework/core/Routines.h"
#include "framework/assets/pools/GameObjectPool.h"

DESCRIBE(Dravo::Game::BoardPiece, engine::Component) {
    FIELDS(m_ScaleTransform)
    STATE(m_Renderer, m_Selected, m_LocalScale)
}
DESCRIBE(Dravo::Game::MapGrid, Dravo::Game::BoardPiece) {
    FIELDS(eventSid, autoEventSid, eventID, isWall)
    STATE(onTouchItem)
    ALIAS(ESid, eventSid)
    ALIAS(AutoSid, autoEventSid)
    ALIAS(eID, eventID)
    ALIAS(IsWall, isWall)
    METHODS(SetColor, OnTouched)
}
DESCRIBE(Dravo::Game::ItemType) {
    VALUES(MainBattle, TowerBattle, BravePractice, XianzhiTree, CallFazheng, CreateFazheng, DimondFazheng, SkillZhenfa, ActivityCopy,
           TimeLimitActivity, RewardPool, MarketHouse, DrinkHouse, MatchPlace, SuspendedIsland, Dungeon, Decompose, MAX, MatchPlaceReward)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Game::GameItem, Dravo::Game::BoardPiece) {
    FIELDS(mType)
    STATE(onTouchItem, m_ScaleFactor, m_ScaleMax, m_ScaleDelay, m_ColorFactor, m_ColorMin, m_ColorDelay, m_BlinkCoroutine, m_ScaleCoroutine)
    ALIAS(iType, mType)
    METHODS(SetColor, OnTouched, StartScaleEffect, SetSelected)
    ROUTINES(ScaleEffect, ColorEffect)
}
DESCRIBE(Dravo::Game::HookLevel, Dravo::Game::BoardPiece) {
    FIELDS(mLevel)
    STATE(onTouchLevel)
    ALIAS(level, mLevel)
    METHODS(SetColor, OnTouched)
}

namespace Dravo::Game {

void BoardPiece::TakeLooks() {
    m_Selected = nullptr;
    if (!m_ScaleTransform) return;
    m_Renderer = m_ScaleTransform->GetComponent<SpriteRenderer>();
    m_LocalScale = m_ScaleTransform->localScale();
}

void BoardPiece::ReleaseMarker() {
    if (auto marker = std::exchange(m_Selected, nullptr)) Base::GameObjectPool::Release(marker->object);
}

void BoardPiece::Paint(Color color) {
    if (m_Renderer) m_Renderer->color = color;
}

// ---- cells ----------------------------------------------------------------------------------------------------------------------

void MapGrid::Awake() {
    REPLACEABLE(Awake);
    m_ScaleTransform = transform;
    TakeLooks();
}

void MapGrid::OnDisable() {
    REPLACEABLE(OnDisable);
    ReleaseMarker();
}

void MapGrid::SetColor(Color color) {
    REPLACEABLE(SetColor, color);
    Paint(color);
}

void MapGrid::OnTouched() {
    REPLACEABLE(OnTouched);
    onTouchItem.Try(transform, eventSid);
}

// ---- levels ---------------------------------------------------------------------------------------------------------------------

void HookLevel::Awake() {
    REPLACEABLE(Awake);
    TakeLooks();
}

void HookLevel::OnDisable() {
    REPLACEABLE(OnDisable);
    ReleaseMarker();
}

void HookLevel::SetColor(Color color) {
    REPLACEABLE(SetColor, color);
    Paint(color);
}

void HookLevel::OnTouched() {
    REPLACEABLE(OnTouched);
    onTouchLevel.Try(mLevel);
}

// ---- items ----------------------------------------------------------------------------------------------------------------------

void GameItem::Awake() {
    REPLACEABLE(Awake);
    TakeLooks();
}

void GameItem::OnDisable() {
    REPLACEABLE(OnDisable);
    ReleaseMarker();
}

void GameItem::SetColor(Color color) {
    REPLACEABLE(SetColor, color);
    Paint(color);
}

void GameItem::OnTouched() {
    REPLACEABLE(OnTouched);
    onTouchItem.Try(int(mType));
}

void GameItem::StartScaleEffect(float factor, float max, float delay) {
    REPLACEABLE(StartScaleEffect, factor, max, delay);
    if (!m_ScaleTransform) return;
    m_ScaleFactor = factor;
    m_ScaleMax = max;
    m_ScaleDelay = delay;
    StopRoutine(m_ScaleCoroutine);
    m_ScaleCoroutine = StartRoutine(ScaleEffect());
}

Routine GameItem::ScaleEffect() {
    REPLACEABLE_ROUTINE(ScaleEffect);
    float scale = 1;
    for (bool rising = true; m_ScaleTransform;) {
        scale += rising ? m_ScaleFactor : -m_ScaleFactor;
        if (!rising && scale < 1) co_return m_ScaleTransform->localScale(m_LocalScale);
        if (rising && scale > m_ScaleMax) {
            scale = m_ScaleMax;
            rising = false;
        }
        m_ScaleTransform->localScale(m_LocalScale * scale);
        co_await Seconds(m_ScaleDelay);
    }
}

void GameItem::SetSelected(bool sel, float factor, float min, float delay) {
    REPLACEABLE(SetSelected, sel, factor, min, delay);
    if (!m_Renderer) return;
    m_ColorFactor = factor;
    m_ColorMin = min;
    m_ColorDelay = delay;
    StopRoutine(m_BlinkCoroutine);
    if (sel) m_BlinkCoroutine = StartRoutine(ColorEffect());
    else Paint(Color::white);
}

Routine GameItem::ColorEffect() {
    REPLACEABLE_ROUTINE(ColorEffect);
    float level = 1;
    for (bool rising = false; m_Renderer;) {
        level += rising ? m_ColorFactor : -m_ColorFactor;
        if (rising ? level > 1 : level < m_ColorMin) {
            level = rising ? 1 : m_ColorMin;
            rising = !rising;
        }
        Color32 color = m_Renderer->color;
        color.a = uint8_t(FloorToInt(level * 15) << 4 | (color.a & 15));
        Paint(color);
        co_await Seconds(m_ColorDelay);
    }
}

}
