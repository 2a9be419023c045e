#include "minigames/games/races_and_runners/prindovel/Screens.h"
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/prindovel/GamePlayer.h"
#include "minigames/games/races_and_runners/prindovel/PrindovelEnter.h"
#include "minigames/games/races_and_runners/prindovel/RoadManager.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::UIBase, Component) { METHODS(OnInitByCreate, OnDialogBecameVisible, OnBackPressed) }
DESCRIBE(Prindovel::UIManager, Component) {
    FIELDS(uiCamera)
    STATE(uiBases)
    VIEWS(Instance)
    METHODS(Get, Open, Close, GetCamera, GetRoot)
}
DESCRIBE(Prindovel::FontInfo) { FIELDS(key, sprite) }
DESCRIBE(Prindovel::FontObj) { FIELDS(key, obj) }
DESCRIBE(Prindovel::FontContainer, Component) {
    FIELDS(infos, fontWidth, fontObjs)
    METHODS(SetText)
}
DESCRIBE(Prindovel::UIGame, Prindovel::UIBase) {
    FIELDS(disBar, stars, scoreText, fontContainer, energyBar, guideContainer)
    STATE(isClicking, superFxInfo)
    METHODS(Get, Open, Close, Show, Hide, OnStartClick, OnPauseClick, OnBackClick, OnRestartClick, CancelClick, UpdateBar, UpdateScore,
            UpdateCombo, UpdateAll, OnRest, OverSuper, GetEnergyPos)
}
DESCRIBE(Prindovel::UIPause, Prindovel::UIBase) { METHODS(Get, Open, Close, Show, Hide, OnBtnClick) }

namespace Prindovel {

// ---- all screens ---------------------------------------------------------------------------------------------------------------

void UIManager::Init() {
    uiBases = GetComponentsInChildren<UIBase>(true);
    for (auto& screen : uiBases) {
        screen->OnInitByCreate();
        screen->object->SetActive(false);
    }
}
Ref<UIBase> UIManager::Get(const Class* type) const {
    for (auto& screen : uiBases)
        if (&screen->type() == type) return screen;
    return {};
}
Ref<UIBase> UIManager::Open(const Class* type, OpenParam param) {
    const auto screen = Get(type);
    screen->OnDialogBecameVisible(param);
    screen->object->SetActive(true);
    return screen;
}
Ref<UIBase> UIManager::Close(const Class* type) {
    const auto screen = Get(type);
    screen->OnBackPressed();
    screen->object->SetActive(false);
    return screen;
}

void StartRun() {
    constexpr int OpeningPieces = 9;
    const auto road = RoadManager::Instance();
    if (const auto level = LevelManager::Instance()->GetLevel(GameData::levelIndex)) GameData::Choose(*level);
    road->ReleaseAll();
    FxManager::Instance()->ReleaseAll();  // a storm would blow on
    AudioManager::StopRun();
    road->InitRoad();
    road->isStart = true;
    for (int i = 0; i < OpeningPieces; ++i) road->Get(0);
    GamePlayer::Instance()->StartGame();
    UIGame::Show();
    PrindovelEnter::Instance()->BeginRun();
}
void LeaveGame() {
    RoadManager::Instance()->ReleaseAll();
    GamePlayer::Instance()->ResetMain();
    PrindovelEnter::Instance()->Back();
}

// ---- the combo -----------------------------------------------------------------------------------------------------------------

void FontContainer::SetText(const std::string& value) {
    int shown = 0;
    for (char sign : value) {
        const std::string key(1, sign);
        const auto info = std::ranges::find(infos, key, &FontInfo::key);
        if (info == infos.end()) continue;
        if (shown == fontObjs.count()) fontObjs.Add({"", Instantiate(fontObjs[0].obj, transform)});
        auto& digit = fontObjs[shown++];
        if (digit.key != key) digit.obj->sprite(info->sprite);
        digit.key = key;
        digit.obj->object->SetActive(true);
    }
    for (int i = 0; i < fontObjs.count(); ++i) {
        if (i < shown) fontObjs[i].obj->transform->localPosition({fontWidth * (0.5f + float(i) - 0.5f * float(shown)), 0, 0});
        else fontObjs[i].obj->object->SetActive(false);
    }

    constexpr float Time = 0.3f;
    const auto group = GetComponent<CanvasGroup>();
    Tweens::KillTarget(group);
    Tweens::KillTarget(transform);
    const auto rise = [](Tween tween) { return tween.SetEase(Ease::InSine); };
    Tweens::Sequence().Append(rise(Tweens::FadeTo(group, 1, Time))).Append(rise(Tweens::FadeTo(group, 0, Time)));
    Tweens::Sequence().Append(rise(Tweens::ScaleTo(transform, 1.2f, Time))).Append(rise(Tweens::ScaleTo(transform, 1, Time)));
}

// ---- during a run --------------------------------------------------------------------------------------------------------------

void UIGame::OnDialogBecameVisible(OpenParam) {
    disBar->fillAmount(0);
    for (auto& star : stars) star->SetActive(false);
    scoreText->text("0");
    guideContainer->SetActive(!GamePlayer::Instance()->IsStarting());
}

void UIGame::OnStartClick() {
    GamePlayer::Instance()->StartGame();
    guideContainer->SetActive(false);
}
void UIGame::OnPauseClick() {
    if (PrindovelEnter::Instance()->winIsSure()) return;
    UIPause::Show();
    EventDispatcher::Dispatch(EventDefine::GAME_PAUSE);
}
bool UIGame::TakeClick() {
    if (std::exchange(isClicking, true)) return false;
    CancelCalls("CancelClick");
    CallLater("CancelClick", 2);
    AudioManager::StopRun();
    return true;
}
void UIGame::OnBackClick() {
    if (TakeClick()) PrindovelEnter::Instance()->GiveUp();
}
void UIGame::OnRestartClick() {
    if (TakeClick()) PrindovelEnter::Instance()->Again();
}

void UIGame::UpdateBar() {
    constexpr float BoxesForStorm = 30;
    if (GameData::starValue > 0) disBar->fillAmount(float(GameData::boxPropCount) / float(GameData::starValue));
    auto reaches = [&](float share, int star) {
        if (disBar->fillAmount() < share || GameData::star >= star) return false;
        GameData::star = star;
        stars[star - 1]->SetActive(true);
        return true;
    };
    reaches(0.33f, 1) || reaches(0.66f, 2) || reaches(0.99f, 3);

    energyBar->fillAmount(float(GameData::energyCount) / BoxesForStorm);
    if (energyBar->fillAmount() < 1) return;
    GameData::isSuper(true);
    GameData::energyCount = 0;
    const auto player = GamePlayer::Instance();
    player->PlaySuper();
    const Vector3 at = player->transform->position();
    superFxInfo = FxManager::Instance()->PlayFx(FxDefine::SUPER_FX, player->transform, at.x, at.y, at.z, {this, &UIGame::OverSuper});
    AudioManager::Instance()->Play(AudioEnum::Fever);
}
void UIGame::UpdateScore() { scoreText->text(Format("{}", GameData::score)); }
void UIGame::UpdateCombo() { fontContainer->SetText(Format("{}", GameData::comboCount)); }
void UIGame::UpdateAll() {
    UpdateBar();
    UpdateScore();
    UpdateCombo();
}
void UIGame::OnRest() {
    UpdateBar();
    UpdateScore();
}
void UIGame::OverSuper() {
    GameData::isSuper(false);
    GameData::energyCount = 0;
    GamePlayer::Instance()->PlayRun();
    superFxInfo = {};
}

void UIPause::OnBtnClick(Ref<SceneObject> btnObj) {
    const std::string button = btnObj ? btnObj->name() : "";
    if (button != X_BTN && button != CONTINUE_BTN && button != RESTART_BTN && button != BACK_BTN) return;
    if (button != RESTART_BTN && button != BACK_BTN) return GoOn();
    Hide();
    if (button == RESTART_BTN) StartRun();
    else LeaveGame();
}
void UIPause::Update() {
    if (Input::KeyDown(Key::Escape)) GoOn();
}
void UIPause::GoOn() {
    Hide();
    EventDispatcher::Dispatch(EventDefine::GAME_RESUME);
}

}
