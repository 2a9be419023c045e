/*
 * Makes the one bridge at the first Instance() call between the engine's start and stop, then sets
 * it up and reports the first-seen ids.
 */
#include "framework/platform/sdk/ZenqaSDK.h"

#include "engine/core/begins-anew.h"
#include "framework/platform/sdk/ZenqaHelper.h"
#include "framework/platform/sdk/ZenqaSDK_Android.h"

DESCRIBE(Zenqa::ZenqaSDK) {
    GETTER(Instance, [] { return Zenqa::ZenqaSDK_Android::Current(); })
    CONSTANTS(init, debug)
    METHODS(IsEnable)
}

namespace Zenqa {

static bool mayBeMade = false;
static const AtStage facadeOpens(Stage::Started, [] { mayBeMade = true; }), facadeCloses(Stage::Stopping, [] { mayBeMade = false; });
static const BeginsAnew facade(ZenqaSDK::instance, ZenqaSDK::init, ZenqaSDK::debug);

static void Initialise(ZenqaSDK_Android& sdk) {
    sdk.ReadConstants();
    sdk.SetDebug(ZenqaSDK::debug);
    ZenqaSDK::init = sdk.Init();
    if (!ZenqaSDK::init) return LogWarning("ZenqaSDK initialization failed");

    const Json config = ReadBuiltInObject("game_config");
    ZenqaSDK::debug = config["ENABLE_Zenqa_DEBUG_MODE"].boolean();
    // Results queued before this are dropped, as RunOnGameThread needs a helper.
    ZenqaHelper::CreateObject();
    Json firstSeen = Json::object();
    // A channel id that is no whole number is recorded as 0.
    firstSeen.Set("first_pid", ToInteger(ChannelId(config)).value_or(0)).Set("first_pid_name", "");
    firstSeen.Set("first_radid", sdk.GetRadid().value_or(""));
    firstSeen.Set("first_rsid", sdk.GetRsid().value_or(""));
    sdk.UserSetOnce(firstSeen.Write());
}

std::shared_ptr<IZenqaSDK> ZenqaSDK::Instance() {
    if (instance || !mayBeMade) return instance;
    const auto sdk = std::make_shared<ZenqaSDK_Android>();
    // Set before the setup, so that whatever asks for Instance() meanwhile, as TrackFailure does,
    // gets this bridge and doesn't start another.
    instance = sdk;
    try {
        Initialise(*sdk);
    } catch (const std::exception& e) {
        // There is no second try: later calls return the same bridge.
        LogInfo(Format("Zenqa Init Exception: {}", e.what()));
    }
    return instance;
}

}
