#include "minigames/kits/shell_a/SmallScreens.h"
#include "engine/draw/screen.h"
#include "minigames/kits/shell_a/SoundManager.h"

DESCRIBE(shella::ExitDlg, shella::BaseDlg) {
    FIELDS(img)
    METHODS(ShowImg)
}
DESCRIBE(shella::ExitButtonsDlg, shella::BaseDlg) { METHODS(OnBtnListener) }
DESCRIBE(shella::TipDlg, shella::BaseDlg) { FIELDS(tip) }
DESCRIBE(shella::TableTipDlg, shella::BaseDlg) { FIELDS(mText) }
DESCRIBE(shella::SpeedTipDlg, shella::BaseDlg) { FIELDS(tip, speedTip, tipBg) }
DESCRIBE(shella::NoticeDlg, shella::BaseDlg) {}
DESCRIBE(shella::RankDlg, shella::BaseDlg) {}
DESCRIBE(shella::SplashLayer, shella::BaseLayer) { FIELDS(jindu_tiao, loadSliderText) }
DESCRIBE(shella::SplashSlider, engine::Component) { FIELDS(loadSlider, loadSliderText, sliderFillAmount) }
DESCRIBE(shella::AdapterSafeArea, engine::Component) {}
DESCRIBE(shella::LowSafeArea, engine::Component) { FIELDS(downNum) }

namespace shella {

// ---- leaving ---------------------------------------------------------------------------------------------------------------------

void ExitDlg::OnHide() {
    BaseDlg::OnHide();
    img->SetActive(false);
}

void ExitButtonsDlg::OnBtnListener(Ref<SceneObject> btn) {
    auto& copy = Copy::Of(*this);
    copy.sounds->PlayButton();
    if (btn->name() == "ExitBtn") Quit();
    else if (btn->name() == "CloseBtn") copy.ui->HideDlg<ExitButtonsDlg>();
}

// ---- messages --------------------------------------------------------------------------------------------------------------------

void TipDlg::OnShow(Value obj) {
    tip->text(obj.text());
    BaseDlg::OnShow(obj);
    CancelCalls("OnHide");
    CallLater("OnHide", 1.5f);
}

void TableTipDlg::OnShow(Value obj) {
    const auto* table = obj.If<std::map<std::string, std::string>>();
    if (!table || !table->contains("_text")) throw Error("a tip needs a table with \"_text\"");
    goBool = true;
    goTime = 0;
    mText->text(table->at("_text"));
    BaseDlg::OnShow(obj);
}

void TableTipDlg::Update() {
    constexpr int ShownFrames = 70;
    if (!goBool || ++goTime < ShownFrames) return;
    goBool = false;
    Copy::Of(*this).ui->HideDlg<TableTipDlg>();
}

void SpeedTipDlg::OnShow(Value obj) {
    const std::string text = obj.text();
    const bool speed = text == "0";
    tipBg->SetActive(!speed);
    speedTip->SetActive(speed);
    tip->text(text);
    BaseDlg::OnShow(obj);
    CancelCalls("OnHide");  // of a tip that was hidden before its time
    if (text != Staying) CallLater("OnHide", 2);
}

// ---- loading ---------------------------------------------------------------------------------------------------------------------

static Routine LoadGame(Ref<Text> label, std::function<void(float)> show) {
    const auto loading = LoadSceneAsync("Game");
    loading->allowSwitch = false;
    for (int shown = 1; shown <= 100; ++shown) {
        label->text(Format("{}%", std::min(shown, 99)));
        show(float(shown) / 100);
        if (shown == 100) loading->allowSwitch = true;
        co_await EndOfFrame();
    }
}

void SplashLayer::Start() {
    StartRoutine(LoadGame(loadSliderText, [bar = jindu_tiao](float share) { bar->fillAmount(share); }));
}
void SplashSlider::Start() {
    StartRoutine(LoadGame(loadSliderText, [slider = loadSlider, bar = sliderFillAmount](float share) {
        slider->value(share);
        bar->fillAmount(share);
    }));
}

// ---- the notch -------------------------------------------------------------------------------------------------------------------

static void MoveDown(Transform& t, float by) { t.localPosition({t.localPosition().x, t.localPosition().y - by, 0}); }

void AdapterSafeArea::Start() { MoveDown(*transform, Copy::Of(*this).ui->top); }

void LowSafeArea::Start() {
    const float hidden = float(Screen::height) - Screen::safeArea().height;
    if (hidden != 0) MoveDown(*transform, As<RectTransform>(transform)->rect().width / float(Screen::width) * hidden + downNum);
}

}
