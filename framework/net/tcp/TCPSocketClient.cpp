#include "framework/net/tcp/TCPSocketClient.h"

#include "engine/core/describe.h"
#include "engine/data/jobs.h"
#include "engine/net/socket.h"
#include "framework/net/servers/IP.h"
#include "framework/util/log/LogDebug.h"

#include <condition_variable>
#include <deque>
#include <thread>

DESCRIBE(Dravo::Base::SOCKET_ERROR) {
    VALUES(SOCKET_ERROR_NON, SOCKET_ERROR_CONNECT_FAIL, SOCKET_ERROR_CONNECT_CLOSE, SOCKET_ERROR_CONNECT_ERROR, SOCKET_ERROR_NO_CONNECT,
           SOCKET_ERROR_SERVER_DISCONNECT, SOCKET_ERROR_CLIENT_DISCONNECT, SOCKET_ERROR_CLIENT_HANDSHAKE_TIMEOUT,
           SOCKET_ERROR_SERVER_HANDSHAKE_DISCONNECT, SOCKET_ERROR_MAX)
}
DESCRIBE(Dravo::Base::TCPSocketClient) { METHODS(CreateConnection, SetSocketID, Disconnect, Close, CanClose, Update) }

namespace Dravo::Base {
using namespace engine;

constexpr int BufferSize = NetData::MAX_NET_PACKAGE_SIZE + 1024;

struct TCPSocketClient::Attempt : std::enable_shared_from_this<Attempt> {
    Attempt(ISocketSink* sink, uint32_t id) : sink(sink), id(id) {}

    std::shared_ptr<Socket> socket;
    std::atomic<bool> m_Abort = false, m_bRunReceive = false, m_bRunSend = false;

    std::mutex telling;  // held for the whole of each event: none comes after Mute
    ISocketSink* sink;
    const uint32_t id;

    std::mutex starting;  // either the threads have started before Abort, or they never do
    std::thread m_ThreadReceive, m_ThreadSend;

    std::mutex queueLock;
    std::condition_variable wake;
    std::deque<MessageNode> m_QueueToSend;

    TcpPacker m_packer;
    ByteData m_sendBuffer = ByteData::WithRoom(BufferSize);

    bool running() const { return m_bRunReceive || m_bRunSend; }

    template<class F> void Tell(F event) {
        std::lock_guard lock(telling);
        if (sink) event(*sink);
    }

    void Mute() {
        std::lock_guard lock(telling);
        sink = nullptr;
    }

    void ClearQueue() {
        {
            std::lock_guard lock(queueLock);
            m_QueueToSend.clear();
        }
        wake.notify_all();
    }

    void Abort() {
        {
            std::lock_guard lock(starting);
            m_Abort = true;
        }
        ClearQueue();
        if (socket) socket->Shutdown();
    }

    // On a thread of its own: a name server that doesn't answer holds it up for many seconds.
    void Connect(const std::string& server, int port) {
        std::vector<SocketAddress> addresses;
        std::string failure;
        try {
            addresses = Resolve(server, port);
        } catch (const std::exception& e) {
            failure = e.what();
        }
        std::lock_guard lock(starting);
        if (m_Abort) return;
        if (addresses.empty()) {
            LogError(Format("connecting {}:{}, {}", server, port, failure));
            return Tell([&](ISocketSink& to) { to.OnConnectError(id, SOCKET_ERROR_NON); });
        }
        LogWarning(std::string("connection :") + (addresses.front().v6() ? "InterNetworkV6" : "InterNetwork"));
        socket = std::make_shared<Socket>(std::move(addresses));
        LogWarning("CreateConnection：");
        RunSocketStepLater([socket = socket] { return socket->Connect(); }, 0,
                           [self = shared_from_this()](const SocketError* error) { self->Connected(error); });
    }

    void Connected(const SocketError* error) {
        std::lock_guard lock(starting);
        if (m_Abort) return;
        LogWarning("Connected：");
        ClearQueue();  // what was sent too early never arrives
        if (error) {
            LogDebug::LogError(std::string("Connected error:") + error->what(), "Net Debug");
            return Tell([&](ISocketSink& to) { to.OnConnectError(id, SOCKET_ERROR_CONNECT_FAIL); });
        }
        m_bRunReceive = m_bRunSend = true;
        Tell([&](ISocketSink& to) { to.OnConnect(id); });  // before the threads, who may have to tell its end
        m_ThreadReceive = std::thread([self = shared_from_this()] { self->ThreadReceive(); });
        m_ThreadSend = std::thread([self = shared_from_this()] { self->ThreadSend(); });
    }

    void ThreadReceive() {
        MemPool pool;
        char buffer[BufferSize];
        size_t got = 0;
        int reads = 0;
        SocketStep read = [&] { return socket->Receive(buffer, sizeof buffer, got); };
        auto fail = [&](const std::string& text, const std::string& details = "") {
            m_Abort = true;
            LogDebug::LogError("ThreadReceive error:" + text, "Net Debug");
            if (!details.empty()) LogWarning(details);
            Tell([&](ISocketSink& to) { to.OnConnectError(id, SOCKET_ERROR_CONNECT_ERROR); });
        };
        try {
            while (!m_Abort) {
                RunSocketStep(read);
                if (got == 0) {
                    Tell([&](ISocketSink& to) { to.OnClose(id); });
                    break;
                }
                ++reads;
                m_packer.Unpack(buffer, static_cast<int>(got), pool);
                while (auto message = m_packer.RecvQueue().Pop()) {
                    Tell([&](ISocketSink& to) { to.OnReceive(id, message->item.data.get(), 0, message->item.nLen); });
                    pool.Recycle(std::move(message));
                }
                for (bool full = true; full && !m_Abort;) {
                    full = false;
                    Tell([&](ISocketSink& to) { full = to.IsFull(); });
                    if (full) std::this_thread::sleep_for(std::chrono::milliseconds(10));
                }
            }
        } catch (const SocketError& e) {
            fail(e.what(), Format("ThreadReceive error>>:{} {} {} {}", e.code, e.name(), e.what(), reads));
        } catch (const std::exception& e) {
            fail(e.what());
        }
        m_packer.Release(pool);
        m_Abort = true;
        ClearQueue();  // wakes the sending thread, which has nobody left to send to
        m_bRunReceive = false;
    }

    void ThreadSend() {
        while (true) {
            MessageNode node;
            {
                std::unique_lock lock(queueLock);
                wake.wait(lock, [&] { return m_Abort || !m_QueueToSend.empty(); });
                if (m_Abort) break;
                node = std::move(m_QueueToSend.front());
                m_QueueToSend.pop_front();
            }
            try {
                _ThreadSend(node->item.Data->item);
            } catch (const SocketError& e) {
                LogError(Format("Send message error:{}", e.name()));
            } catch (const std::exception& e) {
                LogError(Format("_ThreadSend error:{}", e.what()));
            }
            Tell([&](ISocketSink& to) { to.OnFinishSendData(std::move(node)); });
        }
        m_bRunSend = false;
    }

    // Full frames mean that more follows, so a message that fills its last one ends with a frame of padding.
    void _ThreadSend(const ByteData& message) {
        constexpr int full = NetData::MAX_NET_PACKAGE_SIZE - 1;
        const char* data = message.data.get();
        int length = message.nLen;
        if (length < full) return SendFrame(data, length);
        try {
            for (; length >= full; data += full, length -= full) SendFrame(data, full);
            if (length > 0) SendFrame(data, length);
            else SendFrame("\xDD\xBA\xDD\xBA", NetData::COMBIN_SEND_PADDING_LEN);
        } catch (const SocketError& e) {
            LogError(Format("_ThreadSend error>>:{} {} {} {}", e.code, e.name(), e.what(), e.what()));
        }
    }

    void SendFrame(const char* data, int length) {
        size_t size = static_cast<size_t>(m_packer.Pack(data, 0, length, m_sendBuffer, 0));
        for (size_t at = 0, sent = 0; at < size; at += sent)
            RunSocketStep([&] { return socket->Send(&m_sendBuffer.data[at], size - at, sent); });
    }

    void Join() {
        for (auto* thread : {&m_ThreadReceive, &m_ThreadSend})
            if (thread->joinable()) thread->join();
    }
};

void TCPSocketClient::CreateConnection(const std::string& serverAddress, int port) {
    REPLACEABLE(CreateConnection, serverAddress, port);
    if (!m_attempts.empty()) {
        Mute();  // its end is no news of the new connection
        m_attempts.back()->Abort();
        std::erase_if(m_attempts, [](auto& attempt) {  // those that have ended
            if (attempt->running()) return false;
            attempt->Join();
            return true;
        });
    }
    m_attempts.push_back(std::make_shared<Attempt>(m_socketSink, m_nSocketID));
    Jobs::Run([attempt = m_attempts.back(), server = IP::GetIpV6(serverAddress), port] { attempt->Connect(server, port); });
}

void TCPSocketClient::Send(MessageNode node) {
    if (m_attempts.empty()) return;
    auto& attempt = *m_attempts.back();
    if (attempt.m_Abort) return;  // nobody would ever take it
    {
        std::lock_guard lock(attempt.queueLock);
        attempt.m_QueueToSend.push_back(std::move(node));
    }
    attempt.wake.notify_all();
}

void TCPSocketClient::Mute() {
    if (!m_attempts.empty()) m_attempts.back()->Mute();
}

void TCPSocketClient::Disconnect() {
    REPLACEABLE(Disconnect);
    LogWarning("关闭TCPsocket：");
    if (!m_attempts.empty()) m_attempts.back()->Abort();
}

void TCPSocketClient::Close() {
    REPLACEABLE(Close);
    LogWarning("Close socket：");
    Disconnect();
    EndAttempts();
    m_socketSink = nullptr;
}

void TCPSocketClient::EndAttempts() {
    for (auto& attempt : m_attempts) {
        attempt->Mute();
        attempt->Abort();
        attempt->Join();
    }
    m_attempts.clear();
}

bool TCPSocketClient::CanClose() const {
    REPLACEABLE(CanClose);
    return std::none_of(m_attempts.begin(), m_attempts.end(), [](auto& attempt) { return attempt->running(); });
}

}
