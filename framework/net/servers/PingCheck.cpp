#include "framework/net/servers/PingCheck.h"

using namespace engine;

DESCRIBE(Dravo::Script::pingData) { FIELDS(ip, maxPing, minPing, avgPing, count) }
DESCRIBE(Dravo::Script::PingCheck, Component) {
    STATE(IPAddress, MaxPing, MinPing, AvgPing, countNum, delayTime)
    METHODS(Active, GetPingData, Dispose)
}

namespace Dravo::Script {

void PingCheck::Active(const std::string& ip) {
    REPLACEABLE(Active, ip);
    StopRoutine(loop);
    IPAddress = ip;
    loop = StartRoutine(Loop());
}

Routine PingCheck::Loop() {
    for (;; co_await RealSeconds(1)) {
        if (ping && ping->done()) delayTime = ping->time();
        ping = std::make_unique<Ping>(IPAddress);
        Count();
    }
}

void PingCheck::Count() {
    if (delayTime < 0) return;
    MaxPing = std::max(MaxPing, delayTime);
    if (MinPing == 0 || MinPing > delayTime) MinPing = delayTime;
    ++countNum;
    auto n = static_cast<float>(countNum);
    AvgPing = countNum == 1 ? delayTime : (n - 1) * AvgPing / n + delayTime / n;
}

pingData PingCheck::GetPingData() const {
    REPLACEABLE(GetPingData);
    return {IPAddress, MaxPing, MinPing, AvgPing, countNum};
}

void PingCheck::Dispose() {
    REPLACEABLE(Dispose);
    StopRoutine(loop);
    ping.reset();
    IPAddress.clear();
    MaxPing = MinPing = AvgPing = delayTime = 0;
    countNum = 0;
}

}
