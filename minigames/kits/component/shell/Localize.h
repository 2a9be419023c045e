#pragma once
#include "minigames/kits/component/Refer.h"

namespace engine {
class Text;
}

namespace trelm {

// The game's texts: a table with a key and a column for each language. A text that is missing reads "Error".
class TrelmLocalizeMgr : public TrelmMonoSingleton {
public:
    ReferObject LanguageCsv;
    Event<> onLanguageCsvLoaded;  // also after each change of language
    bool fromLua = false;         // the host has loaded the table

    std::string GetTranslate(const std::string& key) const;
    std::string GetTranslateFormat(const std::string& key, const List<Value>& args) const;
    void ChangeLanguage(const std::string& code);
    void InitFromLua();  // takes the first language, whatever the device's
    void RewriteFromLua(const std::string& key, const std::string& text);
    void Start() override;

private:
    using Texts = UDictionary<std::string, std::string>;
    struct Column {
        std::string language;
        std::shared_ptr<Texts> texts = std::make_shared<Texts>();
    };
    void Load();
    void ReadTable();
    void Parse(std::string_view csv);
    std::string ClearTex(std::string_view cell) const;
    std::shared_ptr<Texts> TextsOf(const std::string& language) const;

    List<Column> languageDic;
    std::shared_ptr<Texts> currentLanguageDic;
};

// Shows the text of its key in a label.
class TrelmLocalizer : public TrelmMono {
public:
    std::string key;
    Ref<Text> text;  // none: that of its own object

    void SetTextFromKey();
    void SetTextFromCS(const std::string& str);
    void Start() override;
};

}
