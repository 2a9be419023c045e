/*
 * Keeps progress, upgrade levels, money and points in time in Preferences, with working copies in
 * the managers. Launch loads these copies at each opening, before the scene starts. After that
 * SetCurLevel, SetCurRank and AddCurrency change copy and store together, while the three upgrade
 * levels are written by SavaData. Passed levels and gained money are also reported to TaskMgr.
 * Stored text that can't be read falls back to a default or is skipped.
 */
#include "minigames/games/races_and_runners/zelvorin/base/SavedData.h"
#include "engine/data/preferences.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"

DESCRIBE(ZelvorinEnter::CurrencyType) { VALUES(Key, Gold) }

namespace ZelvorinEnter {

// A moment still to come was stored before the clock was set back. It becomes now: what counts from it would stop until then.
Date StoredTime(std::string_view key, const Date& otherwise) {
    const auto time = Date::Parse(Preferences::GetText(key));
    if (!time || *time <= Date::Now()) return time.value_or(otherwise);
    LogOrdinaryError("时间差值为负.........");
    StoreTime(key, Date::Now());
    // The second call finds the moment just stored, which is no longer to come, and returns it.
    return StoredTime(key, otherwise);
}

// Unlike StoredTime it writes when nothing readable is stored, so that later calls count from the
// first one.
Date StoredTimeOrNow(std::string_view key) {
    if (!Date::Parse(Preferences::GetText(key))) StoreTime(key, Date::Now());
    return StoredTime(key);
}

void StoreTime(std::string_view key, const Date& time) { Preferences::SetText(key, time.Text()); }
double SecondsSince(const Date& time) { return double(Date::Now().ticks() - time.ticks()) / 1e7; }

// Compares calendar days, not spans of 24 hours: at 0:01, a time of 23:59 is already before today.
bool IsBeforeToday(const Date& time) {
    const Date now = Date::Now();
    return std::tie(time.year, time.month, time.day) < std::tie(now.year, now.month, now.day);
}

int* StoredMarks::Find(int id) {
    for (auto& [key, value] : entries)
        if (key == id) return &value;
    return nullptr;
}

// The first value for an id stays; a second one is refused with false.
bool StoredMarks::Add(int id, int value) {
    if (Find(id)) return false;
    entries.Add({id, value});
    return true;
}

// "3:1,0;2,1;" gives chosen 3 and the entries 1,0 and 2,1; the empty rest after the last semicolon
// has too few parts and is skipped. Without a colon chosen stays as it is and the entries begin at
// the front.
void StoredMarks::Read(const std::string& text) {
    auto number = [](std::string_view part) { return ToInteger(part); };
    const size_t colon = text.find(':');
    if (colon != std::string::npos)
        if (auto first = number(text.substr(0, colon))) chosen = int(*first);
    for (auto& entry : Split(text.substr(colon == std::string::npos ? 0 : colon + 1), ";")) {
        const auto parts = Split(entry, ",");
        if (parts.count() < 2) continue;
        const auto id = number(parts[0]), value = number(parts[1]);
        if (id && value) Add(int(*id), int(*value));
    }
}

// The caller's pattern has to write what Read takes apart, such as "{0},{1};".
std::string StoredMarks::Text(const char* entry, bool withChosen) const {
    std::string text = withChosen ? Fill("{0}:", chosen) : "";
    for (auto& [id, value] : entries) text += Fill(entry, id, value);
    return text;
}

// ---- progress --------------------------------------------------------------------------------------------------------------------------

static int StoredLevel() { return Preferences::GetInt(GameMgr::Key_HeightestLevel, 1); }
int GameMgr::HeightestLevel() const {
    LogInfo(Format("当前_heightestLevel{}", _heightestLevel));
    return _heightestLevel;
}
int GameMgr::CurRank() const {
    LogInfo(Format("当前rank{}", _curRank));
    return _curRank;
}

void GameMgr::CurGameType(int v) {
    _curGameType = v;
    Preferences::SetInt(Key_CurGameType, v);
}

void GameMgr::LoadingDta(int index, bool isOpenTest) {
    _isOpenTest = isOpenTest;
    if (isOpenTest) {
        // The host's level counts as the highest for this opening, but only in memory: the stored
        // highest level is left alone.
        _heightestLevel = index;
        SetCurLevel(index);
        _curGameType = index != 0;
    } else _heightestLevel = StoredLevel();
    _curRank = Preferences::GetInt(Key_curRank, 1);
    curLevel = _heightestLevel;
}

void GameMgr::StartPlayerGame() {
    // Set before the event, so that its handlers already find the game running.
    isPlaying = true;
    onStartGame();
}

Wait Played(double seconds) {
    // Time runs only while the game is played, because the subtraction is skipped otherwise. For 1
    // second at frames of 0.25, left starts at 1.25, is 1 at the first question and 0 at the
    // fifth, four frames later.
    return Until([left = seconds + Time::frameTime()]() mutable {  // it is asked at once, before any time has passed
        return GameMgr::Instance().isPlaying && (left -= Time::frameTime()) <= 0;
    });
}

void GameMgr::AddCurLevel() {
    // Replaying a level below the highest moves nothing on and counts for no task.
    if (curLevel < _heightestLevel) return;
    SetCurLevel(curLevel + 1);
    // Written directly, since SetCurRank only lets the rank rise.
    Preferences::SetInt(Key_curRank, _curRank = 1);
    // The stored value never sinks. If the host opened level 3 while 9 is stored, a win makes the
    // highest 4 in memory and leaves 9 in the store.
    if (_heightestLevel < curLevel) Preferences::SetInt(Key_HeightestLevel, std::max(_heightestLevel = curLevel, StoredLevel()));
    TaskMgr::Instance().UpdateTask(TaskMgr::PassLevels, 1);
}

void GameMgr::SetCurRank(int curRank) {
    if (curRank > _curRank) Preferences::SetInt(Key_curRank, _curRank = curRank);
}
void GameMgr::SetCurLevel(int level) { Preferences::SetInt(Key_curLevel, curLevel = level); }

// These pairs keep no copy: without an argument they read Preferences, with one they write it.
int GameNodeMgr::EnterMapTimes() const { return Preferences::GetInt(EnterMapTimesKey); }
void GameNodeMgr::EnterMapTimes(int v) { Preferences::SetInt(EnterMapTimesKey, v); }
int GameNodeMgr::DieWithMonsterNumber() const { return Preferences::GetInt(DieWithMonster); }
void GameNodeMgr::DieWithMonsterNumber(int v) { Preferences::SetInt(DieWithMonster, v); }
int GameNodeMgr::FirstLevel() const { return Preferences::GetInt(FirstLevelKey); }
void GameNodeMgr::FirstLevel(int v) { Preferences::SetInt(FirstLevelKey, v); }
int GameNodeMgr::FirstEnterGame() const { return Preferences::GetInt(FirstEnter); }
void GameNodeMgr::FirstEnterGame(int v) { Preferences::SetInt(FirstEnter, v); }
int GameNodeMgr::NewFreeSkinTimes() const { return Preferences::GetInt(FreeSkinShowTimes); }
void GameNodeMgr::NewFreeSkinTimes(int v) { Preferences::SetInt(FreeSkinShowTimes, v); }

void PlayerDataMgr::LoadPlayerData() {
    auto stored = [](const char* key) {
        // Missing or unreadable text counts as level 1. The limits apply before the value is
        // narrowed to an int.
        return int(std::clamp<int64_t>(ToInteger(Preferences::GetText(key, "1")).value_or(1), 1, 1'000'000));
    };
    curHpLevel = stored(Key_CurHpLevel);
    curDamageLevel = stored(Key_CurDamageLevel);
    curCoinLevel = stored(Key_CurCoinLevel);
}

void PlayerDataMgr::SavaData() const {
    Preferences::SetText(Key_CurHpLevel, std::to_string(curHpLevel));
    Preferences::SetText(Key_CurDamageLevel, std::to_string(curDamageLevel));
    Preferences::SetText(Key_CurCoinLevel, std::to_string(curCoinLevel));
}

// ---- money -----------------------------------------------------------------------------------------------------------------------------

void CurrencyMgr::LoadingData() {
    _gold = Preferences::GetInt(Key_Gold);
    _key = Preferences::GetInt(Key_Key);
}

void CurrencyMgr::AddCurrency(CurrencyType type, int num) {
    if (type == CurrencyType::Gold) {
        // Added in 64 bits, so that a large sum stops at the greatest int instead of wrapping
        // round.
        _gold = int(std::clamp<int64_t>(int64_t(_gold) + num, 0, INT32_MAX));
        Preferences::SetInt(Key_Gold, _gold);
        if (num >= 0) TaskMgr::Instance().UpdateTask(TaskMgr::CollectGold, num);
    }
    if (type == CurrencyType::Key) {
        // Keys have an upper limit, and the task counts what really came in: one below MostKeys, a
        // gift of three counts as one.
        const int before = std::exchange(_key, int(std::clamp<int64_t>(int64_t(_key) + num, 0, MostKeys)));
        Preferences::SetInt(Key_Key, _key);
        if (_key > before) TaskMgr::Instance().UpdateTask(TaskMgr::CollectKeys, _key - before);
    }
    OnRefreshCurrencyAction();
}

bool CurrencyMgr::SpendCurrency(CurrencyType type, int num) {
    // Checked first, because AddCurrency would stop at zero and let something go for less than its
    // price.
    if ((type == CurrencyType::Gold ? _gold : _key) < num) return false;
    AddCurrency(type, -num);
    return true;
}

}
