#pragma once
#include "engine/data/record.h"
#include "framework/assets/FileList.h"

namespace Dravo::GameUpdate {
using Base::hashCheck;
using engine::List;

// Keeps the list of the files in persistent storage on disk.
class AssetsSync {
public:
    static std::shared_ptr<AssetsSync> Instance();

    std::string file_url, resource_url;  // the scripts'
    std::string m_BaseDownloadingPath;   // the persistent folder
    List<std::string> sAssetEncrptSets;  // beginnings of the names of encrypted bundles

    void UpdateFileTxt(const std::shared_ptr<hashCheck>& hashLocal);  // writes a list that has changed
    static void SaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName = "");  // throws Error
    static std::string UnfinishedName(const std::string& path);  // of a file until it is whole
    static void CheckDir(const std::string& path);

    static std::string ToJson(const engine::Value& o) { return engine::ToJson(o).Write(); }
    template<class T> static T ToObj(const std::string& s) { return engine::FromJson<T>(engine::Json::Parse(s)); }
    static void print(const std::string& message) { engine::LogInfo(message); }

    void SetEncryptSets() { sAssetEncrptSets = {"luascript", "configs", "art/characters"}; }
    bool IsEncryptType(const std::string& fileName) const;
    std::string GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName) const;
};

}
