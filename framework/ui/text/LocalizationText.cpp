#include "framework/ui/text/LocalizationText.h"

#include "engine/data/text.h"

using namespace engine;

DESCRIBE(Dravo::UI::LocalizationText, Component) { FIELDS(TextKey) }
DESCRIBE(Dravo::UI::LocalizationFontSize::LangKey) { VALUES(ZH, EN, FA, IND, PI, VI, TH, PO, KO, FR, DE, MA) }
DESCRIBE(Dravo::UI::LocalizationFontSize::Script) {
    FIELDS(langKey, fontSize)
    METHODS(GetLangKey)
}
DESCRIBE(Dravo::UI::LocalizationFontSize, Component) { FIELDS(scripts) }
DESCRIBE(Dravo::UI::EnglishWrapText, Component) { METHODS(SetWarpText) }
DESCRIBE(Dravo::UI::SetText, Component) {
    FIELDS(m_Font, m_Text)
    METHODS(SetTextFont)
}

namespace Dravo::UI {

LocalizationFontSize::LangKey LocalizationFontSize::Script::GetLangKey() const {
    REPLACEABLE(GetLangKey);
    return langKey;
}

void EnglishWrapText::SetWarpText(const std::string& temp_content) {
    REPLACEABLE(SetWarpText, temp_content);
    if (auto text = GetComponent<Text>()) text->text(Replace(temp_content, " ", "\u00a0"));
}

void SetText::SetTextFont() {
    REPLACEABLE(SetTextFont);
    m_Text = GetComponent<Text>();
    if (m_Text) m_Text->font(m_Font);
}

}
