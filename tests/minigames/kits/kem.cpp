#include "minigames/kits/kem/Kem.h"
#include "engine/device/app.h"
#include "tests/minigames/EngineTest.h"
#include <fstream>

namespace KemSavromel::Script::Manager::DataManager {

class DataManager : public kem::SaveFile {};

}
DESCRIBE(KemSavromel::Script::Manager::DataManager::DataManager, kem::SaveFile) {}

class KemTest : public EngineTest {
protected:
    static std::string path() { return App::persistentPath() + "/SaveData"; }
    static void Write(const std::string& bytes) { std::ofstream(path(), std::ios::binary) << bytes; }
    static auto NewManager() { return CreateObject("level")->AddComponent<KemSavromel::Script::Manager::DataManager::DataManager>(); }
};

TEST_F(KemTest, TheSavedRecordHasItsFixedBytes) {
    const std::string name = "KemSavromel.Script.Manager.DataManager.SaveData";
    const std::string expected = std::string("\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0", 17) +
                                 std::string("\x0c\2\0\0\0\x0atessivoran", 16) + std::string("\5\1\0\0\0", 5) + char(name.size()) + name +
                                 std::string("\2\0\0\0\x0cPassLevelNum\6bLight", 24) + std::string("\0\0\x08\1\2\0\0\0", 8) +
                                 std::string("\x2c\1\0\0\0\x0b", 6);
    EXPECT_EQ(kem::Packed({300, false}, name), expected);
}

TEST_F(KemTest, ARecordIsReadBackAndAnythingElseCountsAsNone) {
    std::filesystem::remove(path());
    auto manager = NewManager();
    EXPECT_EQ(*manager->GameData, kem::SaveData());
    EXPECT_TRUE(manager->RefreshData());  // the first one made the file
    manager->Save(std::make_shared<kem::SaveData>(kem::SaveData{-7, false}));
    Write(kem::Packed({9, false}, "KemBelvastro.Script.Manager.DataManager.SaveData"));  // the other game's
    EXPECT_TRUE(manager->RefreshData());
    EXPECT_EQ(*manager->GameData, (kem::SaveData{9, false}));

    const auto whole = kem::Packed({9, false}, "KemSavromel.Script.Manager.DataManager.SaveData");
    for (auto& bytes : {std::string(), whole.substr(0, whole.size() - 1), whole + "x", std::string(5000, 'x'),
                        kem::Packed({9, false}, "Other.SaveData")}) {
        Write(bytes);
        EXPECT_FALSE(manager->RefreshData()) << bytes.size();
        EXPECT_EQ(*manager->GameData, kem::SaveData());
        EXPECT_TRUE(NewManager()->RefreshData());
    }
}

TEST_F(KemTest, AScreenIsMadeOnceBelowTheLevel) {
    auto level = CreateObject("level")->AddComponent<kem::LevelBase>();
    level->uiData = New<kem::UIData>();
    level->uiData->uiList.Add({kem::UIType::UIFailed, ParseTemplate(R"({"name": "Failed", "active": false})", "test")});
    auto screens = CreateObject("managers", level->transform)->AddComponent<kem::Screens>();
    screens->CloseUI(kem::UIType::UIFailed);
    screens->OpenUI(kem::UIType::UIMain);  // without a row
    ASSERT_EQ(level->transform->childCount(), 1);

    auto failed = screens->GetUI(kem::UIType::UIFailed);
    ASSERT_TRUE(failed);
    EXPECT_FALSE(failed->active());  // as its template has it
    screens->OpenUI(kem::UIType::UIFailed);
    EXPECT_TRUE(failed->active());
    screens->CloseUI(kem::UIType::UIFailed);
    EXPECT_FALSE(failed->active());
    EXPECT_EQ(level->transform->childCount(), 2);
}
