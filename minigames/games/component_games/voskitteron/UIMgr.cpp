/*
 * Handles the five buttons and the guide that walks a player through keyList. A press first asks
 * NotHighlight, which refuses it or moves the guide on; NextKey then highlights the next button
 * or, for a step without one, frees them all. curBtnHighlighted is the lock: while it is set,
 * other buttons are refused. Highlight, Release and SetAllNormal each call StopCo, so that a
 * delayed PointAt cannot bring back the finger of an earlier step.
 */
#include "minigames/games/component_games/voskitteron/UIMgr.h"
#include "engine/animation/animator.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/kits/component/shell/Localize.h"

DESCRIBE(DezoroRevo::VoSkitteron::EUIKey) { VALUES(Back, Up, Down, Left, Right, Nothing) }
DESCRIBE(DezoroRevo::VoSkitteron::EUIKeyAndTutKey) { FIELDS(key, tutKey) }
DESCRIBE(DezoroRevo::VoSkitteron::UIMgr, trelm::UIMgr) {
    FIELDS(up, down, right, left, back, levelLabal, tutText, fingerImgRect, highlightBtnDelay)
    STATE(keyList, keyListPointer, nextTimer, curBtnHighlighted)
    METHODS(CheckBtnAndDir, NotHighlight, NextKey, Highlight, ShowTut, StopCo, SetAllNormal, ShowLevel, OnGameEndRun)
}

namespace DezoroRevo::VoSkitteron {

static Ref<Animator> LooksOf(const Ref<Button>& button) { return button->GetComponent<Animator>(); }

Ref<Button> UIMgr::ButtonOf(Vector2Int dir) const {
    return dir == Up ? up : dir == Down ? down : dir == Left ? left : dir == Right ? right : nullptr;
}

// ---- the guide -------------------------------------------------------------------------------------------------------------------

bool UIMgr::CheckBtnAndDir(Vector2Int dir, bool isBack) const {
    return !curBtnHighlighted || curBtnHighlighted == (isBack ? back : ButtonOf(dir));
}

bool UIMgr::NotHighlight(Vector2Int dir, bool isBack) {
    // Keeps a quick double press from skipping a step: with the guide moved on at 10.0, a press at
    // 10.3 is refused and one at 10.5 is weighed.
    if (const float since = Time::gameTime() - nextTimer; since < 0.4f) {
        LogInfo(Format("{}", since));
        return false;
    }
    if (!CheckBtnAndDir(dir, isBack)) {
        LogInfo(Format("({}, {}) : {}", dir.x, dir.y, curBtnHighlighted->name()));
        return false;
    }
    // On the last step, or with an empty keyList, there is nothing to move on to, and the buttons
    // are freed.
    if (keyListPointer + 1 < keyList.count()) NextKey();
    else Release();
    return true;
}

void UIMgr::Release() {
    HideFinger();
    curBtnHighlighted = nullptr;
    // Before the triggers below, as it clears those still pending.
    StopCo();
    ShowTut("");
    for (auto& button : Buttons()) {
        button->interactable(true);
        LooksOf(button)->SetTrigger("Normal");
    }
}

void UIMgr::NextKey() {
    nextTimer = Time::gameTime();
    if (++keyListPointer >= keyList.count()) {
        HideFinger();
        return ShowTut("");
    }
    const auto& step = keyList[keyListPointer];
    // Buttons() must keep the order of EUIKey, Back = 0 to Right = 4, because the key is used as
    // its index.
    if (step.key == EUIKey::Nothing) Release();
    else Highlight(Buttons()[int(step.key)]);
    // Last, because Release empties the text.
    ShowTut(step.tutKey);
}

void UIMgr::Highlight(Ref<Button> btn) {
    HideFinger();
    curBtnHighlighted = btn;
    StopCo();
    for (auto& button : Buttons()) {
        // The wanted button is shut as well, until PointAt opens it after highlightBtnDelay.
        button->interactable(false);
        LooksOf(button)->SetTrigger(button == btn ? "Highlighted" : "Disabled");
    }
    co = StartRoutine(PointAt(btn));
}

Routine UIMgr::PointAt(Ref<Button> btn) {
    co_await Seconds(highlightBtnDelay);
    btn->interactable(true);
    fingerImgRect->object->SetActive(true);
    fingerImgRect->GetComponent<Animation>()->Play();
    fingerImgRect->position(btn->transform->position() + Vector3(0.2f, -0.2f, 0));
}

void UIMgr::ShowTut(const std::string& strKey) {
    // The parent is switched, so whatever frames the text goes with it.
    tutText->transform->parent()->object->SetActive(!strKey.empty());
    if (!strKey.empty()) tutText->text(GetMgr<LocalizeMgr>()->GetTranslate(strKey));
}

void UIMgr::StopCo() {
    // An animator keeps a trigger until a transition uses it up; one left here would play later,
    // over the new state.
    for (auto& button : Buttons())
        for (const char* trigger : {"Highlighted", "Disabled"}) LooksOf(button)->ResetTrigger(trigger);
    StopRoutine(co);
}

void UIMgr::SetAllNormal() {
    LogInfo("ui : SetAllNormal");
    curBtnHighlighted = nullptr;
    StopCo();
    for (auto& button : Buttons()) {
        // With a guide this is left out, since NextKey sets the animators' triggers itself.
        if (keyList.empty()) LooksOf(button)->Play("Normal");
        button->interactable(true);
        button->image()->color({1, 1, 1, 0.78f});
        button->transform->localScale(Vector3::one);
        if (auto sign = button->transform->Find("Image (1)"))
            if (auto image = sign->GetComponent<Image>()) image->color(Color::white);
    }
    HideFinger();
}

// ---- the level's beginning and end -----------------------------------------------------------------------------------------------

void UIMgr::ShowLevel(int levelIndex) {
    levelLabal->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(3014).value_or(""), levelIndex));
}

void UIMgr::ShowButtons(bool shown) {
    for (Ref<Component> one : {Ref<Component>(up), Ref<Component>(back), Ref<Component>(levelLabal)})
        one->transform->parent()->object->SetActive(shown);
    if (!shown) HideFinger();  // it would go on pointing at the hidden button
}

Routine UIMgr::OnGameLoaded() {
    ShowButtons(true);
    co_await NextFrame();
}

}
