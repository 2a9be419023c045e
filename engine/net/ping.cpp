#include "engine/net/ping.h"

#include <cstdint>
#include <cstring>

#include <arpa/inet.h>
#include <netinet/ip_icmp.h>
#include <sys/socket.h>
#include <time.h>
#include <unistd.h>

namespace engine {

static double Milliseconds(const timespec& t) { return static_cast<double>(t.tv_sec) * 1e3 + static_cast<double>(t.tv_nsec) / 1e6; }

Ping::Ping(const std::string& address) {
    sockaddr_in to{};
    to.sin_family = AF_INET;
    if (inet_pton(AF_INET, address.c_str(), &to.sin_addr) != 1) return;
    file = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_ICMP);   // needs no rights where the system has it
    if (file < 0) return;
    int on = 1;
    setsockopt(file, SOL_SOCKET, SO_TIMESTAMPNS, &on, sizeof on);
    icmphdr request{};
    request.type = ICMP_ECHO;
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    sent = Milliseconds(now);
    if (sendto(file, &request, sizeof request, 0, reinterpret_cast<sockaddr*>(&to), sizeof to) < 0) close(file), file = -1;
}

Ping::~Ping() {
    if (file >= 0) close(file);
}

bool Ping::done() {
    if (file < 0) return true;
    icmphdr answer;
    char extra[256];
    iovec data{&answer, sizeof answer};
    msghdr message{};
    message.msg_iov = &data;
    message.msg_iovlen = 1;
    message.msg_control = extra;
    message.msg_controllen = sizeof extra;
    if (recvmsg(file, &message, 0) < 0) return false;
    for (auto* one = CMSG_FIRSTHDR(&message); one; one = CMSG_NXTHDR(&message, one)) {
        if (one->cmsg_level != SOL_SOCKET || one->cmsg_type != SO_TIMESTAMPNS) continue;
        timespec arrived;                                      // not when we ask, but when it came
        std::memcpy(&arrived, CMSG_DATA(one), sizeof arrived);
        milliseconds = static_cast<float>(Milliseconds(arrived) - sent);
    }
    close(file), file = -1;
    return true;
}

}
