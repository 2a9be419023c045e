#pragma once
#include "minigames/kits/component/Refer.h"

namespace engine {
class Text;
}

namespace trelm {

// The game's texts: a table with a key and a column for each language. A text that is missing reads "Error".
class LocalizeMgr : public TrelmMonoSingleton {
public:
    Event<> onLanguageCsvLoaded;  // also after each change of language
    bool fromLua = false;         // the host has loaded the table

    std::string GetTranslate(const std::string& key) const;
    std::string GetTranslateFormat(const std::string& key, const List<Value>& args) const;
    void ChangeLanguage(const std::string& code);
    void InitFromLua();  // takes the first language, whatever the device's
    void RewriteFromLua(const std::string& key, const std::string& text);
    void Start() override;

protected:
    virtual void FetchTable() = 0;  // calls Parse
    void Parse(std::string_view csv);

private:
    using Texts = UDictionary<std::string, std::string>;
    struct Column {
        std::string language;
        std::shared_ptr<Texts> texts = std::make_shared<Texts>();
    };
    void Load();
    void ReadTable();
    std::string ClearTex(std::string_view cell) const;
    std::shared_ptr<Texts> TextsOf(const std::string& language) const;

    List<Column> languageDic;
    std::shared_ptr<Texts> currentLanguageDic;
};

class TrelmLocalizeMgr : public LocalizeMgr {
public:
    ReferObject LanguageCsv;

private:
    void FetchTable() override;
};

// The same, where `languageCsvIsText`.
class TextLocalizeMgr : public LocalizeMgr {
public:
    Ref<TextAsset> LanguageCsv;

private:
    void FetchTable() override { Parse(LanguageCsv->text); }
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
