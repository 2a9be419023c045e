#pragma once
// What the scripts talk to the game server through.
#include "engine/core/component.h"
#include "framework/net/tcp/SocketClient.h"

#include <mutex>

namespace Dravo::Script {
using namespace engine;

enum class ConnectErrorCode { Unknow = -1, Success, Error, Lost };  // Unknow: nothing to tell
enum CONNECT_TYPE { Connect_Type_UDP, Connect_Type_TCP, Connect_Type_Max };

struct SocketMessageReceived {
    uint16_t PacketID = 0;
    std::string Message;
    uint16_t Length = 0;
};

// Keeps one connection at a time. What its threads bring is told to the scripts on the main thread, a bounded number of
// messages a frame. Each attempt has an id of its own, so that nothing of an earlier one is mistaken for news.
class Net : public Component, public Base::ISocketSink {
public:
    using MessageFunction =
        Callback<void(uint8_t source, uint8_t destination, uint16_t module, uint32_t action, uint32_t session, const std::string& body)>;
    using ConnectFunction = Callback<void(ConnectErrorCode, Base::SOCKET_ERROR)>;

    static constexpr uint32_t MAX_ACTION_MODULE_MSG = Base::NetData::MAX_ACTION_MODULE_MSG;
    static constexpr int MESSAGE_HEAD_LEN = Base::NetData::MESSAGE_HEAD_LEN;
    static constexpr int MAX_CACHE_SIZE = 100;  // spare nodes a queue
    static inline int STATIC_MAX_LOOP = 50;     // messages a frame

    void RegistMessageFunction(MessageFunction callback);
    void Connect(const std::string& ip, int port, int type, ConnectFunction callback);
    void ReConnect(const std::string& ip, int port);
    void Disconnect();
    void SendMessage(uint8_t srcEndPoint, uint8_t dstEndPoint, uint16_t keyModule, uint32_t keyAction, const std::string& messageBuffer);
    bool isConnected() const;
    int recvMessageCount() const { return m_delivered; }  // in the last frame
    uint32_t m_nCurSocketID() const { return socketID; }  // whose messages are delivered
    void ProccessMessage();
    void CheckConnectError();
    void executePacket(const Base::NetData& message);
    void HandleMessage(uint8_t source, uint8_t destination, uint16_t module, uint32_t action, uint32_t session, const std::string& body);

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    using Client = std::shared_ptr<Base::ISocketClient>;

    void OnReceive(uint32_t nSocketID, const char* buffer, int nOffset, int size) override;
    bool IsFull() const override { return m_waiting > Base::TcpPacker::MaxMessage; }
    void OnConnect(uint32_t nSocketID) override;
    void OnClose(uint32_t nSocketID) override;
    void OnConnectError(uint32_t nSocketID, Base::SOCKET_ERROR eReason) override;
    void OnReconnect(uint32_t nSocketID) override;
    void OnFinishSendData(Base::MessageNode node) override;

    bool IsCurrent(uint32_t nSocketID) const { return m_CurrentSocketClient && nSocketID == socketID; }
    Base::MessageNode NextMessage();
    void Retire();
    void Pend(ConnectErrorCode code);

    // The current connection and what is to be told of it. The client's threads hold this from the test whether they are
    // still meant to the end of what they do. Never held in a call to the client or to a script.
    mutable std::mutex m_state;
    uint32_t socketID = 0;  // written by the main thread only
    ConnectErrorCode m_ConnErrorCode = ConnectErrorCode::Success;
    Base::SOCKET_ERROR m_eReason = Base::SOCKET_ERROR_NON;
    bool m_isConnected = false;

    // Pushed by the client's threads under the lock, and so one at a time; taken by the main thread without it.
    Base::ThreadQueue<Base::NetData> m_oSendRecycle, m_oRecieveQueue;
    Base::ThreadQueue<Base::NetData> m_oRecieveRecycle;  // the other way round
    Base::MemPool m_oRecieveMemPool;                     // for bodies, under the lock
    std::atomic<int64_t> m_waiting = 0;                  // bytes that m_oRecieveQueue takes

    Client m_CurrentSocketClient;  // under the lock. Goes before the queues, which its threads use

    List<Client> m_SocketList;  // earlier ones, until their threads have ended
    ConnectFunction m_LuaConnectCallback;
    MessageFunction m_MessageFunc;
    std::string m_IP = "127.0.0.1";
    int m_Port = 0;
    int m_delivered = 0;
};

}
