// Analytics: what the framework tells of itself goes through TrackEvent.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/preferences.h"
#include "engine/data/record.h"

#include <charconv>

namespace Dravo::Base {

static void Raise(const std::string& ev, const std::string& json) {
    LogWarning("ABTrackEvent:" + ev + json);
    Guarded("trackEvent", [&] { AssetBundleManager::trackEvent(ev, json); });
}

void AssetBundleManager::TrackEvent(const std::string& ev) { Raise(ev, "null"); }

void AssetBundleManager::TrackEvent(const std::string& ev, EventFields dic, JsonModule jsonModule) {
    dic["since_start_time"] = Time::realTime();
    if (userUniformProperties.empty()) {
        SetUserUniformProperty("utc0_timestamp", GetFirstTimeStamp());
        SetUserUniformProperty("random_ver", GetUserRandomClassify());
    }
    for (const auto& [key, value] : userUniformProperties) dic[key] = value;
    Raise(ev, ToJson(dic, jsonModule));
}

std::string AssetBundleManager::ToJson(const Value& obj, JsonModule jsonModule) {
    if (jsonModule != JsonModule::Compact && jsonModule != JsonModule::Indented)
        LogError(Format("不支持的 Json 库:{}, 1 is used", int(jsonModule)));
    return (obj ? engine::ToJson(obj.data(), *obj.type()) : Json()).Write(jsonModule == JsonModule::Compact ? 0 : 2);
}

int64_t AssetBundleManager::GetTimeStamp() { return Time::wallMilliseconds() / 1000; }

int64_t AssetBundleManager::GetFirstTimeStamp() {
    const std::string stored = Preferences::GetText("utc0_timestamp");
    int64_t first = 0;
    if (std::from_chars(stored.data(), stored.data() + stored.size(), first).ec == std::errc()) return first;
    first = GetTimeStamp();
    Preferences::SetText("utc0_timestamp", std::to_string(first));
    return first;
}

int AssetBundleManager::GetUserRandomClassify() {
    int number = Preferences::GetInt("random_classify", -1);
    if (number == -1) {
        number = int(GetFirstTimeStamp() % 1000);
        Preferences::SetInt("random_classify", number);
    }
    return number;
}

}
