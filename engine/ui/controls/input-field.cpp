#include "engine/ui/controls/controls.h"
#include <utf8.h>

namespace engine {

DESCRIBE(InputField, Selectable) {
    FIELDS(textComponent, placeholder, characterLimit, multiLine, password, digitsOnly, onValueChanged, onEndEdit)
    PROPERTY(text, SetWithoutNotify)
    VIEWS(isFocused)
    METHODS(SetWithoutNotify, ActivateInputField, DeactivateInputField)
}
DESCRIBE(Dropdown, Selectable) {
    FIELDS(options, captionText, onValueChanged)
    PROPERTY(value, SetWithoutNotify)
    METHODS(SetWithoutNotify)
}

static int Letters(const std::string& s) { return int(utf8::unchecked::distance(s.begin(), s.end())); }

void InputField::Set(const std::string& given, bool notify) {
    std::string v = utf8::replace_invalid(given);
    beyond_.clear();
    if (characterLimit > 0 && Letters(v) > characterLimit) {
        auto end = v.begin();
        utf8::unchecked::advance(end, characterLimit);
        beyond_.assign(end, v.end());
        v.erase(end, v.end());
    }
    if (v == text_) return;
    text_ = v;
    Show();
    if (notify) onValueChanged.Invoke(text_);
}
void InputField::Show() {
    if (placeholder) placeholder->enabled(text_.empty());
    if (!textComponent) return;
    std::string shown = password ? std::string(size_t(Letters(text_)), '*') : text_;
    textComponent->showsEnd = focused_;
    textComponent->text(focused_ ? shown + "|" : shown);
}
void InputField::OnFieldSet() {
    Selectable::OnFieldSet();
    Show();
}
void InputField::OnEnable() {
    Selectable::OnEnable();
    Show();
}
void InputField::OnDisable() {
    DeactivateInputField();
    Selectable::OnDisable();
}
void InputField::OnPointerClick(PointerEvent& e) {
    if (e.button == PointerButton::Left) ActivateInputField();
}
void InputField::OnDeselect() {
    Selectable::OnDeselect();
    DeactivateInputField();
}
void InputField::ActivateInputField() {
    if (focused_ || !activeAndEnabled() || !IsInteractable()) return;
    focused_ = true;
    if (auto s = EventSystem::current()) s->SetSelected(object);
    Show();
}
void InputField::DeactivateInputField() {
    if (!std::exchange(focused_, false)) return;
    Show();
    onEndEdit.Invoke(text_);
}
void InputField::Update() {
    if (!focused_) return;
    if (!Input::typed().empty()) {
        if (Input::typed() == "\b") beyond_.clear();  // the player's own
        std::string now = Input::Edited(text_ + beyond_);
        if (!multiLine) std::erase_if(now, [](char c) { return c == '\n' || c == '\r'; });  // of a line that was copied whole
        const std::string refused = digitsOnly ? now.substr(now.find_last_of("0123456789") + 1) : "";
        if (digitsOnly) std::erase_if(now, [](char c) { return c < '0' || c > '9'; });
        text(now);
        beyond_ += refused;
    }
    if (!multiLine && Input::KeyDown(Key::Return)) DeactivateInputField();
}

void Dropdown::Set(int v, bool notify) {
    if (!options.empty()) v = Clamp(v, 0, options.count() - 1);
    if (v == value_) return;
    value_ = v;
    Show();
    if (notify) onValueChanged.Invoke(v);
}
void Dropdown::Show() {
    if (!InScene() || !captionText || size_t(value_) >= options.size() || options[value_] == shown_) return;
    shown_ = options[value_];
    captionText->text(*shown_);
}
void Dropdown::OnEnable() {  // before it is first seen
    Selectable::OnEnable();
    Show();
}
void Dropdown::LateUpdate() {  // there may be new options
    SetWithoutNotify(value_);
    Show();
}
void Dropdown::OnPointerClick(PointerEvent&) {
    if (IsInteractable() && !options.empty()) value((value_ + 1) % options.count());
}

}
