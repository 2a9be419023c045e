#pragma once
#include "engine/data/archive.h"
#include "minigames/kits/brain_teaser/Resources.h"

// Where the app keeps its files, what its package holds, and archives.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

struct PathUtil {
    static std::string DataPath();        // for the app to write in
    static std::string AppContentPath();  // of its package, with a slash at the end; on Android an address
};

// The app's package: an archive on a phone, a folder at a desk. Names are relative to its "assets/", or full paths into them.
struct ApkReader {
    static std::string PathTransform(const std::string& pathOrName);  // as the package calls it: "assets/…"
    static bool Contains(const std::string& pathOrName);
    static std::optional<std::string> ReadAll(const std::string& pathOrName);
    // Into the app's own folder. A directory's files keep their names in the package below `to`.
    static bool CopyFile(const std::string& pathOrName, const std::string& to);
    static bool CopyDirectory(const std::string& pathOrName, const std::string& to);
};

// Packs and unpacks, with a password where one is given. False: it failed, and the log says why.
struct ZipHelper {
    struct ZipCallback {
        virtual ~ZipCallback() = default;
        virtual bool OnPreZip(const ZipEntry&) { return true; }  // false leaves it out
        virtual void OnPostZip(const ZipEntry&) {}
        virtual void OnFinished(bool /*result*/) {}
    };
    struct UnzipCallback {
        virtual ~UnzipCallback() = default;
        virtual bool OnPreUnzip(const ZipEntry&) { return true; }
        virtual void OnPostUnzip(const ZipEntry&) {}
        virtual void OnFinished(bool /*result*/) {}
    };

    static bool Zip(const List<std::string>& filesAndFolders, const std::string& archive, const std::string& password = {},
                    ZipCallback* callback = nullptr, int level = 6, bool recordTime = true);
    // A damaged archive or a wrong password throws Error; files that are there already stay whole.
    static bool UnzipFile(const std::string& archive, const std::string& folder, const std::string& password = {},
                          UnzipCallback* callback = nullptr);
    static bool UnzipBytes(std::string archive, const std::string& folder, const std::string& password = {},
                           UnzipCallback* callback = nullptr);
};

}
