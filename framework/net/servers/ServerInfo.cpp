#include "framework/net/servers/ServerInfo.h"

#include "engine/core/engine.h"
#include "engine/data/json.h"
#include "engine/data/text.h"

using namespace engine;

DESCRIBE(Dravo::Script::IpPort) { FIELDS(ipList, portList, realIpList, realPortList, serverid, servername, isnew, isrepaired, regionId) }
DESCRIBE(Dravo::Script::ServerInfo) {
    VIEWS(Instance)
    FIELDS(tcpServerInfo, udpServerInfo)
    METHODS(AddTcpIpPort, AddUdpIpPort, ParseIpPort, Clear, IsValid, GetTcpServerInfo, GetUdpServerInfo)
}

namespace Dravo::Script {

std::shared_ptr<ServerInfo> ServerInfo::Instance() {
    static const auto instance = std::make_shared<ServerInfo>();
    return instance;
}
static const AtStage serversEnded(Stage::Stopped, [] {
    auto& servers = *ServerInfo::Instance();
    servers.tcpServerInfo.clear();
    servers.udpServerInfo.clear();
});

bool ServerInfo::ParseIpPort(const std::string& ipPort, std::optional<std::string>& ip, int& port) const {
    REPLACEABLE(ParseIpPort, ipPort, ip, port);
    ip.reset();
    port = 0;
    if (ipPort.empty()) return false;
    auto parts = Split(ipPort, ":");
    if (parts.size() != 2 || parts[0].empty()) {
        LogInfo(Format("Invalid server address: {}", ipPort));
        return false;
    }
    auto number = ToInteger(parts[1]);
    if (!number || *number != int(*number)) throw Error("not a port: " + parts[1]);
    ip = parts[0];
    port = static_cast<int>(*number);
    return true;
}

void ServerInfo::Parse(const List<std::string>& texts, List<std::string>& ips, List<int>& ports) const {
    std::optional<std::string> ip;
    int port;
    for (auto& text : texts) {
        if (!ParseIpPort(text, ip, port)) continue;
        ips.Add(ip.value_or(""));
        ports.Add(port);
    }
}

void ServerInfo::AddTcpIpPort(const List<std::string>& ipPortList, const List<std::string>& realIpPortList, int serverid,
                              const std::string& servername, bool isnew, bool isrepaired, int regionID) {
    REPLACEABLE(AddTcpIpPort, ipPortList, realIpPortList, serverid, servername, isnew, isrepaired, regionID);
    IpPort entry{.serverid = serverid, .servername = servername, .isnew = isnew, .isrepaired = isrepaired, .regionId = regionID};
    Parse(ipPortList, entry.ipList, entry.portList);
    Parse(realIpPortList, entry.realIpList, entry.realPortList);
    tcpServerInfo.Add(std::move(entry));
}

void ServerInfo::AddUdpIpPort(const List<std::string>& ipPortList, int serverid, const std::string& servername, bool isnew, bool isrepaired,
                              int regionID) {
    REPLACEABLE(AddUdpIpPort, ipPortList, serverid, servername, isnew, isrepaired, regionID);
    IpPort entry{.serverid = serverid, .servername = servername, .isnew = isnew, .isrepaired = isrepaired, .regionId = regionID};
    Parse(ipPortList, entry.ipList, entry.portList);
    udpServerInfo.Add(std::move(entry));
}

void ServerInfo::Clear() {
    REPLACEABLE(Clear);
    tcpServerInfo.clear();
    udpServerInfo.clear();
}

bool ServerInfo::IsValid() const {
    REPLACEABLE(IsValid);
    return !udpServerInfo.empty() || !tcpServerInfo.empty();
}

List<IpPort> ServerInfo::GetTcpServerInfo() const {
    REPLACEABLE(GetTcpServerInfo);
    return tcpServerInfo;
}

List<IpPort> ServerInfo::GetUdpServerInfo() const {
    REPLACEABLE(GetUdpServerInfo);
    return udpServerInfo;
}

// ---- the published list --------------------------------------------------------------------------------------------------

static const Json& Need(const Json& owner, const char* key, Json::Kind kind) {
    auto& value = owner[key];
    if (value.kind() != kind) throw Error(Format("server list:{}: \"{}\" is missing or of the wrong kind", owner.line, key));
    return value;
}

static int Integer(const Json& owner, const char* key) {
    auto& value = Need(owner, key, Json::Kind::Number);
    if (!value.isWhole() || value.integer() != int(value.integer()))
        throw Error(Format("server list:{}: \"{}\" is no integer", value.line, key));
    return int(value.integer());
}

// One that may be left out.
static const std::vector<Json>& Items(const Json& owner, const char* key) {
    return (owner.Has(key) ? Need(owner, key, Json::Kind::List) : owner[key]).items();
}

static List<std::string> Texts(const Json& owner, const char* key) {
    List<std::string> texts;
    for (auto& item : Need(owner, key, Json::Kind::List).items()) {
        if (!item.isText()) throw Error(Format("server list:{}: not a text", item.line));
        texts.Add(item.text());
    }
    return texts;
}

std::pair<std::string, std::string> ReadServerList(const std::string& json) {
    using Kind = Json::Kind;
    auto document = Json::Parse(json, "server list");
    auto& store = *ServerInfo::Instance();
    for (auto& server : Items(document, "server_list")) {
        int id = Integer(server, "server_id");
        auto tcp = Texts(server, "tcp_ip_port");
        auto real = server.Has("real_ip") ? Texts(server, "real_ip") : tcp;
        bool repaired = server.Has("is_repaired") && Need(server, "is_repaired", Kind::Bool).boolean();
        auto& name = Need(server, "server_name", Kind::Text).text();
        bool isNew = Need(server, "is_new", Kind::Bool).boolean();
        int region = Integer(server, "region_id");
        store.AddTcpIpPort(tcp, real, id, name, isNew, repaired, region);
        store.AddUdpIpPort(Texts(server, "udp_ip_port"), id, name, isNew, repaired, region);
    }
    List<std::string> direct, named;
    for (auto& test : Items(document, "connect_test")) {
        if (!test.Has("ip") || !test.Has("domain")) continue;
        direct.AddRange(Texts(test, "ip"));
        named.AddRange(Texts(test, "domain"));
    }
    if (direct.empty() || named.empty()) return {};
    return {direct[0], named[0]};
}

}
