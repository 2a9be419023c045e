#include "minigames/kits/component/lua/Library.h"
#include "engine/draw/camera.h"
#include "minigames/host/luagames/ombrikel/BulletSystem.h"
#include "minigames/kits/component/ImageEffects.h"

using DezoroRevo::lib_Belmoran::library;

// The copy registers it.
template<> void engine::Description<DezoroRevo::lib_Belmoran::Sorvil::TrelmGame>::Fill(Class& c) {
    Description<trelm::HubOf<library>>::Fill(c);
    STATE(createLuaComponentDel, curSceneLevel, curLevel)
    VIEWS(gameName)
    METHODS(CreateLuaComponent, SetInstanceAsNull)
    METHOD(GetMgr, [](Ref<DezoroRevo::lib_Belmoran::Sorvil::TrelmGame>, const std::string& name) { return library.GetMgrByName(name); })
    METHOD(ReturnObject, [](Ref<Component> clone) { library.ReturnObject(clone->object); })
    METHOD(ReturnObject, [](Ref<Component> clone, bool returnToPool) { library.ReturnObject(clone->object, returnToPool); })
    METHOD(AddMgrByName, [](Ref<Component> manager, const std::string& name) { return library.AddMgrByName(manager, name); })
}
DESCRIBE(DezoroRevo::lib_Belmoran::Sorvil::TrelmReferSo, trelm::ReferList) {
    FIELDS(data)
    METHODS(Get, OnBeforeSerialize, OnAfterDeserialize)
}
DESCRIBE(DezoroRevo::lib_Belmoran::TrelmLevel, trelm::TrelmLevel) {}
DESCRIBE(DezoroRevo::lib_Belmoran::UIMgr, trelm::UIMgr) {
    using namespace engine;
    METHOD(OnGameRun, [](Ref<Self>) { return std::make_shared<Routine>(Self::OneFrame()); })
    METHOD(OnGameLoaded, [](Ref<Self>) { return std::make_shared<Routine>(Self::OneFrame()); })
    METHOD(OnGameEndRun, [](Ref<Self>, bool /*isWin*/) {})
}

namespace DezoroRevo::lib_Belmoran {

static Ref<TrelmGamePath> PathsOfTheHub() {
    if (library.hub) return library.hub->Paths();
    LogError("TrelmGame.Instance null, 打包运行时可能会有问题");
    return nullptr;
}

static std::string NameOfTheGame() { return library.hub && library.hub->Paths() ? library.hub->Paths()->gameName : ""; }

Copy library({FactsOf<Sorvil::TrelmGame, trelm::TrelmGame>(), PathsOfTheHub, NameOfTheGame},
             {.space = "DezoroRevo.lib_Belmoran",
              .carries = {{classOf<SfxMgr>, "UI.TrelmSfxMgr"},
                          {classOf<VfxMgr>, "TrelmVfxMgr"},
                          {classOf<CameraMgr>, "CameraMgr"},
                          {classOf<FastBloom>, "ImageEffects.FastBloom"},
                          {classOf<FastBloom_Opaque>, "ImageEffects.FastBloom_Opaque"},
                          {classOf<FastSSAO>, "ImageEffects.FastSSAO"},
                          {classOf<FastSSAOO_Transparent>, "ImageEffects.FastSSAOO_Transparent"}},
              .underHubOnly = true,
              .publishesFrameRate = false,
              .warnsOfStrangers = false,
              .warnsOfIdleItems = false,
              .poolsLendComponents = true,
              .languages = {"zh", "en", "en", "en"},
              .caretIsComma = true,
              .languageCsvIsText = true,
              .soundsNeedPrefab = false,
              .project = "Sample",
              .hiddenShaders = false,
              .tellsOfMissingPaths = false,
              .startsItself = true,
              .ownLevel = true});

namespace Sorvil {

void TrelmGame::Awake() {
    // Bullets of the crowd battles go back to the pools of the game that shoots them.
    tqombrikel::BulletSystem::ReturnObject = [](Ref<SceneObject> bullet, bool returnToPool) {
        library.hub ? library.ReturnObject(bullet, returnToPool) : Destroy(bullet);
    };
}

void TrelmGame::Forget() {
    levelIndex = 0;
    curLevel = curSceneLevel = nullptr;
    createLuaComponentDel = {};
}

void TrelmGame::OnDestroy() {
    Forget();
    trelm::TrelmGame::OnDestroy();
}

void TrelmGame::OnApplicationQuit() {
    _applicationIsQuitting = true;
    library.IsInited = false;
    Forget();
    LogInfo("Trelm Game OnApplicationQuit");
}

Ref<Object> TrelmReferSo::Get(const std::string& key) const {
    auto found = std::ranges::find(data, key, &TrelmReferCollection::Data::key);
    return found == data.end() ? nullptr : found->sceneObject;
}

List<ReferObject> TrelmReferSo::Records() const {
    List<ReferObject> records;
    for (auto& entry : data) {
        auto& record = records.emplace_back(std::make_shared<TrelmReferObject>());
        record->name = entry.key;
        record->_realRefer = entry.sceneObject;
    }
    return records;
}

}

}
