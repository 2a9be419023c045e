#pragma once
#include <atomic>
#include <chrono>
#include <string_view>
#include <thread>

#include <dlfcn.h>
#include <netdb.h>

// A name server that doesn't answer: names that end in ".test" are waited for while this lives, but no longer than ten seconds.
class SilentNameServer {
public:
    using Clock = std::chrono::steady_clock;
    static inline std::atomic<Clock::time_point> end = Clock::time_point();
    static inline std::atomic<int> asked = 0;

    SilentNameServer() { end = Clock::now() + std::chrono::seconds(10); }
    ~SilentNameServer() { end = Clock::time_point(); }
    static bool silent() { return Clock::now() < end.load(); }
};

// Takes the place of the system's own in this program.
extern "C" [[gnu::used]] inline int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    static const auto own = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name && std::string_view(name) == "six.test" && hints->ai_family != AF_INET) name = "::ffff:127.0.0.1";  // has no IPv4 address
    if (!name || !std::string_view(name).ends_with(".test")) return own(name, service, hints, found);
    ++SilentNameServer::asked;
    while (SilentNameServer::silent()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return EAI_NONAME;
}
