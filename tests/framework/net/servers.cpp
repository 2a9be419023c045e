#include "engine/core/engine.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "framework/net/servers/ConnectTest.h"
#include "framework/net/servers/IP.h"
#include "framework/net/servers/PingCheck.h"
#include "framework/net/servers/ServerInfo.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Dravo::Script;
using testing::ElementsAre;

TEST(ServerInfo, ReadsThePublishedList) {
    LogToOutput(false);
    auto store = ServerInfo::Instance();
    store->Clear();
    auto test = ReadServerList(R"({"server_list": [
        {"server_id": 1, "server_name": "一", "tcp_ip_port": ["10.0.0.1:9000", "10.0.0.1", "a:b:c", ""], "udp_ip_port": ["h:1"], "is_new": true, "region_id": 5},
        {"server_id": 2, "server_name": "b", "tcp_ip_port": ["x:1"], "real_ip": ["y:2"], "udp_ip_port": [], "is_new": false, "is_repaired": true, "region_id": 5}],
        "connect_test": [{"ip": ["skipped"]}, {"ip": ["http://1/", "http://2/"], "domain": ["http://d/"]}]})");
    EXPECT_EQ(test, (std::pair<std::string, std::string>("http://1/", "http://d/")));
    auto tcp = store->GetTcpServerInfo();
    ASSERT_EQ(tcp.size(), 2u);
    EXPECT_THAT(tcp[0].ipList, ElementsAre("10.0.0.1"));
    EXPECT_THAT(tcp[0].realPortList, ElementsAre(9000));
    EXPECT_THAT(tcp[1].realIpList, ElementsAre("y"));
    EXPECT_TRUE(!tcp[0].isrepaired && tcp[1].isrepaired);
    EXPECT_THAT(store->GetUdpServerInfo()[0].portList, ElementsAre(1));

    store->Clear();
    EXPECT_THROW(ReadServerList(R"({"server_list": [{"server_id": 1, "server_name": "a", "tcp_ip_port": ["host:abc"], "udp_ip_port": [], "is_new": true, "region_id": 1}]})"), Error);
    EXPECT_THROW(ReadServerList(R"({"server_list": [{"server_id": "1"}]})"), Error);
    ReadServerList("{}");
    EXPECT_FALSE(store->IsValid());
    EXPECT_TRUE(Dravo::Base::IP::IsIPAdress("tcp 1.22.333.4!") && !Dravo::Base::IP::IsIPAdress("1.2.3"));
    EXPECT_EQ(Dravo::Base::IP::GetIPV6Adress("no-such-host.invalid"), "no-such-host.invalid");
}

struct Measuring : testing::Test {
    void SetUp() override { LogToOutput(false), Start({.headless = true, .frameSeconds = 1 / 60.}); }
    void TearDown() override { Stop(); }
};

TEST_F(Measuring, ConnectTestTakesTheMiddle) {
    auto test = CreateObject("ConnectTest")->AddComponent<ConnectTest>();
    double times[] = {70, 0, 50, 40, 60};
    for (int i = 0; i < 5; ++i) test->HttpRequestCallBack(ConnectTest::DIRECTLY, i, times[i]);
    EXPECT_EQ(test->GetDirectlyAverageConnectTime(), 50);
    times[2] = 0;
    for (int i = 0; i < 5; ++i) test->HttpRequestCallBack(ConnectTest::DIRECTLY, i, times[i]);
    for (int i = 0; i < 2; ++i) EXPECT_DOUBLE_EQ(test->GetDirectlyAverageConnectTime(), (10'000 + 40 + 60) / 3.);

    TemporaryFolder folder;
    folder.Write("t", "");
    Nginx server(folder.path);
    test->SendRequest(server.Address("t"), "http://127.0.0.1:" + std::to_string(FreePort()) + "/");
    for (int i = 0; i < 20'000 && !(test->GetDirectlyConnectComplete() && test->GetIndirectlyConnectComplete()); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(test->GetDirectlyConnectComplete());
    EXPECT_THAT(test->GetDirectlyConnectTime(), testing::Each(testing::Gt(0)));
    EXPECT_EQ(test->GetIndirectlyAverageConnectTime(), 10'000);
    EXPECT_EQ(test->GetValidDirectlyConnectTime().size(), 3u);

    test->SendRequest("", "");                               // too soon: it isn't wanted any more
    Frame();
    EXPECT_FALSE(test);
}

TEST_F(Measuring, FailedPingsCountForNothing) {
    auto check = CreateObject("ping")->AddComponent<PingCheck>();
    check->Active("no address");
    RunFor(3.5);
    EXPECT_EQ(check->GetPingData().count, 1);                // the first second counts with a delay of 0
    EXPECT_EQ(check->delayTime, -1);
    check->Dispose();
    RunFor(3.5);
    EXPECT_EQ(check->GetPingData().ip, "");
    EXPECT_EQ(check->GetPingData().count, 0);
}
