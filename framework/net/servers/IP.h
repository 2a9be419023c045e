#pragma once
#include <optional>
#include <string>

namespace Dravo::Base {

struct IP {
    static bool IsIPAdress(const std::string& str);                                // holds a dotted IPv4 address somewhere
    static std::optional<std::string> GetIPV6Adress(const std::string& hostName);  // the address to use where only IPv6 works
    // Every server and content address passes through these two: the place to change them all.
    static std::string GetIpV6(const std::string& hostOrHostName);
    static std::string Url2IPv6(const std::string& url);
};

}
