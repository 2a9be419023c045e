#pragma once
#include "minigames/games/aim_duel_arena/varrusk/Kit.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/small/FixedText.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/SoundByType.h"

// A gun floats through a level full of enemies. Each tap fires it, and the recoil throws and flips it; while it points at an
// enemy, time nearly stands still.
namespace Varrusk {

class VarruskEnter : public tq::GameEntry, public tq::Singleton<VarruskEnter> {
public:
    static inline float bgmVolume = 0;
    static inline std::string LevelTitle = "Level", HeadTitle = "Head Shot!", SuccessTitle = "SUCCESS",
                              KillEnemiesAboveTitle = "KILL ENEMIES ABOVE", FailTitle = "FAIL", ReloadTitle = "Reload",
                              FloipTitle = "TAP TO FLOIP", ShootTitle = "SHOOT ENEMIES", ClearTitle = "Level Clear!",
                              LowAmmoTitle = "Low Ammo!", StartTip = "TAP TO START";
    static inline float foreMulti = 0.2f;  // of all forces but the recoil
    kits::ActionTable btnLables;           // how the level reaches the entry

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true); }

protected:
    void EndPlay() override;
};

inline float Force() { return VarruskEnter::foreMulti; }

enum class TipType { LevelTitle, ReloadTitle, FloipTitle, ShootTitle, ClearTitle, LowAmmoTitle, StartTip };

// A label with one of the entry's texts.
class TextType : public kits::FixedText {
public:
    TipType type = TipType::LevelTitle;
    std::string GetText() const override;
};

enum class SoundType {
    Btn,
    CutRope,
    EnemyDieHit,
    Explosion,
    Fail,
    Heal,
    Rebound,
    Reload,
    Shot,
    Success,
    Warning,
    EnemyAttack,
    EnemyBodyHit,
    GunHurt,
    GunSplit,
    ManDie,
    WomenDie,
    BossDie,
};

class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
public:
    void Awake() override;
};
inline void PlaySound(SoundType type, Ref<Transform> on = {}) { SoundManager::Ins()->PlaySoundByType(type, false, on); }

}
