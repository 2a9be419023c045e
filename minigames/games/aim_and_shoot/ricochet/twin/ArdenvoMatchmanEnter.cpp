#include "minigames/games/aim_and_shoot/ricochet/twin/ArdenvoMatchmanEnter.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"

using namespace engine;

// Copies that differ in nothing but their namespace.
#define SAME(T)                     \
    namespace ArdenvoMatchman {     \
    class T : public Pemoski::T {}; \
    }                               \
    DESCRIBE(ArdenvoMatchman::T, Pemoski::T) {}
SAME(FXDieControl)
SAME(FXETRotation)
SAME(Rope)
SAME(BodyCollider2D)
SAME(LevelEnter)
SAME(Text2DOutline)

DESCRIBE(ArdenvoMatchman::CSVDataLoader, Pemoski::CSVDataLoader) { VIEWS(Instance) }
DESCRIBE(ArdenvoMatchman::ArdenvoMatchmanEnter, Pemoski::RicochetEnter) {
    STATE(s_levelInfo, s_commInfo, s_specialInfo)
    VIEWS(Instance)
    METHODS(InitInfo, Success)
}
DESCRIBE(ArdenvoMatchman::LevelGameController, Pemoski::LevelGameController) {
    STATICS(instance)
    STATE(backButton, restartButton)
    VIEWS(Instance)
    METHODS(AddUIButtonEvent, CloseButton)
}
DESCRIBE(ArdenvoMatchman::UIController, Component) {
    STATE(TopTip, CommonTip, SpecialTip)
    METHODS(InitTip)
}
DESCRIBE(ArdenvoMatchman::TestTagDebug, Component) {}

namespace ArdenvoMatchman {

static const bool carried =
    (race::Carry("ArdenvoMatchman",
                 {&classOf<race::Tweenable>, &classOf<Pemoski::TweenPosition>, &classOf<Pemoski::FXExplosion>, &classOf<Pemoski::FXUtils>,
                  &classOf<Pemoski::UIButton>, &classOf<race::Events>, &classOf<race::VectorUtils>}),
     true);

// ---- the entry ------------------------------------------------------------------------------------------------------------------

void ArdenvoMatchmanEnter::InitInfo(const std::string& levelInfo, const std::string& commInfo, const std::string& specialInfo) {
    s_levelInfo = levelInfo;
    s_commInfo = commInfo;
    s_specialInfo = specialInfo;
}

void ArdenvoMatchmanEnter::Open(int level, tq::Loader load, tq::Messager report) {
    RicochetEnter::Open(level, std::move(load), std::move(report));
    LoadLevel();
}

void ArdenvoMatchmanEnter::EndPlay() {
    const auto level = LevelGameController::instance;
    if (!level) return;
    level->isGameOver = true;
    level->player->GameOver();
}

// ---- the level ------------------------------------------------------------------------------------------------------------------

Ref<LevelGameController> LevelGameController::instance;

bool LevelGameController::TakeOver() {
    if (instance && !instance->dying()) return false;
    instance = Ref(this);
    return true;
}

void LevelGameController::Start() {
    isStartNovice = true;
    AddUIButtonEvent();
    KeepAcrossScenes(object);
    transform->rotation({});
}

void LevelGameController::AddUIButtonEvent() {
    auto buttons = uiGame->transform->Find("AREA Button");
    backButton = buttons->Find("BUTTON Back")->GetComponent<Pemoski::UIButton>();
    restartButton = buttons->Find("BUTTON Restart")->GetComponent<Pemoski::UIButton>();
    auto click = [](Ref<Pemoski::UIButton> b) {
        return [b] {
            if (b) b->GetComponent<AudioSource>()->Play();
        };
    };
    backButton->PointerClick.Add({Ref(this), &LevelGameController::Game_Quit});
    backButton->PointerClick.Add(click(backButton));
    restartButton->PointerClick.Add({Ref(this), &LevelGameController::ReLoadScene});
    restartButton->PointerClick.Add(click(restartButton));  // not heard: the restart takes the button along
}
void LevelGameController::CloseButton() {
    for (auto& b : {backButton, restartButton})
        if (b) b->object->SetActive(false);
}

void LevelGameController::DetectGameResult() {
    if (!isGameOver && !std::exchange(isDetectingGameResult, true)) Pemoski::LevelGameController::DetectGameResult();
}
void LevelGameController::Report(bool won) {
    CloseButton();
    if (won) ArdenvoMatchmanEnter::Instance()->Success();
    else gaming->Fail();
}
void LevelGameController::Game_Quit() { gaming->GiveUp(); }
void LevelGameController::ReLoadScene() {
    player->GameOver();
    gaming->Again();
}

void UIController::Start() {
    TopTip = transform->Find("AREA Top/Level/TEXT Level")->GetComponent<Text>();
    CommonTip = transform->Find("AREA Top/TEXT Tips")->GetComponent<Text>();
    SpecialTip = transform->Find("NoviceGuide/TEXT Tips")->GetComponent<Text>();
    InitTip();
}
void UIController::InitTip() {
    auto entry = ArdenvoMatchmanEnter::Instance();
    TopTip->text(entry->s_levelInfo);
    CommonTip->text(entry->s_commInfo);
    SpecialTip->text(entry->s_specialInfo);
}

}
