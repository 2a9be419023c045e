#include "framework/update/updater/FileDownload.h"

#include "framework/update/updater/AssetsSync.h"

#include <cstring>
#include <filesystem>

namespace Dravo::GameUpdate {
using namespace engine;

FileDownload::FileDownload(const std::string& url, const std::string& path)
    : path(path), fresh(AssetsSync::UnfinishedName(path)), file(std::make_shared<std::ofstream>(fresh, std::ios::binary)) {
    request = WebRequest({.url = url,
                          .idle = 30,  // a stalled download has failed, and is begun anew
                          .onData = [file = file](std::string_view piece) { return bool(file->write(piece.data(), std::ssize(piece))); }});
}

FileDownload::~FileDownload() {
    request.Abort();
    std::error_code gone;
    std::filesystem::remove(fresh, gone);
}

bool FileDownload::Save() {
    return Guarded(path, [&] {
        file->close();
        if (!*file) throw Error(std::strerror(errno));
        std::filesystem::rename(fresh, path);
    });
}

}
