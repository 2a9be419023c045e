#include "minigames/host/GameMenu.h"
#include "tests/engine/ui/screen.h"

using namespace engine;

TEST_F(UiTest, TheMenuLeadsToALevel) {
    tq::GameMenu menu({{"Ball", {1, 2}}, {"Empty", {}}, {"Knife", {1, 2, 3}}});
    Frame();
    auto tap = [&](const char* name) {
        auto button = engine::Find(name);
        ASSERT_TRUE(button) << name;
        Tap(Vector2(button->transform->position()) - Vector2(float(Screen::width), float(Screen::height)) / 2);
        Frame();
    };
    EXPECT_FALSE(engine::Find("Empty"));
    tap("Knife"), tap("Back"), tap("Ball"), tap("Level 2");
    EXPECT_EQ(menu.game() + std::to_string(menu.level()), "Ball2");
}
