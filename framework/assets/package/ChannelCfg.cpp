#include "framework/assets/package/ChannelCfg.h"

#include "engine/core/begins-anew.h"
#include "engine/data/map-view.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/net/http/WWW.h"

using Dravo::Base::AssetBundleManager;
using Dravo::Base::BaseLoader;
using Dravo::Base::FileAddress;
using Dravo::Base::WWW;
using Dravo::Common::ABPathKey;
using Dravo::Common::ResKey;

namespace {

std::string TextOf(const engine::Json& value) {
    if (value.kind() == engine::Json::Kind::Bool) return value.boolean() ? "True" : "False";
    return value.isText() || value.isNull() ? value.text() : value.Write();
}

std::optional<int> WholeOf(const engine::Json& value) {
    const auto number = engine::ToInteger(TextOf(value));
    return number && *number == int(*number) ? std::optional(int(*number)) : std::nullopt;
}

// These two throw Error for what can't be converted.
int ToWhole(const engine::Json& value) {
    if (value.isNumber() && std::abs(value.number()) <= INT32_MAX) return int(std::nearbyint(value.number()));
    if (auto number = WholeOf(value)) return *number;
    throw engine::Error(value.Write() + " is no whole number");
}

bool ToFlag(const engine::Json& value) {
    if (!value.isText()) return value.boolean() || value.number() != 0;
    const std::string word = engine::Lower(engine::Trim(value.text()));
    if (word != "true" && word != "false") throw engine::Error(value.Write() + " is neither true nor false");
    return word == "true";
}

bool Mismatch(const std::string& key, const char* type, const engine::Json& value) {
    engine::LogError(engine::Format("将 {} 属性转换为 {} 类型失败\n{}", key, type, value.Write()));
    return false;
}

bool TryGetObject(const engine::Json& all, const std::string& key, engine::Json& map) {
    map = {};
    if (!all.Has(key)) return false;
    if (!all[key].isObject()) return Mismatch(key, "object", all[key]);
    map = all[key];
    return true;
}

}

// ---- the channel ----------------------------------------------------------------------------------------------------

namespace AssetLoadCfg {

Ref<ChannelCfg> LoadChannelCfg::channelCfg;
static const BeginsAnew channel(LoadChannelCfg::channelCfg);

void LoadChannelCfg::LoadConfig(const Callback<void(Ref<ChannelCfg>)>& action) {
    REPLACEABLE_STATIC(LoadConfig, action);
    if (!channelCfg) channelCfg = CreateObject("LoadChannelGo")->AddComponent<ChannelCfg>();
    channelCfg->LoadChannelCfg(action);
}

int LoadChannelCfg::TryGetResKeyInt(const std::string& key) {
    REPLACEABLE_STATIC(TryGetResKeyInt, key);
    int64_t value = 0;
    if (channelCfg.object() && channelCfg->TryGetValue(key, value)) {  // also from one that is gone
        LogWarning(Format("TryGetResKeyInt channelCfg key:{}, valud:{}", key, value));
        return int(value);
    }
    LogWarning("TryGetResKeyInt ResKey key:" + key);
    auto keys = ResKey::Instance();
    return keys ? keys->GetInt(key) : 0;
}

void ChannelCfg::LoadChannelCfg(const Callback<void(Ref<ChannelCfg>)>& action) {
    REPLACEABLE(LoadChannelCfg, action);
    if (loadState == LoadState::LOADED) {
        Guarded("ChannelCfg", [&] { action.Try(Ref(this)); });
        return;
    }
    if (action) loadedCallback.Add(action);
    if (loadState == LoadState::LOADING) return;
    if (auto table = ABPathKey::Instance()) isGarbleUpdateJson = table->Get("update.json").has_value();
    else LogInfo("ChannelCfg  not use GarbleAb");
    loadState = LoadState::LOADING;
    assetsUpdateInfo = Json::object();
    StartRoutine(Load());
}

Routine ChannelCfg::Load() {
    const std::string file = AssetBundleManager::UPDATE_CONFIG, url = FileAddress(BaseLoader::GetStreamingAssetsPath() + file);
    const auto request = std::make_shared<WWW>(url, WWW::TIME_OUT);
    LogInfo("AssetLoadCfg Load finished");
    while (!request->isDone()) co_await NextFrame();
    if (!request->error().empty()) {
        loadState = LoadState::LOADFAILED;
        LogError("Load:" + url + ",error:" + request->error());
        co_return;
    }
    loadState = LoadState::LOADED;
    Guarded("ChannelCfg", [&] {
        std::string text = request->bytes();
        if (isGarbleUpdateJson) {
            text = Dravo::Base::DecryptDescription(text, file);
            LogInfo(Format("AssetsUpdator.Load update.json decryptor done. json:{} bytes", text.size()));
        }
        Json json = Json::Parse(text, file);
        if (!json.isObject()) throw Error(file + " is no object");
        assetsUpdateInfo = std::move(json);
        for (const auto& callback : List<Callback<void(Ref<ChannelCfg>)>>(loadedCallback)) callback(Ref(this));
        loadedCallback.clear();
    });
}

bool ChannelCfg::TryGetValue(const std::string& key, Json& map) const {
    if (assetsUpdateInfo.isObject()) return TryGetObject(assetsUpdateInfo, key, map);
    LogError("ChannelCfg, update.json 未加载");
    map = {};
    return false;
}

bool ChannelCfg::TryGetValue(const Json& map, const std::string& key, Json& value) {
    if (!map.isObject()) LogError("ChannelCfg, map 为空");
    value = map[key];
    return map.Has(key);
}

bool ChannelCfg::TryGetValue(const std::string& key, int64_t& value) const {
    value = 0;
    Json found;
    if (!TryGetValue(assetsUpdateInfo, key, found)) return false;
    if (!found.isWhole()) return Mismatch(key, "Int64", found);
    value = found.integer();
    return true;
}

}

// ---- sub-packages ---------------------------------------------------------------------------------------------------

namespace AssetLoadSubPackageCfg {

Ref<SubPackageCfg> LoadSubPackageCfg::SubPackageCfg;
Json SubPackageCfg::subPackageAssetInfo, SubPackageCfg::game_config;
bool SubPackageCfg::isFinishReplace = false;
static const BeginsAnew subPackage(LoadSubPackageCfg::SubPackageCfg, SubPackageCfg::subPackageAssetInfo, SubPackageCfg::game_config,
                                   SubPackageCfg::isFinishReplace);

void LoadSubPackageCfg::LoadConfig(const Callback<void()>& action) {
    REPLACEABLE_STATIC(LoadConfig, action);
    if (!SubPackageCfg) SubPackageCfg = CreateObject("LoadSubPackageCfgGo")->AddComponent<AssetLoadSubPackageCfg::SubPackageCfg>();
    SubPackageCfg->LoadSubPackageCfg(action);
}

void SubPackageCfg::LoadCfg() {
    REPLACEABLE_STATIC(LoadCfg);
    if (game_config.isObject()) return;
    if (auto text = ReadFile("builtin/game_config.json"))
        Guarded("game_config", [&] { game_config = Json::Parse(*text, "game_config.json"); });
}

void SubPackageCfg::LoadSubPackageCfg(const Callback<void()>& action) {
    REPLACEABLE(LoadSubPackageCfg, action);
    LoadCfg();
    if (game_config.isObject()) {
        const std::string enabled = TextOf(game_config["ENABLE_SUB_PACKAGE"]);
        LogInfo("SubPackageCfg  ENABLE_SUB_PACKAGE :" + enabled);
        isExistSplitParametersJson = enabled == "True";
    } else LogInfo("SubPackageCfg  ENABLE_SUB_PACKAGE not exist gameconfig");
    if (isExistSplitParametersJson) StartRoutine(Load(action));
    else LogInfo("SubPackageCfg  isExistSplitParametersJson not exist :False");
}

Routine SubPackageCfg::Load(Callback<void()> action) {
    if (!subPackageAssetInfo.isObject()) {
        subPackageAssetInfo = Json::object();
        AssetBundleManager::TrackEvent("SubPackageAssetInfo_start");
        const std::string url = FileAddress(BaseLoader::GetStreamAssetRelativePath() + "/SplitParameters.json");
        const auto request = std::make_shared<WWW>(url, WWW::TIME_OUT);
        while (!request->isDone()) co_await NextFrame();
        if (request->error().empty()) {
            SubPackageAssetInfo(request->text());
            ReplaceGameconfig();
        } else LogError("Load:" + url + ",error:" + request->error());
    }
    action.Try();
}

Json SubPackageCfg::SubPackageAssetInfo(const std::string& json) {
    Guarded("SplitParameters.json", [&] {
        const Json parameters = Json::Parse(json, "SplitParameters.json");
        for (const auto& [key, value] : parameters.members()) SetSubPackageAssetInfo(key, value);
    });
    return subPackageAssetInfo;
}

void SubPackageCfg::SetSubPackageAssetInfo(const std::string& key, const Json& value) {
    if (!subPackageAssetInfo.isObject()) subPackageAssetInfo = Json::object();
    if (key == "suffix") subPackageAssetInfo.Set("CHANNEL_TAG", TextOf(value));
    else if (key == "id") subPackageAssetInfo.Set("CHANNEL_ID", ToWhole(value));
    else if (key == "platform-params") {
        if (auto type = WholeOf(value["zenqa_channel_type"])) subPackageAssetInfo.Set("CHANNEL_TYPE", *type);
        else if (value.isObject()) LogWarning("paramDic not contain zenqa_channel_type or Error converting zenqa_channel_type to int");
    } else if (key == "zenqa_sdk_module") {
        static constexpr std::pair<const char*, const char*> modules[] = {
            {"customer_aihelper", "ENABLE_AIHELP"}, {"ad_adjust", "ENABLE_ADJUST"}, {"ad_tiktok", "ENABLE_TIKTOKREPORT"}};
        for (const auto& [member, name] : modules) {
            if (value.Has(member)) subPackageAssetInfo.Set(name, ToFlag(value[member]));
        }
    } else subPackageAssetInfo.Set(key, value);
}

void SubPackageCfg::ReplaceGameconfig() {
    REPLACEABLE_STATIC(ReplaceGameconfig);
    isFinishReplace |= Guarded("ReplaceGameconfig", [] {
        if (!game_config.isObject()) throw Error("there is no game configuration");
        for (const auto& [key, value] : subPackageAssetInfo.members()) {
            if (!game_config.Has(key)) continue;
            LogInfo("SubPackageCfg ReReplaceGameconfig：" + key + "----" + TextOf(game_config[key]) + "----" + TextOf(value));
            game_config.Set(key, value);
        }
    });
    AssetBundleManager::TrackEvent("SubPackageAssetInfo_finished");
}

std::string SubPackageCfg::GetReplaceGameconfig() {
    REPLACEABLE_STATIC(GetReplaceGameconfig);
    LoadCfg();
    return game_config.Write();
}

bool SubPackageCfg::TryGetValue(const std::string& key, Json& map) {
    if (subPackageAssetInfo.isObject()) return TryGetObject(subPackageAssetInfo, key, map);
    LogError("SplitParameters.json 未加载");
    map = {};
    return false;
}

}

// Scripts get the kept descriptions as live maps.
using engine::Json, engine::LiveJson, engine::Ref, engine::Value;
static engine::JsonAccess Kept(Json& json, Ref<engine::Object> owner = {}) {
    return [&json, owner](const auto& use) { use(json); };
}

Value AssetLoadCfg::ChannelCfg::InfoForScripts() { return LiveJson(Kept(assetsUpdateInfo, Ref(this))); }

DESCRIBE(AssetLoadCfg::ChannelCfg, engine::Component) {
    STATE(isGarbleUpdateJson, loadState, loadedCallback)
    METHODS(LoadChannelCfg)
    engine::AddProperty(c, "assetsUpdateInfo", engine::Field::View, engine::MakeMethod<Self>("assetsUpdateInfo", &Self::InfoForScripts),
                        nullptr);
    METHOD(TryGetValue, [](Ref<Self> self, const std::string& key, Value& value) {
        Json found;
        value = LiveJson(Kept(self->assetsUpdateInfo, self), key);
        return Self::TryGetValue(self->assetsUpdateInfo, key, found);
    })
}
DESCRIBE(AssetLoadCfg::LoadChannelCfg) {
    STATICS(channelCfg)
    METHODS(LoadConfig, TryGetResKeyInt)
}
DESCRIBE(AssetLoadSubPackageCfg::SubPackageCfg, engine::Component) {
    STATE(isExistSplitParametersJson)
    STATICS(isFinishReplace)
    GETTER(subPackageAssetInfo, [] { return LiveJson(Kept(Self::subPackageAssetInfo)); })
    GETTER(game_config, [] { return LiveJson(Kept(Self::game_config)); })
    METHODS(LoadCfg, LoadSubPackageCfg, ReplaceGameconfig, GetReplaceGameconfig)
    METHOD(SubPackageAssetInfo, [](const std::string& json) {
        Self::SubPackageAssetInfo(json);
        return LiveJson(Kept(Self::subPackageAssetInfo));
    })
    METHOD(SetSubPackageAssetInfo,
           [](const std::string& key, const Value& value) { Self::SetSubPackageAssetInfo(key, engine::ToJson(value)); })
    METHOD(TryGetValue, [](const std::string& key, Value& map) {
        Json found;
        const bool there = Self::TryGetValue(key, found);
        map = there ? LiveJson(Kept(Self::subPackageAssetInfo), key) : Value();
        return there;
    })
}
DESCRIBE(AssetLoadSubPackageCfg::LoadSubPackageCfg) {
    STATICS(SubPackageCfg)
    METHODS(LoadConfig)
}
