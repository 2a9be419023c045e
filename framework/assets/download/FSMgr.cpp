#include "framework/assets/download/FSMgr.h"

#include "engine/core/log.h"
#include "engine/data/codec.h"
#include "engine/device/app.h"
#include "framework/assets/pools/GameObjectPool.h"

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace engine;

namespace Dravo::Base {

namespace {

[[noreturn]] void Fail(const std::string& path) { throw Error(path + ": " + std::strerror(errno)); }

}

FileStream::FileStream(const std::string& path, Mode mode) : path(path) {
    if (mode == Mode::Write) std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    file = open(path.c_str(), O_CLOEXEC | (mode == Mode::Write ? O_RDWR | O_CREAT : O_RDONLY), 0644);
    if (file < 0) Fail(path);
}

FileStream::~FileStream() { close(file); }

int64_t FileStream::Length() const {
    struct stat status;
    if (fstat(file, &status)) Fail(path);
    return status.st_size;
}

void FileStream::Length(int64_t length) {
    if (ftruncate(file, length)) Fail(path);
}

size_t FileStream::ReadAt(int64_t position, char* buffer, size_t count) const {
    size_t total = 0;
    while (total < count) {
        const ssize_t got = pread(file, buffer + total, count - total, position + int64_t(total));
        if (got < 0) Fail(path);
        if (got == 0) break;
        total += size_t(got);
    }
    return total;
}

void FileStream::WriteAt(int64_t position, const char* data, size_t count) {
    while (count > 0) {
        const ssize_t put = pwrite(file, data, count, position);
        if (put < 0) Fail(path);
        position += put;
        data += put;
        count -= size_t(put);
    }
}

void FileStream::Flush() {
    if (fsync(file)) Fail(path);
}

uint32_t Crc32Of(const FileStream& file, const std::function<bool()>& goOn) {
    std::vector<char> buffer(256 << 10);
    uint32_t crc = 0;
    int64_t position = 0;
    while (const size_t got = file.ReadAt(position, buffer.data(), buffer.size())) {
        crc = Crc32({buffer.data(), got}, crc);
        position += int64_t(got);
        if (goOn && !goOn()) throw Error(file.path + ": the check was ended");
    }
    return crc;
}

void CheckRoomFor(int64_t bytes) {
    constexpr int64_t ForSavedGames = 2 << 20;
    const std::string& storage = App::persistentPath();
    if (std::filesystem::space(storage).available < uintmax_t(bytes + ForSavedGames)) throw Error(storage + " is nearly full");
}

FSMgr& FSMgr::Instance() {
    static const auto instance = std::make_shared<FSMgr>();
    return *instance;
}

FSMgr::FileStreamVO* FSMgr::Free(const std::string& path, std::unique_lock<std::mutex>& hold) {
    if (path.empty()) return nullptr;
    FileStreamVO& record = cacheDic[path];
    if (record.mReference == 0) return &record;
    hold.unlock();
    GameObjectPool::PrintError("FilsStream Get mReference >= 1：" + path);
    return nullptr;
}

std::shared_ptr<FileStream> FSMgr::Get(const std::string& path) {
    REPLACEABLE(Get, path);
    std::unique_lock hold(m_lockObj);
    auto* record = Free(path, hold);
    if (!record) return nullptr;
    try {
        record->mFs = std::make_shared<FileStream>(path);
    } catch (const std::exception& error) {
        hold.unlock();
        LogError(error.what());
        return nullptr;
    }
    ++record->mReference;
    return record->mFs;
}

bool FSMgr::Reserve(const std::string& path) {
    std::unique_lock hold(m_lockObj);
    auto* record = Free(path, hold);
    if (record) ++record->mReference;
    return record;
}

void FSMgr::Return(const std::string& path, const std::shared_ptr<FileStream>& fs) {
    REPLACEABLE(Return, path, fs);
    std::unique_lock hold(m_lockObj);
    const bool lent = cacheDic.erase(path);
    hold.unlock();
    if (!lent) LogInfo("Return false:" + path);
}

bool FSMgr::isOccupate(const std::string& path) {
    REPLACEABLE(isOccupate, path);
    std::lock_guard hold(m_lockObj);
    auto record = cacheDic.find(path);
    return record != cacheDic.end() && record->second.mReference == 0;
}

bool FSMgr::IsLent(const std::string& path) {
    std::lock_guard hold(m_lockObj);
    auto record = cacheDic.find(path);
    return record != cacheDic.end() && record->second.mReference > 0;
}

bool FSMgr::Delete(const std::string& path, const std::function<bool()>& spare) {
    std::lock_guard hold(m_lockObj);
    auto record = cacheDic.find(path);
    if (record != cacheDic.end() && record->second.mReference > 0) return false;
    return !(spare && spare()) && std::filesystem::remove(path);
}

void FSMgr::Dispose() {
    REPLACEABLE(Dispose);
    std::lock_guard hold(m_lockObj);
    cacheDic.clear();
}

void FSMgr::Print() {
    REPLACEABLE(Print);
    std::unique_lock hold(m_lockObj);
    const auto all = cacheDic;
    hold.unlock();
    for (const auto& [path, record] : all) {
        if (record.mReference) LogError(Format("Fsmgr error:{}:{}", path, record.mReference));
    }
}

}

DESCRIBE(Dravo::Base::FSMgr) {
    GETTER(Instance, [] { return Self::Instance().shared_from_this(); })
    METHODS(Get, Return, isOccupate, Dispose, Print)
}
