#include "engine/device/haptics.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"
#include "minigames/host/components/Music.h"
#include "minigames/host/components/PhysicsListeners.h"
#include "minigames/host/components/ScrollRectItem.h"
#include "minigames/host/components/SmallHelpers.h"
#include "minigames/host/components/Switchers.h"
#include "tests/minigames/EngineTest.h"

using namespace tq::MiniGameBase;
using ComponentsTest = EngineTest;

struct MusicTest : EngineTest {
    Ref<AudioSource> main;

    void SetUp() override {
        EngineTest::SetUp();
        auto o = CreateObject("main music");
        o->AddComponent<AudioListener>();
        Dravo::Script::MusicController::AS = main = o->AddComponent<AudioSource>();
        CreateObject("sound")->AddComponent<Dravo::Script::SoundEngine>()->mixer = AudioMixer::Standard();
    }
    ~MusicTest() override { Dravo::Script::MusicController::AS = nullptr; }
};

TEST_F(MusicTest, ALevelHasItsOwnSound) {
    auto level = Instantiate(ParseTemplate(R"({"name": "Music", "tq.MiniGameBase.MusicController": {
        "BGM": [{"Name": "calm", "audioClip": "beep:220,1"}, {"Name": "empty"}],
        "FX": [{"Name": "click", "audioClip": "beep:880,0.1"}, {"Name": "hit", "audioClip": "beep:440,0.3"}]}})",
                                           "test"));
    Frame();
    auto music = MusicController::Instance;
    ASSERT_TRUE(music);
    EXPECT_TRUE(main->mute);
    EXPECT_FALSE(main->GetComponent<AudioListener>()->enabled());
    EXPECT_TRUE(music->BGM_AS->isPlaying());  // the first one, by itself
    EXPECT_TRUE(music->BGM_AS->loop);
    EXPECT_EQ(music->BGM_AS->group->path, "Master/BGM");
    EXPECT_EQ(music->FX_AS[0]->group->path, "Master/SFX");
    music->SetBackgroundMusic("empty", true, true);
    EXPECT_TRUE(music->BGM_AS->isPlaying());
    music->PlayFX("hit");
    EXPECT_TRUE(music->FX_AS[1]->isPlaying());
    float length = 0;
    music->PlayFX("hit", {}, [&](float l) { length = l; });
    EXPECT_TRUE(Find("Sound")->GetComponent<AudioSource>()->group == music->fx_AM);
    EXPECT_NEAR(length, 0.3f, 1e-3f);
    music->PlayFX("none", {}, [&](float) { length = -1; });
    music->PlayUI("click");
    EXPECT_TRUE(music->UI_AS->isPlaying());
    EXPECT_GT(length, 0);
    EXPECT_THAT(Errors(), ElementsAre("bgm -- empty == null", "FX -- none == null"));

    Destroy(level);  // the next level starts in the frame in which this one goes
    auto next = Build(R"({"name": "Next", "tq.MiniGameBase.MusicController": {}})");
    Frame();
    EXPECT_TRUE(main->mute);
    EXPECT_TRUE(MusicController::Instance->object == next);
    DestroyNow(next);
    EXPECT_FALSE(main->mute);
    EXPECT_TRUE(main->GetComponent<AudioListener>()->enabled());
    EXPECT_FALSE(MusicController::Instance);
}

TEST_F(ComponentsTest, ScriptsPlayClipsAndVibrate) {
    auto box = Build(R"({"name": "box", "tq.MiniGameBase.AudioPlayer": {"clipList": ["beep:220,1", "beep:440,1"]}})");
    auto player = box->GetComponent<AudioPlayer>();
    Lua().globals().Set("player", player);
    int played = Haptics::Played();
    Script(R"lua(
        player:PlayByName(player.clipList[2].name)
        player:PlayByIndex(-1)
        player:PlayOneShotByName "none"
        local vibration = CS.tq.MiniGameBase.MiniVibration
        vibration.PlayPreset(vibration.PresetType.HeavyImpact)
        vibration.PlayPreset(vibration.PresetType.None)
    )lua");
    EXPECT_TRUE(player->audoiSource->isPlaying());
    EXPECT_TRUE(player->audoiSource->clip() == player->clipList[1]);
    EXPECT_THAT(Errors(), ElementsAre("索引值不正确: -1", "找不到对应名字的Audio: none"));
    EXPECT_EQ(Haptics::Played(), played + 1);
}

TEST_F(ComponentsTest, SwitchersAndTags) {
    auto o = Build(R"({"name": "o", "Image": {}, "SpriteRenderer": {}, "tq.MiniGameBase.SpriteSwitcher": {},
        "tq.MiniGameBase.MaterialSwitcher": {"renderers": ["/o/gone", "/o/wall"], "materials": ["unlit:red", "unlit:blue"]},
        "tq.MiniGameBase.DezoroRevoTag": {"mObjects": [{"Object": "/o/wall", "Tag": "tag3"}]},
        "children": [{"name": "gone", "MeshRenderer": {}}, {"name": "wall", "MeshRenderer": {}}]})");
    auto sprites = o->GetComponent<SpriteSwitcher>();
    for (auto* name : {"coin", "gem", "gem"}) {
        sprites->spriteList.Add(New<Sprite>());
        sprites->spriteList.Last()->name(name);
    }
    sprites->SwitchByName("gem");
    EXPECT_TRUE(sprites->image->sprite() == sprites->spriteList[1]);  // of two alike the first
    EXPECT_TRUE(sprites->sp->sprite == sprites->spriteList[1]);
    sprites->SwitchByName("none");
    EXPECT_FALSE(sprites->image->sprite() || sprites->sp->sprite);
    EXPECT_THAT(Errors(), ElementsAre("找不到对应名字的Sprite: none", "找不到对应名字的Sprite: none"));

    auto materials = o->GetComponent<MaterialSwitcher>();
    DestroyNow(materials->renderers[0]->object);
    materials->SwitchByIndex(1);
    materials->SwitchByIndex(2);
    EXPECT_TRUE(materials->renderers[1]->sharedMaterial() == materials->materials[1]);
    EXPECT_THAT(Errors(), ElementsAre("索引值不正确: 2"));
    EXPECT_EQ(materials->renderers[1]->object->tag, "tag3");
}

TEST_F(ComponentsTest, ObjectsByName) {
    auto o =
        Instantiate(ParseTemplate(R"({"name": "L", "UI.UGUIExtendMini.ScrollRectItem": {"names": ["a", "b"], "monos": ["/L/A", "/L/B"]},
                                          "children": [{"name": "A"}, {"name": "B"}]})",
                                  "test"));
    auto items = o->GetComponent<UI::UGUIExtendMini::ScrollRectItem>();
    EXPECT_EQ(items->Get("b")->name(), "B");
    EXPECT_EQ(items->Get(1)->name(), "A");
    EXPECT_FALSE(items->Get(0));
    EXPECT_FALSE(items->Get("c"));
}

TEST_F(ComponentsTest, ContactsReachWhoRegistered) {
    auto ground = CreateObject("ground");
    ground->AddComponent<BoxCollider>();
    auto ball = CreateObject("ball");
    ball->transform->position({0, 0.9f, 0});
    ball->AddComponent<SphereCollider>();
    ball->AddComponent<RigidBody>();
    TriggerEnterListener::Get(ground)->Register([](Ref<Collider>) { heard.push_back("trigger"); });
    CollisionEnterListener::Get(ground)->Register([](Collision c) { heard.push_back("enter " + c.object->name()); });
    int stays = 0;
    CollisionTriggerListener::Get(ball)->RegisterCollisionStay([&](Collision) { ++stays; });
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("enter ball"));
    EXPECT_GT(stays, 5);
}

TEST_F(ComponentsTest, ThePictureGoesThroughTheSmoothingMaterial) {
    Screen::SetResolution(20, 20);
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    auto smoothing = Build(R"({"name": "eye", "tq.MiniGameBase.FXAA": {},
                               "Camera": {"clearFlags": "SolidColor", "backgroundColor": "#ffff00"}})")
                         ->GetComponent<FXAA>();
    auto seen = [] {
        Frame();
        auto picture = Texture::Create(20, 20);
        picture->ReadPixels({0, 0, 20, 20});
        return picture->GetPixel(10, 10);
    };
    EXPECT_EQ(seen(), Color(1, 1, 0));
    smoothing->material = Material::Plain({0, 1, 1}, "Unlit");
    EXPECT_EQ(seen(), Color(0, 1, 0));
    EXPECT_EQ(smoothing->material->GetFloat("_Sharpness"), 4);
}
