#pragma once
#include "engine/core/callback.h"
#include "engine/core/routine.h"
#include "engine/net/web.h"
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace Dravo::Base {
using namespace engine;

enum class LogType { Error, Assert, Warning, Log, Exception };
LogType TypeOf(LogLevel level);

// Copies the log into files of this run, on a thread of its own, and reads and uploads them for the scripts.
class LogDebug : public std::enable_shared_from_this<LogDebug> {
public:
    struct LogInfo {
        std::string logString, stackTrace;
        LogType type = LogType::Log;
    };
    // A file that was asked for, and what came of it.
    struct FileInfo {
        int errCode = 0;  // 1 not readable, 1901 not there
        std::string filePath;
        int size = 0;
        std::string content;
        std::string errorDes;
        bool shouldCompressZip = true;
        Callback<void(std::shared_ptr<FileInfo>)> callback;
    };
    using ReadCallback = Callback<void(std::shared_ptr<FileInfo>)>;
    using PostCallback = Callback<void(WebReply)>;

    static std::shared_ptr<LogDebug> Instance();  // the first read belongs to the main thread
    static void Listen(bool on);                  // to the engine's log, once however often it is asked
    ~LogDebug();
    void Destroy();  // what still waits is not written

    // ---- writing ------------------------------------------------------------------------------------------------------------

    static int64_t MAX_SIZE();  // a file that has passed it is followed by a new one
    static void MAX_SIZE(int64_t bytes);
    static uint32_t MAX_FILE_COUNT();  // from so many files on the oldest are deleted …
    static void MAX_FILE_COUNT(uint32_t count);
    static uint32_t DELETE_FILE_COUNT();  // … until so many fewer are left
    static void DELETE_FILE_COUNT(uint32_t count);
    bool EnableLogFile() const { return enabled; }
    void EnableLogFile(bool on) { enabled = on; }
    int MAX_CACHED_COUNT() const { return maxCachedCount; }
    void MAX_CACHED_COUNT(int count) {
        if (count > 0) maxCachedCount = count;
    }
    int CHECK_LOG_INTERVAL_TIME() const { return checkLogIntervalTime; }
    void CHECK_LOG_INTERVAL_TIME(int milliseconds) { checkLogIntervalTime = milliseconds; }

    void HandleLog(std::string logString, std::string stackTrace, LogType type);  // from any thread
    void PushLog(std::string logString, std::string stackTrace, LogType type);
    bool WriteFile(const std::vector<LogInfo>& logSet);  // false: they are lost
    std::string GetLogFileRootPath() const;
    std::string GetLogFilePath() const;
    std::optional<std::string> GetCurrentLogFilePath();
    void CheckValidPath(const std::string& filePath);
    void DeleteOldLogFiles();
    void OnApplicationPause(bool pauseStatus);  // logging goes on all the same
    bool isPaused() const { return paused; }

    // ---- reading and sending ------------------------------------------------------------------------------------------------

    void ReadFile(const std::string& filePath, const ReadCallback& callback, bool shouldCompressZip);
    void ReadFile(const std::string& filePath, const ReadCallback& callback) { ReadFile(filePath, callback, true); }
    static std::string Compress(const std::string& filePath);  // one zero byte when it can't be read
    static bool CompressFile(const std::string& srcFilePath, const std::string& zipFilePath);
    static bool Decompress(const std::string& zipFilePath, const std::string& unzipFilePath);
    static void DecompressFile(const std::string& zipFilePath, const std::string& saveFilePath);
    // Here every file can be read while it is written: the modes of access and sharing that scripts may add are not looked at.
    // Access and sharing make no difference here.
    std::string ReadAllText2(const std::string& filePath, const Value& fileAccess = 1, const Value& shareMode = 3);
    std::string ReadAllBytes2(const std::string& filePath, const Value& fileAccess = 1, const Value& shareMode = 3);
    static std::string GetBytes(const std::string& contents);
    static std::optional<std::string> GetBinaryBytes(const std::string& filePath, const Value& fileAccess = 1, const Value& shareMode = 3);

    void SendFileToFtp(const std::string& filePath, const std::string& url, const std::string& ftpUserName,
                       const std::string& ftpPassworld);
    static void EngineWebReqPostBytes(const std::string& uri, const std::string& fileName, const std::string& data, int size,
                                      const PostCallback& callback);
    static void EngineWebReqPostBytesWithFiled(const std::string& uri, const std::string& fileName, const std::string& data, int size,
                                               const PostCallback& callback, const std::string& filedName);
    static Routine EngineWebReqAsy(std::string uri, std::string fileName, std::string data, int size, PostCallback callback,
                                   std::optional<std::string> filedName = {});  // "file" unless it is named

    // ---- lines --------------------------------------------------------------------------------------------------------------

    // "Net Debug 2024-05-06.07-08-09-10 :message"
    static void LogError(const std::string& message, const std::optional<std::string>& tag = {});
    static void LogWarning(const std::string& message, const std::optional<std::string>& tag = {});
    static void StopwatchTime(const std::string& key, bool start);  // the second call prints the milliseconds

    LogDebug();

private:
    void End();
    void ThreadWriteFile();
    void ThreadReadingFile();
    void MainThreadReadCallBack();

    const std::string logRootPath;
    std::atomic<bool> enabled = false, paused = false, bDestroyLog = false;
    std::atomic<int> maxCachedCount = 3000, checkLogIntervalTime = 2000;

    std::mutex logSetLock;  // the queue and the writer's thread
    std::condition_variable ending;
    std::vector<LogInfo> logSet;
    std::thread writeThread;

    std::mutex logFileWriteLock;  // the open file
    std::FILE* logInFile = nullptr;
    std::string logInFilePath;
    bool logInFileFilled = true;  // else the next attempt takes the same name: full storage must not fill up with empty files

    std::mutex readInfoSetLock;  // requests and results, and the reader's thread
    std::vector<std::shared_ptr<FileInfo>> readingFileSet, mainThreadFileSet;
    std::thread readThread;
    bool reading = false;
};

}
