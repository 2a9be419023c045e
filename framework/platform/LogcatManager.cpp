/*
 * Passes log lines from a Java capture class to listeners, filtered by patterns. Start gives Java
 * a proxy whose onReceiveLog calls LogCallback, and the listeners then run on whatever thread that
 * call came in. One lock guards both the patterns and the listeners.
 */
#include "framework/platform/LogcatManager.h"

#include "engine/core/begins-anew.h"
#include "engine/data/preferences.h"
#include "engine/device/java.h"

using namespace engine;

DESCRIBE(com::an::logcat::LogcatManager) {
    VIEWS(Instance)
    METHODS(isEnable, Start, Destroy, AddPattern, RemovePattern, ClearPattern, LogCallback)
}

namespace com::an::logcat {

static constexpr const char* javaClass = "com.zenqa.sample.logcat.LogcatManager";

static std::shared_ptr<LogcatManager> instance;
static const BeginsAnew theManager(instance);

std::shared_ptr<LogcatManager> LogcatManager::Instance() {
    if (!instance) instance = std::make_shared<LogcatManager>();
    return instance;
}

bool LogcatManager::isEnable() {
    // The class is looked up only to see whether it exists, and not at all when the preference is
    // nonzero.
    return Preferences::GetInt("LogcatMgrOff") == 0 && Guarded("LogcatManager", [] { JavaClass found(javaClass); });
}

void LogcatManager::Start() {
    auto callback = std::make_shared<JavaProxy>("com.zenqa.sample.logcat.ILogcatCallback");
    // The proxy shares ownership of the manager, which thus lives as long as Java may call it.
    callback->methods["onReceiveLog"] = [self = Instance()](const JavaArguments& arguments) {
        self->LogCallback(arguments[0].As<std::string>());
        return JavaValue();
    };
    Guarded("LogcatManager", [&] {
        if (auto capture = JavaClass(javaClass).CallStatic<JavaObject>("getInstance")) capture.Call("start", callback);
    });
}

void LogcatManager::Destroy() {
    Guarded("LogcatManager", [] { JavaClass(javaClass).CallStatic("destroy"); });
}

void LogcatManager::AddListener(const Listener& listener) {
    std::lock_guard hold(lock);
    logMessageReceivedThreaded.Add(listener);
}

void LogcatManager::RemoveListener(const Listener& listener) {
    std::lock_guard hold(lock);
    logMessageReceivedThreaded.Remove(listener);
}

void LogcatManager::AddPattern(const std::string& p) {
    std::unique_lock hold(lock);
    if (patternList.Contains(p)) return;
    patternList.Add(p);
    // Let go before logging, because that very message may come back through LogCallback, which
    // takes the same lock.
    hold.unlock();
    LogInfo("AddPattern:" + p);
}

void LogcatManager::RemovePattern(const std::string& p) {
    std::unique_lock hold(lock);
    patternList.Remove(p);
    hold.unlock();
    LogInfo("RemovePattern:" + p);
}

void LogcatManager::ClearPattern() {
    std::unique_lock hold(lock);
    patternList.clear();
    hold.unlock();
    LogInfo("ClearPattern");
}

void LogcatManager::LogCallback(const std::string& line) {
    std::unique_lock hold(lock);
    auto inLine = [&](const std::string& pattern) { return line.find(pattern) != line.npos; };
    // With no patterns every line passes; otherwise one match is enough, and case counts.
    if (!patternList.empty() && std::none_of(patternList.begin(), patternList.end(), inLine)) return;
    // Calling a copy without the lock lets a listener add or remove listeners. One removed
    // meanwhile may still get this line.
    auto listeners = logMessageReceivedThreaded;
    hold.unlock();
    listeners(line);
}

}
