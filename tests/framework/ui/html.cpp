#include "framework/ui/text/HtmlToRtf.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "tests/peer.h"
#include <gtest/gtest.h>

using namespace engine;
using namespace Dravo::Script;

TEST(HtmlToRtf, TurnsTagsIntoMarkup) {
    struct {
        const char *html, *rich;
    } cases[] = {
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
        {"<span style=\"font-size:3;font-size:150%;font-size:small;font-size:9em\">x</span>",
         "<size=35><size=52><size=30><size=35>x</size></size></size></size>"},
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
    EXPECT_EQ(h->to_richtext("<b>" + shallow + "</b>"), "");
}

TEST(HtmlToRtf, SaysWhatIsWrongAndWhere) {
    struct {
        const char *html, *lines;
    } cases[] = {
        {"one\ntwo<br>", "input (2,6) error: error syntex tag br not closed.\n"},
        {"<b class=x>", "input (1,9) error: syntex error.\n"},
        {"<b c=\"x>", "input (1,4) error: syntex error, string not close.\n"},
        {"<!-- x", "input (1,1) error: comment syntex error.\n"},
        {"<font face=\"x\"><u/></font>", "Invalid font attribute : face\nInvalid html tag : u\nInvalid font attribute : face\n"},
        {"<span id=\"\" style=\"top:1;color:a:b\">&x;</span>",
         "Invalid span attribute : id\nSpan style \"top\" is not support.\ncoloe value \"a:b\" syntex error.\ninvalid symbol :x\n"},
    };
    for (auto& c : cases) {
        testing::internal::CaptureStdout();
        HtmlToRtf::Instance()->to_richtext(std::string(c.html));
        EXPECT_EQ(testing::internal::GetCapturedStdout(), c.lines);
    }
}

TEST(HtmlToRtf, AttributesThatAScriptChangesCount) {
    auto h = HtmlToRtf::Instance();
    auto tag = As<HtmlTag>(h->parse("<font size=\"3\" color=\"red\">x</font>")->content[0]);
    tag->attributes.erase("size");
    tag->attributes["size"] = "5";
    EXPECT_EQ(h->to_richtext(tag), "<color=red><size=39>x</size></color>");
}

// The tree in the words of html-samples.py.
static void Read(const List<Ref<HtmlItem>>& items, List<std::string>& read) {
    for (auto& item : items) {
        if (auto text = As<HtmlContent>(item)) read.push_back(text->content);
        if (auto entity = As<HtmlSymbol>(item)) read.push_back("&" + entity->symbol + ";");
        auto tag = As<HtmlTag>(item);
        if (!tag) continue;
        std::string head = "<" + Lower(tag->ident);
        for (auto& [name, value] : tag->attributes) head += " " + Lower(name) + "=" + value;
        read.push_back(head + (tag->closed ? "/>" : ">"));
        Read(tag->content, read);
        if (!tag->closed) read.push_back("</" + Lower(tag->ident) + ">");
    }
}

TEST(HtmlToRtf, ReadsTheSamplesOfARealParserAsThatDoes) {
    Peer python({"/usr/bin/python3", "tests/framework/ui/html-samples.py"});
    Json samples = Json::Parse(python.Line(120), "samples");
    auto h = HtmlToRtf::Instance();
    int compared = 0, unclosed = 0;
    testing::internal::CaptureStdout();
    std::string differences;
    for (auto& sample : samples.items()) {
        const std::string& html = sample[0].text();
        if (sample[1].isNull()) {  // outside the subset any answer will do, or an error
            try {
                h->to_richtext(html);
            } catch (const Error&) {}
            continue;
        }
        List<std::string> ours, theirs;
        auto body = h->parse(html);
        if (body) Read(body->content, ours);
        for (auto& word : sample[1].items()) theirs.push_back(word.text());
        ++(sample[1].isText() ? unclosed : compared);
        if (ours != theirs || !body != sample[1].isText()) differences += html + "\n";
    }
    testing::internal::GetCapturedStdout();
    EXPECT_EQ(differences, "");
    EXPECT_GT(compared, 200);
    EXPECT_GT(unclosed, 10);
}
