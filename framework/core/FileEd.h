#pragma once
#include <atomic>
#include <cstdint>
#include <optional>
#include <string>

// Ciphers, digests and whole-file reads as the scripts know them. Any thread may call these.
namespace Dravo::Common {

// AES in CBC mode. Keys have 16, 24 or 32 bytes, vectors 16; anything else, and data that can't be decrypted, is an Error.
class Aes {
public:
    static std::string Encryptor(const std::string& bs, const std::string& key, const std::string& iv);
    static std::string Decryptor(const std::string& bs, const std::string& key, const std::string& iv);
};

// Texts in base 64, locked with the build's own pass phrase.
std::string LockText(const std::string& plain, const std::string& iv);
std::string UnlockText(const std::string& locked, const std::string& iv);

class AlgorithmUtils {
public:
    static std::string HashMD5(const std::string& bs);  // 32 lower-case digits
    static std::string HashUtf8MD5(const std::string& text);
    static std::string HashTextMD5(const std::string& text, const std::string& encoder);  // "utf-8", "utf-16" or "utf-16BE"
    static std::optional<std::string> XorEncrypt(const std::optional<std::string>& bytes, uint8_t xorByte = ScrambleByte());
    static uint8_t ScrambleByte();  // shared with whoever publishes the content
};

class FileEd {
public:
    static std::atomic<uint32_t> MIN_BUFF_SIZE;

    // A buffer whose first `size` bytes are the file; none without a file. The largest reads get one rounded up to whole MiB.
    static std::optional<std::string> ReadAllBytes(const std::string& path, int& size);
    static std::optional<std::string> ReadAllText(const std::string& path);  // a byte-order mark stays in front
    static std::string GetBytes(int size);
    static void Print(const std::string& s);

    // Each byte joined with all before it, beginning with the key's first; and back. `iv` isn't used.
    static std::string Encryptor(std::string bs, const std::string& key, const std::string& iv);
    static std::string Decryptor(std::string bs, const std::string& key, const std::string& iv);
};

}
