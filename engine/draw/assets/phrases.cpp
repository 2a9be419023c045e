#include "engine/draw/assets/phrases.h"
#include "engine/core/begins-anew.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/app.h"

namespace engine {

bool ChineseIsRead() {
    const Language language = Device::language();
    return language == Language::Chinese || language == Language::ChineseSimplified || language == Language::ChineseTraditional;
}

static std::optional<std::map<std::string, std::string>> phrases;
static const BeginsAnew unread(phrases);

static void ReadPhrases() {
    phrases.emplace();
    const std::string path = "builtin/i18n/phrases.json";
    Guarded(path, [&] {
        const Json table = Json::Parse(ReadFile(path).value_or(""), path);
        for (auto& [phrase, words] : table.members()) phrases->emplace(phrase, words.text());
    });
}

static bool IsHan(char c) { return uint8_t(c) >= 0xe4 && uint8_t(c) <= 0xe9; }  // the first byte of three

// The table has "第{0}关" for "第 12 关": no blanks, and a place for each number, such as 1.2K.
static std::string Phrase(std::string_view text) {
    std::string phrase;
    List<FormatValue> numbers;
    for (size_t at = 0, end; at < text.size(); at = end) {
        end = at + 1;
        if (text[at] >= '0' && text[at] <= '9') {
            while (end < text.size() && (std::isalnum(uint8_t(text[end])) || text[end] == '.')) ++end;
            while (text[end - 1] == '.') --end;
            phrase += "{" + std::to_string(numbers.count()) + "}";
            numbers.Add(text.substr(at, end - at));
        } else if (text[at] != ' ') phrase += text[at];
    }
    const auto words = phrases->find(phrase);
    return words == phrases->end() ? std::string(text) : FillValues(words->second, numbers.data(), numbers.size());
}

// Line by line, and around the markup.
static std::string Seen(std::string_view text) {
    if (!phrases) ReadPhrases();
    std::string seen;
    for (size_t at = 0, end; at <= text.size(); at = end + 1) {
        end = std::min(text.find_first_of("<>\n", at), text.size());
        seen += Phrase(text.substr(at, end - at));
        seen += text.substr(end, 1);
    }
    return seen;
}

static bool SeenOtherwise(std::string_view text) { return std::ranges::any_of(text, IsHan) && !ChineseIsRead(); }
std::string SeenWords(std::string_view text) { return SeenOtherwise(text) ? Seen(text) : std::string(text); }
TextLayout LayoutWords(std::string_view text, const TextStyle& style) {
    return SeenOtherwise(text) ? LayoutText(Seen(text), style) : LayoutText(text, style);
}

}
