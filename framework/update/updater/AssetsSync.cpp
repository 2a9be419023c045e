#include "framework/update/updater/AssetsSync.h"

#include "engine/data/text.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/util/local/ConfigUti.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>

DESCRIBE(Dravo::GameUpdate::AssetsSync) {
    VIEWS(Instance)
    FIELDS(file_url, resource_url, m_BaseDownloadingPath, sAssetEncrptSets)
    METHODS(UpdateFileTxt, SaveFile, CheckDir, ToJson, print, SetEncryptSets, IsEncryptType, GetEncryPath)
    METHOD(ToObj, [](const engine::Class* type, const std::string& s) { return engine::FromJson(engine::Json::Parse(s), type); })
}

namespace Dravo::GameUpdate {
using namespace engine;

std::shared_ptr<AssetsSync> AssetsSync::Instance() {
    static const auto instance = std::make_shared<AssetsSync>();
    return instance;
}

void AssetsSync::UpdateFileTxt(const std::shared_ptr<hashCheck>& hashLocal) {
    if (!hashLocal || !hashLocal->isDirty()) return;
    auto json = hashLocal->TakeJson();  // with the mark, as other threads add to it
    print(Format("UpdateFileTxt:{} {}", hashLocal->GetNames().size(), json));
    if (!Guarded("files.txt", [&] { SaveFile(m_BaseDownloadingPath + "files.txt", json); })) hashLocal->isDirty(true);
}

// Part of a package must not look like one to those who search for "*.apk*".
std::string AssetsSync::UnfinishedName(const std::string& path) {
    std::filesystem::path whole(path);
    return whole.replace_filename(Replace(whole.filename().string(), ".apk", "-apk") + ".new").string();
}

// Whole or not at all: the app may be killed at any moment, and the battery die.
void AssetsSync::SaveFile(const std::string& path, const std::string& bytes, const std::string&) {
    print("SaveFile:" + path);
    CheckDir(path);
    auto fresh = UnfinishedName(path);
    std::string why;
    {
        std::ofstream file(fresh, std::ios::binary);
        file.write(bytes.data(), std::streamsize(bytes.size())).flush();
        if (!file) why = std::strerror(errno);
    }
    std::error_code error;
    try {
        if (why.empty()) Base::FileStream(fresh, Base::FileStream::Read).Flush();
    } catch (const Error& failed) {
        why = failed.what();
    }
    if (why.empty()) std::filesystem::rename(fresh, path, error);
    if (error) why = error.message();
    if (why.empty()) return;
    std::filesystem::remove(fresh, error);
    throw Error("cannot write " + path + ": " + why);
}

void AssetsSync::CheckDir(const std::string& path) { ConfigUti::CheckDir(path); }

bool AssetsSync::IsEncryptType(const std::string& fileName) const {
    return std::any_of(sAssetEncrptSets.begin(), sAssetEncrptSets.end(), [&](auto& start) { return fileName.starts_with(start); });
}

std::string AssetsSync::GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName) const {
    return !isManifest && IsEncryptType(fileName) ? path + ".zip" : path;
}

}
