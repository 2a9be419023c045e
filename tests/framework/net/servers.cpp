/*
 * Feeds the server list store, the connection timing, the ping statistics and the mail sender with
 * known input and checks what comes back. The store is a singleton, so its test empties it before
 * filling it. The timing and ping tests put components on engine objects and either hand in
 * results directly or let frames pass until real requests and pings finish. The mail test calls
 * the sender from Lua against a Python server, whose output lines give first its port and then the
 * mail it got.
 */
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/lua/lua.h"
#include "framework/net/servers/ConnectTest.h"
#include "framework/net/servers/IP.h"
#include "framework/net/servers/PingCheck.h"
#include "framework/net/servers/ServerInfo.h"
#include "tests/framework/services.h"
#include "tests/peer.h"

using namespace engine;
using namespace Dravo::Script;
using testing::ElementsAre;

TEST(ServerInfo, ReadsThePublishedList) {
    LogToOutput(false);
    auto store = ServerInfo::Instance();
    store->Clear();
    auto test = ReadServerList(R"({"server_list": [
        {"server_id": 1, "server_name": "一", "tcp_ip_port": ["10.0.0.1:9000", "10.0.0.1", "a:b:c", ""], "udp_ip_port": ["h:1"],
         "is_new": true, "region_id": 5},
        {"server_id": 2, "server_name": "b", "tcp_ip_port": ["x:1"], "real_ip": ["y:2"], "udp_ip_port": [],
         "is_new": false, "is_repaired": true, "region_id": 5}],
        "connect_test": [{"ip": ["skipped"]}, {"ip": ["http://1/", "http://2/"], "domain": ["http://d/"]}]})");
    // An entry without a domain yields nothing; of the next one, the first address of each list is
    // taken.
    EXPECT_EQ(test, (std::pair<std::string, std::string>("http://1/", "http://d/")));
    auto tcp = store->GetTcpServerInfo();
    ASSERT_EQ(tcp.size(), 2u);
    EXPECT_THAT(tcp[0].ipList, ElementsAre("10.0.0.1"));
    // Without a "real_ip" the real address falls back to the TCP one, hence 9000 here but "y" for
    // the second server.
    EXPECT_THAT(tcp[0].realPortList, ElementsAre(9000));
    EXPECT_THAT(tcp[1].realIpList, ElementsAre("y"));
    EXPECT_TRUE(!tcp[0].isrepaired && tcp[1].isrepaired);
    EXPECT_THAT(store->GetUdpServerInfo()[0].portList, ElementsAre(1));

    store->Clear();
    // A wrong JSON type is an error, not converted or ignored: a string as id, an object as list,
    // a string as address list.
    for (auto* wrong :
         {R"({"server_list": [{"server_id": "1"}]})", R"({"server_list": {}})", R"({"connect_test": [{"ip": "a", "domain": []}]})"})
        EXPECT_THROW(ReadServerList(wrong), Error) << wrong;
    // 4294976296 is 2^32 + 9000, so a port cut to 32 bits would pass as 9000.
    for (auto* wrong : {"host:abc", "host:4294976296"}) EXPECT_THROW(store->AddUdpIpPort({wrong}, 1, "", false, false, 1), Error) << wrong;
    ReadServerList("{}");
    EXPECT_FALSE(store->IsValid());
    // The pattern may stand anywhere in the text and its numbers have no upper limit, so 333
    // passes, but three groups are too few.
    EXPECT_TRUE(Dravo::Base::IP::IsIPAdress("tcp 1.22.333.4!") && !Dravo::Base::IP::IsIPAdress("1.2.3"));
    // A name that can't be resolved comes back unchanged.
    EXPECT_EQ(Dravo::Base::IP::GetIPV6Adress("no..host"), "no..host");
}

// Stopping the engine empties the store, so servers of one run don't reach the next.
TEST(ServerInfo, IsOfOneRun) {
    LogToOutput(false);
    engine::Start({.headless = true});
    ServerInfo::Instance()->AddTcpIpPort({"h:1"}, {}, 1, "", false, false, 1);
    engine::Stop();
    EXPECT_FALSE(ServerInfo::Instance()->IsValid());
}

using Measuring = ServiceTest;
using MeasuringThreads = ServiceTest;
using Mails = ServiceTest;

TEST_F(MeasuringThreads, ConnectTestTakesTheMiddle) {
    Preferences::SetInt("ConnectTest_validNum", 9);  // more than there can be
    auto test = CreateObject("ConnectTest")->AddComponent<ConnectTest>();
    // A time of 0 is a failure but sorts as 0. Sorted, these are 0, 40, 50, 60, 70, and the middle
    // three average 50.
    double times[] = {70, 0, 50, 40, 60};
    for (int i = 0; i < 5; ++i) test->HttpRequestCallBack(ConnectTest::DIRECTLY, i, times[i]);
    EXPECT_EQ(test->GetDirectlyAverageConnectTime(), 50);
    // Now the order is 0, 0, 40, 60, 70. One failure falls into the middle three and counts as
    // 10000 there.
    times[2] = 0;
    for (int i = 0; i < 5; ++i) test->HttpRequestCallBack(ConnectTest::DIRECTLY, i, times[i]);
    // Asked twice, because working out the average mustn't change the stored times.
    for (int i = 0; i < 2; ++i) EXPECT_DOUBLE_EQ(test->GetDirectlyAverageConnectTime(), (10'000 + 40 + 60) / 3.);

    TemporaryFolder folder;
    folder.Write("t", "");
    Nginx server(folder.path);
    // Nothing listens at the second address, so each indirect request fails and the average is the
    // full 10000.
    test->SendRequest(server.Address("t"), "http://127.0.0.1:" + std::to_string(FreePort()) + "/");
    ASSERT_TRUE(Soon([&] { return test->GetDirectlyConnectComplete() && test->GetIndirectlyConnectComplete(); }));
    EXPECT_THAT(TakeLog(), testing::HasSubstr("info All indirectly complete , average cost : 10000\n"));
    EXPECT_THAT(test->GetDirectlyConnectTime(), testing::Each(testing::Gt(0)));
    EXPECT_EQ(test->GetIndirectlyAverageConnectTime(), 10'000);
    EXPECT_EQ(test->GetValidDirectlyConnectTime().size(), 3u);

    test->SendRequest("", "");  // too soon: it isn't wanted any more
    Frame();
    EXPECT_FALSE(test);
}

TEST_F(Measuring, FailedPingsCountForNothing) {
    auto check = CreateObject("ping")->AddComponent<PingCheck>();
    check->Active("no address");
    RunFor(3.5);
    EXPECT_EQ(check->GetPingData().count, 1);  // the first second counts with a delay of 0
    // A failed ping sets the delay to -1 but leaves the count alone, so the count stays 1 after
    // three seconds.
    EXPECT_EQ(check->delayTime, -1);
    check->Dispose();
    RunFor(3.5);
    EXPECT_EQ(check->GetPingData().ip, "");
    EXPECT_EQ(check->GetPingData().count, 0);
}

TEST_F(Measuring, PingsAreAveraged) {
    if (Ping probe("127.0.0.1"); probe.done() && probe.time() < 0) GTEST_SKIP() << "this system doesn't let us ping";
    auto check = CreateObject("ping")->AddComponent<PingCheck>();
    check->Active("127.0.0.1");
    List<float> times;  // after the first second's 0
    ASSERT_TRUE(Wait([&] {
        // The count runs one ahead of the list because of the first second, so a delay is added
        // once for each new count: the first when the count reaches 2.
        if (check->countNum > times.count() + 1) times.Add(check->delayTime);
        return times.count() == 4;
    }));
    auto data = check->GetPingData();
    EXPECT_EQ(data.count, 5);
    EXPECT_GT(times.Last(), 0);
    EXPECT_EQ(data.maxPing, std::ranges::max(times));
    EXPECT_EQ(data.minPing, std::ranges::min(times));
    // The initial 0 is in the divisor, five for four pings, yet the minimum above leaves it out.
    EXPECT_FLOAT_EQ(data.avgPing, (times[0] + times[1] + times[2] + times[3]) / 5);
}

TEST_F(Mails, ScriptsSendTheirLogs) {
    Peer server({"/usr/bin/python3", "tests/engine/net/mail-server.py"});
    TemporaryFolder folder;
    // The file starts with a UTF-8 byte order mark, which must be gone from the text that arrives.
    folder.Write("a.log", "\xef\xbb\xbfthe log");
    LuaState lua;
    lua.globals().Set("server", "127.0.0.1:" + server.Line());
    lua.globals().Set("path", folder.path + "/a.log");
    // Having no recipients, a refused password or a missing attachment makes SendMail return false
    // rather than raise an error. The keys of the last table name the attachments.
    lua.Run(R"(
        local function send(password, to, files)
            return CS.Dravo.Script.SmtpClass.SendMail(server, "anna@example.com", "anna", password, to, "Help", "See the log.", files)
        end
        local both = {"b@example.com", "c@example.com"}
        assert(not send("secret", {}) and not send("secret", nil))
        assert(not send("wrong", both) and not send("secret", both, {gone = path .. ".gone"}))
        assert(send("secret", both, {["today.log"] = path}))
        assert(send("secret", both, nil))
    )",
            "test");
    // The next line is already the first successful mail, so the failed attempts printed none. The
    // body comes first, with an empty name.
    auto got = Json::Parse(server.Line());
    EXPECT_EQ(got["to"].size(), 2u);
    EXPECT_EQ(got["names"].Write() + got["texts"].Write(), R"(["","today.log"]["See the log.","the log"])");
}
