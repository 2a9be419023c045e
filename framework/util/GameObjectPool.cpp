#include "framework/util/GameObjectPool.h"

#include "engine/data/jobs.h"

namespace Dravo::Base {

Callback<std::string()> GameObjectPool::PrintTraceBack;

static std::string WithTraceBack(const std::string& str) {
    std::string trace;
    if (OnMainThread() && GameObjectPool::PrintTraceBack) Guarded("PrintTraceBack", [&] { trace = GameObjectPool::PrintTraceBack(); });
    return str + "||" + trace;
}

std::string GameObjectPool::PrintError(const std::string& str) {
    std::string line = WithTraceBack(str);
    LogError(line);
    return line;
}
void GameObjectPool::PrintWarning(const std::string& str) { LogWarning(WithTraceBack(str)); }
void GameObjectPool::PrintLog(const std::string& str) { LogInfo(WithTraceBack(str)); }

}
