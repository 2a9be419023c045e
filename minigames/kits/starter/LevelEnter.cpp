#include "minigames/kits/starter/LevelEnter.h"
#include "engine/ui/controls/controls.h"

DESCRIBE(starter::LevelEnter, engine::Component) { FIELDS(itemList) }
DESCRIBE(starter::LvBehaviour, engine::Component) { FIELDS(camVector3, size) }

void starter::LevelEnter::Init(int levelId, const Actions& btnNames) {
    auto buttons = itemList->Get<Transform>("Btns");
    auto item = itemList->Get<Transform>("Item");
    itemList->Get<Text>("levelName")->text(std::to_string(levelId));
    for (int i = 0; i < btnNames.count(); ++i) {
        auto& [label, action] = btnNames[i];
        auto button = buttons->childCount() > i ? buttons->child(i)->object : Instantiate(item->object, item->parent());
        button->transform->child(0)->GetComponent<Text>()->text(label);
        auto& clicked = button->GetComponent<Button>()->onClick;
        clicked.RemoveAll();  // what the template has wired stays
        clicked.Add(action);
    }
}
