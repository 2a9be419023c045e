#include "minigames/kits/starter/KitExtension.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "minigames/kits/starter/Singletons.h"

DESCRIBE(starter::KitExtension) { METHODS(StartDelayCall, SetGroupVisible, ToColor, ToVector3) }
DESCRIBE(starter::BaseEntity, engine::Component) {}

namespace starter {

static Routine Delayed(float seconds, Callback<void()> callback) {
    co_await Seconds(seconds);
    callback.Try();
}
void KitExtension::StartDelayCall(Ref<Component> momo, float delayTime, Callback<void()> callback) { momo->StartRoutine(Delayed(delayTime, callback)); }

void KitExtension::SetGroupVisible(Ref<CanvasGroup> group, bool isShow) {
    group->alpha = isShow ? 1 : 0;
    group->interactable = group->blocksRaycasts = isShow;
}

std::string KitExtension::JsonText(const Json& m) {
    if (m.isText()) return m.text();
    if (m.kind() == Json::Kind::Bool) return m.boolean() ? "True" : "False";
    return m.Write();
}
int64_t KitExtension::ToWhole(const std::string& text, int64_t least, int64_t most) {
    auto v = ToInteger(text);
    if (!v || *v < least || *v > most) throw Error(text + " is no whole number of this size");
    return *v;
}
double KitExtension::ToNumber(const std::string& text) {
    auto v = engine::ToNumber(text);
    if (!v) throw Error(text + " is no number");
    return *v;
}
bool KitExtension::ToBool(const std::string& text) {
    std::string word = Lower(Trim(text));
    if (word != "true" && word != "false") throw Error(text + " is neither true nor false");
    return word == "true";
}

Color KitExtension::ToColor(const std::string& s) {
    if ((s.size() != 7 && s.size() != 9) || s[0] != '#' || s.find_first_not_of("0123456789abcdefABCDEF", 1) != s.npos) return {0, 0, 0, 0};
    auto part = [&](size_t i) { return i < s.size() ? float(std::stoi(s.substr(i, 2), nullptr, 16)) / 255 : 1.f; };
    return {part(1), part(3), part(5), part(7)};
}

std::string StringU::GetRandomString() {
    static constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    std::string s;
    for (int i = Random::Range(3, 6); i > 0; --i) s += letters[size_t(Random::Range(0, int(letters.size())))];
    return s;
}

float Utils::screenTouchLimit = 1000;
bool Utils::isDPIAvailable() { return Screen::dpi > 100 && Screen::dpi < 1500; }
float Utils::GetScreenTouchMultiplier() { return isDPIAvailable() ? 326 / Screen::dpi : 1334 / float(Screen::height); }
float Utils::GetScreenTouchLimit(bool recalculate, float fps) {
    if (recalculate)
        screenTouchLimit = isDPIAvailable() ? 60 / fps * 150 / ((float(Screen::height) / Screen::dpi / 2.3006134f - 1) * 0.66f + 1) : 1000;
    return std::max(screenTouchLimit, 75.f);
}

Ref<SceneObject> SingletonGameObject::s_SingletonObject;
static const AtStage stopped(Stage::Stopped, [] { SingletonGameObject::s_SingletonObject = nullptr, Utils::screenTouchLimit = 1000; });
Ref<SceneObject> SingletonGameObject::GetObject() {
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = Find(s_objName);
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = CreateObject(s_objName);
    return s_SingletonObject;
}
void SingletonGameObject::DestroyObject() { DestroyNow(std::exchange(s_SingletonObject, nullptr)); }

}
