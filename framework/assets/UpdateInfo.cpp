/*
 * Turns the text of "update.json" into an UpdateInfo. FromJson parses the text and passes its
 * members one by one to SetInfoByKv, which picks the field by key and checks the kind of the
 * value. A wrong value throws there and is caught for that member alone, so the others still
 * arrive. Scripts can also set single members through the same method.
 */
#include "framework/assets/UpdateInfo.h"

#include "engine/data/record.h"

namespace Dravo::Base {

namespace {

int64_t Whole(const Json& value) {
    if (!value.isWhole()) throw Error("not a whole number");
    return value.integer();
}

std::string TextOrEmpty(const Json& value) {
    // Null passes, so a null entry in a list of addresses keeps its place instead of failing the
    // list.
    if (!value.isText() && !value.isNull()) throw Error("not a text");
    return value.text();
}

template<class T> List<T> ListOf(const Json& value, T (*item)(const Json&)) {
    List<T> list;
    // One bad item throws away the whole list, and the field keeps what it had.
    for (const Json& each : value.items()) list.Add(item(each));
    return list;
}

}

std::shared_ptr<UpdateInfo> UpdateInfo::FromJson(const std::string& text) {
    REPLACEABLE_STATIC(FromJson, text);
    Json json;
    try {
        json = Json::Parse(text, "update.json");
    } catch (const std::exception& error) {
        LogWarning(error.what());
    }
    // After a failed parse `json` is still the empty value it began as, so this covers broken text
    // too.
    if (!json.isObject()) return nullptr;
    auto info = std::make_shared<UpdateInfo>();
    for (const auto& [key, value] : json.members()) {
        try {
            // With "version": "12", a text, Whole throws, Version stays 0 and the loop goes on to
            // the next member.
            SetInfoByKv(key, value, *info);
        } catch (const Error&) {
            LogWarning("Parse UpdateInfo Error!!!!!!!!!" + key + ":" + (value.isText() || value.isNull() ? value.text() : value.Write()));
        }
    }
    return info;
}

void UpdateInfo::SetInfoByKv(std::string_view key, const Json& value, UpdateInfo& info) {
    if (key == "version") info.Version = Whole(value);
    else if (key == Str_RW_version) info.RwVersion = Whole(value);
    else if (key == "reinstall_versions") info.ReinstallVersions = ListOf(value, Whole);
    else if (key == "update_urls") info.Update_Urls = ListOf(value, TextOrEmpty);
    else if (key == "must_reinstall_versions") info.MustReinstallVersions = ListOf(value, TextOrEmpty);
    else {
        static const struct {
            std::string key;
            Text UpdateInfo::*field;
        } texts[] = {
            {"update_url", &UpdateInfo::UpdateUrl},
            {"patch_url", &UpdateInfo::PatchUrl},
            {"server_info_url", &UpdateInfo::ServerInfoUrl},
            {"downdload_url", &UpdateInfo::DowndloadUrl},
            {"downdload_url_china", &UpdateInfo::DowndloadUrlChina},
            {"files_url", &UpdateInfo::FilesUrl},
            {Str_RW_files_url, &UpdateInfo::RwFilesUrl},
            {"resource_url", &UpdateInfo::ResourceUrl},
            {Str_RW_server_info_url, &UpdateInfo::RwServerInfoUrl},
            {"res_key", &UpdateInfo::Res_Key},
            {"ch_res_key", &UpdateInfo::Ch_Res_Key},
            {"extend_res_key", &UpdateInfo::Extend_res_key},
        };
        // A key that isn't in the table changes nothing and gives no warning, so newer documents
        // can carry more members.
        for (const auto& [name, field] : texts) {
            // Here null means none, which differs from an empty text.
            if (key == name) info.*field = value.isNull() ? Text() : TextOrEmpty(value);
        }
    }
}

}

DESCRIBE(Dravo::Base::UpdateInfo) {
    FIELDS(Version, UpdateUrl, PatchUrl, ServerInfoUrl, DowndloadUrl, DowndloadUrlChina, FilesUrl, RwFilesUrl, ResourceUrl,
           ReinstallVersions, Update_Urls, MustReinstallVersions, RwVersion, RwServerInfoUrl, Res_Key, Ch_Res_Key, Extend_res_key)
    METHOD(New, [] { return std::make_shared<Self>(); })
    CONSTANTS(Str_RW, Str_RW_files_url, Str_RW_server_info_url, Str_RW_version)
    METHODS(FromJson)
    METHOD(SetInfoByKv, [](const std::string& key, const engine::Value& value, const std::shared_ptr<Self>& info) {
        // A missing info is ignored. Unlike in FromJson, the Error of a wrong value isn't caught
        // here.
        if (info) Self::SetInfoByKv(key, engine::ToJson(value), *info);
    })
}
