#include "minigames/games/board_and_chase/chase/Panels.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(RoTrovadin::GamePanel, Chase::SingletonMono) { FIELDS(txtLevel, txtTitle, txtPaTitle, sprites, lightSprites, failTip) }
DESCRIBE(RoTrovadin::TipPanel, Chase::SingletonMono) {
    FIELDS(txt, part1, part2, part3, part4)
    METHODS(Close)
}
DESCRIBE(RoTrovadin::Guide, Chase::SingletonMono) {
    FIELDS(id, tipText, canChoosePlayer, canMovePoint)
    STATE(index)
}
DESCRIBE(RoTrovadin::UIAdapter, engine::Component) {}

namespace RoTrovadin {
using TinyStaticData::TinyLang;

enum TextId { Title = 30810001, LevelCaption, TutorialMove, TutorialCatch, FirstTip, Prompt = 30810013, LastTip };

static void Breathe(Ref<Text> text, float seconds) {
    Tweens::ScaleTo(text->transform, Vector3::one * 0.8f, seconds).SetLoops(-1, LoopKind::Yoyo);
}

static void FitTablet(Ref<Transform> transform) {
    if (DeviceInfo::CurrentDevice() == DeviceInfo::DeviceType::iPad) transform->localScale(Vector3::one * 0.8f);
}

void GamePanel::Start() {
    txtLevel->text(Format("{}{}", TinyLang::Get(LevelCaption), Instance<LevelEnter>()->entry->ShownLevel()));
    for (auto title : {txtTitle, txtPaTitle}) title->text(TinyLang::Get(Title));
}

void TipPanel::Start() {
    object->SetActive(false);
    txt->text(TinyLang::Get(Prompt));
    if (const auto guide = Instance<Guide>(); guide && !guide->tutorial()) ShowPnael(guide->id);
}

void TipPanel::Update() {
    if (Input::ButtonDown()) Close();
}

void TipPanel::Close() {
    object->SetActive(false);
    if (const auto guide = Instance<Guide>()) guide->GetComponent<Image>()->enabled(false);
}

void TipPanel::ShowPnael(int index) {
    object->SetActive(true);
    Breathe(txt, 1);
    if (index < 2 || index > 6) return;
    auto card = std::array{part3, part1, part1, part2, part4}[index - 2];
    const int heading = FirstTip + 2 * (index - 2);
    card->SetActive(true);
    card->GetComponentInChildren<Text>()->text(index == 6 ? TinyLang::Get(LastTip)
                                                          : TinyLang::Get(heading) + "\n" + TinyLang::Get(heading + 1));
}

void Guide::Start() {
    for (int text : {TutorialMove, TutorialMove, TutorialCatch}) content.Add(TinyLang::Get(text));
    FitTablet(transform->parent());
    if (tutorial()) {
        tipText->text(content[index]);
        Breathe(tipText, 1.5f);
    }
    if (id == 4 || id == 5) return GetComponent<Image>()->enabled(false);
    _animator = GetComponent<Animator>();
    _animator->SetTrigger(std::to_string(id));
}

void Guide::UpdateGuide() {
    ++index;
    if (!tutorial()) return;
    _animator->SetInteger("index", index);
    if (index < content.count()) tipText->text(content[index]);
}

bool Guide::CheckChoose(Ref<Chase::PlayerController> player) const {
    return index >= canChoosePlayer.count() || canChoosePlayer[index] == player;
}

void Guide::CheckHide() {
    if (!tutorial() || index != 2) return;
    GetComponent<Image>()->enabled(false);
    tipText->enabled(false);
}

void UIAdapter::Start() { FitTablet(transform); }

}
