#include "engine/data/bundle.h"
#include "engine/data/codec.h"
#include "engine/ui/canvas.h"
#include "framework/assets/BinaryFormat.h"
#include "framework/main/utility/TSControllerManeger.h"
#include "framework/main/utility/Utility.h"
#include "framework/util/UtilityTool.h"
#include "tests/framework/assets/host.h"
#include <gmock/gmock.h>
#include <random>

using testing::ElementsAre;

namespace Dravo::Script {

TEST(Utility, TextsAndNumbers) {
    EXPECT_EQ(Utility::BKDRHash("ab"), 12805u);
    EXPECT_EQ(Utility::Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Utility::SHA1("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
    Utility::SetSeed(1);
    EXPECT_THAT((std::vector{Utility::GenerateNum(), Utility::GenerateNum(), Utility::GenerateNum()}), ElementsAre(41, 18467, 6334));

    const std::tuple<const char*, const char*, bool> versions[] = {{"1.2.10", "1.2.9", true}, {"2.0", "10.0", false},
                                                                   {"1.2.0", "1.2", true},    {"1.2", "1.2.0", false},
                                                                   {"1..2", "1.2", false},    {"3", "3", false}};
    for (auto& [left, right, higher] : versions) EXPECT_EQ(Utility::VersionIsHigher(left, right), higher) << left << " " << right;
    EXPECT_THROW(Utility::VersionIsHigher("1.a", "1.0"), Error);

    EXPECT_EQ(Utility::LimitString(4, "中文a"), "中");
    EXPECT_EQ(Utility::LimitString(4, "a😀"), "a");  // never half of it
    EXPECT_EQ(Utility::GetCharInString("a中c", 2), "中");
    EXPECT_EQ(Utility::GetSubString("abcdef", 2, 3), "bcd");
    EXPECT_EQ(Utility::GetSubString("abcdef", 5, 3), std::nullopt);
    EXPECT_THAT(Utility::GetCharArray("a😀中"), ElementsAre("a", "😀", "", "中"));  // two units, as in the length of the text
    EXPECT_EQ(Utility::GetSubString("a😀中", 1, 2), "a😀");
    EXPECT_EQ(Utility::HexToColor("FF000080").a, 128 / 255.f);

    EXPECT_EQ(Utility::ChangeString("abcdef", 2), "fbdcea");
    EXPECT_EQ(Utility::ChangeString("abcdefg", 1), "gfedcba");
    EXPECT_EQ(Utility::getIP("http://127.0.0.1"), "127.0.0.1");
}

TEST(Utility, WhereTextsDiffer) {
    const struct {
        const char *a, *b, *middleA, *middleB;
        int at;
    } cases[] = {{"abcX12yz", "abcYY12yz", "X", "YY", 3},
                 {"abc", "abd", "c", "d", -1},
                 {"same", "same", "", "", -1},
                 {"a中b", "a丰b", "中", "丰", 1},
                 {"a中b", "a席b", "中", "席", 1},                 // some of their bytes are the same
                 {"//cdn1.x.com", "//cdn11.x.com", "", "1", 6}};  // what they share in front and behind overlaps
    for (auto& c : cases) {
        std::string a, b;
        EXPECT_EQ(UtilityTool::GetDiffStr(c.a, c.b, a, b), c.at) << c.a;
        EXPECT_THAT((std::vector{a, b}), ElementsAre(c.middleA, c.middleB));
    }
    List<std::string> middles;
    UtilityTool::GetDiffStrs({"a1/res", "a22/res", "a3/res"}, middles);
    EXPECT_THAT(middles, ElementsAre("1", "22", "3"));
}

TEST(Utility, BattleBlobs) {
    LogToOutput(false);
    EXPECT_EQ(Hex(Utility::CompressBattle("")), "51454d544f4c00000000110000");
    const std::string record(256, 'x'), packed = LzoPack(record);
    EXPECT_EQ(Utility::DecompressBattle(std::string("\0\0\1\0", 4) + packed, 4), record);
    EXPECT_EQ(Utility::DecompressBattle(std::string("\0\0\2\0", 4) + packed, 4), record);  // logged, and given all the same
    const auto blob = Utility::CompressBattle(std::string(1000, 'y'));
    EXPECT_EQ(blob.substr(6, 4), std::string("\xe8\3\0\0", 4));
    EXPECT_EQ(Utility::DecompressBattle(blob, 10), blob);  // its length reads as too large the other way round
    EXPECT_EQ(Utility::DecompressBattle("abc", 10), "");
    EXPECT_EQ(Utility::DecompressBattle2(packed), record);
    EXPECT_EQ(Utility::DecompressBattle2("no such stream"), "");
    EXPECT_EQ(Utility::Decryptor(Utility::Encryptor("中文", "0123456789abcdef"), "0123456789abcdef"), "中文");
}

TEST(Utility, BinaryFormatKeepsPlainValuesAndFileLists) {
    LogToOutput(false);
    const std::map<std::string, Value> values = {
        {"flag", true}, {"list", List<Value>{1, "two", 2.5}}, {"long", int64_t(1) << 40}, {"text", "中"}};
    const auto bytes = BinaryFormat::Serialize(values);
    auto back = BinaryFormat::Deserialize(bytes + std::string(20, '\0'), 0, int(bytes.size()) + 20);
    ASSERT_TRUE((back.If<std::map<std::string, Value>>()));
    for (auto& [name, value] : *back.If<std::map<std::string, Value>>()) EXPECT_EQ(value.text(), values.at(name).text()) << name;

    auto list = hashCheck::Parse(
        R"({"isDirty": false, "list": {"a.zip": ["1", "00", "5", "6", "7"]}, "key2mark": null, "mark2list": null, "acc": ["x"]})");
    auto again = BinaryFormat::Deserialize(BinaryFormat::Serialize(list), 0, 10000);
    ASSERT_TRUE(again.If<std::shared_ptr<hashCheck>>());
    EXPECT_EQ((*again.If<std::shared_ptr<hashCheck>>())->ToJson(), list->ToJson());

    // By the format's own text: a list whose first item, another list, comes only after it; a list that holds itself.
    const std::string head =
        "00"
        "01000000"
        "ffffffff"
        "01000000"
        "00000000";
    const std::string nested = FromHex(head +
                                       "10"
                                       "01000000"
                                       "02000000"
                                       "09"
                                       "02000000"
                                       "06"
                                       "03000000"
                                       "0161"
                                       "10"
                                       "02000000"
                                       "01000000"
                                       "0808"
                                       "07000000"
                                       "0b");
    EXPECT_EQ(BinaryFormat::Serialize(List<Value>{List<Value>{7}, "a"}), nested);
    EXPECT_EQ(BinaryFormat::Deserialize(nested, 0, 1000).text(), "[[7], a]");
    EXPECT_FALSE(BinaryFormat::Deserialize(FromHex(head + "10"
                                                          "01000000"
                                                          "01000000"
                                                          "09"
                                                          "01000000"
                                                          "0b"),
                                           0, 1000));
    for (const Value& alone : {Value(), Value(2.5), Value("text")})
        EXPECT_EQ(BinaryFormat::Deserialize(BinaryFormat::Serialize(alone), 0, 1000).text(), alone.text());

    std::mt19937 random(5);
    for (int i = 0; i < 2000; ++i) {  // damaged bytes give none, or other plain values
        auto bad = bytes;
        for (int k = 0; k < 3; ++k) bad[random() % bad.size()] = char(random());
        BinaryFormat::Deserialize(i % 2 ? bad : bad.substr(0, random() % bad.size()), 0, 10000);
    }
    EXPECT_THROW(BinaryFormat::Deserialize(bytes, 5, 10000), Error);
}

TEST(Utility, BundlesFindAssetsByNameAndClass) {
    Options options;
    options.headless = true;
    engine::Start(options);
    auto bundle = Bundle::LoadMemory(WriteBundle({{{"a/hero.txt", "text"}, {"a/hero.prefab", R"({"name": "Hero", "Canvas": {}})"}}, {}}));
    EXPECT_TRUE(As<TextAsset>(bundle->Load("hero")));
    EXPECT_TRUE(As<SceneObject>(bundle->Load("hero", classOf<SceneObject>)));
    EXPECT_TRUE(As<Canvas>(bundle->Load("hero", classOf<Canvas>)));
    EXPECT_FALSE(bundle->Load("hero", classOf<Texture>));
    bundle = nullptr;
    engine::Stop();
}

// Against the packers that everybody uses.
TEST(Utility, ArchivesBothWays) {
    LogToOutput(false);
    TemporaryFolder temporary;
    const fs::path root = temporary.path;
    auto shell = [&](const std::string& command) {
        return std::system(("cd '" + root.string() + "' && " + command + " >/dev/null 2>&1").c_str()) == 0;
    };
    WriteFile(root / "logs/a.txt", "first");
    WriteFile(root / "logs/sub/中.txt", std::string(100000, 'b'));
    Utility::CreateZip((root / "logs/all.zip").string(), "secret", (root / "logs").string(), 9, 1, 3);  // not into itself
    EXPECT_TRUE(shell("unzip -P secret -d unzipped logs/all.zip"));
    EXPECT_EQ(FileText(root / "unzipped/a.txt"), "first");
    EXPECT_FALSE(fs::exists(root / "unzipped/all.zip"));
    Utility::CreateZip((root / "some.zip").string(), "", (root / "logs").string(), {"sub/中.txt", "missing"}, 0, 1, 3);
    EXPECT_TRUE(shell("unzip -d some some.zip"));
    EXPECT_EQ(fs::file_size(root / "some/sub/中.txt"), 100000u);

    ASSERT_TRUE(shell("zip -r -P word made.zip logs/a.txt logs/sub && head -c 300 made.zip > cut.zip && echo '<html>' > page.zip"));
    ASSERT_TRUE(
        shell("python3 -c \"import zipfile; z = zipfile.ZipFile('bad.zip', 'w'); z.writestr('../evil.txt', 'x'); "
              "z.writestr('out/good.txt.tmp', 'z'); z.writestr('out/good.txt', 'y'); zipfile.ZipFile('empty.zip', 'w').close()\""));
    Options options;
    options.headless = true;
    engine::Start(options);
    std::vector<std::string> answers;
    auto unpack = [&](const char* archive, const char* password) {
        Utility::DecompressFileAsync((root / archive).string(), (root / "unpacked").string(),
                                     [&answers, archive](std::string ok) { answers.push_back(archive + (" " + ok)); }, password);
    };
    unpack("made.zip", "word");
    unpack("made.zip", "wrong");
    unpack("cut.zip", "");
    unpack("page.zip", "");
    unpack("bad.zip", "");
    unpack("none.zip", "");
    unpack("empty.zip", "");
    engine::RunFor(20, [&] { return answers.size() == 7; });
    engine::Stop();
    EXPECT_THAT(answers, ElementsAre("made.zip true", "made.zip false", "cut.zip false", "page.zip false", "bad.zip true", "none.zip false",
                                     "empty.zip true"));
    EXPECT_EQ(FileText(root / "unpacked/out/good.txt"), "y");
    EXPECT_EQ(FileText(root / "unpacked/out/good.txt.tmp"), "z");
    EXPECT_EQ(FileText(root / "unpacked/logs/a.txt"), "first");  // the wrong password hasn't emptied it
    EXPECT_FALSE(fs::exists(root / "evil.txt"));

    EXPECT_TRUE(Utility::WriteTextFile((root / "logs/a.txt").string(), "second"));
    EXPECT_EQ(Utility::ReadTextFile((root / "logs/a.txt").string()), "second");
    EXPECT_FALSE(Utility::WriteTextFile((root / "nowhere/a.txt").string(), "x"));
    EXPECT_THAT(Utility::GetFiles((root / "logs/").string(), "*.txt", 1),
                ElementsAre((root / "logs/a.txt").string(), (root / "logs/sub/中.txt").string()));
}

TEST(HeroLineup, FindsTheFirstThatFitsAndNeverFreezes) {
    HeroLineupResolve r;
    r.AddCondition(1, 1);
    r.AddCondition(3, 5);
    r.AddHero(1, 1, 0, 3);
    r.AddHero(2, 2, 0, 5);
    r.AddHero(3, 1, 0, 5);
    EXPECT_EQ(r.Resolve(3).text(), "[2, 1, 3]");

    HeroLineupResolve hard;
    std::mt19937 random(3);
    for (int i = 1; i <= 5; ++i) hard.AddCondition(1, i);
    hard.AddCondition(2, 9);  // nobody's class
    for (int i = 0; i < 100; ++i) hard.AddHero(i, 1 + int(random() % 5), 0, 0);
    EXPECT_FALSE(hard.Resolve(6));
    EXPECT_THAT(hard.GetFinalConditionResult(), testing::Contains(5));
}

}
