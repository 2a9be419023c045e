#include "minigames/games/board_and_chase/chase/Scenery.h"
#include "engine/animation/animator.h"
#include "engine/physics/physics2d.h"

DESCRIBE(RoTrovadin::MusicManager, Chase::MusicManager) { METHODS(StopMusic) }
DESCRIBE(RoTrovadin::SpriteManager, Chase::SingletonMono) { FIELDS(grandmaSprites, boxSprites, hideBoxSprites, lightsSprites, part2Bk) }
DESCRIBE(RoTrovadin::CameraManager, Chase::SingletonMono) { FIELDS(mainCam, uiCam) }
DESCRIBE(RoTrovadin::Interactive, Chase::Member) {
    FIELDS(imgCar, part1, part2, Grandma, Grandma2)
    STATE(canCarClick, clickInterval1, clickInterval2, clickInterval3, clickInterval4)
    METHODS(CarClick)
}

namespace RoTrovadin {

constexpr int CarSound = 6;  // those of the decorations follow
constexpr float DecorationRest = 0.4f;

void MusicManager::Start() {
    source_ = object->AddComponent<AudioSource>();
    source_->volume = Instance<LevelEnter>()->entry->SoundVolume();
}

void MusicManager::PlayMusic(int index) {
    source_->clip(clips[index]);
    source_->Play();
}

void MusicManager::StopMusic() {
    if (source_) source_->Stop();
}

void Interactive::Start() {
    rectTransform()->anchoredPosition({});
    transform->localPosition({transform->localPosition().x, transform->localPosition().y, -2});
    const bool second = Instance<LevelController>()->skin() == 1;
    part2->SetActive(second);
    if (second) {
        GetComponent<Image>()->sprite(Instance<SpriteManager>()->part2Bk);
        part1->SetActive(false);
    } else Grandma2->SetActive(false);
    if (!Instance<Chase::Referee>()->grandmas.empty()) (second ? Grandma2 : Grandma)->SetActive(false);
}

void Interactive::Update() {
    const std::pair<const char*, float&> decorations[] = {
        {"3", clickInterval1}, {"5", clickInterval2}, {"1", clickInterval3}, {"2", clickInterval4}};
    for (auto& [name, rest] : decorations)
        if (rest > 0) rest -= Time::frameTime();
    if (!Input::ButtonDown() || Instance<LevelEnter>()->isGameOver()) return;

    const Ray ray = Instance<CameraManager>()->mainCam->ScreenPointToRay(Input::pointerPosition());
    auto hit = Physics2D::Raycast(Vector2(ray.origin), Vector2(ray.direction), 100, LayerMask({"L12"}));
    auto animator = hit ? hit.collider->GetComponent<Animator>() : nullptr;
    if (!animator || animator->CurrentState().normalizedTime < 1) return;
    LogInfo(Format("{}", animator->CurrentState().normalizedTime));
    for (int sound = CarSound; auto& [name, rest] : decorations) {
        ++sound;
        if (animator->name() != name || rest > 0) continue;
        Instance<MusicManager>()->PlayMusic(sound);
        rest = DecorationRest;
        animator->SetTrigger("Press");
    }
}

void Interactive::CarClick(std::shared_ptr<PointerEvent>) {
    LogInfo("1");
    if (!std::exchange(canCarClick, false)) return;
    Instance<MusicManager>()->PlayMusic(CarSound);
    Tweens::ScaleTo(imgCar->transform, Vector3::one * 0.8f, 0.2f).SetLoops(2, LoopKind::Yoyo).OnComplete([self = Ref(this)] {
        self->canCarClick = true;
    });
}

}
