#include "framework/update/updater/Dictionary.h"

#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/lua/lua.h"

namespace Dravo::GameUpdate {
using namespace engine;

std::optional<Dictionary> ParseDictionary(const std::string& json) {
    auto document = Json::Parse(json);
    return document.isObject() ? std::optional(FromJson<Dictionary>(document)) : std::nullopt;
}

Value ValueOf(const Dictionary& dic, const std::string& key, const Value& otherwise) {
    auto found = dic.find(key);
    if (found == dic.end()) return otherwise;
    return found->second.If<LuaTable>() ? FromJson<Value>(ToJson(found->second)) : found->second;  // a script's
}

std::string TextOf(const Dictionary& dic, const std::string& key) {
    auto value = ValueOf(dic, key);
    return value ? value.text() : "";
}

bool SaysTrue(const Dictionary& dic, const std::string& key) {
    auto value = ValueOf(dic, key);
    return value.If<std::string>() && value.text() == "true";
}

int64_t NumberOf(const Dictionary& dic, const std::string& key, int64_t otherwise) {
    return ToInteger(TextOf(dic, key)).value_or(otherwise);
}

List<std::string> TextsOf(const Dictionary& dic, const std::string& key) {
    List<std::string> texts;
    auto value = ValueOf(dic, key);
    if (auto* list = value.If<List<Value>>())
        for (auto& item : *list) texts.Add(item.text());
    return texts;
}

}
