#pragma once
#include "engine/core/describe.h"

namespace Dravo::Script {
using namespace engine;

struct IpPort {
    List<std::string> ipList, realIpList;  // the real ones lie behind those that everybody is told
    List<int> portList, realPortList;
    int serverid = 0;
    std::string servername;
    bool isnew = false, isrepaired = false;
    int regionId = 0;
};

// The game servers, in the order of the published list.
class ServerInfo : public std::enable_shared_from_this<ServerInfo> {
public:
    static std::shared_ptr<ServerInfo> Instance();
    List<IpPort> tcpServerInfo, udpServerInfo;

    void AddTcpIpPort(const List<std::string>& ipPortList, const List<std::string>& realIpPortList, int serverid,
                      const std::string& servername, bool isnew, bool isrepaired, int regionID);
    void AddUdpIpPort(const List<std::string>& ipPortList, int serverid, const std::string& servername, bool isnew, bool isrepaired,
                      int regionID);
    // "10.0.0.1:9000". Throws Error for a port that is no number.
    bool ParseIpPort(const std::string& ipPort, std::optional<std::string>& ip, int& port) const;
    void Clear();
    bool IsValid() const;
    List<IpPort> GetTcpServerInfo() const;
    List<IpPort> GetUdpServerInfo() const;

private:
    void Parse(const List<std::string>& texts, List<std::string>& ips, List<int>& ports) const;
};

// Fills the store from the published list and returns the first addresses for the connectivity test, direct and by name;
// both are empty when there is none. Throws Error at the first fault; what came before it stays.
std::pair<std::string, std::string> ReadServerList(const std::string& json);

}
