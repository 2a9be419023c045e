#pragma once
// TCP connections, plain and with TLS, and one thread that waits for as many of them as there are.
#include "engine/core/log.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

struct ssl_st;

namespace engine {

struct SocketError : Error {
    int code;  // errno; 0 when the failure has no number (an unknown name, TLS)
    SocketError(int code, const std::string& what) : Error(what), code(code) {}
    explicit SocketError(int code);
    std::string name() const;  // "ECONNREFUSED"
};

struct TlsError : SocketError {  // the connection is there, but not to be trusted or understood
    using SocketError::SocketError;
};

struct SocketAddress {
    std::string bytes;  // as the system holds it
    bool v6() const;
    std::string text() const;  // "127.0.0.1"
};
// In the resolver's order; blocks while it asks, but the main thread for three seconds at most. Throws SocketError when the name is
// unknown or the port none.
std::vector<SocketAddress> Resolve(const std::string& host, int port);
bool SupportsIPv6();

// What an operation has to wait for; no events: it is through.
struct SocketWait {
    int file = -1;
    short events = 0;
};

// One connection. An operation never blocks: call it again when what it names has come. Each throws SocketError when it fails.
// One thread may send while another receives; Shutdown is for any thread and wakes both. The destructor closes.
class Socket {
public:
    explicit Socket(std::vector<SocketAddress> to) : addresses(std::move(to)) {}
    virtual ~Socket();
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    virtual SocketWait Connect();                                          // tries the addresses in turn
    virtual SocketWait Send(const char* data, size_t size, size_t& sent);  // part of it, at least a byte
    virtual SocketWait Receive(char* buffer, size_t size, size_t& got);    // got 0: the peer has closed
    void Shutdown();

protected:
    std::atomic<int> file = -1;

private:
    std::vector<SocketAddress> addresses;  // those not tried yet
    bool connecting = false;
    std::atomic<bool> shut = false;
    std::mutex closing;  // no shutdown of a file that has just been closed
};

// With TLS on top: the certificate's chain, dates and host name must be right. One thread at a time.
class TlsSocket : public Socket {
public:
    TlsSocket(std::vector<SocketAddress> to, std::string host);
    ~TlsSocket() override;

    SocketWait Connect() override;  // with the handshake
    SocketWait Send(const char* data, size_t size, size_t& sent) override;
    SocketWait Receive(char* buffer, size_t size, size_t& got) override;

private:
    SocketWait Wanted(int result, const char* doing);
    std::string host;
    ssl_st* tls = nullptr;
    bool connected = false, ready = false;
};

// Datagrams to and from one address. One thread may send while another receives; Shutdown is for any thread and ends the waiting.
class DatagramSocket {
public:
    explicit DatagramSocket(const SocketAddress& peer);
    ~DatagramSocket();
    DatagramSocket(const DatagramSocket&) = delete;
    DatagramSocket& operator=(const DatagramSocket&) = delete;

    bool Send(std::string_view datagram);       // false: the system didn't take it
    SocketWait Receive(std::string& datagram);  // throws SocketError once it is shut
    void Shutdown();

private:
    int file;
    std::atomic<bool> shut = false;
};

// An operation that is repeated until it is through.
using SocketStep = std::function<SocketWait()>;

// Waits in place. Throws what the step throws, and SocketError(ETIMEDOUT) when it has waited so many seconds (0: no limit).
void RunSocketStep(const SocketStep& step, float timeout = 0);

// Waits on the sockets' own thread and then calls `done` there, with what went wrong or none.
void RunSocketStepLater(SocketStep step, float timeout, std::function<void(const SocketError*)> done);

}
