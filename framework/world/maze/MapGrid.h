#pragma once
#include "engine/draw/sprite.h"

namespace Dravo::Game {
using namespace engine;

// What the things on the board share: a sprite, and a marker from the pool that a script has put on them.
class BoardPiece : public Component {
public:
    Ref<SpriteRenderer> m_Renderer;
    Ref<Transform> m_ScaleTransform, m_Selected;
    Vector3 m_LocalScale;  // at first

protected:
    void TakeLooks();
    void ReleaseMarker();
    void Paint(Color color);
};

// One cell.
class MapGrid : public BoardPiece {
public:
    using OnTouchHander = Callback<void(Ref<Transform>, int eventSid)>;

    int eventSid = 0;                        // a route stops before a cell with one,
    List<int> autoEventSid = List<int>(10);  // and on a cell with one of these
    int eventID = 0;                         // for scripts
    int isWall = 0;
    OnTouchHander onTouchItem;

    void SetColor(Color color);
    void OnTouched();
    void Awake() override;
    void OnDisable() override;
};

enum class ItemType {
    MainBattle = 1,
    TowerBattle,
    BravePractice,
    XianzhiTree,
    CallFazheng,
    CreateFazheng,
    DimondFazheng,
    SkillZhenfa,
    ActivityCopy,
    TimeLimitActivity,
    RewardPool,
    MarketHouse,
    DrinkHouse,
    MatchPlace,
    SuspendedIsland,
    Dungeon,
    Decompose,
    MAX,
    MatchPlaceReward
};

// Something that opens a part of the game. It can pulse once and blink.
class GameItem : public BoardPiece {
public:
    using OnTouchHander = Callback<void(int type)>;

    ItemType mType = {};
    OnTouchHander onTouchItem;
    float m_ScaleFactor = 0, m_ScaleMax = 0, m_ScaleDelay = 0;  // step, limit, seconds between steps
    float m_ColorFactor = 0, m_ColorMin = 0, m_ColorDelay = 0;

    void SetColor(Color color);
    void OnTouched();
    void StartScaleEffect(float factor, float max, float delay);
    void SetSelected(bool sel, float factor, float min, float delay);
    void Awake() override;
    void OnDisable() override;

    Routine ScaleEffect();
    Routine ColorEffect();
    RoutineHandle m_BlinkCoroutine, m_ScaleCoroutine;
};

// The way into a level.
class HookLevel : public BoardPiece {
public:
    using OnTouchHander = Callback<void(int level)>;

    OnTouchHander onTouchLevel;
    int mLevel = 0;

    void SetColor(Color color);
    void OnTouched();
    void Awake() override;
    void OnDisable() override;
};

}
