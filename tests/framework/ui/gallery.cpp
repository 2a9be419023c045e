#include "engine/core/asset.h"
#include "late-loader.h"

using namespace engine;

// Every page of the gallery stands random touches, without an error and with nothing left behind.
TEST_F(LateLoaderTest, TheGalleryStandsPlay) {
    auto content = FolderSource("content");
    AddAssetSource(content);
    lua->AddLoader([](const std::string& name) { return ReadFile("luascript/" + name + ".lua"); });
    Frame();
    for (Vector2 screen : {Vector2(1080, 1920), {1080, 2340}}) {
        Screen::SetResolution(int(screen.x), int(screen.y));
        auto gallery = Instantiate(Load<Template>("gallery/gallery.prefab"));
        RunFor(0.1);
        auto said = gallery->transform->Find("Said")->GetComponent<Text>();
        for (auto* page : {"Lists", "Texts", "Input", "Cards", "Buttons", "Shapes"}) {
            Vector2 tab = gallery->transform->Find(std::string("Tabs/") + page)->position();
            Tap(tab - screen / 2);
            EXPECT_TRUE(gallery->transform->Find(std::string(page) + "Page")->object->active()) << page;
            for (int i = 0; i < 60; ++i) {
                Vector2 from{Random::Range(-500.f, 500.f), Random::Range(-0.5f, 0.32f) * screen.y}, to = from + Vector2(Random::InsideUnitCircle() * 500);
                Random::Value() < 0.5f ? Tap(from) : Drag(from, to, 5);
            }
        }
        EXPECT_NE(said->text(), "Touch something");
        DestroyNow(gallery);
        Frame();
    }
    RemoveAssetSource(content);
    EXPECT_EQ(Errors(), 0);
}
