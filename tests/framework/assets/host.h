#pragma once
// What the tests of bundles share: packed content, a host that serves it, the app that reads it.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundlePacker.h"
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

// A content host. Its path is long, since hosts are told apart only where their addresses have more in common behind than in front.
class ContentHost : public Nginx {
public:
    static constexpr const char* Path = "content/of/the/game/for/everybody";

    explicit ContentHost(const fs::path& files, const std::string& rules = "")
        : Nginx(files.string(), "location /" + std::string(Path) + "/ { alias " + files.string() + "/; } " + rules) {}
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
