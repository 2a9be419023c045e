#include "engine/net/reliable.h"

#include "engine/core/list.h"

#include <gmock/gmock.h>
#include <map>
#include <random>

using namespace engine;

// Datagrams get lost, doubled and overtaken.
TEST(ReliableLink, EverythingArrivesInOrder) {
    std::mt19937 random(3);
    std::multimap<uint32_t, std::pair<int, std::string>> air;
    uint32_t now = 0xfffffff0;  // the clock wraps on the way
    uint32_t start = now;
    auto fly = [&](int to) {
        return [&, to](std::string_view datagram) {
            ASSERT_LE(datagram.size(), 1400u);
            for (int copies = random() % 10 < 2 ? 0 : random() % 10 ? 1 : 2; copies--;)
                air.emplace(now - start + 5 + random() % 60, std::pair(to, std::string(datagram)));
        };
    };
    ReliableLink ends[] = {{7, fly(1)}, {7, fly(0)}};
    List<std::string> sent, got;
    for (auto& end : ends) end.NoDelay(10, 2);
    for (int i = 0; i < 300; ++i) sent.Add(std::string(random() % 9000, char('a' + i % 26)) + std::to_string(i));
    for (auto& message : sent) ASSERT_TRUE(ends[0].Send(message));
    for (int i = 0; i < 200'000 && got.size() < sent.size(); ++i, ++now) {
        for (auto& end : ends) end.Update(now);
        while (!air.empty() && air.begin()->first <= now - start) {
            auto [to, datagram] = air.begin()->second;
            air.erase(air.begin());
            EXPECT_TRUE(ends[to].Input(datagram));
        }
        while (auto message = ends[1].Receive()) got.Add(*message);
    }
    EXPECT_EQ(got, sent);
    EXPECT_FALSE(ends[0].dead());
    EXPECT_FALSE(ends[1].Input(std::string(24, '\1')));
    EXPECT_FALSE(ends[0].Send(std::string(1 << 20, 'x')));
}
