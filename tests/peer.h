#pragma once
// The other end of a connection under test: a program on this machine that ends with the test at the latest.
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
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

    // Its exit status after this signal; -1 when that has ended it on the spot.
    int End(int signal) {
        kill(process, signal);
        siginfo_t end{};
        waitid(P_PID, id_t(process), &end, WEXITED | WNOWAIT);
        return end.si_code == CLD_EXITED ? end.si_status : -1;
    }

private:
    pid_t process;
    int lines;
};

// One that nothing listens on. It stays bound while this process runs, so that no other test is given it; servers reuse it all the same.
inline int FreePort() {
    int file = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), yes = 1;
    setsockopt(file, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    bind(file, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(file, reinterpret_cast<sockaddr*>(&address), &size);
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

struct TemporaryFolder {
    std::string path = (std::filesystem::temp_directory_path() / "test-XXXXXX").string();
    TemporaryFolder() {
        if (!mkdtemp(path.data())) throw std::runtime_error("no temporary folder");
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    void Write(const std::string& name, std::string_view text) const {
        std::filesystem::create_directories((path + "/" + name).substr(0, (path + "/" + name).rfind('/')));
        std::ofstream(path + "/" + name, std::ios::binary) << text;
    }
};

// A web server for the files of a folder. `rules` are further lines of its configuration.
class Nginx {
public:
    explicit Nginx(const std::string& folder, const std::string& rules = "", int on = FreePort()) : port(on) {
        settings.Write("nginx.conf", "user root; daemon off; worker_processes 1; pid " + settings.path +
                                         "/pid; error_log /dev/null;\n"
                                         "events {} http { access_log " +
                                         settings.path +
                                         "/requests; types { text/plain txt; }\n"
                                         // only root may write to the usual folders
                                         "client_body_temp_path temp; proxy_temp_path temp; fastcgi_temp_path temp; uwsgi_temp_path temp;\n"
                                         "scgi_temp_path temp; server { listen 127.0.0.1:" +
                                         std::to_string(port) + "; root " + folder + ";" + rules + "} }");
        peer.emplace(
            std::vector<std::string>{"/usr/sbin/nginx", "-p", settings.path, "-c", settings.path + "/nginx.conf", "-e", "/dev/null"});
        WaitForListener(port);
    }
    ~Nginx() { peer->End(SIGTERM); }  // only with its worker, which would keep the port a little longer
    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port) + "/" + path; }
    int Requests(const std::string& path) const {  // so far
        WaitForLog();
        int count = 0;
        std::ifstream log(settings.path + "/requests");
        for (std::string line; std::getline(log, line);) count += line.find(" /" + path + " ") != line.npos;
        return count;
    }
    std::string Log() const {
        std::ifstream log(settings.path + "/requests");
        return std::string(std::istreambuf_iterator<char>(log), {});
    }
    const int port;

private:
    // A request is written down only after its answer. Its one worker does one thing at a time: when this is over, those before it are.
    void WaitForLog() const {
        const std::string_view last = "GET /last HTTP/1.0\r\n\r\n";
        const int file = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
        char rest[512];
        if (connect(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 && write(file, last.data(), last.size()) > 0)
            while (read(file, rest, sizeof rest) > 0) {}
        close(file);
    }
    TemporaryFolder settings;
    std::optional<Peer> peer;
};

// Answers every connection with what a shell command prints, and closes it when the command ends. Some versions of ncat lose the answer
// when nobody is left to read the request.
class Answers {
public:
    explicit Answers(const std::string& command)
        : peer({"ncat", "-l", "-k", "127.0.0.1", std::to_string(port), "-c", command + "; timeout 0.3 head -c 1 >/dev/null"}) {
        WaitForListener(port);
    }
    std::string Address(const std::string& path = "") const { return "http://127.0.0.1:" + std::to_string(port) + "/" + path; }
    const int port = FreePort();

private:
    Peer peer;
};

// Servers for the files of `folder` whose certificates are right or wrong. Trusts their root.
class TlsServers {
public:
    TlsServers() {
        if (std::system(("tests/certificates.sh " + folder.path + " >/dev/null 2>&1").c_str()) != 0)
            throw std::runtime_error("no certificates");
        setenv("SSL_CERT_FILE", (folder.path + "/root.pem").c_str(), 1);
        auto listen = [&](const std::string& name) {
            int port = FreePort();
            addresses.emplace_back(name, "https://localhost:" + std::to_string(port) + "/");
            return port;
        };
        auto file = folder.path + "/good";
        good.emplace(folder.path, "} server { listen 127.0.0.1:" + std::to_string(listen("good")) + " ssl; root " + folder.path +
                                      "; ssl_certificate " + file + ".pem; ssl_certificate_key " + file +
                                      ".key; location = / { return 200 page; } location = /to { return 302 $arg_url; }");
        for (std::string name : {"expired", "otherhost", "selfsigned"}) {
            int port = listen(name);
            wrong.push_back(std::make_unique<Peer>(std::vector<std::string>{"sh", "-c",
                                                                            "cd " + folder.path + " && exec openssl s_server -WWW" +
                                                                                " -accept 127.0.0.1:" + std::to_string(port) + " -cert " +
                                                                                name + ".pem -key " + name + ".key >/dev/null 2>&1"}));
            WaitForListener(port);
        }
    }
    std::vector<std::pair<std::string, std::string>> addresses;  // "good" is the first
    TemporaryFolder folder;

private:
    std::optional<Nginx> good;  // it takes posts too
    std::vector<std::unique_ptr<Peer>> wrong;
};

inline int CountEntries(const char* folder) {
    int count = 0;
    for ([[maybe_unused]] auto& entry : std::filesystem::directory_iterator(folder)) ++count;
    return count;
}
inline int OpenFiles() { return CountEntries("/proc/self/fd"); }
inline int Threads() { return CountEntries("/proc/self/task"); }
