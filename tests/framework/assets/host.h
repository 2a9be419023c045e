#pragma once
// A content host for tests: nginx on the loopback, with files in a temporary folder.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/BundlePacker.h"
#include "tests/peer.h"

#include <fstream>
#include <sstream>

namespace fs = std::filesystem;
using namespace Dravo::Base;

struct Folder {
    TemporaryFolder temporary;
    const fs::path path = temporary.path;
};

inline void WriteFile(const fs::path& path, const std::string& text) {
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
}
inline std::string FileText(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

class ContentHost {
public:
    // The path is long, since hosts are told apart only where their addresses have more in common behind than in front.
    static constexpr const char* Path = "/content/of/the/game/for/everybody";
    const int port = FreePort();

    // `rules` are lines of the server's configuration.
    explicit ContentHost(const fs::path& files, const std::string& rules = "") : folder(fs::path(files).string() + "-nginx" + std::to_string(port)) {
        fs::create_directories(folder);
        std::ostringstream text;
        text << "daemon off; master_process off; pid " << folder << "/pid; error_log " << folder << "/error.log;\n"
             << "events {}\nhttp {\n"
             << "  log_format short '$status $body_bytes_sent $request_uri'; access_log " << folder << "/access.log short;\n";
        for (const char* kind : {"client_body", "proxy", "fastcgi", "uwsgi", "scgi"}) text << "  " << kind << "_temp_path " << folder << "/" << kind << ";\n";
        text << "  server {\n    listen 127.0.0.1:" << port << ";\n" << rules << "\n"
             << "    location " << Path << "/ { alias " << files << "/; }\n  }\n}\n";
        std::string config = text.str();
        std::erase(config, '"');               // that paths are written in
        WriteFile(folder / "nginx.conf", config);
        Start();
    }
    ~ContentHost() { Stop(); }

    void Start() {
        server = std::make_unique<Peer>(std::vector<std::string>{"nginx", "-p", folder.string(), "-e", (folder / "error.log").string(), "-c", (folder / "nginx.conf").string()});
        WaitForListener(port);
    }
    void Stop() { server = nullptr; }
    std::string address() const { return "http://127.0.0.1:" + std::to_string(port) + Path; }

    // What was asked of it since the last time, one line each: status, bytes sent, path below the root.
    std::vector<std::string> Log() {
        std::vector<std::string> lines;
        std::istringstream all(FileText(folder / "access.log").substr(logged));
        for (std::string line; std::getline(all, line);) {
            logged += line.size() + 1;
            if (const size_t at = line.find(Path); at != line.npos) line.erase(at, strlen(Path) + 1);
            lines.push_back(line);
        }
        std::sort(lines.begin(), lines.end());
        return lines;
    }

private:
    fs::path folder;
    std::unique_ptr<Peer> server;
    size_t logged = 0;
};

// The app from its start to its end, with what it has stored before.
class RunningApp {
public:
    RunningApp(const fs::path& package, const fs::path& storage) {
        Options options;
        options.headless = true;
        options.storage = storage;
        engine::Start(options);
        App::packagePath(package.string());
        App::persistentPath(storage.string());
        source = FolderSource(package);
        AddAssetSource(source);
        CreateObject("AssetLoader")->AddComponent<AssetLoader>();
    }
    ~RunningApp() {
        engine::Stop();
        RemoveAssetSource(source);
    }

    bool Ready(double seconds = 20) { return Until(seconds, [] { return AssetLoader::IsReady(); }); }
    bool Until(double seconds, const std::function<bool()>& condition) {
        engine::RunFor(seconds, condition);
        return condition();
    }
    // The bundle's asset, none when it doesn't come.
    Ref<Object> Load(const std::string& bundle, double seconds = 20) {
        auto answer = std::make_shared<Ref<Object>>();
        AssetLoader::LoadAssetAsync(bundle, "", [answer](Value asset) { if (auto* object = asset.If<Ref<Object>>()) *answer = *object; });
        Until(seconds, [&] { return bool(*answer); });
        return *answer;
    }
    std::string Text(const std::string& bundle, double seconds = 20) {
        auto text = As<TextAsset>(Load(bundle, seconds));
        return text ? text->text : "";
    }

private:
    std::shared_ptr<AssetSource> source;
};
