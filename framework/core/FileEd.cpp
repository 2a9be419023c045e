#include "framework/core/FileEd.h"
#include "engine/core/begins-anew.h"
#include "engine/core/describe.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "engine/math/usable.h"
#include "generated/release.h"
#include <filesystem>
#include <fstream>

using namespace engine;

DESCRIBE(Dravo::Common::Aes) { METHODS(Encryptor, Decryptor) }
DESCRIBE(Dravo::Common::AlgorithmUtils) { METHODS(HashMD5, HashUtf8MD5, HashTextMD5, XorEncrypt) }
DESCRIBE(Dravo::Common::FileEd) {
    METHODS(ReadAllBytes, ReadAllText, GetBytes, Print, Encryptor, Decryptor)
    MakeProperty<Self>(
        c, "MIN_BUFF_SIZE", 0, +[] { return Self::MIN_BUFF_SIZE.load(); }, +[](uint32_t size) { Self::MIN_BUFF_SIZE = size; }, 0);
}

namespace Dravo::Common {

static void CheckVector(const std::string& iv) {
    if (iv.size() != 16) throw Error(Format("an AES vector of {} bytes instead of 16", iv.size()));
}

std::string Aes::Encryptor(const std::string& bs, const std::string& key, const std::string& iv) {
    REPLACEABLE_STATIC(Encryptor, bs, key, iv);
    CheckVector(iv);
    return AesEncrypt(bs, key, iv);
}

std::string Aes::Decryptor(const std::string& bs, const std::string& key, const std::string& iv) {
    REPLACEABLE_STATIC(Decryptor, bs, key, iv);
    CheckVector(iv);
    return AesDecrypt(bs, key, iv);
}

static const std::string& PassKey() {  // never to be logged
    static const std::string key = Hex(Md5(UTILITY_PASS_PHRASE));
    return key;
}
std::string LockText(const std::string& plain, const std::string& iv) { return Base64(Aes::Encryptor(plain, PassKey(), iv)); }
std::string UnlockText(const std::string& locked, const std::string& iv) {
    return ValidUtf8(Aes::Decryptor(FromBase64(locked), PassKey(), iv));
}

std::string AlgorithmUtils::HashMD5(const std::string& bs) {
    REPLACEABLE_STATIC(HashMD5, bs);
    return Hex(Md5(bs));
}

std::string AlgorithmUtils::HashUtf8MD5(const std::string& text) {
    REPLACEABLE_STATIC(HashUtf8MD5, text);
    return HashMD5(text);
}

std::string AlgorithmUtils::HashTextMD5(const std::string& text, const std::string& encoder) {
    REPLACEABLE_STATIC(HashTextMD5, text, encoder);
    if (encoder == "utf-8") return HashMD5(text);
    bool bigEndian = encoder == "utf-16BE";
    if (!bigEndian && encoder != "utf-16") throw Error("unknown text encoding " + encoder);
    std::string bytes;
    for (char16_t unit : ToUtf16(text)) {
        char low = char(unit & 255), high = char(unit >> 8);
        bytes += {bigEndian ? high : low, bigEndian ? low : high};
    }
    return HashMD5(bytes);
}

uint8_t AlgorithmUtils::ScrambleByte() { return SCRAMBLE_BYTE; }

std::optional<std::string> AlgorithmUtils::XorEncrypt(const std::optional<std::string>& bytes, uint8_t xorByte) {
    REPLACEABLE_STATIC(XorEncrypt, bytes, xorByte);
    if (!bytes) return {};
    std::string out = *bytes;
    for (char& c : out) c = char(c ^ xorByte);
    return out;
}

// ---- files ---------------------------------------------------------------------------------------------------------------------

std::atomic<uint32_t> FileEd::MIN_BUFF_SIZE = 1 << 20;
static const BeginsAnew leastBuffer(FileEd::MIN_BUFF_SIZE);
static std::atomic<int64_t> fileBuff = -1;  // the size of the largest buffer so far

std::string FileEd::GetBytes(int size) {
    REPLACEABLE_STATIC(GetBytes, size);
    if (Bounded(size, 512 << 20) < 0) throw Error(Format("a buffer of {} bytes", size));
    if (size <= fileBuff) return std::string(size_t(size), '\0');
    const int64_t unit = std::max(MIN_BUFF_SIZE.load(), 1u), length = (size + unit - 1) / unit * unit;
    fileBuff = length;
    LogInfo(Format("fileBuff size:{}", length));
    return std::string(size_t(length), '\0');
}

std::optional<std::string> FileEd::ReadAllBytes(const std::string& path, int& size) {
    REPLACEABLE_STATIC(ReadAllBytes, path, size);
    size = 0;
    if (std::error_code error; !std::filesystem::is_regular_file(path, error)) return {};
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    auto length = in.tellg();
    if (!in || length > INT32_MAX) throw Error(Format("{} can't be read", path));
    std::string bytes = GetBytes(int(length));
    if (!in.seekg(0).read(bytes.data(), length)) throw Error(Format("{} can't be read", path));
    size = int(length);
    return bytes;
}

std::optional<std::string> FileEd::ReadAllText(const std::string& path) {
    REPLACEABLE_STATIC(ReadAllText, path);
    int size;
    auto bytes = ReadAllBytes(path, size);
    if (!bytes) return {};
    return ValidUtf8(std::string_view(*bytes).substr(0, size_t(size)));
}

void FileEd::Print(const std::string& s) {
    REPLACEABLE_STATIC(Print, s);
    LogInfo(s);
}

std::string FileEd::Encryptor(std::string bs, const std::string& key, const std::string& iv) {
    REPLACEABLE_STATIC(Encryptor, bs, key, iv);
    if (key.empty()) throw Error("an empty key");
    char last = key[0];
    for (char& c : bs) last = c = char(c ^ last);
    return bs;
}

std::string FileEd::Decryptor(std::string bs, const std::string& key, const std::string& iv) {
    REPLACEABLE_STATIC(Decryptor, bs, key, iv);
    if (key.empty()) throw Error("an empty key");
    char last = key[0];
    for (char& c : bs) c = char(std::exchange(last, c) ^ c);
    return bs;
}

}
