#include "minigames/kits/starter/KitExtension.h"
#include "engine/core/clock.h"
#include "engine/math/color.h"
#include "engine/data/text.h"
#include <random>

namespace starter {

Ref<Component> KitExtension::AddCompIfNull(Ref<SceneObject> pObj, Class& type) {
    auto there = pObj->GetComponent(type);
    return there ? there : pObj->AddComponent(type);
}

Routine KitExtension::ToDelayCall(float delayTime, Callback<void()> callback) {
    co_await Seconds(delayTime);
    callback.Try();
}

void KitExtension::StartDelayCall(Ref<Component> momo, float delayTime, Callback<void()> callback) {
    momo->StartRoutine(ToDelayCall(delayTime, callback));
}

void KitExtension::SetGroupVisible(Ref<CanvasGroup> needgroup, bool isShow) {
    needgroup->alpha = isShow ? 1 : 0;
    needgroup->interactable(isShow);
    needgroup->blocksRaycasts = isShow;
}

Color KitExtension::ToColor(const std::string& s) {
    Color color;
    return ParseColor(s, color) ? color : Color(0, 0, 0, 0);
}

std::string StringU::GetRandomString() {
    static constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    static std::mt19937 random{uint32_t(Time::wallMilliseconds())};
    std::string text(3 + random() % 3, ' ');
    for (char& letter : text) letter = letters[random() % letters.size()];
    return text;
}

// ---- JSON members, by way of their text ------------------------------------------------------------------------------------------

static std::string TextOf(const Json& member) {
    if (member.kind() == Json::Kind::Bool) return member.boolean() ? "True" : "False";
    return member.isText() ? member.text() : member.Write();
}

void KitExtension::Read(const Json& member, std::string& to) { to = TextOf(member); }

void KitExtension::Read(const Json& member, bool& to) {
    std::string word = Lower(Trim(TextOf(member)));
    if (word != "true" && word != "false") throw Error(word + " is neither true nor false");
    to = word == "true";
}

void KitExtension::Read(const Json& member, int64_t& to) {
    auto value = ToInteger(TextOf(member));
    if (!value) throw Error(TextOf(member) + " is no whole number");
    to = *value;
}

void KitExtension::Read(const Json& member, int& to) {
    int64_t wide = 0;
    Read(member, wide);
    if (!std::in_range<int>(wide)) throw Error(TextOf(member) + " doesn't fit into 32 bits");
    to = int(wide);
}

void KitExtension::Read(const Json& member, float& to) {
    auto value = ToNumber(TextOf(member));
    if (!value) throw Error(TextOf(member) + " is no number");
    to = float(*value);
}

}
