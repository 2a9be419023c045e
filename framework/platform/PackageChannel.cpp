#include "framework/platform/PackageChannel.h"

#include "engine/device/java.h"

DESCRIBE(walle::WalleChannelReader) { METHODS(getChannel) }

std::optional<std::string> walle::WalleChannelReader::getChannel() {
    using namespace engine;
    try {
        const auto context = Java::Activity().Call<JavaObject>("getApplicationContext");
        return JavaClass("com.zenqa.support.ChannelReader").CallStatic<std::optional<std::string>>("getChannel", context);
    } catch (const std::exception& e) {
        LogWarning(Format("WalleChannelReader: {}", e.what()));
        return "";
    }
}
