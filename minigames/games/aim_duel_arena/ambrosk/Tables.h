#pragma once
#include "minigames/games/aim_duel_arena/ambrosk/Kit.h"
#include "minigames/host/GameEntry.h"

namespace Ambrosk {

struct Const {
    static constexpr const char *NANME_JAVELIN_HEAD = "JavelinHead", *NANME_PLAYER_HEAD = "head";

    // A pull as long as MAX_LINE_DISTANCE gives MAX_POWER_VAL; one of MIN_POWER_VAL or less throws nothing.
    static constexpr float MAX_LINE_DISTANCE = 1.8f, MAX_POWER_VAL = 12, MIN_POWER_VAL = 1;
    static constexpr float POWER_HEAD_VAL = 10, MIN_POWER_AI_VAL = 8;  // the opponent's least, over the player's head and at all
    static constexpr float MIN_ANGLE_VAL = 55, MAX_ANGLE_VAL = 160;    // of the upper body; 90 is upright, more leans forward
    static constexpr float LINE_Z = 200, LINE_DIS = 0.8f;              // the line of the pull; the longest step between dots
    static constexpr float THROW_ANIM_SPEED = 2.5f, DIE_ANIM_SPEED = 0.4f, DIE_POWER = 2;
    static constexpr float UI_PH_WIDTH = 160;

    static constexpr int MAX_JAVELIN_NUM = 3;
    static inline float RECOVER_JAVELIN_TIME = 3;  // seconds until there are as many again; each match reads it from the table
    static constexpr int GUIDE_LEVEL[] = {1, 2, 3};

    static constexpr const char *FX_WALL = "FX/RoundHitYellow", *FX_HIT = "FX/BulletFatExplosionFire",
                                *FX_WEAPON = "FX/SwordHitYellowLegacy";
};

// What a javelin's hit means, by the tag of what it hit.
struct Tag {
    static constexpr const char *Kill = "tag1", *Tower = "tag2", *Weapon = "tag3";
};

// Holds the tables.
class StaticPool : public starter::StaticPool<StaticPool> {
public:
    Ref<TextAsset> aiObj, globalObj, levelObj;

private:
    void ReadTables() override;
};

// The values that hold for all levels; 0 for a missing one.
class GlobalMgr : public Object, public tq::Singleton<GlobalMgr> {
public:
    float GetJavelinTime() const { return float(Param(2)) / 1000; }  // seconds of a reload
    int GetHitByBody() const { return Param(3); }
    int GetHitByHead() const { return Param(4); }

private:
    int Param(int id) const;
};

// The level that is played, and its rows of the tables. None: there is no such row.
class LevelMgr : public Object, public tq::Singleton<LevelMgr> {
public:
    int levelId = 0;
    LevelStatic::Row levelItem;
    AiStatic::Row aiItem;

    void Init(int id);
    LevelStatic::Row GetLevelInfo() const { return levelItem; }
    AiStatic::Row GetAiInfo();
    bool IsGuideLevel() const { return std::ranges::find(Const::GUIDE_LEVEL, levelId) != std::end(Const::GUIDE_LEVEL); }
};

}
