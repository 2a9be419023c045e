#include "framework/util/log/Analytics.h"

#include "engine/core/begins-anew.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"

DESCRIBE(Dravo::Base::EventFields) {}
DESCRIBE(Dravo::Base::JsonModule) {
    VALUES(Compact, Indented)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Base::Analytics, engine::Component) {
    using namespace Dravo::Base;
    STATICS(trackEvent, userUniformProperties)
    OVERLOAD(TrackEvent, void(const std::string&, const SharedRef<EventFields>&, JsonModule))
    METHOD(TrackEvent, [](const std::string& ev, const SharedRef<EventFields>& dic) { Self::TrackEvent(ev, dic, JsonModule::Indented); })
    METHODS(ToJson, ToObj, GetTimeStamp, GetFirstTimeStamp, GetUserRandomClassify, SetUserUniformProperty)
}

namespace Dravo::Base {

Event<std::string, std::string> Analytics::trackEvent;
EventFields Analytics::userUniformProperties;
static const BeginsAnew untold(Analytics::trackEvent, Analytics::userUniformProperties);

void Analytics::TrackEvent(const std::string& ev) { TrackEvent(ev, nullptr, JsonModule::Indented); }

void Analytics::TrackEvent(const std::string& ev, EventFields dic, JsonModule jsonModule) {
    TrackEvent(ev, std::make_shared<EventFields>(std::move(dic)), jsonModule);
}

void Analytics::TrackEvent(const std::string& ev, const SharedRef<EventFields>& dic, JsonModule jsonModule) {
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

std::string Analytics::ToJson(const Value& obj, JsonModule jsonModule) {
    REPLACEABLE_STATIC(ToJson, obj, jsonModule);
    if (jsonModule != JsonModule::Compact && jsonModule != JsonModule::Indented)
        LogError(Format("不支持的 Json 库:{}, 1 is used", int(jsonModule)));
    return engine::ToJson(obj).Write(jsonModule == JsonModule::Compact ? 0 : 2);
}

Value Analytics::ToObj(const std::string& text, const Class* as) {
    REPLACEABLE_STATIC(ToObj, text, as);
    const Json json = Json::Parse(text);
    return as ? FromJson(json, as) : FromJson<Value>(json);
}

void Analytics::SetUserUniformProperty(const std::string& key, const Value& value) {
    REPLACEABLE_STATIC(SetUserUniformProperty, key, value);
    userUniformProperties[key] = value;
}

int64_t Analytics::GetTimeStamp() {
    REPLACEABLE_STATIC(GetTimeStamp);
    return Time::wallMilliseconds() / 1000;
}

int64_t Analytics::GetFirstTimeStamp() {
    REPLACEABLE_STATIC(GetFirstTimeStamp);
    if (const auto stored = ToInteger(Preferences::GetText("utc0_timestamp"))) return *stored;
    const int64_t first = GetTimeStamp();
    Preferences::SetText("utc0_timestamp", std::to_string(first));
    return first;
}

int Analytics::GetUserRandomClassify() {
    REPLACEABLE_STATIC(GetUserRandomClassify);
    int number = Preferences::GetInt("random_classify", -1);
    if (number == -1) {
        number = int(GetFirstTimeStamp() % 1000);
        Preferences::SetInt("random_classify", number);
    }
    return number;
}

}
