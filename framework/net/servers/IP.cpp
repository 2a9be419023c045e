#include "framework/net/servers/IP.h"

#include "engine/core/describe.h"
#include "engine/net/socket.h"

#include <regex>

namespace Dravo::Base {
using namespace engine;

bool IP::IsIPAdress(const std::string& str) {
    REPLACEABLE_STATIC(IsIPAdress, str);
    static const std::regex address("\\b\\d{1,3}\\.\\d{1,3}\\.\\d{1,3}\\.\\d{1,3}\\b");
    return std::regex_search(str, address);
}

std::string IP::GetIpV6(const std::string& hostOrHostName) {
    REPLACEABLE_STATIC(GetIpV6, hostOrHostName);
    return hostOrHostName;
}

std::string IP::Url2IPv6(const std::string& url) {
    REPLACEABLE_STATIC(Url2IPv6, url);
    return url;
}

std::optional<std::string> IP::GetIPV6Adress(const std::string& hostName) {
    REPLACEABLE_STATIC(GetIPV6Adress, hostName);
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

DESCRIBE(Dravo::Base::IP) { METHODS(IsIPAdress, GetIPV6Adress, GetIpV6, Url2IPv6) }
