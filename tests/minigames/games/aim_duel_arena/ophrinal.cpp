// Whole levels are in tests/touches/.
#include "engine/ui/input.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/BattleData.h"
#include "minigames/games/aim_duel_arena/ophrinal/CameraFollow.h"
#include "minigames/games/aim_duel_arena/ophrinal/EnemyCtrl.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"
#include "tests/minigames/games/GameTest.h"

using namespace Ophrinal;

class OphrinalTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<PlayerCtrl> player;

    // Until the finger has touched the joystick, with the guards standing.
    void Play(int level, tq::HostManners manners = {}) {
        host.emplace("Ophrinal", level, std::move(manners));
        host->Touches("3 tap 0.5 0.25");
        host->RunFor(3.3);
        player = FindComponent<PlayerCtrl>();
    }
    template<class T> Ref<T> Only() { return FindComponent<T>(); }
    void TearDown() override {
        host.reset();
        player = nullptr;
        GameTest::TearDown();
    }
};

TEST_F(OphrinalTest, TheRecordComesBackEqualFromItsText) {
    BattleData data;
    data.HpLV(3);
    data.SpeedLV(5);
    data._diamond = -7;
    data._dataVersion = data.GetDataVersion();
    EXPECT_EQ(data.ToText(), "{#_dataVersion#:20220119,#_HpLV#:3,#_SpeedLV#:5,#_diamond#:-7}");
    BattleData read;
    ASSERT_TRUE(read.FromText(data.ToText()));
    EXPECT_EQ(read.ToText(), data.ToText());

    BattleData part;
    ASSERT_TRUE(part.FromText("{#_diamond#:5,#_dataVersion#:20220119}"));
    EXPECT_THAT((List<int>{part.HpLV(), part.SpeedLV(), part.diamond()}), ElementsAre(100, 0, 5));
    for (auto* damaged :
         {"", "{#_dataVersion#:20210716,#_diamond#:5}", "{#_dataVersion#:20220119,#_diamond#:", "{#_dataVersion#:99999999999}"})
        EXPECT_FALSE(BattleData().FromText(damaged)) << damaged;
    EXPECT_FALSE(BattleData().FromText("{#_dataVersion#:" + std::string(100'000, '9')));  // the matcher recurses for each digit
}

TEST_F(OphrinalTest, ALevelHandsBackWhatWasStoredWithTheCoinsWonInIt) {
    const std::string stored = "{#_dataVersion#:20220119,#_HpLV#:2,#_SpeedLV#:3,#_diamond#:60}";
    Play(1, {.store = {{"25", stored}}});
    EXPECT_EQ(player->MaxHp, 120);
    EXPECT_NEAR(player->MaxSpeed, 5.6f, 1e-5f);
    host->entry->Fail();
    EXPECT_EQ(host->store->at("25"), stored);
    host->entry->Reset();
    host->entry->Fail();  // while it loads or begins
    EXPECT_EQ(host->store->at("25"), stored);
    host->entry->Reset();
    host->RunFor(1);
    EventManager::Instance().Broadcast(EventDefine::AddCoin, 5);
    host->RunFor(0.1);
    host->entry->Fail();
    EXPECT_THAT(host->store->at("25"), testing::HasSubstr("#_diamond#:65"));
    EXPECT_THAT(host->results, testing::Each(std::string("Finish [false, 0]")));
}

TEST_F(OphrinalTest, TheJoystickIsSeenByAFingerThatWasThereFirst) {
    host.emplace("Ophrinal", 1);
    host->RunFor(0.1);
    Level()->onStartMove();
    auto stick = Only<VirtualInputMoveDirection>();
    PointerEvent press;
    stick->OnPointerDown(press);  // before its Start
    host->RunFor(0.1);
    EXPECT_EQ(stick->touchBg->alpha(), 1);
}

TEST_F(OphrinalTest, AShieldStopsStrikesFromTheFrontAndAResetBringsEverybodyBack) {
    Play(3);
    auto guard = Only<EnemyWithShield>();
    const Vector3 place = guard->ReSet_Pos, ahead = guard->transform->forward();
    guard->BeAtk(100, guard->transform->position() + ahead);
    EXPECT_FALSE(guard->isDead);
    guard->BeAtk(guard->mHp, guard->transform->position() - ahead);
    EXPECT_FALSE(guard->isDead);  // 0 is alive
    EXPECT_EQ(guard->mState, EnemyState::BeAtk);
    guard->BeAtk(1, guard->transform->position() - guard->transform->forward());
    EXPECT_TRUE(guard->isDead);
    player->BeAtk(player->mHp, guard->transform->position());
    EXPECT_TRUE(player->isDead);
    host->RunFor(1);
    Level()->ReSet();
    EXPECT_FALSE(guard->isDead || player->isDead);
    EXPECT_EQ(player->mHp, player->MaxHp);
    EXPECT_LT(Vector3::Distance(guard->transform->position(), place), 0.01f);
    host->RunFor(3);
    EXPECT_THAT(host->results, IsEmpty());  // the loss was called off
}

TEST_F(OphrinalTest, TheExitOpensForWhoFellsTheLastGuardBeforeItAndALossCallsAllOff) {
    Play(1);
    player->transform->position({0, 0, 24.3f});
    host->RunFor(0.1);
    EXPECT_FALSE(player->isGameOverAning);
    EventManager::Instance().Broadcast(EventDefine::EenemyWarn_Start);
    for (auto& guard : FindAllComponents<EnemyCtrl>()) guard->BeAtk(100, player->transform->position());
    host->RunFor(0.1);
    EXPECT_TRUE(player->isGameOverAning);
    EXPECT_TRUE(AudioManager::audioPlay()->AS_Warn->isPlaying());
    player->BeAtk(player->mHp, {});
    host->entry->Fail();
    EXPECT_FALSE(AudioManager::audioPlay()->AS_Warn->isPlaying());
    host->RunFor(6);
    EXPECT_THAT(host->results, ElementsAre("Finish [false, 0]"));
}

TEST_F(OphrinalTest, WhoLeavesFromTheLiftHasTheCoinsThatStillFly) {
    Play(1);
    player->transform->position({0, 0, 24.3f});
    host->RunFor(0.1);
    for (auto& guard : FindAllComponents<EnemyCtrl>()) guard->BeAtk(100, player->transform->position());
    host->RunFor(0.1);
    host->entry->Back();
    EXPECT_THAT(host->results, ElementsAre("Finish [true, 100]"));
    EXPECT_THAT(host->store->at("25"), testing::HasSubstr("#_diamond#:115"));
}

// Each of them, for a player who stands there.
TEST_F(OphrinalTest, LasersLiveFloorsAndBulletsHurtAndASpotRaisesTheAlarm) {
    auto lost = [&](Vector3 place, double seconds) {
        const float before = player->mHp = 1000;
        player->transform->position(place);
        host->RunFor(seconds);
        return before - player->mHp;
    };
    auto playUnseen = [&](int level) {
        Play(level);
        for (auto& guard : FindAllComponents<EnemyCtrl>()) guard->mCneOfSight->MaxDistance = 0.1f;
    };
    playUnseen(3);
    EXPECT_EQ(lost({0, 0, 9}, 0.6), 80);
    auto sniper = Only<EnemySniper>();
    player->transform->position(sniper->transform->position() + Vector3::back * 3);
    host->RunFor(0.1);
    player->mHp = 1000;
    sniper->mAtkObj = player->object;
    sniper->atk();
    host->RunFor(0.5);
    EXPECT_EQ(player->mHp, 1000 - sniper->mAtk);

    playUnseen(2);
    EXPECT_EQ(lost({0, 0, 9}, 3.5), 30 * 4);  // of which the first second only warns
    const int coins = DataPool::Get<BattleData>()->diamond();
    EXPECT_EQ(lost({5, 0, 23}, 0.5), 0);
    EXPECT_EQ(DataPool::Get<BattleData>()->diamond(), coins + 10);
    lost({-3.2f, 0, 25.5f}, 0.1);
    EXPECT_EQ(Only<EnemyVisor>()->mState, EnemyState::Waring);
    EXPECT_TRUE(Only<AlarmLight>()->isWarning);
    lost({4, 0, 3}, 5.2);
    EXPECT_FALSE(Only<AlarmLight>()->isWarning);
}

TEST_F(OphrinalTest, TheHostReachesALevelByTextAndADeveloperStartsItAnewByKey) {
    Play(1);
    auto entry = As<OphrinalEnter>(host->entry);
    List<std::string> heard;
    PushDataToServerListener::Listener listener = [&](std::string text) { heard.Add(text); };
    entry->m_PushDataToServerListener->RegisterPushData(listener);
    entry->m_PushDataToServerListener->PushServerData("hello");
    entry->m_PushDataToServerListener->UnRegisterPushData(listener);
    entry->m_PushDataToServerListener->PushServerData("again");
    EXPECT_THAT(heard, ElementsAre("hello"));

    const auto before = Level();
    before->isDebug = true;
    host->RunFor(0.1);
    Input::FeedKey(engine::Key::R, true);
    host->RunFor(0.1);
    EXPECT_FALSE(before);
    EXPECT_TRUE(Level());
}

TEST_F(OphrinalTest, TheCameraFliesToTheFarPointAndBackAndTheJoystickCanBeTakenAway) {
    Play(1);
    auto camera = Only<CameraFollow>();
    const Vector3 near = camera->transform->position();
    camera->startAni();
    host->RunFor(4);
    EXPECT_GT(camera->transform->position().z, near.z + 20);
    host->RunFor(4);
    EXPECT_FALSE(camera->isStartAni);
    EXPECT_LT(Vector3::Distance(camera->transform->position(), near), 0.1f);
    camera->startShake();
    camera->StartFollow();
    EXPECT_FALSE(camera->isShake);
    EventManager::Instance().Broadcast(EventDefine::Battle_Back);
    EXPECT_FALSE(player->virtualInputMoveDirection->object->activeSelf());
}
