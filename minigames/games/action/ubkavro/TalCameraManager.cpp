#include "minigames/games/action/ubkavro/TalCameraManager.h"
#include "engine/draw/screen.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::TalCameraManager, Component) {
    FIELDS(m_Yoffset, m_Xoffset, secenes, WaveDurTime, WaveTimes, originePos)
    METHODS(RestCamera, ShockCamera)
}

namespace DezoroRevo::UbKavro {

static Vector3 Hero() { return TalCharacterManager::Instance->KeyRoles->position(); }

void TalCameraManager::Start() {
    camera_ = GetComponent<Camera>();
    RoutineManager::DoRoutine(FirstPlace());
}

Routine TalCameraManager::FirstPlace() {
    while (!TalScenesManager::Instance->m_curLever) co_await NextFrame();
    RestCamera();
}

void TalCameraManager::RestCamera() {
    StopAllRoutines();  // a jolt would carry it back to the old room
    const Vector3 hero = Hero();
    transform->position({hero.x, transform->position().y, hero.z - m_Yoffset});
    secenes = TalScenesManager::Instance->m_curLever;
    auto marks = secenes->transform->Find("map/location");
    right_ = marks->Find("right");
    left_ = marks->Find("left");
    up_ = marks->Find("up");
    down_ = marks->Find("down");
}

void TalCameraManager::Update() {
    if (!secenes) return;
    constexpr float Beyond = 2;  // of the room's marks
    const int width = Screen::width, height = Screen::height;
    const Vector3 hero = Hero(), seen = camera_->WorldToScreenPoint(hero);
    auto edge = [&](int x, int y, Vector3 mark) {  // what lies there on the screen, as far away as the mark
        return camera_->ScreenToWorldPoint({float(x), float(y), Vector3::Distance(transform->position(), mark)});
    };

    const Vector3 right = right_->position(), left = left_->position(), up = up_->position(), down = down_->position();
    const bool across = seen.x > float(width / 3 * 2) ? edge(width, height, right).x <= right.x + Beyond
                                                      : seen.x <= float(width / 3) && edge(0, height, left).x > left.x - Beyond;
    if (across) {
        Vector3 place = transform->position();
        place.x = Lerp(place.x, hero.x, Time::frameTime() * 0.8f);
        transform->position(place);
    }
    const bool along = seen.y > float(height / 5 * 4) ? edge(width / 2, height, up).z > down.z + Beyond
                                                      : seen.y < float(height / 5) && edge(width / 2, 0, down).z > down.z - Beyond;
    if (along) {
        const Vector3 place = transform->position(), goal(place.x, place.y, hero.z - m_Yoffset);
        transform->position(Vector3::MoveTowards(place, goal, (Vector3::Distance(place, goal) * 0.05f + m_Xoffset) * Time::frameTime()));
    }
}

void TalCameraManager::ShockCamera() {
    if (Running(jolt_)) return;  // a jolt on a jolt would leave the camera beside its place
    originePos = transform->position();
    WaveTimes = 4;
    jolt_ = StartRoutine(Shake(WaveDurTime, WaveTimes));
}

Routine TalCameraManager::Shake(float seconds, int limit) {
    constexpr float Strength = 0.05f;
    float side = 1;
    for (int count = 1; seconds > 0 && count < limit; ++count) {
        side = -side;
        transform->position(originePos + Vector3::right * std::sin(side) * Strength);
        co_await NextFrame();
        seconds -= Time::frameTime();
    }
    transform->position(originePos);
}

}
