/*
 * Fills a list of level buttons, opens a game at the level that is pressed, and shows the list
 * again when the game reports "Close". Init prepares the buttons and the game, Play hides the list
 * and hands the game a callback, and OnMessage answers what comes back through it. After "Finish"
 * the game is closed with a delay.
 */
#include "minigames/kits/brain_teaser/original/LevelManager.h"
#include "engine/math/usable.h"
#include "engine/ui/controls/controls.h"
#include "framework/util/log/ObjEx.h"

DESCRIBE(tqHalcyra::HalcyraEnter, tq::GameEntry) {
    FIELDS(_list)
    VIEWS(Instance)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LevelManager, engine::Component) {
    FIELDS(levelNum, levelItem, levelRoot, list)
    METHODS(Init, DelayCallClose)
}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

void LevelManager::Init() {
    if (!levelItem) return;
    const int there = levelRoot ? levelRoot->childCount() : 0;
    // With 40 levels and 10 children already there, items 0 to 9 are reused and 10 to 39 are
    // copied from levelItem.
    for (int i = 0; i < Bounded(levelNum, 10'000); ++i) {
        auto item = i < there ? levelRoot->child(i)->object : Instantiate(levelItem, levelItem->transform->parent());
        item->transform->child(1)->GetComponent<Text>()->text(std::to_string(i + 1));
        auto& clicked = item->GetComponent<Button>()->onClick;
        // Without this a second Init would leave two listeners on a reused button.
        clicked.RemoveAll();
        clicked.Add([this, i] { Play(i + 1); });
    }
    if (miniGameCtr) return;
    auto game = HalcyraEnter::Instance();
    game->_list = list;
    miniGameCtr = Ref<tq::IFGame>(game.get());
}

void LevelManager::Play(int level) {
    object->SetActive(false);
    if (!miniGameCtr) return;
    auto hear = [self = Ref(this)](const std::string& event, const Value& values) {
        auto* list = values.If<List<Value>>();
        if (self) self->OnMessage(event, list ? *list : List<Value>());
    };
    miniGameCtr->Open(
        level, [](const std::string&, const Callback<void(Ref<Object>)>&) {}, hear);  // no asset is ever loaded
}

void LevelManager::OnMessage(const std::string& event, const List<Value>& values) {
    ObjEx::Print("OnMessage", event);
    ObjEx::Print(values);
    if (event == "Close") {
        object->SetActive(true);
        // If the game closes by itself before the delay is over, the waiting call would otherwise
        // close the next game that is opened.
        CancelCalls("DelayCallClose");
    }
    if (event != "Finish") return;
    if (values.count() < 2) LogError("Finish ?????????");
    else ObjEx::Print("Finish", values[0], values[1]);
    CallLater("DelayCallClose", 3);
}
void LevelManager::DelayCallClose() {
    if (miniGameCtr) miniGameCtr->Close();
}

}
