#include "framework/assets/package/BundlePacker.h"

#include "engine/core/content.h"
#include "engine/data/archive.h"
#include "engine/data/bundle.h"
#include "engine/data/codec.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/package/BundleCipher.h"

#include <cstring>
#include <fstream>
#include <functional>
#include <set>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Dravo::Base {

namespace {

constexpr const char* ScriptBundle = "luascript";

std::string ReadAll(const fs::path& path) {
    try {
        return FileBytes(path.string());
    } catch (const Error& error) {
        throw Error(path.string() + ": " + error.what());
    }
}

std::string ReadIfThere(const fs::path& path) { return fs::exists(path) ? ReadAll(path) : ""; }

void WriteAll(const fs::path& path, const std::string& bytes) {
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    if (!file.write(bytes.data(), std::streamsize(bytes.size())).flush()) throw Error("can't write " + path.string());
}

Json Table(const fs::path& path) { return Json::Parse(ReadIfThere(path), path.string()); }  // null when it is missing

void EachText(const Json& json, const std::function<void(const std::string&)>& f) {
    if (json.isText()) f(json.text());
    else if (json.isList())
        for (const Json& item : json.items()) EachText(item, f);
    else if (json.isObject())
        for (const auto& [name, member] : json.members()) EachText(name == "use" && member.isText() ? UsedFile(member.text()) : member, f);
}

// How the package stores its files.
class Disguise {
public:
    Disguise(const fs::path& content, const Json& description)
        : description(description),
          keys(Table(content / "builtin/bconfig.json")),
          garbled(Table(content / "builtin/garbleabpath.json")),
          listed(MapFileInfo::NamesOf(Table(content / "builtin/m_config.json"))) {}

    std::string ListedName(const std::string& file) const { return listed.contains(file) ? listed.at(file) : file; }
    std::string StoredName(const std::string& file) const {
        const std::string name = garbled["keys"][file].text();
        return name.empty() ? file : name;
    }

    // `published` is what the content hosts have of it.
    std::string Bundle(const std::string& name, const std::string& file, const std::string& plain, const std::string& published) const {
        const bool single = Lower(Text(description["p_use_single_encryp"])) == "true" && garbled["keys"][file].text(file) != file;
        const int baseOffset = Key("abBaseOffset"), nameMod = Key("abNameMod");
        if (!single && file == name && baseOffset >= 1 && nameMod >= 1) {
            const std::string around(AssetBundleManager::GetABOffset(baseOffset, nameMod, name), '\0');
            return around + plain + around;
        }
        return Inverted(single ? Inverted(plain, SingleStep()) : published, Key("worker"));
    }

    // A description or list: under another name it is hidden, too.
    std::string Document(const std::string& file, const std::string& json) const {
        const std::string name = StoredName(file);
        if (name == file) return json;
        return name.find("_worker.bytes") == name.npos ? EncryptDescription(json, name) : Inverted(ToUtf16Bytes(json), SingleStep());
    }

private:
    static std::string Text(const Json& value) { return value.isText() ? value.text() : value.Write(); }
    static std::string Inverted(std::string bytes, int step) {
        ResKey::CalContent(bytes, bytes.size(), step);
        return bytes;
    }
    int Key(const char* name) const {
        return int(description[name].isWhole() ? description[name].integer() : ToInteger(Text(keys[name])).value_or(0));
    }
    int SingleStep() const { return int(garbled["singleEcryptWorker"].integer(1)); }

    const Json description, keys, garbled;
    const std::map<std::string, std::string> listed;
};

class Packer {
public:
    Packer(const PackOptions& options, bool publishes) : options(options), publishes(publishes) {}

    void Run() {
        ClearOut();
        Collect();
        FindNeeds();
        for (auto& [name, bundle] : all) Write(name, WriteBundle(bundle));
        WriteManifest();
        WriteLists();
        WriteDescription();
    }

private:
    // Only what an earlier run has left may go. Of its two signs one is there even when it was cut short; a content folder has none.
    void ClearOut() const {
        const bool packed = (fs::exists(bundles) && fs::exists(package / "builtin")) || fs::exists(host / "files2.txt");
        auto isStrange = [&](const fs::path& folder) { return !packed && fs::exists(folder) && !fs::is_empty(folder); };
        if (isStrange(package) || isStrange(host))
            throw Error(options.out.string() + " has a \"package\" or \"host\" that wasn't packed: move it away, or choose another place");
        if (!fs::exists(host / "files2.txt")) WriteAll(host / "files2.txt", "");  // the sign while the package goes
        fs::remove_all(package);
        fs::create_directories(bundles);
        fs::create_directories(package / "builtin");
        if (!publishes) fs::remove_all(host);  // nobody is left with an older list
    }

    void Collect() {
        const std::string list = ReadIfThere(options.content / "scenes/scenes.txt");  // of those that the app starts with
        const auto scenes = Split(Replace(WithoutByteOrderMark(list), "\r", ""), "\n");
        const std::string besideBundles = bundles.lexically_relative(options.out).generic_string() + "/";
        for (const auto& file : fs::recursive_directory_iterator(options.content)) {
            const std::string path = file.path().lexically_relative(options.content).generic_string();
            // What is hidden, or lies in a hidden folder, such as a repository's, is nobody else's business.
            if (!file.is_regular_file() || path == "update.json" || ("/" + path).find("/.") != path.npos) continue;
            std::string bytes = ReadAll(file.path());
            const bool scene = path == "scenes/scenes.txt" || (path.ends_with(".scene") && scenes.Contains(file.path().stem().string()));
            if (path.starts_with(besideBundles)) WriteDocument(path.substr(besideBundles.size()), bytes);
            else if (path.starts_with("package/")) WriteAll(options.out / path, bytes);
            else if (path.starts_with("games/")) WriteAll(package / path, bytes);
            else if (scene || path.starts_with("builtin/")) WriteAll(package / Lower(path), bytes);
            else Add(path, std::move(bytes));
        }
        for (auto& [name, bundle] : all) std::ranges::sort(bundle.files, {}, &BundleContent::File::path);
    }

    void Add(const std::string& path, std::string bytes) {
        std::string bundle = Lower(path);
        if (path.starts_with("luascript/")) {
            bundle = ScriptBundle;
            if (auto [twin, isNew] = scripts.emplace(fs::path(path).filename(), path); !isNew && path.ends_with(".lua"))
                throw Error(Format("{} and {}: scripts are found by their name alone, whatever their folder", twin->second, path));
        } else if (const size_t folder = path.find(".bundle/"); folder != path.npos) {
            bundle = path.substr(0, folder);
            if (fs::path(bundle).has_extension()) variants.insert(bundle);
        }
        all[bundle].files.Add({path, std::move(bytes)});
        if (!bundleOf.emplace(Lower(path), bundle).second)
            throw Error((options.content / path).string() + ": another file has the same name in lower case");
    }

    // Templates, scenes and other texts in JSON name the files that they use.
    void FindNeeds() {
        for (auto& [name, bundle] : all) {
            for (const auto& file : bundle.files) {
                const auto text = Trim(WithoutByteOrderMark(file.bytes));
                if (text.empty() || !std::strchr("{[/", text[0])) continue;
                Json json;
                try {
                    json = Json::Parse(file.bytes, (options.content / file.path).string());
                } catch (const std::exception&) {
                    if (file.path.ends_with(".prefab") || file.path.ends_with(".scene")) throw;
                    continue;  // some other text that begins with a bracket
                }
                EachText(json, [&](const std::string& text) {
                    auto other =
                        bundleOf.find(FindPath(Lower(file.path), text, [&](const std::string& path) { return bundleOf.contains(path); }));
                    if (other != bundleOf.end() && other->second != name) direct[name].insert(other->second);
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
        if (publishes && file.find_first_of("#?%") != file.npos) throw Error(file + ": a phone can't fetch a name with #, ? or %");
        const std::string bytes = encrypted ? EncryptBundle(bundle, name) : bundle;
        const std::string sum = std::to_string(Crc32(bytes));  // its version too, so that an address never gets other bytes
        const hashCheck::Entry entry = {sum, Hex(Md5(bytes)), std::to_string(bytes.size()), sum, std::to_string(Crc32(bundle))};
        published->Update(file, entry);
        if (publishes) WriteAll(host / options.platform / sum / file, bytes);

        if (std::ranges::any_of(options.remote, [&](const std::string& prefix) { return name.starts_with(prefix); })) return;
        packaged->Update(disguise.ListedName(file), entry);
        WriteAll(bundles / disguise.StoredName(disguise.ListedName(file)), disguise.Bundle(name, file, bundle, bytes));
    }

    void WriteDocument(const std::string& file, const std::string& json) {
        WriteAll(bundles / disguise.StoredName(file), disguise.Document(file, json));
    }

    void WriteManifest() {
        Json needs = Json::object();
        for (const auto& [name, bundle] : all) needs.Append(name, ToJson(bundle.needs));
        const Json manifest = Json().Set("bundles", needs).Set("variants", ToJson(List<std::string>(variants.begin(), variants.end())));
        Write(options.platform, WriteBundle({.files = {{"AssetBundleManifest.manifest", manifest.Write()}}}));
    }

    void WriteLists() {
        // An app keeps the list of an address for good, and wants a number above 0 in it.
        const std::string list = published->TakeJson();
        listFolder = Format("resource/{}", Crc32(list) >> 1 | 1);
        for (const char* name : {"files.txt", "files2.txt"}) {
            WriteAll(host / name, list);
            WriteAll(host / listFolder / name, list);
            WriteDocument(name, packaged->TakeJson());
        }
    }

    void WriteDescription() {
        List<std::string> hosts = options.hosts;
        if (hosts.empty()) hosts.Add("file://" + fs::absolute(host).lexically_normal().string());
        for (std::string& address : hosts) address.erase(address.find_last_not_of('/') + 1);
        Json urls = Json::list();
        for (const std::string& address : hosts) urls.Add(address + "/update.json");
        auto set = [&](const char* name, const Json& value) {
            if (!description.Has(name)) description.Set(name, value);
        };
        set("update_url", hosts[0] + "/update.json");
        set("update_urls", urls);
        set("files_url", hosts[0] + "/" + listFolder + "/files.txt");
        set("resource_url", hosts[0] + "/$platform/$file_ver/");
        WriteAll(host / "update.json", description.Write(2));
        WriteDocument("update.json", description.Write(2));
    }

    const PackOptions& options;
    const bool publishes;  // else nobody fetches bundles from the host
    const fs::path package = options.out / "package", bundles = package / "AssetBundles" / options.platform, host = options.out / "host";
    std::string listFolder;  // on the host
    Json description = Table(options.content / "update.json");
    const Disguise disguise{options.content, description};
    std::map<std::string, BundleContent> all;
    std::set<std::string> variants;
    std::map<std::string, std::string> bundleOf;          // by the file's path
    std::map<std::string, std::string> scripts;           // their paths by their names
    std::map<std::string, std::set<std::string>> direct;  // what a bundle's own texts name
    std::set<std::string> underWay;
    const std::shared_ptr<hashCheck> published = std::make_shared<hashCheck>(), packaged = std::make_shared<hashCheck>();
};

}

// Else one run would delete the content, or the next one pack what this one has made.
static void CheckPlaces(const PackOptions& options) {
    auto isIn = [](const fs::path& folder, const fs::path& inner) {
        return *fs::relative(fs::absolute(inner), fs::absolute(folder)).begin() != "..";
    };
    if (isIn(options.content, options.out) || isIn(options.out / "package", options.content) || isIn(options.out / "host", options.content))
        throw Error(options.out.string() + ": what is packed can't lie in the content, nor the content in it");
}

void PackContent(const PackOptions& options) {
    CheckPlaces(options);
    if (!options.remote.empty() && options.hosts.empty())
        throw Error("--remote needs --host: bundles outside the package are fetched from there");
    Packer(options, true).Run();
}

// Differs whenever packing could give something else: by the files' sizes and times, the options, and the program that packs.
static std::string StampOf(const PackOptions& options) {
    std::string all = Format("{} {} {} {} {}", fs::absolute(options.content).string(), fs::absolute(options.out).string(), options.platform,
                             ToJson(options.hosts).Write(), ToJson(options.remote).Write());
    auto add = [&](const fs::path& path) {
        struct stat file = {};
        stat(path.c_str(), &file);
        all += Format("{} {} {} {}\n", path.native(), file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec);
    };
    add("/proc/self/exe");
    for (const auto& file : fs::recursive_directory_iterator(options.content)) add(file.path());
    return Hex(Md5(all));
}

std::shared_ptr<void> PackChangedContent(const PackOptions& options) {
    CheckPlaces(options);
    fs::create_directories(options.out);
    struct Lock {
        int file;
        ~Lock() { close(file); }
    };
    auto lock = [&](const char* name) {
        return std::make_shared<Lock>(open((options.out / name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644));
    };
    const auto turn = lock("turn"), use = lock("use");
    flock(turn->file, LOCK_EX);  // of several programs that start at once, one packs

    const fs::path stampFile = options.out / "package/stamp";  // goes with the package
    const std::string stamp = StampOf(options);
    if (ReadIfThere(stampFile) != stamp) {
        if (flock(use->file, LOCK_EX | LOCK_NB)) return nullptr;
        Packer(options, false).Run();
        WriteAll(stampFile, stamp);
    }
    flock(use->file, LOCK_SH);
    return use;
}

}
