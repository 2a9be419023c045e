// The connection to a game server, against a server in another language with a compressor of its own.
#include "engine/lua/lua.h"
#include "framework/net/tcp/Net.h"
#include "tests/framework/services.h"
#include "tests/name-server.h"
#include "tests/peer.h"

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();
extern "C" [[gnu::weak]] void __sanitizer_purge_allocator();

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

class ConnectionThreads : public ServiceTest {
protected:
    static inline std::optional<Peer> server;
    static inline int answers, closes, silent, refuses;  // what it does on which port
    Ref<Net> net;
    std::vector<Message> messages;
    std::vector<std::pair<ConnectErrorCode, SOCKET_ERROR>> results;

    static void SetUpTestSuite() {
        server.emplace(std::vector<std::string>{"python3", "tests/framework/net/game-server.py"});
        for (int* port : {&answers, &closes, &silent, &refuses}) *port = server->Number();
    }
    static void TearDownTestSuite() { server.reset(); }
    ConnectionThreads() {
        net = CreateObject("Net")->AddComponent<Net>();
        Listen();
    }
    void Listen() {
        net->RegistMessageFunction([this](uint8_t s, uint8_t d, uint16_t m, uint32_t a, uint32_t sid, const std::string& body) {
            messages.push_back({s, d, m, a, sid, body});
        });
    }
    void Connect(int port, int type = Connect_Type_TCP) {
        net->Connect("127.0.0.1", port, type, [this](ConnectErrorCode code, SOCKET_ERROR reason) { results.emplace_back(code, reason); });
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

TEST_F(ConnectionThreads, MessagesOfEverySizeComeBack) {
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

TEST_F(ConnectionThreads, DeliversFiftyAFrameInOrder) {
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    net->RegistMessageFunction(nullptr);  // they wait for one
    for (int i = 0; i < 120; ++i) net->SendMessage(0, 0, 1, 1000, std::to_string(i));
    net->SendMessage(0, 0, 1, 9, "");
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Lost, SOCKET_ERROR_CONNECT_CLOSE));
    Listen();
    std::vector<int> counts;
    for (int i = 0; i < 4; ++i) {
        Frame();
        counts.push_back(net->recvMessageCount());
    }
    EXPECT_THAT(counts, testing::ElementsAre(50, 50, 20, 0));
    for (size_t i = 0; i < messages.size(); ++i) EXPECT_EQ(messages[i].body, std::to_string(i));
}

TEST_F(ConnectionThreads, OneThatIsRenewedLosesNothingThatCame) {
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    net->RegistMessageFunction(nullptr);
    net->SendMessage(0, 0, 1, 1000, "old");
    net->SendMessage(0, 0, 1, 9, "");
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Lost, SOCKET_ERROR_CONNECT_CLOSE));
    net->ReConnect("127.0.0.1", answers);
    EXPECT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    Listen();
    net->SendMessage(0, 0, 1, 1000, "new");
    ASSERT_TRUE(Wait([&] { return messages.size() == 2; }));
    EXPECT_EQ(messages[0].body + messages[1].body, "oldnew");
}

TEST_F(ConnectionThreads, TellsHowItEnds) {
    struct {
        int port, type;
        ConnectErrorCode code;
        SOCKET_ERROR reason;
    } cases[] = {
        {answers, Connect_Type_UDP, ConnectErrorCode::Lost, SOCKET_ERROR_NON},
        {0, Connect_Type_TCP, ConnectErrorCode::Lost, SOCKET_ERROR_NON},
        {answers + 65536, Connect_Type_TCP, ConnectErrorCode::Error, SOCKET_ERROR_NON},
        {refuses, Connect_Type_TCP, ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_FAIL},
    };
    for (auto& c : cases) {
        Connect(c.port, c.type);
        EXPECT_TRUE(WaitResult(c.code, c.reason)) << c.port;
        EXPECT_FALSE(net->isConnected());
    }
    net->Connect("no..host", 1, 1, [this](ConnectErrorCode code, SOCKET_ERROR reason) { results.emplace_back(code, reason); });
    EXPECT_TRUE(WaitResult(ConnectErrorCode::Error, SOCKET_ERROR_NON));

    // A server that is full: the end may hide the beginning, but it is always told.
    Connect(closes);
    ASSERT_TRUE(Wait([&] { return !results.empty() && results.back().first == ConnectErrorCode::Lost; }));
    EXPECT_FALSE(net->isConnected());
}

TEST_F(ConnectionThreads, ASilentNameServerHoldsUpNothing) {
    {
        const SilentNameServer names;
        net->Connect("game.test", answers, 1, [this](ConnectErrorCode code, SOCKET_ERROR reason) { results.emplace_back(code, reason); });
        EXPECT_TRUE(names.silent());
        Connect(answers);  // meanwhile there is a better address
        EXPECT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
        EXPECT_TRUE(names.silent());
    }
    RunFor(0.1);
    EXPECT_TRUE(net->isConnected() && results.empty());
}

TEST_F(ConnectionThreads, GarbageAndEndlessMessagesEndItAndKeepNoMemory) {
    if (!__sanitizer_get_current_allocated_bytes) GTEST_SKIP() << "only the sanitizers count the memory in use";
    auto allocated = [] {
        if (__sanitizer_purge_allocator) __sanitizer_purge_allocator();  // or it counts what was freed lately
        return __sanitizer_get_current_allocated_bytes();
    };
    for (uint32_t action : {10, 11}) {
        Connect(answers);
        ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
        const size_t before = allocated();
        net->SendMessage(0, 0, 1, 1000, std::string(4 << 20, ' '));
        ASSERT_TRUE(Wait([&] { return messages.size() == 1; }));
        messages = {};
        net->SendMessage(0, 0, 1, action, "");
        EXPECT_TRUE(WaitResult(ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_ERROR)) << action;
        EXPECT_FALSE(net->isConnected());
        EXPECT_THAT(TakeLog(), testing::HasSubstr(" :ThreadReceive error:"));
        EXPECT_TRUE(Soon([&] { return allocated() < before + (1 << 20); })) << before << " bytes became " << allocated();
    }
    EXPECT_TRUE(messages.empty());
}

TEST_F(ConnectionThreads, AFloodWaitsAtTheServer) {
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    net->RegistMessageFunction(nullptr);
    net->SendMessage(0, 0, 1, 12, "");
    std::this_thread::sleep_for(std::chrono::seconds(1));
    Frame();
    EXPECT_TRUE(results.empty());  // its end hasn't been read: what comes before would fill the memory
    int count = 0;
    net->RegistMessageFunction([&](auto&&...) { ++count; });
    EXPECT_TRUE(WaitResult(ConnectErrorCode::Lost, SOCKET_ERROR_CONNECT_CLOSE));
    EXPECT_TRUE(Wait([&] { return count == 10'000; }));
}

TEST_F(ConnectionThreads, OneThatWasNeverActiveEndsWithItsObject) {
    for (int i = 0; i < 20; ++i) {
        auto hidden = CreateObject("Hidden");
        hidden->SetActive(false);
        net = hidden->AddComponent<Net>();
        Connect(answers);
        EXPECT_TRUE(Wait([&] { return net->isConnected(); }));
        for (int k = 0; k < 50; ++k) net->SendMessage(1, 2, 3, 4, Body(5000));
        net = {};
        DestroyNow(std::exchange(hidden, {}));
        Frame();
    }
}

TEST_F(ConnectionThreads, CallbackMayEndIt) {
    net->Connect("127.0.0.1", answers, 1, [this](ConnectErrorCode code, SOCKET_ERROR reason) {
        results.emplace_back(code, reason);
        net->Disconnect();
        Connect(answers);
    });
    ASSERT_TRUE(Wait([&] { return results.size() == 2; }));
    EXPECT_TRUE(net->isConnected());
}

TEST_F(ConnectionThreads, ServesScripts) {
    LuaState lua;
    lua.globals().Set("net", net);
    lua.globals().Set("port", answers);
    lua.Run(R"(
        net:RegistMessageFunction(function(source, destination, module, action, session, body)
            if action == 600 then error("a script's mistake") end
            answer = table.concat({source, destination, module, action, session, #body, body}, " ")
        end)
        native.replace(CS.Dravo.Script.Net, "executePacket", function(self, message)
            self:HandleMessage(message.m_srcEndPoint, message.m_dstEndPoint, 0, 0, 0, message.bytes)
            first = answer
            answer = nil
            native.replace(CS.Dravo.Script.Net, "executePacket", nil)
        end)
        net:Connect("127.0.0.1", port, 1, function(code, reason)
            net:SendMessage(3, 4, 2, 500, "patched")
            result = code .. " " .. reason
            net:SendMessage(7, 8, 2, 600, "")
            net:SendMessage(7, 8, 2, 5, "a\0b")
        end)
    )",
            "test");
    ASSERT_TRUE(Wait([&] { return bool(lua.globals().Get("answer")); }));
    EXPECT_EQ(lua.globals().Get("result").text(), "0 0");
    EXPECT_EQ(lua.globals().Get("first").text(), "4 3 0 0 0 7 patched");
    EXPECT_EQ(lua.globals().Get("answer").text(), std::string("8 7 2 5 16909060 3 a\0b", 22));
    net->RegistMessageFunction(nullptr);
    net->Disconnect();
}

// Whatever the server does and in whatever order the game asks: the state is true and nothing is left behind.
TEST_F(ConnectionThreads, RandomRoundsLeaveNothingBehind) {
    Connect(silent);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    const int files = OpenFiles() - 1, threads = Threads() - 2;  // without this connection's
    net->Disconnect();

    int target = 0;  // of the latest attempt; 0: there is none
    auto check = [&] {
        for (auto [code, reason] : std::exchange(results, {})) {
            if (target == refuses) {
                EXPECT_EQ(std::pair(code, reason), std::pair(ConnectErrorCode::Error, SOCKET_ERROR_CONNECT_FAIL));
            }
            if (target == answers || target == silent) {
                EXPECT_EQ(code, ConnectErrorCode::Success);
            }
            EXPECT_NE(target, 0);
        }
    };
    for (int round = 0; round < 5000 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const int port = std::array{answers, closes, silent, refuses}[size_t(Random::Range(0, 4))];
        switch (Random::Range(0, 8)) {
        case 0:
        case 1:
            net->Disconnect();
            target = 0;
            break;
        case 2:
            net->ReConnect("127.0.0.1", port);
            if (target) target = port;
            break;
        case 3:
            for (int i = 0; i < 5; ++i) net->SendMessage(0, 0, 1, 500, "hello");
            break;
        case 4: std::this_thread::sleep_for(std::chrono::microseconds(Random::Range(0, 2000))); break;
        case 5:  // in the end the state is the server's
            ASSERT_TRUE(Wait([&] { return net->isConnected() == (target == answers || target == silent); }));
            break;
        default:
            TakeLog();
            Connect(port);  // ignored while it is connected
            if (TakeLog().find("Connect Socket") != std::string::npos) target = port;
        }
        if (Random::Range(0, 2)) Frame();
        check();
        if (!target) {
            EXPECT_FALSE(net->isConnected());
        }
    }

    // After all that, a connection works like the first.
    net->Disconnect();
    messages.clear();
    Connect(answers);
    ASSERT_TRUE(WaitResult(ConnectErrorCode::Success, SOCKET_ERROR_NON));
    net->SendMessage(0, 0, 1, 501, "there?");
    ASSERT_TRUE(Wait([&] { return !messages.empty(); }));
    EXPECT_EQ(messages[0].body, "there?");
    net->Disconnect();
    EXPECT_TRUE(Wait([&] { return OpenFiles() <= files && Threads() <= threads; })) << OpenFiles() << " files, " << Threads() << " threads";
}
