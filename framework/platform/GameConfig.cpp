/*
 * Loads the JSON settings into one shared object and answers typed lookups in it. The constructor
 * reads the built-in document and, if that turns sub-packages on, puts the sub-package's document
 * in its place. Instance builds the object on first use and again once the replacement has
 * finished, so callers who need the new values must ask Instance again instead of keeping an old
 * pointer.
 */
#include "framework/platform/GameConfig.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "framework/assets/package/ChannelCfg.h"

using namespace engine;
using AssetLoadSubPackageCfg::SubPackageCfg;

DESCRIBE(GameConfig) {
    METHOD(Instance, [] { return std::const_pointer_cast<Self>(Self::Instance()); })
    METHODS(TryGetBool)
    METHOD(TryGetString, [](SharedRef<Self> self, const std::string& key, std::optional<std::string> defaultValue) {
        return self->values.Has(key) ? self->TryGetString(key, "") : defaultValue;
    })
}

static Json ReadObject(const std::string& text) {
    Json json;
    Guarded("game_config", [&] { json = Json::Parse(text, "game_config.json"); });
    // Valid JSON that isn't an object, such as a list, counts as no document.
    return json.isObject() ? json : Json();
}

GameConfig::GameConfig() : values(ReadObject(ReadFile("builtin/game_config.json").value_or(""))) {
    if (TryGetBool("ENABLE_SUB_PACKAGE", false)) values = ReadObject(SubPackageCfg::GetReplaceGameconfig());
}

static std::shared_ptr<GameConfig> instance;
static const BeginsAnew theConfig(instance);

std::shared_ptr<const GameConfig> GameConfig::Instance() {
    if (!instance) {
        instance.reset(new GameConfig);
    } else if (instance->NotRepaceGameConfig && SubPackageCfg::isFinishReplace && instance->TryGetBool("ENABLE_SUB_PACKAGE", false)) {
        instance.reset(new GameConfig);
        // A new object starts with true here; left so, every later call would build yet another
        // one.
        instance->NotRepaceGameConfig = false;
    }
    return instance;
}

bool GameConfig::TryGetBool(const std::string& key, bool defaultValue) const {
    if (!values.Has(key)) return defaultValue;
    auto& value = values[key];
    if (!value.isText()) return value.isNumber() ? value.number() != 0 : value.boolean();
    // " TRUE " counts as true, while the text "1" throws, although the number 1 is true.
    auto text = Lower(Trim(value.text()));
    if (text != "true" && text != "false") throw Error(Format("{} is neither true nor false: {}", key, value.text()));
    return text == "true";
}

std::string GameConfig::TryGetString(const std::string& key, const std::string& defaultValue) const {
    if (!values.Has(key)) return defaultValue;
    auto& value = values[key];
    if (value.kind() == Json::Kind::Bool) return value.boolean() ? "True" : "False";
    if (value.isNumber() && !value.isWhole()) return Format("{}", value.number());
    // A key that is present but null gives an empty text, not the default.
    return value.isText() ? value.text() : value.isNull() ? "" : value.Write();
}
