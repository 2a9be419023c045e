#include "minigames/host/language/TinyLang.h"
#include "engine/ui/graphic.h"
#include "framework/core/LuaEnvironment.h"

DESCRIBE(TinyStaticData::TinyLang) {
    STATICS(envInit, langTableInit, parserLangTextComplete, langTable)
    VIEWS(LangCompleted)
    METHODS(GetAbPath, GetLangTable, Init, ParserLangText, Get)
}
DESCRIBE(TinyLocalizationText, engine::Component) {
    FIELDS(id)
    METHODS(SetLangText)
}

namespace TinyStaticData {
using namespace engine;

LuaState* TinyLang::env = nullptr;
bool TinyLang::envInit = false, TinyLang::langTableInit = false, TinyLang::parserLangTextComplete = false;
LuaTable TinyLang::langTable;
static const AtStage stopping(Stage::Stopping, [] {                        // the scripts end with the engine
    TinyLang::env = nullptr, TinyLang::langTable = {};
    TinyLang::envInit = TinyLang::langTableInit = TinyLang::parserLangTextComplete = false;
});

std::string TinyLang::GetAbPath(const std::string& gameName) { return "dezororevo/" + gameName + "/tablecsv/lang.csv"; }

LuaState* TinyLang::GetLuaEnv() {
    if (!env) env = Dravo::Script::LuaEnvironment::LuaEnv();
    if (env) envInit = true;
    else LogError("there is no Lua environment for the language tables");
    return env;
}

LuaTable TinyLang::GetLangTable() {
    if (langTableInit) return langTable;
    auto table = [](const Value& v) { auto* t = v.If<LuaTable>(); return t ? *t : LuaTable(); };
    LuaTable data = env ? table(env->globals().Get("Tiny_Data_Mid")) : LuaTable();
    if (!data) {
        LogError("can not find tiny_data_mid");
        return {};
    }
    langTable = table(data.Get("Lang"));
    langTableInit = bool(langTable);
    if (!langTableInit) LogError("can not find Lang table in tiny_data_mid");
    return langTable;
}

void TinyLang::Init() {
    GetLuaEnv();
    GetLangTable();
}

bool TinyLang::LangCompleted() { return envInit && langTableInit && parserLangTextComplete; }

void TinyLang::ParserLangText(const std::string& text) {
    if (!envInit || !langTableInit) return LogError("try call Init() correctly first");
    Value parse = langTable.Get("ParserText");
    if (!parse.If<LuaFunction>()) return LogError("can not find  ParserText() in lang table");
    parse.If<LuaFunction>()->Call({text});
    parserLangTextComplete = true;
    // Texts that started before this table show what the game before had, or nothing.
    for (auto& t : FindAllComponents<TinyLocalizationText>(true))
        if (auto widget = t->GetComponent<Text>(); t->written_ && widget && widget->text() == *t->written_) t->SetLangText();
}

std::string TinyLang::Get(int id) {
    if (envInit && langTableInit) {
        if (Value get = langTable.Get("GetLang"); auto* f = get.If<LuaFunction>()) {
            auto results = f->Call({false, id});
            if (!results.empty() && results[0].If<std::string>()) return *results[0].If<std::string>();
        } else LogError("can not find  GetLang() in lang table ");
    }
    LogError("try call Init()  correctly first");
    return "";
}

}

void TinyLocalizationText::Start() {
    if (TinyStaticData::TinyLang::LangCompleted()) SetLangText();
    else StartRoutine(WaitForTable());
}

engine::Routine TinyLocalizationText::WaitForTable() {
    co_await engine::Until(TinyStaticData::TinyLang::LangCompleted);
    SetLangText();
}

void TinyLocalizationText::SetLangText() {
    written_ = TinyStaticData::TinyLang::Get(id);
    if (auto widget = GetComponent<engine::Text>()) widget->text(*written_);
}
