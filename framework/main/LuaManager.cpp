#include "framework/main/LuaManager.h"
#include "engine/core/begins-anew.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/PackageKeys.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/core/LuaEnvironment.h"

DESCRIBE(Dravo::Script::LuaManager, engine::Component) {
    STATICS(Instance, luasStr, LScriptAssetBundleName)
    STATE(m_ScriptTextBytes, ClickBackBtn, FixedUpdateFunc, UpdateFunc, LateUpdateFunc, progressTrans, progressTxt, decryptorStartTime,
          decryptorDuration, decryptorPercent)
    METHODS(ScriptLoader, AddRKLoader, GetDecryptorPercent, SetDecryptorPercent, InitProgressUI, OnWaitUntilDecrytorComplete,
            SetUnforcedGuideID, RegisterDestroy)
    engine::MakeProperty<Self>(c, "luaEnv", engine::Field::View, &Self::Handle, &Self::Handle, 0);
}

namespace Dravo::Script {

Ref<LuaManager> LuaManager::Instance;
static const BeginsAnew theScripts(LuaManager::Instance);

void LuaManager::Awake() {
    REPLACEABLE(Awake);
    Instance = Ref(this);
    KeepAcrossScenes(object);
}

void LuaManager::Start() {
    REPLACEABLE(Start);
    StartRoutine(StartUp());
}

Routine LuaManager::StartUp() {
    using namespace Base;
    co_await Until([] { return AssetLoader::IsReady(); });
    AssetBundleManager::TrackEvent("text_load", {{"log_begin", 1}});
    LogWarning(Format("cost time, 开始加载文本:{}", float(Time::realTime())));
    decryptorStartTime = Time::realTime();
    decryptorPercent = 0;
    InitProgressUI();
    AssetLoader::LoadAssetBundleLoadAllAssetsAsync(LScriptAssetBundleName, [self = Ref(this)](Value assets) {
        if (self) self->TakeScripts(assets);
    });
    // The wait has no end, but a player whose downloads still fail after a while is told why nothing happens.
    constexpr double Patience = 20;  // seconds
    for (; !OnWaitUntilDecrytorComplete(); co_await NextFrame())
        if (Time::realTime() - decryptorStartTime > Patience && AssetBundleManager::ExpireTimeDic.contains(LScriptAssetBundleName))
            AssetBundleManager::ShowConfirm(true);
    AssetBundleManager::ShowConfirm(false);

    AssetBundleManager::TrackEvent("text_load", {{"log_begin", 0}});
    LogWarning(Format("cost time, 文本加载完成{}", float(Time::realTime())));
    AssetLoader::UnloadAssetBundle(LScriptAssetBundleName, false);
    luaEnv = LuaEnvironment::LuaEnv();
    if (!luaEnv) throw Error("there is no Lua state any more");
    // Both stay installed when this component is gone.
    luaEnv->AddLoader([self = Ref(this)](const std::string& name) { return self ? self->ScriptLoader(name) : std::nullopt; });
    luaEnv->Run("require \"init\"", "chunk");
    LogWarning(Format("cost time, lua环境初始化完成:{}", float(Time::realTime())));
    GameObjectPool::PrintTraceBack = [self = Ref(this)] { return OnMainThread() && self ? self->TraceBack() : ""; };

    // Only what the scripts have set: the metatable of `_G` may refuse other names, or make something up for them.
    const auto globals =
        *luaEnv->Run("return setmetatable({}, {__index = function(_, name) return rawget(_G, name) end})", "globals")[0].If<LuaTable>();
    ClickBackBtn = globals.Get<Callback<void(bool)>>("ClickBackBtn");
    FixedUpdateFunc = globals.Get<Callback<void(float)>>("FixedUpdate");
    UpdateFunc = globals.Get<Callback<void(float)>>("Update");
    LateUpdateFunc = globals.Get<Callback<void()>>("LateUpdate");
}

bool TakeTexts(const Value& assets, std::map<std::string, std::string>& texts) {
    auto* all = assets.If<List<Ref<Object>>>();
    for (auto& asset : all ? *all : List<Ref<Object>>())
        if (auto text = As<TextAsset>(asset)) texts[text->name()] = text->text;
    return all;
}

void LuaManager::TakeScripts(const Value& assets) {
    if (!TakeTexts(assets, m_ScriptTextBytes)) LogError("文本加载失败");
    if (m_ScriptTextBytes.empty()) LogError("文本资源错误");
}

std::optional<std::string> LuaManager::ScriptLoader(const std::string& fileName) {
    REPLACEABLE(ScriptLoader, fileName);
    auto script = m_ScriptTextBytes.extract(fileName);  // served once
    if (script.empty()) return {};
    return std::move(script.mapped());
}

void LuaManager::AddRKLoader(const std::shared_ptr<Common::ResKey>& resKey) {
    REPLACEABLE(AddRKLoader, resKey);
    if (!resKey) throw Error("AddRKLoader needs a key store");
    for (auto& pair : resKey->keys) m_ScriptTextBytes[pair.key] = pair.value;
}

std::string LuaManager::TraceBack() {
    if (!luaEnv) return "";
    std::string text;
    for (auto& v : luaEnv->Run("return debug.traceback()", "chunk")) text += v.text();
    return text;
}

// ---- the bar on the start screen: an estimate that grows with the time -------------------------------------------------------------

bool LuaManager::OnWaitUntilDecrytorComplete() {
    REPLACEABLE(OnWaitUntilDecrytorComplete);
    const float percent = Clamp01(float((Time::realTime() - decryptorStartTime) / decryptorDuration)) * 0.2f;
    if (percent != decryptorPercent) {
        decryptorPercent = percent;
        SetDecryptorPercent(percent);
    }
    return !m_ScriptTextBytes.empty();
}

float LuaManager::GetDecryptorPercent() {
    REPLACEABLE(GetDecryptorPercent);
    return decryptorPercent;
}

static Ref<RectTransform> FindRect(const char* path) {
    auto found = Find(path);
    return found ? As<RectTransform>(found->transform) : nullptr;
}

void LuaManager::InitProgressUI() {
    REPLACEABLE(InitProgressUI);
    if (!progressTrans) progressTrans = FindRect("StartupCanvas/Tips/content/progressBg/progressFill");
    auto bar = FindRect("StartupCanvas/Tips/content/progressBg"), canvas = FindRect("StartupCanvas");
    if (!progressTrans || !bar || !canvas) return;
    const float width = canvas->rect().width;
    bar->SetSizeKeepingAnchors(0, width * 0.9777778f);
    progressTrans->SetSizeKeepingAnchors(0, width * 0.9513889f);
    bar->object->SetActive(true);
}

void LuaManager::SetDecryptorPercent(float percent) {
    REPLACEABLE(SetDecryptorPercent, percent);
    if (!progressTxt)
        if (auto found = Find("StartupCanvas/Tips/content/percent")) progressTxt = found->GetComponent<Text>();
    if (!progressTxt) return;
    percent = Clamp01(percent);
    if (progressTrans) progressTrans->sizeDelta({percent * 458, 19});
    progressTxt->text(Format("{}%", int(percent * 100)));
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

void LuaManager::SetUnforcedGuideID(int id) {
    REPLACEABLE(SetUnforcedGuideID, id);
    if (!luaEnv) throw Error("the scripts haven't started yet");
    luaEnv->Run("require \"unforced_guide_mgr\"", "chunk");
    luaEnv->globals().Get<LuaTable>("unforced_guide_mgr").Get<Callback<void(int)>>("TestUnlock")(id);
}

void LuaManager::RegisterDestroy(const LuaFunction& callback) { REPLACEABLE(RegisterDestroy, callback); }

void LuaManager::OnDestroy() {
    REPLACEABLE(OnDestroy);
    ClickBackBtn = nullptr;
    FixedUpdateFunc = UpdateFunc = nullptr;
    LateUpdateFunc = nullptr;
    m_ScriptTextBytes.clear();
    if (Instance == this) Instance = nullptr;
}

}
