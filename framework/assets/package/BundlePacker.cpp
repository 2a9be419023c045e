#include "framework/assets/package/BundlePacker.h"

#include "engine/data/bundle.h"
#include "engine/data/codec.h"
#include "engine/data/json.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/package/BundleCipher.h"

#include <cstring>
#include <fstream>
#include <functional>
#include <set>

namespace fs = std::filesystem;

namespace Dravo::Base {

namespace {

constexpr const char* ScriptBundle = "luascript";

std::string ReadAll(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (!file) throw Error("can't read " + path.string());
    return bytes;
}

void WriteAll(const fs::path& path, const std::string& bytes) {
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    if (!file.write(bytes.data(), std::streamsize(bytes.size())).flush()) throw Error("can't write " + path.string());
}

std::string Lower(std::string text) {
    for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

// A built-in table, or null.
Json Table(const fs::path& path) { return fs::exists(path) ? Json::Parse(ReadAll(path), path.string()) : Json(); }
int Number(const Json& value) { return value.isText() ? std::atoi(value.text().c_str()) : int(value.integer()); }

void EachText(const Json& json, const std::function<void(const std::string&)>& f) {
    if (json.isText()) f(json.text());
    else if (json.isList()) for (const Json& item : json.items()) EachText(item, f);
    else if (json.isObject()) for (const auto& [name, member] : json.members()) EachText(member, f);
}

class Packer {
public:
    explicit Packer(const PackOptions& o) : options(o), package(o.out / "package"), bundles(package / "AssetBundles" / o.platform), host(o.out / "host") {}

    void Run() {
        keys = Table(options.content / "builtin/bconfig.json");
        stored = Table(options.content / "builtin/garbleabpath.json")["keys"];
        fs::remove_all(package);
        Collect();
        FindNeeds();
        if (auto old = hashCheck::Parse(fs::exists(host / "files2.txt") ? ReadAll(host / "files2.txt") : "")) before = old->list();
        for (auto& [name, bundle] : all) Write(name, WriteBundle(bundle));
        WriteManifest();
        WriteLists();
        WriteDescription();
    }

private:
    // Templates, scenes and other texts in JSON name the files that they use.
    void Collect() {
        const std::string scenes = fs::exists(options.content / "scenes/scenes.txt") ? ReadAll(options.content / "scenes/scenes.txt") : "";
        for (const auto& file : fs::recursive_directory_iterator(options.content)) {
            const std::string path = file.path().lexically_relative(options.content).generic_string();
            if (!file.is_regular_file() || path == "update.json" || file.path().filename().string().starts_with('.')) continue;
            const bool scene = path == "scenes/scenes.txt" || (path.ends_with(".scene") && scenes.find(file.path().stem().string() + "\n") != scenes.npos);
            if (path.starts_with("package/")) {
                WriteAll(options.out / path, ReadAll(file.path()));
                continue;
            }
            if (scene || path.starts_with("builtin/")) {
                WriteAll(package / Lower(path), ReadAll(file.path()));
                continue;
            }
            const size_t folder = path.find(".bundle/");
            const std::string bundle = path.starts_with("luascript/") ? ScriptBundle : folder == path.npos ? Lower(path) : path.substr(0, folder);
            all[bundle].files.Add({path, ReadAll(file.path())});
            if (!bundleOf.emplace(Lower(path), bundle).second) throw Error(file.path().string() + ": another file has the same name in lower case");
        }
        for (auto& [name, bundle] : all)
            std::sort(bundle.files.begin(), bundle.files.end(), [](const auto& a, const auto& b) { return a.path < b.path; });
    }

    void FindNeeds() {
        for (auto& [name, bundle] : all) {
            for (const auto& file : bundle.files) {
                const size_t first = file.bytes.find_first_not_of(" \t\r\n");
                if (first == file.bytes.npos || !std::strchr("{[/", file.bytes[first])) continue;
                Json json;
                try {
                    json = Json::Parse(file.bytes, (options.content / file.path).string());
                } catch (const std::exception&) {
                    if (file.path.ends_with(".prefab") || file.path.ends_with(".scene")) throw;
                    continue;                  // some other text that begins with a bracket
                }
                EachText(json, [&](const std::string& text) {
                    if (auto other = bundleOf.find(Lower(text)); other != bundleOf.end() && other->second != name) direct[name].insert(other->second);
                });
            }
        }
        for (auto& [name, bundle] : all) AddNeeds(name, bundle.needs, name);
    }

    // Deepest first, each once.
    void AddNeeds(const std::string& name, List<std::string>& needs, const std::string& owner) {
        for (const std::string& other : direct[name]) {
            if (other == owner) throw Error(owner + " and " + name + " need each other");
            if (needs.Contains(other)) continue;
            if (!underWay.insert(other).second) continue;
            AddNeeds(other, needs, owner);
            underWay.erase(other);
            needs.Add(other);
        }
    }

    void Write(const std::string& name, const std::string& bundle) {
        const bool encrypted = name.ends_with(ScriptBundle);
        const std::string file = encrypted ? name + ".zip" : name;
        const std::string bytes = encrypted ? EncryptBundle(bundle, name) : bundle;
        const std::string hash = Hex(Md5(bytes));
        int version = 1;
        if (auto old = before.find(file); old != before.end() && old->second.size() > 1) version = std::atoi(old->second[0].c_str()) + (old->second[1] != hash);
        entries[file] = {std::to_string(version), hash, std::to_string(bytes.size()), std::to_string(Crc32(bytes)), std::to_string(Crc32(bundle))};
        WriteAll(host / options.platform / std::to_string(version) / file, bytes);

        if (std::any_of(options.remote.begin(), options.remote.end(), [&](const std::string& prefix) { return name.starts_with(prefix); })) return;
        packaged[file] = entries[file];
        const int worker = Number(keys["worker"]), baseOffset = Number(keys["abBaseOffset"]), nameMod = Number(keys["abNameMod"]);
        std::string scrambled = bytes;
        if (!encrypted && baseOffset >= 1 && nameMod >= 1) {
            const std::string around(AssetBundleManager::GetABOffset(baseOffset, nameMod, name), '\0');
            scrambled = around + bytes + around;
        } else Common::ResKey::CalContent(scrambled, scrambled.size(), worker);
        WriteAll(bundles / StoredName(file), scrambled);
    }

    std::string StoredName(const std::string& file) const {
        const std::string name = stored[file].text();
        return name.empty() ? file : name;
    }

    void WriteManifest() {
        Json needs = Json::object();
        for (const auto& [name, bundle] : all) {
            Json list = Json::list();
            for (const std::string& other : bundle.needs) list.Add(other);
            needs.Append(name, list);
        }
        Write(options.platform, WriteBundle({{{"assetbundle.manifest", Json::object().Set("bundles", needs).Write()}}, {}}));
    }

    void WriteLists() {
        auto text = [](const hashCheck::Entries& files) {
            hashCheck list;
            list.list(files);
            list.isDirty(false);
            return list.ToJson();
        };
        for (const char* name : {"files.txt", "files2.txt"}) {
            WriteAll(host / name, text(entries));
            WriteAll(bundles / name, text(packaged));
        }
    }

    void WriteDescription() {
        List<std::string> hosts = options.hosts;
        if (hosts.empty()) hosts.Add("file://" + fs::absolute(host).lexically_normal().string());
        Json description = Table(options.content / "update.json");
        if (!description.isObject()) description = Json::object();
        Json urls = Json::list();
        for (const std::string& address : hosts) urls.Add(address + "/update.json");
        auto set = [&](const char* name, const Json& value) { if (!description.Has(name)) description.Set(name, value); };
        set("update_url", hosts[0] + "/update.json");
        set("update_urls", urls);
        set("files_url", hosts[0] + "/files.txt");
        set("resource_url", hosts[0] + "/$platform/$file_ver/");
        const std::string json = description.Write(2), file = StoredName("update.json");
        WriteAll(host / "update.json", json);
        WriteAll(bundles / file, file == "update.json" ? json : EncryptDescription(json, file));
    }

    const PackOptions& options;
    const fs::path package, bundles, host;
    Json keys, stored;                         // how the package scrambles and names its files
    std::map<std::string, BundleContent> all;
    std::map<std::string, std::string> bundleOf;             // by the file's path
    std::map<std::string, std::set<std::string>> direct;
    std::set<std::string> underWay;
    hashCheck::Entries before, entries, packaged;
};

}

void PackContent(const PackOptions& options) {
    if (!options.remote.empty() && options.hosts.empty()) throw Error("--remote needs --host: bundles outside the package are fetched from there");
    Packer(options).Run();
}

}
