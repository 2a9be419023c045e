#include "minigames/kits/component/shell/Localize.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/component/shell/ConfigMgr.h"

DESCRIBE(trelm::LocalizeMgr, trelm::TrelmMonoSingleton) {
    FIELDS(fromLua)
    STATE(onLanguageCsvLoaded)
    METHODS(GetTranslate, GetTranslateFormat, ChangeLanguage, InitFromLua, RewriteFromLua)
    ORDER(trelm::EScriptsOrder::Init - 3)
}
DESCRIBE(trelm::TrelmLocalizeMgr, trelm::LocalizeMgr) { FIELDS(LanguageCsv) }
DESCRIBE(trelm::TextLocalizeMgr, trelm::LocalizeMgr) { FIELDS(LanguageCsv) }
DESCRIBE(trelm::TrelmLocalizer, trelm::TrelmMono) {
    FIELDS(key, text)
    METHODS(SetTextFromKey, SetTextFromCS)
}

namespace trelm {

void LocalizeMgr::Start() {
    WhenGameInited([this] {
        if (!fromLua) Load();
        SetAysncInitBool(true);
    });
}

static const char* CodeOfDevice(const Differences::Languages& codes) {
    switch (Device::language()) {
    case Language::Chinese:
    case Language::ChineseSimplified: return codes.simplified;
    case Language::ChineseTraditional: return codes.traditional;
    case Language::English: return codes.english;
    default: return codes.other;
    }
}

void LocalizeMgr::Load() {
    ReadTable();
    if (hub()->Language.empty()) hub()->Language = CodeOfDevice(copy().languages);
    currentLanguageDic = TextsOf(hub()->Language);
    onLanguageCsvLoaded();
}

void LocalizeMgr::InitFromLua() {
    LogInfo(" self.csLocalizeMgr:InitFromLua()");
    fromLua = true;
    ReadTable();
    currentLanguageDic = languageDic.empty() ? nullptr : std::make_shared<Texts>(*languageDic[0].texts);
}

void LocalizeMgr::ReadTable() {
    languageDic.clear();
    FetchTable();
}

void TrelmLocalizeMgr::FetchTable() {
    LanguageCsv->InitRefer(copy(), [self = Ref(this)](Ref<Object> asset) { self->Parse(As<TextAsset>(asset)->text); });
}

std::string LocalizeMgr::ClearTex(std::string_view cell) const {
    const std::string text = Replace(cell, "\r", "");
    return copy().caretIsComma ? Replace(text, "^", ",") : text;
}

void LocalizeMgr::Parse(std::string_view csv) {
    const DataTable table = ConvertCSVtoDataTable(csv);
    List<int> columns;  // of each language; one that is named twice keeps its first
    for (int i = 1; i < table.columns.count(); ++i) {
        const std::string language = ClearTex(table.columns[i]);
        if (TextsOf(language)) LogError("add exist language to dic：" + language);
        else {
            languageDic.Add({language});
            columns.Add(i);
        }
    }
    for (auto& row : table.rows) {
        int added = 0;
        for (int i = 0; i < columns.count(); ++i) {
            if (languageDic[i].texts->emplace(row[0], ClearTex(row[columns[i]])).second) ++added;
            else LogWarning(languageDic[i].language + " language exist key :" + row[0]);
        }
        if (added < row.count() - 1) LogWarning("csv数据与字典不匹配,语言数据数量大于字典数量");
    }
}

std::shared_ptr<LocalizeMgr::Texts> LocalizeMgr::TextsOf(const std::string& language) const {
    auto found = std::ranges::find(languageDic, language, &Column::language);
    return found == languageDic.end() ? nullptr : found->texts;
}

std::string LocalizeMgr::GetTranslate(const std::string& key) const {
    if (currentLanguageDic && currentLanguageDic->contains(key)) return currentLanguageDic->at(key);
    LogError((currentLanguageDic ? "get not exist key :" : "current dic is null :") + key);
    return "Error";
}

std::string LocalizeMgr::GetTranslateFormat(const std::string& key, const List<Value>& args) const {
    List<std::string> texts;
    std::vector<FormatValue> values;
    for (auto& arg : args) texts.Add(!arg ? "" : arg.If<std::string>() ? *arg.If<std::string>() : arg.text());
    for (int i = 0; i < args.count(); ++i) {
        const Kind kind = args[i] ? args[i].type()->kind : Kind::None;
        if (kind >= Kind::Int8 && kind <= Kind::UInt64) values.emplace_back(int64_t(args[i].number()));
        else if (kind == Kind::Float) values.emplace_back(float(args[i].number()));
        else if (kind == Kind::Double) values.emplace_back(args[i].number());
        else values.emplace_back(texts[i]);
    }
    return FillValues(GetTranslate(key), values.data(), values.size());
}

void LocalizeMgr::ChangeLanguage(const std::string& code) {
    if (code.empty() || !TextsOf(code)) return;
    currentLanguageDic = TextsOf(code);
    hub()->Language = code;
    onLanguageCsvLoaded();
}

void LocalizeMgr::RewriteFromLua(const std::string& key, const std::string& text) {
    if (currentLanguageDic && currentLanguageDic->contains(key)) (*currentLanguageDic)[key] = text;
    else LogError("no such key to rewrite : " + key);
}

// ---- labels ----------------------------------------------------------------------------------------------------------------------

void TrelmLocalizer::Start() {
    if (!text) text = GetComponent<Text>();
    WhenGameInited([this] {
        const Callback<void()> translate(this, &TrelmLocalizer::SetTextFromKey);
        const auto texts = GetMgr<LocalizeMgr>();
        texts->onLanguageCsvLoaded.Add(translate);
        texts->RegisterOnAsyncInited(translate);
    });
}

void TrelmLocalizer::SetTextFromKey() {
    if (!key.empty() && !destroyed()) SetTextFromCS(GetMgr<LocalizeMgr>()->GetTranslate(key));
}

void TrelmLocalizer::SetTextFromCS(const std::string& str) { text->text(str); }

}
