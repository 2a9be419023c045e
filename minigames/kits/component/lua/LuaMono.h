#pragma once
#include "framework/main/behaviours/GameLuaBehaviour.h"
#include "minigames/kits/component/lua/Library.h"

namespace DezoroRevo::lib_Belmoran {

class LuaData;

// Ties an object to a class that is written in Lua. Once the hub's managers are ready the scripts make its instance, bind it to the
// behaviour beside it, which tells it of its life and contacts, and hand it the values of LuaData.
class LuaMono : public TrelmMono {
public:
    bool forceValidate = false, debug = false;
    std::string luaName, fullPath, luaName2;  // the second wins, unless it is empty
    bool isStaticType = false;                // its functions are those of a global table
    bool isLuaHaveLifeCycle = true, isUpdate = false, isFixedUpdate = false, isLateUpdate = false;  // what it hears
    Ref<GameLuaBehaviour> luaBehaviour;
    Ref<LuaData> luaData;
    Ref<TrelmReferCollection> referCol;
    bool hasLuaMonoEvent = false;
    LuaTable luaComp;  // the instance

    void Awake() override;
    void OnDestroy() override;
    void Init();  // for one that is started by hand

    enum class Scope { Object, Children, Parent };
    // The instances of that name, but for that of the component which asks.
    static List<LuaTable> Instances(Ref<Object> from, Scope scope, const std::string& name);
    static LuaTable Instance(Ref<Object> from, Scope scope, const std::string& name);

protected:
    virtual void Validate();

private:
    static List<Ref<LuaMono>> Named(const Ref<Object>& from, Scope scope, const std::string& name);
    bool validated_ = false;  // once is enough, unless it is forced; the script's kind stays even then
};

// A manager that is written in Lua: its functions are those of a global table. It is ready at once.
class LuaMonoSingleton : public LuaMono {
public:
    std::string CallLuaFunctionStr;
    bool isAsyncInited = false;

    bool needAysncInit() const { return false; }
    void CallLuaFunction(const std::string& name);
    void SetAysncInitBool(bool inited);
    void RegisterOnAsyncInited(const Callback<void()>& f);

protected:
    void Validate() override;

private:
    Event<> onAsyncInited;
};

// The same look-ups from any object or component.
struct LuaMonoExt {};

class LuaShowData : public Component {};

}
