#include "framework/core/FileEd.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace Dravo::Common;

TEST(FileEd, BuffersGrowByWholeMegabytes) {
    auto path = (std::filesystem::temp_directory_path() / ("files-" + std::to_string(getpid()))).string();
    int size = 7;
    EXPECT_FALSE(FileEd::ReadAllBytes(path, size));
    EXPECT_EQ(size, 0);
    std::ofstream(path) << "";
    EXPECT_EQ(FileEd::ReadAllBytes(path, size), "");
    std::ofstream(path) << "\xef\xbb\xbf"
                           "0123456";
    EXPECT_EQ(FileEd::ReadAllBytes(path, size)->size(), 1u << 20);
    EXPECT_EQ(size, 10);
    EXPECT_EQ(FileEd::ReadAllBytes(path, size)->size(), 10u);
    EXPECT_EQ(FileEd::ReadAllText(path),
              "\xef\xbb\xbf"
              "0123456");
    std::filesystem::remove(path);
}

TEST(FileEd, Ciphers) {
    std::string key(32, 'k'), iv(16, 'v');
    EXPECT_EQ(Aes::Decryptor(Aes::Encryptor("text", key, iv), key, iv), "text");
    EXPECT_THROW(Aes::Encryptor("text", key, ""), engine::Error);
    EXPECT_EQ(AlgorithmUtils::HashUtf8MD5("a"), "0cc175b9c0f1b6a831c399e269772661");
    EXPECT_EQ(AlgorithmUtils::HashTextMD5("a", "utf-16"), AlgorithmUtils::HashMD5(std::string("a\0", 2)));
    EXPECT_EQ(AlgorithmUtils::XorEncrypt("ab", 3), "ba");
    EXPECT_EQ(AlgorithmUtils::XorEncrypt(AlgorithmUtils::XorEncrypt("some")), "some");
    EXPECT_FALSE(AlgorithmUtils::XorEncrypt(std::nullopt));
    EXPECT_EQ(FileEd::Encryptor("\x01\x02\x04", "\x10", ""), "\x11\x13\x17");
    EXPECT_EQ(FileEd::Decryptor(FileEd::Encryptor("some text", "key", ""), "key", ""), "some text");
}
