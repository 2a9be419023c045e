#include "engine/data/files.h"
#include "engine/core/log.h"
#include <cstring>
#include <fstream>

namespace engine {

std::string ReadWholeFile(const std::filesystem::path& path) {
    std::error_code error;
    auto size = std::filesystem::file_size(path, error);
    if (error) throw Error(error.message());
    std::ifstream file(path, std::ios::binary);
    std::string bytes(size, 0);
    if (!file.read(bytes.data(), std::streamsize(size))) throw Error(file.eof() ? "it became shorter" : std::strerror(errno));
    return bytes;
}

}
