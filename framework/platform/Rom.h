#pragma once
#include <optional>
#include <string>

namespace Utility {

// Which vendor's variant of Android this is, by its system properties.
struct Rom {
    using Text = std::optional<std::string>;
    static inline const std::string TAG = "Rom";
    static inline const std::string ROM_MIUI = "MIUI", ROM_EMUI = "EMUI", ROM_FLYME = "FLYME", ROM_OPPO = "OPPO",
                                    ROM_SMARTISAN = "SMARTISAN", ROM_VIVO = "VIVO", ROM_QIKU = "QIKU";
    static inline const std::string KEY_VERSION_MIUI = "ro.miui.ui.version.name", KEY_VERSION_EMUI = "ro.build.version.emui",
                                    KEY_VERSION_OPPO = "ro.build.version.opporom", KEY_VERSION_SMARTISAN = "ro.smartisan.version",
                                    KEY_VERSION_VIVO = "ro.vivo.os.version";
    static inline Text sName;     // none: not detected yet; empty: none that is known
    static inline Text sVersion;  // the property that was read last

    static bool check(const std::string& rom);
    static bool isEmui();
    static bool isMiui();
    static bool isVivo();
    static bool isOppo();
    static bool isFlyme();
    static bool isSmartisan();
    static bool is360();
    static Text getName();
    static Text getVersion();
    static Text getProp(const std::string& name);
    static void Log(const std::string& text);  // hears of failures; for scripts to replace
};

}
