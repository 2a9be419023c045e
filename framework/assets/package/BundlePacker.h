#pragma once

#include "engine/core/list.h"

#include <filesystem>
#include <memory>
#include <string>

namespace Dravo::Base {
using namespace engine;

// Turns the content folder into what a phone gets: the app's package, and the files of a content host.
//
//     OUT/package/…                           what the content folder has in "package/"
//     OUT/package/builtin/…                   as in the content folder: readable before there are bundles, as are the scenes
//     OUT/package/games/…                     the same: they name classes of the app, and so come with it
//     OUT/package/AssetBundles/Android/…      update.json, files.txt, bundles
//     OUT/host/update.json, files.txt, files2.txt (also in resource/SUM/), Android/SUM/…
//
// Each file is a bundle of its own, named by its path; it needs those that its texts name. A folder "NAME.bundle" is one bundle NAME
// with all its files, and so is "luascript", the scripts, which are encrypted. "icons.hd.bundle" and "icons.sd.bundle" are variants
// of each other. Bundles and lists lie below a sum of their bytes: what hasn't changed keeps its address, and nobody fetches it again.
//
// The files that tell the app how its package is stored tell the packer, too. All may be missing:
//
//     update.json                  members of the update description that differ or are added. "worker", "abBaseOffset" and
//                                  "abNameMod" scramble the package; with "p_use_single_encryp" garbled bundles are single-encrypted
//     builtin/bconfig.json         the same three keys where the description lacks them; "debugTaps": the code for a dump, "13213321"
//     builtin/garbleabpath.json    {"singleEcryptWorker": 1, "keys": {"luascript.zip": "a/5f.bin", "update.json": "u"}}
//     builtin/m_config.json        other names in the package's list, the old ones written backwards
struct PackOptions {
    std::filesystem::path content, out;
    List<std::string> hosts;   // addresses that serve OUT/host; empty: the folder itself
    List<std::string> remote;  // bundles whose names begin so are left out of the package
    std::string platform = "Android";
};
void PackContent(const PackOptions& options);  // throws Error with the file that is at fault

// The same for a player on this machine, who finds all bundles in the package: the host gets none. Nothing happens when OUT holds just
// this content already. As long as a program keeps the result, no other packs anew there; none: another one keeps OUT with other content.
std::shared_ptr<void> PackChangedContent(const PackOptions& options);

}
