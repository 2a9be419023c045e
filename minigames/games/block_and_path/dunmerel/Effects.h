#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"
#include "minigames/games/block_and_path/dunmerel/DunmerelEnter.h"

namespace Dunmerel {

// Shows the points of a turn, and how many rows it has cleared.
class ComboTextEffect : public kits::WithInstance<ComboTextEffect> {
public:
    Ref<Animation> scoreObj, comboxObj;
    Ref<Text> scoreText;
    Ref<Image> effectImage;
    List<Ref<Sprite>> textEffect;

    void ShowScore(int score);
    void ShowCombo(bool, int combo);
};

// The text that rises for a combo: a picture for each of the first eight, then a number.
class ComboEffectScript : public Component {
public:
    Ref<Text> Number;
    List<Ref<Image>> ComboImageList;

    void ShowCombo(int combo);
};

class SoundController : public kits::WithInstance<SoundController> {
public:
    Ref<AudioSource> audioSound, BGM;
    Ref<AudioClip> button, clipGameOver, clipGameWin, clipExplosion, clipBlockBroken, clipBlockPlace, clipBlockMiss;
    List<Ref<AudioClip>> ClipComboSound;

    void Awake() override;
    void Start() override { SoundPower(DataInGame::IsSoundSave); }
    void SoundPower(float volume);
    void MusicPower(float) {}
    void OnEventSound() { SoundPower(DataInGame::IsSoundSave > 0 ? 0 : 1); }
    void OnEventMusic() { DataInGame::IsMusicSave = DataInGame::IsMusicSave > 0 ? 0 : 1; }
    void SoundStop() { audioSound->Stop(); }
    void SoundPlay() { audioSound->Play(); }

    void BlockPlace() { audioSound->PlayOnce(clipBlockPlace); }
    void BlockMiss() { audioSound->PlayOnce(clipBlockMiss); }
    void BlockBroken() { audioSound->PlayOnce(clipBlockBroken); }
    void ExplosionSound() { audioSound->PlayOnce(clipExplosion); }
    void GameWinSound() { audioSound->PlayOnce(clipGameWin); }
    void GameOverSound() { audioSound->PlayOnce(clipGameOver); }
    void OnEventButtonSound() { audioSound->PlayOnce(button); }
    void ComboSound(int i) { audioSound->PlayOnce(ClipComboSound[i]); }
};

// On a button: lets it click.
class ButtonSound : public Component {
public:
    void Start() override;
};

// Lets a sprite glow by a curve of one second, again and again.
class FadeAlpha : public Component {
public:
    Curve fadeCurve;

    void Awake() override { sprite_ = GetComponent<SpriteRenderer>(); }
    void Update() override;

private:
    Ref<SpriteRenderer> sprite_;
    float timer_ = 0;
};

// Destroys its object after a time, or hides it each time that it has passed.
class DestroyByTime : public Component {
public:
    float destroyTime = 3;
    bool hideObject = false;

    void Start() override;
    void FixedUpdate() override;
    void SetTime(float seconds) { destroyTime = seconds; }

private:
    float elapsed_ = 0;
};

}
