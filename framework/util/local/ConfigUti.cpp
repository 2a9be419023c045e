#include "framework/util/local/ConfigUti.h"

#include "engine/core/describe.h"

#include <filesystem>

DESCRIBE(BConfig) {
    VIEWS(Instance)
    FIELDS(cDic)
    METHODS(GetConfig)
}
DESCRIBE(ConfigUti) { METHODS(CheckDir) }

std::shared_ptr<BConfig> BConfig::Instance() {
    static const auto instance = std::make_shared<BConfig>();
    return instance;
}

bool BConfig::GetConfig(const std::string& name) const {
    auto found = cDic.find(name);
    return found != cDic.end() && found->second;
}

void ConfigUti::CheckDir(const std::string& path) {
    if (size_t end = path.rfind('/'); end != path.npos && end > 0) std::filesystem::create_directories(path.substr(0, end));
}
