#pragma once

#include "engine/core/scene.h"
#include "engine/data/json.h"
#include "framework/assets/pools/GameObjectPool.h"

#include <cstdint>
#include <string>

// Settings that ship inside the app's package.
namespace AssetLoadCfg {
using namespace engine;
using Dravo::Base::LoadState;

// The package's own update description as plain keys and values.
class ChannelCfg : public Component {
public:
    Json assetsUpdateInfo;            // null before loading starts
    bool isGarbleUpdateJson = false;  // the file is encrypted
    List<Callback<void(Ref<ChannelCfg>)>> loadedCallback;
    LoadState loadState = LoadState::NONE;

    void LoadChannelCfg(const Callback<void(Ref<ChannelCfg>)>& action);
    // False when there is none, or one of another kind, which the log then tells.
    bool TryGetValue(const std::string& key, Json& map) const;
    bool TryGetValue(const std::string& key, int64_t& value) const;
    static bool TryGetValue(const Json& map, const std::string& key, Json& value);  // of any kind
    Value InfoForScripts();

private:
    Routine Load();
};

class LoadChannelCfg {
public:
    static Ref<ChannelCfg> channelCfg;
    static void LoadConfig(const Callback<void(Ref<ChannelCfg>)>& action);
    static int TryGetResKeyInt(const std::string& key);  // from the built-in keys when the description lacks it
};

}

namespace AssetLoadSubPackageCfg {
using namespace engine;

// Parameters of a sub-package, which take the place of members of the game configuration.
class SubPackageCfg : public Component {
public:
    static Json subPackageAssetInfo, game_config;  // null until loading starts
    static bool isFinishReplace;
    bool isExistSplitParametersJson = false;

    static void LoadCfg();
    void LoadSubPackageCfg(const Callback<void()>& action);
    static Json SubPackageAssetInfo(const std::string& json);
    static void SetSubPackageAssetInfo(const std::string& key, const Json& value);
    static void ReplaceGameconfig();
    static std::string GetReplaceGameconfig();
    static bool TryGetValue(const std::string& key, Json& map);

private:
    Routine Load(Callback<void()> action);
};

class LoadSubPackageCfg {
public:
    static Ref<AssetLoadSubPackageCfg::SubPackageCfg> SubPackageCfg;
    static void LoadConfig(const Callback<void()>& action);
};

}
