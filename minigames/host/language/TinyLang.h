#pragma once
#include "engine/lua/lua.h"
#include "engine/ui/graphic.h"
#include "minigames/host/GameEntry.h"

// A mini-game's own language table: a text that the main game's scripts parse and look up by number. A game calls
// TinyLang::Load(loader, "orvinta") in Open, and shows texts with TinyLocalizationText components or TinyLang::Get(id).
namespace TinyStaticData {

class TinyLang {
public:
    static engine::LuaState* env;  // all of these stay for the life of the process
    static bool envInit, langTableInit, parserLangTextComplete;
    static engine::LuaTable langTable;

    static std::string GetAbPath(const std::string& gameName);  // "dezororevo/<game>/tablecsv/lang.csv"
    static engine::LuaState* GetLuaEnv();
    static engine::LuaTable GetLangTable();
    static void Init();
    static bool LangCompleted();  // a table has been parsed in this run, maybe another game's
    static void ParserLangText(const std::string& text);
    static std::string Get(int id);  // "" when there is none

    // All of it at once. A game without a table plays on, so `then` runs also without one.
    static void Load(const tq::Loader& loader, const std::string& gameName,
                     engine::Callback<void(engine::Ref<engine::TextAsset>)> then = {});
};

}

// Fills the text widgets on its object with the text of a number, again after each new table.
class TinyLocalizationText : public engine::Component {
public:
    int id = 0;
    engine::Ref<engine::Text> uguiText, tmpText;  // the plain widget and the rich one; either may be absent

    void SetLangText();
    void Awake() override;
    void Start() override;

private:
    friend class TinyStaticData::TinyLang;
    void Renew();
    bool waits_ = false;  // for the first table
    std::optional<std::string> written_;
};
