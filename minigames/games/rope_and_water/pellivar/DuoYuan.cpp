/*
 * Places the surface of the water or poison in one part of a bottle. Showset turns a level into a
 * height, asks GetXzhou how far sideways and how wide the surface is there, colours it and slides
 * it to its place. Each derived gauge brings a table for its own part, by shape and level, so that
 * the surface follows the outline of the glass.
 */
#include "minigames/games/rope_and_water/pellivar/DuoYuan.h"
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"

using namespace engine;

DESCRIBE(Pellivar::SurfaceGauge, Component) {
    FIELDS(numtype, yuana, maxgao, maxgaoss)
    METHODS(Showset, Hideyuan, Onset, GetXzhou)
}
DESCRIBE(Pellivar::DuoYuanA, Pellivar::SurfaceGauge) {}
DESCRIBE(Pellivar::DuoYuanB, Pellivar::SurfaceGauge) { METHODS(Getgao) }
DESCRIBE(Pellivar::DuoYuanC, Pellivar::SurfaceGauge) { METHODS(Getgao) }
DESCRIBE(Pellivar::DuoYuanD, Pellivar::SurfaceGauge) {}

namespace Pellivar {

void SurfaceGauge::Showset(float jindu, bool flag, float timenum) {
    // A tube's surface stops at maxgao: with maxgaoss 200 and maxgao 180, level 0.5 gives 100 and
    // level 0.95 gives 180 instead of 190.
    const float height = InChamber() ? maxgao * jindu : std::min(maxgaoss * jindu, maxgao);
    const Vector2 place = GetXzhou(jindu);
    yuana->object->SetActive(true);
    auto rect = As<RectTransform>(yuana);
    // place.y is the width. A positive Getgao is the ratio of height to width, so 60 wide at 0.3
    // makes 18 high; otherwise the height stays. The size changes at once, while the position
    // takes timenum.
    rect->sizeDelta({place.y, Getgao() > 0 ? place.y * Getgao() : rect->sizeDelta().y});
    yuana->GetComponent<Image>()->color(flag ? Game()->wateryuan : Game()->duyuan);
    if (!InChamber() && height == 0 && yuana->localPosition().y < 1) Hideyuan();
    Tweens::LocalMoveTo(yuana, {place.x, height, yuana->localPosition().z}, timenum).SetTarget(this).OnComplete([=, this] {
        if (InChamber() ? jindu >= 1 : height == 0) yuana->object->SetActive(!InChamber());  // a full chamber has no surface
    });
}

// Where each shape changes: from that level on, sideways and width.
using Shapes = std::map<int, List<Step<Vector2>>>;

// clang-format off
Vector2 DuoYuanA::GetXzhou(float level) const {
    // Each row holds from its level up to the next one, so the levels have to rise. Shape 6 at
    // level 0.5 is past 0.48 but not 0.68: 7.4 sideways, 130 wide.
    static const Shapes shapes{
        {6, {{0, {6.3f, 135}}, {0.42f, {6.3f, 130}}, {0.48f, {7.4f, 130}}, {0.68f, {9, 125}}, {0.78f, {7.7f, 130}}, {0.82f, {5, 143}},
              {0.88f, {-3.4f, 165}}, {0.92f, {-17, 195}}}},
        {7, {{0, {-17.6f, 190}}, {0.52f, {-18.7f, 190}}, {0.56f, {-17.8f, 190}}, {0.6f, {-18, 188}}, {0.64f, {-16, 185}},
              {0.7f, {-13.2f, 180}}, {0.74f, {-11, 175}}, {0.78f, {-8.2f, 170}}, {0.8f, {-6, 165}}, {0.85f, {-6.1f, 165}},
              {0.88f, {-7.5f, 168}}, {0.93f, {-9.6f, 172}}}},
    };
    // Shape 8 uses the rows of shape 7 here; in the tubes it has its own.
    return StepAt(shapes, numtype == 8 ? 7 : numtype, level);
}
Vector2 DuoYuanB::GetXzhou(float level) const {
    // Levels are shares of the height of tube 2, so tube 1 can pass 1 and then stays on its last
    // row. Shape 8 leans: its surface wanders from −58.1 to 3.5 as it rises.
    static const Shapes shapes{
        {6, {{0, {33, 88}}, {0.08f, {16, 75}}, {0.13f, {16.9f, 63}}, {0.18f, {9.3f, 66}}, {0.23f, {3.5f, 63}}, {0.28f, {2.6f, 63}},
              {0.32f, {0, 60}}}},
        {7, {{0, {0, 90}}, {0.08f, {6, 78}}, {0.13f, {0, 65}}, {0.58f, {0, 63}}}},
        {8, {{0, {-58.1f, 70}}, {0.03f, {-54.1f, 70}}, {0.08f, {-51.5f, 70}}, {0.13f, {-46.9f, 70}}, {0.18f, {-45.5f, 70}},
              {0.23f, {-41.6f, 70}}, {0.28f, {-38.4f, 70}}, {0.33f, {-36.1f, 70}}, {0.38f, {-33.8f, 68}}, {0.43f, {-29.9f, 68}},
              {0.48f, {-26.8f, 68}}, {0.53f, {-23.8f, 68}}, {0.58f, {-21.4f, 68}}, {0.63f, {-17.7f, 68}}, {0.68f, {-15.1f, 68}},
              {0.72f, {-10.4f, 68}}, {0.78f, {-9.6f, 68}}, {0.83f, {-5.7f, 68}}, {0.88f, {-3.4f, 68}}, {0.92f, {3.5f, 68}}}},
        {10, {{0, {-2, 88}}, {0.08f, {0, 85}}, {0.78f, {0, 76}}, {0.8f, {-2.2f, 98}}, {0.85f, {-5.4f, 148}}}},
    };
    return StepAt(shapes, numtype, level);
}
Vector2 DuoYuanC::GetXzhou(float level) const {
    // Here shape 7 leans, from 3.4 to −47.7. Shape 10 widens near the top, from 73 to 148.
    static const Shapes shapes{
        {6, {{0, {0, 52}}, {0.43f, {0, 55}}, {0.91f, {0, 68}}, {0.97f, {0, 70}}}},
        {7, {{0, {3.4f, 70}}, {0.08f, {0.7f, 68}}, {0.13f, {-4.5f, 68}}, {0.22f, {-6.8f, 68}}, {0.27f, {-10, 68}}, {0.32f, {-12.5f, 65}},
              {0.38f, {-15.4f, 65}}, {0.42f, {-18.3f, 65}}, {0.48f, {-21.2f, 65}}, {0.52f, {-23.5f, 65}}, {0.58f, {-26.4f, 65}},
              {0.62f, {-29.3f, 65}}, {0.68f, {-32.2f, 65}}, {0.72f, {-36.1f, 63}}, {0.78f, {-37.3f, 63}}, {0.82f, {-39.6f, 63}},
              {0.87f, {-40.7f, 63}}, {0.92f, {-44.8f, 63}}, {0.96f, {-47.7f, 63}}}},
        {8, {{0, {0, 88}}, {0.03f, {-2, 82}}, {0.08f, {-2.7f, 78}}, {0.13f, {1.3f, 68}}, {0.18f, {3.4f, 65}}}},
        {10, {{0, {2, 88}}, {0.08f, {0, 85}}, {0.6f, {1, 73}}, {0.65f, {-3.3f, 113}}, {0.68f, {5, 148}}}},
    };
    return StepAt(shapes, numtype, level);
}
Vector2 DuoYuanD::GetXzhou(float level) const {
    // Level 0 is the height of tube 2 and 1 the top of tube 1. The first widths carry on from the
    // last ones of DuoYuanB, such as 60 in shape 6 and 148 in shape 10; a change there needs one
    // here.
    static const Shapes shapes{
        {6, {{0, {0, 60}}, {0.78f, {0, 73}}}},
        {7, {{0, {0, 62}}}},
        {8, {{0, {0, 62}}, {0.5f, {6, 62}}}},
        {10, {{0, {0, 148}}}},
    };
    return StepAt(shapes, numtype, level);
}
// clang-format on

}
