#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"
#include "engine/data/text.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/ProgressMgr.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(DezoroRevo::VoSarnovel::UI::SarnUIControl, trelm::TrelmMono) { FIELDS(showTextRect, bg1, bg2, fg, img, waitTime) }
DESCRIBE(DezoroRevo::VoSarnovel::UI::SarnUIBtn, DezoroRevo::VoSarnovel::UI::SarnUIControl) {
    FIELDS(soundFx, btn, extraInfoText)
    METHODS(PlaySoundFx, ShowTextForAWhile)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SarnUIToggle, DezoroRevo::VoSarnovel::UI::SarnUIControl) {
    FIELDS(soundFxOn, soundFxOff, toggle, showText)
    VIEWS(isOn)
    METHODS(PlaySoundFx, ShowTextForAWhile)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::PopUIView, trelm::TrelmMono) {
    FIELDS(bg, closeBtn, trueBtn, falseBtn)
    STATE(trueFunc, falseFunc)
    METHODS(Show, Close, SetBg)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SarnUIMgr, trelm::UIMgr) {
    STATICS(lang_str1, lang_str2, lang_str13, lang_str14, lang_str3, lang_str4, lang_str5, lang_str6)
    FIELDS(buttonFg1, buttonFg2, toggleImg1, toggleImg2, toggleImg11, toggleImg22, levelText, roadBtn, woodBtn, steelBtn, ropeBtn)
    FIELDS(prestepBtn, clearAllBtn, StartBtn, descriptionBtn, inGameQuitBtn, autoConnectToggle, gridToggle, budgetText, consumptionText)
    FIELDS(inGameMaxLoadBar, inGameMaxLoadBarMax, inGameMaxLoadText, popBg, tutorialPop, deletePop)
    STATE(targetMax, lastBtn)
    VIEWS(curState)
    METHODS(InitFsm, Init, SetBtnStyle, OnClickSetCurPrefab)
}

namespace DezoroRevo::VoSarnovel {

// ---- controls --------------------------------------------------------------------------------------------------------------------

void SarnUIControl::Press(const std::string& sound) const {
    PlayPreset(*this, HapticType::LightImpact);
    PlaySound(sound.empty() ? "default_ui_click" : sound);
}

void SarnUIControl::ShowText() {
    if (!showTextRect || !object->active()) return;
    showTextRect->object->SetActive(true);
    showTextRect->alpha = 1;
    StopRoutine(co);
    tween.Kill();
    co = StartRoutine(HideText());
}

Routine SarnUIControl::HideText() {
    co_await Seconds(waitTime / 3);
    tween = Tweens::FadeTo(showTextRect, 0, waitTime);
    co_await Seconds(waitTime * 2 / 3);
    showTextRect->object->SetActive(false);
}

void SarnUIControl::OnDisable() {
    if (showTextRect) showTextRect->object->SetActive(false);
}

void SarnUIBtn::Awake() {
    if (showTextRect) btn->onClick.Add({this, &SarnUIBtn::ShowTextForAWhile});
    btn->onClick.Add({this, &SarnUIBtn::PlaySoundFx});
    if (GetComponentInChildren<TinyLocalizationText>(true)) WhenGameInited([this] { hub()->StartRoutine(FillTexts()); });
}

Routine SarnUIBtn::FillTexts() {
    const Ref<SarnUIBtn> self = this;
    while (!TinyStaticData::TinyLang::LangCompleted()) co_await NextFrame();
    if (!self) co_return;
    for (auto& marker : GetComponentsInChildren<TinyLocalizationText>(true)) {
        LogInfo(Format("{}", marker->id));
        const auto label = marker->GetComponent<Text>();
        if (!label) continue;
        label->text(TinyStaticData::TinyLang::Get(marker->id));
        LogInfo(Format("{} : {}", label->text(), marker->id));
    }
}

void SarnUIToggle::Awake() {
    if (showTextRect) toggle->onValueChanged.Add({this, &SarnUIToggle::ShowTextForAWhile});
    toggle->onValueChanged.Add({this, &SarnUIToggle::PlaySoundFx});
}

// ---- pop-ups ---------------------------------------------------------------------------------------------------------------------

void PopUIView::Awake() {
    if (closeBtn) closeBtn->onClick.Add({this, &PopUIView::Close});
    if (trueBtn)
        trueBtn->onClick.Add([this] {
            trueFunc.Try();
            Close();
        });
    if (falseBtn)
        falseBtn->onClick.Add([this] {
            falseFunc.Try();
            Close();
        });
}

void PopUIView::SetBg(Ref<Button> v) {
    if (bg == v) return;
    bg = v;
    if (bg) bg->onClick.Add({this, &PopUIView::Close});
}

Tween PopUIView::Fade(float alpha, float scale) const {
    const auto config = GetMgr<ConfigMgr>()->gameConfig();
    const float seconds = config ? config->popTranTime : 0.35f;
    Tweens::ScaleTo(transform, scale, seconds);
    return Tweens::FadeTo(bg->image(), alpha, seconds);
}

void PopUIView::Show(Callback<void()> yes, Callback<void()> no) {
    trueFunc = std::move(yes);
    falseFunc = std::move(no);
    fading_.Kill();  // of a closing that goes on
    Tweens::KillTarget(transform);
    bg->object->SetActive(true);
    object->SetActive(true);
    transform->localScale(Vector3());
    fading_ = Fade(0.4f, 1);
}

void PopUIView::Close() {
    if (!object->activeSelf()) return;
    trueFunc = {};
    falseFunc = {};
    fading_.Kill();
    fading_ = Fade(0, 0).OnComplete({this, &PopUIView::Hide});
}

void PopUIView::Hide() {
    object->SetActive(false);
    bg->object->SetActive(false);
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

Ref<Camera> SarnUIMgr::canvasCamera() const { return GetMgr<CameraMgr>()->camMain; }

Vector3 SarnUIMgr::OnOverlay(Vector3 world) const {
    const auto camera = canvasCamera();
    const Vector3 seen = camera->WorldToViewportPoint(world), canvas = camera->WorldToViewportPoint(overlayCanvas->transform->position());
    return camera->ViewportToWorldPoint({seen.x, seen.y, canvas.z});
}

void SarnUIMgr::Fire(const std::string& trigger) {
    if (fsm) fsm->TryFire(trigger);
}

void SarnUIMgr::InitFsm() {
    if (fsm) return;
    fsm = std::make_shared<TextFsm>("default");
    fsm->Configure("default").Permit("tNext", "Draw");
    fsm->Configure("Draw").Permit("tRun", "Run");
    fsm->Configure("Run").Permit("tEndRun", "Draw");
    fsm->onTransitioned.Add([this](TextFsm::Transition t) { OnTran(t); });
    fsm->Activate();
    WhenGameInited({this, &SarnUIMgr::StartWork});
}

List<SarnUIMgr::Kind> SarnUIMgr::Kinds() const {
    const auto construction = GetMgr<SupportsMgr>();
    return {{roadBtn, construction->roadPrefab},
            {woodBtn, construction->woodPrefab},
            {steelBtn, construction->steelPrefab},
            {ropeBtn, construction->ropePrefab}};
}

void SarnUIMgr::StartWork() {
    GetMgr<SupportsMgr>()->onRecacMoney.Add({this, &SarnUIMgr::ShowCost});
    ShowPrices();
    for (auto& kind : Kinds())
        kind.button->onClick().Add([this, kind] {
            SetBtnStyle(kind.button);
            OnClickSetCurPrefab(kind.refer);
        });
    prestepBtn->onClick().Add([this] { GetMgr<SnapshotMgr>()->PreStop(); });
    clearAllBtn->onClick().Add([this] {
        if (!GetMgr<GridMgr>()->isDefault() || !GetMgr<SupportsMgr>()->isDefault()) deletePop->Show({this, &SarnUIMgr::Clear}, {});
    });
    StartBtn->onClick().Add({this, &SarnUIMgr::TryStart});
    inGameQuitBtn->onClick().Add([this] { GetMgr<ProgressMgr>()->EndRun(); });
    descriptionBtn->onClick().Add([this] { tutorialPop->Show({}, {}); });
    for (auto& pop : {tutorialPop, deletePop}) pop->SetBg(popBg);
    Fire("tNext");
    ShowSwitches();
    GetMgr<BarCreatorUIMgr>()->SetGridOnOff(gridToggle->isOn());
    autoConnectToggle->onValueChanged().Add({this, &SarnUIMgr::SetAuto});
    gridToggle->onValueChanged().Add({this, &SarnUIMgr::SetGrid});
}

void SarnUIMgr::Init() {
    ShowCost(GetMgr<SupportsMgr>()->curMoney);
    ShowPrices();
    Fire("tNext");
    ShowSwitches();
    targetMax = 0;
    inGameMaxLoadBar->fillAmount(0);
    inGameMaxLoadBarMax->fillAmount(0);
}

void SarnUIMgr::ShowPrices() {
    for (auto& kind : Kinds())
        if (auto original = kind.refer->GetRefer<Supports>(copy()); original && original->config)
            kind.button->extraInfoText->text(Format("${}/M", original->config->moneyCostPerMeter));
}

void SarnUIMgr::ShowCost(float cost) {
    const auto level = GetMgr<SarnLevelMgr>()->curLevel;
    if (!level) return;
    const float budget = float(level->config.money);
    consumptionText->text(Fill(lang_str3, Format("{:.0f}", cost)));
    budgetText->text(Fill(lang_str5, Format("{:.0f}", budget)));
    consumptionText->color(cost <= budget ? Color(0, 1, 0) : Color(1, 0, 0));
    StartBtn->showTextRect->GetComponentInChildren<Text>(true)->text(cost <= budget ? lang_str6 : lang_str4);
}

void SarnUIMgr::TryStart() {
    const auto construction = GetMgr<SupportsMgr>();
    construction->RecacMoney(0);  // which writes the button's text
    if (construction->curMoney <= float(GetMgr<SarnLevelMgr>()->curLevel->config.money)) GetMgr<ProgressMgr>()->BeginRun();
}

void SarnUIMgr::Clear() {
    const auto saved = GetMgr<SnapshotMgr>();
    saved->ClearCurMap();
    const auto level = GetMgr<SarnLevelMgr>()->curLevelPrefab;
    if (!level || level->mapJson.empty()) return;
    saved->LoadMapFroLevelMap(level->mapJson);
    saved->SyncCurrentMap();
}

// ---- its switches ----------------------------------------------------------------------------------------------------------------

void SarnUIMgr::ShowSwitch(const SarnUIToggle& of, const std::string& label, bool on, Ref<Sprite> picture) const {
    of.showText->text(label + ":\n" + (on ? lang_str13 : lang_str14));
    of.bg2->color(on ? Color(0.96f, 0.54f, 0.13f) : Color(0.67f, 0.6f, 0.53f));
    of.bg1->color(on ? Color(0.76f, 0.33f, 0.09f) : Color(0.51f, 0.4f, 0.31f));
    of.img->sprite(picture);
}

void SarnUIMgr::ShowSwitches() {
    const auto player = GetMgr<ConfigMgr>()->playerData;
    autoConnectToggle->isOn(player->isAutoConnectOn);
    ShowSwitch(*autoConnectToggle, lang_str1, player->isAutoConnectOn, player->isAutoConnectOn ? toggleImg1 : toggleImg2);
    GetMgr<BarCreatorUIMgr>()->isAutoConnect = player->isAutoConnectOn;
    gridToggle->isOn(player->isGridOn);
    ShowSwitch(*gridToggle, lang_str2, player->isGridOn, player->isGridOn ? toggleImg11 : toggleImg22);
}

void SarnUIMgr::SetAuto(bool on) {
    ShowSwitch(*autoConnectToggle, lang_str1, on, on ? toggleImg1 : toggleImg2);
    GetMgr<BarCreatorUIMgr>()->isAutoConnect = on;
    GetMgr<ConfigMgr>()->playerData->isAutoConnectOn = on;
    GetMgr<ConfigMgr>()->SavePlayerConfig();
}

void SarnUIMgr::SetGrid(bool on) {
    ShowSwitch(*gridToggle, lang_str2, on, on ? toggleImg11 : toggleImg22);
    GetMgr<BarCreatorUIMgr>()->SetGridOnOff(on);
    GetMgr<ConfigMgr>()->playerData->isGridOn = on;
    GetMgr<ConfigMgr>()->SavePlayerConfig();
}

// ---- drawing and running -----------------------------------------------------------------------------------------------------------

void SarnUIMgr::SetBtnStyle(Ref<SarnUIBtn> btn) {
    lastBtn = btn;
    for (auto& button : {roadBtn, woodBtn, steelBtn, ropeBtn}) {
        const bool chosen = button == btn;
        button->bg2->color(chosen ? Color(0.43f, 0.99f, 1) : Color(0.27f, 0.69f, 0.98f));
        button->fg->sprite(chosen ? buttonFg1 : buttonFg2);
        button->fg->color({1, 1, 1, chosen ? 1 : 0.39f});
    }
}

void SarnUIMgr::OnClickSetCurPrefab(ReferObject referObject) { GetMgr<BarCreatorUIMgr>()->curPrefab = referObject; }

void SarnUIMgr::ShowDrawing(bool shown) {
    for (const Ref<Transform>& control :
         {autoConnectToggle->transform->parent(), roadBtn->transform, woodBtn->transform, steelBtn->transform, ropeBtn->transform,
          prestepBtn->transform, clearAllBtn->transform, StartBtn->transform->parent(), descriptionBtn->transform,
          autoConnectToggle->transform, gridToggle->transform, consumptionText->transform, budgetText->transform})
        control->object->SetActive(shown);
    for (const Ref<Component>& control : std::initializer_list<Ref<Component>>{inGameMaxLoadBar, inGameMaxLoadText})
        control->object->SetActive(!shown);
}

void SarnUIMgr::OnTran(const TextFsm::Transition& t) {
    const bool draws = t.destination == "Draw";
    StopRoutine(quitCo);
    inGameQuitBtn->object->SetActive(false);
    ShowDrawing(draws);
    if (!draws) {
        quitCo = StartRoutine(ShowQuit());
        return;
    }
    if (!lastBtn) lastBtn = roadBtn;
    lastBtn->onClick().Invoke();
    GetMgr<ProgressMgr>()->ShowLevelsControls();
}

Routine SarnUIMgr::ShowQuit() {
    co_await Seconds(1.5f);
    inGameQuitBtn->object->SetActive(true);
}

void SarnUIMgr::LateUpdate() {
    if (const auto progress = GetMgr<ProgressMgr>(); !progress || progress->state() != "running") return;
    const auto construction = GetMgr<SupportsMgr>();
    float load = construction->toDelete.empty() ? 0 : 1;  // these are the roads that broke in this run
    for (auto& known : construction->connections)
        if (auto road = As<Bar>(known.support); road && road->isRoad) load = std::max(load, road->maxLoadPercent);
    targetMax = Lerp(targetMax, load, Time::frameTime() * 25);
    const Color color = Color::Lerp({0, 1, 0}, {1, 0, 0}, targetMax);
    inGameMaxLoadBar->fillAmount(targetMax);
    inGameMaxLoadBar->color(color);
    inGameMaxLoadText->text(Format("{}%", int(targetMax * 100 + 0.001f)));  // it never quite reaches 1
    inGameMaxLoadText->color(color);
    inGameMaxLoadBarMax->fillAmount(std::max(inGameMaxLoadBarMax->fillAmount(), targetMax));
}

}
