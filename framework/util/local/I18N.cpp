#include "framework/util/local/I18N.h"

#include "engine/core/engine.h"
#include "engine/data/record.h"
#include "engine/ui/graphic.h"

using namespace engine;

DESCRIBE(Dravo::GameUpdate::I18NConfig) { METHODS(GetLanguageResPath) }
DESCRIBE(Dravo::GameUpdate::I18NManager, Component) {
    STATICS(Instance)
    METHODS(GetText)
    METHOD(GetText, [](Ref<Self> self, const std::string& key) { return self->LookUp(key); })
    METHOD(GetCurrStrings, [](Ref<Self> self) { return FromJson<Value>(self->GetCurrStrings()); })
}
DESCRIBE(Dravo::GameUpdate::I18NText, Component) {
    FIELDS(_i18nKey)
    VIEWS(i18nKey)
    METHODS(SetText)
}

namespace Dravo::GameUpdate {

Ref<I18NManager> I18NManager::Instance;

std::optional<std::string> I18NConfig::GetLanguageResPath(Language language) {
    static const std::map<Language, std::string> SupportedLanguages = {
        {Language::ChineseSimplified, "i18n/zh_CN"},
        {Language::Chinese, "i18n/zh_CN"},
        {Language::ChineseTraditional, "i18n/zh_HK "},  // that file's name ends in a blank, too
        {Language::English, "i18n/en_US"},
        {Language::Indonesian, "i18n/id_ID"},
        {Language::Vietnamese, "i18n/vn_VN"},
        {Language::Thai, "i18n/th_TH"},
        {Language::Korean, "i18n/kr_KR"},
        {Language::German, "i18n/gm_GM"},
        {Language::French, "i18n/fc_FC"},
        {Language::Japanese, "i18n/jp_JP"},
        {Language::Portuguese, "i18n/po_PO"},
        {Language::Spanish, "i18n/es_ES"}};
    auto found = SupportedLanguages.find(language);
    return found == SupportedLanguages.end() ? std::nullopt : std::optional(found->second);
}

// None for one that is missing or unreadable.
static std::optional<Json> ReadTable(const std::string& path) {
    auto text = ReadFile("builtin/" + path + ".json").value_or("");
    Json table;
    Guarded(path, [&] { table = Json::Parse(text, path); });
    return table.isObject() ? std::optional(table) : std::nullopt;
}

void I18NManager::Awake() {
    Instance = Ref(this);
    if (auto table = ReadTable("i18n/default")) _default = *table;
    else LogError("解析国际化文本文件失败 i18n/default");
}

const Json& I18NManager::GetCurrStrings() {
    auto path = I18NConfig::GetLanguageResPath(Device::language());
    if (!path) return _default;
    if (auto known = _languages.find(*path); known != _languages.end()) return known->second;
    auto table = ReadTable(*path);
    return table ? _languages[*path] = *table : _default;
}

std::string I18NManager::LookUp(const std::string& key) {
    auto& current = GetCurrStrings();
    auto& table = current.Has(key) ? current : _default;
    if (!table.Has(key)) return key;
    return table[key].isText() ? table[key].text() : table[key].Write();
}

std::string I18NManager::GetText(const std::string& key) {
    try {
        if (Instance) return Instance->LookUp(key);
        LogWarning("国际化异常:" + key);
    } catch (const std::exception& e) {
        LogWarning(Format("国际化异常 {} - {}", key, e.what()));
    }
    return key;
}

void I18NText::Awake() { _text = GetComponent<engine::Text>(); }

void I18NText::i18nKey(std::string key) {
    _i18nKey = std::move(key);
    SetText(_i18nKey);
}

void I18NText::SetText(const std::string& key) {
    if (!_text && object) _text = GetComponent<engine::Text>();  // it may not have been active yet
    if (_text) _text->text(key.empty() ? "" : I18NManager::GetText(key));
}

}
