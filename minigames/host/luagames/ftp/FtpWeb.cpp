#include "minigames/host/luagames/ftp/FtpWeb.h"
#include "engine/data/text.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace FtpTest1 {
using namespace engine;
namespace fs = std::filesystem;

constexpr float Patience = 100;  // seconds for a connection, and without a byte
constexpr size_t HeadLines = 2;  // of a long listing: "." and ".." on most servers
constexpr size_t NameColumn = 54;

static void Report(const char* operation, const std::string& failure) {
    Insert_Standard_ErrorLog::Insert("FtpWeb", Format("{} Error --> {}", operation, failure));
}

static std::string Escaped(const std::string& path) { return Replace(EscapeWord(path), "%2F", "/"); }

static bool StaysInFolder(const std::string& name) {
    return !name.starts_with('/') && !Split(name, "/").Contains("..") &&
           std::ranges::none_of(name, [](unsigned char c) { return c < ' '; });
}

static bool Holds(const FtpWeb::Lines& names, const std::string& wanted) {
    return std::ranges::any_of(names, [&](auto& name) { return Trim(name) == Trim(wanted); });
}

FtpWeb::FtpWeb(std::string FtpServerIP, std::string FtpRemotePath, std::string FtpUserID, std::string FtpPassword)
    : ftpServerIP(std::move(FtpServerIP)), ftpUserID(std::move(FtpUserID)), ftpPassword(std::move(FtpPassword)) {
    GotoDirectory(FtpRemotePath, true);
}

void FtpWeb::GotoDirectory(const std::string& DirectoryName, bool IsRoot) {
    ftpRemotePath = IsRoot ? DirectoryName : ftpRemotePath + DirectoryName + "/";
    ftpURI = "ftp://" + ftpServerIP + "/" + Escaped(ftpRemotePath) + "/";
}

// The layer refuses names with control characters.
std::optional<WebReply> FtpWeb::Ask(const char* operation, const std::string& name, WebCall call) {
    const std::string about = call.method == "DELE" ? "  文件名:" + name : "";
    call.url = ftpURI + Escaped(name);
    call.user = ftpUserID;
    call.password = ftpPassword;
    call.connect = call.idle = Patience;
    const WebRequest request(std::move(call));
    request.Wait();
    if (request->ok()) return *request;
    Report(operation, request->error + about);
    return std::nullopt;
}

// ---- files ---------------------------------------------------------------------------------------------------------------------

void FtpWeb::Upload(const std::string& filename) {
    std::ifstream file(filename, std::ios::binary);
    if (!file || !fs::is_regular_file(filename)) throw Error("can't read " + filename);
    Upload(fs::path(filename).filename(), std::string(std::istreambuf_iterator<char>(file), {}));
}

void FtpWeb::Upload(const std::string& filename, std::string buff) { Ask("Upload", filename, {.method = "PUT", .body = std::move(buff)}); }

void FtpWeb::Download(const std::string& filePath, const std::string& fileName) {
    if (!StaysInFolder(fileName)) return Report("Download", "the name leaves the folder");
    const std::string target = filePath + "//" + fileName, partial = Format("{}.{}.part", target, gettid());
    std::ofstream file(partial, std::ios::binary);
    auto keep = [&](std::string_view piece) { return bool(file << piece); };
    const bool whole = Ask("Download", fileName, {.onData = keep}).has_value();
    file.close();
    std::error_code failure;
    if (whole && file) fs::rename(partial, target, failure);
    if (whole && (!file || failure)) Report("Download", "can't write " + target);
    fs::remove(partial, failure);
}

void FtpWeb::Delete(const std::string& fileName) { Ask("Delete", fileName, {.method = "DELE"}); }
void FtpWeb::MakeDir(const std::string& dirName) { Ask("MakeDir", dirName, {.method = "MKD"}); }
void FtpWeb::ReName(const std::string& currentFilename, const std::string& newFilename) {
    Ask("ReName", currentFilename, {.method = "RENAME", .body = newFilename});
}

int64_t FtpWeb::GetFileSize(const std::string& filename) {
    const auto reply = Ask("GetFileSize", filename, {.method = "HEAD"});
    return reply ? std::max<int64_t>(reply->length, 0) : 0;
}

// ---- listings ------------------------------------------------------------------------------------------------------------------

std::optional<FtpWeb::Lines> FtpWeb::Listing(const char* operation, const char* method) {
    const auto reply = Ask(operation, "", {.method = method});
    if (!reply) return std::nullopt;
    Lines lines = Split(Replace(reply->bytes, "\r\n", "\n"), "\n");
    std::erase(lines, "");
    return lines;
}

std::optional<FtpWeb::Lines> FtpWeb::GetFilesDetailList() {
    auto lines = Listing("GetFilesDetailList", "LIST");
    if (lines) lines->erase(lines->begin(), lines->begin() + long(std::min(HeadLines, lines->size())));
    return lines;
}

std::optional<FtpWeb::Lines> FtpWeb::GetFileList(const std::string& mask) {
    auto names = Listing("GetFileList", "NLST");
    if (!names || Trim(mask).empty() || Trim(mask) == "*.*") return names;
    const size_t star = mask.find('*');
    if (star == mask.npos) {
        Report("GetFileList", "the mask has no *");
        return std::nullopt;
    }
    std::erase_if(*names, [&](auto& name) { return !name.starts_with(mask.substr(0, star)); });
    return names;
}

// From the whole listing: where a server lists no "." and "..", its first two lines are real entries.
FtpWeb::Lines FtpWeb::GetDirectoryList() {
    Lines folders;
    for (auto& line : Listing("GetFilesDetailList", "LIST").value_or(Lines())) {
        if (line.size() <= NameColumn || !Lower(Trim(line)).starts_with('d')) continue;
        const std::string name(Trim(std::string_view(line).substr(NameColumn)));
        if (name != "." && name != "..") folders.Add(name);
    }
    folders.Add("");
    return folders;
}

bool FtpWeb::DirectoryExist(const std::string& RemoteDirectoryName) { return Holds(GetDirectoryList(), RemoteDirectoryName); }
bool FtpWeb::FileExist(const std::string& RemoteFileName) { return Holds(GetFileList("*.*").value_or(Lines()), RemoteFileName); }

}
