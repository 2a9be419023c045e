#include "framework/net/tcp/TcpPacker.h"

#include "engine/core/log.h"
#include "engine/data/codec.h"

#include <cstring>

namespace Dravo::Base {
using namespace engine;

template<class T> static T Read(const char* data) {
    T value = 0;
    for (size_t i = 0; i < sizeof(T); ++i) value = static_cast<T>(value | static_cast<T>(static_cast<uint8_t>(data[i])) << 8 * i);
    return value;
}

template<class T> static void Write(char* data, T value) {
    for (size_t i = 0; i < sizeof(T); ++i) data[i] = static_cast<char>(value >> 8 * i);
}

NetData& NetData::operator=(const NetData& other) {
    const std::string copy = other.bytes();
    m_srcEndPoint = other.m_srcEndPoint;
    m_dstEndPoint = other.m_dstEndPoint;
    m_keyModule = other.m_keyModule;
    m_keyAction = other.m_keyAction;
    m_sid = other.m_sid;
    m_nClassID = other.m_nClassID;
    Data = std::make_unique<QueueNode<ByteData>>();
    Data->item = ByteData::WithRoom(int(copy.size()));
    Data->item.nLen = int(copy.copy(Data->item.data.get(), copy.size()));
    return *this;
}

void NetData::BuildMessage(uint8_t srcEndPoint, uint8_t dstEndPoint, uint16_t keyModule, uint32_t keyAction,
                           std::string_view messageBuffer) {
    m_srcEndPoint = srcEndPoint;
    m_dstEndPoint = dstEndPoint;
    m_keyModule = keyModule;
    m_keyAction = keyAction;
    m_sid = 0;
    int length = static_cast<int>(messageBuffer.size()) + MESSAGE_HEAD_LEN;
    if (!Data) Data = std::make_unique<QueueNode<ByteData>>();
    auto& out = Data->item;
    if (out.size < length) out = ByteData::WithRoom(length);
    out.nLen = length;
    Write(&out.data[0], srcEndPoint);
    Write(&out.data[1], dstEndPoint);
    Write(&out.data[2], keyModule);
    Write(&out.data[4], keyAction);
    std::memcpy(&out.data[MESSAGE_HEAD_LEN], messageBuffer.data(), messageBuffer.size());
}

bool NetData::ParseData(const char* data, int len, int offset, MemPool& pool) {
    if (len - offset < MESSAGE_HEAD_LEN) {
        LogWarning(Format("a message of {} bytes has no whole header", len - offset));
        return false;
    }
    m_srcEndPoint = Read<uint8_t>(data + offset);
    m_dstEndPoint = Read<uint8_t>(data + offset + 1);
    m_keyModule = Read<uint16_t>(data + offset + 2);
    m_keyAction = Read<uint32_t>(data + offset + 4);
    int body = offset + MESSAGE_HEAD_LEN;
    if (m_keyAction < MAX_ACTION_MODULE_MSG) {
        m_sid = 0;
        if (len - body >= ACTIONMSG_UID_LEN) {
            m_sid = Read<uint32_t>(data + body);
            body += ACTIONMSG_UID_LEN;
        } else {
            LogWarning(
                Format("协议进行Action类型解析失败: {}。将当作普通协议处理。Module={}, ID={}", "no session id", m_keyModule, m_keyAction));
            body = len;
        }
    }
    if (Data) pool.Recycle(std::move(Data));
    Data = pool.Aloc(len - body);
    Data->item.nLen = len - body;
    std::memcpy(Data->item.data.get(), data + body, static_cast<size_t>(len - body));
    return true;
}

int TcpPacker::Pack(const char* inData, int inOffset, int inLen, ByteData& outData, int outOffset) {
    if (outData.size - outOffset < inLen + 8) return 0;
    Write(&outData.data[outOffset], static_cast<uint16_t>(inLen));
    std::memcpy(&outData.data[outOffset + NetData::MESSAGE_LENFIELD_LEN], inData + inOffset, static_cast<size_t>(inLen));
    return inLen + NetData::MESSAGE_LENFIELD_LEN;
}

void TcpPacker::Resize(Buffer& node, const char* data, int size, MemPool& pool) {
    int length = node ? node->item.nLen : 0;
    if (length + size > MaxMessage) throw Error(Format("a message of more than {} bytes", MaxMessage));
    if (!node || node->item.size < length + size) {
        auto larger = pool.Aloc(std::min(2 * (length + size), MaxMessage));
        if (node) {
            std::memcpy(larger->item.data.get(), node->item.data.get(), static_cast<size_t>(length));
            pool.Recycle(std::move(node));
        }
        node = std::move(larger);
    }
    std::memcpy(node->item.data.get() + length, data, static_cast<size_t>(size));
    node->item.nLen = length + size;
}

bool TcpPacker::UnpackLZO(const char* data, int size, MemPool& pool) {
    if (!m_decodeBuff) m_decodeBuff = pool.Aloc(NetData::MAX_NET_PACKAGE_SIZE + 1024);
    auto& out = m_decodeBuff->item;
    out.nLen = static_cast<int>(LzoUnpack({data, static_cast<size_t>(size)}, out.data.get(), static_cast<size_t>(out.size)));
    if (out.nLen >= size) return true;
    LogError(Format("error: packet decode size> org size:{}>{}", out.nLen, size));
    return false;
}

// With its length field; only that field while it is incomplete itself.
static int FrameSize(const char* frame, int arrived) {
    if (arrived < NetData::MESSAGE_LENFIELD_LEN) return NetData::MESSAGE_LENFIELD_LEN;
    return NetData::MESSAGE_LENFIELD_LEN + (Read<uint16_t>(frame) & ~TcpPacker::CompressFlag);
}

void TcpPacker::TakeFrame(const char* frame, MemPool& pool) {
    constexpr int full = NetData::MAX_NET_PACKAGE_SIZE - 1;
    const int field = Read<uint16_t>(frame), size = field & ~CompressFlag;
    const char* payload = frame + NetData::MESSAGE_LENFIELD_LEN;
    int added = size;
    if (field & CompressFlag) {
        if (!UnpackLZO(payload, size, pool)) LogError("error: Unpack failure ");
        added = m_decodeBuff->item.nLen;
        // A message too large for the pool needs a new buffer anyway: taking this one spares the copy.
        if (!m_packageBuff && !MemPool::GetBoundSize(added)) m_packageBuff = std::move(m_decodeBuff);
        else Resize(m_packageBuff, m_decodeBuff->item.data.get(), added, pool);
    } else {
        Resize(m_packageBuff, payload, size, pool);
    }
    if (added == full) return;

    bool padding = added == NetData::COMBIN_SEND_PADDING_LEN && size >= added && Read<uint32_t>(payload) == NetData::COMBIN_SEND_PADDING;
    if (padding && m_packageBuff->item.nLen >= full) m_packageBuff->item.nLen -= added;
    m_recvQueue.Push(std::move(m_packageBuff));
}

// Whole frames are taken where they lie; only one that is cut between two reads is put together first.
int TcpPacker::Unpack(const char* inData, int inLen, MemPool& pool) {
    for (int used = 0; inLen > 0; inData += used, inLen -= used) {
        const int kept = m_recvBuff ? m_recvBuff->item.nLen : 0;
        const int size = kept ? FrameSize(m_recvBuff->item.data.get(), kept) : FrameSize(inData, inLen);
        used = std::min(size - kept, inLen);
        if (used == size) {
            TakeFrame(inData, pool);
            continue;
        }
        Resize(m_recvBuff, inData, used, pool);
        auto& cut = m_recvBuff->item;
        if (cut.nLen < FrameSize(cut.data.get(), cut.nLen)) continue;
        cut.nLen = 0;
        TakeFrame(cut.data.get(), pool);
    }
    return m_recvQueue.Size();
}

void TcpPacker::Release(MemPool& pool) {
    for (auto* buffer : {&m_recvBuff, &m_packageBuff, &m_decodeBuff})
        if (*buffer) pool.Recycle(std::move(*buffer));
    m_recvQueue.Release();
}

}
