#pragma once
#include "engine/device/app.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/shell_a/Copy.h"
#include "minigames/kits/shell_a/Tables.h"

namespace shella {

// A game's texts: a column for each language, named as the device names it.
class LanguageConfig : public BaseConfig {
public:
    struct ValueUnit {
        Language language{};
        std::string value;
    };
    struct KeyUnit {
        std::string Key;
        List<ValueUnit> values;
    };
    List<KeyUnit> list;

    std::optional<std::string> GetString(const std::string& key,
                                         Language language) const;  // none for an unknown one; the first row and column count

protected:
    void ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) override;
};

// Finds texts in the device's language.
class LocalizationManager : public Component {
public:
    Ref<LanguageConfig> languageConfig;
    Language language{};

    void Awake() override { language = Device::language(); }
    std::optional<std::string> GetString(const std::string& key) const;
};

// A text on the screen that names its key. Nothing changes the language while a game runs.
class LocalizationText : public Text {
public:
    void SetText(const std::string& str) { keyStr = str; }

    std::string keyStr;
};

}
