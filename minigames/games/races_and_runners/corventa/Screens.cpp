#include "minigames/games/races_and_runners/corventa/Screens.h"
#include "framework/core/GameSchemeProxy.h"

using namespace engine;

DESCRIBE(Corventa::LevelView, kits::CourseView) {
    FIELDS(levelText, speedText, progressBg, progress)
    STATE(totalWidth)
    METHODS(UpdateProgress, OnUpdateSpeed, OnReset)
}
DESCRIBE(Corventa::GameEndView, kits::GameEndView) {}

namespace Corventa {

constexpr float Empty = -1;

void LevelView::Awake() {
    levelText->text(std::to_string(CorventaEnter::Instance()->Level));
    totalWidth = progressBg->rect().width;
    Fill(Empty);
    if (auto word = transform->Find("LevelGroup/text"))
        word->GetComponent<Text>()->text(Dravo::Common::GameSchemeProxy::Lang::Get(7706).value_or(""));
}
void LevelView::Fill(float width) { progress->sizeDelta({width, progress->sizeDelta().y}); }
void LevelView::UpdateProgress(float progressNum) { Fill(totalWidth * std::min(progressNum, 1.f)); }

void LevelView::OnUpdateSpeed(float oldSpeed, float speed, bool isUp) {
    _tweener.Complete();
    speedText->color(isUp ? Color::green : Color::red);
    auto shown = std::make_shared<float>(oldSpeed);
    auto show = [=, text = speedText](float v) {
        *shown = v;
        text->text(std::to_string(FloorToInt(v)));
    };
    _tweener =
        Tweens::Value([=] { return *shown; }, show, speed, 0.4f, speedText).OnComplete([text = speedText] { text->color(Color::white); });
}

void LevelView::OnReset() {
    _tweener.Kill();
    speedText->text("0");
    speedText->color(Color::white);
    Fill(Empty);
}

}
