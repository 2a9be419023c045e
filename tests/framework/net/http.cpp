// The framework's web requests against nginx, ncat and TLS servers.
#include "engine/core/engine.h"
#include "engine/data/bundle.h"
#include "engine/data/jobs.h"
#include "engine/lua/lua.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/net/http/CHttp.h"
#include "framework/net/http/HTTPReq.h"
#include "framework/net/http/raw/HttpRequest.h"
#include "framework/net/http/HttpUtils.h"
#include "framework/net/http/RockHttp.h"
#include "framework/net/http/WWW.h"
#include "framework/net/servers/Notice.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Dravo::Base;
using namespace Dravo::Script;
using testing::ElementsAre;

namespace {

std::string Text(size_t size) {
    std::string text;
    for (int i = 0; text.size() < size; ++i) text += std::to_string(i) + " ";
    return text.substr(0, size);
}

class Http : public testing::Test {
protected:
    TemporaryFolder folder;
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
    }
    void TearDown() override { Stop(); }

    static bool Wait(const std::function<bool()>& until, int seconds = 20) {
        for (auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds); !until();) {
            if (std::chrono::steady_clock::now() > end) return false;
            Frame();
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        return true;
    }

    struct Outcome {
        bool success = false;
        std::string text, error;
        int calls = 0;
    };
    static Outcome Fetch(int kind, const std::string& url, int timeout = -1) {
        auto outcome = std::make_shared<Outcome>();
        auto handler = std::make_shared<CCallbackResponse>();
        handler->cMethod = EMHTTP_METHOD(kind);
        handler->url = url;
        handler->callback = [outcome](std::shared_ptr<CCallbackResponse> h, bool success) {
            *outcome = {success, h->text(), h->error(), outcome->calls + 1};
        };
        CHttp::Instance().Request(kind, url, handler, timeout);
        EXPECT_TRUE(Wait([&] { return outcome->calls > 0; })) << url;
        for (int i = 0; i < 5; ++i) Frame();
        EXPECT_EQ(outcome->calls, 1) << url;
        return *outcome;
    }
};

constexpr int AllKinds[] = {EMHTTP_METHOD_WWW, EMHTTP_METHOD_HTTPWEB, EHHTTP_METHOD_ENGINEWEB, EHHTTP_METHOD_ENGINEWEB_TIMEOUT};

}

TEST_F(Http, EveryKindBringsTheWholeAnswer) {
    folder.Write("long.txt", Text(500'000));
    folder.Write("empty.txt", "");
    Nginx server(folder.path, "location /moved { return 302 /long.txt; }");
    Answers endless("printf 'HTTP/1.0 200 OK\\r\\n\\r\\n'; for i in 1 2 3 4 5; do printf $i; sleep 0.05; done");      // no length
    for (int kind : AllKinds) {
        for (std::string path : {"long.txt", "moved"}) {
            auto got = Fetch(kind, server.Address(path));
            // The client with a range gets 206, which only it takes for the whole.
            EXPECT_TRUE(got.success) << kind << path << got.error;
            EXPECT_TRUE(got.text == Text(500'000)) << kind << path << got.text.size();
        }
        EXPECT_TRUE(Fetch(kind, server.Address("empty.txt")).success) << kind;
        EXPECT_EQ(Fetch(kind, endless.Address()).text, "12345") << kind;
    }
}

TEST_F(Http, FailuresAreNoSuccess) {
    folder.Write("a.txt", "a");
    Nginx server(folder.path, "location /nothing { return 204; }");
    Answers cut("printf 'HTTP/1.0 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'");
    Answers stalls("printf 'HTTP/1.0 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'; sleep 100");
    auto refused = "http://127.0.0.1:" + std::to_string(FreePort());
    for (int kind : AllKinds) {
        for (auto& url : {server.Address("none"), cut.Address(), refused}) {
            auto got = Fetch(kind, url);
            EXPECT_FALSE(got.success) << kind << url;
            EXPECT_NE(got.error, "") << kind << url;
        }
        EXPECT_FALSE(Fetch(kind, stalls.Address(), 1).success) << kind;
    }
    EXPECT_EQ(Fetch(EMHTTP_METHOD_HTTPWEB, server.Address("nothing")).error, "0|NoContent:No Content");
    EXPECT_THAT(Fetch(EHHTTP_METHOD_ENGINEWEB, server.Address("none")).error, testing::StartsWith("404|30:404:"));
    EXPECT_EQ(Fetch(EMHTTP_METHOD_WWW, server.Address("none")).error, "6|404 Not Found");
    EXPECT_FALSE(Fetch(EMHTTP_METHOD_HTTPWEB, "not an address").success);
    EXPECT_FALSE(CHttp::Instance().Request(4, "", nullptr, 0));
    EXPECT_FALSE(CHttp::Instance().Request(0, "", nullptr, 0));
}

TEST_F(Http, FetchTakesTheFirstHostThatAnswers) {
    folder.Write("update.json", "{\"version\": 7}");
    folder.Write("list.txt", "list");
    Nginx server(folder.path);
    auto dead = "http://127.0.0.1:" + std::to_string(FreePort()) + "/";
    auto fetch = std::make_shared<RockHttp>();
    int calls = 0;
    std::string update, list;
    fetch->timeout = 5;
    fetch->callback = [&](std::shared_ptr<RockHttp> done) {
        update = done->Cache().at("update")->text();
        list = done->Cache().at("list")->text();
        if (++calls == 1) done->finish = false;              // not satisfied yet
    };
    fetch->SetUrls("update", {dead + "update.json", server.Address("none"), server.Address("update.json"), server.Address("update.json")});
    fetch->SetUrls("list", {server.Address("list.txt")});
    fetch->Start();
    ASSERT_TRUE(Wait([&] { return calls == 2; }));
    EXPECT_EQ(update, "{\"version\": 7}");
    EXPECT_EQ(list, "list");
    EXPECT_TRUE(fetch->finish);
    fetch.reset();                                           // what is still on its way finds nobody
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(calls, 2);
}

TEST_F(Http, ScriptsStartTheRoutinesThemselves) {
    folder.Write("a.txt", "text");
    Nginx server(folder.path);
    LuaState lua;
    lua.globals().Set("requests", CreateObject("requests")->AddComponent<HTTPReq>());
    lua.globals().Set("utils", HttpUtils::Instance());
    lua.globals().Set("url", server.Address("a.txt"));
    lua.globals().Set("loading", std::make_shared<AssetRequest>(AssetRequest{.done = true}));
    lua.Run(R"(
        requests:StartRoutine(requests:Req(url, function(text) record = text end))
        requests:StartRoutine(utils:InternalSend({url = url, timeout = 5}, function(_, _, _, _, status) sent = status end))
        requests:StartEngineRoutine(loading, function() loaded = true end)
    )", "test");
    EXPECT_TRUE(Wait([&] { return lua.globals().Get("record") && lua.globals().Get("sent") && lua.globals().Get("loaded"); }));
    EXPECT_EQ(lua.globals().Get("record").text() + lua.globals().Get("sent").text(), "text200");
}

TEST_F(Http, ScriptsCalls) {
    folder.Write("a.txt", "grüße");
    folder.Write("page.png", "<html>log in</html>");
    auto picture = Texture::Create(3, 2);
    picture->SavePng(folder.path + "/p.png");
    Nginx server(folder.path);
    Answers echo("printf 'HTTP/1.0 200 OK\\r\\n\\r\\n'; timeout 0.3 cat");
    auto owner = CreateObject("requests");
    auto requests = owner->AddComponent<HTTPReq>();
    auto notice = owner->AddComponent<Notice>();
    std::map<std::string, std::string> got;
    requests->RequestRecord(server.Address("a.txt"), [&](const std::string& text) { got["record"] = text; });
    requests->RequestRecord_Raw(server.Address("none"), [&](const std::string& bytes, bool failed) { got["raw"] = failed ? "failed" : bytes; });
    requests->RequestRecord_Timeout(server.Address("none"), 5, [&](auto&, const std::string& error, auto&) { got["timeout"] = error; });
    requests->RequestFriendsRecords(echo.Address("f"), {"12", "a\"b"}, [&](const std::string& text) { got["friends"] = text; });
    requests->HttpPostJson(echo.Address("j"), "{}", [&](const std::string& text, auto&, auto&) { got["json"] = text; });
    HttpUtils::Instance()->Get(server.Address("none"), 5, [&](const std::string& url, bool network, bool http, auto&, int status, auto&) {
        got["get"] = Format("{} {} {} {}", url == server.Address("none"), network, http, status);
    });
    HttpUtils::Instance()->Post(echo.Address("p"), 5, {"a", "1", "b", "&"}, [&](auto&, bool, bool, auto&, int, const std::string& text) { got["post"] = text; });
    HttpUtils::Instance()->Post(echo.Address("p"), 5, {"a", "1", "b"}, [&](auto&&...) { ADD_FAILURE() << "an odd body was sent"; });
    notice->GetJson(server.Address("a.txt"), [&](const std::string& text) { got["notice"] = text; });
    Destroy(Ref<Component>(notice));                         // the download goes on
    ASSERT_TRUE(Wait([&] { return got.size() == 8; }));
    EXPECT_EQ(got["record"], "grüße");
    EXPECT_EQ(got["notice"], "grüße");
    EXPECT_EQ(got["raw"], "failed");
    EXPECT_EQ(got["timeout"], "HTTP/1.1 404 Not Found");
    EXPECT_EQ(got["get"], "true false true 404");
    EXPECT_THAT(got["friends"], testing::EndsWith("\r\n\r\n[\"12\",\"a\\\"b\"]"));
    EXPECT_THAT(got["json"], testing::HasSubstr("Content-Type: application/json;charset=utf-8\r\n"));
    EXPECT_THAT(got["post"], testing::EndsWith("\r\n\r\na=1&b=%26"));

    List<Ref<Sprite>> sprites;
    auto keep = [&](Ref<Sprite> sprite) { sprites.Add(sprite); };
    requests->DownLoadImage(server.Address("page.png"), keep);
    requests->DownLoadImage(server.Address("p.png"), keep);
    ASSERT_TRUE(Wait([&] { return sprites.size() == 1; }));
    requests->DownLoadImage(server.Address("p.png"), keep);
    ASSERT_EQ(sprites.size(), 2u);                           // at once
    EXPECT_EQ(sprites[0], sprites[1]);
    EXPECT_EQ(sprites[0]->rect.width, 3);
    EXPECT_EQ(server.Requests("p.png"), 1);

    List<bool> sent;
    HttpUtils::ReqPostBytes(echo.Address("b"), Text(100'000), [&](bool good) { sent.Add(good); });
    HttpUtils::ReqPostBytes("http://127.0.0.1:" + std::to_string(FreePort()), "x", [&](bool good) { sent.Add(good); });
    EXPECT_THAT(sent, ElementsAre(true, false));
}

TEST_F(Http, DownloadersClientReadsRanges) {
    folder.Write("long.bin", Text(300'000));
    Nginx server(folder.path, "location /moved { return 302 /long.bin; } location /odd { add_header Location /x; try_files /long.bin =404; }");
    Answers cut("printf 'HTTP/1.1 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'"), headless("printf 'HTTP/1.1 200 OK\\r\\nConte'");
    Answers packed("printf 'HTTP/1.1 200 OK\\r\\nContent-Encoding: gzip\\r\\n\\r\\n'"), chunked("printf 'HTTP/1.1 200 OK\\r\\nTransfer-Encoding: chunked\\r\\n\\r\\n'");
    Answers silent("sleep 100");

    struct Handler : DownloadHandler {
        std::string data, error;
        std::atomic<bool> ended = false;
        void OnDataStream(Task&, const char* bytes, int length) override { data.append(bytes, size_t(length)); }
        void OnFinished(Task&) override { ended = true; }
        void OnError(Task&, int code, const std::string&) override { error = std::to_string(code), ended = true; }
    };
    struct { std::string url; int64_t from, to; std::string data; int code; } cases[] = {
        {server.Address("long.bin"), 0, -1, Text(300'000), 0},
        {server.Address("long.bin"), 100, 199, Text(300'000).substr(100, 100), 0},
        {server.Address("long.bin"), 299'990, -1, Text(300'000).substr(299'990), 0},
        {server.Address("none"), 0, -1, "", WEB_REQ_CODE::HttpError},
        {server.Address("moved"), 0, -1, "", WEB_REQ_CODE::HttpError},
        {server.Address("odd"), 0, -1, "", WEB_REQ_CODE::NotSupportRedirection},
        {packed.Address(), 0, -1, "", WEB_REQ_CODE::NotSupportGzip},
        {chunked.Address(), 0, -1, "", WEB_REQ_CODE::NotSupportChunk},
        {headless.Address(), 0, -1, "", WEB_REQ_CODE::HeadError},
        {"ftp://127.0.0.1/", 0, -1, "", WEB_REQ_CODE::SystemError},
        {cut.Address(), 0, -1, "half", WEB_REQ_CODE::Exception},
        {silent.Address(), 0, -1, "", ETIMEDOUT},
        {server.Address("long.bin"), 5, 9, Text(20).substr(5, 5), 0},    // the slot still works
    };
    HttpRequestA slot([] {}, [] { return false; });
    slot.Timeout = 1;
    for (auto& c : cases) {
        Handler handler;
        Task task;
        task.Url = c.url, task.StartPos = c.from, task.EndPos = c.to, task.Handler = &handler;
        slot.AsyncHttpDownload(task);
        for (int i = 0; !handler.ended && i < 20'000; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_TRUE(handler.data == c.data) << c.url << handler.data.size();
        EXPECT_EQ(handler.error, c.code ? std::to_string(c.code) : "") << c.url;
        while (slot.IsRunning()) std::this_thread::yield();

        if (c.code == ETIMEDOUT || c.url == cut.Address()) continue;
        HttpRequest blocking;
        std::string buffer(1000, 0), data;
        int code = blocking.HttpDownload(task, buffer.data(), int(buffer.size()));
        EXPECT_EQ(code, c.code) << c.url;
        char piece[5000];
        while (!code && data.size() < c.data.size()) data.append(piece, size_t(blocking.ReadData(piece, 0, sizeof piece)));
        EXPECT_TRUE(data == c.data) << c.url;
        blocking.Close();
    }
}

// One line for each class that opens https.
TEST_F(Http, WrongCertificatesAreRefusedEverywhere) {
    TlsServers servers;
    auto requests = CreateObject("requests")->AddComponent<HTTPReq>();
    std::map<std::string, std::function<bool(const std::string&)>> ways = {
        {"HTTPReq.RequestRecord_Raw", [&](const std::string& url) {
            int result = -1;
            requests->RequestRecord_Raw(url, [&](auto&, bool failed) { result = !failed; });
            return Wait([&] { return result >= 0; }) && result;
        }},
        {"HTTPReq.HttpPostJson", [&](const std::string& url) {
            int result = -1;
            requests->HttpPostJson(url, "{}", [&](auto&, const std::string& error, auto&) { result = error.empty() || error.starts_with("HTTP/1."); });
            return Wait([&] { return result >= 0; }) && result;
        }},
        {"HttpUtils.Get", [&](const std::string& url) {
            int result = -1;
            HttpUtils::Instance()->Get(url, 5, [&](auto&, bool failed, bool, auto&, int, auto&) { result = !failed; });
            return Wait([&] { return result >= 0; }) && result;
        }},
        {"HttpUtils.ReqPostBytes", [&](const std::string& url) {
            bool result = false;
            HttpUtils::ReqPostBytes(url, "x", [&](bool sent) { result = sent; });
            return result;
        }},
        {"HttpRequest", [&](const std::string& url) {
            HttpRequest request;
            Task task;
            task.Url = url;
            char buffer[10'000];
            int code = -1;
            Guarded("download", [&] { code = request.HttpDownload(task, buffer, sizeof buffer); });
            request.Close();
            return code == 0;
        }},
        {"HttpRequestA", [&](const std::string& url) {
            struct Handler : DownloadHandler {
                std::atomic<int> result = -1;
                void OnDataStream(Task&, const char*, int) override {}
                void OnFinished(Task&) override { result = 1; }
                void OnError(Task&, int, const std::string&) override { result = 0; }
            } handler;
            Task task;
            task.Url = url, task.Handler = &handler;
            HttpRequestA slot([] {}, [] { return false; });
            slot.AsyncHttpDownload(task);
            return Wait([&] { return handler.result >= 0; }) && handler.result;
        }},
    };
    for (int kind : AllKinds) ways["kind " + std::to_string(kind)] = [=](const std::string& url) { return Fetch(kind, url).success; };
    for (auto& [way, fetch] : ways)
        for (auto& [name, address] : servers.addresses) EXPECT_EQ(fetch(address), name == "good") << way << ", " << name;
}
