#include "minigames/kits/starter/LevelEnter.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"

DESCRIBE(starter::LevelEnter, engine::Component) { FIELDS(itemList) }
DESCRIBE(starter::GameUtil, engine::Component) { VIEWS(Instance) METHODS(LoadScene) }

namespace starter {

void LevelEnter::Init(int levelId, const Actions& btnNames) {
    auto buttons = itemList->Get<Transform>("Btns");
    auto item = itemList->Get<Transform>("Item");
    itemList->Get<Text>("levelName")->text(std::to_string(levelId));
    for (int i = 0; i < int(btnNames.size()); ++i) {
        auto& [label, action] = btnNames[size_t(i)];
        auto button = buttons->childCount() > i ? buttons->child(i)->object : Instantiate(item->object, item->parent());
        button->transform->child(0)->GetComponent<Text>()->text(label);
        auto& clicked = button->GetComponent<Button>()->onClick;
        clicked.RemoveAll();
        clicked.Add(action);
    }
}

static bool OneIn(TouchPhase phase, int least, int most) {
    return Input::touchCount() >= least && Input::touchCount() <= most && Input::GetTouch(0).phase == phase;
}
bool GameInputManager::IsClickTouch() { return Input::ButtonUp(0) || OneIn(TouchPhase::Ended, 1, 1); }
Vector3 GameInputManager::TouchPostion() { return Input::touchCount() ? Input::GetTouch(0).position : Input::pointerPosition(); }
bool GameInputManager::IsTouchBegin() { return Input::ButtonDown(0) || OneIn(TouchPhase::Began, 1, INT_MAX); }
bool GameInputManager::IsTouchEnd() { return Input::ButtonUp(0) || OneIn(TouchPhase::Ended, 1, INT_MAX); }
bool GameInputManager::IsTouchMoveing() { return Input::ButtonHeld(0) || OneIn(TouchPhase::Moved, 1, INT_MAX); }
bool GameInputManager::IsSingleDrag() { return Input::ButtonHeld(0) || OneIn(TouchPhase::Moved, 1, 1); }
bool GameInputManager::IsDoubleDrag() {
    return Input::touchCount() >= 2 && (Input::GetTouch(0).phase == TouchPhase::Moved || Input::GetTouch(1).phase == TouchPhase::Moved);
}
bool GameInputManager::IsTouchedUI() {
    if (!Input::mouseIsFinger && !Input::touchCount()) return IsPointerOverUI();       // a mouse makes no touches then
    return Input::touchCount() && IsPointerOverUI(Input::GetTouch(0).fingerId);
}
float GameInputManager::GetAxisX() { return Input::Axis("Mouse X"); }
float GameInputManager::GetAxisY() { return Input::Axis("Mouse Y"); }
float GameInputManager::GetMouseScrollWheel() { return Input::Axis("Mouse ScrollWheel"); }

void GameUtil::LoadScene(const std::string& name, Callback<void()> callback) {
    LoadSceneAsync(name);
    Scene::onLoaded.Add({this, &GameUtil::LoadSceneCallback});
    m_loadSceneCallback = std::move(callback);
}
void GameUtil::LoadSceneCallback(Ref<Scene>) {
    m_loadSceneCallback.Try();
    Scene::onLoaded.Remove({this, &GameUtil::LoadSceneCallback});
}

}
