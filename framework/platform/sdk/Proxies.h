#pragma once
#include "engine/device/java.h"
#include "framework/platform/KeptCallback.h"
#include "framework/platform/sdk/ZenqaSDK.h"

#include <mutex>

namespace Dravo::Script {
using LoginAction = engine::Callback<void(int errorCode, Zenqa::Text message, Zenqa::Text token, Zenqa::Text userId, Zenqa::Text openInfo)>;
using BindAction = engine::Callback<void(bool success, int errorCode, Zenqa::Text message, Zenqa::Text userInfo)>;
}

// The objects through which the SDK reports, on any thread. They hand its results over to the main one.
namespace Zenqa {
using Dravo::Script::BindAction;
using Dravo::Script::LoginAction;

enum class LoginErrorCode { Cancel = 1, Error };  // 0 is success

// What the bridge shares with Java's threads: who waits for each kind of report. The latest to ask gets all answers.
class Waiting {
public:
    struct Login {
        std::shared_ptr<LoginAction> callback;
        std::string ways;
    };
    struct State {
        std::string userIDStr = "0";
        int Zenqa_LOGIN_CANCEL = 0;  // the SDK's code for a cancelled login
        Login login;
        Kept<void(Text)> switchCallback;
        Kept<void(bool, int, Text)> session;
        Kept<void()> chatReady;
        Kept<void(int)> chatUnread;
        Kept<void(bool)> _imageSaveCallback;
        Kept<void(std::string)> region;
    };

    State now() const {
        std::lock_guard hold(lock);
        return state;
    }
    template<class T> void Set(T State::*member, std::type_identity_t<T> value) {
        std::lock_guard hold(lock);
        state.*member = std::move(value);
    }

private:
    mutable std::mutex lock;
    State state;
};

// Each drops its reports once `waiting` has ended.
using Proxy = std::shared_ptr<JavaProxy>;
Proxy ZenqaSDKLoginCallback(std::weak_ptr<Waiting> waiting);
Proxy ZenqaSdkLastSessionCallback(std::weak_ptr<Waiting> waiting);
Proxy ZenqaBindingCallback(std::weak_ptr<Waiting> waiting, BindAction callback, std::optional<int> platform);  // one for each call
Proxy ZenqaSDKShareCallback(std::weak_ptr<Waiting> waiting);
Proxy ZenqaSdkAIHelpInitCallBack(std::weak_ptr<Waiting> waiting);
Proxy ZenqaSdkAIHelpUnReadMsgCallBack(std::weak_ptr<Waiting> waiting);
Proxy SaveImageCallback(std::weak_ptr<Waiting> waiting);
Proxy ZenqaSdkGetAppShopRegionCodeCallback(std::weak_ptr<Waiting> waiting);
Proxy DeepLinkCallback(std::weak_ptr<Waiting> waiting, Callback<void(std::string)> onMainThread);
Proxy CommonCallback(std::weak_ptr<Waiting> waiting, Callback<void()> onMainThread);
Proxy Runnable(std::weak_ptr<Waiting> waiting, Callback<void()> onMainThread);

void TrackFailure(const std::string& eventName, const std::string& message);  // as an analytics event; on the main thread

}
