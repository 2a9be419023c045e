#include "minigames/games/aim_and_shoot/silvanok/Hints.h"
#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Silvanok::JianUI, Component) { FIELDS(jianshunum) }
DESCRIBE(Silvanok::PaoTaiTishi, Component) { FIELDS(tex, texnode) }
DESCRIBE(Silvanok::TiShiYindao, Component) { FIELDS(shangtishi) }
DESCRIBE(Silvanok::XiaTishi, Component) { FIELDS(tex) }
DESCRIBE(Silvanok::Swing, Component) { FIELDS(numspeed) }
DESCRIBE(Silvanok::UpDownAni, Silvanok::Swing) { FIELDS(isdon) }
DESCRIBE(Silvanok::HuaDong, Silvanok::Swing) { FIELDS(nummin, nummax) }
DESCRIBE(Silvanok::Scaling, Silvanok::Swing) { FIELDS(img) }

namespace Silvanok {

using TinyStaticData::TinyLang;

constexpr int LastTutorialLevel = 2, SecondHintLevel = 5;

void JianUI::Awake() { Game().jianscr = this; }
void JianUI::ShowJian() { jianshunum->text(std::to_string(Game().jiannum)); }

void PaoTaiTishi::Awake() { Game().jiguantishi = this; }
void PaoTaiTishi::Start() {
    tex->text("");
    texnode->SetActive(false);
}
void PaoTaiTishi::ShowTishi() {
    texnode->SetActive(true);
    tex->text(TinyLang::Get(19810005));
}

void TiShiYindao::Awake() { Game().isshi = this; }
void TiShiYindao::Start() {
    GetComponentInChildren<Text>()->text(TinyLang::Get(19810003));
    if (Game().leveNum > LastTutorialLevel) OnHide();
}
void TiShiYindao::OnHide() {
    object->SetActive(false);
    shangtishi->SetActive(false);
    Game().isshi = nullptr;
}

void XiaTishi::Start() {
    int level = Game().leveNum;
    tex->text(TinyLang::Get(level == SecondHintLevel ? 19810002 : 19810004));
    object->SetActive(level <= LastTutorialLevel || level == SecondHintLevel);
}

float Swing::Step(float value, float rate, float low, float high) {
    float step = numspeed * Time::frameTime() * rate;
    if (value + step > high) numspeed = -1;
    else if (value + step < low) numspeed = 1;
    return step;
}

void UpDownAni::Awake() {
    miny = transform->position().y;
    maxy = miny + 10;
}
void UpDownAni::Update() {
    if (isdon) transform->Translate(Vector3::up * Step(transform->position().y, 10, miny, maxy), true);
}

void HuaDong::Update() {
    Vector3 place = transform->localPosition();
    transform->localPosition(place + Vector3::right * Step(place.x, 150, float(nummin), float(nummax)));
}

}
