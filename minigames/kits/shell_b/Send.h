#pragma once
#include "engine/core/describe.h"

namespace tessaly {
using namespace engine;

// The first messages of every game; its own follow: enum class SendType { SHELL_MESSAGES, AddExp, … };
#define SHELL_MESSAGES                                                                                                                     \
    TimeUpdate = 1, LoadingProgress, SignChane, GradeChange, ExpChange, GoldChange, ScoreChange, RoleChange, SignDayChange, TryUnLockItem, \
    UnLockItemSuccess, UseItemChange, TaskComplete, TaskValueChange
enum class ShellMessage { SHELL_MESSAGES };

// A game's bus. Handlers run at once and in the order of registration; whoever comes or goes meanwhile counts from the next
// message. A handler takes as many of the values as it has parameters; its error passes to the sender.
//
//     shell.RegisterMsg(SendType::GameOver, this, &BattleMgr::OnGameOver);      void OnGameOver(bool won);
//     shell.SendMsg(SendType::GameOver, true);
class Send {
public:
    template<class T, class Owner, class... A> void RegisterMsg(auto type, T* owner, void (Owner::*handler)(A...)) {
        Add(int(type), {Ref<Object>(owner), Callback<void(A...)>(static_cast<Owner*>(owner), handler), &SignatureOf<void, A...>::value});
    }
    template<class T, class Owner, class... A> void UnregisterMsg(auto type, T* owner, void (Owner::*handler)(A...)) {
        Remove(int(type), Callback<void(A...)>(static_cast<Owner*>(owner), handler));
    }
    void UnregisterAll(const Object* owner);  // managers and windows needn't: the shell does it when they end
    void SendMsg(auto type, const auto&... values) { Deliver(int(type), {Value(values)...}); }

protected:
    struct Listener {
        Ref<Object> owner;
        AnyCallback handler;
        const Signature* takes;
    };
    void Add(int type, Listener listener);
    void Remove(int type, const AnyCallback& handler);
    void Deliver(int type, const List<Value>& values);

    std::map<int, std::vector<Listener>> broadcastTable;
};

}
