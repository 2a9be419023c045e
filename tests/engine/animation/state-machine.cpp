#include "engine/animation/state-machine.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

TEST(StateMachineTest, RunsItsActionsInOrder) {
    using Machine = StateMachine<char, std::string>;
    for (auto mode : {Machine::Mode::Queued, Machine::Mode::Immediate}) {
        Machine m('a', mode);
        std::vector<std::string> heard;
        auto say = [&](std::string what) { return [&heard, what] { heard.push_back(what); }; };
        m.Configure('a').Permit("go", 'b').OnExit(say("leave a")).OnActivate(say("activate a"));
        m.Configure('b').Permit("on", 'c').OnEntry([&] {
            heard.push_back("enter b");
            m.Fire("on");
            heard.push_back("entered b");
        });
        m.Configure('c').OnEntry(say("enter c"));
        m.onTransitionCompleted.Add([&](Machine::Transition t) { heard.push_back(std::string("at ") + t.destination); });
        m.Activate();
        EXPECT_THROW(m.Fire("on"), Error);
        EXPECT_TRUE(m.CanFire("go"));
        m.Fire("go");
        EXPECT_EQ(m.State(), 'c');
        if (mode == Machine::Mode::Queued) {
            EXPECT_THAT(heard, ElementsAre("activate a", "leave a", "enter b", "entered b", "at b", "enter c", "at c"));
        } else {
            EXPECT_THAT(heard, ElementsAre("activate a", "leave a", "enter b", "enter c", "at c", "entered b", "at b"));
        }
    }
}
