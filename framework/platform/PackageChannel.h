#pragma once
#include <optional>
#include <string>

namespace walle {

// The distribution channel that the packaging step wrote into the app's package.
struct WalleChannelReader {
    static std::optional<std::string> getChannel();  // empty when it can't be read
};

}
