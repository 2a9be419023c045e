#pragma once
#include "engine/ui/controls.h"
#include <map>

// The player's menu: the mini-games, then the levels of the one that was tapped.
namespace tq {
using namespace engine;

class GameMenu {
public:
    static constexpr const char* Gallery = "Widgets";          // the last entry; it has no levels

    explicit GameMenu(const std::map<std::string, std::vector<int>>& levels);      // by name of the game
    ~GameMenu() { Destroy(canvas_); }

    const std::string& game() const { return game_; }          // "" until something has been chosen
    int level() const { return level_; }
    bool chosen() const { return !game_.empty(); }

private:
    void Show(const std::string& title, const List<std::pair<std::string, std::function<void()>>>& buttons);
    void ShowGames();
    void ShowLevels(const std::string& game);
    std::map<std::string, std::vector<int>> levels_;
    Ref<SceneObject> canvas_;
    std::string game_;
    int level_ = 0;
};

}
