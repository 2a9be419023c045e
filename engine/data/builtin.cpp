#include "engine/data/builtin.h"
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"

namespace engine {

static std::map<std::string, std::vector<std::string>> filesOf;  // by their path up to the dot; searching takes long
static const BeginsAnew found(filesOf);

// Texts, templates and data are read from a file of any ending that they are asked of; here the ending must tell.
static bool Holds(const std::string& file, const Class& as) {
    if (!CanBeMade(file, as)) return false;
    if (!CanBeMade("any.ending", as)) return true;
    const auto asset = LoadAsset(file, classOf<Object>);
    return asset && asset->type().Is(as.isComponent ? classOf<SceneObject> : as);
}

Ref<Object> LoadBuiltIn(const std::string& path, const Class& as) {
    const std::string start = "builtin/" + Lower(path) + ".";
    auto& files = filesOf[start];
    if (files.empty()) files = FindFiles(start);
    for (const std::string& file : std::vector(files)) {
        const bool onlyEnding = file.find_first_of("./", start.size()) == file.npos;
        if (onlyEnding && Holds(file, as)) return LoadAsset(file, as);
    }
    return {};
}

}
