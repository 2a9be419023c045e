#ifndef ENGINE_CORE_ASSET_H
#define ENGINE_CORE_ASSET_H
#include "engine/core/scene.h"
#include <filesystem>

namespace engine {

// What content holds and objects share: texts, meshes, sounds, data. Templates are scene objects and load the same way.
class Asset : public Object {
public:
    std::string path;  // where it was loaded from
};

class TextAsset : public Asset {
public:
    std::string text;  // the file's bytes, but for the byte order mark that editors write
};

// Settings and tables without a scene object: derive, describe the fields, and content fills them.
class DataAsset : public Asset {
public:
    virtual void OnLoad() {}  // its fields are filled
};

// Where files come from: a folder, bundles. The last one added is asked first.
struct AssetSource {
    virtual ~AssetSource() = default;
    virtual std::optional<std::string> Read(const std::string& path) = 0;   // the bytes, or none
    virtual std::vector<std::string> Files(const std::string& prefix) = 0;  // sorted
    virtual std::string Place(const std::string& path) { return path; }     // as written: for messages and names
};
std::shared_ptr<AssetSource> FolderSource(std::filesystem::path folder);
void AddAssetSource(std::shared_ptr<AssetSource> source);
void RemoveAssetSource(const std::shared_ptr<AssetSource>& source);
std::optional<std::string> ReadFile(const std::string& path);
std::vector<std::string> FindFiles(const std::string& prefix = "");

// The asset at this path, shared by all who ask. Paths are lower case. A missing or broken one is logged once, with the
// place of the fault, and gives none.
Ref<Object> LoadAsset(const std::string& path, const Class& as);
bool CanBeMade(const std::string& path, const Class& as);  // the ending tells
// One from the text that its file would hold, for those written out where they are used; none when no importer makes this class.
Ref<Object> MakeAsset(const std::string& text, const Class& as, const std::string& place);
template<class T> Ref<T> Load(const std::string& path) { return As<T>(LoadAsset(path, classOf<T>)); }
void UnloadUnusedAssets();                               // those that nothing refers to
List<Ref<Object>> ForgetAsset(const std::string& path);  // gives what was made of it; asked for again, it is loaded anew

// Makes an asset of a class from a file's bytes; throws Error with the place of a fault. Register with a static value:
//     static const Importer pictures({".png", ".jpg"}, classOf<Texture>, ReadTexture);
struct Importer {
    using Function = Ref<Object> (*)(const std::string& bytes, const std::string& path);
    Importer(std::initializer_list<std::string_view> endings, const Class& makes, Function f);
};
// For importers whose files hold the described fields of an asset, as JSON. Throws Error.
void ReadFields(Object& into, const std::string& json, const std::string& place);
// Built-in assets by name, made on first use: "shape:box", "color:#ff8800".
struct BuiltIn {
    using Function = Ref<Object> (*)(const std::string& rest);
    BuiltIn(std::string_view scheme, const Class& makes, Function f);
};

// A template from its text; `place` stands in front of messages. Throws Error.
Ref<Template> ParseTemplate(const std::string& text, const std::string& place);

}

#endif
