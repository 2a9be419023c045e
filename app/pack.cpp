// Packs the content folder into bundles, file lists and the update description: see BundlePacker.h.
#include "framework/assets/package/BundlePacker.h"

#include <cstdio>

static constexpr const char* usage = R"(pack [options] CONTENT OUT
  --host ADDRESS     where OUT/host will be served: by https, as the app runs the scripts that come from there. Several times for
                     several hosts. Without it the app reads the folder itself
  --remote PREFIX    leaves bundles whose names begin so out of the package, to be fetched when they are needed. Needs --host
)";

int main(int count, char** words) {
    Dravo::Base::PackOptions options;
    engine::List<std::string> folders;
    bool understood = true;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const bool hasValue = i + 1 < count;
        if (word == "--help") {
            std::fputs(usage, stdout);
            return 0;
        }
        if (word == "--host" && hasValue) options.hosts.Add(words[++i]);
        else if (word == "--remote" && hasValue) options.remote.Add(words[++i]);
        else if (word.starts_with("--")) understood = false;
        else folders.Add(word);
    }
    if (!understood || folders.size() != 2 || !std::filesystem::is_directory(folders[0])) {
        std::fputs(usage, stderr);
        return 2;
    }
    options.content = folders[0];
    options.out = folders[1];
    try {
        Dravo::Base::PackContent(options);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
