#pragma once
#include "engine/data/bundle.h"
#include "engine/draw/sprite.h"
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

// The assets of a game's own bundles, by class and name. They lie in the app's package, in a folder of the game's name; most games
// have none, as their level template holds all screens.
class ResourceManager : public Component {
public:
    float loadPercent = 0;             // of plain bundles: the share that has been opened
    List<std::string> syncLoadAssets;  // of plain bundles: those whose assets are there at once,
    float delayLoadTime = 1;           // and seconds after the last opening until the others follow

    // Only of exactly this class: none when it is registered under another.
    Ref<Object> GetResource(const Class& c, const std::string& name) const;
    template<class T> Ref<T> GetResource(const std::string& name) const { return As<T>(GetResource(classOf<T>, name)); }
    void LoadSprite(const std::string& url, Callback<void(Ref<Sprite>)> callback);  // fetched once; none without a connection
    float GetAssetLoadProgress(const std::string& bundle) const;

    // A file of the app's storage; read from the package while there is none.
    void SaveDataToPersistent(const std::string& file, const std::string& data);
    void GetDataFromPersistentOrStream(const std::string& file, Callback<void(std::string)> callback);

    void Awake() override { Copy::Of(*this).resources = this; }
    void Start() override { StartRoutine(LoadResource()); }
    void OnDestroy() override;

private:
    using Opened = std::shared_ptr<Ref<Bundle>>;
    std::string GetStreamUrl(const std::string& file) const;
    Routine GetRequestData(std::string url, Callback<void(std::string)> callback);
    Routine DownloaderImage(std::string url, Callback<void(Ref<Sprite>)> callback);
    Routine LoadResource();
    Routine LoadPlainBundles(List<std::string> names);
    Routine LoadAssetBundle(std::string name);
    Routine LoadLater(Ref<Bundle> bundle);
    Routine Open(std::string file, Opened opened);
    void ParseObj(Ref<Object> asset) { resourceDic[&asset->type()][asset->name()] = asset; }

    std::map<const Class*, std::map<std::string, Ref<Object>>> resourceDic;
    std::map<std::string, float> loadProgresses;  // by bundle: up to 1 while it loads, up to 2 while its assets are registered
    List<Ref<Bundle>> bundles_;
};

// What a game's files are joined with; twice gives them back.
struct FileUtility {
    static void Encypt(std::string& bytes);
};

}
