/*
 * Plays the server on a loopback socket to check how the datagram client connects, exchanges data
 * and gives up. The client reports to the fixture, which keeps each report as a string in order of
 * arrival. Tests answer the handshake first, then let engine time pass or poll while updating the
 * client, and compare the list of reports. Datagrams are written and compared as hex.
 */
#include "engine/data/codec.h"
#include "framework/net/tcp/UDPSocketClient.h"
#include "tests/framework/services.h"
#include "tests/peer.h"

using namespace engine;
using namespace Dravo::Base;
using testing::ElementsAre;

namespace {

// The test is the server, and the engine's clock the only one.
class DatagramThreads : public ServiceTest, ISocketSink {
protected:
    UDPSocketClient client;
    // Holds received data as it is, "connected", or the name of an error; the other callbacks
    // leave no trace.
    std::vector<std::string> events;

    DatagramThreads() {
        // Port 0 lets the system choose a free one, so getsockname must read it back before the
        // client can be pointed at it.
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        bind(server, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(server, reinterpret_cast<sockaddr*>(&address), &size);
        client.SetSink(this);
        client.CreateConnection("127.0.0.1", ntohs(address.sin_port));
    }
    ~DatagramThreads() override { close(server); }

    void Run(double seconds) {
        RunFor(seconds, [&] {
            client.Update();
            return false;
        });
    }
    bool Told(size_t count) {
        return Soon([&] {
            client.Update();
            return events.size() >= count;
        });
    }
    // Compares only the end, so headers in front don't matter. What it passes over is lost, so
    // expected datagrams must be asked for in order of arrival. It also notes the sender's
    // address, which Say needs: call this first.
    bool Hear(const std::string& end) {  // passes over other datagrams
        return Soon([&] {
            char bytes[2000];
            socklen_t size = sizeof peer;
            ssize_t count = recvfrom(server, bytes, sizeof bytes, MSG_DONTWAIT, reinterpret_cast<sockaddr*>(&peer), &size);
            return count > 0 && Hex({bytes, size_t(count)}).ends_with(end);
        });
    }
    void Say(const std::string& hex) {
        auto bytes = FromHex(hex);
        sendto(server, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&peer), sizeof peer);
    }
    // A failed assertion leaves only this helper, not the test that called it.
    void AnswerHandshake(const std::string& hex) {
        client.Update();
        ASSERT_TRUE(Hear("00000000"));
        Say(hex);
    }

private:
    void OnReceive(uint32_t, const char* buffer, int offset, int size) override { events.emplace_back(buffer + offset, size_t(size)); }
    void OnConnect(uint32_t) override { events.push_back("connected"); }
    void OnConnectError(uint32_t, SOCKET_ERROR reason) override { events.push_back(EnumName(reason)); }
    void OnClose(uint32_t) override {}
    void OnReconnect(uint32_t) override {}
    void OnFinishSendData(MessageNode) override {}

    const int server = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in peer{};
};

}

TEST_F(DatagramThreads, TalkUntilTheServerLeaves) {
    // The four bytes of this answer also head the data sent to the client below.
    AnswerHandshake("09000000");
    ASSERT_TRUE(Told(1));
    EXPECT_THROW(client.Send(MessageNode()), Error);
    client.Send("hi", 2);
    Run(1.1);
    // The length comes before the data, lowest byte first: 2 for "hi".
    EXPECT_TRUE(Hear("02000000" + Hex("hi")));
    EXPECT_TRUE(Hear("01010101"));
    Say("09000000"
        "51"
        "00"
        "8000"
        "00000000"
        "00000000"
        "01000000"
        "02000000" +
        Hex("ho"));
    // As a datagram of its own this ends the connection; the client sends the same bytes when it
    // gives up on a silent server.
    Say("02020202");
    ASSERT_TRUE(Told(3));
    EXPECT_THAT(events, ElementsAre("connected", "ho", "SOCKET_ERROR_SERVER_HANDSHAKE_DISCONNECT"));
    client.Close();
    EXPECT_TRUE(client.CanClose());
}

TEST_F(DatagramThreads, ASilentServerIsLeft) {
    AnswerHandshake("09000000");
    ASSERT_TRUE(Told(1));
    // The limit is ten seconds of silence: nothing at 9.9, the timeout at 10.1.
    Run(9.9);
    EXPECT_EQ(events.size(), 1u);
    Run(0.2);
    EXPECT_THAT(events, ElementsAre("connected", "SOCKET_ERROR_CLIENT_HANDSHAKE_TIMEOUT"));
    EXPECT_TRUE(Hear("02020202"));
}

TEST_F(DatagramThreads, NoConversationNoConnection) {
    AnswerHandshake("0900");  // too short to be one
    Say("00000000");
    // Four zero bytes are long enough but no valid answer, and the error comes out of the client's
    // Update.
    EXPECT_THAT([&] { Told(1); }, testing::ThrowsMessage<Error>("inlvaid connect back packet"));
    // Neither bad answer ends the attempt or extends it: it fails after five seconds, between 4.9
    // and 5.1.
    Run(4.9);
    EXPECT_TRUE(events.empty());
    Run(0.2);
    EXPECT_THAT(events, ElementsAre("SOCKET_ERROR_CONNECT_FAIL"));
}
