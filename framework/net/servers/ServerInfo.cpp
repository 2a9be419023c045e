#include "framework/net/servers/ServerInfo.h"

#include "engine/data/json.h"
#include "engine/data/text.h"

using namespace engine;

DESCRIBE(Dravo::Script::IpPort) {
    FIELDS(ipList, portList, realIpList, realPortList, serverid, servername, isnew, isrepaired, regionId)
}
DESCRIBE(Dravo::Script::ServerInfo) {
    VIEWS(Instance)
    METHODS(AddTcpIpPort, AddUdpIpPort, ParseIpPort, Clear, IsValid, GetTcpServerInfo, GetUdpServerInfo)
}

namespace Dravo::Script {

std::shared_ptr<ServerInfo> ServerInfo::Instance() {
    static const auto instance = std::make_shared<ServerInfo>();
    return instance;
}

bool ServerInfo::ParseIpPort(const std::string& ipPort, std::string& ip, int& port) const {
    ip.clear(), port = 0;
    if (ipPort.empty()) return false;
    auto parts = Split(ipPort, ":");
    if (parts.size() != 2 || parts[0].empty()) {
        LogInfo(Format("Invalid server address: {}", ipPort));
        return false;
    }
    auto number = ToInteger(parts[1]);
    if (!number) throw Error("not a port: " + parts[1]);
    ip = parts[0], port = static_cast<int>(*number);
    return true;
}

void ServerInfo::Parse(const List<std::string>& texts, List<std::string>& ips, List<int>& ports) const {
    std::string ip;
    int port;
    for (auto& text : texts)
        if (ParseIpPort(text, ip, port)) ips.Add(ip), ports.Add(port);
}

void ServerInfo::AddTcpIpPort(const List<std::string>& ipPortList, const List<std::string>& realIpPortList, int serverid,
                              const std::string& servername, bool isnew, bool isrepaired, int regionID) {
    IpPort entry{.serverid = serverid, .servername = servername, .isnew = isnew, .isrepaired = isrepaired, .regionId = regionID};
    Parse(ipPortList, entry.ipList, entry.portList);
    Parse(realIpPortList, entry.realIpList, entry.realPortList);
    tcpServerInfo.Add(std::move(entry));
}

void ServerInfo::AddUdpIpPort(const List<std::string>& ipPortList, int serverid, const std::string& servername, bool isnew, bool isrepaired,
                              int regionID) {
    IpPort entry{.serverid = serverid, .servername = servername, .isnew = isnew, .isrepaired = isrepaired, .regionId = regionID};
    Parse(ipPortList, entry.ipList, entry.portList);
    udpServerInfo.Add(std::move(entry));
}

void ServerInfo::Clear() {
    tcpServerInfo.clear();
    udpServerInfo.clear();
}

// ---- the published list --------------------------------------------------------------------------------------------------

static const Json& Need(const Json& owner, const char* key, Json::Kind kind) {
    auto& value = owner[key];
    if (value.kind() != kind) throw Error(Format("server list:{}: \"{}\" is missing or of the wrong kind", owner.line, key));
    return value;
}

static List<std::string> Texts(const Json& list) {
    List<std::string> texts;
    for (auto& item : list.items()) {
        if (!item.isText()) throw Error(Format("server list:{}: not a text", item.line));
        texts.Add(item.text());
    }
    return texts;
}

std::pair<std::string, std::string> ReadServerList(const std::string& json) {
    using Kind = Json::Kind;
    auto document = Json::Parse(json, "server list");
    auto& store = *ServerInfo::Instance();
    for (auto& server : document["server_list"].items()) {
        int id = static_cast<int>(Need(server, "server_id", Kind::Number).integer());
        auto tcp = Texts(Need(server, "tcp_ip_port", Kind::List));
        auto real = server.Has("real_ip") ? Texts(Need(server, "real_ip", Kind::List)) : tcp;
        bool repaired = server.Has("is_repaired") && Need(server, "is_repaired", Kind::Bool).boolean();
        auto& name = Need(server, "server_name", Kind::Text).text();
        bool isNew = Need(server, "is_new", Kind::Bool).boolean();
        int region = static_cast<int>(Need(server, "region_id", Kind::Number).integer());
        store.AddTcpIpPort(tcp, real, id, name, isNew, repaired, region);
        store.AddUdpIpPort(Texts(Need(server, "udp_ip_port", Kind::List)), id, name, isNew, repaired, region);
    }
    List<std::string> direct, named;
    for (auto& test : document["connect_test"].items()) {
        if (!test.Has("ip") || !test.Has("domain")) continue;
        direct.AddRange(Texts(test["ip"]));
        named.AddRange(Texts(test["domain"]));
    }
    if (direct.empty() || named.empty()) return {};
    return {direct[0], named[0]};
}

}
