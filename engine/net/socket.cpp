#include "engine/net/socket.h"
#include "engine/core/object.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstring>
#include <future>
#include <thread>

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace engine {

using Clock = std::chrono::steady_clock;

SocketError::SocketError(int code) : Error(std::strerror(code)), code(code) {}

std::string SocketError::name() const {
    const char* text = code ? strerrorname_np(code) : nullptr;
    return text ? text : "SocketError";
}

bool SocketAddress::v6() const { return reinterpret_cast<const sockaddr*>(bytes.data())->sa_family == AF_INET6; }

std::string SocketAddress::text() const {
    char out[NI_MAXHOST] = "";
    getnameinfo(reinterpret_cast<const sockaddr*>(bytes.data()), static_cast<socklen_t>(bytes.size()), out, sizeof out, nullptr, 0,
                NI_NUMERICHOST);
    return out;
}

static std::vector<SocketAddress> Ask(const std::string& host, int port) {
    if (port < 0 || port > 65535) throw SocketError(EINVAL, Format("{} is not a port", port));
    addrinfo hints{}, *found = nullptr;
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_NUMERICSERV;
    if (int failure = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found))
        throw SocketError(0, host + ": " + gai_strerror(failure));
    std::vector<SocketAddress> out;
    for (auto* one = found; one; one = one->ai_next) out.push_back({{reinterpret_cast<char*>(one->ai_addr), one->ai_addrlen}});
    freeaddrinfo(found);
    return out;
}

std::vector<SocketAddress> Resolve(const std::string& host, int port) {
    if (!OnMainThread()) return Ask(host, port);
    std::packaged_task<std::vector<SocketAddress>()> asking([=] { return Ask(host, port); });
    auto answer = asking.get_future();
    std::thread(std::move(asking)).detach();
    if (answer.wait_for(std::chrono::seconds(3)) != std::future_status::ready) throw SocketError(0, host + ": no answer to the look-up");
    return answer.get();
}

bool SupportsIPv6() {
    int file = socket(AF_INET6, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (file >= 0) close(file);
    return file >= 0;
}

Socket::~Socket() {
    if (file >= 0) close(file);
}

void Socket::Shutdown() {
    shut = true;
    std::lock_guard lock(closing);
    if (file >= 0) shutdown(file, SHUT_RDWR);  // also while connecting; a connection that has failed just says so
}

SocketWait Socket::Connect() {
    int failure = 0;
    while (true) {
        if (connecting) {
            sockaddr_storage peer;
            socklen_t size = sizeof peer, length = sizeof failure;
            if (getpeername(file, reinterpret_cast<sockaddr*>(&peer), &size) == 0) return {};
            getsockopt(file, SOL_SOCKET, SO_ERROR, &failure, &length);
            if (!failure && !shut) return {file, POLLOUT};
            connecting = false;
        }
        std::lock_guard lock(closing);
        if (shut) throw SocketError(ECANCELED);
        if (addresses.empty()) throw SocketError(failure ? failure : EDESTADDRREQ);
        auto address = std::move(addresses.front());
        addresses.erase(addresses.begin());
        if (file >= 0) close(file);
        file = socket(address.v6() ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (file < 0) {
            failure = errno;
            continue;
        }
        int on = 1;
        setsockopt(file, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // Where others follow, one that doesn't answer is given up after three seconds instead of two minutes.
        if (!addresses.empty()) setsockopt(file, IPPROTO_TCP, TCP_SYNCNT, &on, sizeof on);
        if (connect(file, reinterpret_cast<const sockaddr*>(address.bytes.data()), static_cast<socklen_t>(address.bytes.size())) == 0)
            return {};
        failure = errno;
        connecting = failure == EINPROGRESS;
        if (connecting) return {file, POLLOUT};
    }
}

SocketWait Socket::Send(const char* data, size_t size, size_t& sent) {
    ssize_t count = send(file, data, size, MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN && errno != EINTR) throw SocketError(errno);
    if (count < 0) return {file, POLLOUT};
    sent = static_cast<size_t>(count);
    return {};
}

SocketWait Socket::Receive(char* buffer, size_t size, size_t& got) {
    ssize_t count = recv(file, buffer, size, 0);
    if (count < 0 && errno != EAGAIN && errno != EINTR) throw SocketError(errno);
    if (count < 0) return {file, POLLIN};
    got = static_cast<size_t>(count);
    return {};
}

DatagramSocket::DatagramSocket(const SocketAddress& peer)
    : file(socket(peer.v6() ? AF_INET6 : AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    if (file >= 0 && connect(file, reinterpret_cast<const sockaddr*>(peer.bytes.data()), static_cast<socklen_t>(peer.bytes.size())) == 0)
        return;
    int failure = errno;
    if (file >= 0) close(file);
    throw SocketError(failure);
}

DatagramSocket::~DatagramSocket() { close(file); }

bool DatagramSocket::Send(std::string_view datagram) {
    return send(file, datagram.data(), datagram.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(datagram.size());
}

SocketWait DatagramSocket::Receive(std::string& datagram) {
    char buffer[65536];
    ssize_t count = recv(file, buffer, sizeof buffer, 0);
    if (shut) throw SocketError(ECANCELED);
    if (count < 0 && errno != EAGAIN && errno != EINTR && errno != ECONNREFUSED) throw SocketError(errno);  // nobody there yet: it may come
    if (count < 0) return {file, POLLIN};
    datagram.assign(buffer, static_cast<size_t>(count));
    return {};
}

void DatagramSocket::Shutdown() {
    shut = true;
    shutdown(file, SHUT_RDWR);
}

// Threads may still talk, or end, while the process does: the library then keeps what they need.
[[maybe_unused]] static const int tlsStays = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

static SSL_CTX* TlsSettings() {
    static SSL_CTX* settings = [] {
        std::signal(SIGPIPE, SIG_IGN);  // a TLS write to a closed connection would end the process
        SSL_CTX* made = SSL_CTX_new(TLS_client_method());
        SSL_CTX_set_default_verify_paths(made);
        SSL_CTX_set_verify(made, SSL_VERIFY_PEER, nullptr);
        SSL_CTX_set_mode(made, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
        SSL_CTX_set_options(made, SSL_OP_IGNORE_UNEXPECTED_EOF);  // the readers know how much must come
        return made;
    }();
    return settings;
}

TlsSocket::TlsSocket(std::vector<SocketAddress> to, std::string host) : Socket(std::move(to)), host(std::move(host)) {}

TlsSocket::~TlsSocket() { SSL_free(tls); }

SocketWait TlsSocket::Wanted(int result, const char* doing) {
    int error = SSL_get_error(tls, result);
    if (error == SSL_ERROR_WANT_READ) return {file, POLLIN};
    if (error == SSL_ERROR_WANT_WRITE) return {file, POLLOUT};
    int code = error == SSL_ERROR_SYSCALL ? errno : 0;
    long refused = ready ? X509_V_OK : SSL_get_verify_result(tls);
    char text[256];
    ERR_error_string_n(ERR_get_error(), text, sizeof text);
    ready = false;
    const char* why = refused != X509_V_OK ? X509_verify_cert_error_string(refused) : code ? std::strerror(code) : text;
    throw TlsError(code, Format("TLS {}: {}", doing, why));
}

SocketWait TlsSocket::Connect() {
    if (!connected) {
        if (auto wait = Socket::Connect(); wait.events) return wait;
        connected = true;
        tls = SSL_new(TlsSettings());
        SSL_set_fd(tls, file);
        auto* checks = SSL_get0_param(tls);
        if (!X509_VERIFY_PARAM_set1_ip_asc(checks, host.c_str())) {  // it is a name
            X509_VERIFY_PARAM_set1_host(checks, host.data(), host.size());
            SSL_set_tlsext_host_name(tls, host.c_str());
        }
    }
    ERR_clear_error();
    int result = SSL_connect(tls);
    if (result != 1) return Wanted(result, "handshake");
    ready = true;
    return {};
}

SocketWait TlsSocket::Send(const char* data, size_t size, size_t& sent) {
    if (!ready) throw SocketError(ENOTCONN);
    ERR_clear_error();
    int result = SSL_write_ex(tls, data, size, &sent);
    return result == 1 ? SocketWait{} : Wanted(result, "send");
}

SocketWait TlsSocket::Receive(char* buffer, size_t size, size_t& got) {
    if (!ready) throw SocketError(ENOTCONN);
    ERR_clear_error();
    int result = SSL_read_ex(tls, buffer, size, &got);
    if (result == 1) return {};
    if (SSL_get_error(tls, result) != SSL_ERROR_ZERO_RETURN) return Wanted(result, "receive");
    got = 0;
    return {};
}

static int Left(Clock::time_point until) {
    if (until == Clock::time_point::max()) return -1;
    auto left = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now()).count();
    return static_cast<int>(std::clamp<int64_t>(left, 0, 1 << 30));
}

static Clock::time_point After(float seconds) {
    return seconds > 0 ? Clock::now() + std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6)) : Clock::time_point::max();
}

void RunSocketStep(const SocketStep& step, float timeout) {
    auto until = After(timeout);
    while (true) {
        SocketWait wait = step();
        if (!wait.events) return;
        pollfd one{wait.file, wait.events, 0};
        int left = Left(until);
        if (left == 0 || poll(&one, 1, left) == 0) throw SocketError(ETIMEDOUT);
    }
}

namespace {

class SocketThread {
public:
    struct Job {
        SocketStep step;
        Clock::time_point until;
        std::function<void(const SocketError*)> done;
        SocketWait wait;
    };
    static std::atomic<bool> gone;  // outlives the thread

    SocketThread() {
        if (pipe2(wake, O_NONBLOCK | O_CLOEXEC) != 0) throw SocketError(errno);
        thread = std::thread([this] { Run(); });
    }

    void End() {
        gone = true;
        stop = true;
        Wake();
        thread.join();
    }

    void Add(Job job) {
        {
            std::lock_guard lock(mutex);
            fresh.push_back(std::move(job));
        }
        Wake();
    }

private:
    void Wake() { [[maybe_unused]] auto written = write(wake[1], "", 1); }

    // False once the job is through.
    static bool Advance(Job& job) {
        auto end = [&](const SocketError* error) {
            job.step = nullptr;  // lets go of the socket first
            Guarded("socket", [&] { job.done(error); });
        };
        try {
            job.wait = job.step();
            if (job.wait.events && Left(job.until) != 0) return true;
            if (job.wait.events) throw SocketError(ETIMEDOUT);
            end(nullptr);
        } catch (const SocketError& e) {
            end(&e);
        } catch (const std::exception& e) {
            SocketError other(0, e.what());
            end(&other);
        }
        return false;
    }

    void Run() {
        std::vector<Job> jobs;
        std::vector<pollfd> files;
        while (!stop) {
            {
                std::lock_guard lock(mutex);
                std::move(fresh.begin(), fresh.end(), std::back_inserter(jobs));
                fresh.clear();
            }
            std::erase_if(jobs, [&](Job& job) {
                bool fresh = !job.wait.events;
                pollfd one{job.wait.file, job.wait.events, 0};
                return (fresh || Left(job.until) == 0 || poll(&one, 1, 0) != 0) && !Advance(job);
            });
            files.assign(1, {wake[0], POLLIN, 0});
            int left = -1;
            for (auto& job : jobs) {
                files.push_back({job.wait.file, job.wait.events, 0});
                if (int its = Left(job.until); its >= 0 && (left < 0 || its < left)) left = its;
            }
            poll(files.data(), files.size(), left);
            for (char bytes[64]; read(wake[0], bytes, sizeof bytes) > 0;) {}
        }
    }

    int wake[2];
    std::thread thread;
    std::atomic<bool> stop = false;
    std::mutex mutex;
    std::vector<Job> fresh;  // under `mutex`
};

std::atomic<bool> SocketThread::gone = false;

}

void RunSocketStepLater(SocketStep step, float timeout, std::function<void(const SocketError*)> done) {
    static SocketThread& thread = *new SocketThread;  // never destroyed: a worker may outlive the end of main
    static const int ends [[maybe_unused]] = std::atexit([] { thread.End(); });
    if (!SocketThread::gone) thread.Add({std::move(step), After(timeout), std::move(done), {}});
}

}
