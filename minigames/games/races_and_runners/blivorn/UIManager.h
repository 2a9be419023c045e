#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/blivorn/GameManagerBlivorn.h"

// What a level shows and plays besides its rules.
namespace Blivorn {

// The screen of a level: the race waits for the first tap, while a hand shows how to drag.
class UIManager : public Component {
public:
    static inline Ref<UIManager> instance;
    Ref<Component> buttonClose, buttonReturn;
    Ref<Transform> HandUI, RotatePoint;  // the hand circles round the point
    bool isFirst = true;                 // waiting

    void OnEnable() override;
    void Start() override { instance = Ref(this); }
    void Update() override;
    void CloseUI();
    void ReLoadScene() { GameManagerBlivorn::instance->ReLoadScene(); }
    void Game_Close() { BlivornEnter::Instance()->Back(); }
};

// An arrow that leads the player's racer to a spot, with a text before and after the first tap.
class NewPlayerGuild : public Component {
public:
    Ref<Transform> UICamera, jianTou, FirstText, SecondText, player;
    Vector3 startPos;

    void Start() override;
    void Update() override;
    void TraDoMove(Ref<Transform> t, float dis, float time);  // up and down, until the guide goes
};

class AudioManager : public Component {
public:
    static inline Ref<AudioManager> instance;
    Ref<AudioSource> audio_hit, audio_walk, audio_useSnow, audio_victory;

    void Awake() override { instance = Ref(this); }
    static void Play(Ref<AudioSource> AudioManager::*sound);
    static void Stop(Ref<AudioSource> AudioManager::*sound);
};

class CameraManager : public Component {
public:
    static inline Ref<CameraManager> instance;
    Ref<Camera> main;
    void Awake() override { instance = Ref(this); }
};
class DeleteShyBox : public Component {
public:
    Ref<Skybox> skybox;
};

}
