#pragma once
#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"
#include "minigames/kits/small/Entries.h"

// Zuvalle: steer a jelly over an arena, grow by what lies about, and swallow the jellies that are smaller.
namespace Zuvalle {

class ZuvalleEnter : public kits::WorldEntry, public tq::Singleton<ZuvalleEnter> {
public:
    std::string prompt1 = "拖动手指来移动果冻";  // how to play
    std::string prompt2 = "关卡-";               // before the level's number,
    std::string prompt3 = "吞噬";                // the number of blobs eaten,
    std::string prompt4 = "你吞噬了";            // and the name of the last one

    // An empty text leaves the one before.
    const std::string& promptStr1() const { return prompt1; }
    void promptStr1(const std::string& v) { prompt1 = v.empty() ? prompt1 : v; }
    const std::string& promptStr2() const { return prompt2; }
    void promptStr2(const std::string& v) { prompt2 = v.empty() ? prompt2 : v; }
    const std::string& promptStr3() const { return prompt3; }
    void promptStr3(const std::string& v) { prompt3 = v.empty() ? prompt3 : v; }
    const std::string& promptStr4() const { return prompt4; }
    void promptStr4(const std::string& v) { prompt4 = v.empty() ? prompt4 : v; }

private:
    List<std::string> Paths() const override { return {GameDefine::PREFAB_GAME}; }
    void Furnish(const Assets&) override { KeepAcrossScenes(gameObj); }
    bool RefusesReset() const override;
};

}
