#pragma once
#include <string>

namespace engine {

// How long a host takes to answer. Begun by its creation; ask now and then.
class Ping {
public:
    explicit Ping(const std::string& address);    // a numeric one
    ~Ping();
    Ping(const Ping&) = delete;

    bool done();
    float time() const { return milliseconds; }   // −1: it failed, or the system doesn't allow it

private:
    int file = -1;
    double sent = 0;
    float milliseconds = -1;
};

}
