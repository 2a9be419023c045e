#include "minigames/games/line_drawing/meridole/Dastimor.h"
#include "engine/animation/tween.h"
#include "minigames/games/line_drawing/meridole/Guide.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Dastimor::DastimorEnter, Meridole::Entry) { VIEWS(Instance) }
DESCRIBE(Dastimor::DastimorLevelEnter, Meridole::MeridoleLevelEnter) {}
DESCRIBE(Dastimor::SoundManager, Meridole::SoundManager) {}
DESCRIBE(Dastimor::DrawLines, Meridole::DrawLines) {}
DESCRIBE(Dastimor::MonsterMove, Meridole::MonsterMove) { METHODS(Rotate) }
DESCRIBE(Dastimor::GameDetermine, Meridole::GameDetermine) {}
DESCRIBE(Dastimor::CountDown, Meridole::CountDown) { METHODS(Timer) }
DESCRIBE(Dastimor::Hand, Component) { FIELDS(line) }

namespace Dastimor {

// What is the same in both.
#define SHARED(T) kits::CarryClass(classOf<Meridole::T>, "Dastimor." #T);
static const bool shared = [] {
    SHARED(GetPath)
    SHARED(playerpos)
    SHARED(WallMove)
    SHARED(ScaleAnim)
    SHARED(location)
    SHARED(firework)
    SHARED(GSDir)
    SHARED(SoundType)
    return true;
}();

void DastimorLevelEnter::Furnish(Ref<Transform> player) {
    player->localPosition({0, 0, 0.75f});
    player->localScale({10, 10, 10});
    player->localEulerAngles({0, 180, 0});
}

void DastimorLevelEnter::GameFail() {
    if (!std::exchange(gameFlag, false)) return;
    back = true;
    SoundManager::Ins()->PlaySoundByType(Meridole::SoundType::Dead);
    DelayFail();
}

// ---- drawing ---------------------------------------------------------------------------------------------------------------------

void DrawLines::Press() {
    Meridole::DrawLines::Press();
    if (root->isdown) PlayDrawing();
}

void DrawLines::Harden(Ref<Transform> stroke) {
    for (auto& piece : stroke->children()) {
        auto solid = piece->child(0)->object;
        if (solid->GetComponent<BoxCollider>()) continue;
        auto box = solid->AddComponent<BoxCollider>();
        box->size({1, 1, 2});
        box->center({0, 0, -0.7f});
    }
}

void DrawLines::MakeBody(Ref<SceneObject> stroke) {
    Sliding(stroke, 5);
    LogInfo(Format("{}ndraw", root->nDrawtime));
}

// ---- attackers -------------------------------------------------------------------------------------------------------------------

void MonsterMove::Rotate(Ref<Transform> transform, float fhorizontal, float fvertical, float fRotateSpeed) {
    const Vector3 way{fhorizontal, 0, fvertical};
    if (way != Vector3::zero) transform->rotation(Quaternion::Lerp(transform->rotation(), Quaternion::LookRotation(way), fRotateSpeed));
}

// ---- the figure ------------------------------------------------------------------------------------------------------------------

void GameDetermine::Start() {
    transPlayer = transform;
    root->playerAnim = GetComponent<Animator>();
}

void GameDetermine::Lose() {
    transform->child(3)->object->SetActive(true);
    Meridole::GameDetermine::Lose();
}

void CountDown::Timer() {
    const int seconds = int(--fSecond);
    texTimer->text(Format("{:02}:{:02}", seconds / 60, seconds % 60));
    if (fSecond <= 3) texTimer->color(Color::red);
    if (fSecond <= 0) root->CountOver = true;
}

void Hand::Start() {
    Tweens::Sequence()
        .Append(Tweens::LocalMoveTo(transform, {0.325f, -0.4f, 1.5f}, 1.5f).SetEase(Ease::Linear))
        .AppendInterval(0.5f)
        .SetLoops(-1)
        .SetTarget(this);
}
void Hand::Update() {
    if (!root->isdown) return;
    line->SetActive(false);
    object->SetActive(false);
}

}
