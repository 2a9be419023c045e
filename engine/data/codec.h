#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct z_stream_s;

// Digests, ciphers and compression, but for LZO over well-kept libraries. Bytes travel in strings. What can't be decoded (a wrong
// key, broken or cut data) throws Error. Nothing here keeps state between calls: any thread may call it.
namespace engine {

std::string Hex(std::string_view bytes, bool upperCase = false);
std::string FromHex(std::string_view text);
std::string Base64(std::string_view bytes);     // padded, no line breaks
std::string FromBase64(std::string_view text);  // blanks and line breaks are passed over

std::string Md5(std::string_view bytes);  // the digest's bytes: Hex(Md5(text))
std::string Sha1(std::string_view bytes);
std::string HmacSha1(std::string_view bytes, std::string_view key);
uint32_t Crc32(std::string_view bytes, uint32_t before = 0);  // `before`: that of the preceding pieces

// With PKCS#7 padding. AES takes a key of 16, 24 or 32 bytes and chains the blocks from a vector of 16; without one, or with DES
// (a key of 8 bytes), each block stands alone, as some old peers want it.
std::string AesEncrypt(std::string_view bytes, std::string_view key, std::string_view vector = {});
std::string AesDecrypt(std::string_view bytes, std::string_view key, std::string_view vector = {});
std::string DesEncrypt(std::string_view bytes, std::string_view key);
std::string DesDecrypt(std::string_view bytes, std::string_view key);

// Whoever unpacks data from outside names the largest size that makes sense.
std::string Gzip(std::string_view bytes);
void Gunzip(std::string_view bytes, const std::function<void(std::string_view piece)>& sink);
std::string Gunzip(std::string_view bytes, size_t largest);
class Gunzipper {  // for data that comes in pieces
public:
    Gunzipper();
    ~Gunzipper();
    void Add(std::string_view bytes, const std::function<void(std::string_view piece)>& sink);
    bool ended() const { return ended_; }  // what came is whole

private:
    std::unique_ptr<z_stream_s> stream;
    bool ended_ = false;
};
std::string LzoPack(std::string_view bytes);                       // LZO1X-1
std::string LzoUnpack(std::string_view bytes, size_t largest);     // what follows the end mark doesn't matter
size_t LzoUnpack(std::string_view bytes, char* out, size_t room);  // into a buffer; nothing may follow the end mark
std::string Lz4Pack(std::string_view bytes);                       // one block, without a frame
std::string Lz4Unpack(std::string_view bytes, size_t largest);

std::string Guid();  // 8-4-4-4-12 lower-case digits, random

}
