#include "framework/net/servers/IP.h"

#include "engine/core/describe.h"
#include "engine/net/socket.h"

#include <regex>

#include <sys/socket.h>
#include <unistd.h>

namespace Dravo::Base {
using namespace engine;

bool IP::IsIPAdress(const std::string& str) {
    static const std::regex address("\\b\\d{1,3}\\.\\d{1,3}\\.\\d{1,3}\\.\\d{1,3}\\b");
    return std::regex_search(str, address);
}

static bool SupportsIPv6() {
    int file = socket(AF_INET6, SOCK_STREAM, 0);
    if (file >= 0) close(file);
    return file >= 0;
}

std::optional<std::string> IP::GetIPV6Adress(const std::string& hostName) {
    if (hostName.empty() || !SupportsIPv6()) return std::nullopt;
    try {
        std::string result;
        for (auto& address : Resolve(hostName, 0)) result = address.v6() ? address.text() : hostName;
        LogInfo("---connectIP--- " + result);
        return result;
    } catch (const std::exception& e) {
        LogError(Format("GetIPAddress error: {}", e.what()));
        return hostName;
    }
}

}

DESCRIBE(Dravo::Base::IP) {
    METHODS(IsIPAdress, GetIPV6Adress, GetIpV6, Url2IPv6)
}
