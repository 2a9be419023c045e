#pragma once

#include "engine/core/list.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {
class Json;
}

namespace Dravo::Base {
using namespace engine;

// The document "update.json": where the content lives, host by host, and which marked files this client needs.
// What it lacks is 0, none or an empty list.
class UpdateInfo {
public:
    using Text = std::optional<std::string>;

    int64_t Version = 0;
    Text UpdateUrl;
    Text PatchUrl;
    Text ServerInfoUrl;
    Text DowndloadUrl;
    Text DowndloadUrlChina;
    Text FilesUrl;
    Text RwFilesUrl;  // Rw: while a version is under store review
    Text ResourceUrl;
    List<int64_t> ReinstallVersions;
    List<std::string> Update_Urls;  // one for each content host
    List<std::string> MustReinstallVersions;
    int64_t RwVersion = 0;
    Text RwServerInfoUrl;
    Text Res_Key;
    Text Ch_Res_Key;
    Text Extend_res_key;

    // The keys that hold while a version is under store review. No package carries that word whole.
    static inline const std::string Str_RW = "revie";
    static inline const std::string Str_RW_files_url = Str_RW + "w_files_url";
    static inline const std::string Str_RW_server_info_url = Str_RW + "wing_server_info_url";
    static inline const std::string Str_RW_version = Str_RW + "wing_version";

    // None unless the text is a JSON object. A member of the wrong kind is skipped with a warning.
    static std::shared_ptr<UpdateInfo> FromJson(const std::string& json);

    // Throws Error when the value isn't what the key wants.
    static void SetInfoByKv(std::string_view key, const Json& value, UpdateInfo& info);
};

}
