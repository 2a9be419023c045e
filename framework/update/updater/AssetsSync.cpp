#include "framework/update/updater/AssetsSync.h"

#include "engine/core/log.h"
#include "framework/update/local/ConfigUti.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace Dravo::GameUpdate {
using namespace engine;

AssetsSync& AssetsSync::Instance() {
    static AssetsSync instance;
    return instance;
}

void AssetsSync::UpdateFileTxt(hashCheck* hashLocal) {
    if (!hashLocal || !hashLocal->isDirty()) return;
    auto json = hashLocal->TakeJson();                       // with the mark, as other threads add to it
    LogInfo(Format("UpdateFileTxt:{} {} bytes", hashLocal->GetNames().size(), json.size()));
    if (!Guarded("files.txt", [&] { SaveFile(m_BaseDownloadingPath + "files.txt", json); })) hashLocal->isDirty(true);
}

// Whole or not at all: the app may be killed at any moment.
void AssetsSync::SaveFile(const std::string& path, const std::string& bytes) {
    LogInfo("SaveFile:" + path);
    CheckDir(path);
    auto fresh = path + ".new";
    {
        std::ofstream file(fresh, std::ios::binary);
        file.write(bytes.data(), std::streamsize(bytes.size())).flush();
        if (!file) {
            std::string why = std::strerror(errno);
            std::error_code ignored;
            std::filesystem::remove(fresh, ignored);
            throw Error("cannot write " + path + ": " + why);
        }
    }
    std::filesystem::rename(fresh, path);
}

void AssetsSync::CheckDir(const std::string& path) { ConfigUti::CheckDir(path); }

bool AssetsSync::IsEncryptType(const std::string& fileName) const {
    return std::any_of(sAssetEncrptSets.begin(), sAssetEncrptSets.end(), [&](auto& start) { return fileName.starts_with(start); });
}

std::string AssetsSync::GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName) const {
    return !isManifest && IsEncryptType(fileName) ? path + ".zip" : path;
}

}
