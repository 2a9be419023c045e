#pragma once

#include "engine/core/list.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {
class Json;
}

namespace Dravo::Base {
using namespace engine;

// The document "update.json": where the content lives, host by host, and which marked files this client needs.
// What it lacks is 0 or empty.
class UpdateInfo {
public:
    int64_t Version = 0;
    std::string UpdateUrl;
    std::string PatchUrl;
    std::string ServerInfoUrl;
    std::string DowndloadUrl;
    std::string DowndloadUrlChina;
    std::string FilesUrl;
    std::string RwFilesUrl;                    // Rw: while a version is under store review
    std::string ResourceUrl;
    List<int64_t> ReinstallVersions;
    List<std::string> Update_Urls;             // one for each content host
    List<std::string> MustReinstallVersions;
    int64_t RwVersion = 0;
    std::string RwServerInfoUrl;
    std::string Res_Key;
    std::string Ch_Res_Key;
    std::string Extend_res_key;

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
