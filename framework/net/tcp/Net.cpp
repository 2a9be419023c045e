#include "framework/net/tcp/Net.h"

#include "engine/core/scene.h"
#include "engine/lua/lua.h"
#include "framework/net/tcp/TCPSocketClient.h"
#include "framework/util/log/LogDebug.h"

using namespace engine;

DESCRIBE(Dravo::Script::ConnectErrorCode) { VALUES(Unknow, Success, Error, Lost) }
DESCRIBE(Dravo::Script::CONNECT_TYPE) { VALUES(Connect_Type_UDP, Connect_Type_TCP, Connect_Type_Max) }
DESCRIBE(Dravo::Script::SocketMessageReceived) { FIELDS(PacketID, Message, Length) }
DESCRIBE(Dravo::Base::NetData) {
    FIELDS(m_srcEndPoint, m_dstEndPoint, m_keyModule, m_keyAction, m_sid)
    VIEWS(bytes)
    METHODS(GetClassID, SetClassID)
}
DESCRIBE(Dravo::Script::Net, Component) {
    STATICS(STATIC_MAX_LOOP)
    CONSTANTS(MAX_ACTION_MODULE_MSG, MESSAGE_HEAD_LEN, MAX_CACHE_SIZE)
    VIEWS(isConnected, recvMessageCount, m_nCurSocketID)
    METHODS(RegistMessageFunction, Connect, ReConnect, Disconnect, SendMessage, ProccessMessage, CheckConnectError, executePacket,
            HandleMessage)
}

namespace Dravo::Script {
using namespace Base;

static void Recycle(ThreadQueue<NetData>& spares, MessageNode node) {
    if (node->item.Data->item.size > 65536) node->item.Data = nullptr;  // a hundred spare ones could fill the memory
    if (spares.Size() < Net::MAX_CACHE_SIZE) spares.Push(std::move(node));
}

static MessageNode SpareNode(ThreadQueue<NetData>& spares) {
    auto node = spares.Pop();
    return node ? std::move(node) : std::make_unique<QueueNode<NetData>>();
}

void Net::Awake() {
    REPLACEABLE(Awake);
    KeepAcrossScenes(object);
    classOf<SOCKET_ERROR>.Ready();  // the client's threads ask for its names
}

bool Net::isConnected() const {
    std::lock_guard lock(m_state);
    return m_isConnected;
}

static int64_t Weight(const NetData& message) { return message.Data->item.size + 256; }

MessageNode Net::NextMessage() {
    auto node = m_oRecieveQueue.Pop();
    if (node) m_waiting -= Weight(node->item);
    return node;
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
    if (m_Port == 0) return Pend(ConnectErrorCode::Lost);
    Retire();

    auto client = std::make_shared<TCPSocketClient>();
    client->SetSink(this);
    {
        std::lock_guard lock(m_state);
        client->SetSocketID(++socketID);
        m_eReason = SOCKET_ERROR_NON;
        m_CurrentSocketClient = client;
    }
    LogDebug::LogWarning(Format("Connect Socket, socketID:{}", socketID), "Net Debug");
    ReConnect(m_IP, m_Port);
}

void Net::ReConnect(const std::string& ip, int port) {
    REPLACEABLE(ReConnect, ip, port);
    auto client = m_CurrentSocketClient;
    if (!client) {
        Pend(ConnectErrorCode::Error);
        return LogError(Format("connecting {}:{}, there is no connection to renew", ip, port));
    }
    client->Mute();  // first, or its news would be taken for the new attempt's
    Pend(ConnectErrorCode::Unknow);
    client->CreateConnection(ip, port);
}

void Net::Pend(ConnectErrorCode code) {
    std::lock_guard lock(m_state);
    m_ConnErrorCode = code;
}

// From here on nothing that the client's threads report is heard.
void Net::Retire() {
    Client client;
    {
        std::lock_guard lock(m_state);
        client.swap(m_CurrentSocketClient);
        m_isConnected = false;
    }
    if (!client) return;
    client->Disconnect();
    m_SocketList.Add(std::move(client));
}

void Net::Disconnect() {
    REPLACEABLE(Disconnect);
    m_LuaConnectCallback = nullptr;
    Retire();
    while (auto node = NextMessage()) Recycle(m_oRecieveRecycle, std::move(node));
}

void Net::SendMessage(uint8_t srcEndPoint, uint8_t dstEndPoint, uint16_t keyModule, uint32_t keyAction, const std::string& messageBuffer) {
    REPLACEABLE(SendMessage, srcEndPoint, dstEndPoint, keyModule, keyAction, messageBuffer);
    if (!m_CurrentSocketClient) return;
    auto node = SpareNode(m_oSendRecycle);
    node->item.BuildMessage(srcEndPoint, dstEndPoint, keyModule, keyAction, messageBuffer);
    m_CurrentSocketClient->Send(std::move(node));
}

void Net::Update() {
    REPLACEABLE(Update);
    for (int i = 0; i < m_SocketList.count(); ++i)
        if (m_SocketList[i]->CanClose()) {
            m_SocketList.Take(i)->Close();
            break;  // one a frame
        }
    if (m_CurrentSocketClient) m_CurrentSocketClient->Update();
    ProccessMessage();
}

void Net::ProccessMessage() {
    REPLACEABLE(ProccessMessage);
    CheckConnectError();
    if (!m_CurrentSocketClient || !m_MessageFunc) return;
    m_delivered = 0;
    do {
        auto node = NextMessage();
        if (!node) break;
        executePacket(node->item);
        ++m_delivered;
        Recycle(m_oRecieveRecycle, std::move(node));
    } while (m_delivered < STATIC_MAX_LOOP && m_CurrentSocketClient && m_MessageFunc);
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
    REPLACEABLE(executePacket, message);
    if (message.GetClassID() != socketID) return LogWarning("executePacket: Ignore the old connection data");
    auto deliver = [&](uint32_t session) {
        HandleMessage(message.m_srcEndPoint, message.m_dstEndPoint, message.m_keyModule, message.m_keyAction, session, message.bytes());
    };
    if (message.m_keyAction >= NetData::MAX_ACTION_MODULE_MSG) {
        try {
            deliver(0);
        } catch (const LuaError& e) {
            LogError(e.what());
        }
        return;
    }
    try {
        deliver(message.m_sid);
    } catch (const std::exception& e) {
        LogWarning(Format("协议进行Action类型解析失败: {}。将当作普通协议处理。Module={}, ID={}", e.what(), message.m_keyModule,
                          message.m_keyAction));
    }
}

void Net::HandleMessage(uint8_t source, uint8_t destination, uint16_t module, uint32_t action, uint32_t session, const std::string& body) {
    REPLACEABLE(HandleMessage, source, destination, module, action, session, body);
    m_MessageFunc(source, destination, module, action, session, body);
}

void Net::OnDestroy() {
    REPLACEABLE(OnDestroy);
    m_MessageFunc = nullptr;
    Disconnect();
    for (auto& client : m_SocketList) client->Close();
    m_SocketList.clear();
}

// ---- on the client's threads -------------------------------------------------------------------------------------------

void Net::OnReceive(uint32_t nSocketID, const char* buffer, int nOffset, int size) {
    std::lock_guard lock(m_state);
    if (!IsCurrent(nSocketID)) return;
    auto node = SpareNode(m_oRecieveRecycle);
    if (!node->item.ParseData(buffer, size, nOffset, m_oRecieveMemPool)) return;
    node->item.SetClassID(nSocketID);
    m_waiting += Weight(node->item);
    m_oRecieveQueue.Push(std::move(node));
}

void Net::OnConnect(uint32_t nSocketID) {
    std::lock_guard lock(m_state);
    if (!IsCurrent(nSocketID)) return;
    m_isConnected = true;
    m_eReason = SOCKET_ERROR_NON;  // not what ended the connection that this one renews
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
        if (IsCurrent(nSocketID)) {
            if (eReason != SOCKET_ERROR_NON) m_eReason = eReason;
            m_ConnErrorCode = ConnectErrorCode::Error;
        } else if (m_CurrentSocketClient) {
            text += Format(",current socket id:{}, error occur socket id:{}", socketID, nSocketID);
        } else {
            text += Format(",ISocketClient 未初始化, socket id:{}", nSocketID);
        }
    }
    LogDebug::LogError(text, "Net Debug");
}

void Net::OnFinishSendData(MessageNode node) {
    std::lock_guard lock(m_state);
    Recycle(m_oSendRecycle, std::move(node));
}

}
