#include "engine/data/record.h"
#include "engine/core/content.h"
#include "engine/core/internals.h"
#include "engine/data/text.h"
#include <fstream>
#include <mutex>
#include <set>

namespace engine {

// ---- where files come from -----------------------------------------------------------------------------------------------------

struct Folder final : AssetSource {
    std::filesystem::path folder;
    explicit Folder(std::filesystem::path f) : folder(std::move(f)) {}

    static bool Inside(const std::string& path) {  // a path from outside must not lead out of the folder
        for (const auto& part : std::filesystem::path(path))
            if (part == ".." || part == "/") return false;
        return true;
    }
    std::optional<std::string> Read(const std::string& path) override {
        auto file = folder / path;
        std::error_code none;
        if (!Inside(path) || !std::filesystem::is_regular_file(file, none)) return {};
        std::ifstream in(file, std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(in), {});
        return in.bad() ? std::nullopt : std::optional(std::move(bytes));
    }
    std::vector<std::string> Files(const std::string& prefix) override {
        std::vector<std::string> all;
        const std::string below = prefix.substr(0, prefix.rfind('/') + 1);
        if (!Inside(below)) return all;
        std::error_code error;
        for (std::filesystem::recursive_directory_iterator i(folder / below, error), end; i != end; i.increment(error))
            if (i->is_regular_file(error))
                if (auto path = i->path().lexically_relative(folder).generic_string(); path.starts_with(prefix)) all.push_back(path);
        std::sort(all.begin(), all.end());
        return all;
    }
    std::string Place(const std::string& path) override { return (folder / path).string(); }
};
std::shared_ptr<AssetSource> FolderSource(std::filesystem::path folder) { return std::make_shared<Folder>(std::move(folder)); }

static std::mutex mutex;                                   // files may be read on any thread
static std::vector<std::shared_ptr<AssetSource>> sources;  // the last one is asked first
static std::vector<std::shared_ptr<AssetSource>> Sources() {
    std::lock_guard lock(mutex);
    return {sources.rbegin(), sources.rend()};
}
static std::set<std::string> missing;  // said once

void AddAssetSource(std::shared_ptr<AssetSource> source) {
    std::lock_guard lock(mutex);
    sources.push_back(std::move(source));
    missing.clear();
}
void RemoveAssetSource(const std::shared_ptr<AssetSource>& source) {
    std::lock_guard lock(mutex);
    std::erase(sources, source);
}

std::optional<std::string> ReadFile(const std::string& path, std::string& place) {
    for (auto& s : Sources())
        if (auto bytes = s->Read(path)) {
            place = s->Place(path);
            return bytes;
        }
    return {};
}
std::optional<std::string> ReadFile(const std::string& path) {
    std::string place;
    auto bytes = ReadFile(Lower(path), place);
    return bytes || path == Lower(path) ? bytes : ReadFile(path, place);  // as FindFiles gave it
}
std::vector<std::string> FindFiles(const std::string& prefix) {
    std::set<std::string> all;
    for (auto& s : Sources())
        all.merge([&] {
            auto files = s->Files(Lower(prefix));
            return std::set(files.begin(), files.end());
        }());
    return {all.begin(), all.end()};
}

// ---- making assets -------------------------------------------------------------------------------------------------------------

struct Maker {
    std::string ending;  // or the scheme of a built-in
    const Class* makes;
    std::function<Ref<Object>(const std::string&, const std::string&)> f;
};
static std::vector<Maker>& Importers() {
    static std::vector<Maker> all;
    return all;
}
static std::vector<Maker>& BuiltIns() {
    static std::vector<Maker> all;
    return all;
}

Importer::Importer(std::initializer_list<std::string_view> endings, const Class& makes, Function f) {
    for (auto e : endings) Importers().push_back({std::string(e), &makes, f});
}
BuiltIn::BuiltIn(std::string_view scheme, const Class& makes, Function f) {
    BuiltIns().push_back({std::string(scheme), &makes, [f](auto& rest, auto&) { return f(rest); }});
}

static std::map<std::pair<std::string, const Class*>, Ref<Object>> cache;  // by path and what was made of it

static void Missing(const std::string& path, std::string_view text) {
    if (missing.insert(path).second) LogError(text);
}

static const Maker* MakerOf(const std::string& path, const Class& as) {
    const size_t colon = path.find(':');
    const Maker* best = nullptr;
    for (auto& m : colon == path.npos ? Importers() : BuiltIns())
        if ((m.makes->Is(as) || as.Is(*m.makes)) && (colon == path.npos ? path.ends_with(m.ending) : path.substr(0, colon) == m.ending))
            if (!best || m.ending.size() > best->ending.size()) best = &m;
    return best;
}
bool CanBeMade(const std::string& path, const Class& as) { return MakerOf(Lower(path), as.isComponent ? classOf<SceneObject> : as); }

bool IsBuiltIn(const std::string& name) try {
    auto* maker = MakerOf(name, classOf<Object>);
    return maker && maker->f(name.substr(name.find(':') + 1), name);
} catch (const Error&) {
    return false;
}

static std::vector<std::pair<std::string, std::string>> beingRead;

InFile::InFile(const std::string& path, const std::string& usedAt) {
    if (std::ranges::count(beingRead, path, &std::pair<std::string, std::string>::first)) throw Error(path + " needs itself");
    beingRead.emplace_back(path, usedAt);
}
InFile::~InFile() { beingRead.pop_back(); }
std::string InFile::path() { return beingRead.empty() ? "" : beingRead.back().first; }
std::string InFile::usedAt() { return beingRead.empty() ? "" : beingRead.back().second; }

std::string FindPath(const std::string& asked) {
    return FindPath(InFile::path(), asked, [](const std::string& path) {
        auto made = cache.lower_bound({path, nullptr});
        return (made != cache.end() && made->first.first == path) || ReadFile(path);
    });
}

Ref<Object> LoadAsset(const std::string& asked, const Class& as) {
    if (asked.empty()) return {};
    if (as.isComponent) {  // a component of the template's root
        auto o = As<SceneObject>(LoadAsset(asked, classOf<SceneObject>));
        return o ? o->GetComponent(as) : Ref<Component>();
    }
    size_t colon = asked.find(':');
    std::string path = colon == asked.npos ? Lower(asked) : asked;
    if (colon == asked.npos && !beingRead.empty())
        if (auto found = FindPath(path); !found.empty()) path = found;
    const Maker* best = MakerOf(path, as);
    if (!best) {
        std::vector<std::string> known;
        for (auto& m : Importers())
            if (m.makes->Is(as)) known.push_back(m.ending);
        for (auto& m : BuiltIns())
            if (m.makes->Is(as)) known.push_back(m.ending + ":");
        Missing(path,
                Format("nothing makes a {} from {}{}", as.name ? as.name : "class that nobody described", asked, Known(asked, known)));
        return Ref<Object>();
    }

    if (auto known = cache.find({path, best->makes}); known != cache.end() && known->second && known->second->type().Is(as))
        return known->second;
    Ref<Object> made;
    std::string place = asked;
    try {
        if (colon != asked.npos) made = best->f(path.substr(colon + 1), path);
        else if (auto bytes = ReadFile(path, place)) {
            const InFile inFile(path);
            made = best->f(*bytes, place);
        } else {
            Missing(path, "missing: " + path);
            return Ref<Object>();
        }
    } catch (const std::exception& e) {
        std::string text = e.what();
        Missing(path, text.starts_with(place) ? text : place + ": " + text);
        return {};
    }
    if (auto a = As<Asset>(made)) {
        a->path = path;
        if (a->name().empty()) a->name(std::filesystem::path(place).stem().string());
    }
    if (!made || !made->type().Is(as)) {
        Missing(path, Format("{} is no {}", asked, as.name));
        return Ref<Object>();
    }
    return cache[{path, best->makes}] = made;
}

Ref<Object> MakeAsset(const std::string& text, const Class& as, const std::string& place) {
    for (auto& m : Importers())
        if (m.makes == &as) return m.f(text, place);
    if (!as.Is(classOf<DataAsset>)) return {};
    const auto data = MakeAsset(text, classOf<DataAsset>, place);  // its text names its class
    if (!data->type().Is(as)) throw Error(Format("{}: a {} is expected, not a {}", place, as.name, data->type().name));
    return data;
}

void ReadFields(Object& into, const std::string& json, const std::string& place) {
    JsonReading reading{
        .file = place, .strict = true, .object = [](const Json& j, const Class& c) { return LoadAsset(j.text(), c); }, .call = {}};
    reading.Members(&into, into.type(), Json::Parse(json, place));
}

void UnloadUnusedAssets() {
    for (size_t before = 0; before != cache.size();) {  // one may have held another
        before = cache.size();
        std::erase_if(cache, [](auto& c) { return !c.second || Internals::References(*c.second) == 1; });
    }
}
List<Ref<Object>> ForgetAsset(const std::string& path) {
    auto first = cache.lower_bound({path, nullptr}), last = first;
    List<Ref<Object>> made;
    for (; last != cache.end() && last->first.first == path; ++last) made.Add(last->second);
    cache.erase(first, last);
    missing.erase(path);
    return made;
}
void ClearAssets() {
    cache.clear();
    missing.clear();
}

// ---- the plain kinds -----------------------------------------------------------------------------------------------------------

static const Importer texts({"", ".csv", ".txt"}, classOf<TextAsset>,
                            [](const std::string& bytes, const std::string& place) -> Ref<Object> {
                                auto t = New<TextAsset>();
                                t->text = place.ends_with(".bytes") ? bytes : WithoutByteOrderMark(bytes);  // programs write .bytes
                                return t;
                            });
// {"Some.Class": {fields}}
static const Importer data({"", ".asset"}, classOf<DataAsset>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    Json json = Json::Parse(bytes, place);
    auto object = [&](const Json& j, const Class& c) { return j.isObject() ? MakeAsset(j.Write(), c, place) : LoadAsset(j.text(), c); };
    JsonReading reading{.file = place, .strict = true, .object = object, .call = {}};
    if (json.members().size() != 1) reading.Fail(json, "one class with its fields is expected");
    auto& [name, fields] = json.members()[0];
    auto* c = FindClass(name);
    if (!c || !c->Is(classOf<DataAsset>)) reading.Fail(fields, Format("no data class is called {}", name));
    Ref<Object> made(Make(*c));
    made->name(std::filesystem::path(place).stem().string());  // which OnLoad may tell
    reading.Members(made.get(), *c, fields);
    static_cast<DataAsset*>(made.get())->OnLoad();
    return made;
});

}

using namespace engine;

DESCRIBE(engine::Asset, Object) { STATE(path) }
DESCRIBE(engine::TextAsset, Asset) { STATE(text) }
DESCRIBE(engine::DataAsset, Asset) {}
