#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lighting.h"
#include "engine/draw/sprite.h"
#include "engine/physics/physics.h"

namespace Ferrocand {
using namespace engine;

class IceScr;
class LunTaiScr;
class ShuimianScr;

// The referee: puts the riders on the start line, keeps the bikes upright, and has the riders cheer or mourn.
// Its children 1 and 2 are the start places; the riders join them as 3 and 4.
class GameDetermine : public Component {
public:
    Ref<Transform> endPos;
    Ref<Transform> player, Front, Back;
    static Ref<Animator> playeranim;
    Ref<Transform> Ai, AiFront, AiBack;
    static Ref<Animator> Aianim;

    void Start() override;
    void FixedUpdate() override;
    void Update() override;
};

// The wall behind the finish, on which each bike ends and gets its banner.
class ReachEnd : public Component {
public:
    Ref<Transform> Win, Lose;
    static bool Aistop;                        // the computer's rider has arrived
    static bool paWin, paLose, aaWin, aaLose;  // the player, the computer is to cheer, to mourn
    int overtypea = 0;                         // the race's winner: 1 the player, 2 the computer
    int overtype = 0;                          // who was first at the wall, likewise

    void Awake() override;
    void Start() override;
    void OnCollisionEnter(const Collision& collision) override;
    void EngOver(bool iswin) { overtypea = iswin ? 1 : 2; }
    void PlayWin();
    void PlayFloss();
    void AIWin();
    void AIFloss();

private:
    void Show(Ref<Transform> banner, bool players);
    void StopPlayer();
    void StopComputer();
};

// The level's scene: its templates, who wears the crown, and which axle is in water or on ice.
class CJManager : public Component {
public:
    List<Ref<Material>> skyMatList;  // by scenery
    Ref<SceneObject> playmode, aimode;
    Ref<SceneObject> Tire_Cube;  // a piece of a wheel: a stick, and the filler of a bend
    Ref<SceneObject> endmode;    // the finish
    Ref<SceneObject> wangguan;   // the crown
    bool iswanguang = true;      // the player wears it
    List<Ref<Sprite>> icons;
    Ref<SceneObject> emoji, AiName, AiIcon;
    Ref<Light> lightdd;
    int gametype = 0;  // 1 the player has won, 2 the computer
    List<Ref<ShuimianScr>> shuilist;
    List<Ref<IceScr>> icelist;
    bool play_isrushui1 = false, play_isrushui2 = false, ai_isrushui1 = false;  // the player's two axles, the computer's front: in water
    int num_isrushui1 = 0, num_isrushui2 = 0, ainum_isrushui1 = 0;              // in which one

    void Awake() override;
    void Update() override;
    void Star();
    void Over(bool flag);

private:
    using WaterQuery = bool (ShuimianScr::*)();
    using IceQuery = bool (IceScr::*)();
    void Crown(bool players);
    void Wade(Ref<LunTaiScr> axle, bool& wet, int& zone, WaterQuery enters, WaterQuery leaves);
    void Slide(Ref<LunTaiScr> axle, IceQuery on);
};

}
