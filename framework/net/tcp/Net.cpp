#include "framework/net/tcp/Net.h"

#include "engine/core/scene.h"
#include "engine/lua/lua.h"
#include "engine/net/socket.h"
#include "framework/net/tcp/TCPSocketClient.h"
#include "framework/util/log/LogDebug.h"

using namespace engine;

DESCRIBE(Dravo::Script::ConnectErrorCode) { VALUES(Unknow, Success, Error, Lost) }
DESCRIBE(Dravo::Script::SocketMessageReceived) { FIELDS(PacketID, Message, Length) }
DESCRIBE(Dravo::Script::Net, Component) {
    STATICS(STATIC_MAX_LOOP)
    STATE(recvMessageCount)
    VIEWS(isConnected)
    METHODS(RegistMessageFunction, Connect, ReConnect, Disconnect, SendMessage, ProccessMessage, CheckConnectError)
}

namespace Dravo::Script {
using namespace Base;

void Net::Awake() {
    KeepAcrossScenes(object);
    classOf<SOCKET_ERROR>.Ready();                                     // the client's threads ask for its names
}

bool Net::isConnected() const {
    std::lock_guard lock(m_state);
    return m_isConnected;
}

void Net::RegistMessageFunction(MessageFunction callback) {
    REPLACEABLE(RegistMessageFunction, callback);
    m_MessageFunc = std::move(callback);
}

void Net::Connect(const std::string& ip, int port, int type, ConnectFunction callback) {
    REPLACEABLE(Connect, ip, port, type, callback);
    if (isConnected()) return;
    m_IP = ip;
    m_Port = port;
    m_LuaConnectCallback = std::move(callback);
    LogInfo(Format(" udp==0,tcp==1 当前尝试连接的类型 :{}连接IP:{}连接的端口：{}", type, ip, port));
    if (type == Connect_Type_UDP) {
        m_Port = 0;
        LogInfo(" 当前不支持 udp功能，暂时屏蔽，待优化完成后开放！");
    }
    if (m_Port == 0) {
        std::lock_guard lock(m_state);
        m_ConnErrorCode = ConnectErrorCode::Lost;
        return;
    }
    Retire();

    auto client = std::make_shared<TCPSocketClient>();
    client->SetSink(this);
    {
        std::lock_guard lock(m_state);
        client->SetSocketID(++m_nCurSocketID);
        m_eReason = SOCKET_ERROR_NON;
        m_CurrentSocketClient = client;
    }
    LogDebug::LogWarning(Format("Connect Socket, socketID:{}", m_nCurSocketID), "Net Debug");
    ReConnect(m_IP, m_Port);
}

void Net::ReConnect(const std::string& ip, int port) {
    REPLACEABLE(ReConnect, ip, port);
    auto failed = [&](const std::string& why) {
        {
            std::lock_guard lock(m_state);
            m_ConnErrorCode = ConnectErrorCode::Error;
        }
        LogError(Format("connecting {}:{}, {}", ip, port, why));
    };
    auto client = m_CurrentSocketClient;
    if (!client) return failed("there is no connection to renew");
    {
        std::lock_guard lock(m_state);
        m_ConnErrorCode = ConnectErrorCode::Unknow;
    }
    try {
        client->CreateConnection(ip, port);
    } catch (const SocketError& e) {
        failed(e.what());
    }
}

// From here on nothing that the client's threads report is heard.
void Net::Retire() {
    Client client;
    {
        std::lock_guard lock(m_state);
        client.swap(m_CurrentSocketClient);
    }
    if (!client) return;
    client->Disconnect();
    m_SocketList.Add(std::move(client));
}

void Net::Disconnect() {
    REPLACEABLE(Disconnect);
    m_LuaConnectCallback = nullptr;
    Retire();
    while (auto node = m_oRecieveQueue.Pop())
        if (m_oRecieveRecycle.Size() < MAX_CACHE_SIZE) m_oRecieveRecycle.Push(std::move(node));
    std::lock_guard lock(m_state);
    m_isConnected = false;
}

void Net::SendMessage(uint8_t srcEndPoint, uint8_t dstEndPoint, uint16_t keyModule, uint32_t keyAction, const std::string& messageBuffer) {
    REPLACEABLE(SendMessage, srcEndPoint, dstEndPoint, keyModule, keyAction, messageBuffer);
    if (!m_CurrentSocketClient) return;
    auto node = m_oSendRecycle.Pop();
    if (!node) node = std::make_unique<QueueNode<NetData>>();
    node->item.BuildMessage(srcEndPoint, dstEndPoint, keyModule, keyAction, messageBuffer);
    m_CurrentSocketClient->Send(std::move(node));
}

void Net::Update() {
    for (int i = 0; i < m_SocketList.count(); ++i)
        if (m_SocketList[i]->CanClose()) {
            m_SocketList.Take(i)->Close();
            break;                                                     // one a frame
        }
    if (m_CurrentSocketClient) m_CurrentSocketClient->Update();
    ProccessMessage();
}

void Net::ProccessMessage() {
    REPLACEABLE(ProccessMessage);
    CheckConnectError();
    if (!m_CurrentSocketClient || !m_MessageFunc) return;
    recvMessageCount = 0;
    do {
        auto node = m_oRecieveQueue.Pop();
        if (!node) break;
        executePacket(node->item);
        ++recvMessageCount;
        if (m_oRecieveRecycle.Size() < MAX_CACHE_SIZE) m_oRecieveRecycle.Push(std::move(node));
    } while (recvMessageCount < STATIC_MAX_LOOP && m_CurrentSocketClient && m_MessageFunc);
}

void Net::CheckConnectError() {
    REPLACEABLE(CheckConnectError);
    if (!m_LuaConnectCallback) return;
    ConnectErrorCode code;
    SOCKET_ERROR reason;
    {
        std::lock_guard lock(m_state);
        code = std::exchange(m_ConnErrorCode, ConnectErrorCode::Unknow);
        reason = m_eReason;
        if (code == ConnectErrorCode::Unknow) return;
        m_isConnected = code == ConnectErrorCode::Success;
    }
    LogDebug::LogWarning(Format("OnConnectError error:{},error reason:{},调用回调处理函数", EnumName(code), EnumName(reason)), "Net Debug");
    m_LuaConnectCallback(code, reason);
}

void Net::executePacket(const NetData& message) {
    if (message.GetClassID() != m_nCurSocketID) return LogWarning("executePacket: Ignore the old connection data");
    if (message.m_keyAction >= NetData::MAX_ACTION_MODULE_MSG) {
        try {
            HandleMessage(message, 0);
        } catch (const LuaError& e) {
            LogError(e.what());
        }
        return;
    }
    try {
        HandleMessage(message, message.m_sid);
    } catch (const std::exception& e) {
        LogWarning(Format("协议进行Action类型解析失败: {}。将当作普通协议处理。Module={}, ID={}", e.what(), message.m_keyModule, message.m_keyAction));
    }
}

void Net::HandleMessage(const NetData& message, uint32_t session) {
    auto& body = message.Data->item;
    m_MessageFunc(message.m_srcEndPoint, message.m_dstEndPoint, message.m_keyModule, message.m_keyAction, session,
                  std::string(body.data.get(), static_cast<size_t>(body.nLen)));
}

void Net::OnDestroy() {
    m_MessageFunc = nullptr;
    Disconnect();
    for (auto& client : m_SocketList) client->Close();
    m_SocketList.clear();
}

// ---- on the client's threads -------------------------------------------------------------------------------------------

void Net::OnReceive(uint32_t nSocketID, const char* buffer, int nOffset, int size) {
    std::lock_guard lock(m_state);
    if (!IsCurrent(nSocketID)) return;
    auto node = m_oRecieveRecycle.Pop();
    if (!node) node = std::make_unique<QueueNode<NetData>>();
    if (!node->item.ParseData(buffer, size, nOffset, m_oRecieveMemPool)) return;
    node->item.SetClassID(nSocketID);
    m_oRecieveQueue.Push(std::move(node));
}

void Net::OnConnect(uint32_t nSocketID) {
    std::lock_guard lock(m_state);
    if (!IsCurrent(nSocketID)) return;
    m_isConnected = true;
    m_ConnErrorCode = ConnectErrorCode::Success;
}

void Net::OnClose(uint32_t nSocketID) {
    std::lock_guard lock(m_state);
    if (!IsCurrent(nSocketID)) return;
    m_eReason = SOCKET_ERROR_CONNECT_CLOSE;
    m_ConnErrorCode = ConnectErrorCode::Lost;
}

void Net::OnReconnect(uint32_t nSocketID) {
    std::lock_guard lock(m_state);
    if (IsCurrent(nSocketID)) m_ConnErrorCode = ConnectErrorCode::Lost;
}

void Net::OnConnectError(uint32_t nSocketID, SOCKET_ERROR eReason) {
    std::string text = std::string("OnConnectError error:") + EnumName(eReason);
    {
        std::lock_guard lock(m_state);
        if (!m_CurrentSocketClient) text += Format(",ISocketClient 未初始化, socket id:{}", nSocketID);
        else if (nSocketID != m_nCurSocketID) text += Format(",current socket id:{}, error occur socket id:{}", m_nCurSocketID, nSocketID);
        else m_eReason = eReason, m_ConnErrorCode = ConnectErrorCode::Error;
    }
    LogDebug::LogError(text, "Net Debug");
}

void Net::OnFinishSendData(MessageNode node) {
    std::lock_guard lock(m_state);
    if (m_oSendRecycle.Size() < MAX_CACHE_SIZE) m_oSendRecycle.Push(std::move(node));
}

}
