/*
 * Runs one client connection over datagrams. A chain of receive callbacks fills mRecvQueue, a send
 * thread empties m_QueueToSend, and the owner's Update does the protocol work between them. Update
 * repeats the handshake until an answer brings the conversation number, then feeds datagrams to
 * mKcp and hands whole messages to the sink. What the other threads touch lives in Line, which a
 * pending receive keeps alive. The send thread has only a raw pointer to it, so EndLine must join
 * that thread before it lets the line go.
 */
#include "framework/net/tcp/UDPSocketClient.h"

#include "engine/core/clock.h"
#include "engine/core/describe.h"
#include "engine/net/socket.h"

#include <chrono>
#include <condition_variable>
#include <cstring>
#include <thread>

// A script may name more bytes than it gives.
static int Meant(const std::string& bytes, int size) { return std::clamp(size, 0, int(bytes.size())); }

DESCRIBE(Dravo::Base::cliEvent) { VALUES(Connected, ConnectFailed, Disconnect, RcvMsg) }
DESCRIBE(Dravo::Base::UDPSocketClient) {
    METHOD(New, [] { return std::make_shared<Self>(); })
    METHODS(CreateConnection, SetSocketID, Disconnect, Close, CanClose, Update, iclock)
    METHOD(Send, [](const std::shared_ptr<Self>& self, const std::string& data, int nSize) { self->Send(data.data(), Meant(data, nSize)); })
    METHOD(dump_bytes, [](const std::string& buf, int size) { return Self::dump_bytes(buf.data(), Meant(buf, size)); })
}

namespace Dravo::Base {
using namespace engine;

// The lengths are given because a view made from a plain literal would end at the handshake's
// first zero byte.
constexpr std::string_view Handshake("\0\0\0\0", 4), Heartbeat("\1\1\1\1", 4), Goodbye("\2\2\2\2", 4);

struct UDPSocketClient::Line : std::enable_shared_from_this<Line> {
    explicit Line(const SocketAddress& server) : socket(server) {}

    DatagramSocket socket;
    SwitchQueue<std::string> mRecvQueue;
    ThreadDataSwap m_oSendDataSwap;
    std::mutex lock;
    std::condition_variable wake;
    std::deque<Buffer> m_QueueToSend;
    std::atomic<bool> m_Abort = false, m_bRunSend = false, mConnectSucceed = false;
    std::thread m_ThreadSend;

    // Arms one receive, and its completion arms the next, so the chain ends at the first error or
    // after m_Abort. Both functions hold the line, which therefore lives until the pending step is
    // over.
    void ReceiveNext() {
        auto datagram = std::make_shared<std::string>();
        RunSocketStepLater([self = shared_from_this(), datagram] { return self->socket.Receive(*datagram); }, 0,
                           [self = shared_from_this(), datagram](const SocketError* error) {
                               if (error || self->m_Abort) return;
                               self->mRecvQueue.Push(std::move(*datagram));
                               self->ReceiveNext();
                           });
    }

    void ThreadSend() {
        while (true) {
            Buffer buffer;
            {
                std::unique_lock hold(lock);
                wake.wait_for(hold, std::chrono::seconds(2), [&] { return m_Abort || !m_QueueToSend.empty(); });
                // The queue is asked before m_Abort, so what was queued before the abort is still
                // sent and the loop ends only once the queue is empty.
                if (m_QueueToSend.empty()) {
                    if (m_Abort) break;
                } else {
                    buffer = std::move(m_QueueToSend.front());
                    m_QueueToSend.pop_front();
                }
            }
            if (!buffer) {  // nothing has been said for long
                // Sent without the lock, so PushSend never waits for the socket.
                socket.Send(mConnectSucceed ? Heartbeat : Handshake);
                continue;
            }
            if (!socket.Send({buffer->item.data.get(), size_t(buffer->item.nLen)})) LogError("Send message error: num==");
            // Only this thread pushes to the recycle queue and only PushSend, through Update, pops
            // from it, as ThreadQueue demands.
            m_oSendDataSwap.Recycle(std::move(buffer));
        }
        m_bRunSend = false;
    }
};

uint32_t UDPSocketClient::iclock() {
    REPLACEABLE_STATIC(iclock);
    return uint32_t(Time::wallMilliseconds());
}

void UDPSocketClient::CreateConnection(const std::string& serverAddress, int port) {
    REPLACEABLE(CreateConnection, serverAddress, port);
    EndLine();
    line = std::make_shared<Line>(Resolve(serverAddress, port).front());
    mNeedUpdateFlag = false;
    mInConnectStage = true;
    // With zero as the last send time, the first Connecting normally sends a handshake at once
    // instead of waiting for RESEND_CONNECT.
    mNextUpdateTime = mLastSendTime = 0;
    mConnectStartTime = mLastReceiveTime = iclock();
    line->ReceiveNext();
    // Set before the thread starts, so that CanClose can't say yes too early and the thread's own
    // false comes last.
    line->m_bRunSend = true;
    line->m_ThreadSend = std::thread([line = line.get()] { line->ThreadSend(); });
}

void UDPSocketClient::Send(MessageNode) { throw Error("public void Send(QueueNode<NetData> node) not implemented!"); }

void UDPSocketClient::Send(const char* data, int nSize) {
    if (!line || !line->mConnectSucceed) return;
    if (!mKcp) return LogWarning("TCP::Send()-->mKcp==null");
    mKcp->Send({data, size_t(nSize)});
    // Makes the next Connected update mKcp at once, even if mNextUpdateTime is still ahead.
    mNeedUpdateFlag = true;
}

void UDPSocketClient::Disconnect() {
    REPLACEABLE(Disconnect);
    StopSending();
}

// What is queued still goes out, a goodbye above all.
void UDPSocketClient::StopSending() {
    if (!line) return;
    line->mConnectSucceed = false;
    {
        // The flag is atomic, yet it needs the lock: set between the sender's check and its sleep,
        // it would go unnoticed until the two seconds are over.
        std::lock_guard hold(line->lock);
        line->m_Abort = true;
    }
    line->wake.notify_all();
    mInConnectStage = false;
}

void UDPSocketClient::Close() {
    REPLACEABLE(Close);
    EndLine();
    m_socketSink = nullptr;
}

// Does nothing without a line, so it may be called repeatedly. The join blocks until the queue has
// been sent, and the socket must stay open until then.
void UDPSocketClient::EndLine() {
    if (!line) return;
    StopSending();
    if (line->m_ThreadSend.joinable()) line->m_ThreadSend.join();
    line->socket.Shutdown();
    line = nullptr;
    mKcp = nullptr;
}

bool UDPSocketClient::CanClose() const {
    REPLACEABLE(CanClose);
    return !line || !line->m_bRunSend;
}

void UDPSocketClient::PushSend(std::string_view data) {
    // Brings used buffers back first, so that Aloc can find them. The pool has no lock and belongs
    // to the owner's thread.
    line->m_oSendDataSwap.Update();
    auto buffer = line->m_oSendDataSwap.Aloc(int(data.size()));
    std::memcpy(buffer->item.data.get(), data.data(), data.size());
    buffer->item.nLen = int(data.size());
    {
        std::lock_guard hold(line->lock);
        line->m_QueueToSend.push_back(std::move(buffer));
    }
    line->wake.notify_all();
}

void UDPSocketClient::Fail(SOCKET_ERROR reason) {
    // Stops the line before telling the sink, which may close or reconnect from inside the call.
    Disconnect();
    if (m_socketSink) m_socketSink->OnConnectError(m_nSocketID, reason);
}

void UDPSocketClient::Update() {
    REPLACEABLE(Update);
    if (!line) return;
    uint32_t now = iclock();
    ++mCurFrame;
    if (mInConnectStage) Connecting(now);
    // The line is looked at again because Connecting may have called a sink that closed it. A
    // fresh connection goes on to Connected in the same Update.
    if (line && line->mConnectSucceed) Connected(now);
}

void UDPSocketClient::Connecting(uint32_t now) {
    // Unsigned subtraction survives the clock's wrap: from 4294967196 to 100 it gives 200 ms.
    if (now - mConnectStartTime > CONNECT_TIMEOUT) return Fail(SOCKET_ERROR_CONNECT_FAIL);
    if (now - mLastSendTime > RESEND_CONNECT) {
        mLastSendTime = now;
        PushSend(Handshake);
    }
    mLastReceiveTime = now;
    mLasRecieveFrame = mCurFrame;
    line->mRecvQueue.Switch();
    if (line->mRecvQueue.Empty()) return;
    auto answer = line->mRecvQueue.Pop();
    if (answer.size() < 4) return;
    uint32_t conversation = 0;
    // The lowest byte comes first: 1, 2, 0, 0 gives 513.
    for (size_t i = 0; i < 4; ++i) conversation |= uint32_t(uint8_t(answer[i])) << 8 * i;
    if (conversation == 0) throw Error("inlvaid connect back packet");
    mKcp = std::make_unique<ReliableLink>(conversation, [this](std::string_view datagram) { PushSend(datagram); });
    mKcp->NoDelay(10, 2);
    mInConnectStage = false;
    line->mConnectSucceed = true;
    if (m_socketSink) m_socketSink->OnConnect(m_nSocketID);
}

void UDPSocketClient::Connected(uint32_t now) {
    process_recv_queue(now);
    if (!line || !line->mConnectSucceed) return;
    // The signed difference works across the wrap: with now 5 and the next update at 4294967290 it
    // is 11, so the update is due.
    if (mNeedUpdateFlag || int32_t(now - mNextUpdateTime) >= 0) {
        mKcp->Update(now);
        mNextUpdateTime = mKcp->Check(now);
        mNeedUpdateFlag = false;
    }
    // Both limits must be passed. After a minute's pause the time is long over, but few frames
    // have run, so waiting datagrams still get their chance.
    if (now - mLastReceiveTime > RECEIVE_TIMEOUT && mCurFrame - mLasRecieveFrame > RECEIVE_FRAME_OUT) {
        // Queued before Fail sets m_Abort, because the sender still empties the queue after that.
        PushSend(Goodbye);
        LogWarning("send disconnect data....");
        return Fail(SOCKET_ERROR_CLIENT_HANDSHAKE_TIMEOUT);
    }
    // Only handshakes and heartbeats set mLastSendTime, so heartbeats go out even while messages
    // flow.
    if (now - mLastSendTime > RESEND_HEART) {
        mLastSendTime = now;
        PushSend(Heartbeat);
    }
}

void UDPSocketClient::process_recv_queue(uint32_t now) {
    auto current = line;  // a sink may end the connection
    auto& queue = current->mRecvQueue;
    queue.Switch();
    if (queue.Empty()) return;
    mLastReceiveTime = now;
    mLasRecieveFrame = mCurFrame;
    while (!queue.Empty() && current->mConnectSucceed) {
        auto datagram = queue.Pop();
        mNeedUpdateFlag = true;
        if (datagram == Goodbye) {
            LogWarning("recive disconnect data....");
            current->mConnectSucceed = false;
            if (m_socketSink) m_socketSink->OnConnectError(m_nSocketID, SOCKET_ERROR_SERVER_HANDSHAKE_DISCONNECT);
            return;
        }
        if (datagram.size() <= 4) continue;  // a heartbeat
        mKcp->Input(datagram);
        // Checked anew for each message, since the sink may have closed or replaced the line. In
        // that case current is still the old one, with its flag cleared.
        while (current->mConnectSucceed && mKcp && mKcp->PeekSize() >= 0) {
            if (mKcp->PeekSize() > LargestMessage) return Fail(SOCKET_ERROR_CONNECT_ERROR);
            auto message = *mKcp->Receive();
            if (m_socketSink) m_socketSink->OnReceive(m_nSocketID, message.data(), 0, int(message.size()));
        }
    }
}

std::string UDPSocketClient::dump_bytes(const char* buf, int size) {
    std::string text;
    // Without the cast, bytes above 127 could come out negative; 1 and 255 give "1 255 ".
    for (int i = 0; i < size; ++i) text += std::to_string(uint8_t(buf[i])) + " ";
    return text;
}

}
