#pragma once
// Messages over datagrams, in order and none lost. Each datagram holds one or more segments:
//
//     u32 conversation · u8 command · u8 pieces that follow · u16 room left · u32 time · u32 number · u32 all before this have
//     arrived · u32 length · data
//
// All numbers are little-endian. Times are milliseconds of the caller's clock and may wrap.
#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class ReliableLink {
public:
    ReliableLink(uint32_t conversation, std::function<void(std::string_view datagram)> output)
        : conversation(conversation), output(std::move(output)) {}

    // In a hurry: short waits before something is sent again, and at once when `resend` later ones have arrived.
    void NoDelay(int every, int resend);
    bool Send(std::string_view message);    // false: too long
    bool Input(std::string_view datagram);  // false: not one of this conversation, or damaged
    int PeekSize() const;                   // of the next whole message, -1 while there is none
    std::optional<std::string> Receive();
    void Update(uint32_t now);           // sends what is due
    uint32_t Check(uint32_t now) const;  // when Update is to be called next, if nothing happens before
    bool dead() const { return lost; }   // something has been sent again and again without an answer

private:
    struct Segment {
        uint8_t command = 0, following = 0;
        uint16_t room = 0;
        uint32_t time = 0, number = 0, before = 0;
        std::string data;
        uint32_t resendAt = 0, timeout = 0;
        int sent = 0, skipped = 0;  // how often; how many later ones have arrived meanwhile
    };
    void Put(const Segment& segment);
    void Flush();
    void Arrived(uint32_t number);
    void TakeInOrder();
    void Measure(int32_t roundTrip);
    uint16_t Room() const;

    const uint32_t conversation;
    const std::function<void(std::string_view)> output;
    std::string packet;           // the datagram in the making
    std::deque<Segment> waiting;  // to be sent for the first time
    std::list<Segment> flying;    // sent, not yet confirmed
    std::list<Segment> early;     // arrived before others
    std::deque<Segment> ready;
    std::deque<std::pair<uint32_t, uint32_t>> confirm;  // number and time
    uint32_t now = 0, flushAt = 0, nextNumber = 0, nextExpected = 0, peerRoom = 128;
    uint32_t askAt = 0, askAfter = 0;  // while the peer has no room
    bool started = false, tellRoom = false, hurry = false, lost = false;
    int interval = 100, fastResend = 0;
    int32_t smooth = 0, varies = 0, timeout = 200;
};

}
