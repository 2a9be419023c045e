#include "minigames/kits/component/shell/Boot.h"
#include "minigames/kits/component/DelegateMgr.h"

DESCRIBE(trelm::TrelmGameEntry, trelm::TrelmMono) {
    METHODS(StartInit)
    ORDER(trelm::EScriptsOrder::Init)
}
DESCRIBE(trelm::TrelmGameEntryGenFromPrefab, trelm::TrelmMono) {
    FIELDS(fromLua, gameEntry, list)
    VIEWS(loadingList)
    METHODS(StartFromLua, StartFromScene)
    ORDER(trelm::EScriptsOrder::Init - 1)
}

namespace trelm {

Ref<TrelmGame> TrelmGameEntry::FindHub() const {
    if (auto own = GetComponent<TrelmGame>()) return own;
    if (!copy().underHubOnly)
        for (auto& other : FindAllComponents<TrelmGame>())
            if (copy().Holds(*other) && !other->dying()) return other;
    throw Error("the game has no hub");
}

Routine TrelmGameEntry::Init() {
    FindHub()->SetAsInstance();
    hub()->_applicationIsQuitting = false;
    Copy& game = copy();
    LogInfo("Add mgr start!");
    if (!game.startsItself) game.AddNumberedMgr(classOf<DelegateMgr>, {});
    for (auto& manager : game.Managers(false)) game.AddMgr(manager->type(), manager);
    LogInfo("wait all mgr inited!");
    while (!game.IsAllAysncInited()) {
        if (!game.old) LogInfo("TrelmGame.IsAllAysncInited() : False");
        co_await NextFrame();
    }
    co_await NextFrame();
    if (!game.old) LogInfo("Add mgr done!");
    game.SetInited();
    if (game.old) LogInfo("Add mgr done!");
}

void TrelmGameEntryGenFromPrefab::StartFromLua() {
    gameEntry = GetComponent<TrelmGameEntry>();
    for (auto& record : list) {
        if (copy().old && record->guid.empty()) continue;
        record->InitReferAndGen(copy(), _trelmLoadingHelper.NewLoadingRefer(),
                                [entry = gameEntry, name = record->name](Ref<SceneObject> made) {
                                    if (!entry) return Destroy(made);  // the game has gone meanwhile
                                    made->transform->SetParent(entry->transform);
                                    made->name(name);
                                });
    }
    StartRoutine(WaitAllLoaded());
}

Routine TrelmGameEntryGenFromPrefab::WaitAllLoaded() {
    co_await _trelmLoadingHelper.WaitAllLoaded(ShortName(type()));
    gameEntry->StartInit();
}

}
