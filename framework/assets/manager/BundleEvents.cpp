// Analytics: what the framework tells of itself goes through TrackEvent.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"

namespace Dravo::Base {

void AssetBundleManager::TrackEvent(const std::string& ev) { TrackEvent(ev, nullptr, JsonModule::Indented); }

void AssetBundleManager::TrackEvent(const std::string& ev, EventFields dic, JsonModule jsonModule) {
    TrackEvent(ev, std::make_shared<EventFields>(std::move(dic)), jsonModule);
}

void AssetBundleManager::TrackEvent(const std::string& ev, const SharedRef<EventFields>& dic, JsonModule jsonModule) {
    REPLACEABLE_STATIC(TrackEvent, ev, dic, jsonModule);
    if (dic) {
        (*dic)["since_start_time"] = Time::realTime();
        if (userUniformProperties.empty()) {
            SetUserUniformProperty("utc0_timestamp", GetFirstTimeStamp());
            SetUserUniformProperty("random_ver", GetUserRandomClassify());
        }
        for (const auto& [key, value] : userUniformProperties) (*dic)[key] = value;
    }
    const std::string json = ToJson(dic ? Value(*dic) : Value(), jsonModule);
    LogWarning("ABTrackEvent:" + ev + json);
    Guarded("trackEvent", [&] { trackEvent(ev, json); });
}

std::string AssetBundleManager::ToJson(const Value& obj, JsonModule jsonModule) {
    REPLACEABLE_STATIC(ToJson, obj, jsonModule);
    if (jsonModule != JsonModule::Compact && jsonModule != JsonModule::Indented)
        LogError(Format("不支持的 Json 库:{}, 1 is used", int(jsonModule)));
    return engine::ToJson(obj).Write(jsonModule == JsonModule::Compact ? 0 : 2);
}

Value AssetBundleManager::ToObj(const std::string& text, const Class* as) {
    REPLACEABLE_STATIC(ToObj, text, as);
    const Json json = Json::Parse(text);
    return as ? FromJson(json, as) : FromJson<Value>(json);
}

void AssetBundleManager::SetUserUniformProperty(const std::string& key, const Value& value) {
    REPLACEABLE_STATIC(SetUserUniformProperty, key, value);
    userUniformProperties[key] = value;
}

int64_t AssetBundleManager::GetTimeStamp() {
    REPLACEABLE_STATIC(GetTimeStamp);
    return Time::wallMilliseconds() / 1000;
}

int64_t AssetBundleManager::GetFirstTimeStamp() {
    REPLACEABLE_STATIC(GetFirstTimeStamp);
    if (const auto stored = ToInteger(Preferences::GetText("utc0_timestamp"))) return *stored;
    const int64_t first = GetTimeStamp();
    Preferences::SetText("utc0_timestamp", std::to_string(first));
    return first;
}

int AssetBundleManager::GetUserRandomClassify() {
    REPLACEABLE_STATIC(GetUserRandomClassify);
    int number = Preferences::GetInt("random_classify", -1);
    if (number == -1) {
        number = int(GetFirstTimeStamp() % 1000);
        Preferences::SetInt("random_classify", number);
    }
    return number;
}

}
