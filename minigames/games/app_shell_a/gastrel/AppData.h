#pragma once
#include "engine/device/app.h"
#include "minigames/kits/shell_a/SavedData.h"

namespace GastrelEnter {
using namespace engine;

enum class LanguageType { Chinese, English };

// The player's progress and settings, which outlive the app.
struct AppData : shella::SavedData<AppData>, shella::Switches {
    static constexpr const char* Key = "AppData";
    static constexpr int NoBoard = -2, MostSlots = 24;

    bool first = false, firstMain = true;
    LanguageType languageType = LanguageType::English;
    Language systemLanguage = Language::ChineseSimplified;
    std::string id = shella::Utils::PlayerId(), nickName, avatarUrl;
    double moneyNum = 0, redPacketNum = 0;
    int nowPlayerId = 0;                                   // the skin that is worn
    List<bool> lockPlayerBool{true, false, false, false};  // which skins are owned
    int nowDimianId = 0;                                   // the same for floors
    List<bool> lockDimianBool{true, false, false, false, false};
    int lv = 1, atk = 135;
    float maxbloodVolume = 300;
    int lv_Id = 1, lv_Id_Id = 1;  // the level that the host has opened
    int maxLv = 10;
    bool isTutialDailyBonus = false;
    std::string myTime = "myTime";              // the day when the sign-in cycle was last moved on
    int yesDay = 0;                             // today in that cycle
    List<bool> dayHaveOk{false, false, false};  // which of its days were collected
    bool signInBool = false;
    List<int> airIds{1, -2, -2, -2, -2, -2, -2, -2, -2, -2, -2, -2};  // the board in each slot of the merge grid
    float quickRate = 1;
    std::string des = "位置已满，请先合成或回收板子";
    int curMaxTankLevel = 1;  // the highest board so far
    int curTankCount = 0;     // tiles that the next run begins with, earned by merging
    List<std::string> behaviorPathList;
    float automaticTime = 0;

    void Loaded();
    int GetMergeCreateLev() const;  // of a new board
};

}
