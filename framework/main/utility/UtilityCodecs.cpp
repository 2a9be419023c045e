#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/core/FileEd.h"
#include "framework/main/utility/Utility.h"

namespace Dravo::Script {
using Base::GameObjectPool;

std::string Utility::Encryptor(const std::string& plain, const std::string& iv) {
    REPLACEABLE_STATIC(Encryptor, plain, iv);
    return Common::LockText(plain, iv);
}

std::string Utility::Decryptor(const std::string& encrypted, const std::string& iv) {
    REPLACEABLE_STATIC(Decryptor, encrypted, iv);
    return Common::UnlockText(encrypted, iv);
}

// "QEMTOL", the length with the lowest byte first, the packed bytes. What unpacks them reads a length with the highest byte
// first: blobs come from servers, which write it so.
Utility::Bytes Utility::CompressBattle(const Bytes& src) {
    REPLACEABLE_STATIC(CompressBattle, src);
    Bytes blob = "QEMTOL";
    for (int shift = 0; shift < 32; shift += 8) blob += char(src.size() >> shift);
    try {
        return blob + LzoPack(src);
    } catch (const std::exception& e) {
        GameObjectPool::PrintError(e.what());
        throw;
    }
}

uint32_t Utility::ReadUint(const Bytes& data, int start) {
    REPLACEABLE_STATIC(ReadUint, data, start);
    if (start < 0 || size_t(start) + 4 > data.size()) throw Error(Format("ReadUint: no number at {} in {} bytes", start, data.size()));
    uint32_t n = 0;
    for (int i = 0; i < 4; ++i) n = n << 8 | uint8_t(data[size_t(start + i)]);
    return n;
}

static std::string Unpack(std::string_view packed, size_t largest) {
    try {
        return LzoUnpack(packed, largest);
    } catch (const std::exception& e) {
        GameObjectPool::PrintError(e.what());
        return {};
    }
}

Utility::Bytes Utility::DecompressBattle(const Bytes& src, int src_peek) {
    REPLACEABLE_STATIC(DecompressBattle, src, src_peek);
    if (src_peek < 4 || size_t(src_peek) > src.size()) {
        GameObjectPool::PrintError(Format("DecompressBattle: {} bytes have no packed part at {}", src.size(), src_peek));
        return {};
    }
    const uint32_t length = ReadUint(src, src_peek - 4);
    if (length > MAX_BUFF_SIZE) {
        GameObjectPool::PrintError(Format("DecompressBattle:ulength={} too long check", length));
        return src;
    }
    auto bytes = Unpack(std::string_view(src).substr(size_t(src_peek)), length);
    if (bytes.size() != length) GameObjectPool::PrintError(Format("DecompressBattle:ulength={},mate_k={}", length, bytes.size()));
    return bytes;
}

Utility::Bytes Utility::DecompressBattle2(const Bytes& src) {
    REPLACEABLE_STATIC(DecompressBattle2, src);
    return Unpack(src, 8 << 20);
}

}
