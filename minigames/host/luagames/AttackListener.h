#pragma once
#include "minigames/host/components/NamedListener.h"

// Hears the events of attack clips. Two games have it, each under its own name.
namespace tq {
using namespace engine;

enum class AttackEventName { AttackReady, AttackBegin, AttackDone, EndFirePush, AttackMiddle };
#define ATTACK_EVENTS(EVENT)        \
    EVENT(AttackReady, std::string) \
    EVENT(AttackBegin, std::string) EVENT(AttackDone, std::string) EVENT(EndFirePush, std::string) EVENT(AttackMiddle, std::string)

// A clip calls AttackBegin(text); scripts hear it after RegisterAttackBegin(f).
template<class Self> class AttackListener : public MiniGameBase::NamedListener<Self, AttackEventName> {
public:
    using EventName = AttackEventName;
#define RECEIVER(NAME, T) \
    void NAME(T text) { this->Dispatch(EventName::NAME, text); }
    ATTACK_EVENTS(LISTENED)
    ATTACK_EVENTS(RECEIVER)
#undef RECEIVER
};
#define DESCRIBE_ATTACK_LISTENER                                                             \
    METHODS(Get, RemoveAll, AttackReady, AttackBegin, AttackDone, EndFirePush, AttackMiddle) \
    ATTACK_EVENTS(DESCRIBE_LISTENED)

}
