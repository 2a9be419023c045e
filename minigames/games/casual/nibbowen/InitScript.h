#pragma once
#include "engine/core/scene.h"
#include "engine/ui/graphic.h"

namespace NibbowenEnter {
using namespace engine;

// Lives, gems and the best stars, as they are stored.
class InitScript : public Component {
public:
    static inline Ref<InitScript> Instance;
    static inline int Lifes = 0, CapOfLife = 5, Gems = 0;
    static inline float RestLifeTimer = 0;  // seconds until a life comes back
    static inline std::string DateOfExit;   // when that was stored
    static inline int openLevel = 0;

    void Awake() override;
    void AddLife(int n);
    void SpendLife(int n) { AddLife(-n); }
    int GetLife() const { return std::min(Lifes, CapOfLife); }
    void RestoreLifes() { AddLife(CapOfLife); }
    void SetGems(int n);
    void AddGems(int n) { SetGems(Gems + n); }
    void SpendGems(int n) { SetGems(Gems - n); }
    int LoadLevelStarsCount(int level) const;
    void SaveLevelStarsCount(int level, int stars);

    static void UseVolumes();  // those that are stored: "Music" and "Sound"
};

// Gives lives back as time passes, also while the game was closed.
class LIFESAddCounter : public Component {
public:
    Ref<Text> text;  // the time until the next one
    static inline float TimeLeft = 0;

    void OnEnable() override;
    void OnDisable() override;
    void OnApplicationPause(bool paused) override { paused ? OnDisable() : OnEnable(); }
    void Update() override { Pass(Time::unscaledFrameTime()); }

private:
    void Pass(double seconds);
};

}
