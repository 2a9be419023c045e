#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/line_drawing/cressaly/CressalyEnter.h"
#include "minigames/kits/small/Instances.h"

namespace Cressaly {

class DrawController;
class PlayerController;

enum class EGameState { Ready, Drawing, Running, Over, Reset };
enum class EFaceType { Right, Left };
enum class ERoleType { Female, HatFemale, Male, SwimMale, SuitMale };

// Whatever below the WorldManager wants to hear how the attempt goes.
class IBattleStateListener {
public:
    virtual ~IBattleStateListener() = default;
    virtual void OnResetBattle(float) {}  // go back to the start, within so many seconds
    virtual void OnStartDraw() {}
    virtual void OnStartRun() {}
    virtual void OnBattleResult(bool) {}  // true: it is won
};

// Takes an attempt from the drawing over the ride to its end, and tells everybody.
class WorldManager : public kits::WithInstance<WorldManager>, public kits::IWorld {
public:
    EGameState CurGameState = EGameState::Ready;
    Ref<Entry> mEntry;

    void InitBattle(int levelId) override;
    void ResetBattle() override;
    void OnQuit() override;
    bool IsOver() const override { return CurGameState == EGameState::Over; }

    void OnDrawComplete(const List<Vector3>& path);
    void StartBattleMode();
    void OnFail() { End(false); }
    void OnSuccess() { End(true); }

private:
    template<class... A> void Tell(void (IBattleStateListener::*news)(A...), A... a);
    void End(bool won);
};

// A level's root: where its figure starts.
class LevelBehaviour : public Component, public IBattleStateListener {
public:
    Vector3 mStartPos;  // of the handle, and of the line
    EFaceType mFaceType = EFaceType::Right;
    Ref<SceneObject> mGuideObj;  // a hint for the drawing, or none

    virtual std::string Figure() const { return ""; }  // its template, where the levels choose one
    void OnStartDraw() override { ShowGuide(true); }
    void OnStartRun() override { ShowGuide(false); }

protected:
    void ShowGuide(bool on) {
        if (mGuideObj) mGuideObj->SetActive(on);
    }
};

// The goal.
class Destination : public Component, public IBattleStateListener {
public:
    Ref<Animator> mWinAnimator;  // with the states "Normal" and "Complete", or none

    void OnCollisionEnter(const Collision& c) override;
    void OnResetBattle(float) override { Show("Normal"); }

private:
    void Show(const char* state) {
        if (mWinAnimator) mWinAnimator->Play(state);
    }
};

}

namespace VuVantorius {

// Names one of five figures, and keeps its hint until the level is won.
class LevelBehaviour : public Cressaly::LevelBehaviour {
public:
    Cressaly::ERoleType mRoleType = Cressaly::ERoleType::Female;

    std::string Figure() const override;
    void OnStartRun() override {}
    void OnBattleResult(bool won) override {
        if (won) ShowGuide(false);
    }
};

}
