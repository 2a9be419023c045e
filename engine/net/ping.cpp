#include "engine/net/ping.h"

#include <atomic>
#include <cerrno>
#include <cstring>
#include <utility>

#include <arpa/inet.h>
#include <netinet/icmp6.h>
#include <netinet/ip_icmp.h>
#include <sys/socket.h>
#include <time.h>
#include <unistd.h>

namespace engine {
namespace {

struct Echo {
    icmphdr head;
    uint64_t mark;
};

uint16_t Checksum(const Echo& echo) {
    uint16_t words[sizeof echo / 2];
    std::memcpy(words, &echo, sizeof echo);
    uint32_t sum = 0;
    for (uint16_t word : words) sum += word;
    while (sum >> 16) sum = (sum & 0xffff) + (sum >> 16);
    return uint16_t(~sum);
}

double Milliseconds(const timespec& t) { return double(t.tv_sec) * 1e3 + double(t.tv_nsec) / 1e6; }

// Not when we ask, but when it came.
double ArrivalOf(msghdr& message) {
    timespec arrived;
    clock_gettime(CLOCK_REALTIME, &arrived);
    for (auto* note = CMSG_FIRSTHDR(&message); note; note = CMSG_NXTHDR(&message, note))
        if (note->cmsg_level == SOL_SOCKET && note->cmsg_type == SO_TIMESTAMPNS) std::memcpy(&arrived, CMSG_DATA(note), sizeof arrived);
    return Milliseconds(arrived);
}

std::atomic<uint32_t> pings = 0;

}

Ping::Ping(const std::string& address) : mark(uint64_t(getpid()) << 32 | ++pings) {
    sockaddr_in v4{.sin_family = AF_INET};
    sockaddr_in6 to{.sin6_family = AF_INET6};
    v6 = inet_pton(AF_INET6, address.c_str(), &to.sin6_addr) == 1;
    if (!v6 && inet_pton(AF_INET, address.c_str(), &v4.sin_addr) != 1) return;
    if (!v6) std::memcpy(&to, &v4, sizeof v4);
    // Phones let everybody have the first kind; other systems often have only the second, for those with the right.
    const int family = v6 ? AF_INET6 : AF_INET, protocol = v6 ? int(IPPROTO_ICMPV6) : int(IPPROTO_ICMP);
    file = socket(family, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, protocol);
    raw = file < 0;
    if (raw) file = socket(family, SOCK_RAW | SOCK_NONBLOCK | SOCK_CLOEXEC, protocol);
    if (file < 0) return;
    int on = 1;
    setsockopt(file, SOL_SOCKET, SO_TIMESTAMPNS, &on, sizeof on);

    Echo request{{.type = uint8_t(v6 ? ICMP6_ECHO_REQUEST : ICMP_ECHO)}, mark};
    if (!v6) request.head.checksum = Checksum(request);  // else the system does
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    sent = Milliseconds(now);
    if (connect(file, reinterpret_cast<sockaddr*>(&to), v6 ? sizeof to : sizeof v4) < 0 || send(file, &request, sizeof request, 0) < 0)
        Close();
}

Ping::~Ping() { Close(); }

void Ping::Close() {
    if (file >= 0) close(std::exchange(file, -1));
}

bool Ping::done() {
    while (file >= 0) {
        char packet[128];
        alignas(cmsghdr) char notes[128];
        iovec data{packet, sizeof packet};
        msghdr message{.msg_iov = &data, .msg_iovlen = 1, .msg_control = notes, .msg_controllen = sizeof notes};
        ssize_t size = recvmsg(file, &message, 0);
        if (size < 0 && (errno == EAGAIN || errno == EINTR)) return false;
        if (size < 0) break;  // the host can't be reached

        size_t start = raw && !v6 ? size_t(packet[0] & 15) * 4 : 0;
        Echo answer;
        if (size_t(size) < start + sizeof answer) continue;
        std::memcpy(&answer, packet + start, sizeof answer);
        if (answer.head.type != (v6 ? ICMP6_ECHO_REPLY : ICMP_ECHOREPLY) || answer.mark != mark) continue;
        milliseconds = float(std::max(ArrivalOf(message) - sent, 0.0));
        break;
    }
    Close();
    return true;
}

}
