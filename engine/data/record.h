#pragma once
#include "engine/core/describe.h"
#include "engine/data/json.h"

namespace engine {

// How described values are read from JSON: records as objects by field name, or as a list in the order of their fields;
// enumeration values by name; colours also as "#ff8800". A class that describes a method OnAfterDeserialize hears when it has been
// read, one with OnBeforeSerialize before it is written.
struct JsonReading {
    std::string file = "json";  // for messages; in a named one unknown fields are told even when they are skipped
    bool strict = false;        // an unknown field or a null is an error, as in what people write; else skipped
    std::function<Ref<Object>(const Json&, const Class&)> object;  // what a text names; without it references stay as they are
    std::function<std::shared_ptr<CallTarget>(const Json&, const Signature&)> call;

    void Value(void* to, const Type& type, const Json& json) const;  // throws Error: "menu.prefab:12: …"
    void Member(void* owner, const Class& c, std::string_view name, const Json& json) const;
    void Members(void* owner, const Class& c, const Json& json) const;  // and Finish
    static void Finish(void* owner, const Class& c);                    // after its last Member
    [[noreturn]] void Fail(const Json& at, std::string_view message) const;
    void Warn(const Json& at, std::string_view message) const;
    void WarnOfOthers(const Json& json, const std::vector<std::string>& known) const;  // members that nobody reads: slips, or notes
};

template<class T> T FromJson(const Json& json, const JsonReading& how = {}) {
    T value{};
    how.Value(&value, typeOf<T>, json);
    return value;
}
template<class T> T FromJson(const std::convertible_to<std::string_view> auto& text) { return FromJson<T>(Json::Parse(text)); }

Value FromJson(const Json& json, const Class* record);  // for scripts, which name the class

// Fields in the order of their declaration, the base's first; references to objects are left out. A script's table
// is a list when its keys count from 1, else an object.
Json ToJson(const void* value, const Type& type);
template<class T> Json ToJson(const T& value) { return ToJson(&value, typeOf<T>); }

}
