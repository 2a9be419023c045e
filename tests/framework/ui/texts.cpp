#include "engine/ui/controls/layout.h"
#include "framework/ui/text/LinkImageText.h"
#include "framework/ui/text/LocalizationText.h"
#include "framework/ui/text/SpritePools.h"
#include "framework/ui/text/TypeWriter.h"
#include "framework/ui/text/UIText.h"
#include "tests/engine/ui/screen.h"

using namespace engine;
using namespace Dravo::UI;

static Ref<Sprite> Named(const char* name) {
    auto s = Sprite::Create(Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f});
    s->name(name);
    return s;
}

struct LinkTest : UiTest {
    Ref<LinkImageTextEx> text;
    std::string tapped;
    LinkTest() {
        text = Make<LinkImageTextEx>("Text", {}, {400, 200});
        text->object->AddComponent<SpritePools>()->m_SpriteList = {Named("coin"), Named("gem")};
        text->fontSize(30);
        text->m_OnHrefClick.Add([this](std::string name) { tapped += name; });
    }
};

TEST_F(LinkTest, MarksAndTapsLinks) {
    text->text("Visit <a href=shop>the shop</a> now");
    EXPECT_EQ(text->m_OutputText, "Visit <color=blue>the shop</color> now");
    ASSERT_EQ(text->m_HrefInfos.count(), 1);
    EXPECT_EQ(text->m_HrefInfos[0].startIndex, 20);
    EXPECT_EQ(text->m_HrefInfos[0].endIndex, 47);
    Frame();
    ASSERT_EQ(text->m_HrefInfos[0].boxes.count(), 1);
    Rect box = text->m_HrefInfos[0].boxes[0];
    EXPECT_GT(box.x, -200 + 50);
    EXPECT_GT(box.width, 60);
    Tap(box.center());
    EXPECT_EQ(tapped, "shop");
    Tap({-195, 90});
    EXPECT_EQ(tapped, "shop");
    text->rectTransform()->sizeDelta({140, 200});  // broken over two lines
    text->text("aaaa <a href=x>bbbb bbbb</a>");
    Frame();
    EXPECT_EQ(text->m_HrefInfos[0].boxes.count(), 2);
    text->color({1, 1, 1, 0.5f});
    for (auto& corner : text->BuildMesh().vertices) EXPECT_EQ(corner.color.a, 128);  // the link and its lines fade too
    text->text("<a href=>x</a> <a href=a b>x</a> <a href=open>x");
    EXPECT_EQ(text->m_OutputText, text->text());
    AddAssetSource(FolderSource("content"));
    text->text("已完成<a href=x>继续</a>");  // seen as "Done" and "Go on"
    EXPECT_EQ(text->m_HrefInfos[0].startIndex, 16);
    text->text("a\xe4<a href=x>b</a>");  // a cut character counts as one
    EXPECT_EQ(text->m_HrefInfos[0].startIndex, 8);
}

TEST_F(LinkTest, PutsPicturesOverTheirRoom) {
    text->text("<quad name=coin size=32 width=1/><a href=shop>shop</a>");
    Frame();
    EXPECT_EQ(text->m_HrefInfos[0].startIndex, 4);  // behind one glyph
    ASSERT_EQ(text->m_ImagesPool.count(), 1);
    auto coin = text->m_ImagesPool[0];
    EXPECT_EQ(coin->rectTransform()->rect().size(), Vector2(32, 32));
    EXPECT_NEAR(coin->transform->localPosition().x, -200 + 16, 0.1);
    text->enabled(false);
    EXPECT_FALSE(coin->enabled());
    text->enabled(true);
    Frame();
    EXPECT_TRUE(coin->enabled());
    Tap(text->m_HrefInfos[0].boxes[0].center());
    EXPECT_EQ(tapped, "shop");

    text->text(
        "<quad name=coin size=32 width=1/><quad name=gem size=.5 width=1/><quad name=none size=9 width=1/><quad name=gem size=50% "
        "width=1/>");
    EXPECT_EQ(text->m_ImagesVertexIndex, (List<int>{3, 7}));
    EXPECT_EQ(text->m_ImagesPool[0], coin);  // used again
    auto second = text->m_ImagesPool[1];
    Frame();
    text->text("x5<quad name=gem size=20 width=1/>");
    Frame();
    Frame();
    EXPECT_EQ(text->m_ImagesPool.count(), 1);
    EXPECT_NE(bool(coin), bool(second));  // the spare one went

    auto copy = Instantiate(text->object, canvas->transform)->GetComponent<LinkImageTextEx>();
    copy->text("none");
    Frame();
    EXPECT_EQ(copy->transform->childCount(), 0);
    text->text("a\nb\nc\nd\ne\nf\ng\nh\ni\nj\nk\nl\nm\nn\no\np\nq\nr<quad name=gem size=20 width=1/>");
    Frame();
    EXPECT_FALSE(text->m_ImagesPool[0]->enabled());  // cut off with its line
    EXPECT_EQ(Errors(), 0);
}

TEST_F(UiTest, TheOlderLinkTextKeepsItsPictures) {
    auto text = Make<LinkImageText>("Text", {}, {400, 200});
    auto own = Make("Own", {}, {1, 1}, text->transform);
    text->text("<quad name=a size=20 width=1/> <quad name=b size=30 width=1/><a href=x>link</a>");
    Frame();
    ASSERT_EQ(text->m_ImagesPool.count(), 2);
    EXPECT_EQ(text->m_ImagesPool[0], own);
    EXPECT_EQ(text->m_ImagesVertexIndex, (List<int>{3, 7}));
    int taps = 0;
    text->onHrefClick().Add([&](std::string) { ++taps; });
    PointerEvent event;
    event.pressPosition = Pixel(text->m_HrefInfos[0].boxes[0].center());
    Tap(text->m_HrefInfos[0].boxes[0].center());  // it hears nothing by itself
    text->TapLinks(event);
    EXPECT_EQ(taps, 1);
    text->text("<quad name=a size=20 width=1/>");
    EXPECT_TRUE(own->enabled());
    EXPECT_FALSE(text->m_ImagesPool[1]->enabled());
}

TEST_F(UiTest, DotsStandWhereTheTextIsCut) {
    canvas->scaleFactor(2);
    auto text = Make<UIText>("Text", {}, {200, 40});
    text->fontSize(20);
    text->horizontalOverflow(HorizontalWrap::Overflow);
    text->ellipsis = true;
    text->text("short");
    int whole = text->BuildMesh().triangles.count();
    EXPECT_EQ(whole, 5 * 6);
    text->text("a text that is a good deal longer than its box");
    auto cut = text->BuildMesh();
    for (std::string start = "i"; start.size() < 8; start += "i") {  // on the same line whatever they replace, a space too
        text->text(start + " a b a b a b a b a b a b a b a b a b a b a b a b");
        EXPECT_NEAR(text->BuildMesh().vertices.back().position.y, cut.vertices.back().position.y, 1) << start;
    }
    auto corner = [](auto& mesh, int letter, int at) { return mesh.vertices[mesh.triangles[6 * letter + at]].position; };
    for (auto anchor : {TextAnchor::UpperLeft, TextAnchor::MiddleCenter}) {
        text->alignment(anchor);
        text->text("a text that is a good deal longer than its box");
        text->ellipsis = true;
        cut = text->BuildMesh();
        text->ellipsis = false;
        auto uncut = text->BuildMesh();
        int last = 0;  // of the letters that fit: the dots take its place
        while (corner(uncut, last + 1, 2).x < 100) ++last;
        ASSERT_EQ(cut.triangles.count(), (last + 3) * 6);
        const float place = corner(uncut, last, 0).x;
        EXPECT_NEAR(corner(cut, last, 0).x, place, 1);
        EXPECT_NEAR(corner(cut, last + 2, 2).x, place + Font::Default()->Width("...", 20), 3);
    }
    text->text("a\n<size=40>................................</size>");
    text->ellipsis = true;
    text->rectTransform()->sizeDelta({200, 200});
    cut = text->BuildMesh();
    const int letters = cut.triangles.count() / 6;
    EXPECT_NEAR(corner(cut, letters - 1, 2).y, corner(cut, letters - 4, 2).y, 1);  // on one base line, whatever their sizes
}

TEST_F(UiTest, SpacingSpreadsEachLine) {
    struct {
        TextAnchor anchor;
        const char* text;
        std::vector<float> moves;
        HorizontalWrap wrap = HorizontalWrap::Overflow;
    } cases[] = {
        {TextAnchor::UpperLeft, "abc", {0, 2, 4}},
        {TextAnchor::MiddleCenter, "ab\ncde", {-1, 1, 0, -2, 0, 2}},
        {TextAnchor::LowerRight, "ab\ncde", {-2, 0, 0, -4, -2, 0}},
        {TextAnchor::LowerRight, "<b>ab</b>\ncde", {-2, 0, 2, -4, -2, 0}},  // the markup is no letters
        {TextAnchor::LowerRight, "WWWWWW", {-8, -6, -4, -2, 0, 0}, HorizontalWrap::Wrap},
        {TextAnchor::UpperLeft, "ab\xe4", {0, 2, 4}},
        {TextAnchor::MiddleCenter, "已完成", {-3, -1, 1, 3}},               // seen as "Done"
        {TextAnchor::UpperLeft, "WWWWWW", {0, 2, 4, 6, 8, 10, 12}},         // cut to "WWWW..."
        {TextAnchor::UpperCenter, "abc\n\n\nde", {-2, 0, 2, 0, -2, 0, 2}},  // the dots are the second line
    };
    AddAssetSource(FolderSource("content"));
    auto text = Make<UIText>("Text", {}, {300, 200});
    text->fontSize(60);
    text->verticalOverflow(VerticalWrap::Overflow);
    text->ellipsis = true;
    for (auto& c : cases) {
        text->horizontalOverflow(c.wrap);
        text->alignment(c.anchor);
        text->text(c.text);
        auto before = text->BuildMesh();
        auto spacing = text->object->AddComponent<TextSpacing>();
        spacing->Spacing = 2;
        auto after = text->BuildMesh();
        for (size_t i = 0; i < c.moves.size(); ++i)
            for (int k = 0; k < 4 && c.text[i] != '\n'; ++k)
                EXPECT_NEAR(after.vertices[i * 4 + k].position.x - before.vertices[i * 4 + k].position.x, c.moves[i], 0.01) << c.text << i;
        DestroyNow(spacing);
    }
    text->object->AddComponent<Dravo::UI::Gradient>();
    text->text("x");
    auto mesh = text->BuildMesh();
    EXPECT_EQ(mesh.vertices[0].color, Color32(255, 255, 255));
    EXPECT_EQ(mesh.vertices[3].color, Color32(0, 0, 0));

    text->text("ab");
    text->object->AddComponent<Shadow>();
    mesh = text->BuildMesh();
    text->object->AddComponent<TextSpacing>()->Spacing = 2;
    for (int b : {4, 12}) EXPECT_NEAR(text->BuildMesh().vertices[b].position.x - mesh.vertices[b].position.x, 1, 0.01);
}

// ---- over time -----------------------------------------------------------------------------------------------------------------

TEST_F(UiTest, TheTypeWriterFollowsTheFilm) {
    auto film = CreateObject("Film")->AddComponent<VideoPlayer>();
    film->Stop();
    film->length = 20;
    auto o = CreateObject("Writer");
    o->SetActive(false);
    auto writer = o->AddComponent<UI::TypeWriter>();
    writer->text = Make<Text>("Text", {}, {200, 50});
    writer->text->text("añcd");
    writer->player = film;
    writer->textSpeed = 2;
    writer->playTime = 1;
    writer->fadeTime = 5;
    writer->fadeLength = 1;
    o->SetActive(true);
    Frame();
    film->Play();
    RunFor(1.9);
    EXPECT_EQ(writer->text->text(), "a");
    RunFor(0.2);
    EXPECT_EQ(writer->text->text(), "añ");
    film->Pause();
    RunFor(1);
    EXPECT_EQ(writer->text->text(), "añ");
    film->Play();  // told as a new start: the whole text again
    RunFor(2.2);
    EXPECT_EQ(writer->text->text(), "añcd");
    RunFor(1.1);
    EXPECT_NEAR(writer->text->color().a, 0.6f, 0.15f);
    RunFor(1);
    EXPECT_FALSE(writer->text->enabled());

    film->Stop();
    film->Play();
    RunFor(1.9);
    EXPECT_EQ(writer->text->text(), "a");
    o->SetActive(false);
    o->SetActive(true);  // ends the reveal in its middle
    writer->Play();
    RunFor(2.2);
    EXPECT_EQ(writer->text->text(), "añcd");

    writer->text->text("a<b>bc</b><i>d</i>");
    film->Stop();
    film->Play();
    RunFor(2.1);
    EXPECT_EQ(writer->text->text(), "a<b>b</b><i></i>");  // no tag without its end
    RunFor(1);
    EXPECT_EQ(writer->text->text(), "a<b>bc</b><i>d</i>");
}

TEST_F(UiTest, SubtitlesFadeInAndOut) {
    auto film = CreateObject("Film")->AddComponent<VideoPlayer>();
    film->length = 20;
    auto player = CreateObject("Subtitles")->AddComponent<SubtitlePlayer>();
    player->text = Make<Text>("Text", {}, {200, 50});
    player->player = film;
    auto data = New<SubtitleData>();
    data->data = {{0, 500, "zero"}, {1000, 3000, "one"}, {2900, 2950, "over"}, {3000, 4000, "two"}};
    Frame();
    film->time(0);
    player->Play(data);
    EXPECT_EQ(player->text->text(), "zero");  // begins at once
    auto at = [&](double time) {
        film->Pause();
        film->time(time);
        Frame();
        Frame();
        return player->text->text() + Format(" {:.1f}", player->text->color().a);
    };
    EXPECT_EQ(at(0.7), " 0.0");
    EXPECT_EQ(at(1.05), "one 0.5");
    EXPECT_EQ(at(2), "one 1.0");
    EXPECT_EQ(at(2.95), "one 0.5");
    EXPECT_EQ(at(3.5), "two 1.0");
    player->Stop();
    EXPECT_EQ(player->text->text(), "");
}

TEST_F(UiTest, ALongLineRunsToItsEndAndBack) {
    auto window = Make("Window", {}, {100, 30});
    auto label = Make<Text>("Text", {}, {160, 30}, window->transform);
    auto flow = label->object->AddComponent<FlowText>();
    auto left = [&] { return label->transform->localPosition().x - 80 + 50; };  // of the window's own left edge
    RunFor(0.9);
    EXPECT_NEAR(left(), 0, 5);
    RunFor(2.2);
    EXPECT_NEAR(left(), -60, 3);
    RunFor(0.4);
    EXPECT_NEAR(left(), -60, 6);
    RunFor(2.4);
    EXPECT_NEAR(left(), 0, 3);
    label->object->AddComponent<ContentSizeFitter>()->horizontal(true);
    auto middle = [&] { return label->transform->localPosition().x; };
    flow->text("a line that is far longer than the window");
    RunFor(0.1);
    EXPECT_NEAR(middle(), label->rectTransform()->rect().width / 2 - 50, 1);
    auto copy = Instantiate(label->object, window->transform)->GetComponent<FlowText>();
    copy->text("short");
    flow->text("short");  // is measured later, and stands where it would have stood without the long one
    Frame();
    EXPECT_EQ(middle(), 0);
    RunFor(2);
    EXPECT_EQ(middle(), 0);
    EXPECT_EQ(copy->transform->localPosition().x, 0);
}

TEST_F(UiTest, ListsOfSpritesKnowTheirNames) {
    auto assets = New<SpriteAssets>();
    assets->m_SpriteList = {Named("a"), Named("b"), Named("a"), {}};
    auto first = assets->m_SpriteList[0];
    assets->OnLoad();
    EXPECT_EQ(assets->GetSpriteCount(), 2);
    EXPECT_EQ(assets->GetSpriteByName("a"), first);
    EXPECT_FALSE(assets->GetSpriteByName("c"));

    auto change = Make("Change", {}, {10, 10})->object->AddComponent<SpriteChange>();
    change->spriteList = {Named("0"), Named("1"), Named("2")};
    change->offset = 1;
    change->Change(1);
    Frame();
    auto shown = [&] { return change->m_Image->sprite()->name(); };
    EXPECT_EQ(shown(), "2");
    change->Change(1);
    EXPECT_EQ(shown(), "0");
    change->Change(-1);
    EXPECT_EQ(shown(), "2");
    auto wrap = Make<Text>("T", {}, {1, 1});
    wrap->object->AddComponent<EnglishWrapText>()->SetWarpText("a b  c");
    EXPECT_EQ(wrap->text(), "a\u00a0b\u00a0\u00a0c");
}
