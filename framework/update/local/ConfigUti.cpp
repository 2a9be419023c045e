#include "framework/update/local/ConfigUti.h"

#include "engine/core/describe.h"

#include <filesystem>

DESCRIBE(BConfig) {
    METHOD(GetConfig, [](const std::string& name) { return BConfig::Instance().GetConfig(name); })
}
DESCRIBE(ConfigUti) { METHODS(CheckDir) }

BConfig& BConfig::Instance() {
    static BConfig instance;
    return instance;
}

bool BConfig::GetConfig(const std::string& name) const {
    auto found = cDic.find(name);
    return found != cDic.end() && found->second;
}

void ConfigUti::CheckDir(const std::string& path) {
    if (size_t end = path.rfind('/'); end != path.npos && end > 0) std::filesystem::create_directories(path.substr(0, end));
}
