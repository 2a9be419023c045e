#pragma once
// What goes over the wire between the game and its server. A message is one or more frames:
//
//     frame    u16 length, bit 15: packed with LZO1X · payload of up to 16383 bytes, exactly so many when another frame follows
//     message  u8 source · u8 destination · u16 module · u32 action · u32 session, only from the server and below action 400 · body
//
// All numbers are little-endian. A message whose last frame is full ends with a frame of the four bytes DD BA DD BA.
#include "framework/net/tcp/ThreadQueue.h"

#include <cstdint>
#include <string_view>

namespace Dravo::Base {

class NetData {
public:
    static constexpr uint32_t MAX_ACTION_MODULE_MSG = 400;
    static constexpr int MESSAGE_HEAD_LEN = 8;
    static constexpr int MESSAGE_LENFIELD_LEN = 2;
    static constexpr int MAX_NET_PACKAGE_SIZE = 0x4000;
    static constexpr int FLAG_COMBIN = 1;  // the piece belongs to a message of several frames
    static constexpr uint32_t COMBIN_SEND_PADDING = 0xBADDBADD;
    static constexpr int COMBIN_SEND_PADDING_LEN = 4;
    static constexpr int ACTIONMSG_UID_LEN = 4;

    uint8_t m_srcEndPoint = 0, m_dstEndPoint = 0;
    uint16_t m_keyModule = 0;
    uint32_t m_keyAction = 0, m_sid = 0;
    Buffer Data;  // outgoing: header and body; incoming: the body

    NetData() = default;
    NetData& operator=(NetData&&) = default;   // the queues hand it on, buffer and all
    NetData& operator=(const NetData& other);  // a script that is shown one gets its own
    std::string bytes() const { return Data ? std::string(Data->item.data.get(), size_t(Data->item.nLen)) : ""; }

    void BuildMessage(uint8_t srcEndPoint, uint8_t dstEndPoint, uint16_t keyModule, uint32_t keyAction, std::string_view messageBuffer);
    bool ParseData(const char* data, int len, int offset, MemPool& pool);  // false, with a warning: no whole header

    void SetClassID(uint32_t id) { m_nClassID = id; }  // the connection that it came over
    uint32_t GetClassID() const { return m_nClassID; }

private:
    uint32_t m_nClassID = 0;
};

class IPacker {
public:
    virtual ~IPacker() = default;
    virtual ThreadQueue<ByteData>& RecvQueue() = 0;
    virtual int Pack(const char* inData, int inOffset, int inLen, ByteData& outData, int outOffset) = 0;
    virtual int Unpack(const char* inData, int inLen, MemPool& pool) = 0;
};

// The frame codec of one connection. Pack is the sending thread's, all else the receiving thread's.
class TcpPacker : public IPacker {
public:
    static constexpr int CompressFlag = 0x8000;
    static constexpr int MaxMessage = 64 << 20;  // no server sends nearly as much

    ThreadQueue<ByteData>& RecvQueue() override { return m_recvQueue; }
    // One frame; returns its length, 0 when `outData` is too small.
    int Pack(const char* inData, int inOffset, int inLen, ByteData& outData, int outOffset) override;
    // Takes what has been received and returns how many messages wait in RecvQueue. Throws Error for what can't be decoded.
    int Unpack(const char* inData, int inLen, MemPool& pool) override;
    void Release(MemPool& pool);

private:
    void TakeFrame(const char* frame, MemPool& pool);
    bool UnpackLZO(const char* data, int size, MemPool& pool);
    static void Resize(Buffer& node, const char* data, int size, MemPool& pool);

    ThreadQueue<ByteData> m_recvQueue;
    Buffer m_recvBuff;     // the start of a frame that is still incomplete
    Buffer m_packageBuff;  // the message being put together
    Buffer m_decodeBuff;
};

}
