// The connection to a game server, against a server in another language with a compressor of its own.
#include "engine/core/engine.h"
#include "engine/lua/lua.h"
#include "framework/net/tcp/Net.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Dravo::Base;
using namespace Dravo::Script;

namespace {

struct Message {
    int source, destination, module;
    uint32_t action, session;
    std::string body;
    bool operator==(const Message&) const = default;
};

class Connection : public testing::Test {
protected:
    static inline std::optional<Peer> server;
    static inline int answers, closes, silent;                        // what it does on which port
    Ref<Net> net;
    std::vector<Message> messages;
    std::vector<std::pair<ConnectErrorCode, SOCKET_ERROR>> results;

    static void SetUpTestSuite() {
        server.emplace(std::vector<std::string>{"python3", "tests/framework/net/game-server.py"});
        answers = server->Number(), closes = server->Number(), silent = server->Number();
    }
    static void TearDownTestSuite() { server.reset(); }
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        net = CreateObject("Net")->AddComponent<Net>();
        net->RegistMessageFunction([this](uint8_t s, uint8_t d, uint16_t m, uint32_t a, uint32_t sid, const std::string& body) {
            messages.push_back({s, d, m, a, sid, body});
        });
    }
    void TearDown() override { Stop(); }

    void Connect(int port, int type = Connect_Type_TCP) {
        net->Connect("127.0.0.1", port, type, [this](ConnectErrorCode code, SOCKET_ERROR reason) { results.emplace_back(code, reason); });
    }
    bool Wait(const std::function<bool()>& until) {
        for (auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20); !until();) {
            if (std::chrono::steady_clock::now() > end) return false;
            Frame();
            std::this_thread::sleep_for(std::chrono::microseconds(50));
        }
        return true;
    }
    bool WaitResult(ConnectErrorCode code, SOCKET_ERROR reason) {
        return Wait([&] { return !results.empty(); }) && std::exchange(results, {}) == std::vector{std::pair(code, reason)};
    }
};

std::string Body(size_t size) {
    std::string body;
    for (size_t i = 0; body.size() < size; ++i) body += i % 3 ? std::to_string(i * i) : "the same again ";
    return body.substr(0, size);
}

}

TEST_F(Connection, MessagesOfEverySizeComeBack) {
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    EXPECT_TRUE(net->isConnected());
    std::vector<Message> expected;
    for (int module : {1, 2, 3})
        for (size_t whole : {8, 9, 100, 16382, 16383, 16384, 16385, 16386, 16387, 16388, 32766, 32767, 200'000})
            for (uint32_t action : {5u, 399u, 400u, 70'000u}) {
                auto body = Body(whole - 8);
                net->SendMessage(1, 2, uint16_t(module), action, body);
                expected.push_back({2, 1, module, action, action < 400 ? 0x01020304u : 0, body});
            }
    ASSERT_TRUE(Wait([&] { return messages.size() == expected.size(); }));
    for (size_t i = 0; i < expected.size(); ++i) ASSERT_TRUE(messages[i] == expected[i]) << "message " << i;
}

TEST_F(Connection, DeliversFiftyAFrameInOrder) {
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    for (int i = 0; i < 121; ++i) net->SendMessage(0, 0, 1, 1000, std::to_string(i));
    std::vector<int> counts;
    std::this_thread::sleep_for(std::chrono::milliseconds(500));      // all are there by now
    while (messages.size() < 120) Frame(), counts.push_back(net->recvMessageCount);
    EXPECT_THAT(counts, testing::ElementsAre(50, 50, 21));
    for (size_t i = 0; i < messages.size(); ++i) EXPECT_EQ(messages[i].body, std::to_string(i));
}

TEST_F(Connection, TellsHowItEnds) {
    struct { int port, type; ConnectErrorCode code; SOCKET_ERROR reason; } cases[] = {
        {answers, Connect_Type_UDP, ConnectErrorCode::Lost, SOCKET_ERROR_NON},
        {0, Connect_Type_TCP, ConnectErrorCode::Lost, SOCKET_ERROR_NON},
        {FreePort(), Connect_Type_TCP, ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_FAIL},
    };
    for (auto& c : cases) {
        Connect(c.port, c.type);
        EXPECT_TRUE(WaitResult(c.code, c.reason)) << c.port;
        EXPECT_FALSE(net->isConnected());
    }
    net->Connect("no-such-host.invalid", 1, 1, [this](ConnectErrorCode code, SOCKET_ERROR reason) { results.emplace_back(code, reason); });
    EXPECT_TRUE(WaitResult(ConnectErrorCode::Error, SOCKET_ERROR_NON));

    struct { uint32_t action; ConnectErrorCode code; SOCKET_ERROR reason; } ends[] = {
        {9, ConnectErrorCode::Lost, SOCKET_ERROR_CONNECT_CLOSE},
        {10, ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_ERROR},    // a damaged frame
        {11, ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_ERROR},    // a message without an end
    };
    for (auto& c : ends) {
        Connect(answers);
        ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
        net->SendMessage(0, 0, 1, c.action, "");
        EXPECT_TRUE(WaitResult(c.code, c.reason)) << c.action;
        EXPECT_FALSE(net->isConnected());
    }

    // A server that is full: the end may hide the beginning, but it is always told.
    Connect(closes);
    ASSERT_TRUE(Wait([&] { return !results.empty() && results.back().first == ConnectErrorCode::Lost; }));
    EXPECT_FALSE(net->isConnected());
}

TEST_F(Connection, CallbackMayEndIt) {
    net->Connect("127.0.0.1", answers, 1, [this](ConnectErrorCode code, SOCKET_ERROR reason) {
        results.emplace_back(code, reason);
        net->Disconnect();
        Connect(answers);
    });
    ASSERT_TRUE(Wait([&] { return results.size() == 2; }));
    EXPECT_TRUE(net->isConnected());
}

TEST_F(Connection, ServesScripts) {
    LuaState lua;
    lua.globals().Set("net", net);
    lua.globals().Set("port", answers);
    lua.Run(R"(
        net:RegistMessageFunction(function(source, destination, module, action, session, body)
            if action == 600 then error("a script's mistake") end
            answer = table.concat({source, destination, module, action, session, #body, body}, " ")
        end)
        net:Connect("127.0.0.1", port, 1, function(code, reason)
            result = code .. " " .. reason
            net:SendMessage(7, 8, 2, 600, "")
            net:SendMessage(7, 8, 2, 5, "a\0b")
        end)
    )", "test");
    ASSERT_TRUE(Wait([&] { return bool(lua.globals().Get("answer")); }));
    EXPECT_EQ(lua.globals().Get("result").text(), "0 0");
    EXPECT_EQ(lua.globals().Get("answer").text(), std::string("8 7 2 5 16909060 3 a\0b", 22));
    net->RegistMessageFunction(nullptr);
    net->Disconnect();
}

// Whatever the server does and in whatever order the game asks: the state is true and nothing is left behind.
TEST_F(Connection, RandomRoundsLeaveNothingBehind) {
    int rounds = std::getenv("ROUNDS") ? std::atoi(std::getenv("ROUNDS")) : 2000;
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    net->Disconnect();
    ASSERT_TRUE(Wait([&] { return Threads() <= 4; }));                // this one and the layer's own
    int files = OpenFiles(), threads = Threads(), refused = FreePort();

    for (int round = 0; round < rounds; ++round) {
        int ports[] = {answers, closes, silent, refused};
        switch (Random::Range(0, 6)) {
        case 0: net->Disconnect(); EXPECT_FALSE(net->isConnected()); break;
        case 1: net->ReConnect("127.0.0.1", ports[Random::Range(0, 4)]); break;
        case 2: for (int i = 0; i < 5; ++i) net->SendMessage(0, 0, 1, 500, "hello"); break;
        case 3: std::this_thread::sleep_for(std::chrono::microseconds(Random::Range(0, 2000))); break;
        default: Connect(ports[Random::Range(0, 4)]);
        }
        if (Random::Range(0, 2)) Frame();
        if (round % 100 == 99) {                                      // after all that, a connection works like the first
            net->Disconnect();
            results.clear(), messages.clear();
            Connect(answers);
            ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON)) << round;
            net->SendMessage(0, 0, 1, 501, "there?");
            ASSERT_TRUE(Wait([&] { return !messages.empty(); })) << round;
            EXPECT_EQ(messages[0].body, "there?");
        }
    }
    net->Disconnect();
    EXPECT_TRUE(Wait([&] { return OpenFiles() <= files && Threads() <= threads; })) << OpenFiles() << " files, " << Threads() << " threads";
}
