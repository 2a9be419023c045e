#pragma once

#include "engine/core/callback.h"
#include "engine/core/engine.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace Dravo::Base {
using namespace engine;

class LoadedAssetBundle;

// No name from a list may lead out of the folder that its file belongs to.
bool IsSafeFileName(std::string_view name);

// The files of one source (content host, package, storage, download cache): for each its version, content hash, size,
// CRC-32 and the CRC that the bundle loader checks. Worker threads read and change lists beside the main thread, so
// every operation holds the list's lock.
class hashCheck {
public:
    using Entry = List<std::string>;           // may end early: what it lacks has a default
    using Entries = std::map<std::string, Entry>;
    using Marks = std::map<std::string, List<std::string>>;
    using HashCheckLoadFunc = Callback<void(hashCheck& list, const std::string& bundle, std::shared_ptr<LoadedAssetBundle> entry,
                                            bool isManifest, bool encrypted)>;

    Callback<std::string(const std::string&)> pathFunc;      // where this source keeps a file
    HashCheckLoadFunc loadFunc;                              // how a bundle of this source is loaded
    std::string name;                                        // for the log

    Entries list() const;
    void list(Entries entries);
    bool isDirty() const;                                    // changed since it was last written
    void isDirty(bool dirty);

    std::string operator[](const std::string& key) const;    // the content hash
    std::string GetVer(const std::string& key) const;        // "current" when unknown
    int GetSize(const std::string& key) const;
    int64_t GetCheckSum(const std::string& key) const;
    std::string GetCheckSumStr(const std::string& key) const;
    int64_t GetEngineCrc(const std::string& key) const;
    Entry GetEntry(const std::string& key) const;            // empty when there is none
    bool CheckSame(const std::string& key, const Entry& hashR) const;
    List<std::string> GetNames() const;

    bool Update(const std::string& key, const Entry& hashR);
    bool Remove(const std::string& abname);
    std::string ToJson(int indent = 0) const;
    std::string TakeJson(int indent = 0);                    // and counts as written from now on

    // None for a text that isn't a file list. The resource keys choose which marked files stay.
    static std::shared_ptr<hashCheck> Parse(const std::string& text, const std::string& res_key = "", const std::string& ch_res_key = "",
                                            const std::string& extend_res_key = "");
    static std::shared_ptr<hashCheck> Read(const std::string& text);             // with all marked files
    // The same list in a binary form, for scripts.
    static std::shared_ptr<hashCheck> Parse(const std::string& bs, int index, int size);
    std::string ToBytes();
    static void ChooseMark(hashCheck& list, const List<std::string>& keys);
    static void ChooseMark(hashCheck& list, const std::string& key);

private:
    std::string Text(int indent) const;        // under the lock
    std::string Field(const std::string& key, size_t position, std::string otherwise) const;

    mutable std::mutex lock;
    Entries entries;
    Marks key2mark, mark2list;                 // resource key → its marks; mark → its files
    bool marked = false;
    List<std::string> acc;                     // carried for the tools that wrote it
    bool dirty = false;
};

// New names for files of the package list, from the built-in table "m_config".
class MapFileInfo {
public:
    static inline const std::string mapFilePath = "m_config";
    static std::string GetFileKey(const std::string& origin, const hashCheck* list);
    static void InitMapDic();                  // on the main thread, before workers ask

private:
    static std::map<std::string, std::string> mapDic;
    static const AtStage ended;
};

}
