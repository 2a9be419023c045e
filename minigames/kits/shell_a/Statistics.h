#pragma once
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

enum class RPC { RPCLevel = 1001, RPCLogin, RPCUpScore, RPCRanking };

struct LevelRequest {
    int gameId = 10015;
    std::string deviceType = "ios", deviceId = "-1", startLevel = "-1", finishLevel = "-1", failLevel = "-1", timeStamp = "-1";
};
struct LevelResponse {
    std::string error;  // "" when there was an answer
    std::string deviceID;
};

// Tells a statistics server that a level starts. Its host is a setting; without one nothing is sent. The game goes on whatever comes back.
class HTTP : public Component {
public:
    using Answered = Callback<void(LevelResponse)>;
    std::string url;  // none: nothing is sent
    int timeOut = 5;  // seconds
    bool reportsStart = true;

    HTTP();
    void Start() override;
    void MyStatisticsLevel();
    void Send(RPC rpc, const LevelRequest& requestData, Answered callback);

private:
    Routine SendData(std::string data, Answered callback);

    std::string level = "1";
};

class Socket : public Component {};  // has no use

}
