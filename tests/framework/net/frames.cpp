// The frame codec and its queues by themselves.
#include "engine/data/codec.h"
#include "framework/net/tcp/TcpPacker.h"

#include <gmock/gmock.h>
#include <thread>

using namespace engine;
using namespace Dravo::Base;

static std::string Framed(const std::string& payload, int flag = 0) {
    size_t field = payload.size() | size_t(flag);
    return std::string{char(field), char(field >> 8)} + payload;
}

TEST(TcpPacker, ReadsMayEndAnywhere) {
    const std::string full(16383, 'f'), padding = "\xDD\xBA\xDD\xBA", large(32767, 'l');
    const std::string stream = Framed("short") + Framed(full) + Framed(padding) + Framed(padding) +
                               Framed(LzoPack(full), TcpPacker::CompressFlag) + Framed("end") + Framed(full) + Framed("") + Framed(large) +
                               Framed("");
    const std::vector<std::string> expected = {"short", full, padding, full + "end", full, large, ""};
    for (size_t piece : {1, 2, 3, 6, 7, 8, 1000, 16384, 16385, 16386, 17408, 1 << 20}) {
        TcpPacker packer;
        MemPool pool;
        for (size_t at = 0; at < stream.size(); at += piece) {
            auto read = stream.substr(at, piece);
            packer.Unpack(read.data(), int(read.size()), pool);
        }
        std::vector<std::string> messages;
        while (auto message = packer.RecvQueue().Pop()) messages.emplace_back(message->item.data.get(), size_t(message->item.nLen));
        EXPECT_TRUE(messages == expected) << piece;
    }
}

TEST(TcpPacker, RefusesWhatDoesNotUnpack) {
    const auto packed = LzoPack(std::string(1000, 'x'));
    for (auto& payload : {LzoPack(std::string(17409, 'x')), packed.substr(0, packed.size() - 1), packed + "!", std::string()}) {
        TcpPacker packer;
        MemPool pool;
        auto frame = Framed(payload, TcpPacker::CompressFlag);
        EXPECT_THROW(packer.Unpack(frame.data(), int(frame.size()), pool), Error);
    }
}

TEST(NetData, ShortMessagesAreNotReadPastTheirEnd) {
    MemPool pool;
    NetData message;
    auto parse = [&](const char* hex) {
        auto text = FromHex(hex);
        std::vector<char> exact(text.begin(), text.end());
        return message.ParseData(exact.data(), int(exact.size()), 0, pool);
    };
    EXPECT_FALSE(
        parse("01020300"
              "8f0100"));
    ASSERT_TRUE(
        parse("01020300"
              "8f010000"
              "070000"));
    EXPECT_EQ(message.m_keyAction, 399u);
    EXPECT_EQ(message.m_sid, 0u);
    EXPECT_EQ(message.Data->item.nLen, 0);
}

TEST(MemPool, ReusesBuffersByClass) {
    MemPool pool;
    for (auto [asked, given] : {std::pair{-1, 8}, {8, 16}, {128, 256}, {1000, 1024}, {1024, 1024}, {2000, 2000}})
        EXPECT_EQ(pool.Aloc(asked)->item.size, given);

    std::vector<Buffer> buffers;
    for (int i = 0; i < 30; ++i) buffers.push_back(pool.Aloc(10));
    std::vector<const char*> first;
    for (auto& buffer : buffers) {
        first.push_back(buffer->item.data.get());
        pool.Recycle(std::move(buffer));
    }
    for (size_t i = 0; i < 30; ++i) EXPECT_EQ(static_cast<const void*>(pool.Aloc(15)->item.data.get()), first[i]);
}

TEST(ThreadQueue, HandsMessagesOverWithTheirBuffers) {
    ThreadQueue<NetData> queue;
    auto node = std::make_unique<QueueNode<NetData>>();
    node->item.BuildMessage(1, 2, 3, 4, "body");
    const void* buffer = node->item.Data.get();
    queue.Push(std::move(node));
    EXPECT_EQ(queue.Pop()->item.Data.get(), buffer);
}

TEST(ThreadQueue, HandsEverythingOverInOrder) {
    constexpr int count = 100'000;
    ThreadQueueEx<int> queue(-1);
    std::thread producer([&] {
        for (int i = 0; i < count; ++i) queue.Push(i);
    });
    int wrong = 0;
    for (int next = 0; next < count;) {
        int value = queue.Pop();
        if (value < 0) std::this_thread::yield();
        else wrong += value != next++;
    }
    producer.join();
    EXPECT_EQ(wrong, 0);
    EXPECT_TRUE(queue.IsEmpty() && queue.Size() == 0);
}
