#include "engine/net/reliable.h"

#include <algorithm>
#include <utility>

namespace engine {

enum : uint8_t { Push = 81, Confirm = 82, AskRoom = 83, TellRoom = 84 };
constexpr size_t Largest = 1400, Head = 24;  // bytes of a datagram, and of a segment's head
constexpr uint32_t SendWindow = 32, ReceiveWindow = 128;
constexpr int SlowestTimeout = 60'000, GivesUpAfter = 20;

static int32_t Since(uint32_t later, uint32_t earlier) { return int32_t(later - earlier); }

template<class T> static void Write(std::string& to, T value) {
    for (size_t i = 0; i < sizeof(T); ++i) to += char(value >> 8 * i);
}
template<class T> static T Read(std::string_view& from) {
    T value = 0;
    for (size_t i = 0; i < sizeof(T); ++i) value = T(value | T(uint8_t(from[i])) << 8 * i);
    from.remove_prefix(sizeof(T));
    return value;
}

void ReliableLink::NoDelay(int every, int resend) {
    hurry = true;
    interval = every;
    fastResend = resend;
}

bool ReliableLink::Send(std::string_view message) {
    size_t piece = Largest - Head, count = std::max<size_t>((message.size() + piece - 1) / piece, 1);
    if (count >= ReceiveWindow) return false;
    for (size_t i = 0; i < count; ++i) {
        Segment segment;
        segment.command = Push;
        segment.following = uint8_t(count - 1 - i);
        segment.data = message.substr(i * piece, piece);
        waiting.push_back(std::move(segment));
    }
    return true;
}

// ---- receiving -------------------------------------------------------------------------------------------------------------

bool ReliableLink::Input(std::string_view datagram) {
    std::optional<uint32_t> latest;  // of the confirmed ones
    while (datagram.size() >= Head) {
        if (Read<uint32_t>(datagram) != conversation) return false;
        Segment segment;
        segment.command = Read<uint8_t>(datagram);
        segment.following = Read<uint8_t>(datagram);
        segment.room = Read<uint16_t>(datagram);
        segment.time = Read<uint32_t>(datagram);
        segment.number = Read<uint32_t>(datagram);
        segment.before = Read<uint32_t>(datagram);
        auto length = Read<uint32_t>(datagram);
        if (length > datagram.size() || segment.command < Push || segment.command > TellRoom) return false;
        segment.data = datagram.substr(0, length);
        datagram.remove_prefix(length);

        peerRoom = segment.room;
        flying.remove_if([&](const Segment& one) { return Since(segment.before, one.number) > 0; });
        if (segment.command == Confirm) {
            if (Since(now, segment.time) >= 0) Measure(Since(now, segment.time));
            Arrived(segment.number);
            if (!latest || Since(segment.number, *latest) > 0) latest = segment.number;
        } else if (segment.command == Push && Since(segment.number, nextExpected + ReceiveWindow) < 0) {
            confirm.emplace_back(segment.number, segment.time);
            if (Since(segment.number, nextExpected) < 0) continue;
            auto at = std::find_if(early.begin(), early.end(), [&](const Segment& one) { return Since(one.number, segment.number) >= 0; });
            if (at == early.end() || at->number != segment.number) early.insert(at, std::move(segment));
            TakeInOrder();
        } else if (segment.command == AskRoom) {
            tellRoom = true;
        }
    }
    if (latest)
        for (auto& one : flying)
            if (Since(*latest, one.number) > 0) ++one.skipped;
    return true;
}

void ReliableLink::Arrived(uint32_t number) {
    flying.remove_if([&](const Segment& one) { return one.number == number; });
}

void ReliableLink::TakeInOrder() {
    while (!early.empty() && early.front().number == nextExpected && ready.size() < ReceiveWindow) {
        ready.push_back(std::move(early.front()));
        early.pop_front();
        ++nextExpected;
    }
}

int ReliableLink::PeekSize() const {
    if (ready.empty() || ready.size() < size_t(ready.front().following) + 1) return -1;
    size_t size = 0;
    for (int i = 0; i <= ready.front().following; ++i) size += ready[size_t(i)].data.size();
    return int(size);
}

std::optional<std::string> ReliableLink::Receive() {
    if (PeekSize() < 0) return std::nullopt;
    bool full = ready.size() >= ReceiveWindow;
    std::string message;
    for (int left = ready.front().following; left >= 0; --left) {
        message += ready.front().data;
        ready.pop_front();
    }
    TakeInOrder();
    if (full && ready.size() < ReceiveWindow) tellRoom = true;
    return message;
}

void ReliableLink::Measure(int32_t roundTrip) {
    if (smooth == 0) {
        smooth = roundTrip;
        varies = roundTrip / 2;
    } else {
        varies = (3 * varies + std::abs(roundTrip - smooth)) / 4;
        smooth = std::max((7 * smooth + roundTrip) / 8, 1);
    }
    timeout = std::clamp(smooth + std::max(interval, 4 * varies), hurry ? 30 : 100, SlowestTimeout);
}

// ---- sending ---------------------------------------------------------------------------------------------------------------

uint16_t ReliableLink::Room() const { return uint16_t(ready.size() < ReceiveWindow ? ReceiveWindow - ready.size() : 0); }

void ReliableLink::Put(const Segment& segment) {
    if (packet.size() + Head + segment.data.size() > Largest) output(std::exchange(packet, {}));
    Write(packet, conversation);
    Write(packet, segment.command);
    Write(packet, segment.following);
    Write(packet, Room());
    Write(packet, segment.time);
    Write(packet, segment.number);
    Write(packet, nextExpected);
    Write(packet, uint32_t(segment.data.size()));
    packet += segment.data;
}

void ReliableLink::Flush() {
    Segment word;
    word.command = Confirm;
    for (auto& [number, time] : confirm) {
        word.number = number;
        word.time = time;
        Put(word);
    }
    confirm.clear();
    word.number = word.time = 0;

    if (peerRoom > 0) {
        askAfter = 0;
    } else if (askAfter == 0) {
        askAfter = 7000;
        askAt = now + askAfter;
    } else if (Since(now, askAt) >= 0) {
        askAfter = std::min(askAfter * 3 / 2, 120'000u);
        askAt = now + askAfter;
        word.command = AskRoom;
        Put(word);
    }
    if (std::exchange(tellRoom, false)) {
        word.command = TellRoom;
        Put(word);
    }

    uint32_t first = flying.empty() ? nextNumber : flying.front().number;
    while (!waiting.empty() && Since(nextNumber, first + std::min(SendWindow, peerRoom)) < 0) {
        waiting.front().number = nextNumber++;
        flying.push_back(std::move(waiting.front()));
        waiting.pop_front();
    }
    for (auto& segment : flying) {
        if (segment.sent == 0) {
            segment.timeout = uint32_t(timeout);
            segment.resendAt = now + segment.timeout + (hurry ? 0 : segment.timeout / 8);
        } else if (Since(now, segment.resendAt) >= 0) {
            segment.timeout += hurry ? segment.timeout / 2 : std::max(segment.timeout, uint32_t(timeout));
            segment.resendAt = now + segment.timeout;
        } else if (fastResend > 0 && segment.skipped >= fastResend) {
            segment.skipped = 0;
            segment.resendAt = now + segment.timeout;
        } else {
            continue;
        }
        segment.time = now;
        lost |= ++segment.sent >= GivesUpAfter;
        Put(segment);
    }
    if (!packet.empty()) output(std::exchange(packet, {}));
}

void ReliableLink::Update(uint32_t time) {
    now = time;
    if (!std::exchange(started, true) || std::abs(Since(now, flushAt)) >= 10'000) flushAt = now;
    if (Since(now, flushAt) < 0) return;
    flushAt += uint32_t(interval);
    if (Since(now, flushAt) >= 0) flushAt = now + uint32_t(interval);
    Flush();
}

uint32_t ReliableLink::Check(uint32_t time) const {
    if (!started || std::abs(Since(time, flushAt)) >= 10'000 || Since(time, flushAt) >= 0) return time;
    int32_t wait = std::min(Since(flushAt, time), interval);
    for (auto& segment : flying) wait = std::min(wait, std::max(Since(segment.resendAt, time), 0));
    return time + uint32_t(wait);
}

}
