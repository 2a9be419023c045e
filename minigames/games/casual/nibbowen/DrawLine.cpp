#include "minigames/games/casual/nibbowen/DrawLine.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::DrawLine, engine::Component) {
    FIELDS(pointer)
    STATE(BallOnLine, touchTheBorder, collidingPoints)
    METHODS(Draw)
}
DESCRIBE(NibbowenEnter::LinePoint, engine::Component) { FIELDS(startPoint, nextPoint, speed, timeToLerp, timeLerped, light, drawLine) }
DESCRIBE(NibbowenEnter::ButtonMy, engine::Component) {}

namespace NibbowenEnter {

constexpr float Gap = 1 / 1.5f, GapBehindWall = 0.5f;
constexpr int Dots = 15, DotsBehindWall = 3, DotsWithBoost = 25;
constexpr float DotSpeed = 1.25f;
constexpr float SideShift[] = {0, 1.5f, -1.5f};

static const int Borders = LayerMask({"L14"});

void DrawLine::Draw(Vector2 at) {
    for (int i = 0; i < Lines; ++i) Aim(i, at + Vector2(SideShift[i], 0));
}

void DrawLine::Aim(int i, Vector2 at) {
    const Vector2 from = mainscript::Instance->boxCatapult->transform->position(), way = (at - from).normalized();
    const auto first = Physics2D::Raycast(from, way, 100, Bubbles | Borders);
    BallOnLine[i] = first ? first.object->GetComponent<Ball>() : nullptr;
    touchTheBorder[i] = false;
    collidingPoints[i] = ends_[i] = first ? first.point : from + way * 10;
    if (!first || BallOnLine[i] || first.transform == creatorBall::Instance->TopBorder) return;
    const auto second = Physics2D::Raycast(first.point, {-way.x, way.y}, 1000, Bubbles);
    if (!second) return;
    BallOnLine[i] = second.object->GetComponent<Ball>();
    touchTheBorder[i] = true;
    ends_[i] = second.point;
}

void DrawLine::Show(bool on, Vector2 at) {
    auto main = mainscript::Instance;
    int dot = 0;
    if (on) {
        Draw(at);
        const Color color = main->lauchingBall->PictureColor();
        const Vector2 from = main->boxCatapult->transform->position();
        for (int i = 0; i < (main->lauchingBall->powerUp == Powerups::TRIPLE ? Lines : 1); ++i) {
            dot = Place(dot, from, collidingPoints[i], Gap, Dots, color);
            dot = Place(dot, collidingPoints[i], ends_[i], GapBehindWall, BoostVariables::AimBoost ? DotsWithBoost : DotsBehindWall, color);
        }
    }
    for (; dot < pointers_.count(); ++dot) pointers_[dot]->object->SetActive(false);
}

// The dots run along the line, each as far as to the next one's place. Returns the number of the next unused dot.
int DrawLine::Place(int dot, Vector2 from, Vector2 to, float gap, int most, Color color) {
    const float length = Vector2::Distance(from, to), begin = Repeat(Time::gameTime() * DotSpeed, gap);
    for (int k = 0; k < most && begin + gap * float(k) < length; ++k, ++dot) {
        if (dot == pointers_.count()) pointers_.Add(Instantiate(pointer, transform));
        auto& one = pointers_[dot];
        one->object->SetActive(true);
        one->transform->position(Vector2::Lerp(from, to, (begin + gap * float(k)) / length));
        one->color = color;
        one->transform->child(0)->object->SetActive(BoostVariables::AimBoost);  // its glow
    }
    return dot;
}

void ButtonMy::OnMouseDown() {
    if (!IsPointerOverUI() && GameEvent::GameStatus() == GameState::Playing) mainscript::Instance->ChangeBoost();
}

}
