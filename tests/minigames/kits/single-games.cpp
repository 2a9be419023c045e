// What only one or two games carry.
#include "engine/device/cursor.h"
#include "minigames/games/app_shell_b/vombril/CameraController.h"
#include "minigames/games/races_and_runners/corventa/Kit.h"
#include "minigames/games/races_and_runners/prindovel/Singleton.h"
#include "minigames/games/races_and_runners/prindovel/TriggerPlayer.h"
#include "minigames/games/rope_and_water/lumbrisk/GameInputManager.h"
#include "minigames/games/rope_and_water/lumbrisk/Kit.h"
#include "tests/minigames/EngineTest.h"
#include <fstream>

using SingleGamesTest = EngineTest;

TEST_F(SingleGamesTest, TheCameraOrbitsOrFollows) {
    auto eye = Build(R"({"name": "eye", "at": [0, 5, -5], "Camera": {}})")->transform;
    VombrilEnter::CameraMgr::Instance()->camera = eye->GetComponent<Camera>();
    auto control =
        Build(R"({"name": "body", "at": [20, 0, 0], "CameraController": {"APRRoot": "/body"}})")->GetComponent<CameraController>();
    RunFor(3);
    Vector3 fromBody(0, 10 * std::sin(10 * DegToRad), -10 * std::cos(10 * DegToRad));  // as low as it may go
    EXPECT_LT(Vector3::Distance(eye->position(), Vector3(20, 0, 0) + fromBody), 0.01f);
    EXPECT_LT(Vector3::Distance(eye->forward(), -fromBody / 10), 0.01f);
    EXPECT_FALSE(Cursor::visible);
    control->rotateCamera = false;
    RunFor(3);
    EXPECT_LT(Vector3::Distance(eye->position(), {20, 5, -5}), 0.01f);
    EXPECT_NEAR(eye->eulerAngles().x, 45, 0.1);
}

TEST_F(SingleGamesTest, OnlyTaggedPropsAreMissed) {
    using Prindovel::GameData;
    GameData::Reset();
    GameData::comboCount = 4;
    Build(R"({"name": "behind", "TriggerPlayer": {}, "BoxCollider": {"isTrigger": true}, "RigidBody": {"isKinematic": true}})");
    auto plain = Build(R"({"name": "plain", "Prindovel.BaseProp": {}, "BoxCollider": {}})");
    Build(R"({"name": "no prop", "tag": "tag2", "BoxCollider": {}})");
    Frame();
    EXPECT_EQ(GameData::comboCount, 4);
    auto prop = Build(R"({"name": "prop", "tag": "tag2", "Prindovel.BaseProp": {}, "BoxCollider": {}})");
    Frame();
    EXPECT_EQ(GameData::missCount, 1);
    EXPECT_EQ(GameData::comboCount, 0);
    EXPECT_TRUE(prop->GetComponent<Prindovel::BaseProp>()->isMiss);
    EXPECT_FALSE(plain->GetComponent<Prindovel::BaseProp>()->isMiss);
}

TEST_F(SingleGamesTest, RegisteredManagersAreReleasedAndStay) {
    struct Score : Prindovel::Singleton<Score> {
        void Init() override { heard.push_back("init"); }
        void Release() override { heard.push_back("release"); }
    };
    auto* score = &Score::Instance();
    Prindovel::SingleManager::Clear();
    EXPECT_EQ(&Score::Instance(), score);
    EXPECT_THAT(heard, ElementsAre("init", "release"));
}

TEST_F(SingleGamesTest, TouchLimitsFollowTheScreen) {
    using Corventa::Utils;
    Screen::SetResolution(750, 1334);
    float dpi = std::exchange(Screen::dpi, 326.f);
    EXPECT_EQ(Utils::GetScreenTouchMultiplier(), 1);
    EXPECT_NEAR(Utils::GetScreenTouchLimit(true, 60), 99.08, 0.01);
    EXPECT_EQ(Utils::GetScreenTouchLimit(true, 240), 75);
    EXPECT_NEAR(Utils::screenTouchLimit, 24.77, 0.01);
    Screen::dpi = 100;
    EXPECT_EQ(Utils::GetScreenTouchLimit(true), 1000);
    Screen::dpi = dpi;
}

TEST_F(SingleGamesTest, TwoFingersDrag) {
    using Lumbrisk::GameInputManager;
    Input::FeedTouch(0, TouchPhase::Began, {10, 20});
    Input::FeedTouch(1, TouchPhase::Began, {50, 50});
    Frame();
    EXPECT_TRUE(GameInputManager::IsTouchBegin());
    EXPECT_FALSE(GameInputManager::IsDoubleDrag() || GameInputManager::IsTouchedUI());
    Input::FeedTouch(1, TouchPhase::Moved, {60, 50});
    Frame();
    EXPECT_TRUE(GameInputManager::IsDoubleDrag());
    EXPECT_EQ(GameInputManager::TouchPostion(), Vector3(10, 20, 0));
}

TEST_F(SingleGamesTest, ASceneIsLoadedAndToldOnce) {
    auto folder = StartedWith().storage;
    std::filesystem::create_directory(folder / "scenes");
    std::ofstream(folder / "scenes/scenes.txt") << "\ufeffmaze\r\n";  // as some editors write it
    std::ofstream(folder / "scenes/maze.scene") << R"({"name": "maze"})";
    auto source = FolderSource(folder);
    AddAssetSource(source);
    auto util = Lumbrisk::GameUtil::Instance();
    util->LoadScene("maze", Say("there"));
    Frames(5);
    LoadScene("maze");
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("there"));
    EXPECT_TRUE(util && Lumbrisk::GameUtil::Instance() == util);
    RemoveAssetSource(source);
}
