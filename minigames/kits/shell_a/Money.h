#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"

// How earned money is shown.
namespace shella {
using namespace engine;

// A balance on the top bar, which counts up to what is stored.
class Balance {
public:
    void Show(double stored, Ref<Text> text);  // at once
    void CountTo(double stored, Ref<Text> text);

private:
    double shown_ = 0;
    Tween count_;
};

// On a coin that flies: it pays when it arrives, or when it goes before that, as with its level.
class CoinShare : public Component {
public:
    Callback<void()> pay;
    void Pay() { std::exchange(pay, nullptr).Try(); }
    void OnDestroy() override { Pay(); }
};

// Carries money to its counter: coins burst out in a ring, and fly there one after the other. The counter's icon pulses.
class CoinFlight {
public:
    struct Look {
        float ring = 0.2f;                        // how far they burst out
        float size = 1, growth = 0.5f;            // to which they grow, and how fast
        float shortest = 0.55f, longest = 1.05f;  // seconds on the way
    };
    // Coin i of so many. pay: its share, even if the level closes before. arrived: it has done its part, and can go.
    void Send(Ref<Transform> coin, int i, int count, Ref<Transform> icon, Look look, Callback<void()> pay, Callback<void()> arrived);

private:
    static void Pulse(const std::shared_ptr<bool>& pulses, Ref<Transform> icon);
    std::shared_ptr<bool> pulses_ = std::make_shared<bool>(false);
};

}
