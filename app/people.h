#pragma once
#include "app/sitting.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include <random>

// What people do beside playing, at moments drawn by chance: they pause by a tap and go on by another, between and during the strokes
// of the finger that plays, and lay a second one on the screen.
class People {
public:
    // Touches that chance was fitted to get no pause: after it some games draw other numbers, as their Resume ends a turn early.
    People(std::mt19937& chance, const tq::GameEntry& game, double seconds, bool fitted) : chance_(chance), game_(game) {
        if (fitted || game.hasPauseScreen()) return;  // on such a screen the time of the finger that plays would run on
        for (int i = 0; i < Pauses; ++i) pauses_.Add(Between(0.1, std::max(seconds, 0.5)));
        std::ranges::sort(pauses_);
    }

    void Act(double played) {
        const auto& fingers = Input::touches(Input::Side::Guest);
        const bool stays = pressed_ && !fingers.empty() && fingers[0].phase < TouchPhase::Ended && !AtEdge(fingers[0]);
        pressed_ = !fingers.empty() && fingers[0].phase == TouchPhase::Began;
        if (game_.finished()) hand_ = {};  // what it meant to press is another button by now
        else if (hand_.done() && !Guest::held()) {
            if (!pauses_.empty() && played >= pauses_[0]) {
                pauses_.RemoveAt(0);
                Do(played, Format("0 tap Panel/Pause\n{:.2f} tap Box/Buttons/Onward", Between(0.3, 3)));
            } else if (!game_.manyFingers() && stays && chance_() % 4 == 0)
                Do(played, Format("0 tap {:.2f} {:.2f} hold {:.2f}", Between(0.2, 1), Between(0.1, 1), Between(0.05, 1)));
        }
        hand_.Move(Time::unscaledTime() - began_);
    }

private:
    static constexpr int Pauses = 2;

    // There it would give way to the second one.
    static bool AtEdge(const Touch& t) { return std::abs(t.position.x / float(Screen::width) - 0.5f) > 0.43f; }
    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(chance_); }
    void Do(double played, const std::string& touches) {
        LogInfo(Format("at {:.2f} s people do: {}", played, touches));
        hand_ = tq::Finger(touches, "people");
        hand_.hand = 1;
        began_ = Time::unscaledTime();
    }

    std::mt19937& chance_;
    const tq::GameEntry& game_;
    List<double> pauses_;  // in seconds of play
    tq::Finger hand_;
    bool pressed_ = false;  // the finger that plays, in the last frame
    double began_ = 0;
};
