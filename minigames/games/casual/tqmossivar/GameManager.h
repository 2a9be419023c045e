#pragma once
#include "minigames/host/GameEntry.h"

// A hole in the ground swallows weapons until the time is up; then they are thrown at a boss. Two games have these rules and
// classes, each with levels and a country of its own: TQMossivar, and its copy Gorbelin.
namespace TQMossivar {
using namespace engine;

class BlackHole;
class CameraChange;
class Canvasmanager;
class CountDown;
class GetDown;
class GetScore;
class LevelManager;
class LevelProgress;
class LightPlus;
class Monster;
class PlayerMove;
class Ring;
class Throweapon;
class Weapons;

// The numbers of the levels.
class LevelData : public Component {
public:
    struct Levels {
        int nLevelID, nLevelTime;  // seconds for collecting
        int nLevelSize;            // of the hole at first
        int nBossLife, nWeaponCount;
        int nWeaponMaxlevel;  // M: the hole grows less beyond size 2 M + 1, and no more from 4 M on
        int nBossType, nMapType;
        int nLevelSpeed = 0;

        int Look(int count) const { return nMapType >= 0 && nMapType < count ? nMapType : 0; }  // where there are so many
    };

    static List<Levels> datalist;
    static Levels GetData();  // of the level that is played
};
using Levels = LevelData::Levels;

// What the two games do otherwise. What only one of them shows, the other's content leaves out.
struct Edition {
    const char* folder;  // of its assets
    const List<Levels>& levels;
    bool hasLooks;             // each level has one of four: sky, fog and light
    bool centersBattle;        // the hole goes back to the middle for it
    bool popsRim;              // by each growth; else the rim widens slowly
    int growthsAStep;          // after so many the camera steps back
    int mostNumbers;           // that float up at once
    float rimAWeapon;          // by so much each swallowed one widens the rim for the battle
    float bossHeight;          // of its root
    float bossDrop, bossFall;  // how much higher it begins to fall, and how long that takes
    float emptyWait;           // until the boss walks by itself, once there is nothing to throw
    const float &fbgmVolume, &feffectVolume;
};

// Through it the parts of a level find each other. Each enters itself when it wakes up.
class GameManager : public Object, public tq::Singleton<GameManager> {
public:
    Ref<Canvasmanager> canvasmanager;
    Ref<LevelManager> levelManager;
    Ref<PlayerMove> playerMove;
    Ref<Weapons> weapons;
    Ref<CountDown> countDown;
    Ref<CameraChange> cameraChange;
    Ref<BlackHole> blackHole;
    Ref<Ring> ring;
    Ref<GetScore> getScore;
    Ref<Monster> monster;
    Ref<Throweapon> throweapon;
    Ref<LevelProgress> levelProgress;
    Ref<LightPlus> lightPlus;
    Ref<GetDown> getDown;
    int levelNum = 1;
    int levelUpNum = 0;    // growths since the camera's last step
    bool noBullet = true;  // nothing was swallowed

    // For scripts:
    Ref<Transform> transPlayer;
    Vector2 vecScreen;  // as it was at the first level
    bool OnMove = false;
    void StarGame() { OnMove = true; }

    const Edition* edition;

    GameManager();
    static Ref<GameManager> Getinstance() { return Instance(); }
};
inline Ref<GameManager> Game() { return GameManager::Instance(); }
inline const Edition& TheEdition() { return *Game()->edition; }

}

namespace Gorbelin {

// The same levels, with less time for the first ones.
class LevelData : public TQMossivar::LevelData {
public:
    static TQMossivar::List<TQMossivar::Levels> datalist;
};

}
