#pragma once
#include "engine/lua/lua.h"
#include "framework/main/datacenter/DataCenter.h"

namespace Dravo::Script {
using namespace engine;

// The game's configuration tables and its language tables: data sets in bundles, from which scripts take one table at a time.
class GameSchemeMgr : public Component {
public:
    // The texts of a bundle as files.
    class AssetBundleFileSystem : public basetools::IExternalFileSystem {
    public:
        std::map<std::string, std::string> schemeBytes_;

        static void Init(std::shared_ptr<AssetBundleFileSystem> self, const std::string& bundleName, const Callback<void()>& callback);
        std::optional<std::string> ReadAllBytes(const std::string& strFilePath) override;
        bool WriteAllBytes(const std::string&, const std::string&) { return true; }  // a bundle takes nothing
        bool IsFileExist(const std::string& strFilePath) override;
        std::string GetLastError() const override { return ""; }
    };
    static Ref<GameSchemeMgr> Instance;
    static inline const std::string GameSchemeAssetBundleName = "gamescp", BattleSchemeAssetBundleName = "battlescp";

    using DataCenter = std::shared_ptr<basetools::IDataCenterLite>;
    DataCenter GameSchemeDataCenter, langDataCenter;                              // none until they are open
    std::shared_ptr<AssetBundleFileSystem> gameSchemeFileSystem, langFileSystem;  // read again at each export

    void Init(const Callback<void()>& callback);  // once; what fails never calls back
    void InitLangScheme(const std::string& langAssetBundleName, const std::string& langDsrName, const Callback<void()>& callback);
    static DataCenter CreateDataCenter();
    // The globals ExportGameSchemeToLua(id, table) and ExportGameSchemeToLua_Lang(id, table).
    void RegisterFuncToLua();
    void RegisterFuncToLua_Lang();

    void Start() override;

private:
    int langCalls = 0, langInPlace = 0;  // so that a slow load never replaces a later one
};

}
