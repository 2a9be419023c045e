#pragma once
#include "engine/animation/animator.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/SoundByType.h"

// Meridole: the player draws walls on the ground. When the finger lifts, attackers set off for a couple, whom nothing may touch
// until a countdown ends. Dastimor.h has what the lighter copy does otherwise; the rest of its parts are these.
namespace Meridole {
using namespace engine;

// What the entries of both games do.
class Entry : public kits::LoggingEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true, "Finish"); }

protected:
    void EndPlay() override;
    Entry(std::string assets, int levels) : assets_(std::move(assets)), levels_(levels) { suspendTells = true; }
    virtual void LoadTexts() {}

private:
    const std::string assets_;
    const int levels_;
};

// The entry of the game itself.
class MeridoleEnter : public Entry, public tq::Singleton<MeridoleEnter> {
public:
    static inline float effectVolume = 1;  // the host sets it

    MeridoleEnter() : Entry("meridole", 96) {}

private:
    void LoadTexts() override;
};

enum class SoundType { Btn, Dead, DrawLine, Success };

// All sounds come from one source, so that each ends the one before.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
protected:
    float Volume(float) const override { return MeridoleEnter::effectVolume; }
};

// The root of a level, with what its parts tell each other.
class MeridoleLevelEnter : public Component {
public:
    Ref<SceneObject> parentObj;  // the level stands below it
    int levelId = 0;
    kits::ActionTable btnNames;
    Callback<void()> giveUp;  // by the back button

    List<Ref<Transform>> wayPoint;          // of the attackers; the couple stands on the last
    Ref<Animator> playerAnim;               // shows the outcome, "Win" or "Lose"
    bool isdown = false, CantDraw = false;  // a stroke is being drawn; it is blocked
    int nDrawtime = 0;                      // how often a stroke has become a wall
    bool CountOver = false;                 // the countdown has ended, by itself or by the outcome
    bool gameFlag = true;                   // undecided
    bool back = false;                      // decided, or left

    bool over() const { return CountOver || back; }
    bool canMove() const { return nDrawtime > 0 && !over(); }  // the attackers are on their way
    bool Shows(const char* outcome) const { return playerAnim && playerAnim->GetBool(outcome); }

    static Ref<MeridoleLevelEnter> Ins() { return FindComponent<MeridoleLevelEnter>(); }
    void Init(int levelId, const kits::ActionTable& actions, Ref<Template> levelPrefab, Ref<Template> playerObj);
    virtual void GameFail();
    void DelayFail();
    void GameSuccess();
    void ClickBack();
    void ClickReset();

protected:
    virtual void Furnish(Ref<Transform> player);  // the level is complete
};

// Whatever knows the level's root.
class Part : public Component {
public:
    void Awake() override { root = GetComponentInParent<MeridoleLevelEnter>(); }

protected:
    Part() = default;
    Ref<MeridoleLevelEnter> root;
};

}
