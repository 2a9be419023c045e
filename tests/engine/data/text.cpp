#include "engine/data/text.h"
#include <gtest/gtest.h>

using namespace engine;

TEST(Text, FillsPlaceholders) {
    struct {
        std::string got, want;
    } cases[] = {
        {Fill("{1}-{0}-{1}", 1, "b"), "b-1-b"},
        {Fill("{{{0}}}", true), "{True}"},
        {Fill("{0:D2}:{1:d3}:{2:D2}", 7, -5, 123), "07:-005:123"},
        {Fill("{0:X2}{1:x4}", 10, 255), "0A00ff"},
        {Fill("{0:F2} {1:F0} {2:F1}", 12.345f, 2.5, -0.04), "12.35 3 0.0"},
        {Format("{}:{:02} {:05}", 1.f, 5.f, -1.5), "1:05 -01.5"},
        {Fill("{0:F2}", 1e21), "1000000000000000000000.00"},
        {Fill("{0:N1} {1:N0} {2:N2}", 1234567.85, -1234, 0.999), "1,234,567.9 -1,234 1.00"},
        {Fill("{0:000} {1:0.0}K {2:0.##} {3:0.##} {4:#,##0}", 7, 12.34, 1.5, 2, 9999), "007 12.3K 1.5 2 9,999"},
        {Fill("{0:0.00} {1:#}", -0.001, 0), "0.00 "},
        {Fill("{0:P0}", 0.256), "26%"},
        {Fill("[{0,4}|{1,-3}]", 12, "中"), "[  12|中  ]"},
        {Format("{}{}", 'A', 1), "A1"},
        {Format("{:.1f} {:.0f}", 5, 0u), "5.0 0"},
        {Fill("{0} {1} {2} {3}", 0.1f, 0.1, 16777216.f, 1e20), "0.1 0.1 16777216 1E+20"},
    };
    for (auto& [got, want] : cases) EXPECT_EQ(got, want);
    for (auto bad : {"{1}", "{", "{x}", "}", "{0:F999}", "{-1}", "{0:Q}"}) EXPECT_THROW(Fill(bad, 1), Error) << bad;
}

TEST(Text, Encodings) {
    std::string text = "a纸😀";
    EXPECT_EQ(ToUtf16(text).size(), 4u);
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    EXPECT_EQ(FromEncoding(ToUtf16Bytes(text), "UTF-16LE"), text);
    EXPECT_EQ(WithoutByteOrderMark("\ufeffa"), "a");
    EXPECT_EQ(FromUtf16(u"\xd83d"
                        u"a"),
              "\ufffda");
    EXPECT_EQ(FromGbk("\xd6\xbd\xff"
                      "a\xd6"),
              "纸\ufffda\ufffd");
    EXPECT_EQ(ValidUtf8("a\xc3"), "a\ufffd");
}

TEST(Text, Pieces) {
    EXPECT_EQ(Split("a,,b,", ","), (List<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Replace("aXXbX", "X", "-"), "a--b-");
    EXPECT_EQ(Trim("\t a b \r\n"), "a b");
    EXPECT_EQ(ToInteger(" -12 "), -12);
    EXPECT_EQ(ToNumber("+1.5e3"), 1500);
    for (auto bad : {"", "12a", "+-1", "1 2", "99999999999999999999"}) EXPECT_FALSE(ToInteger(bad)) << bad;
    for (auto bad : {"", "1,5", "0x10", "1e999"}) EXPECT_FALSE(ToNumber(bad)) << bad;
}

TEST(Text, Dates) {
    Date date = Date::Utc(951868799999);  // the last moment of a leap day
    EXPECT_EQ(date.Text("yyyy-MM-dd.HH-mm-ss-ff"), "2000-02-29.23-59-59-99");
    EXPECT_EQ((Date{2024, 5, 6, 0, 8, 9}).Text("yyyyMMddhhmmss M/d yy"), "20240506120809 5/6 24");
    EXPECT_EQ((Date{1970}).ticks(), 621355968000000000);
    EXPECT_EQ(Date::Parse("2024-02-29 07:08:09"), (Date{2024, 2, 29, 7, 8, 9}));
    for (auto bad : {"2023-02-29 07:08:09", "2024-02-29 24:00:00", "2024-02-29", "2024-02-29 07:08:09x"})
        EXPECT_FALSE(Date::Parse(bad)) << bad;
    EXPECT_EQ(Date::Local((Date{2024, 5, 6, 7, 8, 9, 10}).localMilliseconds()), (Date{2024, 5, 6, 7, 8, 9, 10}));
}
