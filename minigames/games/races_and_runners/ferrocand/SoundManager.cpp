#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"

using namespace engine;

DESCRIBE(Ferrocand::SoundType) {
    VALUES(DrawLine, Count, CountOver, MotorStart, EnterWater, Water, Ice, Wood, Trampoline, ChangeCrown, Magma, Success, Fail, Fly)
}
DESCRIBE(Ferrocand::SoundManager, kits::SoundPlayer) {
    STATICS(_ins)
    VIEWS(Ins)
    METHODS(PlaySoundByType)
}
