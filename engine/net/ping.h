#pragma once
#include <cstdint>
#include <string>

namespace engine {

// How long a host takes to answer. Begun by its creation; ask now and then.
class Ping {
public:
    explicit Ping(const std::string& address);  // a numeric one
    ~Ping();
    Ping(const Ping&) = delete;

    bool done();
    float time() const { return milliseconds; }  // −1: it failed, or the system doesn't allow it

private:
    void Close();

    int file = -1;
    bool v6 = false;
    bool raw = false;  // the socket then hears all hosts, in IPv4 with their IP headers
    uint64_t mark;     // comes back in the answer
    double sent = 0;
    float milliseconds = -1;
};

}
