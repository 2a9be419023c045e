#include "engine/core/object.h"
#include "engine/math/color.h"
#include "engine/math/random.h"
#include <gmock/gmock.h>

using namespace engine;

TEST(Math, TurnsGoTheWayThatGamesExpect) {
    struct {
        Quaternion turn;
        Vector3 from, to;
    } cases[] = {
        {Quaternion::Euler(90, 0, 0), Vector3::forward, Vector3::down},
        {Quaternion::Euler(0, 90, 0), Vector3::forward, Vector3::right},
        {Quaternion::Euler(90, 90, 90), Vector3::right, Vector3::right},  // z, then x, then y
        {Quaternion::LookRotation(Vector3::left), Vector3::right, Vector3::forward},
        {Quaternion::LookRotation(Vector3::up), Vector3::forward, Vector3::up},
        {Quaternion::FromToRotation(Vector3::right, Vector3::left), Vector3::right, Vector3::left},
        {Quaternion::Slerp(Quaternion::Euler(0, 350, 0), Quaternion::Euler(0, 10, 0), 0.5f), Vector3::forward, Vector3::forward},
    };
    for (auto& c : cases) EXPECT_EQ(c.turn * c.from, c.to) << &c - cases;
}

TEST(Math, EulerAnglesReadBackAsTheSameTurn) {
    for (float x : {-90.f, -89.f, -30.f, 0.f, 90.f, 135.f, 180.f})
        for (int i = 0; i < 50; ++i) {
            auto turn = Quaternion::Euler(x, Random::Range(-360.f, 360.f), Random::Range(-360.f, 360.f));
            Vector3 read = turn.eulerAngles();
            for (int axis = 0; axis < 3; ++axis) ASSERT_TRUE(read[axis] >= 0 && read[axis] < 360);
            ASSERT_LT(Quaternion::Angle(turn, Quaternion::Euler(read)), 0.2f) << x;
        }
}

TEST(Math, EdgesThatRulesLeanOn) {
    for (Vector3 normal : {Vector3(0, 0, 3), Vector3(1, 2, 0)})
        for (Vector3 tangent : {Vector3::zero, normal, Vector3(5, 1, 1)}) {
            Vector3::OrthoNormalize(normal, tangent);
            EXPECT_NEAR(Vector3::Cross(normal, tangent).length(), 1, 1e-5);
        }
    EXPECT_EQ(RoundToInt(12.5f), 12);
    EXPECT_EQ(RoundToInt(13.5f), 14);
    EXPECT_EQ(Vector3(0.000009f, 0, 0).normalized().x, 0);
    EXPECT_EQ(Vector3::Angle({}, Vector3::up), 0);
    EXPECT_FLOAT_EQ(Vector2::SignedAngle(Vector2::up, Vector2::right), -90);
    EXPECT_EQ(Random::Range(3, 3), 3);
    EXPECT_GT(Random::Range(1, 1.5) + Clamp(0.5, 0, 1), 1.5f);
    EXPECT_EQ((Vector2Int{2, 3} * 0.5).y, 1.5f);
    static_assert(!std::is_assignable_v<Vector3, Vector3> && !std::is_assignable_v<Ref<Object>, Ref<Object>>);  // a property's copy
    EXPECT_EQ(Clamp(123456789., 0, 1e12), 123456789);
    EXPECT_FLOAT_EQ(Curve::EaseInOut(0, 0, 1, 1).Evaluate(0.25f), 0.15625f);
    Curve line;
    for (int i = 0; i < 9; ++i) line.AddKey(float(i), float(2 * i));
    for (float t = 0; t < 8; t += 0.3f) EXPECT_FLOAT_EQ(line.Evaluate(t), 2 * t);
    float speed = 1000;
    EXPECT_EQ(SmoothDamp(0, 1, speed, 1, 0.1f), 1);  // never beyond the target
    EXPECT_EQ(speed, 0);
}

TEST(Math, ColoursAsText) {
    for (auto [text, written] :
         {std::pair("#f80", "FF8800"), {"#12aBcD80", "12ABCD"}, {"Blue", "0000FF"}, {"ff8800", ""}, {"#12345", ""}}) {
        Color color;
        EXPECT_EQ(ParseColor(text, color) ? ColorText(color) : "", written);
    }
}
