#include "framework/ui/text/HtmlToRtf.h"
#include <gtest/gtest.h>

using namespace engine;
using Dravo::Script::HtmlToRtf;

TEST(HtmlToRtf, TurnsTagsIntoMarkup) {
    struct { const char *html, *rich; } cases[] = {
        {"", ""},
        {"Hello World\n&nbsp;you", "HelloWorld you"},
        {"a&lt;b&gt;c", "a<b>c"},
        {"<font color=\"red\" size=\"5\">x</font>", "<color=red><size=39>x</size></color>"},
        {"<font size=\"2\">x</font><font size=\"99999999999\">y</font>", "<size=31.5>x</size><size=34>y</size>"},
        {"<span style=\"color:#ff0000;font-size:12px\">A</span>", "<color=#ff0000><size=24>A</size></color>"},
        {"<span style=\"color:rgb(1,2,3)\">x</span>", "<color=#010203>x</color>"},
        {"<span style=\"color:rgb( 255 , 128,0)\">x</span>", "<color=#ff8000>x</color>"},
        {"<span style=\"color:rgb(1,2)\">x</span>", "<color=>x</color>"},
        {"<span style=\"color:rgb(1,2,256)\">x</span>", "<color=>x</color>"},
        {"<span style=\"color:red; font-size:3\">x</span>", "<color=red>x</color>"},
        {"<span style=\";color:red\">x</span>", "<color=red>x</color>"},
        {"<span style=\"font-size:3;font-size:150%;font-size:small;font-size:9em\">x</span>", "<size=35><size=52><size=30><size=35>x</size></size></size></size>"},
        {"line<br/>next", "line\nnext"},
        {"line<br>next", ""},
        {"x<br/", "x\n"},
        {"x<br/ ", ""},
        {"x<", "x"},
        {"<p>Hello</p><p><b>World</b></p><p></p>", "\nHello\n<b>World</b>"},
        {"<p>one</p><!-- note --><p>two</p>", "\none"},
        {"<p>one<!-- note --></p>", ""},
        {"<font face=\"x\">y</font><u>x</u><del>x</del><em>z</em>", "y<i>z</i>"},
        {"<b>你 好</b>&copy;", "<b>你好</b>"},
        {"&amp", ""},
        {"<a =>x</a>", ""},
    };
    auto h = HtmlToRtf::Instance();
    for (auto& c : cases) EXPECT_EQ(h->to_richtext(std::string(c.html)), c.rich) << c.html;
    EXPECT_TRUE(h->parse(""));
    EXPECT_FALSE(h->parse("<b>"));
}

TEST(HtmlToRtf, EndsWithAnErrorAndNeverWithTheProcess) {
    auto h = HtmlToRtf::Instance();
    for (auto* html : {"<span style=\"font-size:\">x</span>", "<span style=\"font-size:%\">x</span>", "<br", "<a b=\"1\" b=\"2\">x</a>"})
        EXPECT_THROW(h->to_richtext(std::string(html)), Error) << html;
    std::string deep, shallow;
    for (int i = 0; i < 100000; ++i) deep += "<b>";
    EXPECT_EQ(h->to_richtext(deep), "");
    for (int i = 0; i < 256; ++i) shallow = "<b>" + shallow + "</b>";
    EXPECT_EQ(h->to_richtext(shallow), shallow);
}
