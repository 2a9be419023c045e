#include "engine/data/database.h"
#include "engine/data/deep-copy.h"
#include "engine/data/named-events.h"
#include "engine/data/record.h"
#include "tests/peer.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

using namespace engine;

struct WrappedMap {
    List<std::string> keys;
    List<int> values;
    std::map<std::string, int> target;

    void OnBeforeSerialize() {
        keys = {};
        values = {};
        for (auto& [key, value] : target) {
            keys.Add(key);
            values.Add(value);
        }
    }
    void OnAfterDeserialize() {
        for (int i = 0; i < keys.count(); ++i) target[keys[i]] = values[i];
    }
};
DESCRIBE(WrappedMap) {
    FIELDS(keys, values)
    METHODS(OnBeforeSerialize, OnAfterDeserialize)
}

struct Knot {
    int values = 0;
    List<std::string> keys;
    List<std::shared_ptr<Knot>> next;
    Value any;
    Callback<void()> call;
};
DESCRIBE(Knot) { FIELDS(values, keys, next, any, call) }

TEST(Records, HooksCarryAMapThroughJson) {
    const List<WrappedMap> maps{{.target = {{"a", 1}, {"b", 2}}}};
    const Json json = ToJson(maps);
    EXPECT_EQ(json.Write(), R"([{"keys":["a","b"],"values":[1,2]}])");
    EXPECT_EQ(FromJson<List<WrappedMap>>(json)[0].target, maps[0].target);
    EXPECT_EQ(FromJson<List<WrappedMap>>(json.Write())[0].target, maps[0].target);
}

struct Undescribed {
    int value = 0;
};
TEST(Records, ForgottenDescriptionsAreTold) {
    LogToOutput(false);
    ToJson(Undescribed{3});
    EXPECT_EQ(LoggedErrors(), 1);
    EXPECT_THROW(FromJson<Undescribed>(Json::Parse("{\"value\": 3}")), Error);
}

TEST(Records, LargeIdsComeBackWhole) {
    const List<uint64_t> ids{7, 1ull << 63, UINT64_MAX};
    const Json json = ToJson(ids);
    EXPECT_EQ(json.Write(), "[7,9223372036854775808,18446744073709551615]");
    EXPECT_EQ(FromJson<List<uint64_t>>(Json::Parse(json.Write())), ids);
    EXPECT_THROW(FromJson<List<int64_t>>(json), Error);

    // "For ever", as it was and as programs write it that know only doubles.
    for (auto* number : {"9223372036854775807", "9223372036854776000", "9.223372036854776e18"}) {
        EXPECT_EQ(FromJson<int64_t>(Json::Parse(number)), INT64_MAX) << number;
    }
}

TEST(Records, DeepCopyKeepsTheShape) {
    auto first = std::make_shared<Knot>(), second = std::make_shared<Knot>(Knot{.values = 7, .call = [] {}});
    first->next = {first, second};
    first->any = second;
    auto copy = DeepCopy(first);
    EXPECT_TRUE(copy != first && copy->next[0] == copy && copy->next[1] != second);
    EXPECT_EQ(*copy->any.If<std::shared_ptr<Knot>>(), copy->next[1]);
    EXPECT_EQ(*first->any.If<std::shared_ptr<Knot>>(), second);
    EXPECT_TRUE(copy->next[1]->values == 7 && !copy->next[1]->call && second->call);
    first->next = copy->next = {};

    Knot like{.values = 3};
    CopyLikeMembers(like, WrappedMap{.keys = {"k"}, .values = {1}});
    EXPECT_TRUE(like.keys.Contains("k") && like.values == 3);  // a list fits no number
}

TEST(Records, AnObjectKeepsItsPartsWhenAnotherIsCopiedOverIt) {
    LogToOutput(false);
    Start({.headless = true});
    auto object = CreateObject("one");
    CopyLikeMembers(*object, *CreateObject("other"));
    EXPECT_EQ(object->transform->object, object);
    Stop();
}

TEST(Records, NamedEventsCarryTheirData) {
    double heard = 0;
    EventManager::Listeners("move").Add([&] { heard += EventManager::GetData("move").number(); });
    EventManager::SetData("move", 2);
    EventManager::EmitEvent("move");
    EventManager::EmitEvent("other");
    EXPECT_EQ(heard, 2);
}

TEST(Database, ReadsAndOnlyReads) {
    TemporaryFolder folder;
    const std::string path = folder.path + "/shop.db";
    sqlite3* maker = nullptr;
    sqlite3_open(path.c_str(), &maker);
    sqlite3_exec(maker, "create table `a``b` (name, price, note); insert into `a``b` values ('x', 1, ''), ('o''k', 2.5, null)", {}, {}, {});
    sqlite3_close(maker);

    Database db;
    EXPECT_NE(db.Open(folder.path + "/none.db"), db.Ok);
    EXPECT_TRUE(!db && db.Prepare("select 1") != db.Ok && db.Step() != db.Row && db.Integer(0) == 0 && !db.Text(0));
    ASSERT_EQ(db.Open(path), db.Ok);
    const std::string table = db.Name("a`b");
    ASSERT_EQ(db.Prepare("select rowid, * from " + table + " where name = ? and rowid > ?", {"o'k", 0}), db.Ok);
    ASSERT_EQ(db.Step(), db.Row);
    EXPECT_TRUE(db.columnCount() == 4 && db.Integer(0) == 2 && db.Text(1) == "o'k" && db.Number(2) == 2.5 && !db.Text(3));
    EXPECT_EQ(db.Step(), db.Done);
    EXPECT_NE(db.Prepare("select " + db.Name("unknown") + " from " + table), db.Ok);
    EXPECT_EQ(db.Execute("delete from " + table), SQLITE_READONLY);
}
