#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/Rocker.h"

using namespace engine;

DESCRIBE(TQMossivar::Canvasmanager, Component) {
    FIELDS(AttackBtn, Progressbar, Guide, Leftdown, Rightup, TransRocker, Panel, ScalingBtn)
    STATE(vecscreen)
    STATICS(unlockTips, unlockTipsShow, btnTips, finger, GuidObj)
    METHODS(GuideActive, HideGuide, AttackButton, ButtonLayOut, AtkBtnMove, HideWeapon, TimeUpStage, StageChange, BeginBattle)
}
DESCRIBE(TQMossivar::CountDown, Component) {
    STATE(fcountime, fMaxtime, bChange)
    METHODS(TimeCount, InvisibleImage)
}

namespace TQMossivar {

void Canvasmanager::Awake() {
    Game()->canvasmanager = Ref(this);
    ScalingBtn = transform->child(0)->object;
    unlockTips = transform->Find("unlockTips");
    unlockTipsShow = transform->Find("unlockTipsShow");
    GuidObj = transform->Find("Guide");
    btnTips = transform->Find("Guide/btnTips");
    finger = transform->Find("Guide/finger");
}

void Canvasmanager::Start() {
    int i = 0;
    for (auto* piece : {&PanelUp, &PanelDown, &TextUp, &TextDown, &TimeUp}) *piece = Panel->child(i++);
    for (auto& piece : Panel->children()) piece->object->SetActive(false);
    Measure();
    if (Game()->levelNum != 1) HideGuide();
}
void Canvasmanager::Measure() {
    const Vector3 low = Leftdown->position(), high = Rightup->position();
    vecscreen = {high.x - low.x, high.y - low.y, low.z};
}

void Canvasmanager::Update() {
    if (!Rocker::bfinish) return;
    ScalingBtn->SetActive(false);
    Progressbar->SetActive(false);
    HideWeapon();
}

// ---- tips ------------------------------------------------------------------------------------------------------------------------

void Canvasmanager::ShowTip(int size) {
    auto kind = Weapons::WeaponCanDownList.find(size);
    if (!unlockTips || kind == Weapons::WeaponCanDownList.end() || !Weapons::WeaponTypeList.contains(kind->second)) return;
    auto icon = unlockTips->Find(kind->second);
    if (!icon) return;
    icon->SetParent(unlockTipsShow, false);
    auto picture = icon->Find("Picture");
    picture->localScale({});
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(picture, 1, 0.25f))
        .AppendInterval(2.5f)
        .Append(Tweens::ScaleTo(picture, 0, 0.25f))
        .OnComplete([icon] { icon->SetParent(unlockTips, false); });
}

void Canvasmanager::ShowBattleTips() {
    if (Game()->noBullet || !btnTips) return;
    btnTips->SetParent(AttackBtn, false);
    btnTips->localPosition({0, -213.64f, 0});
    btnTips->object->SetActive(true);
    finger->SetParent(AttackBtn);
}
void Canvasmanager::HideBattleTips() {
    for (auto& tip : {finger, btnTips}) {
        if (!tip) continue;
        tip->object->SetActive(false);
        tip->SetParent(GuidObj);
    }
}

// ---- the attack buttons ----------------------------------------------------------------------------------------------------------

void Canvasmanager::AttackButton() { ButtonLayOut(LevelData::GetData().nWeaponCount); }
void Canvasmanager::ButtonLayOut(int count) {
    static const List<float> places[] = {{0.5f}, {0.4f, 0.6f}, {0.25f, 0.5f, 0.75f}, {0.2f, 0.4f, 0.6f, 0.8f}};
    constexpr int All = std::size(weaponKinds);
    if (count < 1 || count > All) return;
    Measure();
    const int upper = count <= 4 ? count : count <= 6 ? 3 : 4;
    const auto buttons = AttackBtn->children();
    for (int i = 0; i < count; ++i) {
        auto button = buttons[count == All ? i : Game()->weapons->Checkweapon(i)];
        const bool second = i >= upper;
        const float x = places[(second ? count - upper : upper) - 1][second ? i - upper : i], y = second ? 4 / 32.f : 7 / 32.f;
        button->position(Leftdown->position() + Vector3(x * vecscreen.x, y * vecscreen.y, 0));
        button->object->SetActive(false);
        button->SetLast();
    }
    for (int i = 0; i < All - count; ++i) DestroyNow(AttackBtn->child(0)->object);
}

void Canvasmanager::AtkBtnMove(Ref<Transform> button) {
    const Vector3 place = button->position();
    button->position(place - Vector3(0, 0.5f * vecscreen.y, 0));
    button->object->SetActive(true);
    auto rise = Tweens::MoveY(button, place.y, 1).SetEase(Ease::InOutBack);
    if (button == AttackBtn->children().Last()) rise.OnComplete({this, &Canvasmanager::ShowBattleTips});
}

// ---- from collecting to the battle -----------------------------------------------------------------------------------------------

void Canvasmanager::TimeUpStage() {
    TransRocker->SetActive(false);
    TimeUp->object->SetActive(true);
    const Vector3 place = TimeUp->position();
    TimeUp->position({1.2f * vecscreen.x, place.y, place.z});
    Tweens::MoveX(TimeUp, 0.5f * place.x, 0.5f).OnComplete({this, &Canvasmanager::BannerStands});
}
void Canvasmanager::BannerStands() {
    ScalingBtn->SetActive(false);
    Tweens::PunchPosition(TimeUp->child(0), {0, 50, 0}, 0.5f, 100, 1).OnComplete({this, &Canvasmanager::BannerLeaves});
}
void Canvasmanager::BannerLeaves() {
    Game()->levelProgress->CloseView();
    Tweens::MoveX(TimeUp, -1.2f * vecscreen.x, 0.5f).OnComplete({this, &Canvasmanager::StageChange});
}

void Canvasmanager::StageChange() {
    TimeUp->object->SetActive(false);
    if (unlockTipsShow)
        for (auto& icon : List(unlockTipsShow->children())) icon->SetParent(unlockTips, false);

    const Vector3 middle = PanelUp->position();
    for (float side : {1.f, -1.f}) {
        const float w = side * vecscreen.x, h = side * vecscreen.y;
        auto panel = side > 0 ? PanelUp : PanelDown, text = side > 0 ? TextUp : TextDown;
        panel->object->SetActive(true);
        text->object->SetActive(true);
        panel->position({panel->position().x, 1.5f * h, panel->position().z});
        text->position({1.5f * w, text->position().y, text->position().z});
        Tweens::Sequence()
            .Append(Tweens::MoveY(panel, middle.y + 0.5f * h, 0.5f).SetEase(Ease::OutExpo))
            .AppendInterval(0.5f)
            .Append(Tweens::MoveY(panel, 1.5f * h, 0.5f).SetEase(Ease::OutExpo));
        Tweens::Sequence()
            .Append(Tweens::MoveX(text, middle.x, 0.5f))
            .Append(Tweens::MoveX(text, middle.x - 0.2f * w, 0.2f))
            .AppendInterval(0.1f)
            .Append(Tweens::MoveX(text, middle.x + 0.2f * w, 0.2f))
            .Append(Tweens::MoveX(text, -1.5f * w, 0.5f));
    }
    CallLater("BeginBattle", 0.8f);
}

// Behind the curtain.
void Canvasmanager::BeginBattle() {
    Game()->levelManager->ClearWeapon();
    Game()->cameraChange->GetComponent<Camera>()->fieldOfView = 60;
    Game()->playerMove->StageChange();
    const auto buttons = AttackBtn->children();
    for (auto& button : buttons) AtkBtnMove(button);
    Game()->getScore->GetBtn();
    if (Game()->noBullet || !finger) return;
    auto full = std::ranges::find_if(buttons, [](auto& b) { return b->template GetComponentInChildren<Text>(true)->text() != " "; });
    finger->object->SetActive(true);
    finger->SetParent(full == buttons.end() ? buttons[0] : *full, false);
    finger->localPosition({40, -120, 0});
}

// ---- the time --------------------------------------------------------------------------------------------------------------------

void CountDown::Start() { fcountime = fMaxtime = float(LevelData::GetData().nLevelTime); }

void CountDown::TimeCount() {
    if (fcountime > 0) fcountime -= Time::frameTime();
}

void CountDown::Update() {
    if (!bChange) return;
    if (Game()->playerMove->StartMove) TimeCount();
    transform->child(1)->GetComponent<Text>()->text(Format("00:{:02}", int(fcountime)));
    transform->child(0)->GetComponent<Image>()->fillAmount(fcountime / fMaxtime);
    if (fcountime > 0) return;
    bChange = Game()->playerMove->StartMove = false;
    CallLater("InvisibleImage", 1);
    Game()->canvasmanager->TimeUpStage();
}

}
