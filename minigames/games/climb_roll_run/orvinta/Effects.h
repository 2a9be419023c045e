#pragma once
#include "engine/draw/assets/material.h"
#include "engine/ui/graphic.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"
#include "minigames/kits/small/SoundByType.h"

// What a level shows and plays besides its rules.
namespace Orvinta {

// The pieces of a broken knife, for a second.
class DaoEff : public Component {
public:
    void OnShow(Ref<Material> caizhiqiu);
    void Hide();
};

// A spark: hides itself a third of a second after it was shown.
class HuaEffScr : public Component {
public:
    float batime = 0, batimezon = 1, daojianju = 0.5f;
    bool isdon = false;
    void OnEnable() override;
    void Update() override;
};

// The hints of the first levels.
class TishiScr : public Component {
public:
    Ref<SceneObject> tishi1, tishi2;
    void Awake() override;
    void Start() override;
    void HideTishi();
};

class JingDuTiao : public Component {
public:
    Ref<Image> tiao;
    void Awake() override;
    void Start() override;
    void ShowJindu(float indu);
};

enum class SoundType { badao, charu, chaban, qiangtan, tanqi, zhaqiu, shengli, shibai };

class SoundManager : public kits::SoundByType<SoundManager, SoundType> {};
inline void PlaySound(SoundType type, Ref<Transform> on) { SoundManager::Ins()->PlaySoundByType(type, false, on, 1); }

}
