#include "framework/net/servers/Notice.h"

#include "engine/data/text.h"
#include "engine/net/web.h"

using namespace engine;

DESCRIBE(Dravo::Script::Notice, Component) {
    STATE(requestIndex)
    METHODS(GetJson)
}

namespace Dravo::Script {

void Notice::GetJson(const std::string& url, Received callback) {
    REPLACEABLE(GetJson, url, callback);
    if (url.empty()) return LogError("url为空");
    requestList->emplace(++requestIndex, UrlItem{url, std::move(callback)});
    engine::StartRoutine(ReqGetJson(requestIndex));          // goes on without this component
}

Routine Notice::ReqGetJson(int index) { return Fetch(requestList, index); }

Routine Notice::Fetch(std::shared_ptr<Requests> requests, int index) {
    auto found = requests->find(index);
    if (found == requests->end()) co_return;
    WebRequest request({.url = found->second.url});
    while (!request.done()) co_await NextFrame();
    auto callback = std::move(found->second.luaGetJsonCallback);
    requests->erase(found);
    callback.Try(ValidUtf8(request->bytes));
}

}
