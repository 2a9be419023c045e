#pragma once
// What the tests of bundles share: packed content, a host that serves it, the app that reads it.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundlePacker.h"
#include "framework/core/Config.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

namespace fs = std::filesystem;
using namespace Dravo::Base;
using testing::AllOf, testing::Contains, testing::ElementsAre, testing::EndsWith, testing::HasSubstr, testing::MatchesRegex, testing::Not,
    testing::StartsWith;
using testing::Test;
using M = AssetBundleManager;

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

// Where a packed host has the latest bytes of a file.
inline fs::path Hosted(const fs::path& host, const std::string& file) {
    return host / "Android" / hashCheck::Parse(FileText(host / "files2.txt"))->GetVer(file) / file;
}

// The same for every test: bytes that don't repeat.
inline std::string Noise(size_t size) {
    std::string bytes(size, '\0');
    uint32_t state = 1;
    for (char& byte : bytes) byte = char((state = state * 1664525 + 1013904223) >> 24);
    return bytes;
}

// What is logged while it lives, by any thread.
class Logged {
public:
    ~Logged() { RemoveLogListener(listener); }
    int Count(std::string_view part) {
        std::lock_guard hold(lock);
        return int(std::ranges::count_if(lines, [&](const std::string& line) { return line.find(part) != line.npos; }));
    }

private:
    std::mutex lock;
    std::vector<std::string> lines;
    const int listener = AddLogListener([this](LogLevel, std::string_view text) {
        std::lock_guard hold(lock);
        lines.emplace_back(text);
    });
};

// A content host.
class ContentHost : public Nginx {
public:
    static constexpr const char* Path = "content";

    explicit ContentHost(const fs::path& files, const std::string& rules = "", int port = FreePort())
        : Nginx(files.string(), "location /" + std::string(Path) + "/ { alias " + files.string() + "/; } " + rules, port) {}
    std::string address() const { return Address(Path); }

    // What was asked of it since the last time, one line each: status, bytes sent, path below its own.
    std::vector<std::string> News() {
        std::vector<std::string> lines;
        std::istringstream all(Log().substr(heard));
        for (std::string line; std::getline(all, line);) {
            heard += line.size() + 1;
            char path[500] = "";
            int status = 0;
            long sent = 0;
            if (std::sscanf(line.c_str(), "%*[^\"]\"GET %499s %*[^\"]\" %d %ld", path, &status, &sent) == 3)
                lines.push_back(Format("{} {} {}", status, sent, std::string(path).substr(std::min(strlen(path), strlen(Path) + 2))));
        }
        return lines;
    }

private:
    size_t heard = 0;
};

// The app from its start to its end, with what it has stored before. `address`: where it finds its package, if not in that folder.
class RunningApp {
public:
    RunningApp(const fs::path& package, const fs::path& storage, const std::string& address = "") {
        LogToOutput(std::getenv("SHOW_LOG"));
        Options options;
        options.headless = true;
        options.storage = storage;
        engine::Start(options);
        App::packagePath(address.empty() ? package.string() : address);
        App::persistentPath(storage.string());
        source = FolderSource(package);
        AddAssetSource(source);
        CreateObject("AssetLoader")->AddComponent<AssetLoader>();
    }
    ~RunningApp() {
        engine::Stop();
        RemoveAssetSource(source);
    }

    bool Ready(double seconds = 20) {
        return Until(seconds, [] { return AssetLoader::IsReady(); });
    }
    bool Until(double seconds, const std::function<bool()>& condition) {
        engine::RunFor(seconds, condition);
        return condition();
    }
    // The bundle's asset, none when it doesn't come.
    Ref<Object> Load(const std::string& bundle, double seconds = 20) {
        auto answer = std::make_shared<Ref<Object>>();
        AssetLoader::LoadAssetAsync(bundle, "", [answer](Value asset) {
            if (auto* object = asset.If<Ref<Object>>()) *answer = *object;
        });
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

// A little content, and the places for what is made of it.
class Packed : public Test {
protected:
    Packed() {
        WriteFile(content / "luascript/init.lua", "answer = require 'Second' + 1");
        WriteFile(content / "luascript/Second.lua", "return 41");
        WriteFile(content / "texts/hello.txt", "hello");
        WriteFile(content / "ui/panel.prefab", R"({"name": "Panel", "children": [{"use": "ui/button.prefab"}]})");
        WriteFile(content / "ui/button.prefab", R"({"name": "Button"})");
    }
    void Pack() { PackContent({.content = content, .out = out}); }
    void Publish(const List<std::string>& hosts) { PackContent({.content = content, .out = out, .hosts = hosts, .remote = {""}}); }

    Folder temporary;
    const fs::path content = temporary.path / "content", out = temporary.path / "out", storage = temporary.path / "storage";
    const fs::path package = out / "package";
};
