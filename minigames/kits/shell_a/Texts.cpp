#include "minigames/kits/shell_a/Texts.h"
#include "engine/data/text.h"

DESCRIBE(shella::BaseConfig, engine::DataAsset) { FIELDS(head, rows) }
DESCRIBE(shella::LanguageConfig::ValueUnit) { FIELDS(language, value) }
DESCRIBE(shella::LanguageConfig::KeyUnit) { FIELDS(Key, values) }
DESCRIBE(shella::LanguageConfig, shella::BaseConfig) {
    STATE(list)
    METHODS(GetString)
}
DESCRIBE(shella::LocalizationManager, engine::Component) {
    FIELDS(languageConfig)
    STATE(language)
    METHODS(GetString)
}
DESCRIBE(shella::LocalizationText, engine::Text) {
    FIELDS(keyStr)
    METHODS(SetText)
}

namespace shella {

const std::string& Row::Text(int column) const {
    if (column >= cells.count()) throw Error(Format("a row of {} cells has no column {}", cells.count(), column));
    return cells[column];
}

static int WholeNumber(std::string_view text) {
    const auto number = ToInteger(text);
    if (!number || *number != int(*number)) throw Error(Format("\"{}\" is no whole number", text));
    return int(*number);
}
static float DecimalNumber(const std::string& text) {
    const auto number = ToNumber(text);
    if (!number) throw Error(Format("\"{}\" is not a number", text));
    return float(*number);
}
int Row::Number(int column) const { return WholeNumber(Text(column)); }
float Row::Decimal(int column) const { return DecimalNumber(Text(column)); }
List<int> Row::Numbers(int column, std::string_view separator) const {
    List<int> numbers;
    for (auto& part : Split(Text(column), separator)) numbers.Add(WholeNumber(part));
    return numbers;
}
List<float> Row::Decimals(int column, std::string_view separator) const {
    List<float> numbers;
    for (auto& part : Split(Text(column), separator)) numbers.Add(DecimalNumber(part));
    return numbers;
}

void LanguageConfig::ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) {
    list.clear();
    for (auto& cells : data) {
        KeyUnit unit{Row{cells}.Text(0)};
        for (int column = 1; column < cells.count(); ++column) {
            const auto language = EnumFrom<Language>(Row{headContents}.Text(column));
            if (!language) throw Error(Format("there is no language {}", headContents[column]));
            unit.values.Add({*language, cells[column]});
        }
        list.Add(unit);
    }
}

std::optional<std::string> LanguageConfig::GetString(const std::string& key, Language language) const {
    for (auto& unit : list)
        if (unit.Key == key) {
            for (auto& text : unit.values)
                if (text.language == language) return text.value;
            return {};
        }
    return {};
}

std::optional<std::string> LocalizationManager::GetString(const std::string& key) const {
    LogInfo(key);
    LogInfo(EnumName(language));
    return languageConfig ? languageConfig->GetString(key, language) : std::nullopt;
}

}
