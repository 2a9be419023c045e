#pragma once
#include "engine/core/component.h"
#include "engine/data/text.h"

#include <atomic>
#include <mutex>

namespace Dravo::Script {
using namespace engine;

// Compares how long web requests take straight to a server and through a domain name. Runs once in a while; when it isn't
// its time, the object goes. Its settings are stored preferences, which scripts change.
class ConnectTest : public Component {
public:
    enum CONNECT_TYPE { DIRECTLY = 1, INDIRECTLY = 2 };

    int m_parallelismNum = 1;  // tasks a kind
    int m_totalNum = 5;        // requests a kind
    int m_validNum = 3;        // so many of the middle ones count
    int m_timeOut = 10'000;    // ms; what a failed request counts as

    void SendRequest(const std::string& url1, const std::string& url2);  // direct, by name
    bool GetDirectlyConnectComplete() const;
    bool GetIndirectlyConnectComplete() const;
    List<double> GetDirectlyConnectTime() const;  // ms; 0: no answer
    List<double> GetIndirectlyConnectTime() const;
    List<double> GetValidDirectlyConnectTime() const;
    List<double> GetValidIndirectlyConnectTime() const;
    double GetDirectlyAverageConnectTime() const;
    double GetIndirectlyAverageConnectTime() const;
    void HttpRequestCallBack(CONNECT_TYPE type, int index, double cost);
    std::string AppendTime(const std::string& path) const;  // so that no cache answers
    double GetMilliseconds() const;                         // of the real clock, as requests take real time
    Date GetDateTimeInPrefs(const std::string& key) const;  // 1970 when there is none
    void SaveDateTimeInPrefs(const std::string& key, const Date& time);

    void Awake() override;

private:
    // Shared with the tasks, which may outlive this.
    struct Measured {
        mutable std::mutex lock;
        List<double> times;
        double average = 0;  // once complete
        int tasks = 0;       // still running
        std::atomic<bool> complete = false;

        List<double> Times() const;
        double Average(int valid, int timeOut) const;
        static double Trimmed(List<double>& times, int valid, int timeOut);
    };
    List<double> Middle(const Measured& measured) const;
    void Measure(std::shared_ptr<Measured>& measured, const std::string& url, const char* log);

    std::shared_ptr<Measured> directly = std::make_shared<Measured>(), indirectly = std::make_shared<Measured>();
};

}
