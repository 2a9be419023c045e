#include "engine/core/engine.h"
#include "framework/net/tcp/UDPSocketClient.h"
#include "tests/peer.h"

#include <gmock/gmock.h>
#include <random>

using namespace engine;
using namespace Dravo::Base;

// Datagrams get lost, doubled and overtaken.
TEST(ReliableLink, EverythingArrivesInOrder) {
    std::mt19937 random(3);
    std::multimap<uint32_t, std::pair<int, std::string>> air;
    uint32_t now = 0xfffffff0;                               // the clock wraps on the way
    uint32_t start = now;
    auto fly = [&](int to) {
        return [&, to](std::string_view datagram) {
            ASSERT_LE(datagram.size(), 1400u);
            for (int copies = random() % 10 < 2 ? 0 : random() % 10 ? 1 : 2; copies--;) air.emplace(now - start + 5 + random() % 60, std::pair(to, std::string(datagram)));
        };
    };
    ReliableLink ends[] = {{7, fly(1)}, {7, fly(0)}};
    List<std::string> sent, got;
    for (auto& end : ends) end.NoDelay(10, 2);
    for (int i = 0; i < 300; ++i) sent.Add(std::string(random() % 9000, char('a' + i % 26)) + std::to_string(i));
    for (auto& message : sent) ASSERT_TRUE(ends[0].Send(message));
    for (int i = 0; i < 200'000 && got.size() < sent.size(); ++i, ++now) {
        for (auto& end : ends) end.Update(now);
        while (!air.empty() && air.begin()->first <= now - start) {
            auto [to, datagram] = air.begin()->second;
            air.erase(air.begin());
            EXPECT_TRUE(ends[to].Input(datagram));
        }
        while (auto message = ends[1].Receive()) got.Add(*message);
    }
    EXPECT_EQ(got, sent);
    EXPECT_FALSE(ends[0].dead());
    EXPECT_FALSE(ends[1].Input(std::string(24, '\1')));
    EXPECT_FALSE(ends[0].Send(std::string(1 << 20, 'x')));
}

TEST(UDPSocketClient, ShakesHandsAndSaysGoodbye) {
    struct Sink : ISocketSink {
        std::vector<std::string> events;
        void OnReceive(uint32_t, const char* buffer, int offset, int size) override { events.emplace_back(buffer + offset, size_t(size)); }
        void OnConnect(uint32_t) override { events.push_back("connected"); }
        void OnClose(uint32_t) override {}
        void OnConnectError(uint32_t, SOCKET_ERROR reason) override { events.push_back(std::to_string(reason)); }
        void OnReconnect(uint32_t) override {}
        void OnFinishSendData(MessageNode) override {}
    } sink;
    LogToOutput(false);
    // Answers the first handshake with a conversation's number, echoes nothing, and leaves when told "bye".
    Peer server({"python3", "-c", R"(
import socket
s = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
s.bind(("127.0.0.1", 0))
print(s.getsockname()[1], flush=True)
while True:
    data, peer = s.recvfrom(2000)
    if data == bytes(4): s.sendto(b"\x09\0\0\0", peer)
    if len(data) > 4 and data.endswith(b"bye"): s.sendto(b"\2\2\2\2", peer)
)"});
    Time::Drive(0);                                          // the wall clock, whatever other tests left
    UDPSocketClient client;
    client.SetSink(&sink);
    client.CreateConnection("127.0.0.1", server.Number());
    auto wait = [&](size_t count) {
        for (int i = 0; i < 20'000 && sink.events.size() < count; ++i) client.Update(), std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    wait(1);
    EXPECT_THROW(client.Send(MessageNode()), Error);
    client.Send("bye", 3);
    wait(2);
    EXPECT_THAT(sink.events, testing::ElementsAre("connected", std::to_string(SOCKET_ERROR_SERVER_HANDSHAKE_DISCONNECT)));
    client.Close();
    EXPECT_TRUE(client.CanClose());
}
