#include "minigames/games/rope_and_water/pellivar/UIControls.h"
#include "engine/math/random.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Pellivar::BtnAni, Component) {
    FIELDS(obg, obg1, obg2)
    METHODS(ShowCai, ShowShuaCai)
}
DESCRIBE(Pellivar::BtnScr, Component) {
    FIELDS(obg1, obg2, obg3, shutex, typenum, typegeshu, bntcai)
    METHODS(OnClickThis, AiOnClick, ReturnType, GetNumber, ShowCai, ShuaCai, AniPlay)
}
DESCRIBE(Pellivar::UIControls, Component) {
    FIELDS(shitou, luosi, haimian, shuabtn, btn1, btn2, imgs, playtex, aitex, jindu1tex, jindu2tex, jindu3tex, jindu4tex, shouzhi, btnss)
    STATE(isshua, jin1, jin2, jin3, jin4, ishui, isding)
    METHODS(Playercaozuo, AIcaozuo, ShuaHui, ShuaLiang, ShuaXin, Xinshua, OnsetA, OnsetB, Huibtn, Liangbtn, OnDingzhu, JieDing)
    METHODS(ShowJind1, ShowJind2, ShowJind3, ShowJind4, Shangyi)
}
DESCRIBE(Pellivar::TimeScr, Component) {
    FIELDS(tex, timenum1, timenum2)
    METHODS(SubTime)
}

namespace Pellivar {

constexpr Color Bright{1, 1, 1}, Grey{0.5f, 0.5f, 0.5f};

// ---- a button's picture ----------------------------------------------------------------------------------------------------------

constexpr float PictureHeight = 110;

void BtnAni::ShowCai(int typenum) { obg1->sprite(Game()->uikongzhi->imgs[typenum]); }

// Two pictures of any kind pass by before the right one.
void BtnAni::ShowShuaCai(int typenum) {
    if (!slide) rest = obg->localPosition().y;
    slide.Kill();  // of the last refresh
    Slide(3, typenum);
}
void BtnAni::Slide(int left, int typenum) {
    auto& pictures = Game()->uikongzhi->imgs;
    obg2->sprite(pictures[left > 1 ? Random::Range(0, 3) : typenum]);
    obg->localPosition({obg->localPosition().x, rest, obg->localPosition().z});
    slide = Tweens::LocalMoveY(obg, rest - PictureHeight, 0.2f).SetTarget(this).OnComplete([=, this] {
        obg1->sprite(obg2->sprite());
        obg->localPosition({obg->localPosition().x, rest, obg->localPosition().z});
        if (left > 1) Slide(left - 1, typenum);
    });
}

// ---- the material buttons --------------------------------------------------------------------------------------------------------

bool BtnScr::Choose(int turn) {
    if (Game()->zhuantai != turn) return false;
    Game()->dianjikuai = Ref(this);
    Game()->zhuantai = turn + 2;
    return true;
}
void BtnScr::OnClickThis() {
    if (!Choose(0)) return;
    PlaySound("9");
    Vector3 place = transform->position();
    Game()->cjcontrol->StarMove(place.x, place.y, place.z);
}
void BtnScr::AiOnClick() {
    if (!Choose(1)) return;
    Vector3 place = transform->position();
    Game()->cjcontrol->AiStarMove(place.x, place.y, place.z);
}

int BtnScr::GetNumber() const { return Clamp(typegeshu, -1000, 1000) * (typenum == 0 ? 6 : typenum == 1 ? 2 : -4); }

void BtnScr::Fill() {
    Vector2 material = Game()->GetCailiao();
    typenum = int(material.x);
    typegeshu = int(material.y);
    shutex->text(Format("X{}", typegeshu));
    if (auto change = transform->Find("numDec")) change->GetComponent<Text>()->text(std::to_string(GetNumber()));
}
void BtnScr::ShowCai() {
    Fill();
    bntcai->ShowCai(typenum);
}
void BtnScr::ShuaCai() {
    Fill();
    bntcai->ShowShuaCai(typenum);
}

// The two that wait move up into the picture's place; then the button is filled anew.
void BtnScr::AniPlay() {
    obg1->object->SetActive(false);
    const Vector3 first = obg2->position(), second = obg3->position();
    Tweens::MoveTo(obg2, obg1->position(), 0.3f);
    Tweens::MoveTo(obg3, first, 0.3f).SetTarget(this).OnComplete([=, this] {
        obg2->position(first);
        obg3->position(second);
        obg1->object->SetActive(true);
        ShowCai();
    });
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void UIControls::Awake() {
    Game()->uikongzhi = Ref(this);
    if (auto more = transform->Find("Dec2"); more && Game()->leveNum == 2) more->object->SetActive(true);
    for (auto& label : {jindu1tex, jindu2tex, jindu3tex, jindu4tex}) label->object->SetActive(false);
}

void UIControls::Start() {
    const bool tubes = Game()->isduoguan == 2;
    for (auto& button : {btn1, btn2}) button->object->SetActive(tubes);
    if (tubes) OnsetA();
    Playercaozuo();
    for (auto& button : btnss) {
        Game()->annius.Add(button);
        button->ShowCai();
    }
    if (Game()->leveNum <= 4) shuabtn->object->SetActive(false);
}

void UIControls::ShowTurn(Ref<Text> acting, Ref<Text> waiting) {
    using TinyStaticData::TinyLang;
    acting->text(TinyLang::Get(27510004));
    acting->color({0, 1, 0});
    waiting->text(TinyLang::Get(27510005));
    waiting->color(Bright);
}

void UIControls::ShuaHui() { shuabtn->GetComponent<Image>()->color(Grey); }
void UIControls::ShuaLiang() { shuabtn->GetComponent<Image>()->color(Bright); }

// New materials for the player's turn.
void UIControls::ShuaXin() {
    if (Game()->zhuantai != 0 || isshua) return;
    isshua = true;
    CallLater("Xinshua", 0.3f);
    Game()->cjcontrol->Shua();
    shouzhi->object->SetActive(false);
    for (auto& button : btnss) button->ShuaCai();
    Game()->cjcontrol->ShuaAiClick();
}

void UIControls::ChooseTube(int tube) {
    if (ishui || isding) return;
    PlaySound("9");
    Game()->cjcontrol->xu = tube;
    for (int i : {0, 1}) {
        auto mark = (i ? btn2 : btn1)->child(0);
        mark->GetComponent<Image>()->color(i == tube ? Bright : Grey);
        mark->localScale(Vector3::one * (i == tube ? 1 : 0.8f));
    }
}
void UIControls::Liangbtn() {
    ishui = false;
    ChooseTube(Game()->cjcontrol->xu == 1);
}
void UIControls::OnDingzhu() {
    if (isding) return;
    ChooseTube(Game()->cjcontrol->xu != 1);
    isding = true;
}

void UIControls::Show(Ref<Text> label, bool& attached, float amount, float full, Ref<Transform> anchor, bool red) {
    if (!std::exchange(attached, true)) {
        label->object->SetActive(true);
        label->transform->SetParent(anchor);
        label->transform->localScale(Vector3::one);
        label->transform->localPosition({});
    }
    constexpr float UnitsOfBottle = 1.25f;
    label->text(
        Format("<color={}>{:g}</color>/{:g}", red ? "#FF0000" : "#00FF15", std::min(amount, full) / UnitsOfBottle, full / UnitsOfBottle));
}

// ---- the clock -------------------------------------------------------------------------------------------------------------------

void TimeScr::Start() {
    timenum2 = 0;
    tex->text("03:00");
    CallLater("SubTime", 1);
}
void TimeScr::SubTime() {
    if (--timenum2 < 0) {
        if (--timenum1 < 0) return Game()->OverGame(false);
        timenum2 = 59;
    }
    tex->text(Format("0{}:{:02}", timenum1, timenum2));
    if (Game()->gametype != 2) CallLater("SubTime", 1);
}

}
