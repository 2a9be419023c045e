#pragma once
#include "engine/ui/input.h"
#include "minigames/games/casual/nibbowen/LevelData.h"

namespace NibbowenEnter {

class Ball;
class Square;
class DrawLine;

// The level: shoots, and sees to all that follows from a shot. Then it asks who has won.
class mainscript : public Component {
public:
    static inline Ref<mainscript> Instance;
    static inline int score = 0;
    static inline bool StopControl = false;    // a hint lies over the level
    static inline List<ItemColor> colorsDict;  // still in the field
    static inline Event<> OnThrew;             // a shot

    Ref<Square> boxCatapult, boxFirst, boxSecond;
    Ref<SceneObject> aim_boost_effect;  // on the catapult
    Ref<DrawLine> line;
    Ref<Transform> Target_Icon, CanvasScore;  // where cubs fly to; parent of the scores that pop up
    Ref<Template> popupScore, cubTemplate, leafEffect, waterEffect;
    Ref<Template> bubbleexplosion, rainbow;  // loaded through the entry
    Ref<SceneObject> perfect;                // shown when many burst
    List<Ref<SceneObject>> starsObject;
    float lowerLineAngle = -2.5f;  // the finger must be above
    float leftBorder = -3.52f, rightBorder = 3.52f, bottomBorder = -5;

    Ref<Ball> lauchingBall;  // in the catapult
    Ref<Ball> newBall2;      // the last shot, until what follows from it has happened
    int stars = 0;
    bool block = false;                // the field has not settled since the last shot
    int countOfPreparedToDestroy = 0;  // size of the last group
    List<Ref<Ball>> destroyingBalls;   // those that fall or fly away

    void Awake() override;
    void Start() override;
    void Update() override;

    Ref<Ball> createFirstBall(Vector3 position);
    void GetColorsInGame();
    ItemColor RandomColorInGame();
    void SetColorsForNewBall();  // the waiting bubble gets a colour that is still of use
    void ChangeBoost();          // swaps the two front bubbles
    void Fire(Vector2 at);
    void Follow(Ref<Ball> shot, bool loseMove);
    Vector3 OnScreenInWorld(Ref<Transform> piece) const;  // the place in the world under a piece of the screen

    void destroyBallsArray(List<Ref<Ball>> list, float speed, bool byPower, Callback<void()> callback);  // one after the other
    void DestroySingle(Ref<SceneObject> obj, float speed);
    void FallBalls(List<Ref<Ball>> list);
    void DropLoose();  // what hangs from nothing

    void SetPower(Powerups p);
    void DestroyAround(Ref<Ball> ball, int radius, Callback<void()> callback);
    void GrowEffectPub(Ref<Ball> ball, Callback<void()> callback);
    void DestroyLine(Ref<Ball> ball, bool waterEffect, Callback<void()> callback = {});
    List<Ref<Ball>> GetLine(Ref<Ball> ball) const;  // the row that water washes away

    int ComboCount() const { return combo_; }
    void ComboCount(int v);
    int getGameScore() const;  // percent of what the third star wants
    void PushBallAFterWin(Ref<Ball> ball);

private:
    void Work(Routine routine, Callback<void()> callback = {});  // what the field must wait for
    bool Busy() const;                                           // shots fly, or bubbles burst
    bool Emptying();                                             // bubbles are on their way out
    Routine Settle();
    Routine DestroyCor(List<Ref<Ball>> list, bool byPower);
    Routine Blast(List<Ref<Ball>> around, Vector3 middle);
    Routine Grow(int row, int col);
    Routine GrowLeaf(Ref<Square> cell);
    Routine Wash(List<Ref<Ball>> row, bool waterEffect);
    Routine Push(Ref<Ball> ball);

    List<Ref<Ball>> shots_;
    List<RoutineHandle> works_;
    int combo_ = 0;
    int aiming_ = -1;  // the finger that came down last beside the buttons
};

}
