#include "engine/data/codec.h"
#include "engine/core/log.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {

const std::string text = "The quick brown fox jumps over the lazy dog";

// What a shell command writes; the test's own input goes in as hexadecimal, which no shell minds.
std::string OutputOf(const std::string& command) {
    std::string out;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;) out += char(c);
    pclose(pipe);
    return out;
}

}

TEST(Codec, DigestsAndTextForms) {
    EXPECT_EQ(Hex(Md5("")), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Hex(Sha1(text)), "2fd4e1c67a2d28fced849ee1bb76e7391b93eb12");
    EXPECT_EQ(Hex(HmacSha1(text, "key"), true), "DE7C9B85B8B78AA6BC8A7A36F70A90701C9DB4D9");
    EXPECT_EQ(Crc32(text), 0x414fa339u);
    EXPECT_EQ(Crc32(text.substr(9), Crc32(text.substr(0, 9))), 0x414fa339u);

    for (auto [bytes, encoded] : {std::pair{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foobar", "Zm9vYmFy"}}) {
        EXPECT_EQ(Base64(bytes), encoded);
        EXPECT_EQ(FromBase64(encoded), bytes);
        EXPECT_EQ(FromHex(Hex(bytes)), bytes);
    }
    EXPECT_EQ(FromBase64("Zm9v\r\nYmFy"), "foobar");
    for (auto bad : {"Zg=", "Z===", "=g==", "Zg==Zg==", "Z!8="}) EXPECT_THROW(FromBase64(bad), Error) << bad;
}

TEST(Codec, CiphersMatchOpenSsl) {
    std::string key = "0123456789abcdef0123456789abcdef", vector = "fedcba9876543210";
    std::string theirs = OutputOf("printf '%s' '" + text + "' | openssl enc -aes-256-cbc -K " + Hex(key) + " -iv " + Hex(vector));
    EXPECT_EQ(AesEncrypt(text, key, vector), theirs);
    EXPECT_EQ(AesDecrypt(theirs, key, vector), text);
    EXPECT_EQ(AesEncrypt(text, key.substr(0, 16)),
              OutputOf("printf '%s' '" + text + "' | openssl enc -aes-128-ecb -K " + Hex(key.substr(0, 16))));
    EXPECT_EQ(DesEncrypt(text, "8 bytes!"),
              OutputOf("printf '%s' '" + text + "' | openssl enc -des-ecb -provider legacy -provider default -K " + Hex("8 bytes!")));
    EXPECT_EQ(DesDecrypt(DesEncrypt(text, "8 bytes!"), "8 bytes!"), text);

    EXPECT_EQ(AesEncrypt("", key, vector).size(), 16u);
    EXPECT_EQ(AesDecrypt(AesEncrypt("", key, vector), key, vector), "");
    EXPECT_THROW(AesEncrypt(text, key.substr(1), vector), Error);
    EXPECT_THROW(AesEncrypt(text, key, "short"), Error);
    EXPECT_THROW(AesDecrypt(theirs.substr(1), key, vector), Error);
    EXPECT_THROW(AesDecrypt(theirs, vector + vector, vector), Error);
}

TEST(Codec, PacksAndRefusesDamage) {
    std::string large;
    for (int i = 0; i < 100'000; ++i) large += char(i * i / 1000);
    struct {
        const char* name;
        std::string packed;
        std::function<std::string(std::string_view, size_t)> unpack;
    } cases[] = {
        {"gzip", Gzip(large), [](std::string_view b, size_t n) { return Gunzip(b, n); }},
        {"LZO", LzoPack(large), [](std::string_view b, size_t n) { return LzoUnpack(b, n); }},
        {"LZ4", Lz4Pack(large), Lz4Unpack},
    };
    for (auto& c : cases) {
        EXPECT_LT(c.packed.size(), large.size()) << c.name;
        EXPECT_TRUE(c.unpack(c.packed, large.size()) == large) << c.name;
        EXPECT_THROW(c.unpack(c.packed, large.size() - 1), Error) << c.name;
        EXPECT_THROW(c.unpack(c.packed.substr(0, c.packed.size() / 2) + std::string(20, '\xff'), large.size()), Error) << c.name;
    }
    EXPECT_EQ(Hex(LzoPack("")), "110000");
    EXPECT_EQ(LzoUnpack(LzoPack("some") + "more", 100), "some");
    // Our packer makes no use of the last two instructions.
    const std::string row = "15" + Hex("abcd") + "2000000000000000df0000" + "01" + Hex("wxyz") + "0100" + Hex("e") + "0000" + "110000";
    EXPECT_EQ(LzoUnpack(FromHex(row), 3000), "abcd" + std::string(2041, 'd') + "wxyz" + "abc" + "e" + "ee");
    EXPECT_EQ(Gunzip(Gzip("one") + Gzip("two"), 6), "onetwo");
    EXPECT_EQ(Gunzip(OutputOf("printf hello | gzip"), 5), "hello");
    EXPECT_THROW(Gunzip("<html>, whatever its host calls it", 100), Error);
}
