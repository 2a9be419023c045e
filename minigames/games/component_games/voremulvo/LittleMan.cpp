#include "minigames/games/component_games/voremulvo/LittleMan.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "minigames/games/component_games/voremulvo/Level.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoLittleMan, trelm::TrelmMono) {
    FIELDS(manId, maxNotInScreenTime)
    STATE(player, pnode, resPoint, lastPoint, moveTime, isArrived, notInScreenTime, isInScreen, isFail, curLevel)
    VIEWS(mans)
    METHODS(Move1, Move, InSideScreen)
}

namespace DezoroRevo::VoRemulvo {

List<Ref<VoRemulvoLittleMan>> VoRemulvoLittleMan::mans() const {
    if (!curLevel) return {};
    return curLevel->littleMans;
}

void VoRemulvoLittleMan::Start() {
    transform->child(0)->object->SetActive(false);
    curLevel = CurrentLevel();
    if (!curLevel) return;
    player = curLevel->player;
    StartRoutine(Appear());
    StartRoutine(SetOut());
}

Routine VoRemulvoLittleMan::Appear() {
    co_await Seconds(0.05f);
    transform->child(0)->object->SetActive(true);
    transform->position(player->highestPoint->transform->position());
}

Routine VoRemulvoLittleMan::SetOut() {
    co_await Seconds(Random::Range(0.5f, 1.f));
    Move1(player->highestPoint);
}

void VoRemulvoLittleMan::WalkTo(const Ref<VoRemulvoPoint>& point, Callback<void()> then) {
    const Vector3 goal = point->transform->position();
    if (Vector3::Dot(goal - transform->position(), transform->right()) < 0) transform->Rotate({0, 180, 0});
    Tweens::MoveTo(transform, goal, moveTime).OnComplete(then);
}

void VoRemulvoLittleMan::Reach(const VoRemulvoPoint& point) {
    if (point.type == EPointType::Finish) {
        isArrived = true;
        if (auto animator = GetComponentInChildren<Animator>()) animator->Play("cheer");
    }
    moveTime = player->highestPoint == &point ? 1.5f : 0.5f;
}

void VoRemulvoLittleMan::Move1(Ref<VoRemulvoPoint> point) {
    if (!isArrived) WalkTo(point, [self = Ref(this), point] { self->Climb(point); });
}

void VoRemulvoLittleMan::Climb(Ref<VoRemulvoPoint> point) {
    if (!object->active()) return;  // it went with a burnt point
    auto candidates = point->listConPoints;
    std::erase_if(candidates, [](auto& candidate) { return !candidate->object->active(); });
    if (lastPoint && candidates.count() > 1) candidates.Remove(lastPoint);
    const Vector3 here = point->transform->position(), upwards = player->highestPoint->transform->position() - here;
    float least = 360;
    for (auto& candidate : candidates) {
        const float angle = Vector3::Angle(candidate->transform->position() - here, upwards);
        if (angle < least) {
            least = angle;
            resPoint = candidate;
        }
    }
    lastPoint = point;
    Reach(*point);
    if (!resPoint) return;
    transform->SetParent(resPoint->transform);
    Move1(resPoint);
}

void VoRemulvoLittleMan::Move(Ref<VoRemulvoPoint> point) {
    if (!isArrived) WalkTo(point, [self = Ref(this), point] { self->FollowBar(point); });
}

void VoRemulvoLittleMan::FollowBar(Ref<VoRemulvoPoint> point) {
    Reach(*point);
    if (point->listConLines.empty()) return;
    const auto highest = std::ranges::max(point->listConLines, {}, [](auto& bar) { return bar->middle().y; });
    pnode = {highest->m_startPoint, highest->m_endPoint, highest, highest->middle()};
    resPoint = resPoint == pnode.startPoint ? pnode.endPoint : pnode.startPoint;
    transform->SetParent(highest->transform);
    Move(resPoint);
}

void VoRemulvoLittleMan::InSideScreen() {
    const Vector3 place = player->mainCamera->WorldToViewportPoint(transform->position());
    isInScreen = place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
}

void VoRemulvoLittleMan::Update() {
    if (isFail || !player) return;
    InSideScreen();
    notInScreenTime = isInScreen ? 0 : notInScreenTime + Time::frameTime();
    if (notInScreenTime <= maxNotInScreenTime) return;
    isFail = true;
    if (curLevel->IsNobodyLeft()) curLevel->GameFail();
}

}
