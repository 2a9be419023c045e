#include "minigames/games/casual/kemsavromel/Screens.h"
#include "engine/draw/screen.h"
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
DESCRIBE(KemSavromel::Script::TextOutline, Component) {
    FIELDS(pixelSize, outlineColor, resolutionDependant, doubleResolution)
    STATE(textMesh)
    METHODS(GetOffset)
}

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

Vector3 TextOutline::GetOffset(int i) {
    static constexpr float x[] = {0, 1, 1, 1, 0, -1, -1, -1}, y[] = {1, 1, 0, -1, -1, -1, 0, 1};
    i = (i % 8 + 8) % 8;
    return {x[i], y[i], 0.05f};
}

void TextOutline::Start() {
    textMesh = GetComponent<TextMesh>();
    for (int i = 0; i < 8; ++i) {
        auto copy = CreateObject("outline", transform);
        copy->transform->localRotation(Quaternion::identity);
        copy->transform->localScale(Vector3::one);
        copies_.Add(copy->AddComponent<TextMesh>());
    }
}
void TextOutline::LateUpdate() {
    auto eye = Run() ? Run()->mainCamera : nullptr;
    if (!eye || !textMesh) return;
    const Vector3 s = eye->WorldToScreenPoint(transform->position());
    const bool large = resolutionDependant && (Screen::width > doubleResolution || Screen::height > doubleResolution);
    for (int i = 0; i < copies_.count(); ++i) {
        auto copy = copies_[i];
        copy->text = textMesh->text, copy->alignment = textMesh->alignment, copy->anchor = textMesh->anchor;
        copy->characterSize = textMesh->characterSize, copy->font = textMesh->font, copy->fontSize = textMesh->fontSize;
        copy->fontStyle = textMesh->fontStyle, copy->richText = textMesh->richText, copy->tabSize = textMesh->tabSize;
        copy->lineSpacing = textMesh->lineSpacing, copy->offsetZ = textMesh->offsetZ;
        copy->color = outlineColor;
        copy->color.a = textMesh->color.a * textMesh->color.a;
        copy->sortingLayerName = textMesh->sortingLayerName;
        copy->transform->position(eye->ScreenToWorldPoint(s + GetOffset(i) * (large ? 2 * pixelSize : pixelSize)));
    }
}

}
