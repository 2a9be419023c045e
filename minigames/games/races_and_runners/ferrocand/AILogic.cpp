/*
 * Drives the computer's bike by deciding when it gets new wheels and which row of a fixed table
 * they come from. Update runs the whole cycle: it compares the two bikes through OnDismode, fires
 * the timer kept in ftime and changetime, and holds the bike in its lane. Each choice ends in
 * ChangeTire, which turns a row into wheels with the building code of Bike and restarts the timer.
 * Chasemode and Waitmode steer that choice, so they are set before a change is asked for. The
 * timer stands still until the first wheels are on.
 */
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::AILogic::Tires) { FIELDS(TireID, fspeed, Point) }
DESCRIBE(Ferrocand::AILogic, Ferrocand::Bike) {
    STATE(countdown, firstdraw, startmove, swimPower, fastmode, Chasemode, Waitmode, ftime, changetime)
    STATICS(dataList)
    METHODS(StartsuperAI, EndsuperAi, ChangeTire, OnchangeTire, Onfastmode, OnDismode, TireCreate)
}

namespace Ferrocand {

// ---- its wheels ----------------------------------------------------------------------------------------------------------------

using Stroke = List<Vector3>;

// So many points of a curve, stretched to fill x0 to x1 and y0 to y1.
static Stroke Curve(int points, float x0, float x1, float y0, float y1, Vector2 (*at)(float part)) {
    Stroke stroke;
    for (int i = 0; i < points; ++i) {
        // Dividing by points - 1 puts the last point at part 1, so that Loop closes on its start.
        // It takes at least two points, or this divides by zero.
        Vector2 p = at(float(i) / float(points - 1));
        stroke.Add({p.x, p.y, 0});
    }
    // The curve's own extent is measured first, so the stroke fills the box whatever the formula's
    // scale. Loop starts at (0, 1): in the first row x falls halfway between -228 and 239, at 5.5,
    // and y at the top, 222.
    Vector3 low = stroke[0], high = low;
    for (auto& p : stroke) {
        low = Vector3::Min(low, p);
        high = Vector3::Max(high, p);
    }
    for (auto& p : stroke) p = {Lerp(x0, x1, InverseLerp(low.x, high.x, p.x)), Lerp(y0, y1, InverseLerp(low.y, high.y, p.y)), 0};
    return stroke;
}
static Vector2 Around(float turns) { return {std::sin(turns * 2 * Pi), std::cos(turns * 2 * Pi)}; }
static Vector2 Loop(float part) { return Around(part); }
static Vector2 NearlyLoop(float part) { return Around(part * 0.93f); }
static Vector2 Arch(float part) { return Around(part * 0.6f - 0.3f); }
static Vector2 Wave(float part) { return {part, std::sin(part * 2 * Pi)}; }
// The radius shrinks from 1 to 0.3 over 1.6 turns.
static Vector2 Spiral(float part) { return Around(part * 1.6f) * (1 - 0.7f * part); }

// Rows are picked by index, not by TireID, which starts at 1: index 12 is the row with TireID 13.
List<AILogic::Tires> AILogic::dataList = {
    {1, 0, Curve(33, -228, 239, -195, 222, Loop)},
    {2, 3, {{-207, 210}, {-207, -200}, {-175, -212}, {190, -212}, {212, -181}, {212, 219}, {189, 226}, {-186, 226}}},
    {3, 6, {{-345, 130}, {-345, -130}, {-260, -212}, {260, -212}, {345, -130}, {345, 130}, {260, 212}, {-260, 212}, {-343, 135}}},
    {4, 4, {{-40, 210}, {-182, -170}, {220, -170}, {-2, 195}}},
    {5, 7, {{-223, 60}, {-215, 24}, {0, 20}, {216, 26}, {228, 58}}},
    {6, 8, Curve(30, -355, 340, -161, 125, Wave)},
    {7, 7, Curve(30, -310, 316.5f, -114, 130, Arch)},
    {8, 0, Curve(28, -158, 179, -168, 153, Loop)},
    {9, 8, {{-343, 19}, {346, 95}, {339, -55}, {-327, 10}}},
    {10, 6, Curve(28, -201, 185, -150, 211, Loop)},
    {11, 4, {{-255, 90}, {187, 80}, {-150, -159}, {-10, 226}, {110, -150}, {-240, 70}}},
    {12, 2, Curve(14, -82, 111, -76, 78, Loop)},
    {13, 9, {{-297, 54}, {-268, 32}, {-226, 17}, {-182, 0}, {182, 0}, {226, 17}, {268, 32}, {297, 54}}},
    {14, 7, {{-350, 40}, {-350, -40}, {-320, -60}, {320, -60}, {350, -40}, {350, 40}, {320, 60}, {-320, 60}}},
    {15, 5, Curve(27, -271, 203, -179, 198.5f, Loop)},
    {16, 8, Curve(28, -334, 297, -135, 136, Wave)},
    {17, 6, Curve(29, -262, 240, -145, 131, NearlyLoop)},
    {18, 6, Curve(34, -329, 93, -175, 96, Spiral)},
    {19, 7, Curve(20, -254, 337, -123, 141, Arch)},
    {19, 7, Curve(20, -254, 337, -123, 141, Arch)},
};
constexpr int SlowestOnGround = 12;

static int AnyShape() { return Random::Range(0, AILogic::dataList.count()); }
template<class F> static int AnyShapeThat(F fits) {
    // The number of tries is limited so that a condition no row meets can't hang the game; row 0
    // is then the answer.
    for (int i = 0; i < 1000; ++i)
        if (int shape = AnyShape(); fits(AILogic::dataList[shape].fspeed)) return shape;
    return 0;
}

void AILogic::ChangeTire(int shape) {
    auto& table = dataList[shape];
    // FR has to be empty before the next wheel is built under it, because wheels are reached as
    // the first child of their holder.
    if (HasWheels()) DropWheels();
    swimPower = table.fspeed;
    ftime = 0;
    changetime = Random::Range(5.f, 10.f);
    if (Chasemode) {
        // A chase adds 5 to the row's class, so class 6 drives as 11, and the wheels are replaced
        // sooner.
        swimPower += 5;
        changetime = Random::Range(3.f, 5.f);
    }
    transPos = table.Point;
    // TireCreate takes segments, one fewer than points: a row of 4 points passes 3, and the 1 is
    // added again there.
    TireCreate(transPos.count() - 1);
}

void AILogic::TireCreate(int count) {
    auto wheel = Scribble(std::min(count + 1, transPos.count()), 0.6f);
    countdown = startmove = true;
    MountWheels(wheel, swimPower);
}

// A burnt wheel is soon replaced.
void AILogic::BurnAxle(Ref<Transform> right, Ref<Transform> left) {
    // Sticks and bend fillers both count as pieces. The row with TireID 4 makes 3 sticks and 2
    // fillers, and 5 are too few to burn. A wheel of 20 pieces keeps 11.
    int pieces = right->child(0)->childCount();
    if (pieces <= 8) return;
    Burn(right, left, pieces / 2 + 1);
    ftime = 0;
    changetime = Random::Range(0.5f, 3.f);
}

// ---- its mind ------------------------------------------------------------------------------------------------------------------

void AILogic::Awake() { Game()->aicaozuo = Ref(this); }
void AILogic::Start() {
    countdown = false;
    firstdraw = true;
    ftime = 0;
    // Above 0, so that the timer can't fire while ftime still waits at 0 for the first wheels.
    changetime = 5;
}
void AILogic::Onset() {
    Bind(Game()->ai, false);
    swimPower = 0;
}

void AILogic::Update() {
    if (!Car) return;
    const bool stopped = LunTaiScr::AItype == LunTaiScr::Stopped;
    // clear is swapped to false here, so the teardown is scheduled once although this runs every
    // frame.
    if (stopped && std::exchange(clear, false)) CallLater("ClearRig", 1);
    // ftime passes 1 shortly after each change of wheels and then again every 120 frames, so the
    // gap is also checked soon after a change.
    if (Game()->changjcaozuo->reachend) Chasemode = Waitmode = false;
    else if (ftime % 120 == 1) OnDismode();
    if (countdown && !stopped) ++ftime;

    if (CountDown::fSecond == 2 && firstdraw) {
        firstdraw = false;
        ChangeTire(AnyShape());
    } else if (changetime * 60 <= float(ftime)) {
        if (Waitmode || Chasemode) OnchangeTire();
        else if (fastmode) Onfastmode();
        else if (!ReachEnd::Aistop) ChangeTire(AnyShape());
    }
    if (!startmove) return;
    if (CountDown::CountOver && !ReachEnd::Aistop) HoldLane();
    if (isFly) FlyStart();
}

// How far the two are apart, looked at every two seconds.
void AILogic::OnDismode() {
    const Vector3 player = Game()->changjcaozuo->Car->position(), own = Car->position();
    // The sideways distance is left out. With the factor 10, a gap of 2 along z counts as 20,
    // where a chase can begin.
    const float apart = Vector2(player.y - own.y, player.z - own.z).length() * 10;
    const bool ahead = own.z > player.z, behind = player.z > own.z;
    // Modes begin and end at different distances so that the bike doesn't flip between them: a
    // chase begins 20 behind and ends 5 ahead, waiting begins 25 ahead and ends at 15.
    if (apart >= 20 && behind && !Chasemode) {
        Chasemode = true;
        Waitmode = false;
        OnchangeTire();
    } else if (apart >= 25 && ahead && !Waitmode) {
        Chasemode = false;
        Waitmode = true;
        OnchangeTire();
    } else if (Waitmode && (!ahead || apart <= 15)) {
        Waitmode = false;
        ChangeTire(AnyShape());
    } else if (ahead && apart >= 5 && Chasemode) {
        // The wheels stay on, with their chase bonus, until the next change.
        Chasemode = false;
    }
    if (LunTaiScr::AItype == LunTaiScr::Flight && !ahead) Waitmode = false;
}

void AILogic::OnchangeTire() {
    if ((!Waitmode && !Chasemode) || LunTaiScr::AItype == LunTaiScr::Stopped) return;
    const int terrain = LunTaiScr::AItype;
    // On the ground the speed class isn't consulted: waiting takes one fixed row, chasing a row
    // from the head of the table.
    if (terrain == LunTaiScr::Ground) return ChangeTire(Waitmode ? SlowestOnGround : Random::Range(0, 3));
    const bool afloat = terrain == LunTaiScr::Water || terrain == LunTaiScr::Flight;
    // On water and in flight the two modes lie further apart, at class 4 or less and 8 or more; on
    // the remaining terrain they meet between 5 and 6.
    const float slow = afloat ? 4 : 5, fast = afloat ? 8 : 6;
    ChangeTire(AnyShapeThat([&](float speed) { return Waitmode ? speed <= slow : speed >= fast; }));
}
void AILogic::Onfastmode() {
    ChangeTire(AnyShapeThat([](float speed) { return speed >= 7; }));
}
void AILogic::StartsuperAI() {
    if (LevelData::Getdata().AIkNum == 0 || fastmode) return;
    LogInfo("进入难度关卡------------------");
    if (Game()->leveNum <= 8) return;
    // The flag makes later timer changes pick fast rows too; the call below swaps the wheels at
    // once.
    fastmode = true;
    Onfastmode();
}

// ---- its end -------------------------------------------------------------------------------------------------------------------

void AILogic::StopMove() {
    Game()->aiover = true;
    Bike::StopMove();
    // From here on Update neither holds the lane nor picks ordinary random wheels.
    ReachEnd::Aistop = true;
}
void AILogic::ClearRig() {
    LogInfo("清空AI刚体");
    Bike::ClearRig();
}
void AILogic::SetFly(bool fly) {
    if (isFly != fly) LogInfo(fly ? "一直11111111111111规制ai" : "一直22222222222222规制ai");
    Bike::SetFly(fly);
}

}
