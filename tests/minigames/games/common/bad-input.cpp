// Bad input gets one clear line, never a crash, an endless loop or an error in each frame. Close still works.
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "tests/minigames/games/common/EveryGame.h"

using namespace tq;

namespace {

void PlayBrieflyAndClose(NativeHost& host) {
    host.Touches("0.1 tap 0.5 0.4");
    host.RunFor(0.4);
    const auto entry = host.entry;
    host.Close();
    RunFor(0.05);
    EXPECT_EQ(entry->State(), GAME_STATE::NONE);
    EXPECT_EQ(std::ranges::count(host.messages, "Close"), 1);
}

}

// What lies past the last level is each game's own: it may begin again.
TEST_P(EveryGame, SurvivesAnUnknownLevel) {
    for (int level : {-1, 9999}) {
        NativeHost host(game, level);
        const bool loaded = Loaded(host);
        PlayBrieflyAndClose(host);
        EXPECT_THAT(std::exchange(errors, {}), testing::SizeIs(loaded ? 0 : 1)) << "level " << level;
    }
    NativeHost host(game, levels[0]);
    EXPECT_TRUE(Loaded(host));
}

TEST_P(EveryGame, SurvivesAMissingAssetAndACutTable) {
    constexpr size_t MostTried = 5;  // of each kind
    std::vector<std::string> assets, tables;
    auto openWith = [&](std::function<Ref<Object>(const std::string&, Ref<Object>)> change) {
        Restart();  // a game may keep what it has read
        auto load = [&](std::string path, Callback<void(Ref<Object>)> reply) {
            NativeHost::LoadAtOnce(path, [&](Ref<Object> asset) { reply(change(path, asset)); });
        };
        NativeHost host(game, levels[0], {.loader = load});
        PlayBrieflyAndClose(host);
        return std::exchange(errors, {});
    };
    auto someOf = [](std::vector<std::string> all) {
        for (size_t i = 1; all.size() > MostTried; i = i % (all.size() - 2) + 1) all.erase(all.begin() + long(i));
        return all;
    };
    auto note = [&](auto& path, auto asset) {
        assets.push_back(path);
        if (As<TextAsset>(asset)) tables.push_back(path);
        return asset;
    };
    EXPECT_THAT(openWith(note), IsEmpty());

    for (auto& missing : someOf(assets))
        EXPECT_THAT(openWith([&](auto& path, auto asset) { return path == missing ? nullptr : asset; }),
                    testing::AnyOf(IsEmpty(), ElementsAre(testing::HasSubstr(missing))))
            << "without " << missing;
    for (auto& table : someOf(tables)) {
        auto cut = [&](auto& path, Ref<Object> asset) -> Ref<Object> {
            if (path != table) return asset;
            auto half = New<TextAsset>();
            half->path = path;
            half->text = As<TextAsset>(asset)->text;
            half->text.resize(half->text.size() / 2);
            return half;
        };
        EXPECT_THAT(openWith(cut), testing::SizeIs(testing::Le(2))) << "with half of " << table;  // the fault, and what follows from it
    }
}

TEST_P(EveryGame, TakesADamagedRecordForNone) {
    std::map<std::string, std::string> store;
    {
        NativeHost host(game, levels[0]);
        Loaded(host);
        host.RunFor(0.2);
        host.entry->Fail();
        PlayBrieflyAndClose(host);
        store = *host.store;
    }
    Preferences::Flush();
    const Json preferences = Json::Parse(FolderSource(StartedWith().storage)->Read("preferences.json").value_or(""));
    if (store.empty() && preferences.size() == 0) return;
    EXPECT_THAT(std::exchange(errors, {}), IsEmpty());

    for (const char* damaged : {"{\"gold\": [1, ", "[[\"what\"]]"}) {
        Restart();
        for (auto& [key, text] : store) text = damaged;
        for (auto& [key, value] : preferences.members())
            if (value.isText()) Preferences::SetText(key, damaged);
        NativeHost host(game, levels[0], {.store = store});
        EXPECT_TRUE(Loaded(host)) << damaged;
        PlayBrieflyAndClose(host);
        EXPECT_THAT(std::exchange(errors, {}), testing::SizeIs(testing::Le(1))) << damaged;
    }
}
