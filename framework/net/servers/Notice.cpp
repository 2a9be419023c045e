#include "framework/net/servers/Notice.h"

#include "engine/data/text.h"
#include "engine/net/web.h"
#include "framework/core/Routines.h"

using namespace engine;

DESCRIBE(Dravo::Script::Notice, Component) {
    STATE(requestIndex)
    METHODS(GetJson)
    ROUTINES(ReqGetJson)
}

namespace Dravo::Script {

void Notice::GetJson(const std::string& url, Received callback) {
    REPLACEABLE(GetJson, url, callback);
    if (url.empty()) return LogError("url为空");
    requestList->emplace(++requestIndex, UrlItem{url, std::move(callback)});
    engine::StartRoutine(ReqGetJson(requestIndex));  // goes on without this component
}

Routine Notice::ReqGetJson(int index) { return Fetch(requestList, index); }

Routine Notice::Fetch(std::shared_ptr<Requests> requests, int index) {
    if (!requests->contains(index)) co_return;
    WebRequest request({.url = requests->at(index).url, .idle = 30});  // a silent server ends it, too
    while (!request.done()) co_await NextFrame();
    if (auto item = requests->extract(index)) item.mapped().luaGetJsonCallback.Try(ValidUtf8(request->bytes));
}

}
