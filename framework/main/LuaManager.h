#pragma once
#include "engine/lua/handle.h"
#include "engine/ui/graphic.h"

namespace Dravo::Common {
class ResKey;
}

namespace Dravo::Script {
using namespace engine;

// The texts among the assets of a bundle, by name; false when the bundle didn't come.
bool TakeTexts(const Value& assets, std::map<std::string, std::string>& texts);

// Brings the game's scripts to life: reads them from their bundle while a bar on the start screen advances, serves each once to
// `require`, runs "init" and takes the functions that MainLoop calls.
class LuaManager : public Component {
public:
    static Ref<LuaManager> Instance;
    static inline const std::string luasStr = "lua", LScriptAssetBundleName = luasStr + "script";

    LuaState* luaEnv = nullptr;
    std::map<std::string, std::string> m_ScriptTextBytes;  // read and not yet served
    Callback<void(bool)> ClickBackBtn;
    Callback<void(float)> FixedUpdateFunc, UpdateFunc;
    Callback<void()> LateUpdateFunc;
    Ref<RectTransform> progressTrans;
    Ref<Text> progressTxt;
    double decryptorStartTime = 0;
    float decryptorDuration = 4, decryptorPercent = -1;

    SharedRef<LuaHandle> Handle() const { return LuaHandle::Of(luaEnv); }  // what scripts see of it
    std::optional<std::string> ScriptLoader(const std::string& fileName);
    void AddRKLoader(const std::shared_ptr<Common::ResKey>& resKey);
    float GetDecryptorPercent();
    void SetDecryptorPercent(float percent);  // 0 to 1, shown on the start screen
    void InitProgressUI();
    bool OnWaitUntilDecrytorComplete();
    void SetUnforcedGuideID(int id);
    void RegisterDestroy(const LuaFunction& callback);  // takes it and does nothing with it

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    Routine StartUp();
    void TakeScripts(const Value& assets);
    std::string TraceBack();
};

}
