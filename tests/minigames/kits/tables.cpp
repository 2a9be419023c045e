#include "engine/core/content.h"
#include "engine/draw/assets/font.h"
#include "minigames/games/aim_duel_arena/ambrosk/Kit.h"
#include "tests/minigames/EngineTest.h"
#include "tests/peer.h"
#include <clocale>
#include <random>
#include <sstream>

using starter::CsvUtil;

namespace {
enum class Side { Left = 1, Right = 2, Top = 8 };
struct Row : starter::StaticItem {
    COLUMN(float, m_height1, Height1)
    COLUMN(std::string, m_kindText, KindText)
    COLUMN(bool, m_boss, Boss)
    COLUMN(Side, m_sides, Sides)
};
using Table = starter::StaticTable<Row>;

// A table of one cell.
std::string With(const std::string& column, const std::string& cell) { return "a,b," + column + "\n\n\n\nx,x," + cell + ",x"; }
}
DESCRIBE(Side) { VALUES(Left, Right, Top) }
DESCRIBE(Row, starter::StaticItem) { FIELDS(m_height1, m_kindText, m_boss, m_sides) }

using TablesTest = EngineTest;

// Random lines of what matters, split once more by the pattern that the tables were written for.
TEST_F(TablesTest, LinesSplitAsTheirPatternDoes) {
    static constexpr const char* script = R"x(chomp; my @c;
        while (/(?:(?:(?<x>(?=[,\r\n]+))|"(?<x>(?:[^"]|"")+)"|(?<x>[^,\r\n]+)),?)/g) { push @c, $+{x} }
        print map("<$_>", @c), "\n")x";
    Texts lines = {"",        "a,,b",      ",a",        "a,",      ",",       R"("a,b",c)", R"("a""b",c)",
                   R"("",x)", R"("a"b,c)", R"( "a,b")", R"("a,b)", R"("a"")", R"("""")"};
    std::mt19937 random(1);
    while (lines.size() < 3000) {
        lines.emplace_back(1 + random() % 12, ' ');
        for (char& c : lines.back()) c = ",,\"\"\"ab\r"[random() % 8];
    }
    auto file = StartedWith().storage / "lines";
    std::ofstream out(file);
    for (auto& line : lines) out << line << '\n';
    out.close();

    Peer perl({"perl", "-ne", script, file});
    for (auto& line : lines) {
        std::string cells;
        for (auto& cell : CsvUtil::EnumerateCsvLine(line)) cells += "<" + cell + ">";
        ASSERT_EQ(cells, perl.Line()) << line;
    }
}

TEST_F(TablesTest, RowsByPlaceAndId) {
    Table table(
        "\xef\xbb\xbf"
        "id,note, i d ,#remark,boss,self_index,kind_array,unknown,BOSS\r\nint\r\r\n\n"
        "#,x,7,x,false,9,\"a#b,c\",9,TRUE\n"
        "x\n"
        "x,x,3,x,true,9, d \n");
    EXPECT_EQ(table.Count(), 0);
    EXPECT_FALSE(table.Get(0) || table.GetByKey(7));
    table.Parse();
    ASSERT_EQ(table.Count(), 2);  // a line that sets nothing is no row
    EXPECT_EQ(table.GetByKey(7)->KindText(), "a#b,c");
    EXPECT_TRUE(table.GetByKey(7)->Boss());  // the later column
    EXPECT_EQ(table.Get(1)->KindText(), " d ");
    EXPECT_EQ(table.Get(1)->SelfIndex(), 1);
    EXPECT_FALSE(table.Get(2) || table.Get(-1) || table.GetByKey(4));
    EXPECT_THROW(table.Parse(), Error);
    auto warnings = Logged(LogLevel::Warning);
    ASSERT_EQ(warnings.size(), 6u + 2);  // one for each column that a line doesn't reach
    EXPECT_EQ(warnings[0], "CsvUtil: error parsing line 'x': not enough fields");
}

TEST_F(TablesTest, CellsFitTheirMembersOrNothingIsLoaded) {
    auto row = [](const char* column, const char* cell) { return *CsvUtil::LoadObjects<Row>(With(column, cell), {})[0]; };
    const std::pair<const char*, int> wholes[] = {{" 12 ", 12}, {"+7", 7},          {"-7", -7},    {"#1F", 31},
                                                  {"0X1f", 31}, {"&hFFFFFFFF", -1}, {"\u30005", 5}};
    for (auto [cell, value] : wholes) EXPECT_EQ(row("id", cell).Id(), value) << cell;
    const std::pair<const char*, float> numbers[] = {{"1.5e2", 150}, {" .5 ", 0.5f}, {"-2E3", -2000}, {"+1", 1}, {"1e-60", 0}};
    for (auto [cell, value] : numbers) EXPECT_EQ(row("height1", cell).Height1(), value) << cell;
    EXPECT_EQ(row("sides", "\"left, TOP\"").Sides(), Side(9));

    for (auto* cell : {"", "1.5", "1e3", "\"1,000\"", "+-1", "0x", "2147483648"}) EXPECT_THROW(row("id", cell), Error) << cell;
    EXPECT_THAT([&] { row("id", "x"); }, testing::ThrowsMessage<Error>("line 5: \"x\" is no whole number"));
    for (auto* cell : {"", "1.2.3", "\"1,5\"", "nan", "inf", "1e60"}) EXPECT_THROW(row("height1", cell), Error) << cell;
    EXPECT_THROW(row("boss", "1"), Error);
    for (auto* column : {"a__b", "a_"}) EXPECT_THROW(row(column, "1"), Error) << column;
    EXPECT_THROW(Table{""}, Error);
    EXPECT_THAT(CsvUtil::LoadObjects<Row>("a,b,id", {}), IsEmpty());
}

TEST_F(TablesTest, OtherEncodingsAndFiles) {
    std::string wide = "\xfe\xff";
    for (char16_t c : std::u16string(u"a,b,kind_array\n\n\n\nx,x,木🌲")) wide += {char(c >> 8), char(c)};
    auto rows = CsvUtil::LoadObjects<Row>(wide, {});
    EXPECT_EQ(rows[0]->KindText(), "木🌲");

    rows[0]->m_kindText = "a;b";
    std::ostringstream text;
    CsvUtil::SaveObjects(rows, text);
    EXPECT_THAT(text.str(), testing::StartsWith("m_selfIndex,m_id,m_height1,m_kindText,m_boss,m_sides\n0,0,0,\"a;b\",false,"));
    auto file = StartedWith().storage / "row.csv";
    CsvUtil::SaveObject(*rows[0], file);
    Row read;
    CsvUtil::LoadObject(file, read);
    EXPECT_EQ(read.KindText(), "a;b");
    EXPECT_THROW(CsvUtil::LoadObjects<Row>(file / "none", {}), Error);
}

// There i and I are different letters, and fractions have a comma.
TEST_F(TablesTest, TheSameTablesAndPathsInTurkey) {
    std::string folder = StartedWith().storage;
    ASSERT_EQ(std::system(("localedef -i tr_TR -f ISO-8859-9 " + folder + "/tr_TR").c_str()), 0);
    setenv("LOCPATH", folder.c_str(), 1);
    bool set = std::setlocale(LC_ALL, "tr_TR");
    unsetenv("LOCPATH");
    ASSERT_TRUE(set);
    EXPECT_NE(std::toupper('i'), 'I');

    Ambrosk::LevelStatic levels("a,b,ID,level_index,height1\n\n\n\nx,x,7,12,1.5");
    levels.Parse();
    EXPECT_EQ(levels.Get(0)->Id(), 7);
    EXPECT_EQ(levels.Get(0)->LevelIndex(), 12);
    EXPECT_EQ(levels.Get(0)->Height1(), 1.5f);
    EXPECT_EQ(Ambrosk::BundleLoader::FullPath("Prefab/UI.prefab"), "dezororevo/ambrosk/prefab/ui.prefab");
    EXPECT_EQ(Substitute(Json::Parse(R"("=$n * 0.5")"), {{"n", 3}}, "").number(), 1.5);
    EXPECT_EQ(LayoutText("<quad size=20 width=1.5/>", {}).glyphs[0].advance, 30);
    EXPECT_NEAR(Load<AudioClip>("beep:440,0.25")->length(), 0.25f, 1e-3f);
    std::setlocale(LC_ALL, "C");
}
