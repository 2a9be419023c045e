#pragma once
// Update descriptions as they are held: what a JSON object had, each value of whatever kind.
#include "engine/core/describe.h"

namespace Dravo::GameUpdate {

using Dictionary = std::map<std::string, engine::Value>;

std::optional<Dictionary> ParseDictionary(const std::string& json);  // throws Error; none: not an object

engine::Value ValueOf(const Dictionary& dic, const std::string& key, const engine::Value& otherwise = {});
std::string TextOf(const Dictionary& dic, const std::string& key);  // "" for none
bool SaysTrue(const Dictionary& dic, const std::string& key);       // the text "true", and nothing else
int64_t NumberOf(const Dictionary& dic, const std::string& key, int64_t otherwise = 0);
engine::List<std::string> TextsOf(const Dictionary& dic, const std::string& key);

}
