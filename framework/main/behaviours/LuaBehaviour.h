#pragma once
#include "engine/lua/lua.h"
#include "framework/main/components/ScrollRectTable.h"

namespace engine {
class Bundle;
}

namespace Dravo::Script {
using namespace engine;

// Runs one script module for its object. The module gives a table with `New`; the object that this makes may have Awake, Start,
// OnDestroy and an init function with texts.
class LuaBehaviour : public Component {
public:
    using ResourceTable = ::UI::UGUIExtend::ScrollRectItem;
    static inline const std::string fileExtension = ".txt";  // of its chunk's name

    Ref<TextAsset> lScript;                       // the script, or else where it is found:
    std::string lScriptAssetBundleName;           // its bundle,
    std::string prefabDatabase, doTextAssetName;  // or a template's resource table, and the name in it
    std::string luaInitFncName;
    List<std::string> strParams;
    Callback<void(LuaTable)> luaStart, luaOnDestroy;
    LuaTable scriptModule, scriptObject;

    Ref<ResourceTable> Database() const { return database; }
    void OnDatabaseLoadComplete(const Ref<Object>& obj, const std::string& assetPath, const Ref<Bundle>& assetBundle);
    void OnScriptLoadComplete(const Ref<Object>& obj, const std::string& assetPath, const Ref<Bundle>& assetBundle);
    void InitScript();

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    Ref<ResourceTable> database;
};

// Through it the tasks of behaviour trees send commands to one Lua function, __LuaCall.
class LuaMgr : public Component {
public:
    static LuaState* luaEnv;
    Callback<void(std::string)> LuaCall;
    int tree_ind = -1;  // commands since the last reset

    void Init();
    bool LReal(const List<std::string>& args);  // "a#b#c"
    template<class... A> bool L(const std::string& m, const A&... more) { return LReal({m, more...}); }
    void LReset();  // the tree's present task has succeeded
};

}
