#pragma once
#include "engine/core/component.h"
#include "engine/net/ping.h"

namespace Dravo::Script {
using namespace engine;

struct pingData {
    std::string ip;
    float maxPing = 0, minPing = 0, avgPing = 0;  // ms
    int count = 0;
};

// Pings one host once a second.
class PingCheck : public Component {
public:
    std::string IPAddress;
    float MaxPing = 0, MinPing = 0, AvgPing = 0;  // ms
    int countNum = 0;
    float delayTime = 0;  // of the last answer; it counts anew each second until the next one

    void Active(const std::string& ip);
    pingData GetPingData() const;
    void Dispose();

private:
    Routine Loop();
    void Count();
    std::unique_ptr<Ping> ping;
    RoutineHandle loop;
};

}
