#pragma once
#include "engine/ui/graphic.h"
#include "minigames/host/base/Singletons.h"

// Texts from a table with one column a language, looked up by a text key.
namespace tq::Lang {
using namespace engine;

class LangText;

class LanguageMgr : public MiniGameBase::Singleton<LanguageMgr> {
public:
    using Texts = std::map<std::string, std::string>;  // by key
    std::string currentArea;                           // the current language, spelt as in the table's first row
    Texts LangEnglishDic, LangPortugueseDic, LangJapaneseDic, LangRussianDic, LangFinnishDic, LangGermanDic, LangFrenchDic, LangThaiDic,
        LangIndonesianDic, LangSpanishDic, LangKoreanDic;
    bool IsDone = false;  // a table has been parsed

    void Init();  // from now on LangText components are filled
    void Parsing(const std::string& table, const std::string& language);
    std::string Lang(const std::string& key);  // "" when there is none
    void SetText(Ref<LangText> lt);
    // Calls at once when a table is there; otherwise after every table, as long as its owner, if it has one, lives.
    void RegisterCB(Callback<void()> cb, Ref<Component> owner = {});

private:
    struct Waiting {
        Callback<void()> call;
        Ref<Component> owner;
    };
    Texts* TextsOf(std::string_view language);  // none: no language of ours
    List<Waiting> cbList;
};

// Fills the text widget on its object.
class LangText : public Component {
public:
    static Callback<void(Ref<LangText>)> regist_action;
    std::string key;

    bool IsValid() const;
    void Awake() override;
};

}

namespace tq::MiniGameBase {
using namespace engine;

// Shows a text of the main game, by its number.
class LangToText : public Component {
public:
    int ID = 0;
    Ref<Text> s_text;  // the widget that was found

    void Start() override;
};

}
