#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/board_and_chase/chase/RoTrovadinEnter.h"

namespace RoTrovadin {

// One source: a new sound cuts off the last.
class MusicManager : public Chase::MusicManager {
public:
    void Start() override;
    void PlayMusic(int index) override;
    void StopMusic();

private:
    Ref<AudioSource> source_;
};

// The pictures that differ by skin.
class SpriteManager : public SingletonMono {
public:
    List<Ref<Sprite>> grandmaSprites, boxSprites, hideBoxSprites;
    List<Ref<Sprite>> lightsSprites;  // of skin 1: green, red, yellow
    Ref<Sprite> part2Bk;              // its background
};

// Gives the canvas its camera.
class CameraManager : public SingletonMono {
public:
    Ref<Camera> mainCam, uiCam;

    void Start() override { Instance<GameManager>()->Canvas->worldCamera(mainCam); }
};

// The background, with decorations that answer a tap.
class Interactive : public Member {
public:
    Ref<Image> imgCar;
    Ref<SceneObject> part1, part2;       // the decorations of each skin
    Ref<SceneObject> Grandma, Grandma2;  // who watch there, unless one is on the board
    bool canCarClick = true;
    float clickInterval1 = 0, clickInterval2 = 0, clickInterval3 = 0, clickInterval4 = 0;  // until each answers again

    void Start() override;
    void Update() override;
    void CarClick(std::shared_ptr<PointerEvent> data);
};

}
