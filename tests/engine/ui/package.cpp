// Screens that come in packages: described in a text, shown on their own stage, and gone without a trace.
#include "engine/ui/package/packages.h"
#include "engine/ui/package/stage.h"
#include "screen.h"

namespace engine::package {

struct Shop : Window {
    int inits = 0;
    void OnInit() override {
        ++inits;
        content(As<Panel>(Packages::CreateObject("Shop", "Shop")));
        pivot({0.5f, 0.5f});
        CenterOnRoot();
    }
};
struct Badge : Panel {
    bool made = false;
    void ConstructFromXML() override { made = GetChild("Label") && true; }
};
struct Remote : Loader {
    void LoadExternal() override {
        if (url() == "web://sun") onExternalLoadSuccess(sun);
        else onExternalLoadFailed();
    }
    void FreeExternal(const Ref<UiTexture>& texture) override { freed += texture == sun; }
    static inline Ref<UiTexture> sun;
    static inline int freed = 0;
};

}
DESCRIBE(engine::package::Shop, engine::package::Window) {}
DESCRIBE(engine::package::Badge, engine::package::Panel) {}
DESCRIBE(engine::package::Remote, engine::package::Loader) {}

namespace engine::package {

class PackageTest : public UiTest {
protected:
    std::map<std::string, Ref<Object>> files;
    int released = 0;

    static Ref<TextAsset> Text(const std::string& text) {
        auto asset = New<TextAsset>();
        asset->text = text;
        asset->path = "test.bytes";
        return asset;
    }
    PackageTest() {
        files["common_fui.bytes"] = Text(R"({"id": "c", "name": "Common", "atlases": 1, "pictures": {"dot": [0, 2, 1, 4, 3]},
            "items": {"Badge": {"rect": [0, 0, 60, 40], "children": [{"name": "Label", "Text": {"text": "new"}, "children": [{"name": "Icon"}]}]}}})");
        auto atlas = Texture::Create(10, 10);
        atlas->SetPixel(2, 8, Color::red);  // the picture's upper left corner
        files["common_atlas0.png"] = atlas;
        files["shop_fui.bytes"] = Text(R"({"id": "s", "name": "Shop", "items": {"Shop": {"rect": [0, 0, 400, 200], "Image": {},
            "package.Controller": {"id": "State", "parts": [["@Dot", [1]], ["@Badge", [0, 1]]]},
            "package.Transition": {"id": "Drop", "clip": {"length": 0.2, "curves": {"Dot position": {"y": [[0, 50], [0.2, 0]]}}}},
            "children": [
                {"name": "Dot", "anchor": [0, 1], "rect": [10, -20, 4, 3], "package.Picture": {"url": "ui://Common/dot"}},
                {"item": "ui://Common/Badge", "anchor": [1, 0], "children": [{"name": "Star", "Image": {}}]},
                {"name": "Ad", "package.Loader": {"url": "web://sun"}},
                {"name": "Bar", "Image": {"imageType": "Filled"}, "package.ProgressBar": {"bar": "@Bar", "max": 50, "value": 20}}]}}})");
        files["bad_fui.bytes"] = Text(R"({"id": "s", "name": "Again"})");
        Remote::sun = UiTexture::Create(Texture::Create(2, 2), {0, 0, 2, 2});
        Remote::freed = 0;
    }
    bool Add(const std::string& path) {
        return Packages::AddPackage(path,
                                    [&](const std::string& name, const std::string& extension, const Class&, Packages::Release& release) {
                                        release = [&](const Ref<Object>&) { ++released; };
                                        return files[name + extension];
                                    });
    }
    static int Objects() {
        int all = 0;
        for (auto& [name, count] : LiveObjects()) all += name.find("package.") != name.npos ? count : 0;
        return all;
    }
};

TEST_F(PackageTest, AWindowIsMadeOfItsPackagesAndLeavesNothing) {
    Packages::SetItemClass("ui://Common/Badge", classOf<Badge>);
    Packages::SetLoaderClass(classOf<Remote>);
    const int before = Objects();
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(Add("common") && Add("shop"));
        auto root = Root::Instance();
        auto window = root->Create<Shop>();
        EXPECT_FALSE(window->isShowing());
        window->Show();
        window->Hide();
        window->Show();
        EXPECT_TRUE(window->isShowing());
        EXPECT_EQ(window->inits, 1);
        auto content = window->content();
        auto dot = As<Picture>(content->GetChild("Dot"));
        EXPECT_EQ(dot->position(), Vector2(10, 20));
        auto sprite = dot->GetComponent<Image>()->sprite();
        EXPECT_EQ(sprite->texture->GetPixel(int(sprite->rect.x), int(sprite->rect.y + sprite->rect.height) - 1), Color::red);
        auto badge = As<Badge>(content->GetChild("Badge"));
        ASSERT_TRUE(badge && badge->made && badge->GetChild("Star"));
        EXPECT_EQ(As<TextField>(badge->GetChild("Label"))->text(), "new");
        EXPECT_TRUE(As<Panel>(badge->GetChild("Label"))->GetChild("Icon"));
        EXPECT_EQ(As<Loader>(content->GetChild("Ad"))->texture(), Remote::sun);
        EXPECT_FLOAT_EQ(content->GetChild("Bar")->GetComponent<Image>()->fillAmount(), 0.4f);

        EXPECT_FALSE(dot->visible());
        content->GetController("State")->selectedIndex(1);
        EXPECT_TRUE(dot->visible() && badge->visible());
        content->GetTransition("Drop")->Play();
        RunFor(0.1);
        EXPECT_GT(dot->transform->localPosition().y, 10);
        root->Dispose();
        Packages::RemoveAll();
        EXPECT_EQ(Remote::freed, round + 1);
        badge = {};
        dot = {};
        content = {};
        window = {};
        root = {};
        EmptyDeadObjects();
        Frame();
        EXPECT_EQ(Objects(), before);
    }
    EXPECT_EQ(released, 6);
    EXPECT_EQ(Errors(), 0);
    ASSERT_TRUE(Add("shop"));
    EXPECT_FALSE(Add("bad"));                              // its id is taken
    EXPECT_FALSE(Packages::CreateObject("Shop", "Shop"));  // it needs the other one
    EXPECT_EQ(Errors(), 2);
}

// The upper left corner is 0 on every screen, and all of the design is seen.
TEST_F(PackageTest, PlacesCountFromTheUpperLeftCorner) {
    Screen::SetResolution(540, 1170);
    auto root = Root::Instance();
    root->SetDesignResolution(1080, 1920);
    EXPECT_NEAR(root->width(), 1080, 0.1);
    EXPECT_NEAR(root->height(), 2340, 0.1);
    auto at = root->GlobalToLocal({135, 1170});
    EXPECT_NEAR(at.x, 270, 0.5);
    EXPECT_NEAR(at.y, 2340, 0.5);

    auto button = CreateObject("Button", root->transform);
    button->AddComponent<Image>();
    auto element = Element::Of(button->transform);
    element->size({200, 100});
    element->pivot({0, 0});
    element->position({100, 300});
    EXPECT_EQ(element->position(), Vector2(100, 300));
    Frame();
    EXPECT_EQ(Root::NameUnder({60, 1170 - 160}), "Button");
    EXPECT_EQ(Root::NameUnder({60, 1170 - 140}), std::nullopt);
}

TEST_F(PackageTest, WindowsKeepTheirOrder) {
    auto root = Root::Instance();
    Ref<Window> first = root->Create<Window>(), second = root->Create<Window>(), top = root->Create<Window>();
    top->sortingOrder(5);
    top->Show();
    first->Show();
    second->Show();
    first->Show();
    EXPECT_LT(second->transform->siblingIndex(), first->transform->siblingIndex());
    EXPECT_LT(first->transform->siblingIndex(), top->transform->siblingIndex());
    root->CloseAllWindows();
    EXPECT_FALSE(first->isShowing() || second->isShowing() || top->isShowing());
}

TEST_F(PackageTest, AThingIsCopiedWithItsPanel) {
    ASSERT_TRUE(Add("common"));
    auto sign = CreateObject("Sign")->AddComponent<ScenePanel>();
    sign->packageName = "Common";
    sign->itemName = "Badge";
    sign->ui();
    auto copy = Instantiate(sign);
    EXPECT_TRUE(copy->ui()->transform == copy->transform->child(0));
}

struct Ticker : Component {
    int ticks = 0;
    void Tick() {
        Timers::Remove({this, &Ticker::Tick});
        if (++ticks < 3) Timers::Add(0.1f, 1, {this, &Ticker::Tick});
    }
};

TEST_F(PackageTest, TimersAndTweensRunAndStop) {
    auto ticker = CreateObject("Ticker")->AddComponent<Ticker>();
    Time::timeScale(0);  // timers go on
    Timers::Add(0.1f, 0, {ticker, &Ticker::Tick});
    RunFor(1);
    EXPECT_EQ(ticker->ticks, 3);
    Time::timeScale(1);

    float sum = 0;
    bool ended = false;
    auto rise = ValueTween::To(2, 10, 0.2f);
    rise.SetEase(Ease::OutQuart).OnUpdate([&](Vector4) { sum += rise.delta().x; }).OnComplete([&] { ended = true; });
    RunFor(0.1);
    EXPECT_GT(rise.value().x, 7);
    EXPECT_NEAR(rise.normalizedTime(), 0.5, 0.11);
    RunFor(0.2);
    EXPECT_TRUE(ended);
    EXPECT_FLOAT_EQ(rise.value().x, 10);
    EXPECT_NEAR(sum, 8, 1e-4);
    ValueTween::To(0, 1, 1).OnComplete([&] { sum = 0; });
    ValueTween::KillAll();
    RunFor(1.1);
    EXPECT_NE(sum, 0);
    EXPECT_FLOAT_EQ(Evaluate(4, 1, 2), 0.25f);  // quadratic, in
    EXPECT_FLOAT_EQ(Evaluate(31, 1, 2), 0.5f);
}

}
DESCRIBE(engine::package::Ticker, engine::Component) {}
