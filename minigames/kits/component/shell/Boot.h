#pragma once
#include "minigames/kits/component/Refer.h"

// What starts a game once its root template stands in the scene.
namespace trelm {

// Registers the managers, waits until all are ready, and releases the start callbacks.
class TrelmGameEntry : public TrelmMono {
public:
    void Awake() override { FindHub()->SetAsInstance(); }
    void Start() override {
        if (copy().startsItself) StartInit();
    }
    void StartInit() { StartRoutine(Init()); }

private:
    Ref<TrelmGame> FindHub() const;
    Routine Init();
};

// Makes the listed templates below the entry beside it, then hands over to that.
class TrelmGameEntryGenFromPrefab : public TrelmMono {
public:
    bool fromLua = true;
    Ref<TrelmGameEntry> gameEntry;
    List<ReferObject> list;

    void Start() override { StartFromLua(); }
    void StartFromLua();
    void StartFromScene() { StartFromLua(); }
    List<LoadingRefer> loadingList() const { return _trelmLoadingHelper.loadingList; }

private:
    Routine WaitAllLoaded();
    TrelmLoadingHelper _trelmLoadingHelper;
};

}
