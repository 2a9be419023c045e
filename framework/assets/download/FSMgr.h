#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace Dravo::Base {

// An open file that is read and written at any place. Failures throw Error.
class FileStream {
public:
    enum Mode { Write, Read };  // one to write is made when missing, with its folder
    explicit FileStream(const std::string& path, Mode mode = Mode::Write);
    ~FileStream();
    FileStream(const FileStream&) = delete;
    FileStream& operator=(const FileStream&) = delete;

    const std::string path;
    int64_t Length() const;
    void Length(int64_t length);
    size_t ReadAt(int64_t position, char* buffer, size_t count) const;  // less than `count` only at the end
    void WriteAt(int64_t position, const char* data, size_t count);
    void Flush();  // until it is on disk

private:
    int file;
};

// The CRC-32 of a whole file. `goOn` is asked for each piece; a false one ends it with an Error.
uint32_t Crc32Of(const FileStream& file, const std::function<bool()>& goOn = {});

// For what can be fetched again: an Error where it would take the last room, which saved games need.
void CheckRoomFor(int64_t bytes);

// Lends files to those who write them: each to one at a time, so that a download, a check and an unpacked archive never
// meet in the same file. Any thread.
class FSMgr : public std::enable_shared_from_this<FSMgr> {
public:
    static FSMgr& Instance();

    std::shared_ptr<FileStream> Get(const std::string& path);  // none while somebody has it, or when it can't be opened
    bool Reserve(const std::string& path);                     // the same without opening it; false while somebody has it
    void Return(const std::string& path, const std::shared_ptr<FileStream>& fs);
    bool isOccupate(const std::string& path);  // could it not be opened the last time?
    bool IsLent(const std::string& path);
    // Not while somebody has it, nor when `spare` says so, during whose answer nobody can get it. Failures throw.
    bool Delete(const std::string& path, const std::function<bool()>& spare = {});
    void Dispose();
    void Print();

private:
    struct FileStreamVO {
        int mReference = 0;
        std::shared_ptr<FileStream> mFs;
    };
    FileStreamVO* Free(const std::string& path, std::unique_lock<std::mutex>& hold);  // none while somebody has it

    std::mutex m_lockObj;  // never held while something is logged: a script may hear it, and come back here
    std::map<std::string, FileStreamVO> cacheDic;
};

}
