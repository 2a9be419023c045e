#pragma once
#include "engine/net/web.h"

#include <fstream>
#include <memory>

namespace Dravo::GameUpdate {

// Goes into its file as it arrives: a package or a patch may be too large for memory. It has an unfinished name until it is saved, and
// goes with this object if it never is.
class FileDownload {
public:
    FileDownload(const std::string& url, const std::string& path);
    FileDownload(const FileDownload&) = delete;
    ~FileDownload();

    const std::string path;
    engine::WebRequest request;

    bool hasRoom() const { return file->good(); }  // once the request is done
    bool Save();                                   // false, with the reason in the log

private:
    const std::string fresh;
    std::shared_ptr<std::ofstream> file;  // the web thread's, until the request is done
};

}
