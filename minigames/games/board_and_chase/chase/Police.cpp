#include "minigames/games/board_and_chase/chase/Police.h"
#include "minigames/host/components/Music.h"

DESCRIBE(Chase::MusicManager, Chase::SingletonMono) { FIELDS(clips) }
DESCRIBE(Chase::PlayerController, Chase::BaseController) { STATE(isChoose) }
DESCRIBE(Chase::PoliceManager, Chase::SingletonMono) { FIELDS(polices) }

namespace Chase {

constexpr float DropRadius = 60;

void PlayerController::Awake() {
    BaseController::Awake();
    eventTrigger = object->NeedComponent<EventTrigger>();
    BindEventTrigger(PointerHook::Down, &PlayerController::Press);
    BindEventTrigger(PointerHook::Drag, &PlayerController::Drag);
    BindEventTrigger(PointerHook::Up, &PlayerController::Release);
}

void PlayerController::BindEventTrigger(PointerHook type, void (PlayerController::*callBack)()) {
    eventTrigger->Add(type, [self = Ref(this), callBack](std::shared_ptr<PointerEvent>) { (self.get()->*callBack)(); });
}

void PlayerController::Feedback(Sound sound) {
    using tq::MiniGameBase::MiniVibration;
    MiniVibration::PlayPreset(MiniVibration::PresetType::LightImpact);
    Instance<MusicManager>()->PlayMusic(sound);
}

void PlayerController::move(Ref<MovePoint> point) {
    BaseController::move(point);
    Feedback(Moved);
}

void PlayerController::Choose(bool chosen) {
    if (chosen == isChoose) return;
    isChoose = chosen;
    NowPoint->ChangeBKPoint(chosen);
    ShowChosen();
}

void PlayerController::Press() {
    if (isChoose) return;
    OfferMoves();
    Instance<PoliceManager>()->ChangeChoose(this);
    Feedback(Selected);
}

void PlayerController::Drag() {
    moving_.Kill();
    Vector2 local;
    if (UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform->parent()), Input::pointerPosition(), Instance<Referee>()->UICamera,
                                       local))
        rectTransform()->anchoredPosition(local);
}

// One that has lost the selection meanwhile can't move, and must not stay where it was dropped.
void PlayerController::Release() {
    for (auto point : NowPoint->canMovePointList)
        if (isChoose && Vector2::Distance(point->rectTransform()->anchoredPosition(), rectTransform()->anchoredPosition()) < DropRadius)
            return Instance<PoliceManager>()->MovePolice(point);
    rectTransform()->anchoredPosition(NowPoint->rectTransform()->anchoredPosition());
}

TweenSequence PlayerController::Hop() {
    constexpr float height = 15;
    auto hop = Tweens::Sequence();
    hop.AppendInterval(0.5f)
        .Append(Tweens::LocalMoveY(transform, height, 0.1f).SetRelative())
        .Append(Tweens::LocalMoveY(transform, -height, 0.5f).SetRelative())
        .SetTarget(transform);
    return hop;
}

void PoliceManager::ChangeChoose(Ref<PlayerController> player) {
    for (auto& police : polices) police->Choose(false);
    player->Choose(true);
}

void PoliceManager::ClearAllChoose() {
    for (auto& police : polices) {
        police->Choose(false);
        police->NowPoint->canMovePointList.clear();
    }
}

bool PoliceManager::CheckAllPoliceCanMove() {
    const bool any = std::ranges::any_of(polices, [](auto& police) {
        police->OfferMoves();
        return !police->NowPoint->canMovePointList.empty();
    });
    ClearAllChoose();
    return any;
}

void PoliceManager::MovePolice(Ref<MovePoint> point) {
    for (auto& police : polices) {
        if (!police->isChoose || !police->NowPoint->canMovePointList.Contains(point)) continue;
        ClearAllChoose();
        police->move(point);
        Instance<Referee>()->isPlayerMove = true;
    }
}

}
