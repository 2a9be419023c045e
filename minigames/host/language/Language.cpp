#include "minigames/host/language/Language.h"
#include "engine/ui/graphic.h"
#include "framework/core/GameSchemeProxy.h"

DESCRIBE(tq::Lang::LanguageMgr) {
    METHOD(Parsing, [](std::string s, std::string t) { Self::Instance().Parsing(s, t); })
    METHOD(Lang, [](std::string key) { return Self::Instance().Lang(key); })
    METHOD(Init, [] { Self::Instance().Init(); })
}
DESCRIBE(tq::Lang::LangText, engine::Component) { FIELDS(key) METHODS(IsValid) }
DESCRIBE(tq::MiniGameBase::LangToText, engine::Component) { FIELDS(ID) STATE(s_text) }

namespace tq::Lang {

static constexpr const char* languages[] = {"English", "Portuguese", "Japanese", "Russian", "Finnish", "German", "French", "Thai", "Indonesian", "Spanish", "Korean"};
static const AtStage stopping(Stage::Stopping, [] { LanguageMgr::Instance() = {}, LangText::regist_action = {}; });

static std::vector<std::string> Split(const std::string& text, std::string_view at, bool dropEmpty) {
    std::vector<std::string> parts;
    for (size_t from = 0; from <= text.size();) {
        size_t to = std::min(text.find(at, from), text.size());
        if (to > from || !dropEmpty) parts.push_back(text.substr(from, to - from));
        from = to + at.size();
    }
    return parts;
}

LanguageMgr& LanguageMgr::Instance() {
    static LanguageMgr instance;
    return instance;
}

void LanguageMgr::Parsing(const std::string& s, const std::string& t) {
    currentArea = t;
    auto lines = Split(s, "\r\n", true);
    auto header = lines.empty() ? std::vector<std::string>() : Split(lines[0], ",", false);
    for (size_t row = 1; row < lines.size(); ++row) {
        auto cells = Split(lines[row], ",", false);
        for (size_t i = 1; i < std::min(cells.size(), header.size()); ++i)
            if (std::find(std::begin(languages), std::end(languages), header[i]) != std::end(languages)) dictionaries[header[i]].emplace(cells[0], cells[i]);
    }
    IsDone = true;
    std::erase_if(cbList, [](auto& w) { return w.owned && !w.owner; });
    for (auto& w : List<Waiting>(cbList)) Guarded("a text after its table", [&] { w.call(); });
}

std::string LanguageMgr::Lang(const std::string& key) const {
    auto language = dictionaries.find(currentArea);
    if (language == dictionaries.end()) return "";
    auto text = language->second.find(key);
    return text == language->second.end() ? "" : text->second;
}
void LanguageMgr::RegisterCB(Callback<void()> cb, Ref<Component> owner) {
    if (IsDone) cb();
    else cbList.Add({std::move(cb), owner, bool(owner)});
}
void LanguageMgr::SetText(Ref<LangText> lt) {
    if (auto widget = lt->GetComponent<Text>()) widget->text(Lang(lt->key));
}
void LanguageMgr::Init() {
    LangText::regist_action = [](Ref<LangText> lt) { Instance().RegisterCB([lt] { Instance().SetText(lt); }, lt); };
}

Callback<void(Ref<LangText>)> LangText::regist_action;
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
    if (auto widget = GetComponent<Text>()) s_text = widget, widget->text(text);
}

}
