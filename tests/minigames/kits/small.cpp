#include "minigames/kits/small/Delays.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/FadingMusic.h"
#include "minigames/kits/small/FixedText.h"
#include "minigames/kits/small/FollowCamera.h"
#include "minigames/kits/small/Glommet.h"
#include "minigames/kits/small/LevelFile.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/PooledSound.h"
#include "minigames/kits/small/Scenery.h"
#include "minigames/kits/small/SmoothLine.h"
#include "minigames/kits/small/SoundByType.h"
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/StaticPool.h"
#include "tests/minigames/EngineTest.h"

namespace Small {

struct Kit {
    static constexpr const char* folder = "small";
    static constexpr bool makesSingletons = true;
    static Ref<SceneObject> Level() { return Find("level"); }
};

enum class SoundType { Btn, Win };
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
    float Volume(float) const override { return 0.5f; }
};
class Music : public kits::WithInstance<Music, kits::FadingMusic> {};
class SoundMgr : public kits::SoundMgr<SoundMgr> {};
class FixedFollowCamera : public kits::WithIns<FixedFollowCamera, kits::FollowCamera> {};
class ObjectPoolManager : public kits::GlommetMonoSingleton<ObjectPoolManager, Kit, kits::GlommetPools> {};

using LevelStatic = starter::StaticTable<starter::StaticItem>;
class StaticPool : public starter::StaticPool<StaticPool> {
    void ReadTables() override { Register(std::make_shared<LevelStatic>(",,id\n-\n-\n-\n,,7\n")); }
};
class Reader : public Component {
public:
    void Awake() override { EngineTest::heard.push_back(Format("{} row", StaticPool::Get<LevelStatic>()->Count())); }
    void Start() override { EngineTest::heard.push_back("screen"); }
};

class Race : public kits::WorldEntry, public tq::Singleton<Race> {
public:
    Race() { suspendTells = true; }

private:
    List<std::string> Paths() const override { return {"root"}; }
};
class World : public Component, public kits::IWorld {
public:
    bool over = false;
    void InitBattle(int level) override { EngineTest::heard.push_back(Format("battle {}", level)); }
    void ResetBattle() override { over = false; }
    void OnQuit() override {
        over = true;
        Race::Instance()->Fail();
    }
    bool IsOver() const override { return over; }
};

class Arena : public kits::StagedEntry, public tq::Singleton<Arena> {
public:
    Arena() : StagedEntry(kits::cacheOf<starter::BundleLoader<Kit>>) {}
    List<std::string> InitDynamicResource() override { return {"Map"}; }
    bool EnterGame() override {
        EngineTest::heard.push_back("entered");
        return true;
    }
};

struct lvInfo : kits::lvInfo {
    int t_Int1 = 0;
};
struct LvList {
    List<lvInfo> mLvInfo;
};
class LevelEnter : public kits::LevelFile<LvList> {
public:
    void Awake() override {
        baseAssetPath = "pieces/";
        LoadLevel(Race::Instance(), "lv3.json");
    }
    void OnLoaded() override {
        for (auto& info : mLvList.mLvInfo)
            if (auto piece = Place(info)) EngineTest::heard.push_back(Format("{} {} {}", piece->name(), info.t_Int1, info.mSacle.y));
    }
};

}

DESCRIBE(Small::SoundManager, kits::SoundPlayer) {}
DESCRIBE(Small::Music, kits::FadingMusic) { ALIAS(bgm, mBGM) }
DESCRIBE(Small::SoundMgr, kits::PooledSound) {}
DESCRIBE(Small::FixedFollowCamera, kits::FollowCamera) {}
DESCRIBE(Small::ObjectPoolManager, kits::GlommetPools) {}
DESCRIBE(Small::StaticPool, starter::TableHolder) {}
DESCRIBE(Small::Reader, Component) {}
DESCRIBE(Small::Race, kits::WorldEntry) {}
DESCRIBE(Small::World, Component) {}
DESCRIBE(Small::Arena, kits::StagedEntry) {}
DESCRIBE(Small::lvInfo, kits::lvInfo) { FIELDS(t_Int1) }
DESCRIBE(Small::LvList) { FIELDS(mLvInfo) }
DESCRIBE(Small::LevelEnter, kits::LevelLoader) { STATE(mLvList) }

// With a host that answers one request when it is told to.
class SmallKitsTest : public EngineTest {
protected:
    void Open(Ref<tq::GameEntry> entry) {
        entry->Open(
            3,
            [this](std::string path, Callback<void(Ref<Object>)> reply) {
                heard.push_back(path);
                waiting.Add(reply);
            },
            [](std::string name, Value values) { heard.push_back(values ? values.text() : name); });
    }
    void Answer(const std::string& text = "{}") { waiting.Take(0)(ParseTemplate(text, "test")); }

    List<Callback<void(Ref<Object>)>> waiting;
};

TEST_F(SmallKitsTest, ASoundPlaysOnItsMakerOrOnTheManager) {
    auto own = Build(R"({"Small.SoundManager": {"clipCommonList": ["beep:440,1", "beep:880,1"]}})")->GetComponent<AudioSource>();
    auto maker = CreateObject("maker");
    auto sounds = Small::SoundManager::Ins();
    sounds->PlaySoundByType(Small::SoundType::Win, true, maker->transform);
    sounds->PlaySoundByType(Small::SoundType::Btn);
    sounds->StopSound();
    RunFor(2);
    auto source = maker->GetComponent<AudioSource>();
    EXPECT_TRUE(source->isPlaying() && source->clip() == sounds->clipCommonList[1] && source->volume == 0.5f);
    EXPECT_TRUE(own->clip() && !own->isPlaying());
}

TEST_F(SmallKitsTest, MusicFadesInOverAndOut) {
    auto source =
        Build(R"({"name": "m", "Small.Music": {"bgm": "beep:440,9", "mBGMSource": "/m"}, "AudioSource": {"playOnEnable": false}})")
            ->GetComponent<AudioSource>();
    auto music = Small::Music::Instance;
    Frames(3);
    EXPECT_NEAR(source->volume, 0.42f, 0.03f);
    Frames(3);
    EXPECT_EQ(source->volume, 0.7f);
    music->PlayBGMusic(Load<AudioClip>("beep:220,9"), 1);
    Frames(4);
    EXPECT_TRUE(source->clip() == music->mBGM && source->volume < 0.2f);
    Frames(8);
    EXPECT_TRUE(source->clip() != music->mBGM && source->volume == 1);
    music->StopBGM(0.5f, 0.5f);
    Frames(8);
    EXPECT_TRUE(source->isPlaying() && source->volume < 0.7f);
    music->StopBGM();
    Frames(8);
    EXPECT_FALSE(source->isPlaying());
}

TEST_F(SmallKitsTest, PooledSoundsKeepTheirDistanceAndReturn) {
    auto root = Build(R"({"Small.SoundMgr": {"audioClipList": ["beep:440,0.3", "beep:880,0.3"], "audioTimeList": [1]}})");
    auto sounds = Small::SoundMgr::Instance();
    auto first = sounds->PlayAudio(0, 1, false, Say("ended"));
    auto loop = sounds->PlayAudio(1, 1, true);
    EXPECT_FALSE(sounds->PlayAudio(1, 1, true));
    RunFor(0.6);
    EXPECT_FALSE(sounds->PlayAudio(0));
    EXPECT_TRUE(!first->active() && loop->active());
    RunFor(0.6);
    EXPECT_EQ(sounds->PlayAudio(0, 1, false, Say("stopped")), first);
    sounds->StopAllAudio();
    RunFor(1);
    EXPECT_EQ(sounds->m_soundEffectList.count(), 2);
    EXPECT_THAT(Heard(), ElementsAre("ended"));
}

TEST_F(SmallKitsTest, TheCameraTrailsOnItsFreeAxes) {
    auto eye = Build(R"({"at": [0, 2, -5], "Small.FixedFollowCamera": {"freazeY": true}})")->transform;
    auto runner = CreateObject("runner")->transform;
    Small::FixedFollowCamera::Ins()->SetTarget(runner);
    runner->position({4, 4, 4});
    Frame();
    EXPECT_LT(eye->position().x, 2);
    RunFor(3);
    EXPECT_LT(Vector3::Distance(eye->position(), {4, 2, -1}), 0.01f);
}

TEST_F(SmallKitsTest, DelaysEndWithTheirOwnerOrWhenTakenBack) {
    Ref<Component> owner = CreateObject("owner")->transform, other = CreateObject("other")->transform;
    auto action = Say("stopped");
    kits::LTimer::CreateTimer(owner, 0.2f, action);
    kits::LTimer::CreateTimer(owner, 0.2f, Say("timer"));
    kits::LTimer::StopTimer(owner, 0.2f, action);
    kits::DelayExtend::NewDelay(other, 0.2f, Say("gone"));
    kits::DelayExtend::NewDelay(owner, 0.2f, Say("over"), [] { return true; });
    kits::DelayExtend::Delay(owner->object, 0.2f, Say("replaced"));
    kits::DelayExtend::Delay(owner->object, 0.6f, Say("handler"));
    Destroy(other->object);
    RunFor(1);
    EXPECT_THAT(Heard(), ElementsAre("timer", "handler"));
}

TEST_F(SmallKitsTest, APoolManagerMakesItselfInTheLevel) {
    EXPECT_FALSE(Small::ObjectPoolManager::Instance());
    EXPECT_EQ(Errors().size(), 1u);
    auto level = CreateObject("level");
    auto pools = Small::ObjectPoolManager::Instance();
    EXPECT_EQ(level->transform->Find("Small.ObjectPoolManager"), pools->transform);
    pools->AddOnePool("spark", ParseTemplate("{}", "test"));
    auto spark = pools->Spawn("spark");
    pools->DeSpawn("spark", spark);
    pools->DeSpawn("spark", spark);
    EXPECT_EQ(pools->Spawn("spark"), spark);
    EXPECT_NE(pools->Spawn("spark"), spark);
    EXPECT_THROW(pools->Spawn("smoke"), Error);
}

TEST_F(SmallKitsTest, AWorldGivesOneResultAnAttemptWhateverASuspendTold) {
    auto race = Small::Race::Instance();
    auto actions = kits::NamedActions(race.get(), [&] { race->Success(); });
    Open(race);
    Answer(R"({"children": [{"Small.World": {}}]})");
    for (auto* name : {"Suspend", "Fail", "Pause", "Finish", "Reset", "Finish", "Reset", "Fail", "Unknown", "Close", "Suspend"})
        kits::RunAction(actions, name);
    EXPECT_THAT(Heard(), ElementsAre("root", "battle 3", "[true, 51]", "[false, 51]", "[true, 51]", "Close"));
}

TEST_F(SmallKitsTest, StagesStartAfreshAndTheScreenWaitsForTheGame) {
    auto arena = Small::Arena::Instance();
    Open(arena);
    Answer();
    arena->Close();
    Answer();
    Heard();
    Open(arena);
    Answer();
    Answer(R"({"Small.Reader": {}, "Small.StaticPool": {}})");
    Frames(2);
    Answer();
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("dezororevo/small/prefab/gameroot.prefab", "dezororevo/small/prefab/ui.prefab", "1 row",
                                     "dezororevo/small/map", "entered", "screen"));
    arena->Close();
    EXPECT_FALSE(Small::StaticPool::s_instance);
}

TEST_F(SmallKitsTest, ALevelFileLoadsEachPieceOnceAndPlacesItInOrder) {
    auto text = [](const char* json) {
        auto asset = New<TextAsset>();
        asset->text = json;
        return asset;
    };
    auto entry = Small::Race::Instance();
    Open(entry);
    Answer(R"({"children": [{"Small.World": {}}]})");
    auto level = Build(R"({"at": [5, 0, 0], "Small.LevelEnter": {}})")->transform;
    waiting.Take(0)(text(R"({"mLvInfo": [{"mName": "Fir", "mPosition": {"x": 1, "y": 2, "z": 3}, "t_Int1": 7}, {"mName": "Gap"},
                             {"mName": "Fir", "mSacle": {"x": 2, "y": 4, "z": 2}}]})"));
    Answer(R"({"name": "Fir"})");
    Frame();
    EXPECT_THAT(Heard(), ElementsAre("root", "battle 3", "lv3.json", "pieces/fir.prefab", "pieces/gap.prefab"));
    waiting.Take(0)(nullptr);
    Frames(2);
    EXPECT_THAT(Heard(), ElementsAre("Fir 7 1", "Fir 0 4"));
    EXPECT_THAT(Errors(), ElementsAre("no such asset: pieces/gap.prefab"));
    EXPECT_EQ(level->child(0)->position(), Vector3(6, 2, 3));
    EXPECT_EQ(kits::lvInfo("Fir", {1.239f, -0.455f, 2}, {}).mPosition, Vector3(1.23f, -0.45f, 2));

    for (auto* slip : {R"({"mLvInfo": [{"mName": "Fi)", R"({"mLvInfo": [{"mNmae": "Fir", "mPosition": 7}]})"}) {
        Build(R"({"Small.LevelEnter": {}})");
        waiting.Take(0)(text(slip));
        EXPECT_THAT(Errors(), ElementsAre(HasSubstr("lv3.json:1")));
        EXPECT_EQ(entry->State(), tq::GAME_STATE::LOADING);
    }
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre(HasSubstr("lv3.json:1: Small.lvInfo has no field mNmae")));
}

TEST_F(SmallKitsTest, ASmoothLineGoesThroughEveryPoint) {
    const List<Vector3> corner{{0, 0, 0}, {1, 0, 0}, {1, 0.25f, 0}, {1, 1.25f, 0}};
    const auto line = kits::SmoothLine(corner, 0.15f);
    ASSERT_EQ(line.count(), 6 + 1 + 6 + 1);  // the short piece stays as it is
    EXPECT_THAT((List<Vector3>{line[0], line[6], line[7], line[13]}), testing::ElementsAreArray(corner));
    for (int i = 1; i < line.count(); ++i) EXPECT_NEAR(Vector3::Distance(line[i - 1], line[i]), 0.17f, 0.1f);
    EXPECT_LT(line[5].y, -0.001f);  // it swings out before the corner
    EXPECT_EQ(kits::SmoothLine(line, 0.15f), line);
    EXPECT_THAT(kits::SmoothLine({}, 0.15f), testing::IsEmpty());
}

TEST_F(SmallKitsTest, AFlierTurnsAtItsEnds) {
    auto flier = Build(R"({"scale": 2, "kits.Move": {"moveArea": [-10, 10]}})")->transform;
    Frames(10);
    EXPECT_EQ(flier->localPosition().x, 10);
    EXPECT_EQ(flier->localScale(), Vector3(-2, 2, 2));
    Frames(20);
    EXPECT_EQ(flier->localPosition().x, -10);
    EXPECT_EQ(flier->localScale(), Vector3(2, 2, 2));
}
