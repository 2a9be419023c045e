#include "minigames/games/line_drawing/meridole/GameDetermine.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Meridole::GameDetermine, Component) {
    STATE(transPlayer, nnum)
    METHODS(Playerlct)
}
DESCRIBE(Meridole::Couplayer, Component) {}
DESCRIBE(Meridole::CountDown, Component) {
    FIELDS(CountImage)
    STATE(texTimer, fSecond, fCount, canCount)
    VIEWS(CountOver)
    METHODS(TimeCount)
}

namespace Meridole {

int GameData::newlevel(int levelId) {
    static const std::set<int> up{3, 9, 10, 12, 83, 88, 90, 91, 95};
    if (levelId == 4 || levelId == 8 || (levelId > 18 && levelId < 81)) return 0;
    return up.contains(levelId) ? 3 : 2;
}

// ---- the couple ------------------------------------------------------------------------------------------------------------------

void GameDetermine::Start() {
    nnum = GameData::newlevel(root->levelId);
    const int figure = std::min(nnum, 2);
    for (int i = 0; i < 3; ++i) transform->child(i)->object->SetActive(i == figure);
    transPlayer = transform->child(figure);
    root->playerAnim = (figure == 2 ? transPlayer->child(0) : transPlayer)->GetComponent<Animator>();
}

void GameDetermine::Update() {
    if (Input::ButtonDown() && !root->CantDraw && nnum == 0) transPlayer->child(2)->object->SetActive(false);  // a hint
    if (!root->CountOver || root->Shows("Lose") || root->Shows("Win")) return;
    for (auto& figure : transPlayer->GetComponentsInChildren<Animator>()) figure->SetBool("Win", true);
    root->GameSuccess();
}

void GameDetermine::OnCollisionEnter(const Collision&) {
    if (root->canMove()) Lose();
}
void GameDetermine::Lose() {
    root->playerAnim->SetBool("Lose", true);
    root->GameFail();
}
void GameDetermine::Playerlct() { transform->position(root->wayPoint.Last()->position()); }

void Couplayer::OnCollisionEnter(const Collision&) {
    if (!root->canMove()) return;
    GetComponent<Animator>()->SetBool("Lose", true);
    root->GameFail();
}

// ---- the countdown ---------------------------------------------------------------------------------------------------------------

void CountDown::Start() {
    texTimer = GetComponent<Text>();
    texTimer->color(Color::white);
    Show(false);
}

void CountDown::Show(bool shown) {
    texTimer->enabled(shown);
    CountImage->enabled(shown);
    transform->parent()->GetComponent<Image>()->enabled(shown);
}

void CountDown::Update() {
    if (root->canMove() && std::exchange(canCount, false)) Begin();
    if (root->Shows("Lose") || root->Shows("Win")) root->CountOver = true;
    if (root->over()) CancelCalls();
}

void CountDown::Begin() {
    Show(true);
    TimeCount();
}

void CountDown::TimeCount() {
    fCount -= 0.1f;
    texTimer->text(std::to_string(std::lround(fCount)));
    CountImage->fillAmount(std::max(fCount, 0.f) / fSecond);
    if (fCount < 3.5f) texTimer->color(Color::red);
    if (fCount <= 0) root->CountOver = true;
    else CallLater("TimeCount", 0.1f);
}

}
