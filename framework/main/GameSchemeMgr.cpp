#include "framework/main/GameSchemeMgr.h"
#include "engine/core/begins-anew.h"
#include "engine/lua/binding.h"
#include "framework/assets/AssetLoader.h"
#include "framework/main/LuaManager.h"
#include "framework/main/datacenter/LuaInstance.h"

DESCRIBE(basetools::IDataCenterLite) { METHODS(GetLastError) }
DESCRIBE(Dravo::Script::GameSchemeMgr, engine::Component) {
    STATICS(Instance, GameSchemeAssetBundleName, BattleSchemeAssetBundleName)
    STATE(GameSchemeDataCenter, langDataCenter)
    METHODS(CreateDataCenter, Init, InitLangScheme, RegisterFuncToLua, RegisterFuncToLua_Lang)
}

namespace Dravo::Script {
using namespace Base;

Ref<GameSchemeMgr> GameSchemeMgr::Instance;
static const BeginsAnew theSchemes(GameSchemeMgr::Instance);

// ---- the bundle's texts as files -------------------------------------------------------------------------------------------------------

void GameSchemeMgr::AssetBundleFileSystem::Init(std::shared_ptr<AssetBundleFileSystem> self, const std::string& bundleName,
                                                const Callback<void()>& callback) {
    AssetLoader::LoadAssetBundleLoadAllAssetsAsync(bundleName, [=](Value assets) {
        TakeTexts(assets, self->schemeBytes_);
        AssetLoader::UnloadAssetBundle(bundleName, false);
        callback.Try();
    });
}
std::optional<std::string> GameSchemeMgr::AssetBundleFileSystem::ReadAllBytes(const std::string& strFilePath) {
    auto file = schemeBytes_.find(strFilePath);
    return file == schemeBytes_.end() ? std::nullopt : std::optional(file->second);
}
bool GameSchemeMgr::AssetBundleFileSystem::IsFileExist(const std::string& strFilePath) { return schemeBytes_.contains(strFilePath); }

// ---- data sets -------------------------------------------------------------------------------------------------------------------------

void GameSchemeMgr::Start() {
    REPLACEABLE(Start);
    Instance = Ref(this);
    KeepAcrossScenes(object);
}

GameSchemeMgr::DataCenter GameSchemeMgr::CreateDataCenter() {
    REPLACEABLE_STATIC(CreateDataCenter);
    static const auto pToolsLib = basetools::CBaseToolsExporter::CreateBaseToolsLib();
    return pToolsLib->CreateDataCenter();
}

static GameSchemeMgr::DataCenter NewDataCenter() {
    auto center = GameSchemeMgr::CreateDataCenter();  // which scripts may have replaced
    if (!center) throw Error("CreateDataCenter made none");
    return center;
}

void GameSchemeMgr::Init(const Callback<void()>& callback) {
    REPLACEABLE(Init, callback);
    if (gameSchemeFileSystem) return;
    gameSchemeFileSystem = std::make_shared<AssetBundleFileSystem>();
    AssetBundleFileSystem::Init(gameSchemeFileSystem, GameSchemeAssetBundleName, [self = Ref(this), callback] {
        if (!self) return;
        auto center = self->GameSchemeDataCenter = NewDataCenter();
        if (!center->OpenDataSet("GameScheme.dsr", "", self->gameSchemeFileSystem.get()))
            return LogError("打开GameScheme dataset失败，" + center->GetLastError());
        self->RegisterFuncToLua();
        callback.Try();
    });
}

void GameSchemeMgr::InitLangScheme(const std::string& langAssetBundleName, const std::string& langDsrName,
                                   const Callback<void()>& callback) {
    REPLACEABLE(InitLangScheme, langAssetBundleName, langDsrName, callback);
    auto files = std::make_shared<AssetBundleFileSystem>();
    AssetBundleFileSystem::Init(files, langAssetBundleName, [self = Ref(this), files, langDsrName, callback, call = ++langCalls] {
        if (!self) return;
        auto center = NewDataCenter();
        if (!center->OpenDataSet(langDsrName, "", files.get()))
            return LogError(Format("打开{} 失败，{}", langDsrName, center->GetLastError()));
        if (call > self->langInPlace) {  // the language in use stays until another one works
            self->langDataCenter = center;
            self->langFileSystem = files;
            self->langInPlace = call;
        }
        self->RegisterFuncToLua_Lang();
        callback.Try();
    });
}

// ---- tables for scripts -------------------------------------------------------------------------------------------------------------

namespace {

template<GameSchemeMgr::DataCenter GameSchemeMgr::*Center> int Export(lua_State* L) {
    auto manager = GameSchemeMgr::Instance;
    auto center = manager ? (*manager).*Center : nullptr;
    bool done = false;
    if (lua_gettop(L) >= 2 && lua_type(L, -1) == LUA_TTABLE && center) {
        basetools::LuaInstance lua(L);
        done = center->ExportDataToLua(lua, -1, int(lua_tointeger(L, -2)));
        constexpr bool isLang = Center == &GameSchemeMgr::langDataCenter;
        if (!done) LogError((isLang ? "导出LangScheme失败 " : "导出GameScheme失败 ") + center->GetLastError());
    }
    lua_pushboolean(L, done);
    return 1;
}

void Register(const char* name, lua_CFunction function) {
    auto host = LuaManager::Instance;
    if (!host || !host->luaEnv) return LogError(Format("Failed to register {} to lua", name));
    lua_register(host->luaEnv->raw(), name, function);
}

}

void GameSchemeMgr::RegisterFuncToLua() {
    REPLACEABLE(RegisterFuncToLua);
    Register("ExportGameSchemeToLua", Safe<Export<&GameSchemeMgr::GameSchemeDataCenter>>);
}
void GameSchemeMgr::RegisterFuncToLua_Lang() {
    REPLACEABLE(RegisterFuncToLua_Lang);
    Register("ExportGameSchemeToLua_Lang", Safe<Export<&GameSchemeMgr::langDataCenter>>);
}

}
