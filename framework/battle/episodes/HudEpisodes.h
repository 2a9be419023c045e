#pragma once
#include "framework/battle/episodes/Episode.h"

// Episodes that take no time: they change a HUD, show a text or tell the scripts something. Mostly they play at a hit, and
// `caster` is whom it hits.
namespace Dravo::Battle {

class EpisodeHud : public Episode {
public:
    uint32_t from = 0, caster = 0;
    int deltaHP = 0, deltaMP = 0, deltaSP = 0, dmg = 0;
    void Play(bool main) override;
};

class EpisodeNegativeHud : public Episode {
public:
    uint32_t from = 0, caster = 0;
    double negativeHp = 0;  // a change
    void Play(bool main) override;
};

class EpisodeHp : public Episode {
public:
    uint32_t caster = 0;
    double hp = 0;
    void Play(bool main) override;
};

class EpisodeMaxHp : public Episode {
public:
    uint32_t caster = 0;
    double maxhp = 0;
    void Play(bool main) override;
};

// Gives the targets' HUDs this alpha and shows all others whole, or the other way round.
class EpisodeHudAlpha : public Episode {
public:
    ActorIds targets;
    float value = 0;
    bool isInverse = false;
    void Play(bool main) override;
};

// One icon for each buff.
class EpisodeBuffHud : public Episode {
public:
    enum class BuffOperation { Default, Add, Remove };
    uint32_t caster = 0;
    int buffId = 0;
    std::string icon;
    BuffOperation operation = BuffOperation::Default;

    void Play(bool main) override;
    void AddBuff();
    void RemoveBuff();
};

// Any number of icons for each buff.
class EpisodeBuffArrayHud : public Episode {
public:
    enum class BuffOperation { Default, Add, Remove };
    uint32_t caster = 0;
    int buffId = 0, buffLevel = 0;
    std::string icon;
    BuffOperation operation = BuffOperation::Default;

    void Play(bool main) override;
    void AddBuff();
    void RemoveBuff();
};

class EpisodeRoleProp : public Episode {
public:
    uint32_t casterID = 0;
    double propId = 0, prop1 = 0, prop2 = 0, prop3 = 0;
    void Play(bool main) override;
};

// A weapon's power.
class EpisodeWeaponHub : public Episode {
public:
    uint32_t caster = 0;
    int value = 0;
    uint32_t masterId = 0;
    void Play(bool main) override;
};

class EpisodeFloatText : public Episode {
public:
    uint32_t caster = 0;
    std::string style, text, colors;
    float delay = 0;
    Vector2 offset;
    void Play(bool main) override;
};

// One text that each hit of a skill writes anew, so that a number grows.
class EpisodeMultiSegmentFloatText : public Episode {
public:
    struct SegmentInfo {
        uint32_t caster = 0;
        std::string style, multiStyle, text;
        float delay = 0;
        Vector2 offset;
    };
    List<SegmentInfo> mutiSegmentInfo;
    int curSegmentIdx = -1, floatTextUUID = -1;

    void Play(bool main) override;
    void Clear() override;
    void Rewind() override { curSegmentIdx = floatTextUUID = -1; }
    void AppendSegment(const SegmentInfo& info, int segment);
};

class EpisodeTalkingBubble : public Episode {
public:
    uint32_t caster = 0;
    std::string text;
    int soundID = 0;  // 0: none
    void Play(bool main) override;
};

}
