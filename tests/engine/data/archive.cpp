#include "engine/data/archive.h"
#include "engine/core/log.h"
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

using namespace engine;
namespace fs = std::filesystem;

namespace {

struct Folder {
    fs::path path = fs::temp_directory_path() / ("archive-" + std::to_string(getpid()));
    Folder() { fs::create_directories(path); }
    ~Folder() { fs::remove_all(path); }
    std::string operator/(const char* name) const { return (path / name).string(); }
    void Write(const char* name, std::string_view bytes) const { std::ofstream(path / name, std::ios::binary) << bytes; }
    std::string Read(const char* name) const {
        std::ifstream in(path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    int Shell(const std::string& command) const {
        return std::system(("cd '" + path.string() + "' && { " + command + "; } >/dev/null 2>&1").c_str());
    }
};

std::string Large() {
    std::string all;
    for (int i = 0; i < 300'000; ++i) all += char(i * i / 5000);
    return all;
}

}

TEST(Archive, IsReadByUnzip) {
    Folder folder;
    folder.Write("log.txt", Large());
    for (std::string password : {"", "secret"}) {
        ZipWriter zip(folder / "out.zip", 9, password);
        zip.AddFile("日志/log.txt", folder / "log.txt");
        zip.Add("empty", "", 1'700'000'000);
        zip.Add("folder/", "", 1'700'000'000);
        EXPECT_THROW(zip.AddFile("self", folder / "out.zip"), Error);
        zip.Close();
        EXPECT_EQ(folder.Shell("LC_ALL=C.UTF-8 unzip -o -P secret out.zip -d got"), 0);
        EXPECT_TRUE(folder.Read("got/日志/log.txt") == Large());
        EXPECT_EQ(folder.Read("got/empty"), "");
        EXPECT_EQ(fs::status(folder / "got/folder").permissions(), fs::perms(0755));
        EXPECT_EQ(ZipReader(folder / "out.zip").Find("empty")->time, 1'700'000'000);
    }
}

TEST(Archive, ReadsWhatZipWrites) {
    Folder folder;
    folder.Write("a.txt", Large());
    fs::create_directory(folder / "sub");
    folder.Write("sub/b", "b");
    ASSERT_EQ(folder.Shell("zip -r plain.zip a.txt sub && zip -P secret locked.zip a.txt"), 0);

    auto plain = ZipReader::Of(folder.Read("plain.zip"));
    ASSERT_EQ(plain.entries().size(), 3u);
    EXPECT_EQ(plain.Read(*plain.Find("sub/b"), 1), "b");
    EXPECT_TRUE(plain.Read(plain.entries()[0], 300'000) == Large());
    EXPECT_THROW(plain.Read(plain.entries()[0], 299'999), Error);
    EXPECT_TRUE(plain.entries()[1].isFolder());

    ZipReader locked(folder / "locked.zip");
    EXPECT_TRUE(locked.Read(*locked.Find("a.txt"), 300'000, "secret") == Large());
    for (auto wrong : {"", "other", "another"}) EXPECT_THROW(locked.Read(*locked.Find("a.txt"), 300'000, wrong), Error);

    std::string damaged = folder.Read("plain.zip");
    damaged[200] ^= 1;
    auto zip = ZipReader::Of(damaged);
    EXPECT_THROW(zip.Read(zip.entries()[0], 300'000), Error);
    for (auto bytes : {std::string(), std::string("<html>no</html>"), damaged.substr(0, damaged.size() / 2)})
        EXPECT_THROW(ZipReader::Of(bytes), Error);
    EXPECT_THROW(ZipReader(folder / "missing.zip"), Error);
}

// Its table is kept, yet a package that was replaced is noticed.
TEST(ArchiveThreads, ReadAPackageSideBySide) {
    Folder folder;
    for (std::string version : {"1", "22"}) {
        ZipWriter zip(folder / "new.apk");
        zip.Add("assets/large", Large(), 0);
        zip.Add("assets/version", version, 0);
        zip.Close();
        fs::rename(folder / "new.apk", folder / "game.apk");
        const std::string package = "jar:file://" + folder / "game.apk" + "!/assets/";
        std::vector<std::thread> readers;
        for (int i = 0; i < 4; ++i) readers.emplace_back([&] { EXPECT_TRUE(FileBytes(package + "large", 5) == Large().substr(5)); });
        EXPECT_EQ(FileSize(package + "version"), version.size());
        EXPECT_EQ(FileBytes(package + "version"), version);
        EXPECT_FALSE(FileSize(package + "none"));
        for (auto& reader : readers) reader.join();
    }
}

TEST(Archive, NamesStayBelowTheirFolder) {
    for (auto name : {"a/b", "a/../b", "./b", "b..c/..d"}) EXPECT_TRUE(PathBelow("/out", name)) << name;
    for (auto name : {"../a", "a/../../b", "/a", "..\\a", "c:\\a", "..", ""}) EXPECT_FALSE(PathBelow("/out", name)) << name;
}
