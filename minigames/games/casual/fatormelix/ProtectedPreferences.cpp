/*
 * Values are turned into JSON, encrypted and filed under a digest of their name, and reading
 * undoes those steps in reverse; Set hands the text over at once, while Save only asks for a
 * flush.
 */
#include "minigames/games/casual/fatormelix/ProtectedPreferences.h"
#include "engine/data/codec.h"
#include "engine/data/preferences.h"
#include "generated/preferences-key.h"

namespace tqFaTormelixEnter {

static std::string Digest(const std::string& name) { return Hex(HmacSha1("fatormelix/" + name, PREFERENCES_KEY)); }

// The name is the cipher's vector, so that no value can take another one's place.
Json ProtectedPreferences::Get(const std::string& name, Json otherwise) {
    const std::string stored = Preferences::GetText(Digest(name));
    if (stored.empty()) return otherwise;
    try {
        return Json::Parse(AesDecrypt(FromBase64(stored), Md5(PREFERENCES_KEY), Md5(name)));
    } catch (const Error&) {
        // Bad encoding, a failed decryption and broken JSON all end here, and the caller gets its
        // default.
        LogWarning(Format("what is stored as {} can't be read", name));
        return otherwise;
    }
}

void ProtectedPreferences::Set(const std::string& name, const Json& value) {
    Preferences::SetText(Digest(name), Base64(AesEncrypt(value.Write(), Md5(PREFERENCES_KEY), Md5(name))));
}

void ProtectedPreferences::Save() { Preferences::FlushSoon(); }

}
