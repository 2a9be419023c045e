#pragma once
// A connection over datagrams: a handshake that gives the conversation's number, then messages that are repeated until they
// arrive. Connections of this kind are switched off, and the scripts' messages don't travel over it.
#include "engine/net/reliable.h"
#include "framework/net/tcp/SocketClient.h"

namespace Dravo::Base {

enum class cliEvent { Connected, ConnectFailed, Disconnect, RcvMsg };  // the scripts'

// Datagrams need no frames.
class UDPPacker : public IPacker {
public:
    ThreadQueue<ByteData>& RecvQueue() override { return m_recvQueue; }
    int Pack(const char*, int, int, ByteData&, int) override { return 0; }
    int Unpack(const char*, int, MemPool&) override { return 0; }

private:
    ThreadQueue<ByteData> m_recvQueue;
};

class UDPSocketClient : public ISocketClient, public std::enable_shared_from_this<UDPSocketClient> {
public:
    static constexpr uint32_t CONNECT_TIMEOUT = 5000, RESEND_CONNECT = 500, RECEIVE_TIMEOUT = 10'000, RESEND_HEART = 1000;  // ms
    static constexpr uint32_t RECEIVE_FRAME_OUT = 300;
    static constexpr int BufferSize = 8192, LargestMessage = 2 * BufferSize;

    ~UDPSocketClient() override { EndLine(); }
    void CreateConnection(const std::string& serverAddress, int port) override;
    void SetSink(ISocketSink* sink) override { m_socketSink = sink; }
    void SetSocketID(uint32_t nSocketID) override { m_nSocketID = nSocketID; }
    [[noreturn]] void Send(MessageNode node) override;  // throws Error
    void Send(const char* data, int nSize);
    void Disconnect() override;
    void Close() override;
    bool CanClose() const override;
    void Update() override;
    static uint32_t iclock();  // milliseconds; wraps
    static std::string dump_bytes(const char* buf, int size);

private:
    struct Line;  // what the threads share
    void StopSending();
    void EndLine();
    void Connecting(uint32_t now);
    void Connected(uint32_t now);
    void process_recv_queue(uint32_t now);
    void PushSend(std::string_view data);
    void Fail(SOCKET_ERROR reason);

    std::shared_ptr<Line> line;
    std::unique_ptr<engine::ReliableLink> mKcp;
    ISocketSink* m_socketSink = nullptr;
    uint32_t m_nSocketID = 0;
    bool mNeedUpdateFlag = false, mInConnectStage = false;
    uint32_t mNextUpdateTime = 0, mConnectStartTime = 0, mLastSendTime = 0, mLastReceiveTime = 0;
    uint32_t mCurFrame = 0, mLasRecieveFrame = 0;
};

}
