#pragma once
#include "engine/core/scene.h"

// Texts from a table with one column a language, looked up by a text key.
namespace tq::Lang {
using namespace engine;

class LangText;

class LanguageMgr {
public:
    std::string currentArea;                       // the current language, spelt as in the table's first row
    std::map<std::string, std::map<std::string, std::string>> dictionaries;           // by language, then by key
    bool IsDone = false;                           // a table has been parsed

    static LanguageMgr& Instance();
    void Parsing(const std::string& s, const std::string& t);              // the table, the language
    std::string Lang(const std::string& key) const;                        // "" when there is none
    void RegisterCB(Callback<void()> cb, Ref<Component> owner = {});       // at once when parsed, and after each table; ends with its owner
    void SetText(Ref<LangText> lt);
    void Init();                                   // from now on LangText components are filled

private:
    struct Waiting { Callback<void()> call; Ref<Component> owner; bool owned; };
    List<Waiting> cbList;
};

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
    Ref<Component> s_text;                         // the widget that was found

    void Start() override;
};

}
