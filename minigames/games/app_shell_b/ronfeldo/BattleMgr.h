#pragma once
#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"

namespace RonfeldoEnter {

// Counts the shots of a level.
class LevelMgr : public Singleton<LevelMgr> {
public:
    int CurLevel() const { return shell.entry->levelId; }
    int ChangeCount() const { return m_changeInfo ? m_changeInfo->changeCount : 0; }
    bool FirstLevel() const { return m_firstLevel; }
    void FirstLevel(bool v);

    void Init() override;
    void StartBattle();
    Routine EndShot(float delay, bool followed);  // later, unless it has ended by then

private:
    struct ChangeInfo {
        std::shared_ptr<RefChance> CurRefChance;
        int changeCount;  // chances left; below 0 where the row has none at all
    };
    void CreateLevel();
    bool Known() const;
    void OnUseChance(int n);
    void OnRestartGame() { m_changeInfo.reset(); }
    void OnTryChangeOver(bool followed);
    void OnOverCheckTime();

    std::optional<ChangeInfo> m_changeInfo;  // of the current level
    int m_curLevel = 1;                      // as stored; the host chooses what is played
    bool m_firstLevel = true;                // no battle has been begun yet
    int turn = 0;                            // another one since a shot was fired or has ended
};

enum class BattleState { Wait, Game, Pause, WaitRevive, GameOver, WaitGameOver };

// Says whether a battle runs, and ends it.
class BattleMgr : public Singleton<BattleMgr> {
public:
    static constexpr int PASS_GOLD = 50;
    BattleState state = BattleState::Wait;

    void Init() override;
    void Clear() override { state = BattleState::Wait; }
    void StartBattle();
    void EndPlay();  // the host has failed the level

private:
    void OnRestartGame();
    void OnNextGame();
    void OnGameOver(bool won);
    Routine Won();
};

}
