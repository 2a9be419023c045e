#include "minigames/games/casual/kemsavromel/Screens.h"
#include "minigames/games/casual/kemsavromel/Player.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::UI::UIStart, Component) {
    FIELDS(TextTitle)
    METHODS(StartGame)
}
DESCRIBE(KemSavromel::Script::UI::UIMain, Component) { METHODS(ResetGame, BackGame) }
DESCRIBE(KemSavromel::Script::UI::UIHeadBar, Component) { FIELDS(YearsText, YearsTextTitle, Root) }
DESCRIBE(KemSavromel::Script::UI::UIBlood, Component) {
    FIELDS(BloodImage)
    METHODS(AddBlood)
}
DESCRIBE(KemSavromel::Script::UI::InscriptionStruct) { FIELDS(Text, Actor) }
DESCRIBE(KemSavromel::Script::UI::UIInscription, Component) {
    FIELDS(Text)
    STATE(Texts)
    METHODS(SpawnDamageText)
}
DESCRIBE(KemSavromel::Script::UI::UIFailed, Component) { METHODS(ResetGame) }
DESCRIBE(KemSavromel::Script::UI::UIChooseLevel, Component) { FIELDS(root, btn) }
DESCRIBE(KemSavromel::Script::TextOutline, kits::TextOutline) {}

namespace KemSavromel {

static Vector3 Above(const Ref<Transform>& t, float pixels) {
    Vector3 p = Run()->mainCamera->WorldToScreenPoint(t->position());
    return {p.x, p.y + pixels, 0};
}

void UIStart::StartGame() {
    Run()->LevelStart();
    auto screens = UIManager::Instance();
    screens->CloseUI(kem::UIType::UIStart);
    screens->OpenUI(kem::UIType::UIMain);
    screens->OpenUI(kem::UIType::UIHeadBar);
}

void UIHeadBar::Update() {
    auto crowd = Crowd();
    if (!crowd) return;
    YearsText->text(std::to_string(int(crowd->Years())));
    Root->position(Vector3::Lerp(Root->position(), Above(crowd->transform, 250), 0.5f));
}

static Routine Hide(Ref<SceneObject> text) {
    co_await Seconds(1);
    text->SetActive(false);
}

void UIInscription::SpawnDamageText(Ref<Transform> actor) {
    auto free = std::ranges::find_if(Texts, [](auto& one) { return !one.Text->activeSelf(); });
    if (free == Texts.end()) {
        auto made = Instantiate(Text, transform);
        made->GetComponentInChildren<engine::Text>()->text("10");
        Texts.Add({made, nullptr});
        free = Texts.end() - 1;
    }
    free->Actor = actor;
    free->Text->SetActive(true);
    StartRoutine(Hide(free->Text));
}
void UIInscription::Update() {
    for (auto& one : Texts)
        if (one.Text->activeSelf() && one.Actor) one.Text->transform->position(Above(one.Actor, 100));
}

}
