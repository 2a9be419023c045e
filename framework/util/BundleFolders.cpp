#include "framework/util/BundleFolders.h"

DESCRIBE(Dravo::Base::BundleFolders, engine::Component) {
    CONSTANTS(kAssetBundlesPath)
    METHODS(GetBasePersistentUrl, GetStreamingAssetsPath, GetPersistentRelativeUrl, GetStreamAssetRelativePath)
    OVERLOAD(GetPlatformFolderForAssetBundles, std::string())
    OVERLOAD(GetPlatformFolderForAssetBundles, std::string(engine::Platform))
}

namespace Dravo::Base {

std::string FileAddress(const std::string& path) { return path.find("://") == path.npos ? "file://" + path : path; }

std::string BundleFolders::GetPlatformFolderForAssetBundles() {
    REPLACEABLE_STATIC(GetPlatformFolderForAssetBundles);
    return GetPlatformFolderForAssetBundles(App::platform());
}
std::string BundleFolders::GetPlatformFolderForAssetBundles(Platform platform) {
    REPLACEABLE_STATIC(GetPlatformFolderForAssetBundles, platform);
    switch (platform) {
    case Platform::Mac: return "OSX";
    case Platform::Windows: return "Windows";
    case Platform::IPhone: return "iOS";
    default: return "Android";
    }
}

std::string BundleFolders::GetPersistentRelativeUrl() {
    REPLACEABLE_STATIC(GetPersistentRelativeUrl);
    return "file://" + (App::platform() == Platform::Windows ? App::dataPath() + "/PersistentAssets" : App::persistentPath());
}
std::string BundleFolders::GetStreamAssetRelativePath() {
    REPLACEABLE_STATIC(GetStreamAssetRelativePath);
    return App::packagePath();
}
std::string BundleFolders::GetBasePersistentUrl() {
    REPLACEABLE_STATIC(GetBasePersistentUrl);
    return GetPersistentRelativeUrl() + kAssetBundlesPath + GetPlatformFolderForAssetBundles() + "/";
}
std::string BundleFolders::GetStreamingAssetsPath() {
    REPLACEABLE_STATIC(GetStreamingAssetsPath);
    return GetStreamAssetRelativePath() + kAssetBundlesPath + GetPlatformFolderForAssetBundles() + "/";
}

}
