#include "minigames/host/language/Language.h"
#include "engine/data/text.h"
#include "framework/core/GameSchemeProxy.h"

DESCRIBE(tq::Lang::LanguageMgr) {
    STATE(currentArea, IsDone, LangEnglishDic, LangPortugueseDic, LangJapaneseDic, LangRussianDic, LangFinnishDic, LangGermanDic)
    STATE(LangFrenchDic, LangThaiDic, LangIndonesianDic, LangSpanishDic, LangKoreanDic)
    VIEWS(Instance)
    METHODS(Init, Parsing, Lang, SetText)
    METHOD(RegisterCB, [](std::shared_ptr<Self>, Callback<void()> cb) { Self::Instance()->RegisterCB(cb); })
}
DESCRIBE(tq::Lang::LangText, engine::Component) {
    FIELDS(key)
    STATICS(regist_action)
    METHODS(IsValid)
}
DESCRIBE(tq::MiniGameBase::LangToText, engine::Component) {
    FIELDS(ID)
    STATE(s_text)
}

namespace tq::Lang {

Callback<void(Ref<LangText>)> LangText::regist_action;
static const AtStage stopping(Stage::Stopping, [] { LangText::regist_action = {}; });

LanguageMgr::Texts* LanguageMgr::TextsOf(std::string_view language) {
    const std::pair<std::string_view, Texts*> all[] = {{"English", &LangEnglishDic},       {"Portuguese", &LangPortugueseDic},
                                                       {"Japanese", &LangJapaneseDic},     {"Russian", &LangRussianDic},
                                                       {"Finnish", &LangFinnishDic},       {"German", &LangGermanDic},
                                                       {"French", &LangFrenchDic},         {"Thai", &LangThaiDic},
                                                       {"Indonesian", &LangIndonesianDic}, {"Spanish", &LangSpanishDic},
                                                       {"Korean", &LangKoreanDic}};
    for (auto [name, texts] : all)
        if (name == language) return texts;
    return nullptr;
}

void LanguageMgr::Init() {
    LangText::regist_action = [](Ref<LangText> lt) { Instance()->RegisterCB([lt] { Instance()->SetText(lt); }, lt); };
}

void LanguageMgr::Parsing(const std::string& table, const std::string& language) {
    currentArea = language;
    auto lines = Split(table, "\r\n");
    std::erase(lines, "");
    auto header = lines.empty() ? List<std::string>() : Split(lines.Take(0), ",");
    for (auto& line : lines) {
        auto cells = Split(line, ",");
        for (int i = 1; i < std::min(cells.count(), header.count()); ++i)
            if (auto* texts = TextsOf(header[i])) texts->emplace(cells[0], cells[i]);
    }
    IsDone = true;
    std::erase_if(cbList, [](auto& waiting) { return waiting.owner.object() && !waiting.owner; });
    for (auto& waiting : List<Waiting>(cbList)) Guarded("a text after its table", waiting.call);
}

std::string LanguageMgr::Lang(const std::string& key) {
    auto* texts = TextsOf(currentArea);
    return texts && texts->contains(key) ? texts->at(key) : "";
}

void LanguageMgr::SetText(Ref<LangText> lt) {
    if (auto widget = lt->GetComponent<Text>()) widget->text(Lang(lt->key));
}

void LanguageMgr::RegisterCB(Callback<void()> cb, Ref<Component> owner) {
    if (IsDone) cb();
    else cbList.Add({std::move(cb), owner});
}

bool LangText::IsValid() const { return bool(GetComponent<Text>()); }

void LangText::Awake() {
    if (!IsValid()) return LogError(Format("there is no text on {}", name()));
    regist_action.Try(Ref(this));
}

}

namespace tq::MiniGameBase {

void LangToText::Start() {
    std::string text = Dravo::Common::GameSchemeProxy::Lang::Get(ID).value_or("");
    if (text.empty()) return;
    LogInfo(Format("Lang@{}@{}", ID, text));
    s_text = GetComponent<Text>();
    if (s_text) s_text->text(text);
}

}
