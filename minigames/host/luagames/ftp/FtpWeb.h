#pragma once
#include "engine/core/list.h"
#include "engine/net/web.h"
#include <optional>

namespace FtpTest1 {

// Where the client's failures go. It keeps none.
struct Insert_Standard_ErrorLog {
    static void Insert(const std::string& /*source*/, const std::string& /*message*/) {}
};

// An FTP client for one folder of a server. Each call is one request, and blocks until it is answered. A failed one gives no
// list, a size of 0, or nothing at all.
class FtpWeb {
public:
    using Lines = engine::List<std::string>;

    FtpWeb(std::string FtpServerIP, std::string FtpRemotePath, std::string FtpUserID, std::string FtpPassword);

    void Upload(const std::string& filename);  // a local file; throws Error when it can't be read
    void Upload(const std::string& filename, std::string buff);
    void Download(const std::string& filePath, const std::string& fileName);  // replaces a local file only once it is whole
    void Delete(const std::string& fileName);
    void MakeDir(const std::string& dirName);
    void ReName(const std::string& currentFilename, const std::string& newFilename);
    void MovieFile(const std::string& currentFilename, const std::string& newDirectory) { ReName(currentFilename, newDirectory); }
    void GotoDirectory(const std::string& DirectoryName, bool IsRoot);

    std::optional<Lines> GetFilesDetailList();                  // from the third line on
    std::optional<Lines> GetFileList(const std::string& mask);  // "*.*", nothing, or a prefix and "*"
    Lines GetDirectoryList();                                   // ends with an empty entry
    bool DirectoryExist(const std::string& RemoteDirectoryName);
    bool FileExist(const std::string& RemoteFileName);
    int64_t GetFileSize(const std::string& filename);

private:
    std::optional<engine::WebReply> Ask(const char* operation, const std::string& name, engine::WebCall call);
    std::optional<Lines> Listing(const char* operation, const char* method);

    std::string ftpServerIP, ftpRemotePath, ftpUserID, ftpPassword;
    std::string ftpURI;  // of the working folder
};

}
