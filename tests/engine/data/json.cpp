#include "engine/data/json.h"

#include <cmath>

#include <gtest/gtest.h>

using engine::Json;

namespace {

std::string ErrorOf(std::string_view text) {
    try {
        Json::Parse(text, "menu.prefab");
    } catch (const std::exception& error) {
        return error.what();
    }
    return "none";
}

}

TEST(Json, ReadsCommentsOrderAndLines) {
    Json doc = Json::Parse(R"({
    // a hero
    "name": "Ball", "at": [1, 2.5,
        -3
    ],
    "Box": {"size": 1}, /* a second one */ "Box": {"size": 2}, "id": 9007199254740993, "on": true
})");
    ASSERT_EQ(doc.size(), 6u);
    EXPECT_EQ(doc.members()[2].value["size"].integer(), 1);
    EXPECT_EQ(doc["Box"]["size"].integer(), 2);
    EXPECT_EQ(doc["id"].integer(), 9007199254740993);
    EXPECT_EQ(doc["at"][1].number(), 2.5);
    EXPECT_TRUE(doc["at"][0].isWhole() && !doc["at"][1].isWhole());
    EXPECT_TRUE(doc["on"].boolean());
    EXPECT_EQ(doc["at"].line, 3);
    EXPECT_EQ(doc["at"][2].line, 4);  // a number is followed by the end of its line
    EXPECT_EQ(doc["Box"].line, 6);

    EXPECT_EQ(doc["none"]["of"][7].number(3), 3);
    EXPECT_EQ(doc["name"].number(4), 4);
    EXPECT_TRUE(Json::Parse(" \n").isNull());
}

TEST(Json, NamesThePlaceOfAMistake) {
    struct {
        const char *text, *place;
    } cases[] = {
        {"{\n\"a\": 1,\n}", "menu.prefab:3: "}, {"{\n\"a\": tru\n}", "menu.prefab:2: "},
        {"[1\n\n2]", "menu.prefab:3: "},        {"[1,\n", "menu.prefab:1: "},
        {"{} {}", "menu.prefab:1: "},           {"[\"\xff\"]", "menu.prefab:1: "},
        {"[1e999]", "menu.prefab:1: "},
    };
    for (auto& [text, place] : cases) EXPECT_TRUE(ErrorOf(text).starts_with(place)) << text << " gives " << ErrorOf(text);
    EXPECT_EQ(ErrorOf(std::string(100'000, '[')), "menu.prefab:1: nested too deeply");
}

TEST(Json, WritesWhatItReads) {
    Json doc = Json::object().Set("id", 7).Set("tenth", 0.1f).Set("real", 0.1).Set("one", 1.0).Set("text", "纸\"\\\n\x01");
    doc.Set("list", Json::list().Add(nullptr).Add(true).Add(Json::object())).Set("id", INT64_MIN);
    EXPECT_EQ(doc.Write(), R"({"id":-9223372036854775808,"tenth":0.1,"real":0.1,"one":1.0,"text":"纸\"\\\n\u0001","list":[null,true,{}]})");
    EXPECT_EQ(Json::object().Set("a", Json::list().Add(1)).Write(2), "{\n  \"a\": [\n    1\n  ]\n}");

    Json back = Json::Parse(doc.Write(2));
    EXPECT_EQ(back.Write(), doc.Write());
    EXPECT_EQ(float(back["tenth"].number()), 0.1f);
    EXPECT_EQ(Json::Parse(Json("a\xff"
                               "b")
                              .Write())
                  .text(),
              "a\xef\xbf\xbd"
              "b");
    EXPECT_EQ(Json(NAN).Write(), "null");
}
