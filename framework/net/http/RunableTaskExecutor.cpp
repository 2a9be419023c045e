#include "framework/net/http/RunableTaskExecutor.h"

#include "engine/core/clock.h"
#include "framework/net/http/CEngineWebRequest.h"
#include "framework/net/http/CHttp.h"
#include "framework/net/http/CWWWRequest.h"
#include "framework/net/http/RockHttp.h"
#include "framework/util/StringEx.h"

namespace Dravo::Base {

Ref<RunableTaskExecutor> RunableTaskExecutor::_instance;

Ref<RunableTaskExecutor> RunableTaskExecutor::instance() {
    if (!_instance) Initialize();
    return _instance;
}

void RunableTaskExecutor::Initialize() {
    REPLACEABLE_STATIC(Initialize);
    constexpr const char* Name = "RunableTaskExecutor";
    if (_instance) return;
    const Guest::Aside ofApp;
    Ref<SceneObject> owner = Find(Name);
    if (!owner) owner = CreateObject(Name);
    _instance = owner->NeedComponent<RunableTaskExecutor>();
    KeepAcrossScenes(owner);
}

void RunableTaskExecutor::Awake() {
    REPLACEABLE(Awake);
    if (!_instance) _instance = Ref(this);
    KeepAcrossScenes(object);
    CHttp::Instance().Create(Ref(this));  // the HTTP requests are its main users
}

void RunableTaskExecutor::AddTask(IRunnableTask& task) { ieContainer.emplace_back(task.OnExcute()); }
void RunableTaskExecutor::SetMaxConcurrent(int v) {
    REPLACEABLE(SetMaxConcurrent, v);
    mConcurrentCount = v;
}

void RunableTaskExecutor::Update() {
    REPLACEABLE(Update);
    StringEx::frameCount = Time::frameCount();
    StringEx::realtimeSinceStartup = float(Time::realTime());

    for (int n = std::min(mConcurrentCount, int(ieContainer.size())); n > 0 && !ieContainer.empty(); --n) {
        if (curNode == ieContainer.end()) curNode = ieContainer.begin();
        bool more = false;
        Guarded("a task", [&] { more = curNode->Step(); });
        if (ieContainer.empty()) break;  // the task destroyed this object
        curNode = more ? std::next(curNode) : ieContainer.erase(curNode);
    }
}

}

DESCRIBE(Dravo::Base::RunableTaskExecutor, engine::Component) {
    STATE(mConcurrentCount)
    METHODS(SetMaxConcurrent, Initialize)
#define TASK(T) /* the kinds that scripts have */ \
    METHOD(AddTask, [](engine::Ref<Self> self, const engine::SharedRef<Dravo::Base::T>& task) { self->AddTask(*task); })
    TASK(CWWWRequest)
    TASK(CEngineWebRequest)
    TASK(RockHttp)
#undef TASK
    PROPERTIES(instance)
}
