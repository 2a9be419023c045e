#pragma once
#include "engine/core/asset.h"
#include "engine/data/json.h"

// What the readers of content, and its packer, share: docs/content.md.
namespace engine {

// The file that the one at `from` means by `asked`: that path itself, else the nearest from its own folder upwards. "" for none.
std::string FindPath(const std::string& from, const std::string& asked, const std::function<bool(const std::string&)>& exists);
std::string FindPath(const std::string& asked);  // from the file that is being read, among those that can be read
std::string UsedFile(const std::string& use);    // with the ending that `use` may leave out

// While one stands, paths are looked for from this file. Throws Error for a file that is being read already.
struct InFile {
    explicit InFile(const std::string& path, const std::string& usedAt = {});
    ~InFile();
    static std::string path();    // the innermost, or ""
    static std::string usedAt();  // for messages: " (used at …)" of a template that is given parameters
};
std::optional<std::string> ReadFile(const std::string& path, std::string& place);  // also tells its place, for messages
bool IsBuiltIn(const std::string& name);                                           // "shape:box"

// The end of a message about an unknown name: "; known: a, b". Of more than `most`, those that are most similar.
std::string Known(std::string_view wrong, std::vector<std::string> names, size_t most = 60);
int EditDistance(std::string_view a, std::string_view b);  // whatever the case; swapped neighbours count once

// Puts values in the place of "$name", "text $name" and "=$name * 2". Throws Error with `place` and the line.
using Parameters = std::map<std::string, Json>;
Json Substitute(const Json& json, const Parameters& parameters, const std::string& place);

// Looks at each template once it stands, and throws Error for what doesn't fit together. Register with a static value.
struct TemplateCheck {
    explicit TemplateCheck(void (*check)(const Ref<Template>& root));
};

}
