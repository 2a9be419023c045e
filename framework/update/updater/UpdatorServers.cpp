// The list of game servers.
#include "engine/core/clock.h"
#include "engine/core/scene.h"
#include "engine/data/text.h"
#include "framework/core/Config.h"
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
    const int tries = AssetBundleManager::URL_LENGTH * 6;
    std::string text;
    for (int i = 0; i < tries && text.empty(); ++i) {
        CurrStatus(Status::UpdateServerInfo);
        auto request = Ask(url, float(AssetBundleManager::GetTimeout(i)));
        Log(Format("try get server_info remain:{},url:{}!", tries, url));
        float times = float(loopTimes * 1000 + i);
        TrackEvent("update_server_start", {{"url", url}, {"times", times}});
        while (!request.done()) co_await NextFrame();
        if (!request->ok()) {
            LogError(Format("Get server_info remain:{},url:{}!error:{}", tries, url, request->networkError ? request->error : Format("status {}", request->status)));
            continue;
        }
        text = ValidUtf8(Config::IsTrue("p_encryptUpdateAndServerInfo") ? Unscramble(request->bytes) : request->bytes);
        Log(Format("Get server_info finish:{},url:{}!", tries, url));
        TrackEvent("update_server_finish", {{"url", url}, {"times", times}});
        break;
    }
    Json list;
    Guarded("server list", [&] { list = Json::Parse(text, "server list"); });
    LogInfo(Format("serverInfo:{}", list.size()));
    if (!list.isObject()) {
        LogError(Format("Failed to parse server info [{}]!", url));
        co_return;
    }
    auto [direct, named] = Script::ReadServerList(text);
    if (!direct.empty()) StartConnectTest(direct, named);
    Log("UpSerInfo-Finish");
}

void AssetsUpdator::StartConnectTest(const std::string& url1, const std::string& url2) {
    auto object = Find("/ConnectTest");
    if (!object) return;
    KeepAcrossScenes(object);
    if (auto test = object->GetComponent<Script::ConnectTest>()) test->SendRequest(url1, url2);
}

}
