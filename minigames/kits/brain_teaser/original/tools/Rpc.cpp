#include "minigames/kits/brain_teaser/original/tools/Rpc.h"
#include "engine/data/codec.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

template<class T> static void PutHighFirst(std::string& to, T v) {
    v = Converter::GetBigEndian(v);
    to.append(reinterpret_cast<const char*>(&v), sizeof v);
}
template<class T> static T HighFirst(const char* from) {
    T v;
    std::memcpy(&v, from, sizeof v);
    return Converter::GetBigEndian(v);
}

void RPCData::SetData(uint16_t command, std::string_view body) {
    static uint16_t requests = 1;
    const bool packs = body.size() > LZ4MinSize;
    const std::string packed = packs ? Lz4Pack(body) : "";
    const size_t size = packs ? packed.size() + 4 : body.size();
    if (size > UINT16_MAX) throw Error(Format("a record of {} bytes is too large", size));

    type_ = packs ? ProtocalType::JSON | ProtocalType::LZ4 : ProtocalType::JSON;
    command_ = command;
    bodySize_ = uint16_t(size);
    PutHighFirst(data_, ++requests);
    data_ += char(type_);
    PutHighFirst(data_, bodySize_);
    PutHighFirst(data_, command_);
    if (packs) PutHighFirst(data_, uint32_t(body.size()));
    data_ += packs ? std::string_view(packed) : body;
}

size_t RPCData::AppendHeaderData(std::string_view bytes) {
    const size_t count = headerDone_ ? 0 : std::min(HeadSize - data_.size(), bytes.size());
    data_ += bytes.substr(0, count);
    if (headerDone_ || data_.size() < HeadSize) return count;
    type_ = uint8_t(data_[2]);
    bodySize_ = HighFirst<uint16_t>(&data_[3]);
    command_ = HighFirst<uint16_t>(&data_[5]);
    headerDone_ = true;
    data_.clear();
    return count;
}

size_t RPCData::AppendBodyData(std::string_view bytes) {
    if (!headerDone_ || bodyDone_) return 0;
    const size_t count = std::min(bodySize_ - data_.size(), bytes.size());
    data_ += bytes.substr(0, count);
    if (data_.size() < bodySize_) return count;
    if (type_ == (ProtocalType::JSON | ProtocalType::LZ4) || type_ == (ProtocalType::PROTOBUF | ProtocalType::LZ4)) {
        const size_t packed = bodySize_ < 4 ? 0 : bodySize_ - 4, length = packed ? HighFirst<uint32_t>(data_.data()) : 0;
        if (!packed || length > packed * 255) throw Error("a compressed record with a wrong length");
        auto plain = Lz4Unpack(std::string_view(data_).substr(4), length);
        if (plain.size() != length) throw Error("a compressed record that is shorter than it says");
        data_ = std::move(plain);
    }
    bodyDone_ = true;
    return count;
}

void ByteBuffer::WriteString(const std::string& v) {
    if (v.size() > UINT16_MAX) throw Error(Format("a text of {} bytes is too long", v.size()));
    WriteShort(uint16_t(v.size()));
    bytes_ += v;
}
void ByteBuffer::WriteBytes(const std::string& v) {
    if (v.size() > INT32_MAX) throw Error("too many bytes");
    WriteInt(int32_t(v.size()));
    bytes_ += v;
}
std::string ByteBuffer::ReadBytes() {
    const int32_t count = ReadInt();
    if (count < 0) throw Error("a negative count of bytes");
    return Take(size_t(count));
}
std::string ByteBuffer::Take(size_t count) {
    if (count > bytes_.size() - at_) throw Error("the buffer ends here");
    return bytes_.substr(std::exchange(at_, at_ + count), count);
}

float Converter::ReadSingle(std::string_view bytes, size_t offset, bool littleEndian) {
    if (offset > bytes.size() || bytes.size() - offset < sizeof(float)) throw Error("the buffer ends here");
    uint32_t v;
    std::memcpy(&v, bytes.data() + offset, sizeof v);
    return std::bit_cast<float>(littleEndian ? v : swapByteOrder(v));
}

}
