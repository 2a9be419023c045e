#pragma once
#include "engine/core/component.h"

#include <map>
#include <string>

namespace Dravo::Base {
using namespace engine;

using EventFields = std::map<std::string, Value>;
enum class JsonModule { Compact, Indented };  // which writer makes the text

// What the framework tells of itself goes through TrackEvent. Scripts find all this at the bundle manager.
class Analytics : public Component {
public:
    static Event<std::string, std::string> trackEvent;  // name of the event, its fields as JSON
    static EventFields userUniformProperties;           // go with every event
    static void TrackEvent(const std::string& ev);      // without fields
    static void TrackEvent(const std::string& ev, EventFields dic, JsonModule jsonModule = JsonModule::Indented);
    static void TrackEvent(const std::string& ev, const SharedRef<EventFields>& dic, JsonModule jsonModule);  // adds to the fields
    static std::string ToJson(const Value& obj, JsonModule jsonModule = JsonModule::Indented);
    static Value ToObj(const std::string& text, const Class* as = nullptr);  // a record of that class, else lists and maps
    static int64_t GetTimeStamp();
    static int64_t GetFirstTimeStamp();
    static int GetUserRandomClassify();
    static void SetUserUniformProperty(const std::string& key, const Value& value);
};

}
