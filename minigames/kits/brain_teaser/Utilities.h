#pragma once
#include "engine/data/record.h"
#include "engine/data/text.h"

// Small jobs that the brain-teaser framework and its fork do alike.
namespace brainteaser {
using namespace engine;

// Wraps a list, which a JSON text can't be by itself: {"target": […]}.
template<class... T> struct Serialization;
template<class T> struct Serialization<T> {
    List<T> target;

    List<T> ToList() const { return target; }
    Json Write() const { return Json::object().Set("target", ToJson(target)); }
    static Serialization Read(const Json& json) { return {FromJson<List<T>>(json["target"])}; }
};
// And a map: {"keys": […], "values": […]}. What one list has more than the other is left out; a repeated key is an error.
template<class K, class V> struct Serialization<K, V> {
    std::map<K, V> target;

    std::map<K, V> ToDictionary() const { return target; }
    Json Write() const {
        List<K> keys;
        List<V> values;
        for (auto& [key, value] : target) {
            keys.Add(key);
            values.Add(value);
        }
        return Json::object().Set("keys", ToJson(keys)).Set("values", ToJson(values));
    }
    static Serialization Read(const Json& json) {
        const auto keys = FromJson<List<K>>(json["keys"]);
        const auto values = FromJson<List<V>>(json["values"]);
        Serialization read;
        for (int i = 0; i < std::min(keys.count(), values.count()); ++i)
            if (!read.target.emplace(keys[i], values[i]).second) throw Error("a key comes twice");
        return read;
    }
};

// Texts in pieces, as tables have them. Too few pieces, or one that is no number, throws Error.
struct Parse {
    static Color StringToColor(const std::string& text, char separator);
    static Vector3 StringToVector3(const std::string& text, char separator);
    static Vector2 StringToVector2(const std::string& text, char separator);
    static Vector3 FormatFloat(Vector3 v, int decimals);  // halves go to the even neighbour

    template<class T> static T StringToEnum(const std::string& text) {  // its name or its number
        if (auto value = EnumFrom<T>(text)) return *value;
        if (auto number = ToInteger(text)) return T(*number);
        throw Error("no such value: " + text);
    }
    // A member as a bool, a number or a text, whichever way it is written; null gives the default.
    template<class T> static T JsonValue(const Json& member);
};

// Four shift registers, combined: the same seeds give the same numbers everywhere. They must be at least 2, 8, 16 and 128.
class ShiftRandom {
public:
    uint64_t lfsr113();                                                     // below 2^32
    uint64_t newRandom(uint64_t max) { return max ? lfsr113() % max : 0; }  // 0 takes no number
    int GetRandom(uint32_t max) { return int(newRandom(max)); }
    void SetStartSeed(uint64_t z1, uint64_t z2, uint64_t z3, uint64_t z4) { z_ = {z1, z2, z3, z4}; }
    uint64_t GetZ1() const { return z_[0]; }
    uint64_t GetZ2() const { return z_[1]; }
    uint64_t GetZ3() const { return z_[2]; }
    uint64_t GetZ4() const { return z_[3]; }

private:
    std::array<uint64_t, 4> z_{5, 13, 29, 137};
};

template<class T> T Parse::JsonValue(const Json& member) {
    if (member.isNull()) return T();
    if constexpr (std::is_same_v<T, Json>) return member;
    else {
        std::string text = member.isText() ? member.text() : member.Write();
        if constexpr (std::is_same_v<T, std::string>) return member.kind() == Json::Kind::Bool ? member.boolean() ? "True" : "False" : text;
        else if constexpr (std::is_same_v<T, bool>) {
            text = Lower(text);
            if (text != "true" && text != "false") throw Error("no truth value: " + text);
            return text == "true";
        } else {
            const auto number = ToNumber(text);
            if (!number || (std::is_integral_v<T> && ToInteger(text) != T(ToInteger(text).value_or(0)))) throw Error("no number: " + text);
            return std::is_integral_v<T> ? T(*ToInteger(text)) : T(*number);
        }
    }
}

}
