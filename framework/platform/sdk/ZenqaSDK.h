#pragma once
#include "engine/core/callback.h"

#include <optional>
#include <string>

namespace Zenqa {
using namespace engine;

using Text = std::optional<std::string>;  // none is Java's null and the scripts' nil

// What native code asks of the maker's platform SDK. Scripts get all of ZenqaSDK_Android.
class IZenqaSDK {
public:
    virtual ~IZenqaSDK() = default;
    virtual bool GetIsAgreePri() = 0;                                     // the privacy agreement is accepted
    virtual void GetExtParams(Callback<void(std::string)> callback) = 0;  // a JSON text, "not support" or ""; on the main thread
    virtual void StartEvent(const Text& action, const Text& msg) = 0;
    virtual void TrackEvent(const Text& eventName, const Text& properties) = 0;
    virtual void SetSuperProperties(const Text& properties) = 0;
    virtual void TrackUpdateBegin() = 0;
    virtual void TrackUpdateEnd() = 0;
    virtual void TrackUpdateError(const Text& error) = 0;
    virtual void OpenURLWithBrowser(const std::string& url) = 0;
    virtual Text GetUUID() = 0;
    virtual Text GetImeiMD5() = 0;
    virtual Text GetRadid() = 0;
    virtual Text GetRsid() = 0;
};

// Makes the bridge to the SDK when it is first asked for, and initialises it once.
struct ZenqaSDK {
    static std::shared_ptr<IZenqaSDK> Instance();  // also after a failed initialisation; none outside a run of the engine
    static bool IsEnable() { return true; }

    static inline std::shared_ptr<IZenqaSDK> instance;
    static inline bool init = false;   // the initialisation has succeeded
    static inline bool debug = false;  // as configured, from then on
};

// The install-attribution service; it hears nothing where there is none.
struct Attribution {
    static inline Callback<void(const std::string& token, double revenue, const std::string& currency, const std::string& identifiers,
                                const std::string& partnerProperties)>
        trackEvent;
};

}
