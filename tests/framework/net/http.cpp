// The framework's web requests against nginx, ncat and TLS servers.
#include "engine/data/bundle.h"
#include "engine/data/preferences.h"
#include "engine/lua/lua.h"
#include "framework/net/http/CHttp.h"
#include "framework/net/http/HTTPReq.h"
#include "framework/net/http/raw/HttpRequest.h"
#include "framework/net/http/HttpUtils.h"
#include "framework/net/http/RockHttp.h"
#include "framework/net/http/WWW.h"
#include "framework/net/servers/ConnectTest.h"
#include "framework/net/servers/Notice.h"
#include "tests/framework/services.h"
#include "tests/peer.h"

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

class Http : public ServiceTest {
protected:
    TemporaryFolder folder;
    Http() : ServiceTest(0.001) {}  // the engine's time-outs must not outrun the servers

    struct Outcome {
        bool success = false;
        std::string text, error;
        int calls = 0;
    };
    static Outcome Fetch(int kind, const std::string& url, int timeout = 60) {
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

struct Download : DownloadHandler {
    Task task;
    std::string data, description;
    int code = 0;

    explicit Download(const std::string& url) {
        task.Url = url;
        task.Handler = this;
    }
    void OnDataStream(Task&, const char* bytes, int length) override { data.append(bytes, size_t(length)); }
    void OnFinished(Task&) override {}
    void OnError(Task&, int errorcode, const std::string& errordesc) override {
        code = errorcode;
        description = errordesc;
    }
};

using HttpThreads = Http;

constexpr int AllKinds[] = {EMHTTP_METHOD_WWW, EMHTTP_METHOD_HTTPWEB, EHHTTP_METHOD_ENGINEWEB, EHHTTP_METHOD_ENGINEWEB_TIMEOUT};

}

TEST_F(HttpThreads, EveryKindBringsTheWholeAnswer) {
    folder.Write("long.txt", Text(500'000));
    folder.Write("empty.txt", "");
    Nginx server(folder.path, "location /moved { return 302 /long.txt; }");
    Answers endless("printf 'HTTP/1.0 200 OK\\r\\n\\r\\n'; for i in 1 2 3 4 5; do printf $i; sleep 0.05; done");  // no length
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

TEST_F(HttpThreads, FailuresAreNoSuccess) {
    folder.Write("a.txt", "a");
    Nginx server(folder.path, "location /nothing { return 204; }");
    Answers cut("printf 'HTTP/1.0 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'");
    Answers stalls("printf 'HTTP/1.0 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'; sleep 100");
    Answers headless("printf 'HTTP/1.1 200 OK\\r\\nServer: x\\r\\n'");
    auto refused = "http://127.0.0.1:" + std::to_string(FreePort());
    for (int kind : AllKinds) {
        for (auto& url : {server.Address("none"), cut.Address(), headless.Address(), refused}) {
            auto got = Fetch(kind, url);
            EXPECT_FALSE(got.success) << kind << url;
            EXPECT_NE(got.error, "") << kind << url;
        }
        EXPECT_FALSE(Fetch(kind, stalls.Address(), 1).success) << kind;
    }
    EXPECT_EQ(Fetch(EMHTTP_METHOD_HTTPWEB, server.Address("nothing")).error, "0|NoContent:No Content");
    EXPECT_THAT(Fetch(EHHTTP_METHOD_ENGINEWEB, server.Address("none"), -1).error, testing::StartsWith("404|30:404:"));
    EXPECT_THAT(Fetch(EMHTTP_METHOD_HTTPWEB, cut.Address()).error, testing::StartsWith("0|ReceivedData EndRead fail:"));
    EXPECT_THAT(Fetch(EHHTTP_METHOD_ENGINEWEB_TIMEOUT, stalls.Address(), 1).error,
                testing::StartsWith("6|CEngineWebRequestReadTimout:1000:"));
    EXPECT_EQ(Fetch(EMHTTP_METHOD_WWW, server.Address("none")).error, "6|404 Not Found");
    EXPECT_FALSE(Fetch(EMHTTP_METHOD_HTTPWEB, "not an address").success);
    std::filesystem::resize_file(folder.path + "/a.txt", WebCall().limit + 1);
    EXPECT_THAT(Fetch(EMHTTP_METHOD_HTTPWEB, server.Address("a.txt")).error, testing::HasSubstr("too large"));
    EXPECT_FALSE(CHttp::Instance().Request(4, "", nullptr, 0));
    EXPECT_FALSE(CHttp::Instance().Request(0, "", nullptr, 0));
}

TEST_F(Http, AStalledDownloadNamesItsStatus) {
    Answers stalls("printf 'HTTP/1.0 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'; sleep 100");
    auto handler = std::make_shared<CCallbackResponse>();
    CHttp::Instance().Request(EHHTTP_METHOD_ENGINEWEB_TIMEOUT, stalls.Address(), handler, 60);
    ASSERT_TRUE(Wait([&] { return handler->m_nowLength() == 4; }));
    EXPECT_EQ(handler->m_totalByteLength(), 100);
    Time::Drive(0.25);
    RunFor(61);
    EXPECT_EQ(handler->error(), "6|CEngineWebRequestReadTimout:60000:200:");
}

TEST_F(Http, AnAbsenceIsNoTimeOut) {
    const Answers server("until [ -e " + folder.path + "/go ]; do sleep 0.1; done; printf 'HTTP/1.0 200 OK\\r\\n\\r\\nanswer'");
    auto handler = std::make_shared<CCallbackResponse>();
    CHttp::Instance().Request(EHHTTP_METHOD_ENGINEWEB_TIMEOUT, server.Address(), handler, 1);
    Time::Drive(0);
    Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    Frame();
    Time::Drive(1e-6);
    folder.Write("go", "");
    EXPECT_TRUE(Wait([&] { return handler->text() == "answer"; })) << handler->error();
}

TEST_F(Http, WhatWaitsForItsTurnLosesNoTime) {
    const Answers server("until [ -e " + folder.path + "/go ]; do sleep 0.1; done; printf 'HTTP/1.0 200 OK\\r\\n\\r\\nanswer'");
    std::vector<engine::WebRequest> others;
    for (int i = 0; i < 32; ++i) others.emplace_back(WebCall{.url = server.Address()});
    std::vector<std::shared_ptr<CCallbackResponse>> late;
    for (int kind : {EHHTTP_METHOD_ENGINEWEB, EHHTTP_METHOD_ENGINEWEB_TIMEOUT}) {
        late.push_back(std::make_shared<CCallbackResponse>());
        CHttp::Instance().Request(kind, server.Address(), late.back(), 60);
    }
    Time::Drive(0.25);
    RunFor(61);
    Time::Drive(0.001);

    // This one stops the app meanwhile.
    const auto start = std::chrono::steady_clock::now();
    HttpUtils::Instance()->ReqPostBytes(server.Address(), "x", [](bool sent) { EXPECT_FALSE(sent); });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));

    folder.Write("go", "");
    for (auto& handler : late) EXPECT_TRUE(Wait([&] { return handler->text() == "answer" || !handler->error().empty(); }));
    for (auto& handler : late) EXPECT_EQ(handler->error(), "");
}

TEST_F(Http, WrappersGivePictures) {
    Texture::Create(3, 5)->SavePng(folder.path + "/p.png");
    WWW found("file://" + folder.path + "/p.png", 60), missing("file://" + folder.path + "/none.png", 60);
    EXPECT_EQ(found.texture()->height(), 5);
    EXPECT_FALSE(missing.texture());

    auto own = Texture::Create(1, 1);
    missing.LoadImageIntoTexture(own);
    EXPECT_THAT(TakeLog(), testing::HasSubstr("Cannot load image: download failed"));
    found.LoadImageIntoTexture(own);
    EXPECT_EQ(own->width(), 3);
}

TEST_F(Http, FetchTakesTheFirstHostThatAnswers) {
    folder.Write("update.json", "{\"version\": 7}");
    folder.Write("list.txt", "list");
    Nginx server(folder.path);
    auto dead = "http://127.0.0.1:" + std::to_string(FreePort()) + "/";
    auto fetch = std::make_shared<RockHttp>();
    int calls = 0;
    std::string update, list;
    fetch->timeout = 60;
    fetch->callback = [&](std::shared_ptr<RockHttp> done) {
        update = done->Cache().at("update")->text();
        list = done->Cache().at("list")->text();
        if (++calls == 1) done->finish = false;  // not satisfied yet
    };
    fetch->SetUrls("update", {dead + "update.json", server.Address("none"), server.Address("update.json"), server.Address("update.json")});
    fetch->SetUrls("list", {server.Address("list.txt")});
    fetch->Start();
    ASSERT_TRUE(Wait([&] { return calls == 2; }));
    EXPECT_EQ(update, "{\"version\": 7}");
    EXPECT_EQ(list, "list");
    EXPECT_TRUE(fetch->finish);
    fetch.reset();  // what is still on its way finds nobody
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(calls, 2);
}

TEST_F(Http, FetchSendsEightASecond) {
    Time::Drive(0.05);
    LuaState lua;
    lua.Run(R"(
        local Base, urls = CS.Dravo.Base, {"u1"}
        for i = 1, 10 do urls[#urls + 1] = "u" .. i end
        sent = {}
        native.replace(Base.CHttp, "Request", function(_, kind, url) sent[#sent + 1] = url .. ":" .. kind return true end)
        local fetch = Base.RockHttp.New()
        fetch:SetUrls("key", urls)
        fetch:Start()
    )",
            "test");
    for (int total : {8, 16, 20, 20}) {
        RunFor(total == 8 ? 0.5 : 1);
        EXPECT_EQ(lua.globals().Get<LuaTable>("sent").length(), total);
    }
    EXPECT_EQ(lua.Run("return table.concat(sent, ' ', 1, 3)", "test")[0].text(), "u1:1 u1:0 u2:1");
}

TEST_F(Http, ScriptsUseHandlersAndWrappers) {
    folder.Write("gbk.txt", "\xd6\xd0");
    Nginx server(folder.path);
    LuaState lua;
    lua.globals().Set("host", server.Address(""));
    lua.globals().Set("file", "file://" + folder.path + "/gbk.txt");
    lua.Run(R"(
        local Base = CS.Dravo.Base
        handler = Base.CCallbackResponse.New()
        handler.mContentType = "text/plain; Charset='GBK' ; more"
        handler.callback = function(_, success) succeeded = success end
        assert(Base.CHttp.Instance:Request(Base.EMHTTP_METHOD.EHHTTP_METHOD_ENGINEWEB, host .. "gbk.txt", handler, -1))
        assert(handler.pRequest:GetProgress() == 0 and handler.text == "")
        found, missing = Base.WWW.New(host .. "gbk.txt"), Base.WWW.New(host .. "none", 30)
        assert(Base.WWW.New(file, 30).bytes == "\214\208")
        assert(Base.UDPSocketClient.dump_bytes("\1\2\255", 2) == "1 2 " and Base.UDPSocketClient.dump_bytes("\255", 9) == "255 ")
    )",
            "start");
    ASSERT_TRUE(Wait([&] { return lua.Run("return succeeded ~= nil and found.isDone and missing.isDone", "poll")[0].number() != 0; }));
    lua.Run(R"(
        local WWW = CS.Dravo.Base.WWW
        assert(succeeded and handler.text == "中" and handler.data == "\214\208" and handler.m_totalByteLength == 2)
        handler:OnResponse("\214\208!", 3, "")                   -- only what has not come in pieces is added
        assert(handler.data == "\214\208!")
        assert(found.error == nil and found.responseHeaders.STATUS == "HTTP/1.1 200 OK" and missing.error == "404 Not Found")
        found.responseHeaders.Mine = "kept"
        assert(found.responseHeaders["content-LENGTH"] == "2" and found.responseHeaders.mine == "kept")
        local headers = WWW.ParseHTTPHeaderString("HTTP/1.1 200 OK\r\nVia: a\r\nodd\r\nvia: b")
        assert(headers.STATUS == "HTTP/1.1 200 OK" and headers.VIA == "a,b" and #WWW.FlattenedHeadersFrom(headers) == 4)
        assert(WWW.FlattenedHeadersFrom(nil) == nil and not pcall(WWW.ParseHTTPHeaderString, nil))
    )",
            "results");
}

TEST_F(Http, ScriptsReplaceTheStepsOfARequest) {
    folder.Write("a.txt", "text");
    Nginx server(folder.path);
    LuaState lua;
    lua.globals().Set("url", server.Address("a.txt"));
    lua.Run(R"(
        local Base = CS.Dravo.Base
        local function fetch(kind)
            local handler = Base.CCallbackResponse.New()
            Base.CHttp.Instance:Request(Base.EMHTTP_METHOD[kind], url, handler, -1)
            return handler.pRequest, handler
        end
        native.replace(Base.CWWWRequest, "OnExcute", function(self) started = self end)
        native.replace(Base.CWWWRequest, "CanCancel", function() return false end)
        native.replace(Base.CEngineWebRequest, "ReceiveByteData", function(_, sender, args) piece = args.data .. args.length end)
        request, waiting = fetch "EMHTTP_METHOD_WWW"
        fetch "EHHTTP_METHOD_ENGINEWEB"
    )",
            "start");
    ASSERT_TRUE(Wait([&] { return bool(lua.Run("return started and piece", "poll")[0]); }));
    lua.Run(
        "assert(piece == 'text4' and started == request and not request:CanCancel()) request:Release() "
        "assert(waiting.error == '0|released')",
        "results");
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
        requests:StartRoutine(utils:InternalSend({url = url, timeout = 60}, function(_, _, _, error, status) sent = error or status end))
        requests:StartEngineRoutine(loading, function() loaded = true end)
    )",
            "test");
    EXPECT_TRUE(Wait([&] { return lua.globals().Get("record") && lua.globals().Get("sent") && lua.globals().Get("loaded"); }));
    EXPECT_EQ(lua.globals().Get("record").text() + lua.globals().Get("sent").text(), "text200");
}

TEST_F(Http, ScriptsCalls) {
    folder.Write("a.txt", "grüße");
    folder.Write("page.png", "<html>log in</html>");
    auto picture = Texture::Create(3, 2);
    picture->SavePng(folder.path + "/p.png");
    Nginx server(folder.path);
    Answers echo("python3 tests/echo.py");
    auto owner = CreateObject("requests");
    auto requests = owner->AddComponent<HTTPReq>();
    auto notice = owner->AddComponent<Notice>();
    std::map<std::string, std::string> got;
    Guest::Enter();
    requests->RequestRecord(server.Address("a.txt"), [&](const std::string& text) { got["record"] = text; });
    requests->RequestRecord_Raw(server.Address("none"),
                                [&](const std::string& bytes, bool failed) { got["raw"] = failed ? "failed" : bytes; });
    requests->RequestRecord_Timeout(server.Address("none"), 60, [&](auto&, auto& error, auto&) { got["timeout"] = error.value_or(""); });
    requests->RequestFriendsRecords(echo.Address("f"), {"12", "a\"b"}, [&](const std::string& text) { got["friends"] = text; });
    requests->HttpPostJson(echo.Address("j"), "{}", [&](const std::string& text, auto&, auto&) { got["json"] = text; });
    HttpUtils::Instance()->Get(server.Address("none"), 60, [&](const std::string& url, bool network, bool http, auto&, int status, auto&) {
        got["get"] = Format("{} {} {} {}", url == server.Address("none"), network, http, status);
    });
    HttpUtils::Instance()->Post(echo.Address("p"), 60, {"a", "1", "b", "&"},
                                [&](auto&, bool, bool, auto&, int, const std::string& text) { got["post"] = text; });
    HttpUtils::Instance()->Post(echo.Address("p"), 60, {"a", "1", "b"}, [&](auto&&...) { ADD_FAILURE() << "an odd body was sent"; });
    notice->GetJson(server.Address("a.txt"), [&](const std::string& text) { got["notice"] = text; });
    Destroy(Ref<Component>(notice));  // the download goes on
    Guest::Hold(true);                // also in a game's pause
    ASSERT_TRUE(Wait([&] { return got.size() == 8; }));
    Guest::Leave();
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
    ASSERT_EQ(sprites.size(), 2u);  // at once
    EXPECT_EQ(sprites[0], sprites[1]);
    EXPECT_EQ(sprites[0]->rect.width, 3);
    EXPECT_EQ(server.Requests("p.png"), 1);

    Texture::Create(4096, 4097)->SavePng(folder.path + "/huge.png");
    requests->DownLoadRawImage(server.Address("huge.png"), [](auto) { ADD_FAILURE() << "it would take 67 MB"; });
    EXPECT_TRUE(Wait([&] { return TakeLog().find("not a picture") != std::string::npos; }));
    WWW huge(server.Address("huge.png"), 60), own("file://" + folder.path + "/huge.png", 60);
    EXPECT_TRUE(Wait([&] { return huge.isDone(); }));
    EXPECT_EQ(huge.texture()->width(), 2);
    EXPECT_EQ(own.texture()->width(), 4096);

    List<bool> sent;
    HttpUtils::Instance()->ReqPostBytes(echo.Address("b"), Text(100'000), [&](bool good) { sent.Add(good); });
    HttpUtils::Instance()->ReqPostBytes("http://127.0.0.1:" + std::to_string(FreePort()), "x", [&](bool good) { sent.Add(good); });
    const Answers silent("sleep 100");
    HttpUtils::Instance()->ReqPostBytes(silent.Address(), "", [&](bool good) { sent.Add(good); });
    EXPECT_THAT(sent, ElementsAre(true, false, true));
}

TEST_F(HttpThreads, DownloadersClientReadsRanges) {
    folder.Write("long.bin", Text(300'000));
    Nginx server(folder.path,
                 "location /moved { return 302 /long.bin; } location /odd { add_header Location /x; try_files /long.bin =404; }");
    Answers cut("printf 'HTTP/1.1 200 OK\\r\\nContent-Length: 100\\r\\n\\r\\nhalf'"), headless("printf 'HTTP/1.1 200 OK\\r\\nConte'");
    Answers packed("printf 'HTTP/1.1 200 OK\\r\\nContent-Encoding: gzip\\r\\n\\r\\n'");
    Answers chunked("printf 'HTTP/1.1 200 OK\\r\\nTransfer-Encoding: chunked\\r\\n\\r\\n'");
    Answers silent("sleep 100"), slow("printf 'HTTP/1.1 206 x\\r\\nContent-Len'; sleep 0.1; printf 'gth: 2\\r\\n\\r\\nab'; sleep 100");
    struct {
        std::string url;
        int64_t from, to;
        std::string data;
        int code;
    } cases[] = {
        {server.Address("long.bin"), 0, -1, Text(300'000), 0},
        {server.Address("long.bin"), 100, 199, Text(300'000).substr(100, 100), 0},
        {server.Address("long.bin"), 299'990, -1, Text(300'000).substr(299'990), 0},
        {slow.Address(), 0, -1, "ab", 0},
        {server.Address("none"), 0, -1, "", WEB_REQ_CODE::HttpError},
        {server.Address("moved"), 0, -1, "", WEB_REQ_CODE::HttpError},
        {server.Address("odd"), 0, -1, "", WEB_REQ_CODE::NotSupportRedirection},
        {packed.Address(), 0, -1, "", WEB_REQ_CODE::NotSupportGzip},
        {chunked.Address(), 0, -1, "", WEB_REQ_CODE::NotSupportChunk},
        {headless.Address(), 0, -1, "", WEB_REQ_CODE::HeadError},
        {"ftp://127.0.0.1/", 0, -1, "", WEB_REQ_CODE::SystemError},
        {cut.Address(), 0, -1, "half", WEB_REQ_CODE::Exception},
        {silent.Address(), 0, -1, "", ETIMEDOUT},
        {server.Address("long.bin"), 5, 9, Text(20).substr(5, 5), 0},  // the slot still works
    };
    HttpRequestA slot([] {}, [] { return false; });
    for (auto& c : cases) {
        Download download(c.url);
        Task& task = download.task;
        task.StartPos = c.from;
        task.EndPos = c.to;
        slot.Timeout = c.code == ETIMEDOUT ? 1 : 30;
        slot.AsyncHttpDownload(task);
        ASSERT_TRUE(Soon([&] { return !slot.IsRunning(); }));
        EXPECT_TRUE(download.data == c.data) << c.url << download.data.size();
        EXPECT_EQ(download.code, c.code) << c.url;
        EXPECT_EQ(task.State, c.code ? TASK_STATE::Error : TASK_STATE::Finished) << c.url;

        if (c.code == ETIMEDOUT || c.url == cut.Address()) continue;
        HttpRequest blocking;
        blocking.Timeout = 60;
        std::string buffer(1000, 0), data;
        int code = blocking.HttpDownload(task, buffer.data(), int(buffer.size()));
        EXPECT_EQ(code, c.code) << c.url;
        char piece[5000];
        while (!code && data.size() < c.data.size()) data.append(piece, size_t(blocking.ReadData(piece, 0, sizeof piece)));
        EXPECT_TRUE(data == c.data) << c.url;
        blocking.Close();
    }

    Download canceled(server.Address("long.bin"));
    canceled.task.State = TASK_STATE::Canceling;
    slot.AsyncHttpDownload(canceled.task);
    ASSERT_TRUE(Soon([&] { return !slot.IsRunning(); }));
    EXPECT_EQ(canceled.description, "任务取消@1");
    EXPECT_EQ(canceled.task.State, TASK_STATE::Canceled);
}

TEST(HttpUtil, WritesTheHeadThatHostsExpect) {
    Task task;
    task.StartPos = 100;
    EXPECT_EQ(HttpUtil::BuildHeaders("http://host:81/a b%41\r\nX: ü?v=1", task, "Set-Cookie: a\r\n"),
              "GET /a%20b%41%0D%0AX:%20%C3%BC?v=1 HTTP/1.1\r\nAccept: text/html, application/xhtml+xml, */*\r\n"
              "Referer: http://host:81/a%20b%41%0D%0AX:%20%C3%BC?v=1\r\nAccept-Language: zh-CN\r\n"
              "User-Agent: Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1; WOW64; Trident/5.0)\r\nAccept-Encoding:  deflate\r\n"
              "Host: host\r\nConnection: Keep-Alive\r\nCache-Control: no-cache\r\nSet-Cookie: a\r\nRange:bytes=100-\r\n\r\n");
}

// One line for each way to open https. Each tells whether something came of it.
TEST_F(Http, WrongCertificatesAreRefusedEverywhere) {
    TlsServers servers;
    Texture::Create(3, 2)->SavePng(servers.folder.path + "/p.png");
    auto owner = CreateObject("requests");
    auto requests = owner->AddComponent<HTTPReq>();
    auto utils = HttpUtils::Instance();
    std::string url;
    std::optional<bool> came;
    auto text = [&](const std::string& text) { came = !text.empty(); };
    auto answer = [&](auto&, auto& error, auto&) { came = !error; };
    auto outcome = [&](auto&, bool networkError, bool, auto&, int, auto&) { came = !networkError; };
    auto picture = [&](auto start) {  // a failure calls nothing
        bool called = false;
        auto routine = requests->StartRoutine(start(url + "p.png", [&](auto) { called = true; }));
        if (Wait([&] { return !Running(routine); })) came = called;
    };
    std::map<std::string, std::function<void()>> ways = {
        {"RequestRecord", [&] { requests->RequestRecord(url, text); }},
        {"RequestRecord_Raw", [&] { requests->RequestRecord_Raw(url, [&](auto&, bool failed) { came = !failed; }); }},
        {"RequestRecord_Timeout", [&] { requests->RequestRecord_Timeout(url, 100, answer); }},
        {"RequestFriendsRecords", [&] { requests->RequestFriendsRecords(url, {"1"}, text); }},
        {"HttpPostJson", [&] { requests->HttpPostJson(url, "{}", answer); }},
        {"DownSprite", [&] { picture([&](auto address, auto done) { return requests->DownSprite(address, done); }); }},
        {"DownRawImage", [&] { picture([&](auto address, auto done) { return requests->DownRawImage(address, done); }); }},
        {"Get", [&] { utils->Get(url, 100, outcome); }},
        {"Post",
         [&] {
             utils->Post(url, 100, {"a", "1"}, outcome);
         }},
        {"ReqPostBytes", [&] { utils->ReqPostBytes(url, "x", [&](bool sent) { came = sent; }); }},
        {"Notice", [&] { owner->AddComponent<Notice>()->GetJson(url, text); }},
        {"ConnectTest",
         [&] {
             Preferences::SetInt("ConnectTest_coolDown", 0);
             auto test = CreateObject("ConnectTest")->AddComponent<ConnectTest>();
             TakeLog();
             test->SendRequest(url, url);
             Soon([&] { return test->GetDirectlyConnectComplete() && test->GetIndirectlyConnectComplete(); });
             came = TakeLog().find("certificate") == std::string::npos;
         }},
        {"HttpRequest",
         [&] {
             HttpRequest request;
             Download download(url);
             char buffer[10'000];
             came = Guarded("download", [&] { EXPECT_EQ(request.HttpDownload(download.task, buffer, sizeof buffer), 0); });
         }},
        {"HttpRequestA",
         [&] {
             Download download(url);
             HttpRequestA slot([] {}, [] { return false; });
             slot.AsyncHttpDownload(download.task);
             if (Soon([&] { return !slot.IsRunning(); })) came = download.code == 0;
         }},
    };
    for (int kind : AllKinds) ways[EnumName(EMHTTP_METHOD(kind))] = [&, kind] { came = Fetch(kind, url).success; };
    for (auto& [way, start] : ways)
        for (auto& [name, address] : servers.addresses) {
            url = address;
            came.reset();
            start();
            ASSERT_TRUE(Wait([&] { return came.has_value(); })) << way << ", " << name;
            EXPECT_EQ(*came, name == "good") << way << ", " << name;
        }
}
