#include "framework/platform/Rom.h"

#include "engine/core/begins-anew.h"
#include "engine/device/java.h"

DESCRIBE(Utility::Rom) {
    CONSTANTS(TAG, ROM_MIUI, ROM_EMUI, ROM_FLYME, ROM_OPPO, ROM_SMARTISAN, ROM_VIVO, ROM_QIKU)
    CONSTANTS(KEY_VERSION_MIUI, KEY_VERSION_EMUI, KEY_VERSION_OPPO, KEY_VERSION_SMARTISAN, KEY_VERSION_VIVO)
    STATICS(sName, sVersion)
    METHODS(check, isEmui, isMiui, isVivo, isOppo, isFlyme, isSmartisan, is360, getName, getVersion, getProp, Log)
}

namespace Utility {
using namespace engine;

static const BeginsAnew found(Rom::sName, Rom::sVersion);

static std::string DetectRom() {
    const std::pair<std::string, std::string> known[] = {{Rom::KEY_VERSION_MIUI, Rom::ROM_MIUI},
                                                         {Rom::KEY_VERSION_EMUI, Rom::ROM_EMUI},
                                                         {Rom::KEY_VERSION_OPPO, Rom::ROM_OPPO},
                                                         {Rom::KEY_VERSION_VIVO, Rom::ROM_VIVO},
                                                         {Rom::KEY_VERSION_SMARTISAN, Rom::ROM_SMARTISAN}};
    for (auto& [key, name] : known) {
        Rom::sVersion = Rom::getProp(key);
        if (Rom::sVersion && !Rom::sVersion->empty()) return name;
    }
    return "";
}

bool Rom::check(const std::string& rom) {
    REPLACEABLE_STATIC(check, rom);
    if (!sName) sName = DetectRom();
    return sName == rom;
}
bool Rom::isEmui() {
    REPLACEABLE_STATIC(isEmui);
    return check(ROM_EMUI);
}
bool Rom::isMiui() {
    REPLACEABLE_STATIC(isMiui);
    return check(ROM_MIUI);
}
bool Rom::isVivo() {
    REPLACEABLE_STATIC(isVivo);
    return check(ROM_VIVO);
}
bool Rom::isOppo() {
    REPLACEABLE_STATIC(isOppo);
    return check(ROM_OPPO);
}
bool Rom::isFlyme() {
    REPLACEABLE_STATIC(isFlyme);
    return check(ROM_FLYME);
}
bool Rom::isSmartisan() {
    REPLACEABLE_STATIC(isSmartisan);
    return check(ROM_SMARTISAN);
}
bool Rom::is360() {
    REPLACEABLE_STATIC(is360);
    return check(ROM_QIKU) || check("360");
}

Rom::Text Rom::getName() {
    REPLACEABLE_STATIC(getName);
    if (!sName) check("");
    return sName;
}
Rom::Text Rom::getVersion() {
    REPLACEABLE_STATIC(getVersion);
    if (!sVersion) check("");
    return sVersion;
}

Rom::Text Rom::getProp(const std::string& name) {
    REPLACEABLE_STATIC(getProp, name);
    constexpr int bufferSize = 1024;
    JavaObject reader;
    Text line;
    auto attempt = [&](auto step) {
        try {
            step();
        } catch (const std::exception& e) {
            Log("Unable to read prop " + name + e.what());
        }
    };
    attempt([&] {
        // The name goes into a command line.
        auto plain = [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '_' || c == '-'; };
        if (!std::ranges::all_of(name, plain)) throw Error(": no property has such a name");
        const auto process =
            JavaClass("java.lang.Runtime").CallStatic<JavaObject>("getRuntime").Call<JavaObject>("exec", "getprop " + name);
        const auto output = JavaObject::New("java.io.InputStreamReader", process.Call<JavaObject>("getInputStream"));
        reader = JavaObject::New("java.io.BufferedReader", output, bufferSize);
        line = reader.Call<Text>("readLine");
    });
    if (reader) attempt([&] { reader.Call("close"); });
    return line;
}

void Rom::Log(const std::string& text) { REPLACEABLE_STATIC(Log, text); }

}
