#include "minigames/kits/shell_a/Statistics.h"
#include "engine/data/record.h"
#include "engine/net/web.h"
#include "generated/shell-a.h"
#include "minigames/kits/shell_a/UIManager.h"

DESCRIBE(shella::LevelRequest) { FIELDS(gameId, deviceType, deviceId, startLevel, finishLevel, failLevel, timeStamp) }
DESCRIBE(shella::LevelResponse) { FIELDS(error, deviceID) }
DESCRIBE(shella::Socket, engine::Component) {}
DESCRIBE(shella::HTTP, engine::Component) {
    FIELDS(timeOut, reportsStart)
    METHODS(MyStatisticsLevel)
}

namespace shella {

HTTP::HTTP() {
    const std::string host = SHELL_A_STATISTICS_HOST;
    if (!host.empty()) url = "https://" + host + "/api/Statical/index";
}

void HTTP::Start() {
    if (reportsStart) MyStatisticsLevel();
}

void HTTP::MyStatisticsLevel() {
    const std::string now = std::to_string(Time::wallMilliseconds());
    if (auto ui = Copy::Of(*this).ui) ui->timeStamp = now;
    Send(RPC::RPCLevel, {.deviceType = "android", .deviceId = SHELL_A_STATISTICS_DEVICE, .startLevel = level, .timeStamp = now}, {});
}

void HTTP::Send(RPC rpc, const LevelRequest& requestData, Answered callback) {
    Json envelope = Json::object();
    envelope.Append("rpc", int(rpc)).Append("msgs", ToJson(requestData));
    StartRoutine(SendData(envelope.Write(), callback));
}

Routine HTTP::SendData(std::string data, Answered callback) {
    if (url.empty()) {
        callback.Try({.error = "no statistics host is set"});
        co_return;
    }
    LogInfo("发送..." + data);
    WebRequest request(
        {.url = url, .method = "POST", .body = data, .headers = {{"Content-Type", "application/json"}}, .timeout = float(timeOut)});
    while (!request.done()) co_await NextFrame();
    if (request->networkError) callback.Try({.error = request->error});
    else if (request->status == 200) {
        LogInfo("接收..." + request->bytes);
        const Json answer = Json::Parse(request->bytes, "the statistics server's answer");
        if (answer.Has("msgs")) callback.Try(FromJson<LevelResponse>(answer["msgs"]));
    }
}

}
