#include "framework/util/log/LogHelp.h"

#include "engine/animation/behaviour-tree.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/input.h"
#include "framework/util/local/ConfigUti.h"
#include "framework/util/log/ObjEx.h"

#include <fstream>

using namespace engine;

DESCRIBE(LogHelp) {
    VIEWS(Instance, clipboard)
    METHODS(Log, Reset, PrintAll, SaveText)
}
DESCRIBE(Test, Component) { METHODS(L, LVoid) }
DESCRIBE(GameObjectLifeTest, Component) {}
DESCRIBE(screenshot, Component) { FIELDS(TakeAShot) }
DESCRIBE(TestTmpOutline, Component) { FIELDS(tmptext) }

std::shared_ptr<LogHelp> LogHelp::Instance() {
    static const auto instance = std::make_shared<LogHelp>();
    return instance;
}

void LogHelp::Log(const std::string& title) {
    int64_t now = Time::wallMilliseconds();
    if (!startTime) startTime = now;
    auto line = Format("LogHelp:{}==now:{} lastItvl:{} since_start:{}", title, Date::Local(now).Text("H:mm"), double(now - last) / 1000,
                       double(now - startTime) / 1000);
    if (cache.size() > 10'000) cache.RemoveAt(0);
    cache.Add(line);
    LogInfo(line);
    last = now;
}

void LogHelp::Reset() { startTime = last = Time::wallMilliseconds(); }

void LogHelp::PrintAll() {
    std::string all;
    for (size_t i = cache.size(); i-- > 0;) all += cache[i] + (i ? "\n" : "");
    LogWarning(all);
    auto ticks = Date::Utc(Time::wallMilliseconds()).ticks();
    SaveText(Format("../Log/LogHelp/{}_Fightlog.txt", ticks), all);
}

void LogHelp::SaveText(const std::string& path, const std::string& content) {
    ConfigUti::CheckDir(path);
    if (!(std::ofstream(path, std::ios::binary) << content).flush()) throw Error("cannot write " + path);
}

std::string LogHelp::clipboard() { return Device::clipboard(); }
void LogHelp::clipboard(const std::string& text) { Device::clipboard(text); }

void GameObjectLifeTest::Tell(const std::string& event) const { LogWarning("GameObjectLifeTest----name:" + name() + ";event:" + event); }
void GameObjectLifeTest::Awake() { Tell("Awake"); }
void GameObjectLifeTest::Start() { Tell("Start"); }
void GameObjectLifeTest::OnEnable() {
    startTime = Time::appTime();
    Tell(Format("OnEnable;  startTime:{}", startTime));
}
void GameObjectLifeTest::OnDisable() { Tell(Format("OnDisable;  durTimer:{}", float(Time::appTime()) - startTime)); }
void GameObjectLifeTest::OnBecameVisible() { Tell("OnBecameVisible"); }
void GameObjectLifeTest::OnBecameInvisible() { Tell("OnBecameInvisible"); }
void GameObjectLifeTest::OnDestroy() { Tell("OnDestroy"); }

void screenshot::Update() {
    if (Input::KeyDown(Key::Space)) CaptureScreenshot(App::persistentPath() + Format("/shot_{}.png", float(Time::appTime())), 2);
}

bool Test::L(const std::string& m, int a1) {
    auto task = BehaviourTask::current;
    if (!task) throw Error("no task of a behaviour tree is running");
    if (a1 == 3) task->Fail();
    if (a1 == 2) task->Succeed();
    ObjEx::Print(m, a1, EnumName(task->status));
    return task->status == BehaviourTask::Status::Succeeded;
}

void TestTmpOutline::Start() {
    tmptext->outlineColor(Color::blue);
    tmptext->outlineWidth(1);
}
