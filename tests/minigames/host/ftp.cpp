#include "engine/core/log.h"
#include "minigames/host/luagames/ftp/FtpWeb.h"
#include "tests/peer.h"
#include <gmock/gmock.h>

namespace {

using FtpTest1::FtpWeb;
using testing::ElementsAre, testing::IsEmpty, testing::Optional, testing::UnorderedElementsAre;

struct FtpTest : testing::Test {
    TemporaryFolder remote, local;
    std::optional<Peer> server{std::in_place,
                               std::vector<std::string>{"/usr/bin/python3", "tests/framework/util/log-server.py", "ftp", remote.path}};
    std::string address = "127.0.0.1:" + std::to_string(server->Number());
    FtpWeb ftp{address, "", "log", "secret"};

    std::string Local(const std::string& name) const {
        std::ifstream file(local.path + "/" + name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

}

TEST_F(FtpTest, KeepsAFolder) {
    const std::string odd = "50% of #1?.bin", bytes("a\0\r\n\xff", 5);
    EXPECT_THAT(ftp.GetFileList(""), Optional(IsEmpty()));
    ftp.MakeDir("in");
    EXPECT_THAT(ftp.GetDirectoryList(), ElementsAre("in", ""));
    EXPECT_TRUE(ftp.DirectoryExist(" in "));
    EXPECT_THAT(ftp.GetFilesDetailList(), Optional(IsEmpty()));

    ftp.GotoDirectory("in", false);
    local.Write("report", std::string(300'000, 'x'));
    ftp.Upload(local.path + "/report");
    EXPECT_THROW(ftp.Upload(local.path + "/none"), engine::Error);
    ftp.Upload(odd, bytes);
    ftp.Upload("r", "");
    EXPECT_EQ(std::filesystem::file_size(remote.path + "/in/report"), 300'000u);
    EXPECT_EQ(ftp.GetFileSize(odd), 5);
    EXPECT_EQ(ftp.GetFileSize("none"), 0);
    EXPECT_THAT(ftp.GetFileList("*.*"), Optional(UnorderedElementsAre("report", "r", odd)));
    EXPECT_THAT(ftp.GetFileList("rep*"), Optional(ElementsAre("report")));
    EXPECT_FALSE(ftp.GetFileList("report"));
    EXPECT_THAT(ftp.GetFilesDetailList(), Optional(ElementsAre(testing::StartsWith("-rw"))));
    ftp.Download(local.path, odd);
    EXPECT_EQ(Local(odd), bytes);

    ftp.ReName("r", "s");
    ftp.MovieFile("report", "../moved");
    ftp.Delete(odd);
    ftp.Delete("x\r\nDELE s");
    EXPECT_THAT(ftp.GetFileList(" "), Optional(ElementsAre("s")));
    ftp.GotoDirectory("", true);
    EXPECT_TRUE(ftp.FileExist("moved"));
    EXPECT_FALSE(ftp.DirectoryExist("moved"));
}

TEST_F(FtpTest, AFailedDownloadLeavesTheFileAsItWas) {
    local.Write("file", "old");
    ftp.Download(local.path, "file");  // the server has none
    remote.Write("file", "new");
    FtpWeb stranger(address, "", "log", "wrong");
    stranger.Download(local.path, "file");
    EXPECT_FALSE(stranger.GetFileList(""));
    EXPECT_FALSE(stranger.FileExist("file"));
    local.Write("below/other", "");
    ftp.Download(local.path + "/below", "../file");
    ftp.Download(local.path, std::string("file\0", 5));
    EXPECT_EQ(Local("file"), "old");

    std::filesystem::resize_file(remote.path + "/file", 4ull << 30);  // a hole: it takes no room
    std::jthread cutter([&](std::stop_token stop) {
        for (std::error_code gone; !stop.stop_requested(); std::this_thread::yield())
            for (auto& entry : std::filesystem::directory_iterator(local.path))
                if (entry.path().extension() == ".part" && entry.file_size(gone) > 0) return server.reset();
    });
    ftp.Download(local.path, "file");
    cutter = {};
    EXPECT_FALSE(server) << "the transfer never began";
    EXPECT_EQ(Local("file"), "old");
    EXPECT_EQ(CountEntries(local.path.c_str()), 2);
}
