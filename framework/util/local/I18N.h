#pragma once
// The texts of the start-up screens, before there are scripts: tables built into the app, one a language.
#include "engine/core/component.h"
#include "engine/data/json.h"
#include "engine/device/app.h"

namespace engine {
class Text;
}

namespace Dravo::GameUpdate {
using namespace engine;

struct I18NConfig {
    static std::optional<std::string> GetLanguageResPath(Language language);  // "i18n/en_US"; none when there is no table
};

class I18NManager : public Component {
public:
    static Ref<I18NManager> Instance;  // the last one made

    // The key itself when no table has it.
    static std::string GetText(const std::string& key);
    std::string LookUp(const std::string& key);  // in this one's tables
    const Json& GetCurrStrings();
    void Awake() override;

private:
    Json _default = Json::object();
    std::map<std::string, Json> _languages;  // by path, as far as they could be read
};

// Shows the text of a key on the object's text.
class I18NText : public Component {
public:
    std::string _i18nKey;

    std::string i18nKey() const { return _i18nKey; }
    void i18nKey(std::string key);
    void SetText(const std::string& key);
    void Awake() override;
    void Start() override { SetText(_i18nKey); }

private:
    Ref<engine::Text> _text;
};

}
