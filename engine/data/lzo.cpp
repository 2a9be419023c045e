#include "engine/core/log.h"
#include "engine/data/codec.h"
#include <algorithm>
#include <cstring>
#include <vector>

// LZO1X, written from its format: the usual library is under the GPL, which binds every program that carries it.
//
// Data is a row of instructions. One copies 2 or more earlier bytes, and up to 3 new ones follow it; another brings 4 or more new ones.
// The distance to the earlier bytes and their number share the instruction's bits.
namespace engine {

namespace {

constexpr size_t NearReach = 0x800, MiddleReach = 0x4000, FarReach = 0xbfff;
constexpr size_t FirstRun = 17, LongestFirstRun = 255 - FirstRun;  // data may begin with this and the number of new bytes

// Most pieces are short: where there is room behind them they are copied by eight, and what is too much is written over.
void CopyPiece(char* to, const char* from, size_t size, bool roomy) {
    if (roomy)
        for (size_t i = 0; i < size; i += 8) std::memcpy(to + i, from + i, 8);
    else
        for (size_t i = 0; i < size; ++i) to[i] = from[i];  // a piece may repeat its own beginning
}

// Stops behind the end mark.
size_t Unpack(const char*& from, const char* const end, char* const out, const size_t room) {
    char* to = out;
    auto demand = [](bool met, const char* otherwise) {
        if (!met) throw Error(otherwise);
    };
    auto next = [&] {
        demand(from != end, "LZO: cut data");
        return size_t(static_cast<unsigned char>(*from++));
    };
    auto two = [&] {
        const size_t low = next();
        return next() << 8 | low;
    };
    auto number = [&](size_t bits, size_t most) {  // of `bits`; none: it is larger than `most`, and the next bytes tell by how much
        if (bits) return bits;
        size_t more;
        while (!(more = next())) most += 255;
        return most + more;
    };
    size_t fresh = 0;  // how many new bytes came last
    auto bring = [&](size_t count) {
        const size_t left = size_t(end - from), free = size_t(out + room - to);
        demand(count <= left, "LZO: cut data");
        demand(count <= free, "LZO: larger than expected");
        CopyPiece(to, from, count, std::min(left, free) >= count + 8);
        to += count;
        from += count;
        fresh = count;
    };

    if (from != end && static_cast<unsigned char>(*from) > FirstRun) bring(next() - FirstRun);
    for (;;) {
        const size_t code = next();
        size_t size, distance, last = code;
        if (code >= 64) {
            size = (code >> 5) + 1;
            distance = (next() << 3 | (code >> 2 & 7)) + 1;
        } else if (code >= 32) {
            size = number(code & 31, 31) + 2;
            last = two();
            distance = (last >> 2) + 1;
        } else if (code >= 16) {
            size = number(code & 7, 7) + 2;
            last = two();
            distance = ((code & 8) << 11 | last >> 2) + MiddleReach;
            if (distance == MiddleReach) return size_t(to - out);
        } else if (!fresh) {
            bring(number(code, 15) + 3);
            continue;
        } else {
            size = fresh < 4 ? 2 : 3;
            distance = (next() << 2 | code >> 2) + (fresh < 4 ? 1 : NearReach + 1);
        }
        const size_t free = size_t(out + room - to);
        demand(distance <= size_t(to - out), "LZO: damaged data");
        demand(size <= free, "LZO: larger than expected");
        CopyPiece(to, to - distance, size, distance >= 8 && free >= size + 8);
        to += size;
        bring(last & 3);
    }
}

}

std::string LzoPack(std::string_view bytes) {
    const char *const begin = bytes.data(), *const end = begin + bytes.size(), *done = begin;
    std::string out(bytes.size() + bytes.size() / 16 + 64, '\0');
    char* to = out.data();
    auto number = [&](size_t code, size_t value, size_t most) {
        if (value <= most) return void(*to++ = char(code | value));
        *to++ = char(code);
        for (value -= most; value > 255; value -= 255) *to++ = '\0';
        *to++ = char(value);
    };
    auto bring = [&](const char* until) {
        const size_t count = size_t(until - done);
        if (to == out.data() && count && count <= LongestFirstRun) *to++ = char(FirstRun + count);
        else if (count > 3) number(0, count - 3, 15);
        else if (count) to[-2] |= char(count);
        CopyPiece(to, done, count, end - done >= ptrdiff_t(count + 8));
        to += count;
    };

    std::vector<uint32_t> places(1 << 14);  // where four bytes were last seen, by their hash
    for (const char* at = begin; end - at >= 4;) {
        uint32_t four;
        std::memcpy(&four, at, 4);
        uint32_t& place = places[four * 0x9e3779b1 >> 18];
        size_t distance = uint32_t(at - begin) - place;
        place = uint32_t(at - begin);
        if (!distance || distance > std::min(size_t(at - begin), FarReach) || std::memcmp(at - distance, &four, 4)) {
            at += 1 + std::min((at - done) / 32, ptrdiff_t(32));  // what can't be packed is passed over quickly
            continue;
        }
        const char* behind = std::mismatch(at + 4, end, at + 4 - distance).first;
        while (at != done && at - begin > ptrdiff_t(distance) && at[-1] == at[-1 - ptrdiff_t(distance)]) --at;
        bring(at);
        done = behind;
        const size_t size = size_t(done - at);
        at = done;
        if (distance <= NearReach && size <= 8) {
            --distance;
            *to++ = char((size - 1) << 5 | (distance & 7) << 2);
            *to++ = char(distance >> 3);
        } else {
            const bool far = distance > MiddleReach;
            distance -= far ? MiddleReach : 1;
            number(far ? 16 | (distance >> 11 & 8) : 32, size - 2, far ? 7 : 31);
            *to++ = char(distance << 2);
            *to++ = char(distance >> 6);
        }
    }
    bring(end);
    for (char byte : {17, 0, 0}) *to++ = byte;
    out.resize(size_t(to - out.data()));
    return out;
}

std::string LzoUnpack(std::string_view bytes, size_t largest) {
    std::string out(largest, '\0');
    const char* from = bytes.data();
    out.resize(Unpack(from, from + bytes.size(), out.data(), largest));
    return out;
}

size_t LzoUnpack(std::string_view bytes, char* out, size_t room) {
    const char* from = bytes.data();
    const char* const end = from + bytes.size();
    const size_t size = Unpack(from, end, out, room);
    if (from != end) throw Error("LZO: more than its data");
    return size;
}

}
