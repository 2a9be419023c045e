#include "engine/ui/package/packages.h"
#include "engine/core/begins-anew.h"
#include "engine/core/content.h"

namespace engine::package {

namespace {

struct Package {
    std::string name, place;  // place: the description's path
    Json items;
    std::map<std::string, Ref<Sprite>> pictures;
    std::map<std::string, Ref<Template>> templates;  // made when first asked for
    std::vector<std::pair<Ref<Object>, Packages::Release>> assets;
};

void ForgetTemplates(Package& package) {
    for (auto& [item, made] : std::exchange(package.templates, {})) DestroyNow(made);
}

std::map<std::string, Package> packages;  // by id
std::map<std::string, const Class*> itemClasses;
const Class* loaderClass = nullptr;
std::map<std::string, Ref<Font>> fonts;
std::map<std::string, Ref<Material>> materials;  // by their shader

struct Address {
    std::string package, item;
};
// "ui://Package/item", or the bare name of an item of this package.
Address Read(const std::string& url, const std::string& from = "") {
    if (!url.starts_with("ui://")) return {from, url};
    const size_t slash = url.find('/', 5);
    return slash == url.npos ? Address{} : Address{url.substr(5, slash - 5), url.substr(slash + 1)};
}
std::string Written(const Address& a) { return "ui://" + a.package + "/" + a.item; }

Package* Find(const std::string& name) {
    for (auto& [id, package] : packages)
        if (package.name == name) return &package;
    return nullptr;
}

// What stands beside an item changes the members of its components, and adds children.
Json Changed(Json made, const std::string& name, const Json& value) {
    Json joined = made[name];
    if (name == "children")
        for (auto& child : value.items()) joined.Add(child);
    else if (value.isObject() && joined.isObject())
        for (auto& [member, v] : value.members()) joined.Set(member, v);
    else joined = value;
    return made.Set(name, joined);
}

// Its items put in, and the classes that somebody has set. `depth` ends an item that holds itself.
Json Complete(const Json& json, const std::string& package, int depth = 0) {
    if (json.isList()) {
        Json all = Json::list();
        for (auto& item : json.items()) all.Add(Complete(item, package, depth));
        return all;
    }
    if (!json.isObject()) return json;
    Json made = Json::object();
    if (json.Has("item")) {
        const Address address = Read(json["item"].text(), package);
        Package* from = Find(address.package);
        if (!from || !from->items.Has(address.item)) throw Error("no package has the item " + Written(address));
        if (depth > 20) throw Error(Written(address) + " holds itself");
        made = Complete(from->items[address.item], address.package, depth + 1);
        if (!made.Has("name")) made.Set("name", address.item);
        if (auto c = itemClasses.find(Written(address)); c != itemClasses.end() && !made.Has(c->second->name))
            made.Append(c->second->name, Json::object());
    }
    for (auto& [name, value] : json.members())
        if (name != "item") {
            const Json complete = Complete(value, package, depth);
            if (json.Has("item")) made = Changed(made, name, complete);
            else made.Append(name == "package.Loader" && loaderClass ? loaderClass->name : name, complete);
        }
    return made;
}

// None for a broken one, with an error the first time.
Ref<Template> TemplateOf(Package& package, const std::string& item) {
    auto [made, fresh] = package.templates.try_emplace(item);
    if (fresh)
        Guarded(Written({package.name, item}), [&, &to = made->second] {
            const InFile inFile(package.place);
            to = ParseTemplate(Complete(Json::object().Set("item", item), package.name).Write(), package.place + " " + item);
        });
    return made->second;
}

}

std::function<Ref<Shader>(const std::string&)> Packages::findShader;
static const BeginsAnew thePackages(packages, itemClasses, fonts, materials, loaderClass, Packages::findShader);
Color Packages::modalLayerColor{0, 0, 0, 0.4f};
std::string Packages::defaultFont;

bool Packages::AddPackage(const std::string& path, const AssetLoader& loader) {
    Package package;
    auto load = [&]<class T>(const std::string& name, const std::string& extension, Ref<T>) {
        Release release;
        auto asset = loader(name, extension, classOf<T>, release);
        if (asset) package.assets.emplace_back(asset, std::move(release));
        return As<T>(asset);
    };
    auto description = load(path + "_fui", ".bytes", Ref<TextAsset>());
    if (!description) return false;  // whoever looked for it has said so
    package.place = description->path;
    return Guarded("package " + path, [&] {
        const Json json = Json::Parse(description->text, package.place);
        const std::string id = json["id"].text();
        if (id.empty() || packages.contains(id)) throw Error(id.empty() ? "it has no id" : "the id " + id + " is taken");
        package.name = json["name"].text();
        package.items = json["items"];
        List<Ref<Texture>> atlases;
        for (int i = 0; i < std::min<int64_t>(json["atlases"].integer(), 64); ++i)
            atlases.Add(load(Format("{}_atlas{}", path, i), ".png", Ref<Texture>()));
        for (auto& [name, at] : json["pictures"].members()) {
            const int64_t atlas = at[0].integer(-1);
            if (atlas < 0 || atlas >= atlases.count()) throw Error("there is no atlas for the picture " + name);
            const auto& texture = atlases[int(atlas)];
            if (!texture) continue;  // a missing atlas leaves plain rectangles
            auto number = [&](int i) { return float(at[i].number()); };
            package.pictures[name] =
                Sprite::Create(texture, {number(1), float(texture->height()) - number(2) - number(4), number(3), number(4)}, {0.5f, 0.5f});
            const float border = number(5);  // the same on all sides
            package.pictures[name]->border = {border, border, border, border};
        }
        packages[id] = std::move(package);
    });
}

void Packages::RemovePackage(const std::string& id) {
    auto found = packages.extract(id);
    if (found.empty()) return;
    ForgetTemplates(found.mapped());
    for (auto& [asset, release] : found.mapped().assets)
        if (release) release(asset);
}
void Packages::RemoveAll() {
    while (!packages.empty()) RemovePackage(packages.begin()->first);
}
bool Packages::Has(const std::string& id) { return packages.contains(id); }

Ref<Element> Packages::CreateObject(const std::string& package, const std::string& item, const Ref<Transform>& parent) {
    Package* from = Find(package);
    if (!from || !from->items.Has(item)) {
        LogError("no package has the item " + Written({package, item}));
        return Ref<Element>();
    }
    auto found = TemplateOf(*from, item);
    if (!found) return {};
    auto made = Element::Of(Instantiate(found, parent)->transform);
    made->object->name(item);
    auto all = made->GetComponentsInChildren<Element>(true);
    for (int i = all.count(); i-- > 0;) all[i]->ConstructFromXML();  // the inner ones first
    return made;
}

Ref<Sprite> Packages::FindPicture(const std::string& url) {
    const Address address = Read(url);
    if (Package* from = Find(address.package)) {
        auto picture = from->pictures.find(address.item);
        if (picture != from->pictures.end()) return picture->second;
    }
    LogWarning("no package has the picture " + url);
    return {};
}

// Classes are written into the templates.
void Packages::SetItemClass(const std::string& url, const Class& c) {
    itemClasses[url] = &c;
    for (auto& [id, package] : packages) ForgetTemplates(package);
}
void Packages::SetLoaderClass(const Class& c) {
    loaderClass = &c;
    for (auto& [id, package] : packages) ForgetTemplates(package);
}

Ref<Material> Packages::MaterialOf(const std::string& name) {
    auto shader = findShader ? findShader(name) : Ref<Shader>();
    if (!shader) return {};
    auto& material = materials[name];
    if (!material || !(material->shader() == shader)) material = Material::Create(shader);
    return material;
}

void Packages::ClearFonts() { fonts.clear(); }
void Packages::RegisterFont(const std::string& family, const Ref<Font>& font) { fonts[family] = font; }
Ref<Font> Packages::FontOf(const std::string& family) {
    auto font = fonts.find(family);
    return font != fonts.end() && font->second ? font->second : Font::Default();
}

}
