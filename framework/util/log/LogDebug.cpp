#include "framework/util/log/LogDebug.h"
#include "engine/core/begins-anew.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/data/text.h"
#include "framework/util/BundleFolders.h"
#include "framework/util/StringEx.h"
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <sys/stat.h>

namespace fs = std::filesystem;

DESCRIBE(Dravo::Base::LogType) { VALUES(Error, Assert, Warning, Log, Exception) }
DESCRIBE(Dravo::Base::LogDebug::LogInfo) { FIELDS(logString, stackTrace, type) }
DESCRIBE(Dravo::Base::LogDebug::FileInfo) { FIELDS(errCode, filePath, size, content, errorDes, shouldCompressZip, callback) }
DESCRIBE(Dravo::Base::LogDebug) {
    PROPERTIES(Instance, MAX_SIZE, MAX_FILE_COUNT, DELETE_FILE_COUNT, EnableLogFile, MAX_CACHED_COUNT, CHECK_LOG_INTERVAL_TIME, isPaused)
    METHODS(Destroy, HandleLog, PushLog, WriteFile, GetLogFileRootPath, GetLogFilePath, GetCurrentLogFilePath, CheckValidPath)
    METHODS(DeleteOldLogFiles, OnApplicationPause, Compress, CompressFile, Decompress, DecompressFile, ReadAllText2, ReadAllBytes2)
    METHODS(GetBytes, GetBinaryBytes, SendFileToFtp, EngineWebReqPostBytes, EngineWebReqPostBytesWithFiled)
    METHODS(LogError, LogWarning, StopwatchTime)
    OVERLOAD(ReadFile, void(const std::string&, const Self::ReadCallback&))
    OVERLOAD(ReadFile, void(const std::string&, const Self::ReadCallback&, bool))
    METHOD(EngineWebReqAsy, [](std::string uri, std::string fileName, std::string data, int size, Self::PostCallback callback,
                               std::optional<std::string> filedName) {
        return std::make_shared<engine::Routine>(Self::EngineWebReqAsy(uri, fileName, data, size, callback, filedName));
    })
}

namespace Dravo::Base {

static constexpr const char* timePattern = "yyyy-MM-dd.HH-mm-ss-ff";

// ---- life ----------------------------------------------------------------------------------------------------------------------

static std::shared_ptr<LogDebug> instance;
static std::atomic<int64_t> maxSize = 5 << 20;
static std::atomic<uint32_t> maxFileCount = 50, deleteFileCount = 20;
static const BeginsAnew limits(maxSize, maxFileCount, deleteFileCount);

std::shared_ptr<LogDebug> LogDebug::Instance() {
    static const int ends [[maybe_unused]] = std::atexit([] {  // before what its threads use
        if (instance) instance->End();
    });
    if (!instance) instance = std::make_shared<LogDebug>();
    return instance;
}

LogDebug::LogDebug() : logRootPath(BundleFolders::GetBasePersistentUrl().substr(7) + "/Log/") {
    classOf<LogType>.Ready();  // the writer's thread asks for its names
}

LogType TypeOf(LogLevel level) {
    return level >= LogLevel::Error ? LogType::Error : level == LogLevel::Warning ? LogType::Warning : LogType::Log;
}

void LogDebug::Listen(bool on) {
    static int listener = 0;
    if (listener) RemoveLogListener(std::exchange(listener, 0));
    if (!on) return;
    auto hear = [log = Instance()](LogLevel level, std::string_view text) { log->HandleLog(std::string(text), "", TypeOf(level)); };
    listener = AddLogListener(hear, true);
}

void LogDebug::Destroy() {
    REPLACEABLE(Destroy);
    auto keep = shared_from_this();
    if (instance.get() == this) instance = nullptr;
    End();
}

LogDebug::~LogDebug() { End(); }

void LogDebug::End() {
    {
        std::scoped_lock lock(logSetLock, readInfoSetLock);
        bDestroyLog = true;
    }
    ending.notify_all();
    if (readThread.joinable()) readThread.join();
    if (writeThread.joinable()) writeThread.join();
    std::lock_guard lock(logFileWriteLock);
    if (logInFile) std::fclose(std::exchange(logInFile, nullptr));
}

int64_t LogDebug::MAX_SIZE() { return maxSize; }
void LogDebug::MAX_SIZE(int64_t bytes) { maxSize = bytes; }
uint32_t LogDebug::MAX_FILE_COUNT() { return maxFileCount; }
void LogDebug::MAX_FILE_COUNT(uint32_t count) { maxFileCount = count; }
uint32_t LogDebug::DELETE_FILE_COUNT() { return deleteFileCount; }
void LogDebug::DELETE_FILE_COUNT(uint32_t count) { deleteFileCount = count; }

// ---- writing -------------------------------------------------------------------------------------------------------------------

void LogDebug::HandleLog(std::string logString, std::string stackTrace, LogType type) {
    REPLACEABLE(HandleLog, logString, stackTrace, type);
    if (enabled) PushLog(std::move(logString), std::move(stackTrace), type);
}

void LogDebug::PushLog(std::string logString, std::string stackTrace, LogType type) {
    REPLACEABLE(PushLog, logString, stackTrace, type);
    std::lock_guard lock(logSetLock);
    if (bDestroyLog || !enabled || int(logSet.size()) >= maxCachedCount) return;
    logSet.push_back({std::move(logString), std::move(stackTrace), type});
    if (!writeThread.joinable()) writeThread = std::thread([this] { ThreadWriteFile(); });
}

void LogDebug::ThreadWriteFile() {
    std::vector<LogInfo> logWritingSet;
    std::unique_lock lock(logSetLock);
    auto rest = [&] {
        ending.wait_for(lock, std::chrono::milliseconds(std::max(checkLogIntervalTime.load(), 1)), [&] { return bDestroyLog.load(); });
    };
    while (!bDestroyLog) {
        if (logSet.empty()) {
            rest();
            continue;
        }
        logWritingSet.swap(logSet);  // nobody who logs waits for the file
        lock.unlock();
        bool written = WriteFile(logWritingSet);
        logWritingSet.clear();
        lock.lock();
        if (!written) rest();
    }
}

// A failure must not be logged: it would come back here.
bool LogDebug::WriteFile(const std::vector<LogInfo>& logSet) {
    REPLACEABLE(WriteFile, logSet);
    if (logSet.empty()) return true;
    std::lock_guard lock(logFileWriteLock);
    if (logInFile && std::ftell(logInFile) > maxSize) {
        std::fclose(std::exchange(logInFile, nullptr));
        DeleteOldLogFiles();  // a run may go on for days
    }
    if (!logInFile) {
        if (std::exchange(logInFileFilled, false)) logInFilePath = GetLogFilePath();
        std::error_code ignored;  // opening will fail then
        fs::create_directories(fs::path(logInFilePath).parent_path(), ignored);
        logInFile = std::fopen(logInFilePath.c_str(), "ab");
        if (!logInFile) return false;
        std::setvbuf(logInFile, nullptr, _IOFBF, 65536);
        std::fseek(logInFile, 0, SEEK_END);
        if (!std::ftell(logInFile)) std::fputs("\xef\xbb\xbf", logInFile);
    }
    for (auto& info : logSet) {
        std::fputs(EnumText(info.type).c_str(), logInFile);
        std::fwrite(info.logString.data(), 1, info.logString.size(), logInFile);
        std::fputc('\n', logInFile);
        std::fwrite(info.stackTrace.data(), 1, info.stackTrace.size(), logInFile);
        std::fputc('\n', logInFile);
    }
    if (!std::fflush(logInFile) && !std::ferror(logInFile)) return logInFileFilled = true;
    std::fclose(std::exchange(logInFile, nullptr));
    return false;
}

void LogDebug::OnApplicationPause(bool pauseStatus) {
    REPLACEABLE(OnApplicationPause, pauseStatus);
    paused = pauseStatus;
}

std::string LogDebug::GetLogFileRootPath() const {
    REPLACEABLE(GetLogFileRootPath);
    return logRootPath;
}

std::string LogDebug::GetLogFilePath() const {
    REPLACEABLE(GetLogFilePath);
    return logRootPath + Date::Now().Text(timePattern) + ".log";
}

std::optional<std::string> LogDebug::GetCurrentLogFilePath() {
    REPLACEABLE(GetCurrentLogFilePath);
    std::lock_guard lock(logFileWriteLock);
    return logInFile ? std::optional(logInFilePath) : std::nullopt;
}

void LogDebug::CheckValidPath(const std::string& filePath) {
    REPLACEABLE(CheckValidPath, filePath);
    if (auto folder = fs::path(filePath).parent_path(); !folder.empty()) fs::create_directories(folder);
}

void LogDebug::DeleteOldLogFiles() {
    REPLACEABLE(DeleteOldLogFiles);
    Jobs::Run([folder = logRootPath] {
        std::vector<std::pair<int64_t, fs::path>> files;  // by the time of the last access
        if (!fs::exists(folder)) return;
        for (auto& entry : fs::recursive_directory_iterator(folder)) {
            struct stat info;
            if (entry.is_directory() || stat(entry.path().c_str(), &info) != 0) continue;
            files.emplace_back(info.st_atim.tv_sec * 1'000'000'000 + info.st_atim.tv_nsec, entry.path());
        }
        const int64_t count = std::ssize(files), most = maxFileCount;
        if (count < most) return;
        std::sort(files.begin(), files.end());
        files.resize(size_t(std::min(count, deleteFileCount + count - most)));
        for (auto& [time, path] : files) fs::remove(path);
    });
}

// ---- reading -------------------------------------------------------------------------------------------------------------------

namespace {

struct File {
    std::FILE* file;
    std::string path;

    File(const std::string& path, const char* mode) : file(std::fopen(path.c_str(), mode)), path(path) {
        if (!file) Fail();
    }
    File(const File&) = delete;
    ~File() {
        if (file) std::fclose(file);
    }
    [[noreturn]] void Fail() { throw Error(engine::Format("{}: {}", path, std::strerror(errno))); }

    std::string Read() {
        std::string all, piece(65536, '\0');
        while (size_t count = std::fread(piece.data(), 1, piece.size(), file)) all.append(piece, 0, count);
        if (std::ferror(file)) Fail();
        return all;
    }
    void Write(std::string_view bytes) {
        if (std::fwrite(bytes.data(), 1, bytes.size(), file) != bytes.size()) Fail();
    }
    void Close() {
        if (std::fclose(std::exchange(file, nullptr))) Fail();
    }
};

}

void LogDebug::ReadFile(const std::string& filePath, const ReadCallback& callback, bool shouldCompressZip) {
    REPLACEABLE(ReadFile, filePath, callback, shouldCompressZip);
    if (!callback || bDestroyLog || filePath.empty()) return;
    std::lock_guard lock(readInfoSetLock);
    for (auto& info : readingFileSet)
        if (info->filePath == filePath && info->callback == callback) return;
    FileInfo request{.filePath = filePath, .shouldCompressZip = shouldCompressZip, .callback = callback};
    readingFileSet.push_back(std::make_shared<FileInfo>(std::move(request)));
    if (std::exchange(reading, true)) return;
    if (readThread.joinable()) readThread.join();  // it has ended
    readThread = std::thread([this] { ThreadReadingFile(); });
}

static void Read(LogDebug::FileInfo& info, const std::string& logRootPath) {
    auto fail = [&](int code, std::string what) {
        info.errCode = code;
        info.errorDes = std::move(what);
        info.content = std::string(1, '\0');
    };
    if (std::error_code error; !fs::exists(info.filePath, error) || fs::is_directory(info.filePath, error))
        return fail(1901, "can not find file:" + Replace(Replace(info.filePath, logRootPath, ""), "\\", "/"));
    try {
        info.content = File(info.filePath, "rb").Read();
        if (info.shouldCompressZip) info.content = Gzip(info.content);
        info.size = int(info.content.size());
    } catch (const std::exception& e) {
        fail(1, e.what());
        LogError(e.what());
    }
}

void LogDebug::ThreadReadingFile() {
    for (;;) {
        std::shared_ptr<FileInfo> info;
        {
            std::lock_guard lock(readInfoSetLock);
            if (bDestroyLog || readingFileSet.empty()) {
                reading = false;
                return;
            }
            info = readingFileSet.front();
            readingFileSet.erase(readingFileSet.begin());
        }
        Read(*info, logRootPath);
        {
            std::lock_guard lock(readInfoSetLock);
            mainThreadFileSet.push_back(std::move(info));
        }
        MainThread::Post([self = weak_from_this()] {
            if (auto log = self.lock()) log->MainThreadReadCallBack();
        });
    }
}

void LogDebug::MainThreadReadCallBack() {
    std::vector<std::shared_ptr<FileInfo>> finished;
    {
        std::lock_guard lock(readInfoSetLock);
        finished.swap(mainThreadFileSet);
    }
    for (auto& info : finished) Guarded("ReadFile", [&] { info->callback(info); });
}

std::string LogDebug::Compress(const std::string& filePath) {
    REPLACEABLE_STATIC(Compress, filePath);
    File file(filePath, "rb");
    std::string packed(1, '\0');
    Guarded("Compress", [&] { packed = Gzip(file.Read()); });
    return packed;
}

bool LogDebug::CompressFile(const std::string& srcFilePath, const std::string& zipFilePath) {
    REPLACEABLE_STATIC(CompressFile, srcFilePath, zipFilePath);
    File from(srcFilePath, "rb"), to(zipFilePath, "wb");
    return Guarded("CompressFile", [&] {
        to.Write(Gzip(from.Read()));
        to.Close();
    });
}

bool LogDebug::Decompress(const std::string& zipFilePath, const std::string& unzipFilePath) {
    REPLACEABLE_STATIC(Decompress, zipFilePath, unzipFilePath);
    File from(zipFilePath, "rb"), to(unzipFilePath, "wb");
    return Guarded("Decompress", [&] {
        Gunzip(from.Read(), [&](std::string_view piece) { to.Write(piece); });
        to.Close();
    });
}

void LogDebug::DecompressFile(const std::string& zipFilePath, const std::string& saveFilePath) {
    REPLACEABLE_STATIC(DecompressFile, zipFilePath, saveFilePath);
    Decompress(zipFilePath, saveFilePath);
}

std::string LogDebug::GetBytes(const std::string& contents) {
    REPLACEABLE_STATIC(GetBytes, contents);
    return contents;
}

std::string LogDebug::ReadAllBytes2(const std::string& filePath, const Value& fileAccess, const Value& shareMode) {
    REPLACEABLE(ReadAllBytes2, filePath, fileAccess, shareMode);
    return ReadAllText2(filePath, fileAccess, shareMode);
}

std::string LogDebug::ReadAllText2(const std::string& filePath, const Value& fileAccess, const Value& shareMode) {
    REPLACEABLE(ReadAllText2, filePath, fileAccess, shareMode);
    std::string text = File(filePath, "rb").Read();
    if (text.starts_with("\xef\xbb\xbf")) text.erase(0, 3);
    else if (text.starts_with("\xff\xfe") || text.starts_with("\xfe\xff"))
        return FromEncoding(text.substr(2), text[0] == '\xff' ? "utf-16le" : "utf-16be").value_or("");
    return ValidUtf8(text);
}

std::optional<std::string> LogDebug::GetBinaryBytes(const std::string& filePath, const Value& fileAccess, const Value& shareMode) {
    REPLACEABLE_STATIC(GetBinaryBytes, filePath, fileAccess, shareMode);
    std::optional<std::string> bytes;
    Guarded("GetBinaryBytes", [&] { bytes = File(filePath, "rb").Read(); });
    return bytes;
}

// ---- sending -------------------------------------------------------------------------------------------------------------------

void LogDebug::SendFileToFtp(const std::string& filePath, const std::string& url, const std::string& ftpUserName,
                             const std::string& ftpPassworld) {
    REPLACEABLE(SendFileToFtp, filePath, url, ftpUserName, ftpPassworld);
    WebRequest upload({.url = url,
                       .method = "PUT",
                       .body = File(filePath, "rb").Read(),
                       .connect = 10,
                       .idle = 30,
                       .user = ftpUserName,
                       .password = ftpPassworld});
    upload.Wait();
    if (!upload->ok()) throw Error("The upload failed");  // its own text may name the account
}

void LogDebug::EngineWebReqPostBytes(const std::string& uri, const std::string& fileName, const std::string& data, int size,
                                     const PostCallback& callback) {
    REPLACEABLE_STATIC(EngineWebReqPostBytes, uri, fileName, data, size, callback);
    const Guest::Aside ofApp;  // it goes on in a game's pause
    StartRoutine(EngineWebReqAsy(uri, fileName, data, size, callback));
}

void LogDebug::EngineWebReqPostBytesWithFiled(const std::string& uri, const std::string& fileName, const std::string& data, int size,
                                              const PostCallback& callback, const std::string& filedName) {
    REPLACEABLE_STATIC(EngineWebReqPostBytesWithFiled, uri, fileName, data, size, callback, filedName);
    const Guest::Aside ofApp;  // it goes on in a game's pause
    StartRoutine(EngineWebReqAsy(uri, fileName, data, size, callback, filedName));
}

Routine LogDebug::EngineWebReqAsy(std::string uri, std::string fileName, std::string data, int, PostCallback callback,
                                  std::optional<std::string> filedName) {
    WebCall call = PostFile(uri, filedName.value_or("file"), fileName, data);
    call.timeout = 10;
    WebRequest request(std::move(call));
    while (!request.done()) co_await NextFrame();
    callback.Try(*request);
}

// ---- lines ---------------------------------------------------------------------------------------------------------------------

static std::string Tagged(const std::string& message, const std::optional<std::string>& tag) {
    return engine::Format("{} {} :{}", tag.value_or("LogDebug"), Date::Now().Text(timePattern), message);
}

void LogDebug::LogError(const std::string& message, const std::optional<std::string>& tag) {
    REPLACEABLE_STATIC(LogError, message, tag);
    engine::LogError(Tagged(message, tag));
}

void LogDebug::LogWarning(const std::string& message, const std::optional<std::string>& tag) {
    REPLACEABLE_STATIC(LogWarning, message, tag);
    engine::LogWarning(Tagged(message, tag));
}

void LogDebug::StopwatchTime(const std::string& key, bool start) {
    REPLACEABLE_STATIC(StopwatchTime, key, start);
    struct Stopwatch {
        double started;
        std::optional<double> stopped;
    };
    static std::map<std::string, Stopwatch> watchDic;
    if (start) {
        watchDic[key] = {Time::realTime(), {}};
        return;
    }
    if (!watchDic.contains(key)) return engine::LogError("No key exists; key: " + key);
    auto& watch = watchDic[key];
    if (!watch.stopped) watch.stopped = Time::realTime();
    engine::LogInfo(engine::Format("{}: {}", key, int64_t((*watch.stopped - watch.started) * 1000)));
}

}
