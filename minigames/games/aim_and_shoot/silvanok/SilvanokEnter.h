#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/LevelRelays.h"
#include "minigames/kits/small/SoundByType.h"

// Silvanok: a drag turns all archers at once, friend and foe, and a tap makes them all shoot.
namespace Silvanok {
using namespace engine;

// What the host opens.
class SilvanokEnter : public kits::LoggingEntry, public tq::Singleton<SilvanokEnter> {
public:
    static inline float bgmVolume = 0, effectVolume = 0;  // the host sets them
    kits::ActionTable btnLables;                          // for the level's root, new with every level

    SilvanokEnter() {
        suspendTells = false;
        tellsEach = true;
    }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() { Report(true, "Finish"); }

private:
    void EndPlay() override;
    void LoadLevel();
};

// The root: it holds what the spawners make, and the two buttons.
class SilvanokLevelEnter : public kits::ResultRelay {
public:
    Ref<Button> fanhuibtn, chongzhibtn;  // back, again
    Ref<Text> levetex;
    Ref<Template> playermo, renzhimo, jianshoumo, dajianshoumo;     // the player's archer, a hostage, an archer, a big one
    Ref<Template> jinzhanmo, jinzhanbossmo, xianjingmo, bombBoxmo;  // a fighter, their boss, a crossbow, a box
    Ref<Template> jiantoumo, jiantoumoai;                           // the player's arrow, everybody else's
    Ref<AudioSource> yudio;                                         // music

    void Awake() override;
    void Start() override;
    void Init(int levelId, const kits::ActionTable& actions, Ref<Template> levelObject);
    void Fanhui();
    void Chongzhi();
    void CloseLeve() { DestroyNow(object); }
};

enum class SoundType { Btn, jinzhan, jinzhanboss, playerdie, yuancheng, yuanchengboss, kavro, dedang };

// Plays the sounds, and waits for the second judge.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
public:
    void OverOver() { CallLater("OverOver2", 0.6f); }
    void OverOver2();

private:
    float Volume(float) const override { return SilvanokEnter::effectVolume; }
};
inline void Play(SoundType type, Ref<Transform> on) { SoundManager::Ins()->PlaySoundByType(type, false, on); }

}
