#pragma once

#include "engine/core/callback.h"
#include "engine/core/engine.h"
#include "engine/data/map-view.h"

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Dravo::Base {
using namespace engine;

class LoadedAssetBundle;

// No name from a list may lead out of the folder that its file belongs to.
bool IsSafeFileName(std::string_view name);

// The files of one source (content host, package, storage, download cache): for each its version, content hash, size,
// CRC-32 and the CRC that the bundle loader checks. Worker threads read and change lists beside the main thread, so
// every operation holds the list's lock.
class hashCheck : public std::enable_shared_from_this<hashCheck> {
public:
    using Entry = List<std::string>;  // may end early: what it lacks has a default
    using Entries = MapView<Entry>;
    using HashCheckLoadFunc = Callback<void(std::shared_ptr<hashCheck> list, std::string bundle, std::shared_ptr<LoadedAssetBundle> entry,
                                            bool isManifest, bool encrypted)>;

    Callback<std::string(std::string)> pathFunc;  // where this source keeps a file
    HashCheckLoadFunc loadFunc;                   // how a bundle of this source is loaded
    std::string name;                             // for the log
    std::atomic<bool> hasOwnNames = false;        // the package's list, whose files may be renamed

    bool isDirty() const;  // changed since it was last written
    void isDirty(bool dirty);
    SharedRef<Entries> list() const;
    void list(const SharedRef<Entries>& entries);
    SharedRef<Entries> key2mark() const;  // resource key → its marks; or none
    void key2mark(const SharedRef<Entries>& map);
    SharedRef<Entries> mark2list() const;  // mark → its files; or none
    void mark2list(const SharedRef<Entries>& map);
    SharedRef<ListView<std::string>> acc() const;  // carried for the tools that wrote it
    void acc(const SharedRef<ListView<std::string>>& texts);

    std::string operator[](const std::string& key) const;  // the content hash
    std::string GetVer(const std::string& key) const;      // "current" when unknown
    int GetSize(const std::string& key) const;
    int64_t GetCheckSum(const std::string& key) const;
    std::string GetCheckSumStr(const std::string& key) const;
    int64_t GetEngineCrc(const std::string& key) const;
    Entry GetEntry(const std::string& key) const;  // empty when there is none
    bool CheckSame(const std::string& key, const Entry& hashR) const;
    List<std::string> GetNames() const;  // in the order of the file

    bool Update(const std::string& key, const Entry& hashR);
    bool Remove(const std::string& abname);
    std::string ToJson() const;
    std::string TakeJson(int indent = 0);  // and counts as written from now on

    // None for a text that isn't a file list. The resource keys choose which marked files stay.
    static std::shared_ptr<hashCheck> Parse(const std::string& text, const std::string& res_key = "", const std::string& ch_res_key = "",
                                            const std::string& extend_res_key = "");
    static std::shared_ptr<hashCheck> Read(const std::string& text);  // with all marked files
    // The same list in a binary form, for scripts.
    static std::shared_ptr<hashCheck> Parse(const std::string& bs, int index, int size);
    std::string ToBytes();
    // Both change the list that they are given. They throw Error, and change nothing, when a mark is no list.
    static std::shared_ptr<hashCheck> ChooseMark(const std::shared_ptr<hashCheck>& n, const List<std::string>& keys);
    static std::shared_ptr<hashCheck> ChooseMark(const std::shared_ptr<hashCheck>& n, const std::string& key);

private:
    struct Listed {
        uint64_t place;  // grows from entry to entry
        Entry entry;
    };
    using Files = std::unordered_map<std::string, Listed>;

    std::string Field(const std::string& key, size_t position, std::string otherwise) const;
    std::shared_ptr<hashCheck> Kept() const { return std::const_pointer_cast<hashCheck>(shared_from_this()); }
    JsonAccess Locked(Json hashCheck::*member) const;
    void Replace(Json& member, const Value& by);
    // Under the lock:
    void Put(const std::string& file, Entry entry);
    std::vector<const Files::value_type*> InOrder() const;
    std::string Text(int indent, std::unique_lock<std::mutex> hold) const;  // `hold`: the lock, which it gives back

    mutable std::mutex lock;
    Files files;
    uint64_t places = 0;
    Json marksOfKeys, filesOfMarks, carried;  // as they were read, since their order counts
    bool dirty = false;
};

// New names for files of the package list, from the built-in table "m_config".
class MapFileInfo {
public:
    static inline const std::string mapFilePath = "m_config";
    static std::string GetFileKey(const std::string& origin, const hashCheck* list);
    static void InitMapDic();                                              // once; the first lookup does it, too
    static std::map<std::string, std::string> NamesOf(const Json& table);  // whose keys are written backwards
};

}
