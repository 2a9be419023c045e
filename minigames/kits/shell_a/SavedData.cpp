#include "minigames/kits/shell_a/SavedData.h"
#include "engine/data/codec.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/math/random.h"

namespace shella {

std::string SavedText(const char* key) { return Preferences::GetText(key); }

void SaveRecord(const char* key, const void* record, const Type& type) {
    Preferences::SetText(key, ToJson(record, type).Write());
    Preferences::FlushSoon();
}

SignInStep MoveSignInOn(std::string& myTime, int& yesDay, List<bool>& dayHaveOk) {
    const Date now = Date::Now();
    const std::string today = Format("{}{}{}", now.year, now.month, now.day);
    if (std::exchange(myTime, today) == today || !dayHaveOk[yesDay]) return SignInStep::None;
    if (++yesDay < dayHaveOk.count()) return SignInStep::NextDay;
    yesDay = 0;
    std::fill(dayHaveOk.begin(), dayHaveOk.end(), false);
    return SignInStep::NewCycle;
}

std::string Utils::PlayerId() {
    const std::string id = Device::id();
    return id == "-1" ? GetMD5(Format("{}", Random::Value() + float(Date::Now().millisecond))) : id;
}
std::string Utils::GetMD5(const std::string& text) { return Hex(Md5(text), true); }

uint64_t Utils::GetDateTime() {
    constexpr int64_t EightHours = 8 * 3600;
    return uint64_t(Date::Now().localMilliseconds() / 1000 - EightHours);
}

}
