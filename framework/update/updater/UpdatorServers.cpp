// The list of game servers.
#include "engine/core/clock.h"
#include "engine/core/scene.h"
#include "engine/data/json.h"
#include "framework/net/servers/ConnectTest.h"
#include "framework/net/servers/ServerInfo.h"
#include "framework/update/updater/AssetsUpdator.h"

namespace Dravo::GameUpdate {
using namespace Base;
using Script::ServerInfo;

Routine AssetsUpdator::WaitUpdateServerInfo(std::string url) {
    LogWarning("ServerInfo, wait end, start to load serverinfo");
    while (!ServerInfo::Instance()->IsValid()) {
        co_await UpdateServerInfo(url);
        if (!ServerInfo::Instance()->IsValid()) co_await RealSeconds(1);
    }
    LogWarning("ServerInfo, wait end, load serverinfo end");
}

Routine AssetsUpdator::UpdateServerInfo(std::string url) {
    ServerInfo::Instance()->Clear();
    if (url.empty()) {
        LogError("UpdateServerInfo url is empty");
        co_return;
    }
    const int tries = URL_LENGTH() * 6;
    std::string text;
    Json list;
    for (int i = 0; i < tries; ++i) {
        CurrStatus(Status::UpdateServerInfo);
        auto request = UWRFromServerPure(url, GetTimeout(i));
        LogFormat("try get server_info remain:{0},url:{1}!", tries, url);
        float times = float(loopTimes * 1000 + i);
        TrackEvent("update_server_start", {{"url", url}, {"times", times}});
        do co_await NextFrame();
        while (!request.done());
        if (!request->ok()) {
            LogErrorFormat("Get server_info remain:{0},url:{1}!error:{2}", tries, url, WhyNot(*request));
            continue;
        }
        text = PublishedText(request->bytes);
        Guarded("server list", [&] { list = Json::Parse(text, url); });
        LogFormat("Get server_info finish:{0},url:{1}!", tries, url);
        Log(Format("serverInfo:{}", list.members().size()));
        TrackEvent("update_server_finish", {{"url", url}, {"times", times}});
        break;
    }
    if (!list.isObject()) {
        LogErrorFormat("Failed to parse server info [{0}]!", url);
        co_return;
    }
    Guarded("server list", [&] {  // a faulty one mustn't end the wait for a better one
        auto [direct, named] = Script::ReadServerList(text);
        if (!direct.empty()) StartConnectTest(direct, named);
        Log("UpSerInfo-Finish");
    });
}

void AssetsUpdator::StartConnectTest(const std::string& url1, const std::string& url2) {
    auto object = Find("/ConnectTest");
    if (auto test = object ? object->GetComponent<Script::ConnectTest>() : nullptr) test->SendRequest(url1, url2);
}

}
