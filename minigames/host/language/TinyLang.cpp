#include "minigames/host/language/TinyLang.h"
#include "engine/lua/handle.h"
#include "engine/ui/rich-text.h"
#include "framework/core/LuaEnvironment.h"

DESCRIBE(TinyStaticData::TinyLang) {
    STATICS(envInit, langTableInit, parserLangTextComplete, langTable)
    VIEWS(LangCompleted)
    METHODS(GetAbPath, GetLangTable, Init, ParserLangText, Get)
    METHOD(GetLuaEnv, [] { return engine::LuaHandle::Of(Self::GetLuaEnv()); })
}
DESCRIBE(TinyLocalizationText, engine::Component) {
    FIELDS(id)
    STATE(uguiText, tmpText)
    METHODS(SetLangText)
}

namespace TinyStaticData {
using namespace engine;

LuaState* TinyLang::env = nullptr;
bool TinyLang::envInit = false, TinyLang::langTableInit = false, TinyLang::parserLangTextComplete = false;
LuaTable TinyLang::langTable;
static const AtStage stopping(Stage::Stopping, [] {  // the scripts end with the engine
    TinyLang::env = nullptr;
    TinyLang::langTable = {};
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
    LuaTable data = env ? env->globals().Get<LuaTable>("Tiny_Data_Mid") : LuaTable();
    if (!data) {
        LogError("can not find tiny_data_mid");
        return {};
    }
    langTable = data.Get<LuaTable>("Lang");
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
    auto parse = langTable.Get<LuaFunction>("ParserText");
    if (!parse) return LogError("can not find  ParserText() in lang table");
    parse.Call({text});
    parserLangTextComplete = true;
    for (auto& label : FindAllComponents<TinyLocalizationText>(true)) label->Renew();
}

void TinyLang::Load(const tq::Loader& loader, const std::string& gameName, Callback<void(Ref<TextAsset>)> then) {
    Init();
    loader(GetAbPath(gameName), [then](Ref<Object> asset) {
        const auto table = As<TextAsset>(asset);
        if (table) ParserLangText(table->text);
        then.Try(table);
    });
}

std::string TinyLang::Get(int id) {
    if (envInit && langTableInit) {
        auto get = langTable.Get<LuaFunction>("GetLang");
        if (!get) LogError("can not find  GetLang() in lang table ");
        auto results = get ? get.Call({false, id}) : List<Value>();
        if (auto* text = results.empty() ? nullptr : results[0].If<std::string>()) return *text;
    }
    LogError("try call Init()  correctly first");
    return "";
}

}

using namespace engine;
using TinyStaticData::TinyLang;

void TinyLocalizationText::Awake() {
    for (auto& widget : GetComponents<Text>()) (As<RichTextMesh>(widget) ? tmpText : uguiText) = widget;
}

void TinyLocalizationText::Start() {
    waits_ = !TinyLang::LangCompleted();
    if (!waits_) SetLangText();
}

void TinyLocalizationText::SetLangText() {
    waits_ = false;
    written_ = TinyLang::Get(id);
    if (uguiText) uguiText->text(*written_);
    if (tmpText) tmpText->text(*written_);
}

// It may have been filled from the table of the game before. What the game has written there since stays.
void TinyLocalizationText::Renew() {
    auto widget = uguiText ? uguiText : tmpText;
    if (waits_ || (widget && widget->text() == written_)) SetLangText();
}
