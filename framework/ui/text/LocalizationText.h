#pragma once
#include "engine/ui/graphic.h"

// Settings that a text carries for the scripts.
namespace Dravo::UI {
using namespace engine;

class LocalizationText : public Component {
public:
    int TextKey = 0;  // the localised text's number
};

// The font size in each language.
class LocalizationFontSize : public Component {
public:
    enum class LangKey { ZH = 1, EN, FA, IND, PI, VI, TH, PO, KO, FR, DE, MA };
    struct Script : std::enable_shared_from_this<Script> {
        LangKey langKey = LangKey::EN;
        int fontSize = 30;
        LangKey GetLangKey() const;
    };
    List<SharedRef<Script>> scripts;
};

// Sets texts whose lines don't break at spaces.
class EnglishWrapText : public Component {
public:
    void SetWarpText(const std::string& temp_content);
};

class SetText : public Component {
public:
    Ref<Font> m_Font;
    Ref<Text> m_Text;
    void SetTextFont();
};

}
