#pragma once
#include "engine/ui/package/element.h"

// Packages of screens. A package is a description, "<path>_fui.bytes", and pictures cut from atlases, "<path>_atlas0.png" and on:
//
//     {"id": "k1", "name": "Battle", "atlases": 1,
//      "pictures": {"dot": [0, 64, 0, 32, 32]},                        atlas, then x, y from its upper left corner, width, height
//      "items": {"Dot": {"Image": {}, "package.Picture": {"url": "ui://Battle/dot"}},
//                "Level": {"rect": [0, 0, 400, 100], "package.Controller": {"id": "Count", "parts": [["@Dot 1", [1, 2]]]},
//                          "children": [{"item": "Dot", "name": "Dot 1"}, {"item": "ui://Common/Frame"}]}}}
//
// An item is a template as in docs/content.md. `item` puts another one in, of this package or of one that was added before; what
// stands beside it changes the copy.
namespace engine::package {

class Packages {
public:
    // Gives the file name + extension as an asset of this class, or none. `release`, if set, is called when the package goes.
    using Release = std::function<void(const Ref<Object>&)>;
    using AssetLoader =
        std::function<Ref<Object>(const std::string& name, const std::string& extension, const Class& type, Release& release)>;

    static bool AddPackage(const std::string& path, const AssetLoader& loader);  // false, with an error, for a bad description
    static void RemovePackage(const std::string& id);                            // what was made of it stays
    static void RemoveAll();
    static bool Has(const std::string& id);

    static Ref<Element> CreateObject(const std::string& package, const std::string& item, const Ref<Transform>& parent = {});
    static Ref<Sprite> FindPicture(const std::string& url);  // "ui://Package/picture"

    // Objects of an item get this class, a Panel's; "package.Loader" in a template becomes the class of loaders.
    static void SetItemClass(const std::string& url, const Class& c);
    static void SetLoaderClass(const Class& c);

    static std::function<Ref<Shader>(const std::string& name)> findShader;  // a game's own, for "Package/Image" and "Package/Text"
    static Ref<Material> MaterialOf(const std::string& shader);             // none: the layer's own
    static Color modalLayerColor;                                           // stored

    static void ClearFonts();
    static void RegisterFont(const std::string& family, const Ref<Font>& font);
    static Ref<Font> FontOf(const std::string& family);  // the default one when nobody registered it
    static std::string defaultFont;                      // its family
};

}
