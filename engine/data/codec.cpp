#include "engine/data/codec.h"
#include "engine/core/log.h"
#include <algorithm>
#include <lz4.h>
#include <memory>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <zlib.h>

namespace engine {

namespace {

const unsigned char* Bytes(std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); }
unsigned char* Bytes(std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); }

int Size(std::string_view s) {
    if (s.size() > 0x7fff0000) throw Error("more than two gigabytes at once");
    return int(s.size());
}

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    std::string digest(size_t(EVP_MD_get_size(kind)), '\0');
    EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), nullptr, kind, nullptr);
    return digest;
}

std::string Cipher(const EVP_CIPHER* kind, std::string_view bytes, std::string_view key, std::string_view vector, bool encrypt) {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // Piece by piece, so that each is made, filled and read while the processor has it at hand.
    constexpr size_t Piece = 64 << 10;
    std::string out;
    out.reserve(bytes.size() + 16);
    size_t done = 0;
    int length = 0;
    bool good = EVP_CipherInit_ex(context.get(), kind, nullptr, Bytes(key), vector.empty() ? nullptr : Bytes(vector), encrypt);
    for (; good && !bytes.empty(); bytes.remove_prefix(std::min(Piece, bytes.size()))) {
        std::string_view piece = bytes.substr(0, Piece);
        out.resize(done + piece.size() + 16);
        good = EVP_CipherUpdate(context.get(), Bytes(out) + done, &length, Bytes(piece), int(piece.size()));
        done += size_t(length);
    }
    out.resize(done + 16);
    if (!good || !EVP_CipherFinal_ex(context.get(), Bytes(out) + done, &length))
        throw Error(encrypt ? "the cipher failed" : "not decipherable: a wrong key, or damaged data");
    out.resize(done + size_t(length));
    return out;
}

std::string Aes(std::string_view bytes, std::string_view key, std::string_view vector, bool encrypt) {
    if (!vector.empty() && vector.size() != 16) throw Error(Format("an AES vector of {} bytes instead of 16", vector.size()));
    bool chained = !vector.empty();
    switch (key.size()) {
    case 16: return Cipher(chained ? EVP_aes_128_cbc() : EVP_aes_128_ecb(), bytes, key, vector, encrypt);
    case 24: return Cipher(chained ? EVP_aes_192_cbc() : EVP_aes_192_ecb(), bytes, key, vector, encrypt);
    case 32: return Cipher(chained ? EVP_aes_256_cbc() : EVP_aes_256_ecb(), bytes, key, vector, encrypt);
    default: throw Error(Format("an AES key of {} bytes instead of 16, 24 or 32", key.size()));
    }
}

// The library has retired single DES, which is the triple one with three times the same key.
std::string Des(std::string_view bytes, std::string_view key, bool encrypt) {
    if (key.size() != 8) throw Error(Format("a DES key of {} bytes instead of 8", key.size()));
    std::string thrice;
    for (int i = 0; i < 3; ++i) thrice += key;
    return Cipher(EVP_des_ede3_ecb(), bytes, thrice, {}, encrypt);
}

int Digit(char c) {
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

}

std::string Hex(std::string_view bytes, bool upperCase) {
    const char* digits = upperCase ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (unsigned char c : bytes) (text += digits[c >> 4]) += digits[c & 15];
    return text;
}

std::string FromHex(std::string_view text) {
    std::string bytes;
    for (size_t i = 0; i < text.size(); i += 2) {
        int high = Digit(text[i]), low = i + 1 < text.size() ? Digit(text[i + 1]) : -1;
        if (high < 0 || low < 0) throw Error("not hexadecimal");
        bytes += char(high << 4 | low);
    }
    return bytes;
}

std::string Base64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(Bytes(text), Bytes(bytes), Size(bytes));  // its closing zero falls on the string's own
    return text;
}

std::string FromBase64(std::string_view text) {
    std::string dense;
    std::copy_if(text.begin(), text.end(), std::back_inserter(dense),
                 [](char c) { return c != ' ' && c != '\t' && c != '\r' && c != '\n'; });
    if (dense.empty()) return {};
    size_t padding = dense.size() - std::min(dense.find('='), dense.size());
    std::string bytes(dense.size() / 4 * 3, '\0');
    if (dense.size() % 4 || padding > 2 || dense.find_first_not_of('=', dense.size() - padding) != dense.npos ||
        EVP_DecodeBlock(Bytes(bytes), Bytes(dense), Size(dense)) < 0)
        throw Error("not Base64");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Md5(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Sha1(std::string_view bytes) { return Digest(EVP_sha1(), bytes); }

std::string HmacSha1(std::string_view bytes, std::string_view key) {
    std::string digest(20, '\0');
    HMAC(EVP_sha1(), key.data(), Size(key), Bytes(bytes), bytes.size(), Bytes(digest), nullptr);
    return digest;
}

uint32_t Crc32(std::string_view bytes, uint32_t before) { return uint32_t(crc32_z(before, Bytes(bytes), bytes.size())); }

std::string AesEncrypt(std::string_view bytes, std::string_view key, std::string_view vector) { return Aes(bytes, key, vector, true); }
std::string AesDecrypt(std::string_view bytes, std::string_view key, std::string_view vector) { return Aes(bytes, key, vector, false); }
std::string DesEncrypt(std::string_view bytes, std::string_view key) { return Des(bytes, key, true); }
std::string DesDecrypt(std::string_view bytes, std::string_view key) { return Des(bytes, key, false); }

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("gzip: out of memory");
    std::string out(deflateBound(&stream, uLong(Size(bytes))), '\0');
    stream.next_in = const_cast<Bytef*>(Bytes(bytes));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = Bytes(out);
    stream.avail_out = uInt(out.size());
    deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    deflateEnd(&stream);
    return out;
}

Gunzipper::Gunzipper() : stream(new z_stream{}) {
    if (inflateInit2(stream.get(), 15 + 16) != Z_OK) throw Error("gzip: out of memory");
}
Gunzipper::~Gunzipper() { inflateEnd(stream.get()); }

void Gunzipper::Add(std::string_view bytes, const std::function<void(std::string_view)>& sink) {
    stream->next_in = const_cast<Bytef*>(Bytes(bytes));
    stream->avail_in = uInt(Size(bytes));
    char piece[16384];
    do {
        if (ended_) {  // it may be several, one behind the other; other bytes behind the end don't matter
            if (stream->avail_in < 2 || stream->next_in[0] != 0x1f || stream->next_in[1] != 0x8b) return;
            inflateReset(stream.get());
        }
        stream->next_out = reinterpret_cast<Bytef*>(piece);
        stream->avail_out = sizeof piece;
        const int result = inflate(stream.get(), Z_NO_FLUSH);
        if (size_t size = sizeof piece - stream->avail_out) sink({piece, size});
        ended_ = result == Z_STREAM_END;
        if (!ended_ && result != Z_OK && result != Z_BUF_ERROR) throw Error("gzip: damaged data");
    } while (stream->avail_in || !stream->avail_out);
}

void Gunzip(std::string_view bytes, const std::function<void(std::string_view)>& sink) {
    Gunzipper all;
    all.Add(bytes, sink);
    if (!all.ended()) throw Error("gzip: cut data");
}

std::string Gunzip(std::string_view bytes, size_t largest) {
    std::string out;
    Gunzip(bytes, [&](std::string_view piece) {
        if (piece.size() > largest - out.size()) throw Error("gzip: larger than expected");
        out += piece;
    });
    return out;
}

std::string Lz4Pack(std::string_view bytes) {
    std::string out(size_t(LZ4_compressBound(Size(bytes))), '\0');
    out.resize(size_t(LZ4_compress_default(bytes.data(), out.data(), Size(bytes), Size(out))));
    return out;
}

std::string Lz4Unpack(std::string_view bytes, size_t largest) {
    std::string out(largest, '\0');
    int size = LZ4_decompress_safe(bytes.data(), out.data(), Size(bytes), Size(out));
    if (size < 0) throw Error("LZ4: damaged data, or larger than expected");
    out.resize(size_t(size));
    return out;
}

std::string Guid() {
    std::string bytes(16, '\0');
    RAND_bytes(Bytes(bytes), 16);
    bytes[6] = char((bytes[6] & 0x0f) | 0x40);
    bytes[8] = char((bytes[8] & 0x3f) | 0x80);
    std::string text = Hex(bytes);
    for (size_t at : {20, 16, 12, 8}) text.insert(at, 1, '-');
    return text;
}

}
