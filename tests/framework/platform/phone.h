#pragma once
// A running engine with the bridge as `sdk` in a Lua state. Scripts tell what they get by hear(…).
#include "engine/data/text.h"
#include "engine/device/java.h"
#include "engine/lua/lua.h"
#include "tests/framework/services.h"

using namespace engine;
using namespace testing;

struct Phone : ServiceTest {
    using Proxy = std::shared_ptr<JavaProxy>;
    const std::string wrapper = "com.zenqa.support.ZenqaSDKWrapper", activity = Java::Activity().className();
    LuaState lua;

    struct Package : AssetSource {
        std::map<std::string, std::string> files = {{"builtin/game_config.json", R"({"CHANNEL_ID": 7})"},
                                                    {"builtin/distrib_channels.json", R"({"8": 0})"}};
        std::optional<std::string> Read(const std::string& path) override {
            return files.contains(path) ? std::optional(files[path]) : std::nullopt;
        }
        std::vector<std::string> Files(const std::string&) override { return {}; }
    };
    const std::shared_ptr<Package> package = std::make_shared<Package>();

    Phone() {
        AddAssetSource(package);
        Java::Calls();  // from here on they are noted
        Run(R"lua(
            heard = ""
            function hear(...)
                for i = 1, select("#", ...) do heard = heard .. (i > 1 and "," or "") .. tostring((select(i, ...))) end
                heard = heard .. ";"
            end)lua");
    }
    ~Phone() override { RemoveAssetSource(package); }

    void Run(const std::string& code) { lua.Run(code, "=test"); }
    std::string Heard() {
        auto text = lua.globals().Get("heard").text();
        Run("heard = ''");
        return text;
    }
    std::string Ask(const std::string& expression) {
        Run("hear(" + expression + ")");
        return Heard();
    }
    std::string NextFrame() {
        Frame();
        return Heard();
    }

    void Connect() {
        Run("sdk = CS.Zenqa.ZenqaSDK.Instance");
        Frame();
        Java::Calls();
        TakeLog();
    }

    // Since the last time, with each number's width: method(1:I,'a',null)
    static std::string Calls() {
        std::string all;
        for (auto& call : Java::Calls()) all += (all.empty() ? "" : " ") + Spelled(call);
        return all;
    }
    static std::string Spelled(const Java::Call& call) {
        std::string text;
        for (auto& a : call.arguments) {
            static constexpr const char* widths[] = {"", "", ":B", ":C", ":S", ":I", ":J", ":F", ":D"};
            if (!text.empty()) text += ",";
            if (auto* proxy = std::get_if<Proxy>(&a)) text += Split((*proxy)->interface, ".").Last();
            else if (auto* object = std::get_if<JavaObject>(&a)) text += Split(object->className(), ".").Last();
            else if (auto* string = std::get_if<std::string>(&a)) text += "'" + *string + "'";
            else if (auto* bytes = std::get_if<JavaBytes>(&a)) text += Format("{} bytes", bytes->size());
            else text += a.index() == 0 ? "null" : FromJava(a).text() + (a.index() < std::size(widths) ? widths[a.index()] : "");
        }
        return call.method + "(" + text + ")";
    }

    static void Throws(const std::string& path, const std::string& method) {
        Java::Describe(path, method, [](auto&, auto&) -> JavaValue { throw JavaError("it \"broke\""); });
    }
    // Runs a script whose last Java call hands over a proxy; the desk doesn't answer that call.
    Proxy ProxyOf(const std::string& code, const std::string& method, const std::string& path = "com.zenqa.support.ZenqaSDKWrapper") {
        Java::Describe(path, method, JavaValue());
        Run(code);
        return Java::Calls().Last().arguments.Last().As<Proxy>();
    }
    static void Report(const Proxy& proxy, const std::string& method, const JavaArguments& values = {}) {
        std::thread([&] { proxy->Invoke(method, values); }).join();
    }
    // Each answers with its own values.
    static JavaObject User(JavaValue session, JavaValue id) {
        auto field = [](const char* name) { return [name](const JavaObject& self, auto&) { return self.Get<JavaValue>(name); }; };
        Java::DescribeWithObject("User", "getSession", field("session"));
        Java::DescribeWithObject("User", "getUserId", field("id"));
        Java::Describe("User", "getOpenInfo", JavaValue("open"));
        const auto user = JavaObject::New("User");
        user.Set("session", session);
        user.Set("id", id);
        return user;
    }
};
