#pragma once
#include "minigames/kits/brain_teaser/original/Manager.h"

// Binary records for a game server, and numbers in either order of their bytes. What doesn't fit or is cut short throws Error.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

namespace ProtocalType {  // bits
constexpr uint8_t JSON = 1, PROTOBUF = 2, LZ4 = 4;
}
namespace Protocal {  // what happens to a connection
constexpr int CONNECT = 101, EXCEPTION = 102, DISCONNECT = 103;
}

// A record: 7 bytes (request, type, size, command, highest byte first), then the body. A large one is compressed, behind its full length.
//
//     while (!record.IsBodyFinished())
//         at += record.IsHeaderFinished() ? record.AppendBodyData(bytes.substr(at)) : record.AppendHeaderData(bytes.substr(at));
class RPCData {
public:
    static constexpr size_t HeadSize = 7, LZ4MinSize = 1024;

    void SetData(uint16_t command, std::string_view body);  // behind those that were set before
    // In pieces of any size. They return how many bytes they took.
    size_t AppendHeaderData(std::string_view bytes);
    size_t AppendBodyData(std::string_view bytes);

    bool IsHeaderFinished() const { return headerDone_; }
    bool IsBodyFinished() const { return bodyDone_; }
    int BodySize() const { return bodySize_; }
    int Cmd() const { return command_; }
    int MsgType() const { return type_; }
    const std::string& FullData() const { return data_; }  // the records that were set, or the body that was read
    void Reset() { *this = RPCData(); }

private:
    std::string data_;
    uint16_t bodySize_ = 0, command_ = 0;
    uint8_t type_ = ProtocalType::JSON;
    bool headerDone_ = false, bodyDone_ = false;
};

// Writes values one after the other, or reads them. Whole numbers begin with their lowest byte, the others with their highest.
class ByteBuffer {
public:
    ByteBuffer() = default;
    explicit ByteBuffer(std::string bytes) : bytes_(std::move(bytes)) {}

    void WriteByte(uint8_t v) { Put(v); }
    void WriteShort(uint16_t v) { Put(v); }
    void WriteInt(int32_t v) { Put(v); }
    void WriteLong(int64_t v) { Put(v); }
    void WriteFloat(float v) { Put(__builtin_bswap32(std::bit_cast<uint32_t>(v))); }
    void WriteDouble(double v) { Put(__builtin_bswap64(std::bit_cast<uint64_t>(v))); }
    void WriteString(const std::string& v);  // up to 65,535 bytes
    void WriteBytes(const std::string& v);

    uint8_t ReadByte() { return Take<uint8_t>(); }
    uint16_t ReadShort() { return Take<uint16_t>(); }
    int32_t ReadInt() { return Take<int32_t>(); }
    int64_t ReadLong() { return Take<int64_t>(); }
    float ReadFloat() { return std::bit_cast<float>(__builtin_bswap32(Take<uint32_t>())); }
    double ReadDouble() { return std::bit_cast<double>(__builtin_bswap64(Take<uint64_t>())); }
    std::string ReadString() { return Take(ReadShort()); }
    std::string ReadBytes();

    const std::string& ToBytes() const { return bytes_; }

private:
    template<class T> void Put(T v) { bytes_.append(reinterpret_cast<const char*>(&v), sizeof v); }
    template<class T> T Take() {
        T v;
        std::memcpy(&v, Take(sizeof v).data(), sizeof v);
        return v;
    }
    std::string Take(size_t count);

    std::string bytes_;
    size_t at_ = 0;
};

// All machines that the app runs on keep the lowest byte first.
struct Converter {
    template<class T> static T swapByteOrder(T v) {
        auto bytes = std::bit_cast<std::array<char, sizeof(T)>>(v);
        std::ranges::reverse(bytes);
        return std::bit_cast<T>(bytes);
    }
    template<class T> static T GetBigEndian(T v) { return swapByteOrder(v); }
    template<class T> static T GetLittleEndian(T v) { return v; }
    static float ReadSingle(std::string_view bytes, size_t offset, bool littleEndian);
    static float ReadSingleBigEndian(std::string_view bytes, size_t offset) { return ReadSingle(bytes, offset, false); }
    static float ReadSingleLittleEndian(std::string_view bytes, size_t offset) { return ReadSingle(bytes, offset, true); }
};

}
