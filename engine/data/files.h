#pragma once
#include <filesystem>
#include <string>

namespace engine {

std::string ReadWholeFile(const std::filesystem::path& path);  // of the device, from any thread; throws Error with the system's reason

}
