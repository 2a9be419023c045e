#include "engine/net/web.h"

#include "engine/core/log.h"
#include "engine/net/socket.h"
#include "tests/name-server.h"
#include "tests/peer.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>

using namespace engine;

namespace {

WebReply Fetch(WebCall call) {
    WebRequest request(std::move(call));
    request.Wait();
    return *request;
}

std::string Text(size_t size) {
    std::string text;
    for (int i = 0; text.size() < size; ++i) text += std::to_string(i) + " ";
    return text.substr(0, size);
}

}

TEST(Web, FetchesWhatAServerHas) {
    TemporaryFolder folder;
    folder.Write("a.txt", "0123456789");
    folder.Write("long.txt", Text(300'000));
    folder.Write("blank name ü.txt", "found");
    Nginx server(folder.path, R"(
        gzip on; gzip_min_length 1; gzip_types text/plain;
        location /moved { return 302 /moved2; } location /moved2 { return 301 /a.txt; }
        location /out { return 302 file:///etc/passwd; }
        location /round { return 302 /round; })");
    struct {
        std::string path;
        WebFields headers;
        int status;
        std::string body;
    } cases[] = {
        {"a.txt", {}, 200, "0123456789"},
        {"long.txt", {}, 200, Text(300'000)},  // packed on the way
        {"blank name ü.txt", {}, 200, "found"},
        {"a.txt", {{"Range", "bytes=2-4"}}, 206, "234"},
        {"a.txt", {{"Range", "bytes=7-"}}, 206, "789"},
        {"moved", {}, 200, "0123456789"},
    };
    for (auto& c : cases) {
        auto reply = Fetch({.url = server.Address(c.path), .headers = c.headers});
        EXPECT_TRUE(reply.ok()) << c.path << reply.error;
        EXPECT_EQ(reply.status, c.status) << c.path;
        EXPECT_TRUE(reply.bytes == c.body) << c.path;
    }
    EXPECT_EQ(Fetch({.url = server.Address("long.txt")}).header("content-encoding"), "gzip");
    EXPECT_EQ(Fetch({.url = server.Address("long.txt"), .compressed = false}).length, 300'000);

    auto missing = Fetch({.url = server.Address("none.txt")});
    EXPECT_TRUE(missing.httpError() && !missing.networkError);
    EXPECT_THAT(missing.bytes, testing::HasSubstr("404"));
    EXPECT_EQ(Fetch({.url = server.Address("a.txt"), .headers = {{"Range", "bytes=50-"}}}).status, 416);
    EXPECT_TRUE(Fetch({.url = server.Address("out")}).networkError);
    EXPECT_TRUE(Fetch({.url = server.Address("round")}).networkError);
}

TEST(Web, SendsForms) {
    Answers echo("python3 tests/echo.py");
    auto sent = Fetch(PostForm(echo.Address("form"), {{"name", "a&b ü"}, {"empty", ""}})).bytes;
    EXPECT_THAT(sent, testing::StartsWith("POST /form HTTP/1.1\r\n"));
    EXPECT_THAT(sent, testing::HasSubstr("\r\nContent-Type: application/x-www-form-urlencoded\r\n"));
    EXPECT_THAT(sent, testing::EndsWith("\r\n\r\nname=a%26b%20%C3%BC&empty="));
    sent = Fetch(PostFile(echo.Address(), "log", "a\"b.txt", "the text")).bytes;
    EXPECT_THAT(sent, testing::HasSubstr("name=\"log\"; filename=\"a%22b.txt\"\r\n"));
    EXPECT_THAT(sent, testing::HasSubstr("\r\n\r\nthe text\r\n--"));
    EXPECT_TRUE(Fetch({.url = echo.Address(), .headers = {{"X", "1\r\nY: 2"}}}).networkError);
}

TEST(Web, TellsWhatWentWrong) {
    Answers cut("printf 'HTTP/1.1 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'"), silent("sleep 100");
    Answers stalls("printf 'HTTP/1.1 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'; sleep 100");
    Answers headless("printf 'HTTP/1.1 200 OK\\r\\nServer: x\\r\\n'");
    Answers half("printf 'HTTP/1.1 200 OK\\r\\nContent-Encoding: gzip\\r\\n\\r\\n'; seq 9999 | gzip | head -c 9000");
    Answers swells("printf 'HTTP/1.1 200 OK\\r\\nContent-Encoding: gzip\\r\\n\\r\\n'; head -c 3000000 /dev/zero | gzip");
    struct {
        WebCall call;
        bool timedOut;
    } cases[] = {
        {{.url = cut.Address()}, false},
        {{.url = half.Address()}, false},
        {{.url = headless.Address()}, false},
        {{.url = headless.Address(), .method = "HEAD"}, false},
        {{.url = swells.Address(), .limit = 1'000'000}, false},
        {{.url = silent.Address(), .timeout = 0.3f}, true},
        {{.url = stalls.Address(), .idle = 0.3f}, true},
        {{.url = "http://127.0.0.1:" + std::to_string(FreePort())}, false},
        {{.url = "http://no..host/"}, false},
        {{.url = "gopher://127.0.0.1/"}, false},
        {{.url = "file:///no/such/file"}, false},
        {{.url = ""}, false},
    };
    for (auto& c : cases) {
        auto reply = Fetch(c.call);
        EXPECT_TRUE(reply.networkError) << c.call.url;
        EXPECT_NE(reply.error, "") << c.call.url;
        EXPECT_EQ(reply.timedOut, c.timedOut) << c.call.url << reply.error;
    }
    EXPECT_EQ(Fetch({.url = cut.Address()}).bytes, "half");
}

TEST(Web, AsksAHostForFewThingsAtOnce) {
    TemporaryFolder folder;
    Answers server("cd " + folder.path + "; touch $$; printf 'HTTP/1.0 200 OK\\r\\n\\r\\n'; ls | wc -l; sleep 0.1; rm $$");
    std::vector<WebRequest> requests;
    for (int i = 0; i < 80; ++i) requests.emplace_back(WebCall{.url = server.Address()});
    for (auto& request : requests) {
        request.Wait();
        EXPECT_TRUE(request->ok()) << request->error;
        EXPECT_LE(std::stoi(request->bytes), 32 + 8);  // some of those that were answered still tidy up
    }
}

TEST(Web, KeepsAnFtpFolder) {
    TemporaryFolder folder;
    folder.Write("in/old", "");
    const std::string port = std::to_string(FreePort()), in = "ftp://127.0.0.1:" + port + "/in/";
    Peer server({"sh", "-c", "exec /usr/bin/python3 -m pyftpdlib -i 127.0.0.1 -w -p " + port + " -d " + folder.path + " 2>/dev/null"});
    WaitForListener(std::stoi(port));
    const struct {
        std::string method, name, body;
        bool ok;
    } steps[] = {
        {"PUT", "a b", "12345", true},    {"MKD", "sub", "", true},
        {"RENAME", "a b", "sub/c", true}, {"DELE", "old", "", true},
        {"DELE", "old", "", false},       {"MKD", "x%0D%0ADELE sub%2Fc", "", false},
        {"HEAD", "none", "", false},      {"RENAME", "sub", "x\r\nMKD y", false},
    };
    for (auto& [method, name, body, ok] : steps)
        EXPECT_EQ(Fetch({.url = in + name, .method = method, .body = body}).ok(), ok) << method << name;
    EXPECT_EQ(Fetch({.url = in + "sub/c", .method = "HEAD"}).length, 5);
    EXPECT_EQ(Fetch({.url = in + "sub/c"}).bytes, "12345");
    EXPECT_THAT(Fetch({.url = in, .method = "NLST"}).bytes, testing::MatchesRegex("sub\r?\n"));
    EXPECT_THAT(Fetch({.url = in, .method = "LIST"}).bytes, testing::MatchesRegex("d.* sub\r?\n"));
}

TEST(Web, ReadsFilesAndPackages) {
    TemporaryFolder folder;
    folder.Write("assets/50% off?#1.txt", "odd name");
    folder.Write("assets/large", Text(1'000'000));
    ASSERT_EQ(std::system(("cd " + folder.path + " && zip -qr game.apk assets").c_str()), 0);
    EXPECT_EQ(Fetch({.url = "file://" + folder.path + "/assets/50% off?#1.txt"}).bytes, "odd name");
    auto packed = Fetch({.url = "jar:file://" + folder.path + "/game.apk!/assets/large"});
    EXPECT_EQ(packed.length, 1'000'000);
    EXPECT_TRUE(packed.bytes == Text(1'000'000));
    EXPECT_TRUE(Fetch({.url = "jar:file://" + folder.path + "/game.apk!/assets/none"}).networkError);
}

TEST(WebThread, AbortIsTheEnd) {
    TemporaryFolder folder;
    folder.Write("a.txt", Text(100'000));
    Nginx server(folder.path);
    for (int i = 0; i < 300; ++i) {
        std::atomic<bool> over = false;
        auto late = [&] { EXPECT_FALSE(over); };
        WebRequest request({.url = server.Address("a.txt"),
                            .onHead = [&](auto&) { late(); },
                            .onData =
                                [&](auto) {
                                    late();
                                    return i % 7 > 0;
                                },
                            .onDone = [&](auto&) { late(); }});
        if (i % 3) std::this_thread::sleep_for(std::chrono::microseconds(i * 10));
        request.Abort();
        over = true;
        EXPECT_TRUE(request.done());
    }
}

TEST(WebThreadDeathTest, TheProgramMayEndWhileWorkersAsk) {
    auto end = [] {
        alarm(20);
        static std::atomic<bool> over = false;
        static std::vector<std::thread> workers;
        std::atexit([] {  // after the web thread has ended
            over = true;
            for (auto& worker : workers) worker.join();
        });
        for (int i = 0; i < 8; ++i)
            workers.emplace_back([] {
                while (!over) Fetch({.url = "http://127.0.0.1:1"});
            });
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
        std::exit(0);
    };
    for (int i = 0; i < 5; ++i) EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}

TEST(WebThread, ASilentNameServerHoldsUpOnlyWhoAsksIt) {
    TemporaryFolder folder;
    folder.Write("a.txt", "0123456789");
    Nginx server(folder.path);
    const SilentNameServer names;
    WebRequest given({.url = "http://given.test"}), late({.url = "http://late.test", .timeout = 0.2f});
    while (names.asked < 2) std::this_thread::yield();
    given.Abort();
    late.Wait();
    EXPECT_TRUE(late->timedOut);
    EXPECT_TRUE(Fetch({.url = server.Address("a.txt")}).ok());
    EXPECT_TRUE(names.silent());
}

TEST(Sockets, ASilentNameServerHoldsUpNoFrameForLong) {
    const SilentNameServer names;
    EXPECT_THROW(Resolve("game.test", 80), SocketError);
    EXPECT_TRUE(names.silent());
}

// A connection's second request ends it without an answer. An order that is redirected takes such a connection.
TEST(Web, PostsOnce) {
    TemporaryFolder folder;
    Answers server("cd " + folder.path + R"(; while read -r method path _; do
        case $method in GET|POST)
            echo >> $method; [ $seen ] && exit
            seen=200; [ $path = /moved ] && seen=307
            printf "HTTP/1.1 $seen \r\nLocation: /\r\nContent-Length: 0\r\n\r\n" ;; esac; done)");
    EXPECT_TRUE(Fetch({.url = server.Address()}).ok());
    EXPECT_TRUE(Fetch({.url = server.Address(), .method = "POST", .body = "an order\n"}).ok());
    EXPECT_EQ(std::filesystem::file_size(folder.path + "/POST"), 1);
    EXPECT_FALSE(Fetch({.url = server.Address("moved"), .method = "POST", .body = "an order\n"}).ok());
    EXPECT_EQ(std::filesystem::file_size(folder.path + "/POST"), 3);
}

// The first one is there, but its queue is full.
TEST(Sockets, PassOverAnAddressThatDoesNotAnswer) {
    sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof place;
    const int full = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(bind(full, reinterpret_cast<sockaddr*>(&place), size) + listen(full, 0), 0);
    getsockname(full, reinterpret_cast<sockaddr*>(&place), &size);
    std::vector<int> waiting(3);
    for (int& one : waiting) {
        one = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        connect(one, reinterpret_cast<sockaddr*>(&place), size);
    }

    Answers good("cat");
    auto addresses = Resolve("127.0.0.1", ntohs(place.sin_port));
    addresses.push_back(Resolve("127.0.0.1", ParseAddress(good.Address()).port)[0]);
    Socket socket(addresses);
    EXPECT_NO_THROW(RunSocketStep([&] { return socket.Connect(); }, 10));
    for (int one : waiting) close(one);
    close(full);
}

TEST(Certificates, StayWithARedirectedRequest) {
    TlsServers servers;
    const std::string good = servers.addresses[0].second;
    servers.folder.Write("a.txt", "found");
    Nginx plain(servers.folder.path, "location = /to { return 302 $arg_url; }");
    EXPECT_EQ(Fetch({.url = good + "to?url=" + good + "a.txt"}).bytes, "found");
    EXPECT_EQ(Fetch({.url = plain.Address("a.txt")}).bytes, "found");
    EXPECT_EQ(Fetch({.url = plain.Address("to?url=") + good + "a.txt"}).bytes, "found");
    EXPECT_TRUE(Fetch({.url = good + "to?url=" + plain.Address("a.txt")}).networkError);
    EXPECT_TRUE(Fetch({.url = plain.Address("to?url=") + good + "to?url=" + plain.Address("a.txt")}).networkError);
}

TEST(Certificates, WrongOnesAreRefused) {
    TlsServers servers;
    for (auto& [name, address] : servers.addresses) {
        bool good = name == "good";
        auto reply = Fetch({.url = address});
        EXPECT_EQ(reply.ok(), good) << name << reply.error;
        EXPECT_EQ(reply.error.find("certificate") == reply.error.npos, good) << reply.error;

        auto place = ParseAddress(address);
        TlsSocket socket(Resolve(place.host, place.port), place.host);
        std::string question = "GET / HTTP/1.0\r\n\r\n", answer(100, 0);
        size_t moved = 0;
        EXPECT_EQ(Guarded("connect", [&] { RunSocketStep([&] { return socket.Connect(); }, 60); }), good) << name;
        EXPECT_EQ(Guarded("send", [&] { RunSocketStep([&] { return socket.Send(question.data(), question.size(), moved); }, 60); }), good)
            << name;
        if (!good) continue;
        RunSocketStep([&] { return socket.Receive(answer.data(), answer.size(), moved); }, 60);
        EXPECT_THAT(answer, testing::StartsWith("HTTP/1.1 200"));
    }
}
