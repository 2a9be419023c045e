#include "framework/net/servers/ConnectTest.h"

#include "engine/core/clock.h"
#include "engine/math/random.h"
#include "engine/data/jobs.h"
#include "engine/data/preferences.h"
#include "framework/net/http/WWW.h"

#include <chrono>

using namespace engine;

DESCRIBE(Dravo::Script::ConnectTest::CONNECT_TYPE) { VALUES(DIRECTLY, INDIRECTLY) }
DESCRIBE(Dravo::Script::ConnectTest, Component) {
    STATE(m_parallelismNum, m_totalNum, m_validNum, m_timeOut)
    METHODS(SendRequest, GetDirectlyConnectComplete, GetIndirectlyConnectComplete, GetDirectlyConnectTime, GetIndirectlyConnectTime,
            GetValidDirectlyConnectTime, GetValidIndirectlyConnectTime, GetDirectlyAverageConnectTime, GetIndirectlyAverageConnectTime,
            HttpRequestCallBack, AppendTime, GetMilliseconds, GetDateTimeInPrefs, SaveDateTimeInPrefs)
}

namespace Dravo::Script {

static double RealMilliseconds() {
    return std::chrono::duration<double, std::milli>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void ConnectTest::Awake() {
    REPLACEABLE(Awake);
    KeepAcrossScenes(object);  // scripts run later
    m_parallelismNum = std::max(Preferences::GetInt("ConnectTest_ParallelismNum", 1), 1);
    m_totalNum = std::max(Preferences::GetInt("ConnectTest_totalNum", 5), 1);
    m_validNum = std::max(std::min(Preferences::GetInt("ConnectTest_validNum", 3), m_totalNum - 2), 1);
    m_timeOut = Preferences::GetInt("ConnectTest_timeOut", 10'000);
    directly->times.resize(static_cast<size_t>(m_totalNum));
    indirectly->times.resize(static_cast<size_t>(m_totalNum));
}

void ConnectTest::SendRequest(const std::string& url1, const std::string& url2) {
    REPLACEABLE(SendRequest, url1, url2);
    auto now = Date::Now();
    int64_t passed = (now.localMilliseconds() - GetDateTimeInPrefs("ConnectTest_lastTime").localMilliseconds()) / 1000;
    bool due = passed >= Preferences::GetInt("ConnectTest_coolDown", 259'200);
    if (Preferences::GetInt("ConnectTest_switch", 1) == 0 || !due) return Destroy(object);
    SaveDateTimeInPrefs("ConnectTest_lastTime", now);
    Measure(directly, url1, "All directly complete , average cost :");
    Measure(indirectly, url2, "All indirectly complete , average cost : ");
}

void ConnectTest::Measure(std::shared_ptr<Measured>& measured, const std::string& url, const char* log) {
    measured = std::make_shared<Measured>();
    measured->times.resize(static_cast<size_t>(m_totalNum));
    measured->tasks = m_parallelismNum;
    int each = m_totalNum / std::max(m_parallelismNum, 1);
    for (int index = 0; index < m_parallelismNum; ++index)
        Jobs::Run([to = measured, address = AppendTime(url), first = index * each, each, log, valid = m_validNum, timeOut = m_timeOut] {
            for (int i = first; i < first + each; ++i) {
                double begin = RealMilliseconds();
                WebRequest request({.url = address, .timeout = static_cast<float>(timeOut) / 1000});
                request.Wait();
                double cost = RealMilliseconds() - begin;
                if (auto error = Base::EngineError(*request)) {
                    LogInfo(Format("{} url:{}", *error, address));
                    continue;
                }
                std::lock_guard lock(to->lock);
                to->times[static_cast<size_t>(i)] = cost;
            }
            std::lock_guard lock(to->lock);
            if (--to->tasks) return;
            to->average = Measured::Trimmed(to->times, valid, timeOut);
            LogInfo(log + Format("{}", to->average));
            to->complete = true;
        });
}

double ConnectTest::Measured::Trimmed(List<double>& times, int valid, int timeOut) {
    std::sort(times.begin(), times.end());
    int total = times.count();
    double sum = 0;
    for (int i = (total - valid) / 2; i < (total + valid) / 2; ++i) {
        auto& time = times[static_cast<size_t>(i)];
        if (time < 1) time = timeOut;
        sum += time;
    }
    return sum / valid;
}

double ConnectTest::Measured::Average(int valid, int timeOut) const {
    std::lock_guard lock(this->lock);
    if (complete) return average;
    auto copy = times;
    return Trimmed(copy, valid, timeOut);
}

List<double> ConnectTest::Measured::Times() const {
    std::lock_guard lock(this->lock);
    return times;
}

List<double> ConnectTest::Middle(const Measured& measured) const {
    auto times = measured.Times();
    const int valid = std::clamp(m_validNum, 0, times.count());  // scripts may have changed it
    auto from = times.begin() + (times.count() - valid) / 2;
    return List<double>(from, from + valid);
}

bool ConnectTest::GetDirectlyConnectComplete() const {
    REPLACEABLE(GetDirectlyConnectComplete);
    return directly->complete;
}

bool ConnectTest::GetIndirectlyConnectComplete() const {
    REPLACEABLE(GetIndirectlyConnectComplete);
    return indirectly->complete;
}

List<double> ConnectTest::GetDirectlyConnectTime() const {
    REPLACEABLE(GetDirectlyConnectTime);
    return directly->Times();
}

List<double> ConnectTest::GetIndirectlyConnectTime() const {
    REPLACEABLE(GetIndirectlyConnectTime);
    return indirectly->Times();
}

List<double> ConnectTest::GetValidDirectlyConnectTime() const {
    REPLACEABLE(GetValidDirectlyConnectTime);
    return Middle(*directly);
}

List<double> ConnectTest::GetValidIndirectlyConnectTime() const {
    REPLACEABLE(GetValidIndirectlyConnectTime);
    return Middle(*indirectly);
}

double ConnectTest::GetDirectlyAverageConnectTime() const {
    REPLACEABLE(GetDirectlyAverageConnectTime);
    return directly->Average(m_validNum, m_timeOut);
}

double ConnectTest::GetIndirectlyAverageConnectTime() const {
    REPLACEABLE(GetIndirectlyAverageConnectTime);
    return indirectly->Average(m_validNum, m_timeOut);
}

void ConnectTest::HttpRequestCallBack(CONNECT_TYPE type, int index, double cost) {
    REPLACEABLE(HttpRequestCallBack, type, index, cost);
    auto& measured = type == DIRECTLY ? *directly : *indirectly;
    std::lock_guard lock(measured.lock);
    measured.times[static_cast<size_t>(index)] = cost;
}

Date ConnectTest::GetDateTimeInPrefs(const std::string& key) const {
    REPLACEABLE(GetDateTimeInPrefs, key);
    return Date::Parse(Preferences::GetText(key)).value_or(Date());
}

void ConnectTest::SaveDateTimeInPrefs(const std::string& key, const Date& time) {
    REPLACEABLE(SaveDateTimeInPrefs, key, time);
    Preferences::SetText(key, time.Text());
}

std::string ConnectTest::AppendTime(const std::string& path) const {
    REPLACEABLE(AppendTime, path);
    constexpr int64_t ticksPerMinute = 600'000'000;
    return Format("{}?t={}{}", path, Date::Utc(Time::wallMilliseconds()).ticks() / ticksPerMinute, Random::Range(0, 10'000'000));
}

double ConnectTest::GetMilliseconds() const {
    REPLACEABLE(GetMilliseconds);
    return RealMilliseconds();
}

}
