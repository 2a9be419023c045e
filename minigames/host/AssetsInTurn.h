#pragma once
#include "engine/core/log.h"
#include <functional>
#include <map>

namespace tq {

// A level gets the assets that it asks for while it is built in the order in which it asked, whichever comes first: so it is built in
// the same way on every phone. An answer may ask for more, or end the level.
class AssetsInTurn {
public:
    using Answer = std::function<void()>;

    int Ask() { return asked_++; }  // the new one's place
    void Come(int place, Answer answer) {
        come_[place] = std::move(answer);
        if (beingGiven_ && place > given_) return;                  // the answer that has asked for it comes to its end first
        while (!come_.empty() && come_.begin()->first <= given_) {  // a host may answer twice
            const auto next = come_.extract(come_.begin());
            given_ = std::max(given_, next.key() + 1);
            ++beingGiven_;
            engine::Guarded("an asset's answer", next.mapped());
            --beingGiven_;
        }
    }

    bool lacking() const { return given_ < asked_; }
    bool busy() const { return lacking() || beingGiven_; }

private:
    int asked_ = 0, given_ = 0;
    int beingGiven_ = 0;  // one answer may hold another
    std::map<int, Answer> come_;
};

}
