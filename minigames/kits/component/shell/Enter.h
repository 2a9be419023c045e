#pragma once
#include "minigames/host/GameEntry.h"
#include "minigames/kits/component/TrelmGame.h"

namespace trelm {

// Gives a game of this kit the host's contract: it places the root template, fills the hub's fields and tells what comes back.
// A result is sent at the end of its frame, so the game's code never finds itself closed in the middle of a step.
class Enter : public tq::GameEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the game's own ResetLua; where that would be refused, the level is opened anew
    void Pause() override;
    void Resume() override;

protected:
    virtual Copy& copy() const = 0;
    void EndPlay() override;
    void TearDown() override;
    virtual void Furnish() {}  // the root stands and its hub is filled; nothing has started yet

private:
    void Build(Ref<Template> root);
    void Begin();
    Routine Tell(bool won);

    bool halted_ = false;  // by the host's Fail
    RoutineHandle report_;
};

// class NameEnter : public trelm::EnterOf<NameEnter, copyOfName> {};
template<class Self, Copy& own> class EnterOf : public Enter, public tq::Singleton<Self> {
protected:
    Copy& copy() const override { return own; }
};

}
