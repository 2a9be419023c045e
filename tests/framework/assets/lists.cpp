#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/UpdateInfo.h"

#include <gmock/gmock.h>

using namespace Dravo::Base;
using testing::ElementsAre;

TEST(UpdateInfo, ReadsWhatFitsAndSkipsTheRest) {
    auto info = UpdateInfo::FromJson(R"({"version": 7, "files_url": 3, "update_urls": ["a", null], "res_key": "k", "reinstall_versions": [1, 2.5],
                                         "reviewing_version": 9, "review_files_url": "r", "Patch_url": "x"})");
    ASSERT_TRUE(info);
    EXPECT_EQ(info->Version, 7);
    EXPECT_EQ(info->FilesUrl, "");
    EXPECT_THAT(info->Update_Urls, ElementsAre("a", ""));
    EXPECT_EQ(info->Res_Key, "k");
    EXPECT_TRUE(info->ReinstallVersions.empty());
    EXPECT_EQ(info->RwVersion, 9);
    EXPECT_EQ(info->RwFilesUrl, "r");
    EXPECT_EQ(info->PatchUrl, "");
    EXPECT_FALSE(UpdateInfo::FromJson("<html>"));
}
