#pragma once
// The other end of a connection under test: a program on this machine that ends with the test at the latest.
#include <chrono>
#include <csignal>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

class Peer {
public:
    explicit Peer(std::vector<std::string> command) {
        int output[2];
        if (pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
        std::vector<char*> arguments;
        for (auto& word : command) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        process = fork();
        if (process == 0) {
            setpgid(0, 0);
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(output[1], 1);
            execvp(arguments[0], arguments.data());
            _exit(127);
        }
        close(output[1]);
        lines = output[0];
    }
    Peer(const Peer&) = delete;
    ~Peer() {
        kill(-process, SIGKILL);
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        close(lines);
    }

    // The next line that it prints; throws when none comes.
    std::string Line(int seconds = 20) {
        std::string line;
        for (char c;; line += c) {
            pollfd one{lines, POLLIN, 0};
            if (poll(&one, 1, seconds * 1000) <= 0 || read(lines, &c, 1) <= 0) throw std::runtime_error("the peer is silent: " + line);
            if (c == '\n') return line;
        }
    }
    int Number() { return std::stoi(Line()); }

private:
    pid_t process;
    int lines;
};

// One that nothing listens on right now.
inline int FreePort() {
    int file = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    bind(file, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(file, reinterpret_cast<sockaddr*>(&address), &size);
    close(file);
    return ntohs(address.sin_port);
}

inline void WaitForListener(int port) {
    for (int i = 0; i < 1000; ++i) {
        int file = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
        bool there = connect(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        close(file);
        if (there) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    throw std::runtime_error("nothing listens on the port");
}

inline int CountEntries(const char* folder) {
    int count = 0;
    for ([[maybe_unused]] auto& entry : std::filesystem::directory_iterator(folder)) ++count;
    return count;
}
inline int OpenFiles() { return CountEntries("/proc/self/fd"); }
inline int Threads() { return CountEntries("/proc/self/task"); }
