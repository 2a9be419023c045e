#include "minigames/games/line_drawing/cressaly/SoundManager.h"

using namespace engine;

DESCRIBE(Cressaly::SoundManager, kits::FadingMusic) {
    STATICS(Instance)
    FIELDS(mVictory, mDamage, mDamageMale, mDead, mDeadMale, mRide)
    METHODS(PlayVictory, PlayDamage, PlayDead, PlayRide)
    METHOD(PlayDamage, [](Ref<Self> self) { self->PlayDamage(Cressaly::ERoleType::Female); })
    METHOD(PlayDead, [](Ref<Self> self) { self->PlayDead(Cressaly::ERoleType::Female); })
}

constexpr float DamageCueGap = 3;

void Cressaly::SoundManager::PlayDamage(ERoleType roleType) {
    const double now = Time::playTime();
    if (now - mLastDamageTime <= DamageCueGap) return;
    mLastDamageTime = now;
    PlayCue(roleType < ERoleType::Male ? mDamage : mDamageMale);
}
