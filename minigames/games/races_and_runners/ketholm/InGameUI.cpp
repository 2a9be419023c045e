/*
 * Builds the race's screen from a level row and keeps it in step with the race. InitUI must follow
 * Awake, which fills the marker dictionary and hooks up the buttons; it shows the ready group and
 * only those form buttons that the level's tool text lists, and StartBattle then swaps in the form
 * group. A click goes to the world manager and paints nothing here, as highlights and progress
 * markers move only through the update methods.
 */
#include "minigames/games/races_and_runners/ketholm/InGameUI.h"
#include "engine/data/text.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/races_and_runners/ketholm/KetholmEnter.h"
#include "minigames/games/races_and_runners/ketholm/WorldManager.h"

DESCRIBE(Ketholm::InGameUI, engine::Component) {
    STATICS(Instance)
    FIELDS(mLevelTxt, mResetBtn, mBackBtn, mGuideGroup, mReadyGroup, mChangeGroup, mChangeBtnArr, mNormalBGSprite, mSelectedBGSprite,
           mPlayerTrans, mAI1Trans, mAI2Trans, mAI3Trans)
    STATE(mUICamera, mPlayerTransDict, mChangeTypeArr)
    VIEWS(ChangeTypeArr)
    METHODS(InitUI, UpdateCurSelected, StartBattle, UpdatePlayerProgress, PlayVictoryAni, PlayFailAni, StartTutorial, OverTutorial,
            OnResetEvent, OnBackEvent, OnChangeBtnEvent)
}

namespace Ketholm {

using starter::KitExtension;

constexpr int LevelWord = 3014;   // the main game's text
constexpr float GuideAbove = 80;  // the place that it points at

void InGameUI::Awake() {
    WithInstance::Awake();
    mUICamera = GetComponentInParent<Canvas>()->worldCamera();
    mPlayerTransDict = {{EControlType::Player, mPlayerTrans},
                        {EControlType::AI_1, mAI1Trans},
                        {EControlType::AI_2, mAI2Trans},
                        {EControlType::AI_3, mAI3Trans}};
    mResetBtn->onClick.Add({this, &InGameUI::OnResetEvent});
    mBackBtn->onClick.Add({this, &InGameUI::OnBackEvent});
    // The index is captured by value, so button 0 asks for form 1, Run. There is no button for
    // None.
    for (int i = 0; i < mChangeBtnArr.count(); ++i) mChangeBtnArr[i]->onClick.Add([self = Ref(this), i] { self->OnChangeBtnEvent(i + 1); });
}

void InGameUI::OnResetEvent() { KetholmEnter::Instance()->Again(); }
void InGameUI::OnBackEvent() { KetholmEnter::Instance()->GiveUp(); }
void InGameUI::OnChangeBtnEvent(int playerType) {
    WorldManager::Instance->ChangePlayerToOtherType(EControlType::Player, EPlayerType(playerType));
}

void InGameUI::InitUI(int levelID) {
    mLevelTxt->text(Fill("{0} {1}", Dravo::Common::GameSchemeProxy::Lang::Get(LevelWord).value_or(""), levelID));
    KitExtension::SetGroupVisible(mReadyGroup, true);
    KitExtension::SetGroupVisible(mChangeGroup, false);
    // Emptied first because the screen may serve another level. If the level has no row, the list
    // stays empty and all form buttons are hidden.
    mChangeTypeArr.clear();
    if (auto level = StaticPool::Get<LevelStatic>()->GetByKey(levelID))
        for (int form : Numbers(level->ToolInfo()))
            if (!mChangeTypeArr.Contains(EPlayerType(form))) mChangeTypeArr.Add(EPlayerType(form));
    for (int i = 0; i < mChangeBtnArr.count(); ++i) mChangeBtnArr[i]->object->SetActive(mChangeTypeArr.Contains(EPlayerType(i + 1)));
    // Comes after the buttons are switched on or off, since only active ones are painted. None
    // matches no button, so this clears the highlight.
    UpdateCurSelected(EPlayerType::None);
}

void InGameUI::UpdateCurSelected(EPlayerType selected) {
    for (int i = 0; i < mChangeBtnArr.count(); ++i)
        if (mChangeBtnArr[i]->object->activeSelf())
            mChangeBtnArr[i]->GetComponent<Image>()->sprite(EPlayerType(i + 1) == selected ? mSelectedBGSprite : mNormalBGSprite);
}

void InGameUI::StartBattle() {
    KitExtension::SetGroupVisible(mReadyGroup, false);
    KitExtension::SetGroupVisible(mChangeGroup, true);
}

void InGameUI::UpdatePlayerProgress(EControlType type, float progress) {
    auto marker = mPlayerTransDict.find(type);
    if (marker == mPlayerTransDict.end()) return;
    // The marker's parent is the track, and its width turns the share into a place: 0.25 on a
    // track 400 wide gives x 100.
    auto track = As<RectTransform>(marker->second->parent());
    marker->second->anchoredPosition({track->rect().width * progress, 0});
}

void InGameUI::StartTutorial(Vector2 screenPosition) {
    Vector2 place;
    // If the point can't be converted, the guide still shows, at the place it had before.
    if (UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform), screenPosition, mUICamera, place))
        mGuideGroup->transform->localPosition({place.x, place.y + GuideAbove, 0});
    KitExtension::SetGroupVisible(mGuideGroup, true);
}
void InGameUI::OverTutorial() { KitExtension::SetGroupVisible(mGuideGroup, false); }

}
