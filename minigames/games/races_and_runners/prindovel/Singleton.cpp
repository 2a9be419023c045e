#include "minigames/games/races_and_runners/prindovel/Singleton.h"
#include "engine/core/begins-anew.h"
#include "minigames/games/races_and_runners/prindovel/PrindovelEnter.h"

namespace Prindovel {

static List<std::shared_ptr<ISingleton>> registry;
static const BeginsAnew noSingletons(registry);

void SingleManager::AddSingle(std::shared_ptr<ISingleton> singleton) {
    for (auto& entry : registry)
        if (typeid(*entry) == typeid(*singleton)) return entry.swap(singleton);
    registry.Add(std::move(singleton));
}

void SingleManager::Clear() {
    for (auto& singleton : List(registry)) singleton->Release();
}

void MakeInLevel(Class& c) {
    const auto entry = PrindovelEnter::Instance();
    if (entry->gameObj) CreateObject(c.name, entry->gameObj->transform)->AddComponent(c);
    else LogError(Format("PrindovelEnter.Instance.rootGameObj == null:{}", entry->type().name));
}

}
