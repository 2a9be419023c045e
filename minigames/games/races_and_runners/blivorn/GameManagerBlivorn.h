#pragma once
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/blivorn/BlivornEnter.h"

namespace Blivorn {

class EnemyControl;
class PlayerControl;

enum class PlayerColor { blue, purple, red, green };  // of racers and of the track pieces that they build

// The tags by which the parts of a level know each other.
struct AllTarget {
    static constexpr const char *player = "tag1", *enemy = "tag2";
    static constexpr const char* Ground = "tag3";     // snow, on which balls grow
    static constexpr const char* JiGuan = "tag4";     // rides
    static constexpr const char* ZhongDian = "tag5";  // the finish
};

// Runs a race: its racers, its clock, and its end. The racers are below its object.
class GameManagerBlivorn : public Component {
public:
    static inline Ref<GameManagerBlivorn> instance;

    PlayerColor playerColor = PlayerColor::blue;
    List<Ref<EnemyControl>> enemyCon;  // the computer's racers that are still in the race
    float LightIntensity = 1;
    Ref<Light> thisMainLight;
    int levelID = 0;
    Ref<PlayerControl> player;
    float GameTime = 0;

    void Awake() override { instance = Ref(this); }
    void OnEnable() override;
    void Start() override;
    void Update() override { GameTime += Time::frameTime(); }

    void SetPlayerAndEnemyCollectTime(float playerTime, float redEnemyTime, float greenTime, float purpleTime);
    void SetPlayerAndEnemyMoveSpeedAndSnowRotate(float playerSpeed, float redEnemySpeed, float greenSpeed, float purpleSpeed,
                                                 float snowRoate);
    void ReLoadScene();
    void GameOverSuccess();
    void GameOverFail();
    void StopRacers();

private:
    void StopRivals();
    Routine End(bool won);
};

// The finish line: the first to touch it decides the race.
class EndTriggerGameOver : public Component {
public:
    static inline Ref<EndTriggerGameOver> Instance;
    bool isOver = false;

    void Awake() override { Instance = Ref(this); }
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
