#include "minigames/host/base/ObjectPool.h"
#include <cxxabi.h>

std::string tq::MiniGameBase::TypeName(std::type_index type) {
    std::unique_ptr<char, void (*)(void*)> spelt(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    std::string name = spelt ? spelt.get() : type.name();
    size_t scope = name.rfind("::", name.find('<'));
    return scope == name.npos ? name : name.substr(scope + 2);
}
