#pragma once
#include "engine/core/component.h"
#include "engine/device/app.h"

#include <string>

namespace Dravo::Base {
using namespace engine;

// For a web request: a plain path is one of a local file.
std::string FileAddress(const std::string& path);

// Where bundles lie. Scripts ask BaseLoader.
class BundleFolders : public Component {
public:
    static inline const std::string kAssetBundlesPath = "/AssetBundles/";

    static std::string GetBasePersistentUrl();    // persistent bundles, as a "file://" address
    static std::string GetStreamingAssetsPath();  // the package's bundles
    static std::string GetPersistentRelativeUrl();
    static std::string GetStreamAssetRelativePath();
    static std::string GetPlatformFolderForAssetBundles();
    static std::string GetPlatformFolderForAssetBundles(Platform platform);
};

}
