#pragma once
#include "minigames/kits/component/Refer.h"
#include "minigames/kits/component/shell/Managers.h"

// The component framework for games that are written in Lua: a copy without a game of its own. content/luascript/scripted.lua is the
// scripts' side of it.
namespace DezoroRevo::lib_Belmoran {
using namespace trelm;
extern Copy library;

class TrelmLevel : public trelm::TrelmLevel {
public:
    TrelmLevel() { levelPrefix = "level"; }
};

namespace Sorvil {

// The hub, which has the scripts make what they are to bring to life.
class TrelmGame : public HubOf<library> {
public:
    Callback<void(Ref<SceneObject>)> createLuaComponentDel;  // theirs
    Ref<TrelmLevel> curSceneLevel, curLevel;                 // for them to fill

    std::string gameName() const { return Paths() ? Paths()->gameName : ""; }
    void CreateLuaComponent(Ref<SceneObject> go) { createLuaComponentDel.Try(go); }
    void SetInstanceAsNull() { library.hub = nullptr; }

    void Awake() override;
    void OnDestroy() override;
    void OnApplicationQuit() override;

private:
    void Forget();
};

// The templates of the pools that are made at the start.
class TrelmReferSo : public ReferList {
public:
    List<TrelmReferCollection::Data> data;

    Ref<Object> Get(const std::string& key) const;
    void OnBeforeSerialize() {}
    void OnAfterDeserialize() {}  // scripts call it before Get, which needs no preparation here
    List<ReferObject> Records() const override;
};

}

class UIMgr : public trelm::UIMgr {
public:
    static Routine OneFrame() { co_await NextFrame(); }
};

}
