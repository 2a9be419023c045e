#include "engine/data/bundle.h"
#include "engine/core/engine.h"
#include "engine/data/builtin.h"
#include "engine/data/codec.h"
#include "engine/device/sound.h"
#include "tests/peer.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Last : Component {
    static inline bool found = false;
    void OnApplicationQuit() override { found = bool(Load<TextAsset>("tables/hero.csv")); }
};

struct Assets : testing::Test {
    const std::string bytes = WriteBundle({.files = {{"Tables/Hero.csv", "a,b"}, {"Red.mat", "{}"}, {"Hero.prefab", "{}"}}});
    Assets() { Start({.headless = true, .frameSeconds = 0.01}); }
    ~Assets() override { Stop(); }
};

}

DESCRIBE(Last, Component) {}

TEST_F(Assets, OfABundleThatIsOpenTwiceGoWithTheLast) {
    const auto first = Bundle::LoadMemory(bytes), second = Bundle::LoadMemoryAsync(bytes, Crc32(bytes))->bundle();
    const auto table = second->Load("tables/hero.csv");
    ASSERT_TRUE(table);
    EXPECT_EQ(table->name(), "Hero");
    EXPECT_EQ(second->Load("red.mat")->name(), "Red");
    second->Unload(true);
    EXPECT_EQ(first->Load("Hero.csv"), table);
    EXPECT_EQ(first->Load("hero", classOf<SceneObject>)->name(), "Hero");
    first->Unload(true);
    EXPECT_FALSE(table);
}

TEST_F(Assets, OfAPathAreThoseOfTheNewestBundle) {
    auto open = [](const char* text) { return Bundle::LoadMemory(WriteBundle({.files = {{"ui/a.txt", text}}})); };
    auto text = [](const Ref<Object>& asset) { return As<TextAsset>(asset)->text; };
    const auto older = open("old");
    const auto replaced = older->Load("ui/a.txt");
    const auto newer = open("new");
    const auto fresh = newer->Load("ui/a.txt");
    EXPECT_EQ(text(replaced) + text(fresh), "oldnew");
    newer->Unload(false);
    EXPECT_EQ(text(older->Load("ui/a.txt")), "old");
    older->Unload(true);
    EXPECT_TRUE(fresh && !replaced);

    const auto first = open("same"), second = open("same");
    const auto shared = first->Load("ui/a.txt");
    open("other");
    second->Unload(true);
    EXPECT_TRUE(shared);
    first->Unload(true);
    EXPECT_FALSE(shared);
}

TEST_F(Assets, AreThereUntilTheAppHasQuit) {
    const auto bundle = Bundle::LoadMemory(bytes);
    CreateObject("Last")->AddComponent<Last>();
    Stop();
    EXPECT_TRUE(Last::found);
}

TEST_F(Assets, NoCutOrChangedBundleIsTakenForWhole) {
    for (size_t i = 0; i < bytes.size(); ++i) {
        EXPECT_THROW(BundleFile(bytes.substr(0, i)), Error) << i;
        std::string changed = bytes;
        changed[i] ^= 0x7f;
        EXPECT_THROW(BundleFile(changed, Crc32(bytes)), Error) << i;
        try {  // unchecked it may pass, but never leads outside its bytes
            const BundleFile file(changed);
            for (const auto& entry : file.entries()) EXPECT_EQ(file.Bytes(entry).size(), entry.size);
        } catch (const Error&) {}
    }
}

TEST_F(Assets, FetchedLongAgoMakeRoom) {
    const TemporaryFolder folder;
    BundleCache::Use(folder.path, 25);
    for (const char* name : {"first", "second"}) BundleCache::Store(name, "", "ten bytes.");
    const auto found = BundleCache::Find("first", ""), old = BundleCache::Find("second", "");
    std::filesystem::last_write_time(old, std::filesystem::last_write_time(found) - std::chrono::hours(1));
    while (std::filesystem::exists(old)) BundleCache::Store("third", "", "ten bytes.");  // on another thread, unless that is busy
    EXPECT_TRUE(std::filesystem::exists(found) && !BundleCache::Find("third", "").empty());
}

TEST_F(Assets, BuiltInOnesAreFoundWithoutTheirEnding) {
    const TemporaryFolder folder;
    folder.Write("builtin/sound/hit.sound", R"({"notes": [[440, 0.5]]})");
    folder.Write("builtin/sound/hit.hard.sound", "{}");
    const auto source = FolderSource(folder.path);
    AddAssetSource(source);
    const int errors = LoggedErrors();
    EXPECT_NEAR(LoadBuiltIn<AudioClip>("Sound/Hit")->length(), 0.5f, 1e-3);
    EXPECT_FALSE(LoadBuiltIn<SceneObject>("Sound/Hit") || LoadBuiltIn<AudioClip>("Sound/Miss"));
    EXPECT_FALSE(FolderSource(folder.path + "/builtin")->Read("../builtin/sound/hit.sound"));  // nobody gets out of a folder
    EXPECT_EQ(LoggedErrors(), errors);
    RemoveAssetSource(source);
}
