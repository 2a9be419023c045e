#include "minigames/games/climb_roll_run/orvinta/BanCiControl.h"

using namespace engine;

DESCRIBE(Orvinta::BanCiColor, Component) {
    FIELDS(yantype, _render, isspeed, istinetimezon, istinetime)
    METHODS(getTypeHong, getTypeHui, Bianse, BianHong, BianLan, BianHui)
}
DESCRIBE(Orvinta::Sting, Component) {
    FIELDS(isspeed, istinetimezon, istinetime, bancolor, citype, posui)
    METHODS(TuiDaoFlag, ZhaFlag, ZhaPo, FeiHui, RoatateBan, ZhuanA, ZhuanB)
}
DESCRIBE(Orvinta::BanCiScrAa, Orvinta::Sting) {}
DESCRIBE(Orvinta::BanCiScrBb, Orvinta::Sting) {}
DESCRIBE(Orvinta::BanCiControl, Component) {
    FIELDS(bancia, bancib)
    METHODS(Getistui, Zhaci)
}
DESCRIBE(Orvinta::AIBanCiColor, Orvinta::BanCiControl) {}
DESCRIBE(Orvinta::CiEff, Component) {
    FIELDS(caizhi)
    METHODS(OnShow, Hide)
}

namespace Orvinta {

static constexpr Color blue{0.2559f, 0.3075f, 0.6698f};

// ---- colour --------------------------------------------------------------------------------------------------------------------

void BanCiColor::Update() {
    if (getTypeHui() || (istinetime += 0.2f * Time::frameTime()) <= istinetimezon) return;
    istinetime = 0;
    Bianse();
}
void BanCiColor::Bianse() {
    if (getTypeHong()) BianLan();
    else if (!getTypeHui()) BianHong();
}
void BanCiColor::BianHong() { Become(1, {0.8962f, 0.1623f, 0.1479f}); }
void BanCiColor::BianLan() { Become(0, blue); }
void BanCiColor::BianHui() { Become(2, Color::white); }
void BanCiColor::Become(int type, Color color) {
    yantype = type;
    Tweens::ColorTo(_render->material(), color, 0.6f);
}

// ---- stings --------------------------------------------------------------------------------------------------------------------

void Sting::Awake() {
    bancolor = GetComponent<BanCiColor>();
    posui = transform->Find("sting2_break")->object;
}
void Sting::Update() {
    if (bancolor->getTypeHui() || (istinetime += 0.5f * Time::frameTime()) <= istinetimezon) return;
    istinetime = 0;
    RoatateBan();
}
void Sting::RoatateBan() {
    if (citype == 2) ZhuanA();
    else if (citype == 1) ZhuanB();
}
void Sting::ZhaPo() {
    bool blocks = TuiDaoFlag();
    object->SetActive(false);
    posui->transform->SetParent(transform->parent());
    posui->SetActive(true);
    posui->GetComponent<CiEff>()->OnShow(blocks);
    Destroy(object);
}
void Sting::FeiHui() {
    LogInfo("被毁");
    bancolor->BianHui();
}

void BanCiScrAa::Turn(int type, float angle) {
    citype = type;
    Vector3 now = transform->localEulerAngles();
    Tweens::LocalRotateTo(transform, {now.x, angle, now.z}, 0.5f);
}

void BanCiScrBb::Slide(int end, float z) {
    citype = 0;
    Vector3 now = transform->localPosition();
    tween1 = Tweens::LocalMoveTo(transform, {now.x, now.y, z}, 1).OnComplete([self = Ref(this), end] { self->citype = end; });
}
void BanCiScrBb::FeiHui() {
    tween1.Pause();
    Sting::FeiHui();
}

// ---- the stings of a pole ------------------------------------------------------------------------------------------------------

void BanCiControl::Awake() {
    for (auto& c : transform->children()) {
        if (!c->object->activeSelf()) continue;
        if (auto s = c->GetComponent<BanCiScrAa>()) bancia.push_back(s);
        if (auto s = c->GetComponent<BanCiScrBb>()) bancib.push_back(s);
    }
}

// The place in the list of the first sting at the height of a knife, or -1.
template<class T> static int At(const List<Ref<T>>& stings, float height) {
    for (int i = 0; i < stings.count(); ++i)
        if (std::fabs(stings[i]->transform->position().y + 0.25f - height) < 0.2f) return i;
    return -1;
}

bool BanCiControl::Getistui(float yzhi) const {
    auto blocks = [&](auto& stings) {
        int i = At(stings, yzhi);
        return i >= 0 && stings[i]->TuiDaoFlag();
    };
    return blocks(bancia) || blocks(bancib);
}
void BanCiControl::Zhaci(float yzhi) {
    auto hit = [&](auto& stings) {
        int i = At(stings, yzhi);
        if (i < 0) return;
        auto sting = stings.Take(i);
        if (sting->ZhaFlag()) sting->ZhaPo();
        else sting->FeiHui();
    };
    hit(bancia);
    hit(bancib);
}

// ---- pieces --------------------------------------------------------------------------------------------------------------------

void CiEff::OnShow(bool flag) {
    caizhi->color(flag ? Color(1, 0.2762f, 0.1839f) : blue);
    CallLater("Hide", 1);
}
void CiEff::Hide() {
    object->SetActive(false);
    Destroy(object);
}

}
