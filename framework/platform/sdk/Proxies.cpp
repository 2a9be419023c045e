/*
 * Builds the Java objects through which the SDK reports, and turns each report into a log line or
 * a call of the callback that waits for it. A report comes in on a thread of Java's, has its
 * arguments read there, and is queued with ZenqaHelper for the main thread. The bridge stores its
 * callbacks in the shared Waiting before it calls Java; the proxies hold that only weakly and look
 * the callback up when the report arrives. A binding differs, as its proxy carries its own
 * callback, and the activity's proxies post through the engine's ToMainThread instead.
 */
#include "framework/platform/sdk/Proxies.h"

#include "engine/data/json.h"
#include "engine/data/text.h"
#include "framework/platform/sdk/ZenqaHelper.h"

DESCRIBE(Zenqa::LoginErrorCode) { VALUES(Cancel, Error) }

namespace Zenqa {

// Drops the event while Instance() gives none. The message is written as JSON, so quotes in an
// exception's text can't break the properties.
void TrackFailure(const std::string& eventName, const std::string& message) {
    if (auto sdk = ZenqaSDK::Instance()) sdk->TrackEvent(eventName, Json::object().Set("message", message).Write());
}

namespace {

// Deliver deduces the type of each value, so this becomes an empty Text only when the callback is
// called.
constexpr std::nullopt_t none = std::nullopt;

// Puts a proxy together. What fails in one of its methods never reaches Java: it is logged behind `failure`, and tracked if
// an `event` is named.
struct Implements {
    Implements(const char* interface, std::weak_ptr<Waiting> waiting)
        : proxy(std::make_shared<JavaProxy>(interface)), waiting(std::move(waiting)) {}
    // Lets a chain of On calls be returned as a Proxy: the builder ends with the return statement,
    // the JavaProxy lives on with its handlers.
    operator Proxy() const { return proxy; }

    using Report = std::function<void(Waiting&, const JavaArguments&)>;
    // `failure` and `event` are kept as bare pointers, so they must outlive the proxy, as literals
    // do. `waiting` is copied by name, because a plain [=] would capture `this` and read a builder
    // that is gone by the time Java calls.
    Implements& On(const char* method, const char* failure, Report report, const char* event = nullptr) {
        proxy->methods[method] = [=, waiting = waiting](const JavaArguments& arguments) {
            try {
                // The lock also keeps the Waiting alive until the report has been handled.
                if (const auto alive = waiting.lock()) report(*alive, arguments);
            } catch (const std::exception& e) {
                LogError(failure, e);
                // The text is copied here, as `e` ends with this block and the task runs later.
                if (event) ZenqaHelper::RunOnGameThread([event, message = std::string(e.what())] { TrackFailure(event, message); });
            }
            // Java gets the same empty result whether the report was handled, failed or was
            // dropped.
            return JavaValue();
        };
        return *this;
    }

    const Proxy proxy;
    const std::weak_ptr<Waiting> waiting;
};

// The callback gets these values at the next drain.
template<class F, class... A> void Deliver(Kept<F> callback, A... values) {
    // Whoever runs this catches the throw: On for a proxy's method, ZenqaHelper::Update for a
    // queued task.
    if (!callback) throw Error("nobody has asked for this");
    // Callback and values are captured by copy, as the caller's locals are gone at the drain. A
    // request made in between doesn't change who gets this answer.
    ZenqaHelper::RunOnGameThread([=] { callback->Try(values...); });
}

// ---- accounts --------------------------------------------------------------------------------------------------------------------

void LogLogin(bool success, int code) { LogInfo(Fill("Zenqa Login: {0} - {1}", success, code)); }

void OnLogin(Waiting& waiting, const JavaArguments& a) {
    // now() copies the whole state under its lock, so callback and ways come from the same login
    // request.
    const auto [callback, ways] = waiting.now().login;
    LogLogin(true, 0);
    const auto info = a[0].As<JavaObject>();
    const auto token = info.Call<Text>("getSession");
    const auto userId = std::to_string(info.Call<int32_t>("getUserId"));
    const auto openInfo = info.Call<Text>("getOpenInfo");
    // These three ways store the user's id, which a later binding puts into its user info. With
    // another way the earlier id stays, "0" at first. It is stored right here, before the callback
    // runs on the main thread.
    if (ways == "guestLogin" || ways == "awLogin" || ways == "thridLogin") waiting.Set(&Waiting::State::userIDStr, userId);
    // Without a session text the login counts as failed for the scripts, with code 2, although
    // Java has called onLogin.
    if (token) Deliver(callback, 0, none, token, userId, openInfo);
    else Deliver(callback, int(LoginErrorCode::Error), "Failed to get token", none, none, none);
}

void OnLoginError(Waiting& waiting, const JavaArguments& a) {
    const auto now = waiting.now();
    const int code = a[0].As<int32_t>();
    LogLogin(false, code);
    // The scripts see 1 for a cancelled login and 2 for any other code. The SDK's own code goes to
    // the log only.
    const auto error = code == now.Zenqa_LOGIN_CANCEL ? LoginErrorCode::Cancel : LoginErrorCode::Error;
    Deliver(now.login.callback, int(error), a[1].As<Text>(), none, none, none);
}

void DeliverSession(Waiting& waiting, const char* failure, bool success, int code, Text text) {
    // The callback is chosen when the report arrives, not at the drain. Unlike with Deliver, it is
    // no error if nobody has asked.
    ZenqaHelper::RunOnGameThread([=, callback = waiting.now().session] {
        // On has returned long before this task runs and can't catch for it. The failure is
        // handled here so that it is tracked too, which Update would not do.
        try {
            if (callback) callback->Try(success, code, text);
        } catch (const std::exception& e) {
            LogError(failure, e);
            TrackFailure("last_session_valid", e.what());
        }
    });
}

}

// One object serves both logins and account switches; a switch goes to switchCallback and leaves
// the login's callback alone.
Proxy ZenqaSDKLoginCallback(std::weak_ptr<Waiting> waiting) {
    return Implements("com.zenqa.sdk.callback.IZenqaSdkLoginCallback", waiting)
        .On("onLogin", "ZenqaCallback onLogin", OnLogin)
        .On("onError", "ZenqaCallback onError", OnLoginError)
        .On("onSwitch", "ZenqaCallback onSwitch",
            [](Waiting& w, const JavaArguments& a) { Deliver(w.now().switchCallback, a[0].As<Text>()); });
}

Proxy ZenqaSdkLastSessionCallback(std::weak_ptr<Waiting> waiting) {
    // Being static, these can be used in the lambdas without a capture, and the queued tasks may
    // keep the pointers.
    static constexpr const char *inSuccess = "ZenqaCallback getLatestSession", *inFailure = "ZenqaCallback getLatestSession Error";
    auto success = [](Waiting& w, const JavaArguments& a) {
        LogWarning("Session success");
        DeliverSession(w, inSuccess, true, 0, a[0].As<Text>());
    };
    // The code and the message take the places that hold 0 and the session in a success.
    auto failure = [](Waiting& w, const JavaArguments& a) {
        LogWarning("Session failure");
        DeliverSession(w, inFailure, false, a[0].As<int32_t>(), a[1].As<std::string>());
    };
    return Implements("com.zenqa.sdk.callback.IZenqaSessionCallback", waiting)
        .On("success", inSuccess, success)
        .On("failure", inFailure, failure);
}

// Success and error pass the hand-over twice, "already bound" once.
Proxy ZenqaBindingCallback(std::weak_ptr<Waiting> waiting, BindAction callback, std::optional<int> platform) {
    static constexpr int alreadyBound = 1, failed = 2;
    // Kept by this proxy and not in Waiting, so two bindings under way each get their own answer.
    const auto kept = Keep(std::move(callback));
    auto fail = [kept](int sdkCode, int code) {
        LogLogin(false, sdkCode);
        Deliver(kept, false, code, none, none);
    };
    auto onSuccess = [=](Waiting& w, auto&) {
        // Without a platform the user info is an empty text, not none.
        const auto user = platform ? Format(R"({"user":{},"partner_id":{}})", w.now().userIDStr, *platform) : "";
        // Deliver queues again from inside a drain, so the callback runs one drain later: a
        // success drained in frame 10 reaches it in frame 11.
        ZenqaHelper::RunOnGameThread([=] {
            LogLogin(true, 0);
            Deliver(kept, true, 0, "", user);
        });
    };
    return Implements("com.zenqa.sdk.callback.IZenqaBindingCallback", waiting)
        .On("onSuccess", "ZenqaCallback onLogin", onSuccess)
        .On("hasBound", "ZenqaCallback hasBound", [=](auto&, auto&) { fail(0, alreadyBound); })
        .On("onError", "ZenqaCallback onError", [=](auto&, auto&) { ZenqaHelper::RunOnGameThread([=] { fail(-1, failed); }); });
}

// ---- sharing, support chat, images, the store --------------------------------------------------------------------------------------

// No share takes a callback: its outcome ends in the log.
Proxy ZenqaSDKShareCallback(std::weak_ptr<Waiting> waiting) {
    return Implements("com.zenqa.sdk.callback.IZenqaShareCallback", waiting)
        .On("onSuccess", "ZenqaCallback onSuccess", [](auto&, auto&) { LogWarning("The share succeeded"); })
        .On("onCancel", "ZenqaCallback onCancel", [](auto&, auto&) { LogWarning("The share was cancelled"); })
        .On("onError", "ZenqaCallback onFailed",
            [](auto&, const JavaArguments& a) { LogWarning("The share failed: " + a[0].As<std::string>()); });
}

Proxy ZenqaSdkAIHelpInitCallBack(std::weak_ptr<Waiting> waiting) {
    auto ready = [](Waiting& w, auto&) {
        LogWarning("The support chat's init callback succeeded");
        // The callback stays in Waiting after this, so a second report would call it again.
        Deliver(w.now().chatReady);
    };
    return Implements("com.zenqa.sdk.callback.IZenqaSDKCallback", waiting)
        .On("onInitialized", "ZenqaCallback onInitialized", ready, "ZenqaSdkAIHelpInitCallBack_success_catch_e");
}

Proxy ZenqaSdkAIHelpUnReadMsgCallBack(std::weak_ptr<Waiting> waiting) {
    auto counted = [](Waiting& w, const JavaArguments& a) {
        LogWarning("The support chat's unread count arrived");
        Deliver(w.now().chatUnread, a[0].As<int32_t>());
    };
    return Implements("com.zenqa.sdk.callback.IZenqaSDKAIHelpOnMessageCountArrivedCallback", waiting)
        .On("onMessageCountArrived", "ZenqaCallback onMessageCountArrived", counted, "ZenqaSdkAIHelpUnReadMsgCallBack_success_catch_e");
}

Proxy SaveImageCallback(std::weak_ptr<Waiting> waiting) {
    auto onResult = [](Waiting& w, const JavaArguments& a) {
        LogWarning("ZenqaCallback SaveImageCallback success");
        // The result and the callback are read on Java's thread; the task then logs and queues the
        // answer once more.
        ZenqaHelper::RunOnGameThread([saved = a[0].As<bool>(), callback = w.now()._imageSaveCallback] {
            LogInfo(Fill("Zenqa ImageSave result:{0}", saved));
            if (!saved) LogInfo("The image was not saved");
            Deliver(callback, saved);
        });
    };
    // The $ is how Java's binary names mark a class nested in another.
    return Implements("com.zenqa.support.ScreenShotUtil$InnerCallback", waiting).On("onResult", "ZenqaCallback onResult", onResult);
}

// The scripts get a text whatever Java reports: the code, or else an empty one.
Proxy ZenqaSdkGetAppShopRegionCodeCallback(std::weak_ptr<Waiting> waiting) {
    static constexpr const char* name = "ZenqaCallback ZenqaSdkGetAppShopRegionCodeCallback";
    static constexpr const char* inError = "ZenqaCallback ZenqaSdkGetAppShopRegionCodeCallback Error";
    auto forward = [](Waiting& w, std::string result) {
        ZenqaHelper::RunOnGameThread([result, callback = w.now().region] {
            LogInfo(Fill("Zenqa GetAppShopRegionCode result:{0}", result));
            Deliver(callback, result);
        });
    };
    auto onSuccess = [=](Waiting& w, const JavaArguments& a) {
        LogWarning("ZenqaCallback ZenqaSdkGetAppShopRegionCodeCallback success");
        std::string code;
        // Guarded apart, so that a code that can't be read leaves an empty text and still gets
        // forwarded. If the exception reached On, the scripts would get no answer.
        Guarded(name, [&] { code = a[0].As<std::string>(); });
        forward(w, code);
    };
    auto onError = [=](Waiting& w, const JavaArguments& a) {
        // Reading the arguments serves the log alone and must not keep the answer from going out.
        Guarded(inError, [&] { LogWarning(Format("{} error{} {}", name, a[0].As<int32_t>(), a[1].As<std::string>())); });
        forward(w, "");
    };
    return Implements("com.zenqa.sdk.callback.IZenqaGetAppShopRegionCodeCallback", waiting)
        .On("onSuccess", name, onSuccess)
        .On("onError", inError, onError);
}

// ---- the activity: these go through the engine's own queue, so they need no helper ----------------------------------------------------

Proxy DeepLinkCallback(std::weak_ptr<Waiting> waiting, Callback<void(std::string)> onMainThread) {
    // `post` is made once, with the proxy, and each report calls it. The handler doesn't use the
    // Waiting, but links are still dropped once that has ended.
    auto opened = [post = ToMainThread<std::string>(onMainThread)](auto&, const JavaArguments& a) {
        const auto msg = a[0].As<std::string>();
        LogInfo("## ZenqaSDK_Android OnUserActivty ##" + msg);
        post(msg);
    };
    return Implements("com.zenqa.ext.DeepLinkCallback", waiting).On("OnUserActivity", "OnUserActivity", opened);
}

// For interfaces of one method whose arguments don't matter. The method's name is also the text
// its failures are logged behind.
static Proxy Notice(const char* interface, const char* method, std::weak_ptr<Waiting> waiting, Callback<void()> onMainThread) {
    return Implements(interface, waiting).On(method, method, [post = ToMainThread<>(onMainThread)](auto&, auto&) { post(); });
}
Proxy CommonCallback(std::weak_ptr<Waiting> waiting, Callback<void()> onMainThread) {
    return Notice("com.zenqa.ext.CommonCallback", "OnConfigurationChanged", waiting, onMainThread);
}
// The Java thread that calls `run` only posts; the body runs on the engine's main thread.
Proxy Runnable(std::weak_ptr<Waiting> waiting, Callback<void()> onMainThread) {
    return Notice("java.lang.Runnable", "run", waiting, onMainThread);
}

}
