#pragma once
#include "engine/core/callback.h"

#include <memory>
#include <string>

namespace Zenqa {
using namespace engine;

// What the start-up asks of the maker's platform SDK.
class IZenqaSDK {
public:
    virtual ~IZenqaSDK() = default;
    virtual bool GetIsAgreePri() = 0;                                     // the privacy agreement is accepted
    virtual void GetExtParams(Callback<void(std::string)> callback) = 0;  // a JSON text, "not support" or ""; on the main thread
    virtual void StartEvent(const std::string& action, const std::string& msg) = 0;
    virtual void TrackEvent(const std::string& eventName, const std::string& properties) = 0;
    virtual void SetSuperProperties(const std::string& properties) = 0;
    virtual void TrackUpdateBegin() = 0;
    virtual void TrackUpdateEnd() = 0;
    virtual void TrackUpdateError(const std::string& error) = 0;
    virtual void OpenURLWithBrowser(const std::string& url) = 0;
    virtual std::string GetUUID() = 0;
    virtual std::string GetImeiMD5() = 0;
    virtual std::string GetRadid() = 0;
    virtual std::string GetRsid() = 0;
};

struct ZenqaSDK {
    static inline std::shared_ptr<IZenqaSDK> Instance;  // none where there is no SDK
};

// The install-attribution service; it hears nothing where there is none.
struct Attribution {
    static inline Callback<void(const std::string& token, double revenue, const std::string& currency, const std::string& identifiers,
                                const std::string& partnerProperties)>
        trackEvent;
};

}
